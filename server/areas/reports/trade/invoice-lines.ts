/*
 * Reads the lines of approved invoices with their invoice, contact and product, and offers them as
 * one report for sales and one for purchases. `packedLines` leaves the rows packed as JSON, so the
 * call can answer them without building an object for each; print and export unpack the same rows
 * with `readLines` and add the net figures. `linesOfSide` stands between them and checks the
 * right, which depends on the side that is asked for.
 */
import type { Body } from '../../../../common/calls/described';
import { InvoiceType } from '../../../../common/enums';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { Permission } from '../../../../common/permission';
import { netFigures } from '../../../../common/reports/invoice-lines';
import { type PackedRows, unpackRows } from '../../../../common/reports/packed-rows';
import { type YearContext, yearQuery } from '../../../http/calls';
import { PackedAnswer } from '../../../http/file-answer';
import { notAllowed } from '../../../http/refusal';
import { contact } from '../../../kinds/contact';
import { product } from '../../../kinds/product';
import { defineTable, gridRows, periodOf } from '../../../print/define-table';
import { table } from '../../../print/table';
import { type LinkedRecords, packedQuery } from '../../../records/packed-query';
import { invoice } from '../../invoices/invoice';
import type { CardReader, Period } from '../cards/card';
import { scopeOf } from '../report';
import { approved, withLines } from './approved';

/** A line of an approved invoice, in the business's currency and without a sign. */
type Line<Contact> = Record<
  'quantity' | 'unitPrice' | 'amount' | 'discount' | 'tax' | 'totalAmount' | 'documentNumber',
  number
> & {
  invoiceType: InvoiceType;
  unit: string;
  invoice: Record<'number' | 'reference' | 'dateTime' | 'contactTitle', string> & { id: number };
  contact: Contact;
  product: (Record<'code' | 'productCode' | 'name', string> & { id: number }) | null;
};
/**
 * What the default `contacts` reader of `packedLines` brings; a caller with a reader of its own
 * names another type to `readLines`.
 */
type Contact = Record<'code' | 'displayName', string> & { id: number };

/**
 * The lines of approved invoices by date, in the business's currency, as the JSON of packed rows. Amounts have no sign,
 * also those of returns. `contacts` reads what the report shows of the contacts.
 */
export function packedLines(
  reader: CardReader,
  types: InvoiceType[],
  period: Period,
  productId = 0,
  contacts: LinkedRecords = (ids) => contact.packedBriefs(reader, ids, ['code', 'displayName']),
): Buffer {
  // A productId of 0 adds no condition, so the lines of all products are read.
  const { text, values } = approved(reader, types, period, { lines: true, productId });
  // CROSS JOIN fixes the order in which SQLite reads the tables. With a product its lines come
  // first and lead to their invoices; without one the invoices come first. The product's id is
  // then bound twice, here and in the condition of `approved`, and this one goes first because
  // FROM stands before WHERE.
  const from = productId
    ? `(SELECT * FROM "invoice.items" WHERE productId = ?) AS line CROSS JOIN invoice t ON t.id = line.ownerId`
    : withLines;
  // An amount of 1000 with a discount of 100 and a tax of 90 makes 990. The sum is rounded again
  // in the query, as adding fractions can leave dust.
  const total = 'line.homeAmount - line.homeDiscount + line.homeTax';
  const precision = currencyPrecision(reader.business.currency);
  // The first object gives the SQL for each column and the last one the readers for columns that
  // hold ids. Their keys have to match: `invoice`, `contact` and `product` are ids until those
  // readers supply the records. Lines of one invoice stay together, in the order of their
  // position.
  return packedQuery(
    reader.db,
    {
      invoice: 't.id',
      invoiceType: 't.invoiceType',
      contact: 't.contactId',
      product: 'line.productId',
      quantity: 'line.quantity',
      unit: 'line.unit',
      unitPrice: `round(line.unitPrice * t.currencyRate, ${precision})`,
      amount: 'line.homeAmount',
      discount: 'line.homeDiscount',
      tax: 'line.homeTax',
      totalAmount: `round(${total}, ${precision})`,
      documentNumber: '(SELECT number FROM document WHERE id = t.documentId)',
    },
    {
      text: `FROM ${from} WHERE ${text} ORDER BY t.dateTime, t.id, line.position`,
      values: [...(productId ? [productId] : []), ...values],
    },
    {
      invoice: (ids) => invoice.packedBriefs(reader, ids, ['number', 'reference', 'dateTime', 'contactTitle']),
      contact: contacts,
      product: (ids) => product.packedBriefs(reader, ids, ['code', 'productCode', 'name']),
    },
  );
}

/**
 * Takes the buffer of `packedLines` back to objects. The type of the contact is the caller's word
 * and is not checked.
 */
export const readLines = <C = Contact>(packed: Buffer) => unpackRows<Line<C>>(JSON.parse(String(packed)) as PackedRows);

/**
 * The casts keep the titles from widening to plain strings. Both sides have the same shape, since
 * `linesOfSide` takes its parameter's type from `sales`.
 */
const sides = {
  sales: {
    title: 'Sales-By-Invoice' as MessageKey,
    right: Permission.Reports_33,
    types: [InvoiceType.Sales, InvoiceType.SalesReturn],
  },
  purchase: {
    title: 'Purchase-By-Invoice' as MessageKey,
    right: Permission.Reports_34,
    types: [InvoiceType.Bill, InvoiceType.PurchaseReturn],
  },
};

function linesOfSide(context: YearContext, { right, types }: typeof sides.sales, body: Body<'export/salesByInvoice'>) {
  // Checked here because `report/getInvoiceItems` is registered without a right: which one it
  // needs is known only from the body. A member with the right to sales alone is refused the
  // purchases.
  if (!context.can(right)) throw notAllowed();
  return packedLines(context, types, scopeOf(context, body), body.productId);
}

yearQuery(
  'report/getInvoiceItems',
  null,
  (context, body) =>
    new PackedAnswer(linesOfSide(context, body.sales ? sides.sales : sides.purchase, body), unpackRows),
);

// The names of the calls are built from the keys of `sides`, so renaming a key would rename its
// print and export too.
for (const name of ['sales', 'purchase'] as const) {
  const side = sides[name];
  defineTable([`print/${name}ByInvoice`, `export/${name}ByInvoice`], side.right, (context, body) => {
    // The lines carry no sign, so the table takes its quantities and amounts from `netFigures`,
    // which also tells whether a line is a return and names the contact.
    const rows = readLines(linesOfSide(context, side, body)).map((line) => ({ ...line, ...netFigures(line) }));
    return table({
      title: side.title,
      about: [body.productId ? product.get(context, body.productId).name : '', ...periodOf(context, body)],
      rows: gridRows(rows, body.gridOptions),
      columns: {
        Number: { code: (row) => row.invoice.number },
        Date: { date: (row) => row.invoice.dateTime },
        Return: { flag: (row) => row.isReturn },
        Contact: { text: (row) => row.contactName },
        Code: { code: (row) => row.product?.code },
        Product: { text: (row) => row.product?.name },
        Quantity: { number: (row) => row.netQuantity, unit: (row) => row.unit },
        Unit: { text: (row) => row.unit },
        'Unit-Price': { amount: (row) => row.unitPrice },
        Discount: { amount: (row) => row.netDiscount, sum: true },
        Amount: { amount: (row) => row.netAmount, sum: true },
        Tax: { amount: (row) => row.netTax, sum: true },
        'Total-Amount': { amount: (row) => row.netTotalAmount, sum: true },
      },
    });
  });
}
