import type { Database, SqlValue } from '../store/database';
import { number } from './fields';

const highest = 99_999_999;

/** The number by which people know a record of a year; 0 asks for the next one. */
export const recordNumber = () => number(0, { range: [0, highest], whole: true });

/**
 * The next number of the table's rows that a condition leaves. One that somebody has mistyped near the highest number
 * leads it on no further than that: then the count goes on below.
 */
export function nextNumber(db: Database, table: string, condition: string, ...values: SqlValue[]): number {
  const sql = `SELECT ifnull(max(number), 0) AS last FROM "${table}" t WHERE number < ? AND (${condition})`;
  const lastBelow = (end: number) => db.get<{ last: number }>(sql, end, ...values)!.last;
  let end = highest + 1;
  let last = lastBelow(end);
  while (last === end - 1) {
    end = last;
    last = lastBelow(end);
  }
  return last + 1;
}
