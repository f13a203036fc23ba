import { Component, Input, numberAttribute, ViewEncapsulation } from '@angular/core';

/**
 * The fields or facts at the head of a record, in equal columns; two on phones, and half as many where the window has
 * become narrow since the desktop's layout was chosen, as by zooming. One that needs more room says so with
 * `style="--span: 2"`.
 */
@Component({
  selector: 'app-fields',
  host: { '[style.--columns]': 'columns', '[style.--half]': 'Math.ceil(columns / 2)' },
  encapsulation: ViewEncapsulation.None,
  template: `<ng-content />`,
  styles: `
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
      grid-column: span var(--span, 1);
    }
    @media (width < 800px) {
      app-fields:not([hidden]) {
        grid-template-columns: repeat(var(--half), minmax(0, 1fr));
      }
      app-fields > *,
      app-fields > app-text-boxes > * {
        grid-column: span min(var(--span, 1), var(--half));
      }
    }
    .app-mobile app-fields:not([hidden]) {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
    .app-mobile app-fields > *,
    .app-mobile app-fields > app-text-boxes > * {
      grid-column: span min(var(--span, 1), 2);
    }
  `,
})
export class FieldsComponent {
  @Input({ transform: numberAttribute }) columns = 8;
  protected readonly Math = Math;
}
