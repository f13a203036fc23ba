import type { Database } from '../store/database';
import type { Sql } from './query';

/** A byte for each id up to the highest that a query finds: 1 for those that it finds. */
export function listIds(db: Database, { text, values }: Sql): Uint8Array {
  const { found } = db.get<{ found: string }>(`SELECT json_group_array(id) AS found FROM (${text})`, ...values)!;
  const ids = JSON.parse(found) as number[];
  const list = new Uint8Array(ids.reduce((most, id) => Math.max(most, id), 0));
  for (const id of ids) list[id - 1] = 1;
  return list;
}

/** The condition that the id which an expression gives is in a list: no other takes as little for each row. */
export const isIn = (list: Uint8Array, id: string): Sql => ({ text: `substr(?, ${id}, 1) IS x'01'`, values: [list] });
