import { InvoiceStatus, WarehouseReceiptStatus, WarehouseReceiptType } from '../../../common/enums';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { bookedFactor, subFactorToKeep } from '../../../common/quantities';
import type { YearContext } from '../../http/calls';
import { notAllowed, Refusal, refuse } from '../../http/refusal';
import { isTracked } from '../../kinds/tracking';
import { warehouse } from '../../kinds/warehouse';
import { refuseOutsideYear } from '../../ledger/posting';
import { fieldFault, textOf } from '../../records/faults';
import { lines, link } from '../../records/fields';
import { bodyOf, idIn, readFields } from '../../records/read-fields';
import { once } from '../../records/once';
import { compares } from '../../records/state-mark';
import { comesIn, moveKinds } from '../../stock/moves';
import { saverSinceMade } from '../../store/action-log';
import type { Database } from '../../store/database';
import { comingFrom } from '../invoices/invoice';
import { lineBefore } from '../invoices/rules';
import { type Goods, goodsOf, openQuantity, outstanding, receiptIdsOf } from './invoice-goods';
import { lineFields, type WarehouseReceipt, warehouseReceipt } from './receipt';
import { eraseReceipts, newReceipt, storeReceipt } from './receipt-store';

const { OpeningBalance, Transfer } = WarehouseReceiptType;
type ReceiptLine = WarehouseReceipt['items'][number];

/** Saves a receipt as its editor sends it, and answers its id. */
export function saveReceipt(context: YearContext, request: unknown): number {
  const store = (body: Record<string, unknown>, old: WarehouseReceipt | null) => {
    const [sent] = readFields(warehouseReceipt.fields, [body], comingFrom(context, idIn(body['invoice'])), old);
    const receiptType = sent.invoice ? invoiceKinds[sent.invoice.invoiceType].receiptType : sent.receiptType;
    refuse(receiptType === OpeningBalance && 'Opening-Receipt-Is-Fixed');
    if (!old && !sent.invoice && receiptType !== Transfer) {
      throw fieldFault(context.language, 'Validation-Required-Select', 'Invoice');
    }
    if (!old && sent.invoice && typeof body['openQuantity'] === 'string') {
      refuse(openQuantity(context.db, sent.invoice.id) !== body['openQuantity'] && 'Invoice-Delivered-Meanwhile');
    }
    const goods = sent.invoice && goodsOf(context.db, sent.invoice.id);
    const bodies = (body['items'] ?? sent.items) as { id?: number }[];
    const receipt = {
      ...sent,
      id: old?.id ?? 0,
      number: sent.number || (old?.number ?? 0),
      receiptType,
      destinationWarehouse: receiptType === Transfer ? sent.destinationWarehouse : null,
      items: sent.items.map((line, place) => goOn(line, goods, lineBefore(line, bodies[place].id, old?.items))),
    };
    const replaced =
      !old && sent.invoice && body['deleteOldReceipts'] === true ? replacedBy(context, sent.invoice) : [];
    // Receipts that bring goods are written before others are deleted, or the stock could fall short in between.
    const brings = comesIn(moveKinds[receiptType]);
    if (!brings) removeReceipts(context, replaced);
    return { row: storeChecked(context, receipt), follow: () => brings && removeReceipts(context, replaced) };
  };
  return warehouseReceipt.saveBy(context, request, store);
}

/** A line that goes on from a stored one or from an invoice's goods: its unit counts as it did when those were written. */
function goOn(line: ReceiptLine, goods: Map<number, Goods> | null, before?: ReceiptLine): ReceiptLine {
  const product = line.product!;
  // Older lines that were made of an invoice's goods name no unit. The editor shows them in the main one, but nobody has counted so.
  const isUntouched = before && !before.unit && line.unit === product.mainUnit && line.quantity === before.quantity;
  const invoiced = goods?.get(product.id);
  const subFactor = before?.subFactor || (invoiced?.subFactor ?? 0);
  const { invoicedUnit: unit = '', invoicedFactor: unitFactor = 0 } = invoiced ?? {};
  const written = { unit, unitFactor, ...before, subFactor };
  return {
    ...line,
    id: before?.id ?? 0,
    unit: isUntouched ? '' : line.unit,
    unitFactor: bookedFactor(product, line.unit, written),
    subFactor: subFactorToKeep(product, line.unit, written),
    // A member who may not see what goods cost sends no prices: those of stored lines stay.
    unitPrice: line.unitPrice || (before?.unitPrice ?? product.purchaseCost),
  };
}

/**
 * The receipts that a new one replaces, which are all that the invoice has. Refused unless the member may delete them.
 */
export function replacedBy(context: YearContext, invoice: { id: number }): number[] {
  const ids = receiptIdsOf(context.db, invoice.id);
  if (ids.length > 0 && !context.can(Permission.WarehouseReceipt_Delete)) throw notAllowed();
  refuse(warehouseReceipt.seen(context, ids).size < ids.length && 'Record-Partly-Closed');
  return ids;
}

