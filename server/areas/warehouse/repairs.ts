import { ActionType, InvoiceStatus, WarehouseReceiptStatus } from '../../../common/enums';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { refuse } from '../../http/refusal';
import { onFirstWarehouse, warehouse } from '../../kinds/warehouse';
import { askOfRest, textOf } from '../../records/faults';
import type { SaveScope } from '../../records/saving';
import type { StockBooks } from '../../stock/replay';
import type { YearInfo } from '../../store/book';
import { listed } from '../../texts';
import { type Invoice, invoice } from '../invoices/invoice';
import { defineRepair } from '../settings/updater';
import { warehouseAction, withWarehouses } from './calls';
import { invoicesWithReceipts, updateStatus } from './invoice-goods';
import { warehouseReceipt } from './receipt';
import { shortLinesOf } from './receipt-save';
import { receiptFor, storeReceipt, writeOpeningReceipts } from './receipt-store';

const defineWarehouseRepair = withWarehouses(defineRepair);

/** The approved invoices without a warehouse receipt, day by day; on each those that bring goods first. */
export function invoicesWithoutReceipt({ db, year }: StockBooks): number[] {
  const bringing = invoiceTypes.filter((type) => !invoiceKinds[type].goodsLeave);
  const sql = `SELECT id FROM invoice WHERE year = ? AND status = ? AND warehouseReceiptStatus = ?
    ORDER BY dateTime, invoiceType NOT IN (${bringing.join(', ')}), id`;
  return db
    .all<{ id: number }>(sql, year.number, InvoiceStatus.Approved, WarehouseReceiptStatus.NoReceipt)
    .map(({ id }) => id);
}

defineWarehouseRepair('updater/updateInvoiceWarehouse', ({ db, year }) => {
  for (const one of invoicesWithReceipts(db)) if (one.year === year.number) updateStatus(db, one.id);
});

/** Writing a receipt anew gives it its invoice's prices and its moves. Its quantities are what was moved, and stay. */
defineWarehouseRepair('updater/updateWarehouseReceipt', (context) => {
  const sql = 'SELECT id FROM warehouseReceipt WHERE year = ? ORDER BY dateTime, isReceiving DESC, id';
  for (const { id } of context.db.all<{ id: number }>(sql, context.year.number)) {
    // Repairs see every record, whatever the member is limited to.
    storeReceipt(context, warehouseReceipt.get({ ...context, member: null }, id));
  }
});

/** Moves the goods of all invoices without a receipt in one warehouse. Tells how many it served, and which it couldn't. */
function makeMissingReceipts(books: SaveScope & { year: YearInfo }, place: { id: number }) {
  let served = 0;
  const lacking: Invoice[] = [];
  for (const id of invoicesWithoutReceipt(books)) {
    const found = invoice.rows(books, [id]).get(id)!;
    const receipt = receiptFor(books, found, place, found.dateTime!);
    if (receipt.items.length === 0) continue;
    try {
      const stored = storeReceipt(books, receipt);
      books.log(ActionType.WarehouseReceiptSave, stored.id, String(stored.number));
      served++;
    } catch (failure) {
      if (!shortLinesOf(failure)) throw failure;
      lacking.push(found);
    }
  }
  return { served, lacking };
}

defineWarehouseRepair('updater/createWarehouseReceipts', (context, { warehouseId }) => {
  const { served, lacking } = makeMissingReceipts(context, warehouse.get(context, warehouseId));
  if (!lacking.length) return;
  const { language } = context;
  const titles = lacking.map(
    ({ invoiceType, number }) => `${textOf(language, invoiceKinds[invoiceType].title)} ${number}`,
  );
  const names = listed(language, titles, 5);
  refuse(!served && textOf(language, 'Warehouse-Lacks-Goods-Of-Invoices', names));
  askOfRest(context.query, textOf(language, 'Create-Other-Receipts', names));
});

// All that was bought and sold before there were warehouses went through the first one. Invoices that it can't serve
// wait for their receipts.
onFirstWarehouse.push((books, place) => {
  if (!books.year.closed) makeMissingReceipts(books, place);
});

warehouseAction('warehouseReceipt/updateOpeningBalanceReceipts', 'admin', (context) =>
  context.db.transaction(() => {
    writeOpeningReceipts(context);
    context.log(ActionType.FinancialSetting, 0, '');
  }),
);
