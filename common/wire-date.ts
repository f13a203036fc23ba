/**
 * Dates travel as "2026-03-21T00:00:00", without a zone, in both directions: the day that the user sees is the
 * day that is stored, wherever client and server stand.
 */
const pad = (value: number, width = 2) => String(value).padStart(width, '0');

/** The day of a date, from its local parts: toISOString would move a Tehran midnight to the day before. */
export function toDay(date: Date): string {
  return `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;
}

/** A business date as it is sent: cut to the day. */
export function toWireDate(date: Date): string {
  return `${toDay(date)}T00:00:00`;
}

/** A moment as it is sent, to the second: log entries and notes carry a time of day. */
export function toWireDateTime(date: Date): string {
  return `${toDay(date)}T${pad(date.getHours())}:${pad(date.getMinutes())}:${pad(date.getSeconds())}`;
}

const wireForm = /^(\d{4})-(\d\d)-(\d\d)(?:T(\d\d):(\d\d)(?::(\d\d)(?:\.\d+)?)?)?$/;

/** Reads a date of the wire as local time; null for a text of another form or a day that does not exist. */
export function fromWireDate(text: string): Date | null {
  const match = wireForm.exec(text);
  if (!match) return null;
  const [year, month, day, hour, minute, second] = match.slice(1).map((part) => Number(part ?? 0));
  const date = new Date(2000, 0, 1, hour, minute, second);
  date.setFullYear(year, month - 1, day);
  return date.getMonth() === month - 1 && date.getDate() === day ? date : null;
}

/** The day of a date's text on the wire; null for another form and for a day that does not exist. */
export function readDay(text: string): string | null {
  return fromWireDate(text) && text.slice(0, 10);
}

/** The same for the first or last day of a financial year: the days around it must have years of four digits too. */
export function readYearDay(text: string): string | null {
  const day = readDay(text);
  return day && day > '1000' && day < '9999' ? day : null;
}

/** The day "2026-03-21" of a date or of a date's text on the wire; null for anything else. */
export function dayOf(value: unknown): string | null {
  if (value instanceof Date) return isNaN(value.getTime()) ? null : toDay(value);
  return typeof value === 'string' && wireForm.test(value) ? value.slice(0, 10) : null;
}
