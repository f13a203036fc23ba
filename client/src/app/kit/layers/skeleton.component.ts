/*
 * Draws placeholder rows, each with a long bar and a short one, and hides them from assistive
 * technology. Setting `rows` rebuilds the widths that the template loops over.
 */
import { Component, Input } from '@angular/core';

const widths = [50, 38, 60, 44, 36, 55];

/** Grey bars in the shape of the rows that are loaded for the first time. */
@Component({
  selector: 'lg-skeleton',
  template: `
    @for (width of widths; track $index) {
      <div><i [style.width.%]="width"></i><i class="short"></i></div>
    }
  `,
  host: { 'aria-hidden': 'true' },
  styles: `
    div {
      display: flex;
      align-items: center;
      justify-content: space-between;
      height: var(--lg-row);
      padding-inline: var(--lg-cell);
      border-bottom: 1px solid var(--lg-line);
    }
    i {
      height: 10px;
      border-radius: 5px;
      background: var(--lg-line);
    }
    .short {
      width: 18%;
    }
  `,
})
export class SkeletonComponent {
  @Input() set rows(rows: number) {
    // The pattern repeats after six: 8 rows give 50, 38, 60, 44, 36, 55, 50, 38.
    this.widths = Array.from({ length: rows }, (_, row) => widths[row % widths.length]);
  }
  protected widths = widths;
}
