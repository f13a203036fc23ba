import { bookTables } from '../store/book';
import type { Database } from '../store/database';
import type { ReadScope } from './fields';
import { addReference, moveReferences } from './references';

const tables: string[] = [];

/** The records that were merged into one, of whichever kind it is. */
export const mergedInto = (db: Database, id: number): number[] =>
  tables
    .flatMap((table) => db.all<{ id: number }>(`SELECT id FROM ${table} WHERE remainingId = ?`, id))
    .map((row) => row.id);

/** What remains of each merged record, of whichever kind it is. */
export const mergedRecords = (db: Database): Map<number, number> =>
  new Map(
    tables
      .flatMap((table) => db.all<{ id: number; remainingId: number }>(`SELECT * FROM ${table}`))
      .map(({ id, remainingId }) => [id, remainingId]),
  );

/**
 * Keeps who took over the merged records of a kind, for what still names an old one from outside: a form that is open, or
 * a payment on its way.
 */
export function keepMerged(kind: string) {
  const table = `merged${kind[0].toUpperCase()}${kind.slice(1)}`;
  bookTables(`CREATE TABLE IF NOT EXISTS ${table} (
    id INTEGER PRIMARY KEY, remainingId INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS ${table}ByRemaining ON ${table} (remainingId)`);
  tables.push(table);
  addReference({ targets: [kind], table, column: 'remainingId', along: true });

  return {
    /** Leads all that refers to some records to the one that remains of them. */
    moveTo(scope: ReadScope, from: number[], id: number): void {
      moveReferences(scope, kind, from, id);
      for (const old of from) scope.db.run(`INSERT INTO ${table} VALUES (?, ?)`, old, id);
    },
    /** The record that an id stands for today, whatever has been merged since. */
    remaining(db: Database, id: number): number {
      return db.get<{ remainingId: number }>(`SELECT remainingId FROM ${table} WHERE id = ?`, id)?.remainingId ?? id;
    },
  };
}
