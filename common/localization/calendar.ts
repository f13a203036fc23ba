import { CalendarDate, PersianCalendar } from '@internationalized/date';
import type { CalendarName } from './translator';

const persian = new PersianCalendar();
const dayLength = 86_400_000;
/** The number of 1 January 1970 in the count of days that calendars share. */
const epoch = 2440588;

const toDayNumber = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / dayLength + epoch;

/** A date's fields. Months count from 0, as everywhere in JavaScript. */
export interface DateFields {
  year: number;
  month: number;
  day: number;
}

/** Counts the years, months and days of ordinary dates in one calendar. */
export interface Calendar {
  read(date: Date): DateFields;
  /** The start of a day. Months and days out of range carry over: day 0 is the last day of the month before. */
  date(year: number, month: number, day: number): Date;
}

const gregorianCalendar: Calendar = {
  read: (date) => ({ year: date.getFullYear(), month: date.getMonth(), day: date.getDate() }),
  date(year, month, day) {
    const date = new Date(2000, 0, 1);
    date.setFullYear(year, month, day); // the constructor would take the year 25 for 1925
    return date;
  },
};

const persianCalendar: Calendar = {
  read(date) {
    const { year, month, day } = persian.fromJulianDay(toDayNumber(date));
    return { year, month: month - 1, day };
  },
  date(year, month, day) {
    const first = new CalendarDate(persian, year + Math.floor(month / 12), (((month % 12) + 12) % 12) + 1, 1);
    const utc = new Date((persian.toJulianDay(first) + day - 1 - epoch) * dayLength);
    return gregorianCalendar.date(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate());
  },
};

export const calendars: Record<CalendarName, Calendar> = { Persian: persianCalendar, Gregorian: gregorianCalendar };
