/*
 * Builds the tables in which invoices are listed, printed and exported, and registers their calls.
 * For each invoice type, one list function serves both the print and the two exports, so paper and
 * spreadsheet share their columns and the filter on the type. A single invoice has a sheet of its
 * own, with the head and totals as facts above its lines. The count of products at the end stands
 * apart from the loop, since it spans the types.
 */
import { InvoiceStatus, InvoiceType, WarehouseReceiptStatus } from '../../../common/enums';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { madeText } from '../../../common/localization/message';
import { type YearContext, yearQuery, yearRead } from '../../http/calls';
import { definePrint, defineTable, filteredBy, gridRows, listRows, orderIn } from '../../print/define-table';
import { given } from '../../print/pieces';
import { type Columns, type Fact, type Table, table } from '../../print/table';
import { tableSheet } from '../../print/table-files';
import { referenceValue } from '../../print/values';
import { allBarcodes } from '../products/product-fields';
import { findInvoice, type Invoice, invoice } from './invoice';
import { PrintedInvoice } from './printed-invoice';
import { productsCount } from './statistics';

const deliveries: Record<WarehouseReceiptStatus, MessageKey> = {
  [WarehouseReceiptStatus.NoReceipt]: 'No-Receipt',
  [WarehouseReceiptStatus.Incomplete]: 'Incomplete',
  [WarehouseReceiptStatus.Complete]: 'Complete',
};

/**
 * The columns follow the kind of the invoice. Money that was received, the rest and the due date
 * need a traded kind, the salesman needs one with a customer, and the warehouse status needs the
 * inventory system in that year.
 */
function listColumns({ year }: YearContext, type: InvoiceType): Columns<Invoice> {
  const { isTraded, contactTitle, withCustomer, isPayment } = invoiceKinds[type];
  const settled = isPayment ? 'Paid' : 'Received';
  // The currency is read from the row and not from the table, because one list can hold invoices
  // in several currencies.
  const money = (amount: (row: Invoice) => number) => ({ amount, currency: (row: Invoice) => row.currency, sum: true });
  // The order of the checks decides. A draft is a draft whatever else is set, and a returned
  // invoice says so even when it is paid. For a paid one, pending installments come before the
  // plain word: paid and awaitsInstallments together give By-Installments, paid alone gives Paid
  // or Received.
  const stateOf = ({ status, returned, paid, awaitsInstallments }: Invoice) => {
    if (status === InvoiceStatus.Draft) return 'Draft';
    return returned ? 'Returned' : !paid ? 'Approved' : awaitsInstallments ? 'By-Installments' : settled;
  };
  // The computed key names the column Paid or Received, the same word that the status uses.
  return {
    Number: { code: (row) => row.number },
    Date: { date: (row) => row.dateTime },
    Reference: { text: (row) => referenceValue(row.reference) },
    Contact: !!contactTitle && { title: contactTitle, text: (row) => row.contact?.displayName },
    Title: isTraded && { text: (row) => row.contactTitle },
    Note: !isTraded && { text: (row) => row.note },
    Amount: money((row) => row.totalAmount),
    [settled]: isTraded && money((row) => row.paidAmount),
    Rest: isTraded && money((row) => row.toPay),
    Currency: { code: (row) => row.currency },
    'Due-Date': isTraded && { date: (row) => row.dueDate },
    Status: { message: stateOf },
    Project: { text: (row) => row.project?.title },
    'Warehouse-Receipt-Status': year.useInventorySystem && {
      // A status that counts as false is put into words only if the invoice has tracked lines.
      // Otherwise the cell stays empty, as there is nothing that a warehouse would have to receive
      // or hand out.
      message: (row) => (row.warehouseReceiptStatus || row.trackedLines ? deliveries[row.warehouseReceiptStatus] : ''),
    },
    Salesman: withCustomer && { text: (row) => row.salesman?.name },
    'Document-Title': { code: (row) => row.document?.number },
  };
}

