/*
 * Lays out projected content either as a panel of adjustable width or as a full page, and places
 * it through one template in both cases. A drag notes where it began, each pointer move computes
 * the width anew from there, and the end of the pointer capture stores it. The arrow keys take the
 * same way in steps of 20 pixels. On phones the width is not applied.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FullPagePanelComponent } from '@shared/popup/full-page-panel.component';

const widthKey = 'quick-invoice-product-select-width';
const narrowest = 260;
/** The pixels that the invoice keeps at least beside the picker. */
const leftOver = 560;

/**
 * The place of the picker: a panel whose edge is dragged, on phones a page of its own. Its content lives on while that
 * page is closed.
 */
@Component({
  selector: 'app-picker-place',
  imports: [AppHeaderComponent, FullPagePanelComponent, NgTemplateOutlet, TranslatePipe],
  host: { '[class.panel]': '!mobile', '[style.width.px]': 'mobile ? null : width' },
  template: `
    <ng-template #picker><ng-content /></ng-template>
    @if (!mobile) {
      <div
        #edge
        class="edge"
        role="separator"
        tabindex="0"
        aria-orientation="vertical"
        [attr.aria-label]="'Picker-Width' | translate"
        [attr.aria-valuenow]="width"
        [attr.aria-valuemin]="narrowest"
        [attr.aria-valuemax]="widest"
        (pointerdown)="edge.setPointerCapture($event.pointerId); resizeStart = { x: $event.clientX, width }"
        (pointermove)="resizeStart && resize(resizeStart.width, $event.clientX - resizeStart.x)"
        (lostpointercapture)="resizeStart = null; store()"
        (keydown.arrowleft)="resize(width, -20); store()"
        (keydown.arrowright)="resize(width, 20); store()"
      ></div>
      <ng-container [ngTemplateOutlet]="picker" />
    } @else if (visible) {
      <app-full-page-panel (close)="visibleChange.emit(false)">
        <app-app-header
          title="Select-Product"
          showOK
          [applyTitle]="false"
          (okClick)="visibleChange.emit(false)"
          (backClick)="visibleChange.emit(false)"
        />
        <ng-container [ngTemplateOutlet]="picker" />
      </app-full-page-panel>
    }
  `,
  styles: `
    :host(.panel) {
      position: relative;
      display: flex;
      flex: none;
      max-width: 60%;
      border-inline-start: 1px solid var(--lg-line-2);
    }
    .edge {
      position: absolute;
      z-index: 1;
      inset-block: 0;
      inset-inline-start: -3px;
      width: 12px;
      outline-offset: -2px;
      cursor: col-resize;
      touch-action: none;
      user-select: none;
    }
    .edge::after {
      position: absolute;
      inset-block-start: calc(50% - 16px);
      inset-inline-start: 5px;
      width: 4px;
      height: 32px;
      border-radius: 2px;
      background: var(--lg-edge);
      content: '';
    }
  `,
})
export class PickerPlaceComponent {
  /** Whether the page is open, on phones. */
  @Input() visible = false;
  /**
   * Asks the host to close the page; this component leaves visible as it is, so the page stays
   * until the host changes it.
   */
  @Output() readonly visibleChange = new EventEmitter<boolean>();

  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly narrowest = narrowest;
  /**
   * parseInt stops at the unit, so a stored "420px" gives 420. With nothing stored it gives NaN,
   * and the width falls back to 400.
   */
  protected width = parseInt(localStorage.getItem(widthKey) ?? '') || 400;
  /**
   * The pointer position and width at the start of a drag, null between drags. Measuring from the
   * start rather than from the last move keeps the edge under the pointer after it has gone past a
   * limit and come back.
   */
  protected resizeStart: { x: number; width: number } | null = null;
  private readonly rtl = inject(UiHelperService).isRtl();

  /**
   * Computed at each call, so it follows the window: 1400 pixels allow 840. At 700 only 140 would
   * be left, and the lower limit of 260 counts instead, so the range can't turn inside out.
   */
  protected get widest(): number {
    return Math.max(narrowest, window.innerWidth - leftOver);
  }

  /** Follows the edge, which has gone so far to the right. */
  protected resize(from: number, moved: number): void {
    // The edge lies at the picker's inline start, which is its left side unless the text runs from
    // right to left. There a move of -50 from 400 gives 450; with rtl it gives 350.
    this.width = Math.round(Math.max(narrowest, Math.min(from + (this.rtl ? moved : -moved), this.widest)));
  }

  protected store(): void {
    localStorage.setItem(widthKey, `${this.width}px`);
  }
}
