import { Component } from '@angular/core';
import '@common/localization/locale';
import { FinancialYear } from '@core/models/financial-year';
import { DateRangeSelectorComponent } from '@shared/date-range-selector/date-range-selector.component';

/** The period of a report, in a year that is the calendar's, and in one that lies across two. */
@Component({
  imports: [DateRangeSelectorComponent],
  template: `
    <section>
      <app-date-range-selector [financialYear]="year" />
      <app-date-range-selector [financialYear]="acrossYears" />
      <app-date-range-selector disable [financialYear]="year" />
    </section>
  `,
  styles: 'section { display: grid; gap: 16px; padding: 16px; max-width: 320px; }',
})
export default class DateRangePage {
  protected readonly year = new FinancialYear({ startDate: '2026-03-21T00:00:00', endDate: '2027-03-20T00:00:00' });
  protected readonly acrossYears = new FinancialYear({
    startDate: '2026-09-23T00:00:00',
    endDate: '2027-09-22T00:00:00',
  });
}
