import { calendars } from '../../common/localization/calendar';
import { fromWireDate, toDay } from '../../common/wire-date';
import type { YearInfo } from '../store/book';
import { clock } from '../store/clock';

/**
 * The ledger sums up by periods that begin where a month begins in either calendar. So every month of every business
 * is a row of whole periods, and a business may change its calendar without its sums being counted again.
 */
const starts = new Map<string, string>();

/** The first day of the period in which a day lies; days are texts like "2026-03-21". */
export function periodOf(day: string): string {
  let start = starts.get(day);
  if (!start) {
    const { year, month } = calendars.Persian.read(fromWireDate(day)!);
    const persianMonth = toDay(calendars.Persian.date(year, month, 1));
    const gregorianMonth = `${day.slice(0, 8)}01`;
    start = persianMonth > gregorianMonth ? persianMonth : gregorianMonth;
    starts.set(day, start);
  }
  return start;
}

/** The day that lies so many days after the given one. */
export function addDays(day: string, days: number): string {
  const date = fromWireDate(day)!;
  date.setDate(date.getDate() + days);
  return toDay(date);
}
const dayAfter = (day: string) => addDays(day, 1);

type Span = Pick<YearInfo, 'startDate' | 'endDate'>;

/** A day, or the one of the year that is nearest to it; as a date of the wire. */
export const dayIn = ({ startDate, endDate }: Span, day: string) => `${[startDate, day, endDate].sort()[1]}T00:00:00`;
export const todayIn = (year: Span) => dayIn(year, toDay(clock.now()));

/** A span of days, the last one not included. */
export interface Days {
  from: string;
  until: string;
}

/** Splits the days from start to end into whole periods and the days at the edges that fill none. */
export function splitRange(start: string, end: string): { periods: Days | null; edges: Days[] } {
  const until = dayAfter(end);
  let from = start;
  while (from < until && periodOf(from) !== from) from = dayAfter(from);
  const lastPeriod = periodOf(until);
  if (from >= lastPeriod) return { periods: null, edges: start < until ? [{ from: start, until }] : [] };
  const edges = [
    { from: start, until: from },
    { from: lastPeriod, until },
  ].filter((days) => days.from < days.until);
  return { periods: { from, until: lastPeriod }, edges };
}

export const daysBetween = (one: string, other: string): number =>
  Math.abs(Date.parse(one) - Date.parse(other)) / 86_400_000;
