import type { FieldCode, FieldGroup } from '../../../common/print/field-groups';
import type { PrintFormType } from '../../../common/print/form-type';
import type { Permission } from '../../../common/permission';
import type { YearContext } from '../../http/calls';
import { notAllowed, notFound } from '../../http/refusal';
import type { Value } from '../values';

/**
 * The value of a template's field. A picture is named by its key. A value that costs a query is a function, for few
 * templates ask for it; so is one that goes by the other fields that its section `shows`.
 */
export type FieldValue = Value | { picture: string | null | undefined } | ((shows: (code: string) => boolean) => Value);

/** A value for every code of a group: the compiler sees that none is forgotten. */
export type GroupFields<Group extends FieldGroup> = Record<FieldCode<Group>, FieldValue>;
export type Fields = Record<string, FieldValue>;

/** A record as a template reads it. */
export interface Filled {
  fields: Fields;
  /** The record's lines, by the key of the section that is printed once for each of them. */
  lines?: Record<string, Fields[]>;
}

interface Source {
  /** The table of the records: one kind of template may print several kinds of record. */
  table: string;
  /** Reads a record and refuses what the member may not see; `need` is told the right to print it. */
  read(context: YearContext, id: number, need: (right: Permission) => void): Filled;
}

const sources = new Map<PrintFormType, Source[]>();

/** Lets the templates of a kind print an area's records. */
export function defineTemplateSource(type: PrintFormType, table: string, read: Source['read']): void {
  sources.set(type, [...(sources.get(type) ?? []), { table, read }]);
}

export function readFilled(context: YearContext, type: PrintFormType, id: number): Filled {
  const source = sources.get(type)?.find(({ table }) => context.db.get(`SELECT 1 FROM "${table}" WHERE id = ?`, id));
  if (!source) throw notFound('Record-Not-Found');
  return source.read(context, id, (right) => {
    if (!context.can(right)) throw notAllowed();
  });
}

/** The name of who made a record. */
export function authorOf({ db, accounts }: YearContext, table: string, id: number): string | undefined {
  const { createdBy } = db.get<{ createdBy: number }>(`SELECT createdBy FROM "${table}" WHERE id = ?`, id)!;
  return accounts.get<{ name: string }>('SELECT name FROM user WHERE id = ?', createdBy)?.name;
}
