import { refuse } from '../http/refusal';
import type { Database } from '../store/database';
import type { ReadScope } from './fields';

/**
 * A column that names records. Links and references of described records enter by themselves; tables that are written
 * by hand add theirs. The registry answers "is it in use?" and moves every reference when records are merged.
 */
export interface Reference {
  /** The kinds of record that the column may name. */
  targets: string[];
  table: string;
  column: string;
  /** The record that the column names may be deleted all the same. */
  loose?: boolean;
  /** The record may be deleted, and the row that names it goes too. */
  along?: boolean;
  /** Moves the references itself, where more than the column changes. */
  move?: (db: Database, from: number[], to: number) => void;
}

const references: Reference[] = [];

/** What moving references asks of a kind of record. */
interface NamingKind {
  isLimited(scope: ReadScope): boolean;
  seen(scope: ReadScope, ids: number[]): Set<number>;
}

/** The described kinds of record by their tables. */
export const kindsByTable = new Map<string, NamingKind>();

export function addReference(reference: Reference): void {
  references.push(reference);
}

const to = (target: string) => references.filter(({ targets }) => targets.includes(target));
const keeping = (target: string) => to(target).filter(({ loose, along }) => !loose && !along);

/**
 * Whether anything refers to a record. In a tree, `besides` is the record's own table: the records below it don't count
 * then.
 */
export function isUsed(db: Database, target: string, id: number, besides = ''): boolean {
  return keeping(target).some(
    ({ table, column }) => table !== besides && db.get(`SELECT 1 FROM "${table}" WHERE "${column}" = ? LIMIT 1`, id),
  );
}

/** Deletes the rows that go along with a deleted record. */
export function removeAlong(db: Database, target: string, id: number): void {
  for (const { table, column, along } of to(target)) {
    if (along) db.run(`DELETE FROM "${table}" WHERE "${column}" = ?`, id);
  }
}

/** The ids of all records of a kind that nothing refers to. */
export function unusedIds(db: Database, target: string): number[] {
  const free = keeping(target).map(
    ({ table, column }) => `NOT EXISTS (SELECT 1 FROM "${table}" WHERE "${column}" = "${target}".id)`,
  );
  const rows = db.all<{ id: number }>(`SELECT id FROM "${target}" WHERE ${['1', ...free].join(' AND ')} ORDER BY id`);
  return rows.map(({ id }) => id);
}

/** Leads all that refers to some records to another one. Refused where a record that is closed to the member names them. */
export function moveReferences(scope: ReadScope, target: string, from: number[], id: number): void {
  const { db } = scope;
  const ids = JSON.stringify(from);
  for (const { table, column, move } of to(target)) {
    const among = `"${column}" IN (SELECT value FROM json_each(?))`;
    const [owner, lines] = table.split('.');
    const kind = kindsByTable.get(owner);
    const everyYear = { ...scope, year: null };
    if (kind?.isLimited(everyYear)) {
      const sql = `SELECT DISTINCT ${lines ? 'ownerId' : 'id'} AS id FROM "${table}" WHERE ${among}`;
      const naming = db.all<{ id: number }>(sql, ids).map((row) => row.id);
      refuse(kind.seen(everyYear, naming).size < naming.length && 'Record-Partly-Closed');
    }
    if (move) move(db, from, id);
    else db.run(`UPDATE "${table}" SET "${column}" = ? WHERE ${among}`, id, ids);
  }
}
