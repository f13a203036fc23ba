import { bookTables } from '../store/book';
import { type Database, fileFunctions, type SqlValue } from '../store/database';
import { bookTriggers } from '../store/triggers';
import { mostFollowed, withNaming } from './references';

interface Result {
  value: unknown;
  /** The file's state by then, and how many of the changed records were known. */
  state: string;
  place: number;
}

/**
 * What was worked out of each file, and since then the ids of the records that may have opened or closed to members; `at` is
 * the last change that was read.
 */
interface Known {
  at: number;
  changed: number[];
  results: Map<string, Result>;
}
const known = new WeakMap<Database, Known>();

/** Only a business with millions of ids or hundreds of limited members comes near this, and works some out anew. */
const mostBytes = 64 * 1024 * 1024;
const bytesOf = ({ value }: Result) =>
  Math.max(
    mostBytes / 1000,
    value instanceof Uint8Array ? value.length : Array.isArray(value) ? 100 * value.length : 0,
  );

// The last changes, one after the other. Who has missed some begins anew.
bookTables('CREATE TABLE IF NOT EXISTS changed (at INTEGER PRIMARY KEY, id INTEGER NOT NULL) STRICT');
const dropOld = 'DELETE FROM changed WHERE at <= new.at - 10000';
bookTriggers('changed', [['INSERT ON changed WHEN new.at % 1000 = 0', dropOld]]);

/**
 * Notes whatever is changed in a table, under the id of the record to which the expression `idOf` leads from a row; 0 stands
 * for all records.
 */
export function noteChanges(table: string, idOf: (row: 'old' | 'new') => string): void {
  const note = (event: string, row: 'old' | 'new'): [string, string] => [
    `${event} ON "${table}"`,
    `INSERT INTO changed (id) VALUES (${idOf(row)})`,
  ];
  const works = [note('INSERT', 'new'), note('UPDATE', 'new'), note('DELETE', 'old')];
  bookTriggers(`changed ${table}`, works);
}

/**
 * What `workOut` finds in a file, remembered under the key until anybody changes the file. Then it is worked out anew, or
 * `renew` brings it up to date by the ids of the records that may have opened or closed to members. Within a transaction
 * nothing is remembered, for what that has changed may be undone.
 */
export function whileUnchanged<T>(
  db: Database,
  key: string,
  workOut: () => T,
  renew: (former: T, changed: number[]) => T = workOut,
): T {
  const state = db.state();
  if (!state) return workOut();
  const { changed, results } = knownOf(db);
  const former = results.get(key);
  const isSame = former?.state === state;
  const since = former && changed.length - former.place <= mostFollowed ? new Set(changed.slice(former.place)) : null;
  const value = isSame ? former.value : since ? renew(former!.value as T, [...since]) : workOut();
  // A result moves to the end at each use, and the longest unused ones go.
  results.delete(key);
  results.set(key, { value, state, place: changed.length });
  let bytes = 0;
  for (const one of results.values()) bytes += bytesOf(one);
  for (const [other, one] of results) {
    if (bytes <= mostBytes) break;
    results.delete(other);
    bytes -= bytesOf(one);
  }
  return value as T;
}

function knownOf(db: Database): Known {
  const { last } = db.get<{ last: number }>('SELECT ifnull(max(at), 0) AS last FROM changed')!;
  const one = known.get(db) ?? { at: -1, changed: [], results: new Map<string, Result>() };
  known.set(db, one);
  if (one.at === last) return one;
  const noted = db.all<{ at: number; id: number }>('SELECT at, id FROM changed WHERE at > ? ORDER BY at', one.at);
  const ids = noted[0]?.at === one.at + 1 ? withNaming(db, [...new Set(noted.map(({ id }) => id))]) : null;
  one.at = last;
  if (ids && one.changed.length < 20 * mostFollowed) {
    one.changed.push(...ids);
  } else {
    one.changed.length = 0;
    one.results.clear();
  }
  return one;
}

const numbers = new WeakMap<Uint8Array, number>();
let lastNumber = 0;

/** A long list of ids is named by a number: the same list is the same object. */
function numberOf(list: Uint8Array): number {
  if (!numbers.has(list)) numbers.set(list, ++lastNumber);
  return numbers.get(list)!;
}

/** The key of what a query finds. */
export const keyOf = (sql: string, values: SqlValue[]) =>
  JSON.stringify([sql, values.map((value) => (value instanceof Uint8Array ? [numberOf(value)] : value))]);

/**
 * The rows of a query, read anew only when the file has changed: for counts and sums that go through a long table, as those
 * of members do who see only a part of it. Each caller gets rows of its own.
 */
export const rowsWhileUnchanged = <T extends object>(db: Database, sql: string, ...values: SqlValue[]): T[] =>
  whileUnchanged(db, keyOf(sql, values), () => db.all<T>(sql, ...values)).map((row) => ({ ...row }));

/** SQL: `name(contactId)` tells as JSON what `workOut` finds of a contact, worked out anew when the file has changed. */
export const contactFigures = (name: string, workOut: (db: Database, contactId: number) => object) =>
  fileFunctions.set(name, (db, contactId) => {
    const answers = whileUnchanged(db, name, () => new Map<number, string>());
    const answer = answers.get(contactId) ?? JSON.stringify(workOut(db, contactId));
    answers.set(contactId, answer);
    return answer;
  });
