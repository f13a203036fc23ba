import { translator } from '@common/localization/translator';

type Named = Partial<Record<string, unknown>>;

/** The fields that say whom or what a record is about, the one that people know it by first. */
const names = ['contactTitle', 'displayName', 'name', 'title', 'payee', 'description', 'notes', 'note', 'person'];

/** The name of a record where its row isn't in sight: its type, if it is given, its number or code, and its name. */
export function recordName(record: object, type: Message = ''): string {
  const { number, code, ...fields } = record as Named;
  const kind = translator().translate(type);
  const called = [kind, number || code].filter(Boolean).join(' ');
  const { displayName: person } = (fields['contact'] ?? fields['payer'] ?? {}) as Named;
  const name = person ?? names.map((field) => fields[field]).find((value) => value && typeof value === 'string');
  // Some descriptions begin with the type themselves.
  const own = kind && String(name ?? '').startsWith(`${kind} - `) ? String(name).slice(kind.length + 3) : name;
  return [called, own].filter(Boolean).join(' - ');
}
