import { Component } from '@angular/core';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';

@Component({
  imports: [DateBoxComponent, SelectDatePickerTypeDirective],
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
  protected date: Date | null = new Date(2025, 10, 3);
  protected due: Date | null = null;
  protected readonly none = new Date(1000, 0, 1);
}
