/*
 * Checks the date helpers against native dates in local time. The Persian calendar is compared
 * with the platform's day by day, then come fields out of range, changes in place and a switch of
 * calendar. The helpers read a current translator that the whole module shares.
 */
import { afterEach, expect, it } from 'vitest';
import { calendars } from './calendar';
import {
  getCalendar,
  getDaysInMonthLocal,
  getMonthNames,
  LocalDate,
  localizeDate,
  setDateLocal,
  setFullYearLocal,
  setMonthLocal,
} from './local-date';

// One test makes the Gregorian calendar current; without this the choice would leak into whatever
// runs after it.
afterEach(() => localizeDate('Persian'));

// Each day is built anew from its count, so a change of the clocks can't shift it. Both directions
// are checked, and the space after the year keeps a longer number from passing.
it("counts every day from 1900 to 2123 as the platform's own Persian calendar does", () => {
  const platform = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', { dateStyle: 'short' });
  for (let n = 0, date = new Date(1900, 0, 1); date.getFullYear() < 2124; date = new Date(1900, 0, ++n + 1)) {
    const { year, month, day } = calendars.Persian.read(date);
    const same = platform.format(date).startsWith(`${month + 1}/${day}/${year} `);
    if (!same || +calendars.Persian.date(year, month, day) !== +date)
      expect.fail(`${date}: ${year}/${month + 1}/${day}`);
  }
});

// Month 12 of 1402 and month 0 of 1403 are the same month, so day 0 of either is 29 Esfand 1402.
it.each([
  ['the first day of the next year', 1402, 12, 1, new Date(2024, 2, 20)],
  ['the last day of the year', 1402, 12, 0, new Date(2024, 2, 19)],
  ['the same by the next year', 1403, 0, 0, new Date(2024, 2, 19)],
  ['a month before the year', 1403, -1, 1, new Date(2024, 1, 20)],
])('carries over to %s', (_, year, month, day, date) => {
  expect(LocalDate(year, month, day)).toEqual(date);
});

// The steps build on each other: the missing 30 Esfand 1404 becomes 1 Farvardin 1405, so the month
// and day set next fall in 1405.
it('moves a date in place and keeps its time', () => {
  const date = new Date(2025, 2, 20, 14, 30); // 30 Esfand 1403, a leap year
  expect(getDaysInMonthLocal(date)).toBe(30);
  setFullYearLocal(date, 1404);
  expect(date).toEqual(new Date(2026, 2, 21, 14, 30)); // 1404 has no such day: the next one
  setMonthLocal(date, 7, 12);
  expect(date).toEqual(new Date(2026, 10, 3, 14, 30));
  setDateLocal(date, 0);
  expect(date).toEqual(new Date(2026, 9, 22, 14, 30));
});

// The language stays Persian, hence a Gregorian month with a Persian name.
it('counts in the calendar made current last', () => {
  localizeDate('gregorian');
  expect(getCalendar()).toBe('gregorian');
  expect(getMonthNames('wide')[0]).toBe('ژانویه');
  expect(LocalDate(2024, 2, 0)).toEqual(new Date(2024, 1, 29));
});
