import type { Database } from '../store/database';
import type { Sql } from './query';

/** The ids that a query finds, be they hundreds of thousands. */
export function idsOf(db: Database, { text, values }: Sql): number[] {
  const { found } = db.get<{ found: string }>(`SELECT json_group_array(id) AS found FROM (${text})`, ...values)!;
  return JSON.parse(found) as number[];
}

/**
 * Ids as a byte for each up to the highest: 1 for those in the list. What follows from a list is remembered together with
 * it, so a change is written into the list itself while it has room.
 */
export function listIds(
  found: Iterable<number>,
  list: Uint8Array = new Uint8Array(),
  changed: number[] = [],
): Uint8Array {
  for (const id of changed) list[id - 1] = 0;
  const ids = [...found];
  const highest = ids.reduce((most, id) => Math.max(most, id), 0);
  const roomy = highest > list.length ? new Uint8Array(Math.ceil(highest * 1.2)) : list;
  if (roomy !== list) roomy.set(list);
  for (const id of ids) roomy[id - 1] = 1;
  return roomy;
}

/** The condition that the id which an expression gives is in a list: no other takes as little for each row. */
export const isIn = (list: Uint8Array, id: string): Sql => ({ text: `substr(?, ${id}, 1) IS x'01'`, values: [list] });
