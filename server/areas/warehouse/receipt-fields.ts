/*
 * Supplies the values that a designed print template can place for one warehouse receipt: its own
 * fields, those of both warehouses, those of the linked invoice, and one group per line. The
 * receipt comes from `wholeReceipt`, so amounts are already hidden as the member's rights demand.
 * The invoice's fields pass a second sieve, by field code, before they are merged in.
 */
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { inSubUnit } from '../../../common/quantities';
import { warehouseReceiptNames } from '../../../common/warehouse-receipt-types';
import type { YearContext } from '../../http/calls';
import { warehouse } from '../../kinds/warehouse';
import { formValues } from '../../print/described';
import { defineTemplateSource, type Fields, type GroupFields } from '../../print/designed/fields';
import { translatorOf } from '../../print/printing';
import { namedFigure } from '../../print/table-layout';
import { referenceValue } from '../../print/values';
import { type Invoice, invoice } from '../invoices/invoice';
import { invoiceFields } from '../invoices/invoice-fields';
import { opensInvoices, seesAmounts } from '../invoices/without-amounts';
import { productFields } from '../products/product-fields';
import { inOwnUnit, ownUnit, warehouseReceipt } from './receipt';
import { stockFor, wholeReceipt } from './receipt-calls';

/** The fields that every keeper sees of the invoice whose goods a receipt moves. All others may tell what it comes to. */
const open = /^I_(Number|Reference|DateTime|InvoiceDate|ContactTitle|Currency|Id)$|^C_(?!PreviousBalance)/;

/** The fields that stand on an invoice's own page, and not on that of its receipts. */
const inside = /^I_(DueDate|Project|Salesman|SalesmanNote|Note|User|InvoiceTime|InvoiceTaxId|InvoiceTaxDate)$/;

/** What the member may not see stays blank. */
function fieldsOfInvoice(context: YearContext, linked: Invoice): Fields {
  const { id, invoiceType } = linked;
  // Three levels build on each other: seeing the invoice at all, opening its page, and seeing its
  // amounts. The latter two both need the first, yet neither implies the other.
  const isSeen = invoice.seen(context, [id]).has(id);
  const isOpen = isSeen && opensInvoices(context, invoiceType);
  const isPriced = isSeen && seesAmounts(context, invoiceType);
  // The full invoice is loaded only for a member who may see its amounts; otherwise the copy that
  // came with the receipt has to do.
  const fields = invoiceFields(context, isPriced ? invoice.get(context, id) : linked);
  // The codes of an invoice's own page are tested first, so seeing amounts isn't enough for them:
  // `I_Note` needs the right to open invoices. `I_Number` is shown in any case, and
  // `C_PreviousBalance` only with the amounts.
  const isShown = (code: string) => (inside.test(code) ? isOpen : isPriced || open.test(code));
  return Object.fromEntries(Object.entries(fields).filter(([code]) => isShown(code)));
}

defineTemplateSource(PrintFormType.WarehouseReceipt, warehouseReceipt.name, (context, id, need) => {
  need(Permission.WarehouseReceipt_Print);
  const row = wholeReceipt(context, id);
  // Read without setting the receipt apart, unlike the `available` on its lines, which leaves the
  // receipt's own movement out.
  const stock = stockFor(context, row);
  const t = translatorOf(context);
  // `WR_Sum` adds the figures as the lines show them, each in its own unit: 2 boxes and 5 pieces
  // give 7.
  const fields: GroupFields<'warehouseReceipt'> & GroupFields<'warehouse'> & GroupFields<'destinationWarehouse'> = {
    WR_Number: { code: row.number },
    WR_DateTime: { date: row.dateTime },
    WR_ReceiptType: { message: warehouseReceiptNames[row.receiptType] },
    WR_Freight: row.freight,
    WR_Delivery: row.delivery,
    WR_Notes: row.notes,
    WR_Project: row.project?.title,
    WR_Sum: { number: row.items.reduce((sum, line) => sum + inOwnUnit(line, line.quantity), 0) },
    ...formValues('W', warehouse, row.warehouse),
    ...formValues('DW', warehouse, row.destinationWarehouse),
  };
  const lines = row.items.map((line) => {
    const product = line.product!;
    const unit = ownUnit(line);
    // No field tells the line's unit, so each quantity names it where it isn't the product's main one.
    const counted = (quantity: number) =>
      namedFigure(t, { number: inOwnUnit(line, quantity) }, '', unit === product.mainUnit ? null : unit);
    // `line.quantity` is kept in the main unit, so `WRI_QuantityMain` takes it as it is and the
    // others convert it. What is required has a meaning only against an invoice and stays empty
    // without one.
    const own: GroupFields<'warehouseReceiptItem'> = {
      WRI_Product: product.name,
      WRI_Quantity: counted(line.quantity),
      WRI_QuantityMain: { number: line.quantity },
      WRI_QuantitySub: { number: inSubUnit(product, line.quantity, line) },
      WRI_Reference: referenceValue(line.reference),
      WRI_Notes: line.notes,
      WRI_Required: row.invoice && counted(line.required),
      WRI_Available: counted(stock?.get(product.id) ?? 0),
    };
    return { ...own, ...productFields(context, product) };
  });
  // Without an invoice the spread adds nothing, and the template finds no invoice fields.
  return {
    fields: { ...fields, ...(row.invoice && fieldsOfInvoice(context, row.invoice)) },
    lines: { 'Receipt-Detail': lines },
  };
});