function storeChecked(context: YearContext, receipt: WarehouseReceipt): WarehouseReceipt {
  const { db, language } = context;
  const { invoice, items, destinationWarehouse } = receipt;
  refuseOutsideYear(context, receipt.dateTime!.slice(0, 10));
  refuse(invoice && invoice.status !== InvoiceStatus.Approved && 'Invoice-Is-Not-Approved');
  if (receipt.receiptType === Transfer && !destinationWarehouse) {
    throw fieldFault(language, 'Validation-Required-Select', 'Destination-Warehouse');
  }
  refuse(destinationWarehouse?.id === receipt.warehouse!.id && 'DestinationWarehouse-Must-Be-Different-From-Warehouse');
  refuse(items.length === 0 && 'Warehouse-Receipt-Has-No-Lines');
  // The goods also hold what the invoice's receipts have moved, so a product that was taken off the invoice may stay on
  // its receipt.
  const goods = invoice && goodsOf(db, invoice.id);
  for (const { product, quantity } of items) {
    refuse(quantity <= 0 && 'Line-Needs-Quantity');
    refuse(!isTracked(product!) && textOf(language, 'Product-Has-No-Stock', product!.name));
    refuse(goods && !goods.has(product!.id) && textOf(language, 'Product-Is-Not-On-Invoice', product!.name));
  }
  return storeReceipt(context, receipt);
}

const { dateTime, freight, delivery, notes, invoice, project } = warehouseReceipt.fields;
const quickFields = {
  dateTime,
  freight,
  delivery,
  notes,
  project,
  invoice: { ...invoice, options: { required: true } },
  items: lines({ ...lineFields, warehouse: link(warehouse, { required: true }) }),
};

const shortLines = 'Not-Enough-Quantity-Warehouse-Items-';

/** The places of the lines that a refusal for lack of stock names; null for any other failure. */
export function shortLinesOf(failure: unknown): number[] | null {
  if (!(failure instanceof Refusal && failure.text.startsWith(shortLines))) return null;
  return failure.text.slice(shortLines.length).split('-').map(Number);
}

/**
 * Moves goods of an invoice that no receipt has moved yet, with one receipt for each warehouse, and answers their ids.
 * The receipts that the request names as `replaced` go first, and stay if the new ones are refused.
 * Either all are written or none.
 */
export function saveQuickReceipts(context: YearContext, request: unknown): number[] {
  const body = bodyOf(request);
  const work = () => storeQuickReceipts(context, body);
  return once(context.db, `quickReceipts ${context.year.number}`, body, work, (ids) => {
    // The first answer was lost and the lines were changed since, so the receipts are written anew.
    if (!context.can(Permission.WarehouseReceipt_Delete)) throw notAllowed();
    replace(context, body, [...warehouseReceipt.rows(context, ids).keys()]);
  });
}

/** Removes receipts for which others are written. Who has corrected one since is named first. */
function replace(context: YearContext, body: Record<string, unknown>, ids: number[]): void {
  const [saver] = ids.flatMap((id) => saverSinceMade(context.db, id) ?? []);
  refuse(saver !== undefined && compares(body['stateMark']) && madeText(`Saved-Meanwhile-${saver}`));
  removeReceipts(context, ids);
}

/** Whether more of an invoice's goods were moved than it has, once these lines have moved theirs. */
function movesTooMuch(db: Database, invoiceId: number, items: Pick<ReceiptLine, 'product' | 'quantity'>[]): boolean {
  const goods = goodsOf(db, invoiceId);
  for (const { product, quantity } of items) {
    const own = goods.get(product!.id);
    if (own) own.moved += quantity;
  }
  return [...goods.values()].some((own) => outstanding(own) < 0);
}

function storeQuickReceipts(context: YearContext, body: Record<string, unknown>): number[] {
  const [{ items, ...head }] = readFields(quickFields, [body], comingFrom(context, idIn(body['invoice'])));
  const { replaced } = body;
  if (Array.isArray(replaced) && replaced.length) {
    const there = replacedBy(context, head.invoice!).filter((id) => replaced.includes(id));
    replace(context, body, there);
    if (items.length === 0) return [];
  }
  const { id: invoiceId, invoiceType, warehouseReceiptStatus } = head.invoice!;
  const hasReceipts = warehouseReceiptStatus !== WarehouseReceiptStatus.NoReceipt;
  refuse(
    movesTooMuch(context.db, invoiceId, items) &&
      (hasReceipts ? 'Invoice-Has-Warehouse-Receipts' : 'Invoice-Has-Fewer-Goods'),
  );
  refuse(items.length === 0 && 'Warehouse-Receipt-Has-No-Lines');
  const goods = goodsOf(context.db, invoiceId);
  const short: number[] = [];
  const ids = [...new Set(items.map((line) => line.warehouse!.id))].map((id) => {
    const own = items.filter((line) => line.warehouse!.id === id);
    const receipt = {
      ...newReceipt(invoiceKinds[invoiceType].receiptType, { id }, head.dateTime!),
      ...head,
      items: own.map((line) =>
        goOn({ ...line, unit: line.unit || (goods.get(line.product!.id)?.invoicedUnit ?? '') }, goods),
      ),
    };
    try {
      return warehouseReceipt.saveBy(context, {}, () => ({ row: storeChecked(context, receipt) }));
    } catch (failure) {
      // Lines that lack stock are gathered over all warehouses, and refused together by their places in the request.
      const places = shortLinesOf(failure);
      if (!places) throw failure;
      short.push(...places.map((place) => items.indexOf(own[place])));
      return 0;
    }
  });
  refuse(short.length > 0 && madeText(shortLines + short.sort((a, b) => a - b).join('-')));
  return ids;
}

export function removeReceipts(context: YearContext, ids: number[]): void {
  const receipts = [...new Set(ids)].map((id) => warehouseReceipt.get(context, id));
  for (const receipt of receipts) {
    warehouseReceipt.refusePartlyClosed(context, receipt);
    refuse(receipt.receiptType === OpeningBalance && 'Opening-Receipt-Is-Fixed');
  }
  context.db.transaction(() => {
    eraseReceipts(context, receipts);
    receipts.forEach((receipt) => warehouseReceipt.log(context, receipt, 'Delete'));
  });
}
