import { InvoiceStatus, type InvoiceType, ProductType, WarehouseReceiptStatus } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { exact, quantityDifference } from '../../../common/quantities';
import { isTracked } from '../../kinds/tracking';
import { theBooks } from '../../kinds/warehouse';
import { addInvariant } from '../../ledger/faults';
import type { ReadScope } from '../../records/fields';
import { moveKinds } from '../../stock/moves';
import type { StockBooks } from '../../stock/replay';
import type { Database } from '../../store/database';
import { invoice, invoiceListeners } from '../invoices/invoice';
import './receipt';

/** How much of a product an invoice has, and how much its warehouse receipts have moved, both in the main unit. */
export interface Goods {
  invoiced: number;
  /** What the invoice's lines are worth after discounts, in the business's currency. */
  value: number;
  moved: number;
  /** That of the smallest unit in which the invoice or a receipt counts them. */
  unitFactor: number;
  /** The unit in which the invoice counts them, the smallest of several, and how many of it made a main unit. */
  invoicedUnit: string;
  invoicedFactor: number;
  /** How many sub units the invoice counted in a main unit; 0 in older ones. */
  subFactor: number;
}

/**
 * The goods of an invoice by product, in the order of its lines. What the receipts `apart` have moved is not counted.
 */
export function goodsOf(db: Database, invoiceId: number, apart: number[] = []): Map<number, Goods> {
  const rows = db.all<Goods & Parameters<typeof isTracked>[0] & { id: number }>(
    `SELECT product.id, productType, trackQuantity, total(invoiced) AS invoiced, total(value) AS value, total(moved) AS moved,
       max(unitFactor) AS unitFactor, max(subFactor) AS subFactor,
       ifnull(invoicedUnit, '') AS invoicedUnit, ifnull(invoicedFactor, 0) AS invoicedFactor
     FROM (
       SELECT productId, mainQuantity AS invoiced, homeAmount - homeDiscount AS value, 0 AS moved, unitFactor, subFactor,
         position
       FROM "invoice.items" WHERE ownerId = ?1
       UNION ALL
       SELECT productId, 0, 0, quantity, unitFactor, 0, 1e9 FROM "warehouseReceipt.items" WHERE ownerId IN (
         SELECT id FROM warehouseReceipt WHERE invoiceId = ?1 AND id NOT IN (SELECT value FROM json_each(?2)))
     ) CROSS JOIN product ON product.id = productId LEFT JOIN (
       SELECT productId AS invoicedId, unit AS invoicedUnit, max(unitFactor) AS invoicedFactor
       FROM "invoice.items" WHERE ownerId = ?1 GROUP BY productId
     ) ON invoicedId = productId GROUP BY productId ORDER BY min(position)`,
    invoiceId,
    JSON.stringify(apart),
  );
  return new Map(rows.filter(isTracked).map(({ id, ...goods }) => [id, goods]));
}

/** How much of a product is still to be moved; below zero when too much was. */
export const outstanding = ({ invoiced, moved, unitFactor }: Goods) => quantityDifference(invoiced, moved, unitFactor);

/** How much of each product is still to be moved for an invoice, as a text that is the same while nothing changes. */
export const openQuantity = (db: Database, invoiceId: number) =>
  JSON.stringify(Object.fromEntries([...goodsOf(db, invoiceId)].map(([id, goods]) => [id, outstanding(goods)])));

/** How many approved invoices of the year, by their type, have goods that no warehouse receipt has moved, or not all. */
export function undeliveredInvoices({ db, year }: StockBooks) {
  if (!year.useInventorySystem) return [];
  return db.all<{ invoiceType: InvoiceType; count: number }>(
    `SELECT invoiceType, count(*) AS count FROM invoice
     WHERE year = ? AND status = ${InvoiceStatus.Approved} AND warehouseReceiptStatus <> ${WarehouseReceiptStatus.Complete}
       AND EXISTS (SELECT 1 FROM "invoice.items" JOIN product ON product.id = productId
         WHERE ownerId = invoice.id AND productType = ${ProductType.Product} AND trackQuantity)
     GROUP BY invoiceType ORDER BY invoiceType`,
    year.number,
  );
}

const invoicedKinds = Object.values(invoiceKinds).map(({ receiptType }) => moveKinds[receiptType]);

/**
 * How much of the products no warehouse receipt has moved yet, for each invoice: below zero for goods that were sold and
 * not delivered.
 */
export function awaitedQuantities({ db, year }: StockBooks, productIds: number[]): Map<number, number[]> {
  const rows = db.all<{ productId: number; quantity: number }>(
    `SELECT productId, total(iif(move.warehouseId = ${theBooks}, quantity, -quantity)) AS quantity
     FROM stockMove AS move LEFT JOIN warehouseReceipt AS receipt ON receipt.id = sourceId
       JOIN invoice ON invoice.id = ifnull(invoiceId, sourceId)
     WHERE productId IN (SELECT value FROM json_each(?)) AND move.year = ? AND kind IN (${invoicedKinds.join()})
     GROUP BY productId, invoice.id`,
    JSON.stringify(productIds),
    year.number,
  );
  const own = groupBy(rows, ({ productId }) => productId);
  return new Map([...own].map(([id, open]) => [id, open.map(({ quantity }) => exact(quantity))]));
}

export const unitPriceOf = ({ business }: Pick<ReadScope, 'business'>, { invoiced, value }: Goods) =>
  invoiced > 0 ? round(value / invoiced, currencyPrecision(business.currency)) : 0;

export const receiptIdsOf = (db: Database, invoiceId: number) =>
  db.all<{ id: number }>('SELECT id FROM warehouseReceipt WHERE invoiceId = ?', invoiceId).map(({ id }) => id);

function statusOf(db: Database, invoiceId: number): WarehouseReceiptStatus {
  if (receiptIdsOf(db, invoiceId).length === 0) return WarehouseReceiptStatus.NoReceipt;
  const differs = [...goodsOf(db, invoiceId).values()].some(outstanding);
  return differs ? WarehouseReceiptStatus.Incomplete : WarehouseReceiptStatus.Complete;
}

/** Called after an invoice's lines or its warehouse receipts have changed. */
export function updateStatus(db: Database, invoiceId: number): void {
  invoice.update(db, invoiceId, { warehouseReceiptStatus: statusOf(db, invoiceId) });
}

/** The invoices that have warehouse receipts, and those whose status says so. */
export const invoicesWithReceipts = (db: Database) =>
  db.all<{ id: number; year: number; warehouseReceiptStatus: WarehouseReceiptStatus }>(
    `SELECT id, year, warehouseReceiptStatus FROM invoice
     WHERE warehouseReceiptStatus <> ${WarehouseReceiptStatus.NoReceipt} OR id IN (SELECT invoiceId FROM warehouseReceipt)`,
  );

invoiceListeners.saved.push(({ db }, row, old) => {
  if (old && old.warehouseReceiptStatus !== WarehouseReceiptStatus.NoReceipt) updateStatus(db, row.id);
});

// Only the open year is checked: whether a product's stock is kept may have changed since earlier years.
addInvariant(({ db, years }) =>
  invoicesWithReceipts(db)
    .filter(({ year }) => !years.find(({ number }) => number === year)!.closed)
    .filter(({ id, warehouseReceiptStatus }) => warehouseReceiptStatus !== statusOf(db, id))
    .map(({ id }) => `invoice ${id} shows another warehouse status than its receipts give`),
);
