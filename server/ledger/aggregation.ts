import { AggregationPeriod } from '../../common/aggregation-period';
import type { TransactionType } from '../../common/enums';
import { calendars } from '../../common/localization/calendar';
import type { CalendarName } from '../../common/localization/translator';
import { fromWireDate, toDay } from '../../common/wire-date';
import { readChart } from '../kinds/account';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { type ReportScope, sumByDay } from './reports';

/** The sums of the documents of one period. */
export interface PeriodSum {
  /** The first and the last day that it stands for. */
  start: string;
  date: string;
  /** The lowest and the highest number among the documents. */
  first: number;
  last: number;
  /** Debits first, each side in the order of the chart. */
  lines: { accountId: number; type: TransactionType; units: number }[];
}

/**
 * Sums the journal by periods, each dated on its last day. What is booked below a chosen account counts for the nearest
 * one; what has none above it is left out. Opening and closing documents are summed apart, on their own days.
 */
export function aggregate(
  db: Database,
  scope: ReportScope,
  accountIds: number[],
  period: AggregationPeriod,
  calendar: CalendarName,
): PeriodSum[] {
  const chart = readChart(db);
  const chosen = new Set(accountIds);
  const places = new Map(chart.map(({ id }, place) => [id, place]));
  // The chart names parents before their children.
  const targets = new Map<number, number | undefined>();
  for (const { id, parentId } of chart) targets.set(id, chosen.has(id) ? id : targets.get(parentId));

  const sums = new Map<string, PeriodSum>();
  for (const { day, stage, type, units, first, last, ...booked } of sumByDay(db, scope)) {
    const accountId = targets.get(booked.accountId);
    if (!accountId) continue;
    const [start, date] = stage === Stage.Ordinary ? daysAround(day, period, calendar, scope) : [day, day];
    const key = `${stage} ${date}`;
    const sum = sums.get(key) ?? { start, date, first, last, lines: [] };
    sums.set(key, Object.assign(sum, { first: Math.min(sum.first, first), last: Math.max(sum.last, last) }));
    const line = sum.lines.find((one) => one.accountId === accountId && one.type === type);
    if (line) line.units += units;
    else sum.lines.push({ accountId, type, units });
  }
  for (const { lines } of sums.values()) {
    lines.sort((a, b) => a.type - b.type || places.get(a.accountId)! - places.get(b.accountId)!);
  }
  return [...sums.values()];
}

/** The first and the last day of the period in which a day lies, as far as they are asked for. */
function daysAround(
  day: string,
  period: AggregationPeriod,
  calendar: CalendarName,
  { start, end }: ReportScope,
): [first: string, last: string] {
  if (period === AggregationPeriod.Day) return [day, day];
  if (period === AggregationPeriod.Whole) return [start, end];
  const { year, month } = calendars[calendar].read(fromWireDate(day)!);
  const months = period === AggregationPeriod.Quarter ? 3 : 1;
  const begin = month - (month % months);
  const [first, last] = [
    calendars[calendar].date(year, begin, 1),
    calendars[calendar].date(year, begin + months, 0),
  ].map(toDay);
  return [first > start ? first : start, last < end ? last : end];
}
