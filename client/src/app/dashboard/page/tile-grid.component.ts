import { type AfterViewInit, Component, inject, Input, NgZone, type OnDestroy, ViewChild } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import type { DashboardItem } from '@common/dashboard';
import { TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { Gridster, type GridsterConfig, GridsterItem } from 'angular-gridster2';
import type { DashboardLayout } from './dashboard-layout';
import { WidgetHostDirective } from './widget-host.directive';

/** Three columns of tiles that are moved by their handles and resized at their edges; one column where it is narrow. */
@Component({
  selector: 'app-tile-grid',
  imports: [Gridster, GridsterItem, MatIcon, TooltipDirective, TranslatePipe, WidgetHostDirective],
  template: `
    <gridster [options]="options">
      @for (tile of layout.tiles; track tile) {
        <gridster-item [item]="$any(tile)">
          <ng-container [appWidgetHost]="tile" [layout]="layout" />
          @if (!mobile) {
            <div class="dashboard-widget-move-handle" [lgTooltip]="'Move' | translate"><mat-icon svgIcon="move" /></div>
          }
        </gridster-item>
      }
    </gridster>
  `,
  styleUrl: './tile-grid.component.scss',
})
export class TileGridComponent implements AfterViewInit, OnDestroy {
  @Input({ required: true }) layout!: DashboardLayout;
  /** The tile that was just added: it is brought into sight. */
  @Input() added: DashboardItem | null = null;

  @ViewChild(Gridster) private readonly grid!: Gridster;
  private readonly zone = inject(NgZone);
  private readonly uiHelperService = inject(UiHelperService);
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  /** The drawer takes and gives width without the window's knowing. */
  private readonly sizes = new ResizeObserver(() => this.grid.onResize());
  /** Until then the grid has only fitted the tiles to the direction of reading, which nobody needs saved. */
  private touched = false;

  protected readonly options: GridsterConfig = {
    gridType: 'verticalFixed',
    compactType: this.uiHelperService.isRtl() ? 'compactUp&Right' : 'compactUp&Left',
    displayGrid: 'none',
    minCols: 3,
    maxCols: 3,
    maxRows: 1000,
    fixedRowHeight: 120,
    keepFixedHeightInMobile: true,
    // A phone's layout keeps to one column when it is turned, too.
    mobileBreakpoint: this.mobile ? Number.MAX_SAFE_INTEGER : 760,
    margin: this.mobile ? 12 : 30,
    outerMarginTop: 0,
    outerMarginLeft: this.mobile ? 10 : 30,
    outerMarginRight: this.mobile ? 10 : 30,
    disableWindowResize: true,
    disableWarnings: true,
    disableScrollHorizontal: true,
    scrollSensitivity: 40,
    swap: true,
    pushItems: true,
    disablePushOnDrag: true,
    draggable: {
      enabled: true,
      ignoreContent: true,
      dragHandleClass: 'dashboard-widget-move-handle',
      start: () => (this.touched = true),
    },
    resizable: { enabled: true, start: () => (this.touched = true) },
    itemChangeCallback: () => this.touched && this.zone.run(() => (this.layout.changed = true)),
    itemInitCallback: (tile, { el }) => {
      if (tile === (this.added as object)) requestAnimationFrame(() => el.scrollIntoView({ block: 'nearest' }));
    },
  };

  ngAfterViewInit(): void {
    this.sizes.observe(this.grid.el);
  }

  ngOnDestroy(): void {
    this.sizes.disconnect();
  }
}
