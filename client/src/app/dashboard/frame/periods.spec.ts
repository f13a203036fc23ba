/*
 * Checks how a period's name becomes its first and last day, in two calendars, and how the
 * selector tells its period anew when the day turns. The calendar is set through `localizeDate`
 * before the days are worked out, as `namedPeriod` takes none as an argument.
 */
import { TestBed } from '@angular/core/testing';
import { localizeDate } from '@common/localization/local-date';
import { Translator, useTranslator } from '@common/localization/translator';
import { toDay } from '@common/wire-date';
import { FinancialYear } from '@core/models/financial-year';
import { Today } from '@core/today';
import { namedPeriod, type PeriodName } from './periods';
import { TextualDateRangeSelectorComponent } from './textual-date-range-selector.component';

// Days and months out of range roll over: for 10 January, 30 days back is day -20 of January,
// which is 11 December.
it.each<[string, string, PeriodName, string]>([
  ['Gregorian', '2026-03-31', 'Last-Month', '2026-02-01 2026-02-28'],
  ['Gregorian', '2026-03-31', 'Last-Quarter', '2025-10-01 2025-12-31'],
  ['Gregorian', '2026-05-31', 'This-Quarter', '2026-04-01 2026-05-31'],
  ['Gregorian', '2024-02-29', 'Last-Year', '2023-01-01 2023-12-31'],
  ['Gregorian', '2026-01-10', 'Last-30-Days', '2025-12-11 2026-01-10'],
  // Today is 31 Farvardin 1404, after a leap year.
  ['Persian', '2025-04-20', 'This-Month', '2025-03-21 2025-04-20'],
  ['Persian', '2025-04-20', 'Last-Month', '2025-02-19 2025-03-20'],
  ['Persian', '2025-04-20', 'Last-Quarter', '2024-12-21 2025-03-20'],
  ['Persian', '2026-01-05', 'This-Year', '2025-03-21 2026-01-05'],
])('in the %s calendar on %s, %s is %s', (calendar, day, name, days) => {
  useTranslator(new Translator('en'));
  localizeDate(calendar);
  // With a time but no zone the text is read as local time; a bare date would be read as UTC and
  // could fall on the day before.
  const today = new Date(`${day}T00:00:00`);
  const { start, end } = namedPeriod(name, { start: today, end: today }, today);
  expect(`${toDay(start)} ${toDay(end)}`).toBe(days);
});

it('goes on with the day while the dashboard stays open', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  localizeDate('Gregorian');
  const { componentInstance: select } = TestBed.createComponent(TextualDateRangeSelectorComponent);
  const year = { startDate: new Date(2026, 0, 1), endDate: new Date(2026, 11, 31) };
  select.financialYear = Object.assign(new FinancialYear(), year);
  // The place counts from 1, so 3 is 'This-Month'. It has to be stored before `ngOnInit`, which
  // reads it and emits at once.
  localStorage.setItem('textual-date-range-tile', '3');
  select.saveKey = 'tile';
  const told: string[] = [];
  select.dateRangeChange.subscribe(({ start }) => told.push(toDay(start)));
  select.ngOnInit();
  vi.setSystemTime(new Date(2027, 0, 1, 8));
  // The selector ignores the value sent here and asks for today's date again, hence the clock is
  // moved first.
  TestBed.inject(Today).turned.next(new Date(2026, 11, 31));
  expect(told).toEqual(['2026-12-01', '2027-01-01']);
});
