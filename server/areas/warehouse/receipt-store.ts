import { ActionType, DocumentType, WarehouseReceiptType } from '../../../common/enums';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { factorCounted, inMainUnit, subFactorOf } from '../../../common/quantities';
import { theBooks, onFirstWarehouse } from '../../kinds/warehouse';
import { addInvariant, breaches } from '../../ledger/faults';
import { textOf } from '../../records/faults';
import { linkTo } from '../../records/fields';
import { warehousesStarted, yearMoved } from '../../records/year-events';
import { comesIn, MoveKind, moveKinds } from '../../stock/moves';
import type { StockBooks } from '../../stock/replay';
import { moveInWarehouses, takeBackInWarehouses } from '../../stock/stock';
import { nextId } from '../../store/book';
import { amountOf } from '../../store/units';
import { type Invoice, invoiceListeners } from '../invoices/invoice';
import { goodsOf, outstanding, receiptIdsOf, unitPriceOf, updateStatus } from './invoice-goods';
import { numberIn } from './numbers';
import { quantitiesIn, take } from '../../stock/quantities';
import { type ReceiptLine, type WarehouseReceipt, warehouseReceipt } from './receipt';

/* Writes warehouse receipts for whoever has checked them: no rights, no limits, no log. */

type Link = { id: number };

/** A new receipt whose linked records hold nothing but their ids. */
export function newReceipt(receiptType: WarehouseReceiptType, warehouse: Link, dateTime: string): WarehouseReceipt {
  return {
    id: 0,
    year: 0,
    number: 0,
    dateTime,
    receiptType,
    isReceiving: comesIn(moveKinds[receiptType]),
    freight: '',
    delivery: '',
    notes: '',
    destinationWarehouse: null,
    invoice: null,
    project: null,
    items: [],
    warehouse: linkTo(warehouse),
  };
}

export function newLine(product: Link, quantity: number, unitPrice = 0, subFactor = 0): ReceiptLine {
  return {
    id: 0,
    product: linkTo(product),
    quantity,
    unit: '',
    unitFactor: 1,
    subFactor,
    unitPrice,
    amount: 0,
    reference: '',
    notes: '',
  };
}

/**
 * A new receipt, not yet stored, for all goods of an invoice that are still to be moved. What the receipts `apart` have
 * moved is not counted.
 */
export function receiptFor(books: StockBooks, invoice: Invoice, warehouse: Link, date: string, apart: number[] = []) {
  const items = [...goodsOf(books.db, invoice.id, apart)]
    .filter(([, goods]) => outstanding(goods) > 0)
    .map(([id, goods]) => ({
      ...newLine({ id }, outstanding(goods), unitPriceOf(books, goods), goods.subFactor),
      unit: goods.invoicedUnit,
      unitFactor: goods.invoicedFactor,
    }));
  const receipt = newReceipt(invoiceKinds[invoice.invoiceType].receiptType, warehouse, date);
  return { ...receipt, invoice, project: invoice.project, items } satisfies WarehouseReceipt;
}

