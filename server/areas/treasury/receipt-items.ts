import { type Filter, type LoadOptions, type Page, renameFields } from '../../../common/filter';
import { link, type ReadScope } from '../../records/fields';
import { filterSql, type Queried, sortSql } from '../../records/query';
import type { RecordKind } from '../../records/record-kind';
import { itemFields, receipt, type Receipt, type ReceiptItem } from './receipt';

/** An item with its record, whose id the row has. */
export interface ItemRow {
  id: number;
  receipt: Receipt;
  item: ReceiptItem;
}

/** A record as often as it has items, each time with a link to one of them. */
const joined: Queried = {
  name: receipt.name,
  description: receipt.description,
  fields: { ...receipt.fields, item: link({ name: 'receipt.items', fields: itemFields } as unknown as RecordKind) },
};
const from =
  '(SELECT receipt.*, item.id AS itemId FROM receipt CROSS JOIN "receipt.items" item ON item.ownerId = receipt.id) t';
/** The record's fields are known with and without its name before them. */
const plain = (field: string) => field.replace(/^receipt\./i, '');

/** One page of the items of the records that pass `among` and that the member may see. */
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
