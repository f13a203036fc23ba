/*
 * Answers the calls about warehouse receipts: reading, proposing, saving, deleting and comparing
 * them with their invoice. Answers that carry receipts pass through `shown`, which blanks the
 * amounts the member may not see, except for the history, which is returned as it comes. Single
 * receipts go through `withStock` first, which adds to each line what is still required and what
 * is available. Saving and deleting are left to the functions of the receipt store; after a save
 * the receipt is read anew by its id.
 */
import { idList, loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { InvoiceStatus } from '../../../common/enums';
import { round } from '../../../common/money';
import { maySeeCosts } from '../../../common/rights';
import type { YearContext } from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { product } from '../../kinds/product';
import { warehouse } from '../../kinds/warehouse';
import { todayIn } from '../../ledger/periods';
import { anyRecord } from '../../records/define-record';
import { findInvoice, invoice } from '../invoices/invoice';
import { seesAmounts, withoutAmounts } from '../invoices/without-amounts';
import { idOf, warehouseAction, warehouseQuery, warehouseRead } from './calls';
import { goodsOf, openQuantity, outstanding } from './invoice-goods';
import { quantitiesIn } from '../../stock/quantities';
import { type WarehouseReceipt, warehouseReceipt } from './receipt';
import { removeReceipts, replacedBy, saveQuickReceipts, saveReceipt } from './receipt-save';
import { receiptFor } from './receipt-store';

const { view, save, delete: remove } = warehouseReceipt.description.rights;

/** The receipts without the amounts that the member may not see. */
export function shown<R extends WarehouseReceipt>(context: YearContext, receipts: R[]): R[] {
  // Asks for all invoices of the list in one call; a receipt without an invoice adds nothing to
  // it.
  const seen = invoice.seen(
    context,
    receipts.flatMap((receipt) => receipt.invoice?.id ?? []),
  );
  return receipts.map((receipt) => {
    const { invoice: own, items } = receipt;
    // With an invoice, the member must see that very invoice and also the amounts of its type.
    // Without one, the right to see costs decides.
    const isPriced = own ? seen.has(own.id) && seesAmounts(context, own.invoiceType) : maySeeCosts(context.member);
    if (isPriced) return receipt;
    // Works on copies, so the receipt passed in keeps its prices for the caller.
    const unpriced = items.map((line) => ({ ...line, unitPrice: 0, amount: 0 }));
    return { ...receipt, invoice: own && withoutAmounts(own), items: unpriced };
  });
}

/**
 * What lies of a receipt's goods in its warehouse, as if the receipts `apart` weren't there; null for a member who
 * only sees what arrives from there.
 */
export function stockFor(context: YearContext, { warehouse: place, items }: WarehouseReceipt, apart: number[] = []) {
  const productIds = items.map((line) => line.product!.id);
  const isOwn = warehouse.seen(context, [place!.id]).has(place!.id);
  return isOwn ? quantitiesIn(context, place!.id, productIds, apart) : null;
}

/** Each line with what the invoice asks for and what the warehouse holds, were it not for the receipts `apart`. */
function withStock(context: YearContext, receipt: WarehouseReceipt, apart = [receipt.id]) {
  // By default the receipt itself is set apart, so its own movement neither lowers the stock it is
  // measured against nor counts as delivered already.
  const stock = stockFor(context, receipt, apart);
  const goods = receipt.invoice && goodsOf(context.db, receipt.invoice.id, apart);
  const items = receipt.items.map((line) => {
    const invoiced = goods?.get(line.product!.id);
    // An invoice that has moved too much has a negative rest, and the line then requires 0: -2
    // becomes 0, while 6 stays 6. A product that isn't on the invoice requires 0 too.
    const required = invoiced ? Math.max(outstanding(invoiced), 0) : 0;
    // Who isn't told the stock is told of no lack either.
    const available = stock ? (stock.get(line.product!.id) ?? 0) : line.quantity;
    return { ...line, required, available };
  });
  // Comes last, as `shown` copies the lines with `required` and `available` already on them.
  return shown(context, [{ ...receipt, items }])[0];
}

export const wholeReceipt = (context: YearContext, id: number) => withStock(context, warehouseReceipt.get(context, id));

warehouseRead('warehouseReceipt/get/:id', view, (context) => wholeReceipt(context, idOf(context)));
warehouseRead('warehouseReceipt/history/:id', view, (context) => warehouseReceipt.history(context, idOf(context)));
warehouseQuery('warehouseReceipt/list', view, loadOptions, (context, body) => {
  const page = warehouseReceipt.page(context, body);
  return { ...page, data: shown(context, page.data) };
});
warehouseQuery('warehouseReceipt/findByNumber', view, Type.Object({ number: Type.Number() }), (context, { number }) => {
  // The match serves for its id alone; `wholeReceipt` then loads the receipt with stock and hidden
  // amounts.
  const [found] = warehouseReceipt.all(context, ['number', '=', number]);
  if (!found) throw notFound(warehouseReceipt.description.notFound);
  return wholeReceipt(context, found.id);
});

/**
 * Stores nothing, and deletes nothing: the answer bears `deleteOldReceipts` back to its first save, and `openQuantity`,
 * by which that save knows whether the invoice was delivered or corrected meanwhile.
 */
warehouseQuery(
  'warehouseReceipt/create',
  save,
  (context, { warehouseId, invoiceId, invoiceType, deleteOldReceipts = false }) => {
    const found = findInvoice(context, invoiceType, invoiceId);
    refuse(found.status !== InvoiceStatus.Approved && 'Invoice-Is-Not-Approved');
    // When old receipts are to be replaced, their goods count as not yet moved in every step
    // below, although they are still stored.
    const apart = deleteOldReceipts ? replacedBy(context, found) : [];
    const place = warehouse.get(context, warehouseId);
    const receipt = receiptFor(context, { ...found, items: [] }, place, todayIn(context.year), apart);
    // Worked out before the refusal to tell two cases of an empty proposal apart: some product
    // moved beyond the invoice, or nothing left to move.
    const isTooMuch = [...goodsOf(context.db, invoiceId, apart).values()].some((goods) => outstanding(goods) < 0);
    refuse(receipt.items.length === 0 && (isTooMuch ? 'Invoice-Moved-Too-Much' : 'Invoice-Has-No-Goods-To-Move'));
    // The proposed lines take their products from the invoice's lines, so each proposed product
    // must occur there.
    const products = new Map(found.items.map((line) => [line.product!.id, line.product]));
    const items = receipt.items.map((line) => ({ ...line, product: products.get(line.product!.id)! }));
    // Taken without `apart`, as this is the state in the books now, against which the first save
    // compares.
    const open = openQuantity(context.db, invoiceId);
    return { ...withStock(context, { ...receipt, items }, apart), deleteOldReceipts, openQuantity: open };
  },
);

warehouseAction('warehouseReceipt/save', save, anyRecord, (context, body) =>
  wholeReceipt(context, saveReceipt(context, body)),
);
warehouseAction('warehouseReceipt/quick', save, (context, body) =>
  saveQuickReceipts(context, body).map((id) => wholeReceipt(context, id)),
);
warehouseAction('warehouseReceipt/delete', remove, idList, removeReceipts);

warehouseQuery('warehouseReceipt/getIncompleteItems', view, (context, { invoiceId }) => {
  // Keeps differences in both directions, goods still missing and goods moved in excess. The
  // invoice is read through the context first, because `goodsOf` gets only the database and knows
  // nothing of the member.
  const differing = [...goodsOf(context.db, invoice.get(context, invoiceId).id)].filter(([, one]) => outstanding(one));
  const products = product.rows(
    context,
    differing.map(([id]) => id),
  );
  // Rounding touches just the answer; which lines differ was decided on the unrounded figures.
  return differing.map(([id, goods]) => ({
    product: products.get(id),
    invoiceQuantity: round(goods.invoiced, 4),
    receiptQuantity: round(goods.moved, 4),
    difference: round(outstanding(goods), 4),
  }));
});
