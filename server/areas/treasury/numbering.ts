import { type Filter, joinFilters } from '../../../common/filter';
import { notFound, refuse } from '../../http/refusal';
import type { ReadScope } from '../../records/fields';
import { nextNumber } from '../../records/numbers';
import type { RecordKind } from '../../records/record-kind';

type Numbered = { id: number; number: number };

/**
 * The number of a record within its year, and within `series` where a table holds several: the one that was typed,
 * else the one it has, else the next.
 */
export function numberOf(
  { db, business, year }: ReadScope,
  kind: RecordKind,
  row: Numbered,
  old: Numbered | null,
  series: Filter | null = null,
): number {
  // Numbers count for all members alike, so the search has no member's limits.
  const everything = { db, business, year, member: null };
  if (old && (row.number === 0 || row.number === old.number)) return old.number;
  if (row.number === 0) {
    const { text, values } = kind.where(everything, series);
    return nextNumber(db, kind.name, text, ...values);
  }
  refuse(kind.all(everything, joinFilters(series, ['number', '=', row.number])).length > 0 && 'Number-Already-Exists');
  return row.number;
}

export function idByNumber(scope: ReadScope, kind: RecordKind, number: number, series: Filter | null = null): number {
  const [row] = kind.all(scope, joinFilters(series, ['number', '=', number]));
  if (!row) throw notFound(kind.description.notFound);
  return row.id;
}
