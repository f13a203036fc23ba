import type { Database, SqlValue } from './database';

/** What was worked out of each file in its present state. */
const known = new WeakMap<Database, { state: string; results: Map<string, unknown> }>();

/** Only a business with millions of ids comes near this, and then works some out anew. */
const mostBytes = 64 * 1024 * 1024;
const bytesOf = (result: unknown) =>
  result instanceof Uint8Array ? result.length : 100 * (Array.isArray(result) ? result.length : 1);

/**
 * What `workOut` finds in a file, remembered under the key until anybody changes the file. Within a transaction nothing is
 * remembered, for what that has changed may be undone.
 */
export function whileUnchanged<T>(db: Database, key: string, workOut: () => T): T {
  const results = resultsOf(db);
  if (!results) return workOut();
  const result = results.has(key) ? (results.get(key) as T) : workOut();
  // A result moves to the end at each use, and the longest unused ones go.
  results.delete(key);
  results.set(key, result);
  let bytes = 0;
  for (const one of results.values()) bytes += bytesOf(one);
  for (const [other, one] of results) {
    if (bytes <= mostBytes) break;
    results.delete(other);
    bytes -= bytesOf(one);
  }
  return result;
}

const numbers = new WeakMap<Uint8Array, number>();
let lastNumber = 0;

/** A long list of ids is named by a number: the same list is the same object. */
function numberOf(list: Uint8Array): number {
  if (!numbers.has(list)) numbers.set(list, ++lastNumber);
  return numbers.get(list)!;
}

/**
 * The rows of a query, read anew only when the file has changed: for counts and sums that go through a long table, as those
 * of members do who see only a part of it. Each caller gets rows of its own.
 */
export function rowsWhileUnchanged<T extends object>(db: Database, sql: string, ...values: SqlValue[]): T[] {
  const key = JSON.stringify([sql, values.map((value) => (value instanceof Uint8Array ? [numberOf(value)] : value))]);
  return whileUnchanged(db, key, () => db.all<T>(sql, ...values)).map((row) => ({ ...row }));
}

/** Whether there is such a result, which then costs nothing. */
export const isKnown = (db: Database, key: string): boolean => resultsOf(db)?.has(key) ?? false;

function resultsOf(db: Database): Map<string, unknown> | null {
  const state = db.state();
  if (state === null) return null;
  if (known.get(db)?.state !== state) known.set(db, { state, results: new Map() });
  return known.get(db)!.results;
}
