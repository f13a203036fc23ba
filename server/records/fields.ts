import type { Member } from '../http/calls';
import type { BusinessInfo, YearInfo } from '../store/book';
import type { Database, SqlValue } from '../store/database';

/** What one field of a record holds, how it is stored and who may write it. */
export interface Field<T = any> {
  kind: 'text' | 'picture' | 'number' | 'flag' | 'day' | 'link' | 'reference' | 'list' | 'lines' | 'figure';
  /** The value of a new record when the request has none. */
  initial: T;
  nullable: boolean;
  options: FieldOptions;
  /** The longest text, or the longest list. */
  max?: number;
  /** A code of this many digits, given by the server when it is left empty. */
  codeWidth?: number;
  /** The kind of record that a link or reference names. */
  target?: LinkedKind | string;
  /** The fields of one entry of a list, or of one line. */
  fields?: Fields;
  /** The entries of a list are bare texts. */
  plain?: boolean;
  figure?: Figure;
}

export interface FieldOptions {
  /** A record can't be saved without it. */
  required?: boolean;
  /** Written by the server alone: a request's value is not read. */
  own?: boolean;
  /** Other records' saves change it too, as an invoice does a price: a save that didn't touch it leaves it as it is. */
  moving?: boolean;
  /** Never changes once the record is saved. */
  fixed?: boolean;
  /** Message key of its name in refusals; made from the field's name when missing: displayName, "Display-Name". */
  label?: MessageKey;
  /** The smallest and the largest number. */
  range?: [from: number, to: number];
  /** Has no decimals. */
  whole?: boolean;
  /** The only numbers that are allowed. */
  among?: readonly number[];
  /** The field by which lists are sorted in its place: numbers that are texts would put 10 before 9. */
  sortedBy?: string;
  /** The linked record may be deleted; the link is then empty. */
  loose?: boolean;
  /** The whole line is deleted together with the record that it names. */
  along?: boolean;
}

/** A figure that the server works out for each answer. */
export interface Figure {
  /** SQL of one value, for the record whose id the expression `id` gives. */
  sql: (id: string) => string;
  /** What stands for the SQL's question marks. */
  values: (scope: ReadScope) => SqlValue[];
  /** Turns the SQL's value into the answer's. */
  convert?: (value: number, row: any, scope: ReadScope) => number;
}

/** For whom records are read: the business's file, the open year, and the member whose limits count. */
export interface ReadScope {
  db: Database;
  business: BusinessInfo;
  year?: YearInfo | null;
  member?: Member;
}

export type Fields = Record<string, Field>;

/** A record as it is answered: its links whole, its days as dates of the wire. */
export type Row<F extends Fields> = { id: number } & {
  -readonly [K in keyof F]: F[K] extends Field<infer T> ? T : never;
};

/** What a link needs of the kind of record that it names. */
export interface LinkedKind<F extends Fields = any> {
  readonly name: string;
  readonly fields: F;
  readonly description: { notFound: MessageKey; indexes?: string[][] };
  rows(scope: ReadScope, ids: number[]): Map<number, Row<F>>;
  seen(scope: ReadScope, ids: number[]): Set<number>;
}

export function text(max: number, options: FieldOptions & { initial?: string } = {}): Field<string> {
  return { kind: 'text', initial: options.initial ?? '', nullable: false, options, max };
}

/** The record's code: digits with leading zeros, so that sorting by it is natural. */
export function code(width: number): Field<string> {
  return { ...text(width, { label: 'Accounting-Code' }), codeWidth: width };
}

/** The key of a stored picture; a request sends a new picture as the data URL of a JPEG, and "" to remove it. */
export function picture(): Field<string> {
  return { kind: 'picture', initial: '', nullable: false, options: {} };
}

export function number(initial = 0, options: FieldOptions = {}): Field<number> {
  return { kind: 'number', initial, nullable: false, options };
}

export function optionalNumber(options: FieldOptions = {}): Field<number | null> {
  return { kind: 'number', initial: null, nullable: true, options };
}

/** One of the numbers of an enum. */
export function choice<T extends number>(values: Record<string, string | T>, initial: T, options: FieldOptions = {}) {
  const numbers = Object.values(values).filter((value) => typeof value === 'number');
  const range: [number, number] = [Math.min(...numbers), Math.max(...numbers)];
  return { kind: 'number', initial, nullable: false, options: { range, whole: true, ...options } } as Field<T>;
}

export function flag(initial = false, options: FieldOptions = {}): Field<boolean> {
  return { kind: 'flag', initial, nullable: false, options };
}

/** A date without a time of day, or none. */
export function day(options: FieldOptions = {}): Field<string | null> {
  return { kind: 'day', initial: null, nullable: true, options };
}

/** Another record: taken as `{id}`, answered whole. */
export function link<F extends Fields>(target: LinkedKind<F>, options: FieldOptions = {}): Field<Row<F> | null> {
  return { kind: 'link', initial: null, nullable: true, options, target };
}

/** The bare id of another record, 0 for none; by name, so that a record can refer to its own kind. */
export function reference(target: string, options: FieldOptions = {}): Field<number> {
  return { kind: 'reference', initial: 0, nullable: true, options, target };
}

/** Small entries that belong to the record alone and name no other. */
export function list<F extends Fields>(fields: F, max = 1000, options: FieldOptions = {}): Field<Omit<Row<F>, 'id'>[]> {
  return { kind: 'list', initial: [], nullable: false, options, fields, max };
}

/** Plain texts, in the record's own order. */
export function texts(max: number, length: number): Field<string[]> {
  return { kind: 'list', initial: [], nullable: false, options: {}, fields: { text: text(length) }, plain: true, max };
}

/** The lines of a record, in a table of their own, so that they may link to other records. */
export function lines<F extends Fields>(fields: F, options: FieldOptions = {}): Field<Row<F>[]> {
  return { kind: 'lines', initial: [], nullable: false, options, fields, max: 10_000 };
}

/** Worked out for each answer, never taken from a request. */
export function figure(how: Figure): Field<number> {
  return { kind: 'figure', initial: 0, nullable: false, options: { own: true }, figure: how };
}
