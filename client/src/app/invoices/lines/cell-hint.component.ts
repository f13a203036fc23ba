import { NgTemplateOutlet } from '@angular/common';
import { Component, ElementRef, inject, NgZone, signal, ViewEncapsulation } from '@angular/core';
import { UiHelperService } from '@core/ui-helper.service';
import { afterPaint } from '@kit/after-paint';
import { PopoverComponent } from '@kit/layers/popover.component';

/**
 * Facts that help with the cell being edited: above it on the desktop, where they leave the columns free that come next,
 * and below its field on phones. They are pairs of `span` and `b`. A button among them leaves the focus in the editor,
 * where Alt and the up arrow press it.
 */
@Component({
  selector: 'app-cell-hint',
  imports: [NgTemplateOutlet, PopoverComponent],
  encapsulation: ViewEncapsulation.None,
  template: `
    <ng-template #facts>
      <div class="cell-hint" role="presentation" (mousedown)="$event.preventDefault()"><ng-content /></div>
    </ng-template>
    @if (mobile) {
      <ng-container [ngTemplateOutlet]="facts" />
    } @else if (cell(); as cell) {
      <lg-popover passive side="above" align="end" [target]="cell" [template]="facts" />
    }
  `,
  styles: `
    app-cell-hint {
      display: contents;
    }
    .cell-hint {
      display: grid;
      grid-template-columns: auto auto;
      gap: 2px 24px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      white-space: nowrap;
    }
    .app-mobile .cell-hint {
      padding-top: 4px;
    }
    .cell-hint > b {
      color: var(--lg-ink);
      font-weight: 600;
      text-align: end;
    }
    .cell-hint > :is(lg-button, hr) {
      grid-column: 1 / -1;
    }
    .cell-hint > lg-button {
      justify-self: center;
      pointer-events: auto;
    }
    .cell-hint > hr {
      width: 100%;
      margin: 4px 0;
      border: 0;
      border-top: 1px solid var(--lg-line);
    }
  `,
})
export class CellHintComponent {
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly cell = signal<Element | null>(null);

  constructor() {
    if (this.mobile) return;
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The hint comes a frame after the editor, so that the first letter doesn't wait for it.
    inject(NgZone).runOutsideAngular(() =>
      afterPaint(() => {
        const cell = element.closest('td');
        this.cell.set(cell);
        element.closest('.lg-in-cell')?.addEventListener('keydown', (event) => pressButton(event as KeyboardEvent));
      }),
    );
  }
}

function pressButton(event: KeyboardEvent): void {
  if (!event.altKey || event.key !== 'ArrowUp') return;
  event.preventDefault();
  document.querySelector<HTMLElement>('.cell-hint button')?.click();
}
