import { ActionType, InvoiceStatus, WarehouseReceiptStatus } from '../../../common/enums';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import type { YearContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { warehouse } from '../../kinds/warehouse';
import { textOf } from '../../records/faults';
import type { StockBooks } from '../../stock/replay';
import { invoice } from '../invoices/invoice';
import { defineRepair } from '../settings/updater';
import { warehouseAction, withWarehouses } from './calls';
import { invoicesWithReceipts, updateStatus } from './invoice-goods';
import { warehouseReceipt } from './receipt';
import { shortLinesOf } from './receipt-save';
import { receiptFor, storeReceipt, writeOpeningReceipts } from './receipt-store';

const defineWarehouseRepair = withWarehouses(defineRepair);

/** Repairs see every record, whatever the member is limited to. */
const unlimited = (context: YearContext) => ({ ...context, member: undefined });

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
    storeReceipt(context, warehouseReceipt.get(unlimited(context), id));
  }
});

defineWarehouseRepair('updater/createWarehouseReceipts', (context, { warehouseId }) => {
  const { language, log } = context;
  const place = warehouse.get(context, warehouseId);
  for (const id of invoicesWithoutReceipt(context)) {
    const found = invoice.rows(context, [id]).get(id)!;
    const receipt = receiptFor(context, found, place, found.dateTime!);
    if (receipt.items.length === 0) continue;
    try {
      const stored = storeReceipt(context, receipt);
      log(ActionType.WarehouseReceiptSave, stored.id, String(stored.number));
    } catch (failure) {
      // A refusal for lack of stock names lines that nobody sees here.
      if (!shortLinesOf(failure)) throw failure;
      const title = textOf(language, invoiceKinds[found.invoiceType].title);
      throw new Refusal(textOf(language, 'Warehouse-Lacks-Goods-Of-Invoice', `${title} ${found.number}`));
    }
  }
});

warehouseAction('warehouseReceipt/updateOpeningBalanceReceipts', 'admin', (context) =>
  context.db.transaction(() => {
    writeOpeningReceipts(context);
    context.log(ActionType.FinancialSetting, 0, '');
  }),
);
