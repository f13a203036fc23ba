import { madeText } from '../../common/localization/message';
import { withoutMarks } from '../../common/phone';
import { fromWireDate } from '../../common/wire-date';
import { readJpeg } from '../http/jpeg';
import { Refusal } from '../http/refusal';
import type { Language } from '../http/calls';
import { addPicture, removePicture } from '../pictures/stored';
import { titleOfDeleted } from '../store/action-log';
import { fieldFault } from './faults';
import { targetName } from './field-table';
import { type Field, type Fields, labelOf, type LinkedKind, type ReadScope, type Row } from './fields';

type Body = Record<string, unknown>;

/** The refusal of a body that no screen of ours makes. */
const malformed = () => new Refusal('Invalid-Data');

export function bodyOf(value: unknown): Body {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) throw malformed();
  return value as Body;
}

/**
 * Reads the described fields of records or lines that are about to be saved. Members that aren't described are left
 * alone; what a request leaves out keeps its old value. Of a linked record only the id counts. Of `lines`, the refusal of
 * one says which.
 */
export function readFields<F extends Fields>(
  fields: F,
  bodies: Body[],
  scope: ReadScope & { language: Language },
  old: Row<F> | null = null,
  lines = false,
): Omit<Row<F>, 'id'>[] {
  const rows = bodies.map((): Record<string, unknown> => ({}));
  for (const [name, field] of Object.entries(fields)) {
    const before = old ? (old as Body)[name] : field.initial;
    const linked = field.kind === 'link' ? linkedRows(field, name, bodies, before, scope) : null;
    bodies.forEach((body, place) => {
      const { own, fixed, required } = field.options;
      const keep = own || (fixed && old) || body[name] === undefined;
      const value = keep
        ? before
        : linked
          ? linked(body[name], lines && place)
          : read(name, field, body[name], before, scope);
      if (required && (value === '' || value === null || value === 0)) {
        const key = field.kind === 'text' ? 'Validation-Required' : 'Validation-Required-Select';
        throw fieldFault(scope.language, key, labelOf(name, field));
      }
      rows[place][name] = value;
    });
  }
  return rows as Omit<Row<F>, 'id'>[];
}

function linkedRows(field: Field, name: string, bodies: Body[], before: unknown, scope: ReadScope) {
  const target = field.target as LinkedKind;
  const { remaining } = target.description;
  const linkIn = (value: unknown) => {
    const id = idIn(value);
    return remaining && id > 0 ? remaining(scope.db, id) : id;
  };
  const ids = bodies.map((body) => linkIn(body[name]));
  const rows = target.rows(scope, [...new Set(ids.filter((id) => id > 0))]);
  const seen = target.seen(scope, [...rows.keys()]);
  return (value: unknown, line: number | false) => {
    const id = linkIn(value);
    if (id <= 0) return null;
    // A link that stood there before may stay, also when the member's limits hide the linked record.
    const isOpen = seen.has(id) || scope.brought?.has(id) || (before as { id: number } | null)?.id === id;
    const row = isOpen ? rows.get(id) : undefined;
    const { notFound } = target.description;
    if (!row) throw new Refusal(line === false ? notFound : madeText(`Transaction-${line}-${notFound}`));
    return row;
  };
}

/** The id that a body bears; 0 for none. */
export function idIn(value: unknown): number {
  if (!value) return 0;
  const { id } = bodyOf(value);
  if (id === undefined || id === null) return 0;
  if (!Number.isSafeInteger(id)) throw malformed();
  return id as number;
}

