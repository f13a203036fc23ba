import { fieldValue } from '@common/filter';
import { getDateLocal, getFullYearLocal, getMonthLocal, LocalDate } from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import { round } from '@common/money';
import { fromWireDate } from '@common/wire-date';

export interface ChartSeries {
  name: Message;
  valueField: string;
  type?: 'bar' | 'spline';
  color?: string;
  /** How several rows at one place of the axis become one value; by their sum unless told otherwise. */
  aggregate?: 'sum' | 'min' | 'max';
}

/** The steps of an axis of dates. It runs without gaps, by the days or the months of the current calendar. */
export type Interval = 'day' | 'month';

/** One place of the argument axis. */
export interface Place<R> {
  /** The text of the rows, or the start of the day or month. */
  argument: string | Date;
  rows: R[];
  /** One value for each series; null where there is none. */
  values: (number | null)[];
}

/**
 * Gathers the rows by their places on the axis. Texts stand in the order in which they first occur, dates in theirs.
 */
export function plot<R>(
  rows: R[],
  argumentField: string,
  series: ChartSeries[],
  interval: Interval | null,
): Place<R>[] {
  const groups = new Map<string | number, R[]>();
  for (const row of rows) {
    const argument = fieldValue(row, argumentField);
    const key = interval ? startOf(argument, interval) : String(argument ?? '');
    if (key !== null && !groups.get(key)?.push(row)) groups.set(key, [row]);
  }
  const axis = interval ? withoutGaps([...groups.keys()] as number[], interval) : ([...groups.keys()] as string[]);
  return axis.map((argument) => {
    const here = groups.get(typeof argument === 'string' ? argument : +argument) ?? [];
    return { argument, rows: here, values: series.map((one) => valueOf(here, one)) };
  });
}

function startOf(value: unknown, interval: Interval): number | null {
  const date = value instanceof Date ? value : fromWireDate(String(value));
  return date && +step(date, interval, 0);
}

function step(date: Date, interval: Interval, count: number): Date {
  const [year, month] = [getFullYearLocal(date), getMonthLocal(date)];
  return interval === 'month' ? LocalDate(year, month + count, 1) : LocalDate(year, month, getDateLocal(date) + count);
}

function withoutGaps(times: number[], interval: Interval): Date[] {
  if (!times.length) return [];
  const last = Math.max(...times);
  const dates: Date[] = [];
  for (let date = new Date(Math.min(...times)); +date <= last; date = step(date, interval, 1)) dates.push(date);
  return dates;
}

function valueOf<R>(rows: R[], { valueField, aggregate = 'sum' }: ChartSeries): number | null {
  const values = rows.map((row) => fieldValue(row, valueField)).filter((value) => typeof value === 'number');
  if (!values.length) return null;
  const join = aggregate === 'sum' ? (a: number, b: number) => a + b : Math[aggregate];
  // Adding fractions leaves noise behind the eighth place.
  return round(
    values.reduce((a, b) => join(a, b)),
    8,
  );
}

/**
 * The text of a place on the axis: the first day of a month shows its name, or a short one, with the number of a year that
 * begins there.
 */
export function axisLabel(argument: string | Date, place: number, month: 'MMMM' | 'MMM' = 'MMMM'): string {
  if (typeof argument === 'string') return translator().convertDigits(argument);
  if (getDateLocal(argument) !== 1) return translator().formatDate(argument, 'monthandday');
  return translator().formatDate(argument, getMonthLocal(argument) === 0 && place > 0 ? `${month} yyyy` : month);
}

export function placeName(argument: string | Date, interval: Interval | null): string {
  if (typeof argument === 'string') return translator().convertDigits(argument);
  return translator().formatDate(argument, interval === 'month' ? 'MMMM yyyy' : 'mediumdate');
}

const scales = [
  [1e12, 'Scale-Trillion'],
  [1e9, 'Scale-Billion'],
  [1e6, 'Scale-Million'],
  [1e3, 'Scale-Thousand'],
] as const;

/** Keeps figures short: answers by what they are divided, and the words that say so once ("billion rials"). */
export function scaleFor(greatest: number, unit: string): { divisor: number; words: string } {
  const [divisor, name] = (greatest >= 1e4 && scales.find(([size]) => greatest >= size)) || [1, ''];
  const words = [name, unit].map((text) => translator().translate(text));
  return { divisor, words: words.join(' ').trim() };
}
