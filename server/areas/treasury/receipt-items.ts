import { type Filter, type LoadOptions, type Page, renameFields } from '../../../common/filter';
import { link, type ReadScope } from '../../records/fields';
import { filterSql, type Queried, sortSql } from '../../records/query';
import type { RecordKind } from '../../records/record-kind';
import { itemFields, receipt, type Receipt, type ReceiptItem } from './receipt';

/** An item of a receipt, together with the receipt. The row's id is the receipt's. */
export interface ItemRow {
  id: number;
  receipt: Receipt;
  item: ReceiptItem;
}

/** Who sees a receipt sees its items. */
const items = { name: 'receipt.items', fields: itemFields, readableIds: () => null };

/** SQL that has each receipt once for each of its items, with a link to that item. */
const joined: Queried = {
  name: receipt.name,
  description: receipt.description,
  fields: { ...receipt.fields, item: link(items as unknown as RecordKind) },
};
const from =
  '(SELECT receipt.*, item.id AS itemId FROM receipt CROSS JOIN "receipt.items" item ON item.ownerId = receipt.id) t';
/** Grids name the fields of the receipt with and without `receipt.` before them. */
const plain = (field: string) => field.replace(/^receipt\./i, '');

/** One page of the items whose receipts pass `among` and may be seen by the member. */
export function itemsPage(scope: ReadScope, options: LoadOptions, among: Filter): Page<ItemRow> {
  const asked = options.filter && renameFields(options.filter, plain);
  const [seen, sought] = [receipt.where(scope, among), filterSql(joined, 't', asked, scope)];
  const filter = { text: `${seen.text} AND ${sought.text}`, values: [...seen.values, ...sought.values] };
  const sort = options.sort?.map(({ selector, desc }) => ({ selector: plain(selector), desc }));
  const order = sortSql(joined, 't', sort, scope);
  const found = scope.db.all<{ id: number; itemId: number }>(
    `SELECT t.id, t.itemId FROM ${from} WHERE ${filter.text} ORDER BY ${order.text}, t.itemId LIMIT ? OFFSET ?`,
    ...filter.values,
    ...order.values,
    options.take ?? -1,
    options.skip ?? 0,
  );
  const ids = [...new Set(found.map(({ id }) => id))];
  const receipts = receipt.rows(scope, ids);
  const items = new Map(receipt.linesOf(scope, 'items', ids).map((item) => [item.id, item]));
  const data = found.map(({ id, itemId }) => ({
    id,
    receipt: receipts.get(id)!,
    item: items.get(itemId)! as unknown as ReceiptItem,
  }));
  if (!options.requireTotalCount) return { data };
  const { count } = scope.db.get<{ count: number }>(
    `SELECT count(*) AS count FROM ${from} WHERE ${filter.text}`,
    ...filter.values,
  )!;
  return { data, totalCount: count };
}
