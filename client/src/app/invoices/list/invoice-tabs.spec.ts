/*
 * Checks addressFilter by its effect: the filter built from query parameters runs over plain
 * objects through filterTest, and the ids or days that remain are compared. One table covers
 * contact, project, status and dates; a separate test covers due dates, which depend on today.
 */
import { convertToParamMap } from '@angular/router';
import { InvoiceStatus } from '@common/enums';
import { filterTest } from '@common/filter';
import { DateHelper } from '@core/date-helper';
import { expect, it } from 'vitest';
import { addressFilter } from './invoice-tabs';

const { Draft, Approved } = InvoiceStatus;
/**
 * Months count from zero in Date, so 4 is May.
 */
const may = (day: number, hour = 0) => new Date(2026, 4, day, hour);
const year = { startDate: may(2), endDate: may(31) };
/**
 * Invoices 1 and 5 lie a day before the year starts, which shows when a date range falls back to
 * the year. The spread comes after the default, so invoice 5 keeps its toPay of 0.
 */
const invoices = [
  { id: 1, contact: { id: 12 }, status: Approved, paid: false, project: { id: 5 }, dateTime: may(1) },
  { id: 2, contact: { id: 12 }, status: Approved, paid: true, project: null, dateTime: may(2) },
  { id: 3, contact: { id: 12 }, status: Draft, paid: false, project: { id: 5 }, dateTime: may(3) },
  { id: 4, contact: { id: 13 }, status: Approved, paid: false, project: { id: 5 }, dateTime: may(4) },
  { id: 5, contact: { id: 12 }, status: Approved, paid: false, project: null, dateTime: may(1), toPay: 0 },
].map((one) => ({ toPay: 1, ...one }));

// The date range starts at 15:00 on 2 May, yet invoice 2 from midnight is expected, because the
// filter cuts the time off.
it.each([
  [{ 'not-paid': '12' }, [1]],
  [{ project: '-1' }, [2, 5]],
  [{ project: 'abc', status: 'other' }, [1, 2, 3, 4, 5]],
  [{ status: 'draft' }, [3]],
  [{ 'date-range': `${+may(2, 15)}-${+may(3, 9)}` }, [2, 3]],
  [{ project: '5', 'date-range': 'unreadable', status: 'approved' }, [4]],
])('the address %j shows the invoices %j', (query, ids) => {
  const filter = addressFilter(convertToParamMap(query), year);
  expect(invoices.filter(filterTest(filter)).map(({ id }) => id)).toEqual(ids);
});

it('shows the unpaid invoices that a daily notice has counted', () => {
  const due = (days: number, more = {}) => {
    const dueDate = DateHelper.today();
    dueDate.setDate(dueDate.getDate() + days);
    return { status: Approved, paid: false, toPay: 1, dueDate, days, ...more };
  };
  // All fall due tomorrow, inside the range, so only payment or status can keep them out.
  const others = [due(1, { paid: true }), due(1, { toPay: 0 }), due(1, { owedPart: 0 }), due(1, { status: Draft })];
  const filter = addressFilter(convertToParamMap({ 'due-date-range': '2' }), year);
  const shown = [...[-1, 0, 2, 3].map((days) => due(days)), ...others].filter(filterTest(filter));
  expect(shown.map(({ days }) => days)).toEqual([0, 2]);
});