/** One invoice as a spreadsheet: its head and totals, then its lines. */
function invoiceSheet(context: YearContext, row: Invoice): Table {
  // The facts pass through given, which leaves out those whose condition failed, so an invoice
  // without a project has no empty entry for it. PrintedInvoice is made without print options here
  // and supplies the parts between the sum and the total, which keeps the sheet in step with the
  // printed form.
  const { currency } = row;
  const { title, isTraded } = invoiceKinds[row.invoiceType];
  return table({
    title,
    currency,
    facts: given<Fact>([
      [title, { code: row.number }],
      ['Date', { date: row.dateTime }],
      isTraded && ['Due-Date', { date: row.dueDate }],
      isTraded && ['Contact', row.contactTitle],
      row.reference && ['Reference', row.reference],
      row.project && ['Project', row.project.title],
      row.salesman && ['Salesman', row.salesman.name],
      row.note && ['Note', row.note],
      ['Currency', { code: currency }],
      ...new PrintedInvoice(context, row).parts('Sum'),
      ['Total-Amount', { amount: row.totalAmount, currency }],
    ]),
    rows: row.items,
    columns: {
      Code: { code: (line) => line.product?.code },
      Product: { text: (line) => line.product?.name },
      Description: { text: (line) => line.description },
      Unit: { text: (line) => line.unit },
      Quantity: { number: (line) => line.quantity, sum: true },
      'Unit-Price': { amount: (line) => line.unitPrice },
      Discount: isTraded && { amount: (line) => line.discount, sum: true },
      Tax: isTraded && { amount: (line) => line.tax, sum: true },
      'Total-Amount': { amount: (line) => line.totalAmount, sum: true },
    },
  });
}

for (const type of invoiceTypes) {
  const { area, listTitle, rights } = invoiceKinds[type];
  // The condition on invoiceType is added to whatever the caller filters by, so a list holds
  // invoices of its own type alone. A missing title becomes an empty text.
  const list = (context: YearContext, body: Parameters<typeof listRows>[2] & { title?: string | null }) =>
    table({
      title: listTitle,
      about: [{ message: madeText(body.title ?? '') }],
      rows: listRows(invoice, context, body, ['invoiceType', '=', type]),
      columns: listColumns(context, type),
    });

  definePrint(`print/${area}List`, rights.print, list);
  // The ids are used twice: they choose the rows, and filteredBy gets them along with the finished
  // table. Null stands for no choice of ids, and the order is read from the query of the address.
  const sheet = (context: YearContext, ids: number[] | null) =>
    tableSheet(
      context,
      filteredBy(list(context, { idList: ids, loadOptions: orderIn(context.query) }), { idList: ids }),
    );
  // Both exports share one name and one right. The read passes null for the ids, whereas the query
  // hands its ids to sheet directly.
  yearRead(`export/${area}`, rights.view, (context) => sheet(context, null));
  yearQuery(`export/${area}`, rights.view, sheet);
  // The id comes out of the path as text and is made a number before the invoice is looked up
  // under this type.
  yearRead(`export/${area}Invoice/:id`, rights.view, (context) =>
    tableSheet(context, invoiceSheet(context, findInvoice(context, type, Number(context.params['id'])))),
  );
}

// No right is asked here: the count itself asks for the right to each type among the invoices.
defineTable(['print/invoiceProductQuantity', 'export/invoiceProductQuantity'], null, (context, body) =>
  table({
    title: 'Product-Quantity',
    rows: gridRows(productsCount(context, body.idList), body.gridOptions),
    columns: {
      Code: { code: ({ product }) => product.code },
      Category: { text: ({ product }) => product.category?.path },
      Name: { text: ({ product }) => product.name },
      'Product-Code': { code: ({ product }) => product.productCode },
      Barcode: { code: ({ product }) => allBarcodes(product) },
      Quantity: { number: ({ quantity }) => quantity },
      Unit: { text: ({ product }) => product.mainUnit },
    },
  }),
);
