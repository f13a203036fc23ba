/*
 * Fills a demo business with two warehouses and the movements between them. The warehouses go into
 * the shared cast first, and the records are then made from that cast, which must already hold the
 * products. Invoices are turned into receipts, part of the resulting stock is moved to the shop,
 * and the shop is counted last. Each step reads the stock left by the one before, so the order
 * matters.
 */
import { WarehouseReceiptType } from '../../common/enums';
import { invoice } from '../areas/invoices/invoice';
import { warehouse } from '../kinds/warehouse';
import { quantitiesIn } from '../stock/quantities';
import { newLine, newReceipt, receiptFor, storeReceipt } from '../areas/warehouse/receipt-store';
import { invoicesWithoutReceipt } from '../areas/warehouse/repairs';
import { finishStockTaking, newStockTaking } from '../areas/warehouse/stock-taking';
import type { Demo } from './demo';

/** A business of unusual size gets no more than these. */
const mostReceipts = 5000;
/** The goods of the latest invoices have not moved yet. */
const waiting = 6;

export function addWarehouses(demo: Demo): void {
  const rows = [
    { name: 'انبار مرکزی', warehouseKeeper: 'رضا کاظمی', address: 'تهران، شورآباد، خیابان صنعت', isDefault: true },
    { name: 'انبار فروشگاه', warehouseKeeper: 'مریم احمدی', address: 'تهران، خیابان امام خمینی' },
  ];
  demo.cast.warehouses = rows.map((row) => ({
    id: demo.add(warehouse, { ...row, code: warehouse.codes.next(demo.books.db) }),
    name: row.name,
  }));
}

/** All trade goes through the central warehouse, which stocks the shop; the shop has just been counted. */
export function addWarehouseRecords({ books, cast, today }: Demo): void {
  const [central, shop] = cast.warehouses;
  // Six invoices or fewer leave nothing to store. With 5010, six are dropped and the first 5000 of
  // the other 5004 are used.
  const ids = invoicesWithoutReceipt(books).slice(0, -waiting).slice(0, mostReceipts);
  const invoices = invoice.rows(books, ids);
  for (const id of ids) {
    const one = invoices.get(id)!;
    const receipt = receiptFor(books, one, central, one.dateTime!);
    // The last one has gone only in part.
    if (id === ids.at(-1))
      receipt.items = [{ ...receipt.items[0], quantity: Math.ceil(receipt.items[0].quantity / 2) }];
    storeReceipt(books, receipt);
  }

  const productIds = cast.products.map(({ id }) => id);
  // Read after the receipts are stored, so it sees what they moved. At least 8 in stock means a
  // quarter is at least 2 pieces.
  const plenty = [...quantitiesIn(books, central.id, productIds)].filter(([, quantity]) => quantity >= 8).slice(0, 12);
  if (plenty.length < 2) return;
  storeReceipt(books, {
    ...newReceipt(WarehouseReceiptType.Transfer, central, today),
    destinationWarehouse: shop as never,
    notes: 'تأمین قفسه‌های فروشگاه',
    items: plenty.map(([id, quantity]) => newLine({ id }, Math.floor(quantity / 4))),
  });

  const count = newStockTaking(books, shop, today);
  const items = count.items
    .filter(({ initialQuantity }) => initialQuantity > 0)
    .map((line, place) => {
      // The second counted line is found with one piece too many, 3 instead of 2 for example, so
      // the count has a difference to settle.
      const found = line.initialQuantity + (place === 1 ? 1 : 0);
      return { ...line, quantity1: found, quantity2: found, finalQuantity: found };
    });
  finishStockTaking(books, { ...count, items, person: 'مریم احمدی', notes: 'شمارش قفسه‌های فروشگاه' });
}
