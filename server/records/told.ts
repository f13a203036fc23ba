import type { FieldOptions } from '../../common/records/fields';

const nameFields = ['id', 'code', 'name', 'displayName', 'title', 'number', 'currency'];

/**
 * Whether a field of a linked record is told to everybody who sees the record with the link: its name is, and what the
 * link `tells`. The rest stays with those who may see the linked record itself.
 */
export const isTold = (field: string, { tells = [] }: FieldOptions = {}): boolean =>
  [...nameFields, ...tells].some((told) => told.toLowerCase() === field.toLowerCase());

/**
 * Lets a record answer no more than what its link tells everybody, and that the rest is closed. The server goes on working
 * with the whole; a copy is cut down likewise.
 */
export function cutDown(row: object, link?: FieldOptions): void {
  Object.assign(row, {
    toJSON(this: object) {
      const told = Object.entries(this).filter(([field]) => isTold(field, link));
      return { ...Object.fromEntries(told), closed: true };
    },
  });
}

/** What a linked record answers: the whole, or what it was cut down to. No paper tells more of it than that. */
export const answered = <R extends object>(row: R): Partial<R> => (row as { toJSON?(): Partial<R> }).toJSON?.() ?? row;

/** Tells some fields more of a linked record, if it was cut down, to a member who needs them. */
export function tellAlso(row: object | null, ...fields: string[]): void {
  const cut = row as { toJSON?(): object } | null;
  if (cut?.toJSON) cutDown(cut, { tells: [...Object.keys(cut.toJSON()), ...fields] });
}