function read(
  name: string,
  field: Field,
  value: unknown,
  before: unknown,
  scope: ReadScope & { language: Language },
): unknown {
  const fault = (key: Parameters<typeof fieldFault>[1], ...values: number[]) =>
    fieldFault(scope.language, key, labelOf(name, field), ...values);
  const { kind, max, fields, plain, nullable, initial, options } = field;
  if (value === null) return initial;
  switch (kind) {
    case 'text': {
      if (typeof value !== 'string' && typeof value !== 'number') throw malformed();
      const typed = (options.typed ? withoutMarks(String(value)) : String(value)).trim();
      const text = options.written?.(typed) ?? typed;
      if (text.length > max!) throw fault('Validation-String-Length-Max', 0, max!);
      return text;
    }
    case 'picture': {
      if (typeof value !== 'string') throw malformed();
      // A picture's key that comes back names the picture that is there.
      if (value && !value.startsWith('data:')) return before;
      const jpeg = value && readJpeg(value, 4 * 1024 * 1024);
      if (before) removePicture(scope.db, before as string);
      return jpeg ? addPicture(scope.db, jpeg) : '';
    }
    case 'number': {
      if (value === '' && nullable) return null;
      if (typeof value !== 'number' || !Number.isFinite(value)) throw fault('Validation-Numeric');
      const [from, to] = options.range ?? [-Infinity, Infinity];
      // So high a limit only keeps sums exact, so the message doesn't name it.
      if (value < from && to >= 1e15) throw fault('Validation-Range-Min', from);
      if (value < from || value > to) throw fault('Validation-Range', from, to);
      if (options.whole && !Number.isInteger(value)) throw fault('Validation-Custom');
      if (options.among && !options.among.includes(value)) throw fault('Validation-Custom');
      return value;
    }
    case 'flag':
      if (typeof value !== 'boolean') throw malformed();
      return value;
    case 'day': {
      if (value === '') return null;
      if (typeof value !== 'string' || !fromWireDate(value)) throw fault('Validation-Date');
      return `${value.slice(0, 10)}T00:00:00`;
    }
    case 'reference':
      if (!Number.isSafeInteger(value)) throw malformed();
      if ((value as number) > 0) refuseUnknown(targetName(field), value as number, scope);
      return Math.max(value as number, 0);
    case 'list':
    case 'lines':
      if (!Array.isArray(value)) throw malformed();
      if (value.length > max!) throw fault('Validation-Range-Max', 0, max!);
      if (plain)
        return readFields(
          fields!,
          value.map((text) => ({ text })),
          scope,
        ).map(({ text }) => text as string);
      return readFields(
        fields!,
        value.map(bodyOf).filter((line) => !hasGone(fields!, line, scope)),
        scope,
        null,
        kind === 'lines',
      );
    default:
      return initial;
  }
}

/** Whether a line goes along with a record that has been deleted meanwhile. That there is none of it says nothing. */
function hasGone(fields: Fields, line: Body, { db }: ReadScope): boolean {
  return Object.entries(fields).some(([name, field]) => {
    const { along } = field.options;
    if (!along || Object.entries(along).some(([other, value]) => line[other] && line[other] !== value)) return false;
    const id = field.kind === 'link' ? idIn(line[name]) : line[name];
    return Number.isSafeInteger(id) && (id as number) > 0 && titleOfDeleted(db, id as number) !== undefined;
  });
}

/** Whether some rows name a record that is closed to the member: he or she could not write them. */
export function arePartlyClosed(fields: Fields, rows: Body[], scope: ReadScope): boolean {
  return Object.entries(fields).some(([name, { kind, target, options }]) => {
    // A cheque closes with its bank, so that counts in place of the cheque.
    const further = typeof options.closes === 'string' ? options.closes : null;
    if (kind !== 'link' || (options.own && !further)) return false;
    const links = rows.map((row) => row[name] as Body | null).map((row) => (further ? row?.[further] : row));
    const ids = [...new Set(links.flatMap((row) => (row as { id: number } | null | undefined)?.id ?? []))];
    const named = further ? (target as LinkedKind).fields[further].target : target;
    const seen = (named as LinkedKind).seen({ ...scope, year: null }, ids);
    return seen.size < ids.length;
  });
}

function refuseUnknown(target: string, id: number, { db }: ReadScope): void {
  if (!db.get(`SELECT 1 FROM "${target}" WHERE id = ?`, id)) {
    throw new Refusal(madeText(`${target[0].toUpperCase()}${target.slice(1)}-Not-Found`));
  }
}
