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
  /** The column with the id of the record to which the row belongs, where that isn't `id`, or `ownerId` of a line. */
  owner?: string;
  /** The record that the column names may be deleted all the same. */
  loose?: boolean;
  /** The record may be deleted, and the row that names it goes too: always, or while it has these values. */
  along?: boolean | Readonly<Record<string, number>>;
  /** Moves the references itself, where more than the column changes. */
  move?: (db: Database, from: number[], to: number) => void;
}

const references: Reference[] = [];

/** What moving references asks of a kind of record. */
interface NamingKind {
  /** Whether its records close to members one by one: by a limit or with what they name. */
  readonly closesAlone: boolean;
  isLimited(scope: ReadScope): boolean;
  seen(scope: ReadScope, ids: number[]): Set<number>;
}

/** The described kinds of record by their tables. */
export const kindsByTable = new Map<string, NamingKind>();

export function addReference(reference: Reference): void {
  references.push(reference);
}

const to = (target: string) => references.filter(({ targets }) => targets.includes(target));

/** The condition for the rows of a reference that go along with the record. */
const goesAlong = ({ along }: Reference) =>
  typeof along === 'object'
    ? Object.entries(along)
        .map(([column, value]) => `"${column}" = ${value}`)
        .join(' AND ')
    : String(!!along);

/** The queries, one for each reference, for the rows that keep a record from being deleted. */
const keeping = (target: string, record: string, besides = '') =>
  to(target)
    .filter(({ table, loose, along }) => !loose && along !== true && table !== besides)
    .map((one) => `SELECT 1 FROM "${one.table}" WHERE "${one.column}" = ${record} AND NOT (${goesAlong(one)})`);

/**
 * Whether anything refers to a record. In a tree, `besides` is the record's own table: the records below it don't count
 * then.
 */
export function isUsed(db: Database, target: string, id: number, besides = ''): boolean {
  return keeping(target, '?', besides).some((rows) => db.get(`${rows} LIMIT 1`, id));
}

/** Deletes the rows that go along with a deleted record. */
export function removeAlong(db: Database, target: string, id: number): void {
  for (const one of to(target)) {
    if (one.along) db.run(`DELETE FROM "${one.table}" WHERE "${one.column}" = ? AND ${goesAlong(one)}`, id);
  }
}

/** The ids of all records of a kind that nothing refers to. */
export function unusedIds(db: Database, target: string): number[] {
  const free = keeping(target, `"${target}".id`).map((rows) => `NOT EXISTS (${rows})`);
  const rows = db.all<{ id: number }>(`SELECT id FROM "${target}" WHERE ${['1', ...free].join(' AND ')} ORDER BY id`);
  return rows.map(({ id }) => id);
}

/** When more records have changed, all are looked at. */
export const mostFollowed = 5000;
let followed = '';

/**
 * The records of some ids and all that name them, directly or through others: whether these are open to a member may follow
 * from them. null when there are too many, or when 0 stands for everything.
 */
export function withNaming(db: Database, ids: number[]): number[] | null {
  if (ids.includes(0) || ids.length > mostFollowed) return null;
  const closesAlone = (table: string) => !!kindsByTable.get(table)?.closesAlone;
  followed ||= [
    'WITH RECURSIVE found (id) AS (SELECT value FROM json_each(?)',
    ...references
      .filter(({ targets, table, owner }) => targets.some(closesAlone) && (owner || closesAlone(table.split('.')[0])))
      .map(
        ({ table, column, owner = table.includes('.') ? 'ownerId' : 'id' }) =>
          `SELECT own."${owner}" FROM found CROSS JOIN "${table}" own ON own."${column}" = found.id AND own."${column}" > 0`,
      ),
  ].join(' UNION ');
  const sql = `${followed} LIMIT ${mostFollowed + 1}) SELECT id FROM found`;
  const found = db.all<{ id: number }>(sql, JSON.stringify(ids));
  return found.length > mostFollowed ? null : found.map(({ id }) => id);
}

/** The records to which the rows of some table belong, where no kind is called like it. */
interface Holders {
  /** The column with the record's id. */
  column: string;
  /** Those among some that are closed to the member. */
  closed(scope: ReadScope, among: () => number[]): Set<number>;
}
export const holders = new Map<string, Holders>();

function holdersOf(table: string): Holders {
  const [owner, lines] = table.split('.');
  const closed: Holders['closed'] = (scope, among) => {
    const kind = kindsByTable.get(owner);
    if (!kind?.isLimited(scope)) return new Set();
    const ids = among();
    const seen = kind.seen(scope, ids);
    return new Set(ids.filter((id) => !seen.has(id)));
  };
  return holders.get(table) ?? { column: lines ? 'ownerId' : 'id', closed };
}

/** Leads all that refers to some records to another one. Refused where a record that is closed to the member names them. */
export function moveReferences(scope: ReadScope, target: string, from: number[], id: number): void {
  const { db } = scope;
  const ids = JSON.stringify(from);
  for (const { table, column, move } of to(target)) {
    const among = `"${column}" IN (SELECT value FROM json_each(?))`;
    const holder = holdersOf(table);
    const sql = `SELECT DISTINCT "${holder.column}" AS id FROM "${table}" WHERE ${among}`;
    const naming = () => db.all<{ id: number }>(sql, ids).map((row) => row.id);
    refuse(holder.closed({ ...scope, year: null }, naming).size > 0 && 'Record-Partly-Closed');
    if (move) move(db, from, id);
    else db.run(`UPDATE "${table}" SET "${column}" = ? WHERE ${among}`, id, ids);
  }
}
