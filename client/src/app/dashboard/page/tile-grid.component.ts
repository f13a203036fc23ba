import {
  type AfterViewInit,
  Component,
  inject,
  Input,
  NgZone,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import type { DashboardItem } from '@common/dashboard';
import { TranslatePipe } from '@core/localization/pipes';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { IconComponent } from '@kit/icons/icon.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { Gridster, type GridsterConfig, GridsterItem } from 'angular-gridster2';
import { maySeeTile } from '../frame/tile-rights';
import type { DashboardLayout } from './dashboard-layout';
import { WidgetHostDirective } from './widget-host.directive';

/** The arrow keys, and where they lead in columns and rows. */
const ways: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** The height of a tile's heading in pixels; the handle stands in its middle. */
const headingHeight = 50;

/**
 * Three columns of tiles that are moved by their handles and resized at their edges, both also by the handle's arrow keys;
 * one column where it is narrow.
 */
@Component({
  selector: 'app-tile-grid',
  imports: [Gridster, GridsterItem, IconComponent, TooltipDirective, TranslatePipe, WidgetHostDirective],
  template: `
    <gridster [options]="options">
      @for (tile of shown; track tile) {
        <gridster-item #place [item]="$any(tile)">
          <ng-container [appWidgetHost]="tile" [layout]="layout" />
          @if (!mobile && !fixed) {
            <button
              type="button"
              class="dashboard-widget-move-handle"
              [lgTooltip]="'Move-Or-Resize' | translate"
              [attr.aria-label]="'Move' | translate"
              (keydown)="arrowPressed($event, place)"
            >
              <lg-icon name="move" />
            </button>
          }
        </gridster-item>
      }
    </gridster>
  `,
  styleUrl: './tile-grid.component.scss',
})
export class TileGridComponent implements OnInit, AfterViewInit, OnDestroy {
  @Input({ required: true }) layout!: DashboardLayout;
  /** Whether the member may not move or resize the tiles. */
  @Input() fixed = false;
  /** The tile that was just added: it is brought into sight. */
  @Input() added: DashboardItem | null = null;

  @ViewChild(Gridster) private readonly grid!: Gridster;
  private readonly zone = inject(NgZone);
  private readonly uiHelperService = inject(UiHelperService);
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  private readonly member = inject(SessionService).getCurrentBusinessUser().value!;
  /** The grid's own size is watched, for the drawer takes and gives width without the window's knowing. */
  private readonly sizes = new ResizeObserver(() => this.grid.onResize());
  /**
   * Whether somebody has touched the tiles. Until then the grid has only fitted them to the direction of reading, which
   * nobody needs saved.
   */
  private touched = false;

  protected readonly options: GridsterConfig = {
    gridType: 'verticalFixed',
    compactType: this.uiHelperService.isRtl() ? 'compactUp&Right' : 'compactUp&Left',
    displayGrid: 'none',
    minCols: 3,
    maxCols: 3,
    maxRows: 1000,
    // Lines are taller on a phone. A tile that shows all of its own on a wide screen shows them here, too.
    fixedRowHeight: this.mobile ? 142 : 120,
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
    scrollSensitivity: 20,
    pushItems: true,
    disablePushOnDrag: true,
    draggable: {
      enabled: true,
      ignoreContent: true,
      dragHandleClass: 'dashboard-widget-move-handle',
      start: (_, { drag }) => {
        this.touched = true;
        // The grid scrolls when the tile's edge nears its own. Of a tall tile that hangs out below only the heading
        // counts, where the pointer is. The drag takes the whole height right after this call.
        queueMicrotask(() => (drag.height = headingHeight));
      },
      stop: (_, moved, { clientX, clientY }) => {
        const other = this.grid.grid.find(({ el }) => {
          const { left, right, top, bottom } = el.getBoundingClientRect();
          return el !== moved.el && clientX > left && clientX < right && clientY > top && clientY < bottom;
        });
        if (other) this.swap(moved, other);
      },
    },
    resizable: { enabled: true, start: () => (this.touched = true) },
    itemChangeCallback: () => this.touched && this.zone.run(() => this.layout.arrange()),
    itemInitCallback: (tile, { el }) => {
      if (tile === (this.added as object)) requestAnimationFrame(() => el.scrollIntoView({ block: 'nearest' }));
    },
  };

  /** On a phone, tiles that are closed to the member would only be in the way. */
  protected get shown(): DashboardItem[] {
    const { tiles } = this.layout;
    const isOpen = ({ data }: DashboardItem) => !data || maySeeTile(this.member, data.type, data.settings ?? {});
    return this.mobile ? tiles.filter(isOpen) : tiles;
  }

  /** Sorts the tiles for a single column: from the top down, and in the direction of reading. */
  ngOnInit(): void {
    if (this.fixed) Object.assign(this.options, { draggable: { enabled: false }, resizable: { enabled: false } });
    const rtl = this.uiHelperService.isRtl();
    const start = ({ x = 0, cols }: DashboardItem) => (rtl ? 0 - x - cols : x);
    this.layout.tiles.sort((a, b) => (a.y ?? Infinity) - (b.y ?? Infinity) || start(a) - start(b));
  }

  ngAfterViewInit(): void {
    this.sizes.observe(this.grid.el);
  }

  /** Lets a tile swap places with the nearest one in the arrow's direction; with Shift, makes it larger or smaller. */
  protected arrowPressed(event: KeyboardEvent, moved: GridsterItem): void {
    const way = ways[event.key];
    if (!way) return;
    event.preventDefault();
    const [across, down] = way;
    const own = moved.$item();
    if (event.shiftKey) {
      const rtl = this.uiHelperService.isRtl();
      const cols = Math.min(3, Math.max(1, own.cols + (rtl ? -across : across)));
      const x = rtl ? Math.max(0, own.x + own.cols - cols) : Math.min(own.x, 3 - cols);
      Object.assign(own, { x, cols, rows: Math.max(1, own.rows + down) });
      this.settle(moved);
    } else {
      const distance = ({ $item }: GridsterItem) => {
        const { x, y, cols, rows } = $item();
        const gaps = [x - own.x - own.cols, own.x - x - cols, y - own.y - own.rows, own.y - y - rows];
        const ahead = gaps[[across > 0, across < 0, down > 0, down < 0].indexOf(true)];
        return ahead < 0 ? Infinity : ahead + Math.abs(across ? y - own.y : x - own.x);
      };
      const [nearest] = this.grid.grid.toSorted((a, b) => distance(a) - distance(b));
      if (distance(nearest) < Infinity) this.swap(moved, nearest);
    }
    moved.el.scrollIntoView({ block: 'nearest' });
  }

  /** Swaps the places of two tiles of any size. */
  private swap(moved: GridsterItem, other: GridsterItem): void {
    const [one, two] = [moved, other].map(({ $item }) => $item());
    const [first, second] = [moved, other].map(({ item }) => ({ x: item().x!, y: item().y! }));
    Object.assign(one, second, { x: Math.min(second.x, 3 - one.cols) });
    Object.assign(two, first, { x: Math.min(first.x, 3 - two.cols) });
    this.settle(moved, other);
  }

  /** Leaves tiles at their new places. Those on which they come to lie give way downwards. */
  private settle(...changed: GridsterItem[]): void {
    const byRow = (tiles: GridsterItem[]) => tiles.toSorted((a, b) => a.$item().y - b.$item().y);
    const others = this.grid.grid.filter((tile) => !changed.includes(tile));
    const placed: GridsterItem[] = [];
    for (const tile of [...byRow(changed), ...byRow(others)]) {
      const place = tile.$item();
      const isOn = ({ $item }: GridsterItem) => this.grid.checkCollisionTwoItems(place, $item());
      for (let below = placed.find(isOn); below; below = placed.find(isOn)) {
        place.y = below.$item().y + below.$item().rows;
      }
      placed.push(tile);
      const { x, y, cols, rows } = place;
      Object.assign(tile.item(), { x, y, cols, rows });
      tile.setSize();
    }
    this.grid.calculateLayout$.next();
    this.zone.run(() => this.layout.arrange());
  }

  ngOnDestroy(): void {
    this.sizes.disconnect();
  }
}