/** Stores a receipt and moves its goods; a new one gets its id and number. Answers the receipt as it was written. */
export function storeReceipt(books: StockBooks, receipt: WarehouseReceipt): WarehouseReceipt {
  const { db, business, year } = books;
  return db.transaction(() => {
    const goods = receipt.invoice && goodsOf(db, receipt.invoice.id, [receipt.id]);
    // Who types 0.5833 of a dozen for what is still to be moved means seven pieces, whichever way they go.
    const open = new Map([...(goods ?? [])].map(([id, { invoiced, moved }]) => [id, invoiced - moved]));
    const kind = moveKinds[receipt.receiptType];
    const ids = receipt.items.map(({ product }) => product!.id);
    const held = comesIn(kind) ? null : quantitiesIn(books, receipt.warehouse!.id, ids, [receipt.id]);
    const sql = 'SELECT id, subUnit, conversionFactor FROM product WHERE id IN (SELECT value FROM json_each(?))';
    const products = db.all<{ id: number; subUnit: string; conversionFactor: number }>(sql, JSON.stringify(ids));
    const unitsOf = new Map(products.map((product) => [product.id, product]));
    const items = receipt.items.map((line) => {
      const { id } = line.product!;
      const invoiced = goods?.get(id);
      const unitFactor = (line.unit && line.unitFactor) || factorCounted(line.quantity, unitsOf.get(id)!);
      // Only a new line learns today's sub unit.
      const subFactor = line.subFactor || (line.id ? 0 : invoiced?.subFactor || subFactorOf(unitsOf.get(id)!));
      const typed = inMainUnit(line.quantity * unitFactor, { unitFactor, subFactor });
      const asked = take(open, id, typed, unitFactor);
      // All that was still to be moved is as exact as on the invoice.
      const counted = invoiced && open.get(id) === 0 ? Math.max(invoiced.unitFactor, unitFactor) : unitFactor;
      const quantity = held ? take(held, id, asked, counted) : asked;
      const unitPrice = goods ? (invoiced ? unitPriceOf(books, invoiced) : 0) : line.unitPrice;
      return {
        ...line,
        quantity,
        unitFactor,
        subFactor,
        unitPrice,
        amount: round(quantity * unitPrice, currencyPrecision(business.currency)),
      };
    });
    const row = {
      ...receipt,
      id: receipt.id || nextId(db),
      year: year.number,
      number: numberIn(books, 'warehouseReceipt', receipt),
      isReceiving: comesIn(kind),
      items,
    };
    warehouseReceipt.write(db, row, books.user?.id);
    const moves = items.flatMap(({ product, quantity }, place) => {
      const move = { kind, productId: product!.id, quantity, warehouseId: row.warehouse!.id, row: place };
      const destination = row.destinationWarehouse;
      return destination ? [move, { ...move, kind: MoveKind.TransferIn, warehouseId: destination.id }] : [move];
    });
    moveInWarehouses(books, { sourceId: row.id, date: row.dateTime!.slice(0, 10), projectId: row.project?.id }, moves);
    if (row.invoice) updateStatus(db, row.invoice.id);
    return row;
  });
}

/** Erases receipts together, for one may have taken what another brought. */
export function eraseReceipts(books: StockBooks, receipts: WarehouseReceipt[]): void {
  takeBackInWarehouses(
    books,
    receipts.map(({ id }) => id),
  );
  for (const receipt of receipts) {
    warehouseReceipt.erase(books.db, receipt);
    if (receipt.invoice) updateStatus(books.db, receipt.invoice.id);
  }
}

// While warehouses are switched off nobody sees their receipts, so a deleted invoice takes its own along.
invoiceListeners.deleting.push((context, { id }) => {
  const receipts = [...warehouseReceipt.rows(context, receiptIdsOf(context.db, id)).values()];
  eraseReceipts(context, receipts);
  for (const receipt of receipts) context.log(ActionType.WarehouseReceiptDelete, receipt.id, String(receipt.number));
});

/** The warehouse of goods that name none; 0 while the business has no warehouse. */
export function defaultWarehouseId(db: StockBooks['db']): number {
  return db.get<Link>('SELECT id FROM warehouse ORDER BY active DESC, isDefault DESC, code LIMIT 1')?.id ?? 0;
}

/**
 * Writes into the lines of the opening stock that name no warehouse where their goods lie: as the opening receipts have
 * it, else in the default warehouse of today. They stay there, whichever becomes the default one later.
 */
function placeOpeningStock({ db, year }: StockBooks): void {
  const named = `SELECT warehouseId FROM journalLine AS other
    WHERE other.documentId = journalLine.documentId AND other.detailId = journalLine.detailId`;
  db.run(
    `UPDATE journalLine SET warehouseId = ifnull((
       SELECT receipt.warehouseId FROM warehouseReceipt AS receipt JOIN "warehouseReceipt.items" ON ownerId = receipt.id
       WHERE year = ?1 AND receiptType = ${WarehouseReceiptType.OpeningBalance} AND productId = detailId
       ORDER BY receipt.warehouseId IN (${named}), receipt.id LIMIT 1), ?2)
     WHERE moveId > 0 AND warehouseId NOT IN (SELECT id FROM warehouse)
       AND documentId IN (SELECT id FROM document WHERE year = ?1 AND type = ${DocumentType.Opening})`,
    year.number,
    defaultWarehouseId(db),
  );
}

