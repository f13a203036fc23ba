import type { Fields, TextField } from '@common/records/fields';
import { fromWireDate } from '@common/wire-date';

export type Json = Record<string, any>;
export type Model<T = any> = new (json?: Json) => T;

interface Parts {
  /** The members with dates, which the wire has as texts. */
  dates?: string[];
  /** The members with linked records; null where the answer has none. */
  links?: Record<string, Model>;
  /** The members with parts that are there, empty, even when the answer doesn't mention them. */
  parts?: Record<string, Model>;
  /** The members with lists of records; null where the answer has none, as rows of a list page do. */
  lists?: Record<string, Model>;
}

/**
 * Takes a model over from the server's answer. Members that the model doesn't know stay on it and travel back;
 * computed ones are never taken. Every class calls it in its own constructor: a subclass's defaults would overwrite
 * what a base constructor had filled in.
 */
export function fill<T extends object>(model: T, json: Json | null | undefined, parts: Parts = {}): void {
  if (!json) return;
  const target = model as Json;
  const computed = Object.getPrototypeOf(model);
  for (const key of Object.keys(json)) if (!(key in computed)) target[key] = json[key];
  for (const key of parts.dates ?? []) if (target[key]) target[key] = toDate(target[key]);
  for (const [key, part] of Object.entries(parts.links ?? {})) target[key] = json[key] ? new part(json[key]) : null;
  for (const [key, part] of Object.entries(parts.parts ?? {})) {
    target[key] = json[key] === null ? null : new part(json[key]);
  }
  for (const [key, part] of Object.entries(parts.lists ?? {})) {
    target[key] = json[key] ? (json[key] as Json[]).map((item) => new part(item)) : null;
  }
}

/** Makes the model of a linked record, unless it is made already, as one that thousands of rows share. */
export const sharedPart = <T>(part: Model<T>, json: unknown): T =>
  json instanceof part ? json : new part((json ?? undefined) as Json | undefined);

function toDate(value: string | Date): Date | null {
  // A time with a zone is a moment, as `JSON.stringify` writes the dates of a model.
  return typeof value === 'string' && !/(Z|[+-]\d\d:\d\d)$/.test(value) ? fromWireDate(value) : new Date(value);
}

/** The base of all master data. Other records name it, and are sent with its id alone. */
export class MasterData {
  id = 0;

  toIdObject() {
    return { id: this.id };
  }
}

type Texts<F extends Fields> = { -readonly [K in keyof F as F[K] extends TextField ? K : never]: string };

/**
 * The base of a kind of master data, with the texts that the record's description names, which are empty to begin with.
 * `base` may stand in place of `MasterData`.
 */
export function masterData<F extends Fields, B extends MasterData = MasterData>(
  fields: F,
  base: abstract new () => B = MasterData as any,
) {
  const names = Object.keys(fields).filter((name) => fields[name].kind === 'text');
  const texts = Object.fromEntries(names.map((name) => [name, '']));
  class Described extends (base as any) {
    constructor() {
      super();
      Object.assign(this, texts);
    }
  }
  return Described as new () => B & Texts<F>;
}

/**
 * A node of a tree in the form in which it is sent: with its parent and children it would draw the whole tree after it.
 */
export function withoutTree<T extends object>(node: T): Omit<T, 'parent' | 'children'> {
  const { parent, children, ...rest } = node as T & { parent: unknown; children: unknown };
  return rest;
}

/** A deep copy in which every object keeps its class, so that its operations work on the copy. */
export function deepClone<T>(value: T, copies = new Map<unknown, unknown>()): T {
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof Date) return new Date(value) as T;
  const known = copies.get(value); // A copy is made once for each object: trees hold their parents too.
  if (known) return known as T;
  const copy: any = Array.isArray(value) ? [] : Object.create(Object.getPrototypeOf(value));
  copies.set(value, copy);
  for (const key of Object.keys(value)) copy[key] = deepClone((value as Json)[key], copies);
  return copy;
}

interface Linked {
  toIdObject(): unknown;
}

/**
 * The form in which a record is sent: a copy with its linked records (`ids`) and the items of its lists in their own
 * sent forms, for master data the id alone. Of a record that has a sent form of its own but is only named here
 * (`named`), the id alone goes too. A list that was never loaded is sent empty.
 */
export function reduce<T extends object>(
  model: T,
  { ids = [], named = [], lists = [] }: { ids?: (keyof T)[]; named?: (keyof T)[]; lists?: (keyof T)[] },
): T {
  const rest = { ...model };
  for (const key of [...ids, ...named, ...lists]) delete rest[key];
  const copy = Object.assign(Object.create(Object.getPrototypeOf(model)), deepClone(rest));
  for (const key of ids) copy[key] = (model[key] as Linked | null)?.toIdObject() ?? null;
  for (const key of named) copy[key] = model[key] ? { id: (model[key] as Json)['id'] } : null;
  for (const key of lists) copy[key] = ((model[key] as Linked[] | null) ?? []).map((item) => item.toIdObject());
  return copy;
}
