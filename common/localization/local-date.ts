import { calendars } from './calendar';
import data from './locale-data.json';
import { Translator, translator, useTranslator } from './translator';

/**
 * The operations of every date that the user sees, picks or filters by, counted in the window's current calendar.
 * Months count from 0. Code that serves several calendars at once, like the server, takes `calendars` instead.
 */

export type NameWidth = 'wide' | 'abbreviated' | 'short' | 'narrow';

const calendar = () => calendars[translator().calendar];

/** Makes a calendar current. Dates already held stay as they are: only their fields are counted anew. */
export function localizeDate(name: string): void {
  const { language, currency } = translator();
  useTranslator(new Translator(language, name.toLowerCase() === 'gregorian' ? 'Gregorian' : 'Persian', currency));
}

/** "persian" or "gregorian". */
export const getCalendar = () => translator().calendar.toLowerCase();

const names = () => data[translator().language][translator().calendar];
export const getMonthNames = (width: NameWidth) => names().months[width];
export const getQuarterNames = (width: NameWidth) => names().quarters[width];
/** The names of the weekdays, beginning with Sunday. */
export const getDayNames = (width: NameWidth) => names().days[width];
/** The first day of the week, counted from Sunday: Saturday with the Persian language or calendar. */
export const getFirstDayOfWeek = () => (translator().language === 'fa' || getCalendar() === 'persian' ? 6 : 0);

/** The start of a day. Months and days out of range carry over: day 0 is the last day of the month before. */
export function LocalDate(year: number, month: number, day: number): Date {
  return calendar().date(year, month, day);
}

export const getFullYearLocal = (date: Date) => calendar().read(date).year;
export const getMonthLocal = (date: Date) => calendar().read(date).month;
export const getDateLocal = (date: Date) => calendar().read(date).day;

export function getDaysInMonthLocal(date: Date): number {
  const { year, month } = calendar().read(date);
  return calendar().read(calendar().date(year, month + 1, 0)).day;
}

/** Moves the date to another day and leaves its time. */
function move(date: Date, year: number, month: number, day: number): void {
  const target = calendar().date(year, month, day);
  date.setFullYear(target.getFullYear(), target.getMonth(), target.getDate());
}

export function setFullYearLocal(date: Date, year: number): void {
  const { month, day } = calendar().read(date);
  move(date, year, month, day);
}

export function setMonthLocal(date: Date, month: number, day?: number): void {
  const fields = calendar().read(date);
  move(date, fields.year, month, day ?? fields.day);
}

export function setDateLocal(date: Date, day: number): void {
  const { year, month } = calendar().read(date);
  move(date, year, month, day);
}
