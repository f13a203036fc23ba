import type { LoadOptions, Page } from '../../common/filter';
import type { Fields, ReadScope } from './fields';
import { filterSql, sortSql, type Sql } from './query';

/**
 * One page of a query's rows, filtered and sorted like records. `fields` describes its columns, which are named as in
 * a record's table: "id", "nameFolded" beside a text, "contactId" for a link. Where the rows are counted, the columns
 * `summed` are added up over all pages.
 */
export function pageOfQuery(
  scope: ReadScope,
  fields: Fields,
  query: Sql,
  options: LoadOptions,
  summed: string[] = [],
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
  const totals = ['count(*) AS count', ...summed.map((column) => `total(${column}) AS ${column}`)];
  const { count, ...sums } = scope.db.get<Record<string, number>>(`SELECT ${totals.join()} ${from}`, ...values)!;
  return { data, totalCount: count, ...(summed.length && { sums }) };
}
