import type { Database } from './database';

/** What was worked out of each file in its present state. */
const known = new WeakMap<Database, { state: string; results: Map<string, unknown> }>();

/** Only a business with millions of ids comes near this, and then works some out anew. */
const mostBytes = 64 * 1024 * 1024;
const bytesOf = (result: unknown) => (result instanceof Uint8Array ? result.length : 100);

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

/** Whether there is such a result, which then costs nothing. */
export const isKnown = (db: Database, key: string): boolean => resultsOf(db)?.has(key) ?? false;

function resultsOf(db: Database): Map<string, unknown> | null {
  const state = db.state();
  if (state === null) return null;
  if (known.get(db)?.state !== state) known.set(db, { state, results: new Map() });
  return known.get(db)!.results;
}
