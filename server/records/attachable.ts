import type { BusinessContext } from '../http/calls';
import { notAllowed, notFound, Refusal } from '../http/refusal';
import { addReference } from './references';
import type { Fields, Row } from './fields';
import type { RecordKind } from './record-kind';

/** A kind of record that takes files and notes. */
export interface Attachable<F extends Fields = any> {
  kind: RecordKind<F>;
  /** The name by which clients ask for the kind's files: "Bank". */
  type: string;
  /** The beginning of the keys of the kind's notes: "bank-". */
  noteKey: string;
  /** What follows in a note's key: the record's code or its id. */
  by: 'code' | 'id';
  /** The folder of the archive, for kinds that fill several: "Sales" for a sales invoice. */
  folder?: (row: Row<F>) => string;
}

export const attachables: Attachable[] = [];

/** Lets people attach files and notes to the records of a kind. They go along when records are merged. */
export function attachable<F extends Fields>(kind: RecordKind<F>, description: Omit<Attachable<F>, 'kind'>): void {
  attachables.push({ kind, ...description } as Attachable);
  for (const table of ['attachment', 'note']) {
    addReference({ targets: [kind.name], table, column: 'recordId', loose: true });
  }
}

export function attachableOf(type: string): Attachable {
  const found = attachables.find((one) => one.type === type);
  if (!found) throw new Refusal('Invalid-Data');
  return found;
}

/** The record whose files are asked for, or into which that was merged, if the member may view it. */
export function attachedRecord(context: BusinessContext, { kind }: Attachable, id: number): Row<any> {
  const row = kind.get(context, kind.description.remaining?.(context.db, id) ?? id);
  if (!kind.viewable(context, [row.id]).has(row.id)) throw notAllowed();
  return row;
}

/**
 * The record that the key of a note names. Notes stay with it when its code changes, or is given to another; so whoever
 * knows the record's id names it too, for the code may be another's since the page was opened.
 */
export function notedRecord(context: BusinessContext, key: string, id?: number): Row<any> {
  // The longest beginning counts, for "document-aggregation-7" begins like a document's key.
  const [found] = attachables
    .filter(({ noteKey }) => key.startsWith(noteKey))
    .sort((a, b) => b.noteKey.length - a.noteKey.length);
  if (!found) throw new Refusal('Invalid-Data');
  const name = key.slice(found.noteKey.length);
  if (id || found.by === 'id') return attachedRecord(context, found, id || Number(name));
  const [row] = found.kind.all(context, ['code', '=', name]);
  if (!row) throw notFound(found.kind.description.notFound);
  return attachedRecord(context, found, row.id);
}

/** The records among `ids` that the member may view, by their ids. */
export const attachedRecords = (context: BusinessContext, { kind }: Attachable, ids: number[]) =>
  kind.rows(context, [...kind.viewable(context, [...kind.seen(context, ids)])]);
