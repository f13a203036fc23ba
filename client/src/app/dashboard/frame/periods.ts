import { getDateLocal, getFullYearLocal, getMonthLocal, LocalDate } from '@common/localization/local-date';

/** The first and the last day, both included. */
export interface Period {
  start: Date;
  end: Date;
}

/** The names of the periods, as message keys. A device remembers its choice by the place, counted from 1. */
export const periodNames = [
  'This-Fiscal-Year',
  'Last-30-Days',
  'This-Month',
  'This-Quarter',
  'This-Year',
  'Last-Month',
  'Last-Quarter',
  'Last-Year',
] as const;
export type PeriodName = (typeof periodNames)[number];

/** The days of a named period. Months, quarters and years are those of the business's calendar. */
export function namedPeriod(name: PeriodName, fiscalYear: Period, today: Date): Period {
  const [year, month] = [getFullYearLocal(today), getMonthLocal(today)];
  const quarter = month - (month % 3);
  const since = (first: number, day = 1) => ({ start: LocalDate(year, first, day), end: today });
  const before = (first: number, months: number) => ({
    start: LocalDate(year, first - months, 1),
    end: LocalDate(year, first, 0),
  });
  return {
    'This-Fiscal-Year': fiscalYear,
    'Last-30-Days': since(month, getDateLocal(today) - 30),
    'This-Month': since(month),
    'This-Quarter': since(quarter),
    'This-Year': since(0),
    'Last-Month': before(month, 1),
    'Last-Quarter': before(quarter, 3),
    'Last-Year': before(0, 12),
  }[name];
}
