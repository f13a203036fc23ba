import { madeText } from '../localization/message';

/**
 * The fields of master data, as both sides know them: what each holds, and where it shows. The server's table and checks,
 * the boxes of its editor, the columns of its lists, its spreadsheets and the designer of forms follow from that.
 */
export type Fields = Record<string, Field>;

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
  /** The fields of one entry of a list, or of one line. */
  fields?: Fields;
  /** The entries of a list are bare texts. */
  plain?: boolean;
}

/** A record as it is answered: its links whole, its days as dates of the wire. */
export type Row<F extends Fields> = { id: number } & {
  -readonly [K in keyof F]: F[K] extends Field<infer T> ? T : never;
};

export interface FieldOptions {
  /** A record can't be saved without it. */
  required?: boolean;
  /** Written by the server alone: a request's value is not read. */
  own?: boolean;
  /**
   * It says what people have decided, such as whether the record is still a draft. So it counts when two of them edit the
   * record, though the server may write it, and a save with its first value doesn't take the decision back.
   */
  decided?: boolean;
  /** In settings: other calls change it too, and a save that didn't touch it leaves it as it is, as in records. */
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
  /**
   * Whether the record closes to a member together with the linked one. The linked kind says it for all that name it, but
   * a record that only mentions somebody closes with nobody (false), and what is a part of another record closes with that
   * (true). The name of a field of the linked record leads on to the one that decides.
   */
  closes?: boolean | string;
  /**
   * The fields of the linked record that are answered beside its name also to who may not see that record, for the screens
   * of this one need them.
   */
  tells?: readonly string[];
  /** The whole line is deleted together with the record that it names: always, or while it has these values. */
  along?: boolean | Readonly<Record<string, number>>;

  /** The title of its column, where that is shorter than the label. */
  title?: MessageKey;
  /** A text that reads from left to right in every language, and the keyboard with which phones type it. */
  typed?: 'code' | 'tel' | 'email' | 'url';
  /** How a typed text is stored, where people write it in several ways. */
  written?: (typed: string) => string;
  /** Its editor shows it among the boxes of this group; it places a field without one by hand. */
  box?: string;
  /** The width of its column in the list, in pixels; without one it has none there. */
  grid?: number;
  /** The same on paper, in millimetres: a list's columns fill the page. */
  paper?: number;
  /** Spreadsheets of the list don't hold it. */
  unlisted?: boolean;
}

/** A field with the longest text, or the longest list, that it takes. */
type Limited<T> = Field<T> & { max: number };
export type TextField = Limited<string>;

export function text(max: number, options: FieldOptions & { initial?: string } = {}): TextField {
  return { kind: 'text', initial: options.initial ?? '', nullable: false, options, max };
}

/** The record's code: digits with leading zeros, so that sorting by it is natural. */
export function code(width: number, options: FieldOptions = {}): TextField {
  return { ...text(width, { label: 'Accounting-Code', title: 'Code', ...options }), codeWidth: width };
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

/** Another record or a figure: the server's own description says which. */
export function filledIn(options: FieldOptions): Field {
  return { kind: 'figure', initial: null, nullable: true, options };
}

/** Small entries that belong to the record alone and name no other. */
export function list<F extends Fields>(
  fields: F,
  max = 1000,
  options: FieldOptions = {},
): Limited<Omit<Row<F>, 'id'>[]> {
  return { kind: 'list', initial: [], nullable: false, options, fields, max };
}

/** Plain texts, in the record's own order. */
export function texts(max: number, length: number, options: FieldOptions = {}): Field<string[]> {
  return { kind: 'list', initial: [], nullable: false, options, fields: { text: text(length) }, plain: true, max };
}

/** The name of a field in refusals and above its box. */
export function labelOf(name: string, { options }: Field): Message {
  const ownKey = () => name.replace(/^[a-z]/, (letter) => letter.toUpperCase()).replace(/\B[A-Z]/g, '-$&');
  return options.label ?? madeText(ownKey());
}

/** The title of its column. */
export const titleOf = (name: string, field: Field): Message => field.options.title ?? labelOf(name, field);

/**
 * The members in an order that a list has kept from before. Each of the named `heads` brings along what follows it up to
 * the next, so a field that is added stands everywhere behind the one after which it was described.
 */
export function inOrder<T extends object>(members: T, heads: string): T {
  const runs = new Map(heads.split(/\s+/).map((head): [string, [string, unknown][]] => [head, []]));
  let [run] = runs.values();
  for (const member of Object.entries(members)) (run = runs.get(member[0]) ?? run).push(member);
  return Object.fromEntries([...runs.values()].flat()) as T;
}
