import { businessAction, type BusinessContext, businessQuery, businessRead } from '../http/calls';
import { notFound } from '../http/refusal';
import { inClosedYear } from './define-record';
import { stillThere } from './deleted';
import type { ReadScope } from './fields';
import type { RecordKind } from './record-kind';
import { unusedIds } from './references';

/**
 * The calls that the long lists of contacts and products have besides: changes to many records, and searches for
 * faults.
 */
export function bulkCalls(
  kind: RecordKind,
  special: {
    /** The call that lists the records without transactions. */
    unused: 'contact/withoutTransactions' | 'product/getWithoutTransactionProducts';
    /** Fields that are not found by a plain comparison. */
    find?: Record<string, (scope: ReadScope, value: string) => unknown>;
  },
): void {
  const { description } = kind;
  const name = kind.name as 'contact' | 'product';
  const { view, save } = description.rights;
  const changeEach = (context: BusinessContext, body: { idList: number[] }, changes: object) =>
    context.db.transaction(() =>
      stillThere(context, body, body.idList).forEach((id) => kind.save(context, { id, ...changes })),
    );

  businessAction(
    `${name}/activate`,
    save,
    (context, { active, ...body }) => changeEach(context, body, { active }),
    inClosedYear,
  );
  businessAction(
    `${name}/changeCategory`,
    save,
    (context, { categoryId, ...body }) => changeEach(context, body, { category: { id: categoryId } }),
    inClosedYear,
  );

  /** Imports of old books may bring a code twice. */
  businessRead(`${name}/getDuplicateCodes`, view, ({ db }) =>
    db
      .all<{ code: string }>(`SELECT code FROM "${name}" GROUP BY codeFolded HAVING count(*) > 1 ORDER BY codeFolded`)
      .map(({ code }) => code),
  );
  businessRead(special.unused, view, (context) => {
    const ids = unusedIds(context.db, name);
    const seen = kind.seen(context, ids);
    return ids.filter((id) => seen.has(id));
  });

  businessQuery(`${name}/find`, view, (context, { field, value }) => {
    const find = new Map(Object.entries(special.find ?? {})).get(field.toLowerCase());
    if (find) return find(context, value);
    const [row] = kind.page(context, { filter: [field, '=', value], take: 1 }).data;
    if (!row || !value) throw notFound(description.notFound);
    return kind.get(context, row.id);
  });
}
