import type { LoadOptions, Page } from '../../common/filter';
import type { Fields, ReadScope } from './fields';
import { filterSql, sortSql, type Sql } from './query';

/**
 * One page of a query's rows, filtered and sorted like records. `fields` describes its columns, which are named as in
 * a record's table: "id", "nameFolded" beside a text, "contactId" for a link.
 */
export function pageOfQuery(
  scope: ReadScope,
  fields: Fields,
  query: Sql,
  options: LoadOptions,
): Page<Record<string, any>> {
  const filter = filterSql({ name: '', fields }, 't', options.filter, scope);
  const order = sortSql({ name: '', fields }, 't', options.sort, scope, options.sought);
  const from = `FROM (${query.text}) t WHERE ${filter.text}`;
  const values = [...query.values, ...filter.values];
  const rows = scope.db.all<Record<string, any>>(
    `SELECT * ${from} ORDER BY ${order.text} LIMIT ? OFFSET ?`,
    ...values,
    ...order.values,
    options.take ?? -1,
    options.skip ?? 0,
  );
  const data = rows.map((row) => Object.fromEntries(Object.entries(row).filter(([name]) => !name.endsWith('Folded'))));
  if (!options.requireTotalCount) return { data };
  return { data, totalCount: scope.db.get<{ count: number }>(`SELECT count(*) AS count ${from}`, ...values)!.count };
}