/**
 * Brings the year's opening receipts in line with its opening balance: one for each warehouse that its stock names.
 * Called after every change of the opening balance's stock.
 */
export function writeOpeningReceipts(context: StockBooks): void {
  const { db, business, year, user, language = 'fa', startsWarehouses } = context;
  if (!year.useInventorySystem) return;
  const books = { db, business, year, user, language, startsWarehouses };
  placeOpeningStock(books);
  const opened = db.all<{ warehouseId: number; productId: number; quantity: number; value: number }>(
    `SELECT line.warehouseId, productId, total(move.quantity) AS quantity, sum(move.amount) AS value
     FROM document CROSS JOIN journalLine AS line ON line.documentId = document.id
       CROSS JOIN stockMove AS move ON move.id = line.moveId
     WHERE document.year = ? AND document.type = ${DocumentType.Opening} AND line.warehouseId > 0
     GROUP BY 1, 2 ORDER BY min(move.line)`,
    year.number,
  );
  const stored = warehouseReceipt.all({ ...books, member: null }, [
    'receiptType',
    '=',
    WarehouseReceiptType.OpeningBalance,
  ]);
  const warehouseIds = new Set(opened.map(({ warehouseId }) => warehouseId));
  db.transaction(() => {
    for (const id of warehouseIds) {
      const receipt = stored.find(({ warehouse }) => warehouse!.id === id) ?? {
        ...newReceipt(WarehouseReceiptType.OpeningBalance, { id }, year.startDate),
        notes: textOf(language, 'Opening-Balance'),
      };
      // How many pieces a box held then is no matter of what the product says today.
      const packs = db.all<Pick<ReceiptLine, 'id' | 'subFactor'> & { productId: number }>(
        'SELECT id, productId, subFactor FROM "warehouseReceipt.items" WHERE ownerId = ?',
        receipt.id,
      );
      const packOf = new Map(packs.map(({ productId, id, subFactor }) => [productId, { id, subFactor }]));
      const items = opened
        .filter(({ warehouseId }) => warehouseId === id)
        .map(({ productId, quantity, value }) => ({
          ...newLine({ id: productId }, quantity, amountOf(value, business.currency) / quantity),
          ...packOf.get(productId),
        }));
      storeReceipt(books, { ...receipt, dateTime: year.startDate, items });
    }
    eraseReceipts(
      books,
      stored.filter(({ warehouse }) => !warehouseIds.has(warehouse!.id)),
    );
  });
}

// The opening stock had nowhere to lie until the first warehouse was made.
onFirstWarehouse.push(writeOpeningReceipts);
warehousesStarted.listen((context) => writeOpeningReceipts({ ...context, startsWarehouses: true }));

yearMoved.listen(({ db, year }) =>
  db.run(
    'UPDATE warehouseReceipt SET dateTime = ? WHERE year = ? AND receiptType = ?',
    year.startDate,
    year.number,
    WarehouseReceiptType.OpeningBalance,
  ),
);

addInvariant(({ db }) =>
  breaches(
    db,
    'warehouse receipt and its moves differ',
    `WITH line AS (
       SELECT receipt.*, productId, quantity FROM warehouseReceipt AS receipt
       JOIN "warehouseReceipt.items" AS line ON ownerId = receipt.id)
     SELECT id, warehouseId, productId FROM (
       SELECT id, warehouseId, productId, dateTime, iif(isReceiving, quantity, -quantity) AS quantity FROM line
       UNION ALL SELECT id, destinationWarehouseId, productId, dateTime, quantity FROM line WHERE destinationWarehouseId > 0
       UNION ALL SELECT sourceId, warehouseId, productId, date, -quantity FROM stockMove
         WHERE warehouseId <> ${theBooks} AND sourceId IN (SELECT id FROM warehouseReceipt)
     ) GROUP BY id, warehouseId, productId, dateTime HAVING abs(total(quantity)) > 0.00001`,
  ),
);
