/*
 * Shows date boxes in their states and a range selector over one year. Several boxes are bound to
 * the same `date`, so a choice in one appears in the others, and it is also the lower limit of the
 * due date. The output prints what the page holds.
 */
import { Component } from '@angular/core';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { type DateRange, RangeSelectorComponent } from '@kit/range-selector/range-selector.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';

@Component({
  imports: [DateBoxComponent, RangeSelectorComponent, SelectDatePickerTypeDirective],
  template: `
    <section>
      <h2>Date box</h2>
      <div class="fields">
        <lg-date-box label="Date" required [(value)]="date" />
        <lg-date-box label="Due-Date" showClearButton [min]="date" [(value)]="due" />
        <lg-date-box label="Date" appSelectDatePickerType [(value)]="date" />
        <lg-date-box label="Date" [value]="none" />
        <lg-date-box label="Date" readOnly [value]="date" />
        <lg-date-box label="Date" disabled [value]="date" />
      </div>
      <output>{{ date?.toDateString() }} · {{ due?.toDateString() }}</output>
    </section>
    <section>
      <h2>Range selector</h2>
      <lg-range-selector [min]="yearStart" [max]="yearEnd" [(value)]="range" />
    </section>
  `,
  styles: `
    .fields {
      display: grid;
      grid-template-columns: repeat(auto-fill, 156px);
      gap: 6px 12px;
      align-items: start;
    }
  `,
})
export default class DatesPage {
  /**
   * Months count from zero, here and below: 10 is November, so this is 3 November 2025.
   */
  protected date: Date | null = new Date(2025, 10, 3);
  protected readonly yearStart = new Date(2025, 2, 21);
  protected readonly yearEnd = new Date(2026, 2, 20);
  /**
   * 22 June to 22 September 2025, which lies inside the year given as `min` and `max`.
   */
  protected range: DateRange = { start: new Date(2025, 5, 22), end: new Date(2025, 8, 22) };
  /**
   * Starts empty; the output's `?.` then prints nothing for it.
   */
  protected due: Date | null = null;
  /**
   * A real date in the year 1000 and not null, so the box has to deal with it as a value.
   */
  protected readonly none = new Date(1000, 0, 1);
}
