/*
 * Splits one text of four margins into four number boxes and joins them again after each edit.
 * Reading and editing share the same bounds, so both give whole numbers from 0 to 50. What can't
 * be read as a number becomes the standard margin, not an error.
 */
import { Component, EventEmitter, Input, type OnChanges, Output } from '@angular/core';
import { NumberBoxComponent } from '@kit/editors/number-box.component';

const standard = 10;
const min = 0;
const max = 50;

/** The margins of a print in whole millimetres, kept as one text: top, right, bottom, left. */
@Component({
  selector: 'app-margins-fragment',
  imports: [NumberBoxComponent],
  template: `
    @for (side of sides; track side.name) {
      <lg-number-box
        ltr
        format="0# mm"
        [label]="side.label"
        [min]="min"
        [max]="max"
        [emptyValue]="min"
        [value]="values[side.name]"
        (valueChange)="changed(side.name, $event)"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(4, minmax(0, 1fr));
      gap: var(--lg-gap);
    }
    :host-context(.app-mobile) {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
  `,
})
export class MarginsFragmentComponent implements OnChanges {
  @Input() margins = '';
  @Output() readonly marginsChange = new EventEmitter<string>();

  protected readonly min = min;
  protected readonly max = max;
  /**
   * `name` is the side's place in the text, while the order here is that of the screen: "1,2,3,4"
   * shows as 1, 3, 4, 2.
   */
  protected readonly sides: { name: number; label: MessageKey }[] = [
    { name: 0, label: 'Top' },
    { name: 2, label: 'Bottom' },
    { name: 3, label: 'Left' },
    { name: 1, label: 'Right' },
  ];
  protected values = [standard, standard, standard, standard];

  ngOnChanges(): void {
    const parts = this.margins.split(',');
    // All four or none: with "1,2,3" it is unclear which side is absent, so each side gets 10.
    this.values = this.values.map((_, side) => (parts.length === 4 ? readMargin(parts[side]) : standard));
  }

  protected changed(side: number, value: number): void {
    this.values[side] = withinBounds(value);
    this.margins = this.values.join(',');
    this.marginsChange.emit(this.margins);
  }
}

function readMargin(text: string): number {
  // The pattern keeps out an empty part, which `Number` would turn into 0. "12x" passes it, but
  // becomes NaN and ends as 10.
  return /^\s*-?\d/.test(text) && Number.isFinite(Number(text)) ? withinBounds(Number(text)) : standard;
}

function withinBounds(value: number): number {
  // Cuts the fraction before the bounds apply: 2.9 gives 2, and 50.7 gives 50. NaN would pass
  // through, so `readMargin` sorts it out first.
  return Math.min(Math.max(Math.trunc(value), min), max);
}
