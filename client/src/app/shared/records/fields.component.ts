import { Component, EventEmitter, Input, numberAttribute, Output, ViewEncapsulation } from '@angular/core';
import { isPhone } from '@kit/phone';

/**
 * The fields or facts at the head of a record, in equal columns; two on phones, and a half or a quarter of them where the
 * box around is narrow, as beside the drawer or in a zoomed window. One that needs more room says so with
 * `style="--span: 2"`.
 */
@Component({
  selector: 'app-fields',
  host: {
    '[class]': "'of-' + Math.min(columns, 8)",
    '[style.--all]': 'columns',
    '[style.--half]': 'Math.ceil(columns / 2)',
    '[style.--quarter]': 'Math.ceil(columns / 4)',
    '(keydown.enter)': 'enter($event)',
  },
  encapsulation: ViewEncapsulation.None,
  template: `<ng-content />`,
  styles: `
    :has(> app-fields) {
      container-type: inline-size;
    }
    app-fields {
      --columns: var(--all);
    }
    app-fields:not([hidden]) {
      display: grid;
      flex: none;
      grid-template-columns: repeat(var(--columns), minmax(0, 1fr));
      align-items: start;
      gap: 6px 12px;
      padding: var(--lg-gap) var(--lg-pad) 12px;
    }
    app-fields > *,
    app-fields > app-text-boxes > * {
      grid-column: span min(var(--span, 1), var(--columns));
    }
    // A date needs 120 pixels. More than eight columns are halves of them.
    @for $fields from 3 through 8 {
      @container (width < #{$fields * 120px}) {
        .of-#{$fields} {
          --columns: var(--half);
        }
      }
      @container (width < #{$fields * 60px}) {
        .of-#{$fields} {
          --columns: var(--quarter);
        }
      }
    }
    .app-mobile app-fields {
      --columns: 2;
    }
  `,
})
export class FieldsComponent {
  @Input({ transform: numberAttribute }) columns = 8;
  /** Tells that Enter was pressed in a field that has no use for it itself: who types goes on with the lines below. */
  @Output() readonly entered = new EventEmitter<void>();
  protected readonly Math = Math;

  protected enter(event: Event): void {
    if (!this.entered.observed || isPhone() || event.defaultPrevented) return;
    if (!(event.target as Element).matches('input')) return;
    event.preventDefault();
    this.entered.emit();
  }
}
