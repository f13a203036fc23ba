import { isWithin } from '../../common/discount-scope';
import type { AccessLimitationType } from '../../common/enums';
import { anyFilter, type Filter } from '../../common/filter';
import { chosenFor, type ChoosingLimit } from '../../common/rights';
import type { Member } from '../http/calls';
import { renamedLimits, renameInLimitations, writeLimitations } from '../signin/member-rights';
import type { Database } from '../store/database';
import type { SaveScope } from './saving';

/** Members with the limit see only the records whose field holds one of the codes set for them. */
export function limitedTo(limit: ChoosingLimit, field: string) {
  return (member: Member): Filter | null => {
    const codes = limitOf(member, limit);
    return codes && oneOf(codes.map((code) => [field, '=', code]));
  };
}

/** The codes that a member is limited to; null when everything may be seen. */
export function limitOf(member: Member, limit: ChoosingLimit): string[] | null {
  if (member.owner || !member.permissions.has(limit)) return null;
  return member.limitations.find(({ type }) => type === chosenFor[limit])?.codes ?? [];
}

/** A filter that passes what at least one of the filters passes; without any, it passes no record. */
export function oneOf(filters: Filter[]): Filter {
  return anyFilter(filters) ?? ['id', '=', null];
}

type Rename = (name: string) => string | null;
type Limitations = Member['limitations'];

/** Listeners that rename, in the transaction of the save, what else names records as limits do. */
export const namesChanged: ((db: Database, type: AccessLimitationType, rename: Rename) => void)[] = [];

/** Renames a record of a tree, and with it the paths of all below it. */
export const renamePath = (from: string, to: string) => (path: string) =>
  isWithin(path, from) ? to + path.slice(from.length) : path;

/** How the limits and defaults of members name the records of a kind. */
export interface NameInLimits<R> {
  /** First the limit, then the default; either may be missing. */
  types: AccessLimitationType[];
  nameOf(row: R): string;
  /** What becomes of the names when a record is saved; null where they stay. A name that turns into null is dropped. */
  rename(row: R, old: R | null): Rename | null;
}

/** Limits name records by their codes, projects by their titles. */
export function namedBy<K extends string>(field: K, ...types: AccessLimitationType[]): NameInLimits<Record<K, string>> {
  return {
    types,
    nameOf: (row) => row[field],
    rename: (row, old) => {
      if (old?.[field] === row[field]) return null;
      // A code belongs to one record: what still names that of a new one was meant for a record that is deleted.
      const former = old ? old[field] : field === 'code' ? row[field] : null;
      return former === null ? null : (name) => (name !== former ? name : old && row[field]);
    },
  };
}

/**
 * Takes the limits and defaults of members along with a record that is saved. The request itself goes on with the new
 * names at once, and what it answers brings them to all members. A new record that its maker could not see, for he or she
 * is limited to others, is added to these.
 */
export function takeLimitsAlong<R>(
  { types, nameOf, rename }: NameInLimits<R>,
  { db, member, accounts, business }: SaveScope,
  row: R,
  old: R | null,
  isSeen: () => boolean,
): () => void {
  const renaming = rename(row, old);
  if (renaming) namesChanged.forEach((listener) => listener(db, types[0], renaming));
  if (member && renaming) member.limitations = renamedLimits(member.limitations, types, renaming);
  const added = member && !old && !isSeen() ? nameOf(row) : null;
  if (added !== null) {
    const own = member!.limitations.find(({ type }) => type === types[0]);
    if (own) own.codes.push(added);
    else member!.limitations.push({ type: types[0], codes: [added] });
  }
  return () => {
    if (!accounts) return;
    if (renaming) renameInLimitations(accounts, business.key, types, renaming);
    if (added !== null) writeLimitations(accounts, business.key, member!);
  };
}

/** The kinds of record that limits and defaults name, by their tables. */
export const namedKinds = new Map<string, Pick<NameInLimits<any>, 'types' | 'nameOf'>>();

/** The names of all records of a kind in a book, by their ids. */
const namesIn = (db: Database, table: string) =>
  new Map(
    db.all<{ id: number }>(`SELECT * FROM "${table}"`).map((row) => [row.id, namedKinds.get(table)!.nameOf(row)]),
  );

/** The names in limits and defaults that no record has any more, unless they are `stored` so. */
export function goneNames(db: Database, limitations: Limitations, stored: Limitations): string[] {
  const known = stored.flatMap(({ codes }) => codes);
  return [...namedKinds].flatMap(([table, { types }]) => {
    const named = limitations.flatMap(({ type, codes }) => (types.includes(type) ? codes : []));
    const unknown = named.filter((name) => name && !known.includes(name));
    if (unknown.length === 0) return [];
    const names = new Set(namesIn(db, table).values());
    return unknown.filter((name) => !names.has(name));
  });
}

/**
 * Looks into a book that gives way to a backup; null for one that can't be opened. What is answered leads the limits and
 * defaults of the members on to the same records in the restored one, where these may have other names.
 */
export function leadLimits(accounts: Database, businessKey: string, former: Database | null) {
  const before = former && [...namedKinds.keys()].map((table) => [table, namesIn(former, table)] as const);
  return (restored: Database): void =>
    before?.forEach(([table, names]) => {
      const ids = new Map([...names].map(([id, name]) => [name, id]));
      const now = namesIn(restored, table);
      const taken = new Set(now.values());
      // A record that the backup lacks may come back with another one, unless its name is that of another record by now.
      const nameNow = (name: string) => now.get(ids.get(name) ?? 0) ?? (ids.has(name) && taken.has(name) ? null : name);
      renameInLimitations(accounts, businessKey, namedKinds.get(table)!.types, nameNow);
    });
}
