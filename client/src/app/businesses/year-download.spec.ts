/*
 * Checks the sheets that the year download builds, with the product list and the report request
 * replaced by fixed answers. The steps are made once, then two of them are loaded and their rows
 * compared.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { ProductService } from '@core/api/product.service';
import { HttpService } from '@core/http.service';
import { of } from 'rxjs';
import { YearDownload } from './year-download';

it('names the money of a year’s amounts, which somebody may read into other books, and has days that can be sorted', async () => {
  const data = [{ code: '000001', name: 'Tea', mainUnit: 'box', salesPrice: 5, purchaseCost: 4, quantity: 3 }];
  const lines = [{ document: { dateTime: '2026-04-01T00:00:00', number: 1 }, type: 0, amount: 5 }];
  const list = () => Promise.resolve({ data, totalCount: 1 });
  const providers = [
    { provide: ProductService, useValue: { list } },
    { provide: HttpService, useValue: { post2: () => ({ asObservable: () => of(lines) }) } },
  ];
  TestBed.configureTestingModule({ providers });
  const year = { startDate: new Date(2026, 2, 21), endDate: new Date(2027, 2, 20) };
  const steps = TestBed.inject(YearDownload).steps({ currency: 'USD', calendar: 'Gregorian' } as any, year as any);
  const { rows } = await steps.find(({ title }) => title === 'Products-And-Services')!.load();
  // Exactly the two amount columns, sales price and purchase cost, name the currency in brackets;
  // the quantity does not.
  expect(rows[0].filter((title) => /\(.*دلار/.test(String(title)))).toHaveLength(2);
  expect(rows[1]).toEqual(['000001', 'Tea', 'box', 5, 4, 3]);
  // The first step is the journal. Months count from 0, so 3 is April, and midnight is in UTC.
  expect((await steps[0].load()).rows[1][0]).toEqual(new Date(Date.UTC(2026, 3, 1)));
});
