/*
 * Times the server's calls for invoices: a page of the list with its counts, an approved invoice
 * of up to 20 lines, and one dated back behind 1,000 moves of its product. The date for the last
 * is read straight from the business's database. Each save leaves its id in a shared list, by
 * which the invoices are deleted at the end.
 */
import { join } from 'node:path';
import { Database } from '../../../server/store/database';
import type { Bench } from '../area';
import { time } from '../calls';
import { tell } from '../figures';

/** The day after which a product has so many moves in the books. */
function dayBefore({ data }: Bench, productId: number, moves: number): string {
  const db = new Database(join(data.folder, 'businesses', `${data.year.split('y')[0]}.db`));
  // With the newest first, an offset of 1,000 passes over 1,000 moves and takes the date of the
  // 1,001st. A product with no more than 1,000 moves there gives no row, and reading its date
  // would throw.
  const sql = 'SELECT date FROM stockMove WHERE productId = ? AND warehouseId = 0 ORDER BY date DESC LIMIT 1 OFFSET ?';
  const { date } = db.get<{ date: string }>(sql, productId, moves)!;
  db.close();
  return `${date}T00:00:00`;
}

export default async function (bench: Bench) {
  const { call } = bench;
  type Rows<T> = { data: T[] };
  const list = { take: 10, requireTotalCount: true, sort: [{ selector: 'number', desc: true }] };
  const listed = await time(() => Promise.all([call('sales/list', list), call('sales/getStatusStats')]));
  tell('a page of the sales with the counts of its tabs', listed, 'ms', 30);

  const {
    data: [{ contact, dateTime }],
  } = await call<Rows<{ contact: object; dateTime: string }>>('sales/list', list);
  const { data: products } = await call<Rows<{ id: number; salesPrice: number }>>('product/list', { take: 20 });
  const items = products.map(({ id, salesPrice }) => ({ product: { id }, quantity: 1, unitPrice: salesPrice }));
  const saved: number[] = [];
  const save = async (invoice: object) => saved.push((await call<{ id: number }>('sales/saveApproved', invoice)).id);
  tell('an approved invoice of 20 lines is saved', await time(() => save({ contact, dateTime, items })), 'ms', 15);
  const late = { contact, dateTime: dayBefore(bench, products[0].id, 1000), items: items.slice(0, 1) };
  tell('a back-dated invoice with 1,000 later moves is saved', await time(() => save(late), 8), 'ms', 300);
  // The first figure saves 40 invoices and the second 8, since the rounds that aren't counted save
  // too. The latest goes first.
  await call('sales/delete', saved.reverse());
}
