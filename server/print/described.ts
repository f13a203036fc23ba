import { type FormCode, formCode } from '../../common/print/field-groups';
import { titleOf } from '../../common/records/fields';
import type { Field, Fields, Row } from '../records/fields';
import type { RecordKind } from '../records/record-kind';
import { answered } from '../records/told';
import type { FieldValue } from './designed/fields';
import type { Columns } from './table';

const kinds = { text: 'text', number: 'number', flag: 'flag', day: 'date', link: 'text' } as const;
const kindOf = ({ kind, codeWidth, options }: Field) =>
  codeWidth || options.typed ? 'code' : kinds[kind as keyof typeof kinds];

/** The fields that spreadsheets of a kind's list hold, whether they are exported or imported. */
export function listedFields({ fields }: RecordKind): Fields {
  const listed = ([, field]: [string, Field]) => kindOf(field) && !field.options.own && !field.options.unlisted;
  return Object.fromEntries(Object.entries<Field>(fields).filter(listed));
}

/**
 * The columns of a printed or exported list, in the order of the description; `own` has the columns that show another
 * value than the field's.
 */
export function listColumns<F extends Fields>(kind: RecordKind<F>, own: Columns<Row<F>>): Columns<Row<F>> {
  const columns = Object.entries(listedFields(kind)).map(([name, field]) => [
    titleOf(name, field),
    { [kindOf(field)]: (row: Record<string, unknown>) => row[name] },
  ]);
  return { ...Object.fromEntries(columns), ...own };
}

/**
 * The values that designed forms print of a record's fields, by their codes, without the fields that the server keeps
 * for itself.
 */
export function formValues<P extends string, F extends Fields>(
  prefix: P,
  { fields }: RecordKind<F>,
  row: Row<F> | null,
) {
  const told: Record<string, unknown> = row ? answered(row) : {};
  const values = Object.entries(fields).flatMap(([name, field]) => {
    const kind = kindOf(field);
    const value = told[name];
    return kind && !field.options.own ? [[formCode(prefix, name), kind === 'text' ? value : { [kind]: value }]] : [];
  });
  return Object.fromEntries(values) as Record<FormCode<P, keyof F & string>, FieldValue>;
}
