import * as local from '@common/localization/local-date';
import { translator } from '@common/localization/translator';

/** A mark on the scale, with its text. */
export interface Mark {
  /** The place as the days from the start of the scale. */
  day: number;
  text: string;
  /** The month or year that begins here, below the text. */
  period: string;
}

/** The steps of the scale from the finest to the coarsest, with the days that one covers. */
const steps = [
  { unit: 'day', size: 1, days: 1 },
  { unit: 'day', size: 5, days: 5 },
  { unit: 'day', size: 10, days: 10 },
  { unit: 'month', size: 1, days: 30.5 },
  { unit: 'month', size: 3, days: 91.5 },
  { unit: 'month', size: 6, days: 183 },
  { unit: 'year', size: 1, days: 366 },
  { unit: 'year', size: 5, days: 1827 },
  { unit: 'year', size: 20, days: 7305 },
] as const;

/** The number of days between two dates. */
export function daysBetween(from: Date, to: Date): number {
  const day = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return Math.round((day(to) - day(from)) / 86_400_000);
}

export function addDays(date: Date, days: number): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

/** The same day of another month; the 31st becomes the last day of a shorter one. */
export function addMonths(date: Date, months: number): Date {
  const first = local.LocalDate(local.getFullYearLocal(date), local.getMonthLocal(date) + months, 1);
  return addDays(first, Math.min(local.getDateLocal(date), local.getDaysInMonthLocal(first)) - 1);
}

/** The marks of a scale: days, months or years of the current calendar, as many as have room. */
export function dateScale(min: Date, max: Date, room: number): Mark[] {
  const length = daysBetween(min, max) + 1;
  const { unit, size } = steps.find(({ days }) => length / days <= room) ?? steps.at(-1)!;
  const [year, month, date] = [local.getFullYearLocal(min), local.getMonthLocal(min), local.getDateLocal(min)];
  const nth = (index: number) => {
    if (unit === 'day') return local.LocalDate(year, month, date + index * size);
    if (unit === 'month') return local.LocalDate(year, Math.floor(month / size) * size + index * size, 1);
    return local.LocalDate(Math.floor(year / size) * size + index * size, 0, 1);
  };
  const digits = (value: number) => translator().convertDigits(String(value));
  const monthName = (day: Date) => local.getMonthNames('wide')[local.getMonthLocal(day)];

  const marks: Mark[] = [];
  let current = '';
  for (let index = 0, day = nth(0); day <= max; day = nth(++index)) {
    // A name at the very end would be cut.
    if (day < min || length - daysBetween(min, day) < length / room / 4) continue;
    const yearName = digits(local.getFullYearLocal(day));
    const [text, period] = {
      day: [digits(local.getDateLocal(day)), monthName(day)],
      month: [monthName(day), yearName],
      year: [yearName, ''],
    }[unit];
    marks.push({ day: daysBetween(min, day), text, period: period === current ? '' : period });
    current = period;
  }
  return marks;
}
