import type { Body } from '../../../../common/calls/described';
import { InvoiceType } from '../../../../common/enums';
import { Permission } from '../../../../common/permission';
import { netFigures } from '../../../../common/reports/invoice-lines';
import { priceOfOne } from '../../../../common/reports/product-card';
import { packRows } from '../../../../common/reports/packed-rows';
import { type YearContext, yearQuery } from '../../../http/calls';
import { notAllowed } from '../../../http/refusal';
import { contact } from '../../../kinds/contact';
import { product } from '../../../kinds/product';
import { defineTable, gridRows, periodOf } from '../../../print/define-table';
import { table } from '../../../print/table';
import { invoice } from '../../invoices/invoice';
import type { CardReader, Period } from '../cards/card';
import { scopeOf } from '../report';
import { approved, inHome, withLines } from './approved';

type Linked = 'invoice' | 'contact' | 'product';
type Figures = Record<'quantity' | 'amount' | 'discount' | 'tax' | 'totalAmount' | 'documentNumber', number> & {
  invoiceType: InvoiceType;
  unit: string;
};

/**
 * The lines of approved invoices by date, in the business's currency. Amounts have no sign, also those of returns.
 * `more` names further fields of the contacts.
 */
export function invoiceLines<K extends keyof typeof contact.fields = never>(
  reader: CardReader,
  types: InvoiceType[],
  period: Period,
  productId: number,
  more: readonly K[] = [],
) {
  const { text, values } = approved(reader, types, period, { lines: true, productId });
  const from = productId
    ? `(SELECT * FROM "invoice.items" WHERE productId = ?) AS line CROSS JOIN invoice t ON t.id = line.ownerId`
    : withLines;
  const lines = reader.db.all<Figures & Record<Linked, number>>(
    `SELECT t.id AS invoice, t.invoiceType, t.contactId AS contact, line.productId AS product, line.quantity, line.unit,
       line.homeAmount AS amount, line.homeDiscount AS discount, line.homeTax AS tax,
       line.homeAmount - line.homeDiscount + line.homeTax AS totalAmount,
       (SELECT number FROM document WHERE id = t.documentId) AS documentNumber
     FROM ${from} WHERE ${text} ORDER BY t.dateTime, t.id, line.position`,
    ...(productId ? [productId] : []),
    ...values,
  );
  const ids = (name: Linked) => new Set(lines.map((line) => line[name]));
  const records = {
    invoice: invoice.briefs(reader, ids('invoice'), ['number', 'reference', 'dateTime', 'contactTitle']),
    contact: contact.briefs(reader, ids('contact'), ['code', 'displayName', ...more]),
    product: product.briefs(reader, ids('product'), ['code', 'productCode', 'name']),
  };
  // The lines are changed in place: to copy tens of thousands of them would take longer than the query.
  for (const line of inHome(reader, lines, 'totalAmount') as Record<Linked, unknown>[]) {
    for (const name of ['invoice', 'contact', 'product'] as const) {
      line[name] = records[name].get(line[name] as number) ?? null;
    }
  }
  type Found<M extends Map<number, unknown>> = M extends Map<number, infer R> ? R : never;
  return lines as unknown as (Figures & {
    invoice: Found<typeof records.invoice>;
    contact: Found<typeof records.contact>;
    product: Found<typeof records.product> | null;
  })[];
}

export const packLines = (lines: Record<Linked, unknown>[]) => packRows(lines, 'invoice', 'contact', 'product');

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
  if (!context.can(right)) throw notAllowed();
  return invoiceLines(context, types, scopeOf(context, body), body.productId);
}

yearQuery('report/getInvoiceItems', null, (context, body) =>
  packLines(linesOfSide(context, body.sales ? sides.sales : sides.purchase, body)),
);

for (const name of ['sales', 'purchase'] as const) {
  const side = sides[name];
  defineTable([`print/${name}ByInvoice`, `export/${name}ByInvoice`], side.right, (context, body) => {
    const rows = linesOfSide(context, side, body).map((line) => ({
      ...line,
      ...netFigures(line),
      unitPrice: priceOfOne(line.amount, line.quantity, context.business.currency),
    }));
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
        Quantity: { number: (row) => row.netQuantity, below: (row) => row.unit },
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
