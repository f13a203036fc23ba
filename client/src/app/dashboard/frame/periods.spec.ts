import { localizeDate } from '@common/localization/local-date';
import { Translator, useTranslator } from '@common/localization/translator';
import { toDay } from '@common/wire-date';
import { namedPeriod, type PeriodName } from './periods';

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
  const today = new Date(`${day}T00:00:00`);
  const { start, end } = namedPeriod(name, { start: today, end: today }, today);
  expect(`${toDay(start)} ${toDay(end)}`).toBe(days);
});
