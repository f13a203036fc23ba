import type { Field as Known, FieldOptions, Row } from '../../common/records/fields';
import type { Member } from '../http/calls';
import type { BusinessInfo, YearInfo } from '../store/book';
import type { Database, SqlValue } from '../store/database';

export * from '../../common/records/fields';

/** A field of a table: what both sides know of it, the records that it names, and how it is worked out. */
export interface Field<T = any> extends Known<T> {
  /** The kind of record that a link or reference names. */
  target?: LinkedKind | string;
  fields?: Fields;
  figure?: Figure;
}

/** A figure that the server works out for each answer. */
export interface Figure {
  /** SQL of one value, for the record whose id the expression `id` gives. */
  sql: (id: string) => string;
  /** The values of the SQL's question marks. */
  values: (scope: ReadScope) => SqlValue[];
  /** Turns the SQL's value into the answer's. */
  convert?: (value: number, row: any, scope: ReadScope) => number;
  /** It takes so long that only filters and `briefs` that name it work it out, and no answer does. */
  isSlow?: boolean;
}

/**
 * For whom records are read: the business's file, the open year, and the member whose limits count. null stands for the
 * server itself, which sees everything: what decides and what the books need is the truth, whoever asks.
 */
export interface ReadScope {
  db: Database;
  business: BusinessInfo;
  year?: YearInfo | null;
  member: Member | null;
  /** The ids of what a new record names because the one does from which it comes: these may be closed to the member. */
  brought?: ReadonlySet<number>;
}

/**
 * A scope to which every record is open, whoever acts. What books, deletes or decides for a record's sake asks for one, so
 * that it can't be given the limits of a member and leave out what is closed to him or her.
 */
export type Unlimited<S extends ReadScope> = Omit<S, 'member'> & { member: null };
export const unlimited = <S extends ReadScope>(scope: S): Unlimited<S> => ({ ...scope, member: null });

export type Fields = Record<string, Field>;

/** What a link needs of the kind of record that it names. */
export interface LinkedKind<F extends Fields = any> {
  readonly name: string;
  readonly fields: F;
  readonly description: {
    notFound: MessageKey;
    indexes?: string[][];
    remaining?: (db: Database, id: number) => number;
  };
  rows(scope: ReadScope, ids: number[]): Map<number, Row<F>>;
  linked(scope: ReadScope, ids: number[], link?: FieldOptions): Map<number, Row<F>>;
  readableIds(scope: ReadScope): { text: string; values: SqlValue[] } | null;
  seen(scope: ReadScope, ids: number[]): Set<number>;
}

/** A field that links to another record: it is taken as `{id}`, and answered whole. */
export function link<F extends Fields>(target: LinkedKind<F>, options: FieldOptions = {}): Field<Row<F> | null> {
  return { kind: 'link', initial: null, nullable: true, options, target };
}

/** A link for a record that is about to be written: of the record that it names, only the id counts then. */
export const linkTo = <T>(named: { id: number }) => named as T;

/**
 * A field with the bare id of another record, 0 for none. It names the kind as a text, so that a record can refer to
 * its own kind.
 */
export function reference(target: string, options: FieldOptions = {}): Field<number> {
  return { kind: 'reference', initial: 0, nullable: true, options, target };
}

/** A field with the lines of a record. They have a table of their own, so that they may link to other records. */
export function lines<F extends Fields>(fields: F, options: FieldOptions = {}): Field<Row<F>[]> {
  return { kind: 'lines', initial: [], nullable: false, options, fields, max: 10_000 };
}

/** Content of a form of its own, which whoever saves the record has checked. */
export function json<T>(options: FieldOptions = {}): Field<T> {
  return { kind: 'list', initial: null as T, nullable: false, options };
}

/** A field that is worked out for each answer, and never taken from a request. */
export function figure(how: Figure): Field<number> {
  return { kind: 'figure', initial: 0, nullable: false, options: { own: true }, figure: how };
}
