/*
 * Checks which stored payroll lends its accounts to a new one. The salary service is replaced by
 * one that answers from a table of years and ids, and the page is then opened in the newest of
 * three years.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import '@common/localization/locale';
import { AccountService } from '@core/api/account.service';
import { SalaryService } from '@core/api/salary.service';
import type { Business } from '@core/models/business';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { SalaryDocument } from '@core/models/salary-document';
import { SessionService } from '@core/session.service';
import { of } from 'rxjs';
import { SalaryDocumentComponent } from './salary-document.component';

// Each case gives the stored ids by year and the account ids expected. The last one has a payroll
// only two years back, which is too far, so the setting stays empty.
it.each([
  ['of its own year', { B1y3: [32, 31], B1y2: [21] }, [32]],
  ['of the year before, while its own has none', { B1y2: [22, 21], B1y1: [11] }, [22]],
  ['of none that is older', { B1y1: [11] }, []],
])('begins with the accounts of the latest payroll %s', (_, payrolls: Record<string, number[]>, items) => {
  // The id serves as year, payroll and account at once: 32 is dated 2032 and has account 32, so a
  // higher id is a later payroll.
  const stored = (id: number) =>
    new SalaryDocument({ id, dateTime: `20${id}-05-01T00:00:00`, setting: { items: [{ id }] } });
  const salaries = {
    list: (_: Business, { key }: FinancialYear) => of((payrolls[key] ?? []).map(stored)),
    get: (_: Business, { key }: FinancialYear, id: number) =>
      of(...payrolls[key].filter((one) => one === id).map(stored)),
  };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: SalaryService, useValue: salaries },
      { provide: AccountService, useValue: { list: () => of([]) } },
    ],
  });
  const session = TestBed.inject(SessionService);
  // Newest first, the order in which the page looks for the year before.
  const years = ['B1y3', 'B1y2', 'B1y1'].map((key) => new FinancialYear({ key }));
  session.setCurrentBusinessUser(new BusinessUser({ owner: true, business: { key: 'B1' } }), years[0]);
  session.setFinancialYearList(years);
  const editor = TestBed.createComponent(SalaryDocumentComponent).componentInstance;
  // Called by hand, as no change detection is run here. The services answer synchronously, so the
  // record is ready on the next line.
  editor.ngOnInit();
  expect(editor.record.setting.items.map(({ id }) => id)).toEqual(items);
});
