import { InvoiceStatus, InvoiceType, ProductType, WarehouseReceiptStatus } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import type { YearContext } from '../../http/calls';
import { notFound } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { product } from '../../kinds/product';
import { project } from '../../kinds/project';
import { addTrackingReliance } from '../../kinds/tracking';
import { theBooks } from '../../kinds/warehouse';
import { attachable } from '../../records/attachable';
import {
  choice,
  day,
  figure,
  flag,
  lines,
  link,
  list,
  number,
  text,
  texts,
  type ReadScope,
  type Row,
} from '../../records/fields';
import { oneOf } from '../../records/limits';
import type { Sql } from '../../records/query';
import { RecordKind } from '../../records/record-kind';
import { bookTables } from '../../store/book';
import { addOrigin, document, projectLimit } from '../documents/document';
import { salesman } from '../masterdata/salesman';

const own = { own: true };
const workedOut = () => number(0, own);
const money = (label?: MessageKey) => number(0, { range: [0, 1e15], label });

/** What an invoice and each of its lines come to in the business's currency, as it was booked. */
const inHome = {
  homeAmount: workedOut(),
  homeDiscount: workedOut(),
  homeTax: workedOut(),
  homeCommission: workedOut(),
};

const lineFields = {
  product: link(product),
  description: text(4000),
  /** Counted in `unit`. */
  quantity: number(),
  unit: text(30),
  unitPrice: number(),
  discountFormula: text(50, { label: 'Discount' }),
  discount: number(),
  tax: number(),
  project: link(project),
  serialNumbers: texts(10_000, 200),
  /** Quantity times unit price. */
  amount: workedOut(),
  /** The amount less the discount, with the tax. */
  totalAmount: workedOut(),
  commission: workedOut(),
  /** How many of `unit` made a main unit when the line was written. */
  unitFactor: number(1, own),
  mainQuantity: workedOut(),
  ...inHome,
  /** For a bill or purchase return, all that the line cost but tax. */
  homeValue: workedOut(),
  /** Those of its invoice, the day only once that is approved: a product's latest line is found by them. */
  invoiceType: workedOut(),
  tradedOn: day(own),
};

/** What a sale earned over the cost of its goods, or a sales return took back of that; 0 for who may not see it. */
const profit = figure({
  sql: (id) => `ifnull((
    SELECT iif(invoiceType = ${InvoiceType.Sales}, 1, -1) * (homeAmount - homeDiscount + homeOther - (
      SELECT total(cost) FROM stockMove WHERE sourceId = sale.id AND +warehouseId = ${theBooks}) / ?)
    FROM invoice AS sale WHERE sale.id = ${id} AND ? AND status = ${InvoiceStatus.Approved}
      AND invoiceType IN (${InvoiceType.Sales}, ${InvoiceType.SalesReturn})), 0)`,
  values: ({ business, member }) => [
    10 ** currencyPrecision(business.currency),
    Number(!member || member.owner || member.permissions.has(Permission.Reports_36)),
  ],
  convert: (value, _, { business }) => round(value, currencyPrecision(business.currency)),
});

/** How many of its lines are of goods that a warehouse moves: without any it needs no receipt. */
const trackedLines = figure({
  sql: (id) => `(SELECT count(*) FROM "invoice.items" JOIN product ON product.id = productId
    WHERE ownerId = ${id} AND productType = ${ProductType.Product} AND trackQuantity)`,
  values: () => [],
});

/** SQL: what an instalment agreement has taken over of the invoice `row`, so that it is owed there. */
export const byInstallments = (row: string) => `iif(${row}.covered, max(${row}.totalAmount - ${row}.paidAmount, 0), 0)`;

/** SQL: what of the invoice `row` counts as paid. Whoever marks it so may have no receipts of it. */
export const settled = (row: string) =>
  `iif(${row}.markedPaid, ${row}.totalAmount - ${byInstallments(row)}, ${row}.paidAmount)`;

const fields = {
  year: workedOut(),
  invoiceType: choice(InvoiceType, InvoiceType.Sales, own),
  status: choice(InvoiceStatus, InvoiceStatus.Draft, own),
  number: text(20, { sortedBy: 'numberValue' }),
  /** 0 for a number that isn't all digits. */
  numberValue: workedOut(),
  dateTime: day({ required: true, label: 'Date' }),
  dueDate: day(),
  reference: text(100),
  contact: link(contact),
  /** The contact's name as this invoice prints it. */
  contactTitle: text(200, { label: 'Title' }),
  note: text(20_000),
  project: link(project),
  salesman: link(salesman),
  salesmanPercent: number(0, { range: [0, 100], label: 'Percent' }),
  currency: text(3),
  currencyRate: number(),
  items: lines(lineFields),
  freight: money(),
  /** Who carries the goods of a sale and is owed the freight. */
  freightContact: link(contact),
  others: list({ title: text(200), amount: money(), add: flag(true) }, 100),

  // In the invoice's currency.
  amount: workedOut(),
  discount: workedOut(),
  tax: workedOut(),
  totalAmount: workedOut(),
  commission: workedOut(),
  paidAmount: workedOut(),
  /** Below zero when more was paid. */
  remaining: workedOut(),
  byInstallments: figure({
    sql: (id) => `(SELECT ${byInstallments('own')} FROM invoice AS own WHERE own.id = ${id})`,
    values: () => [],
    convert: (value) => round(value, 4),
  }),
  ...inHome,
  /** Additions less deductions. */
  homeOther: workedOut(),
  homeTotal: workedOut(),
  mainQuantity: workedOut(),
  profit,

  /** An approved invoice has nothing left to be paid: by its receipts, or for one of the next two reasons. */
  paid: flag(false, own),
  markedPaid: flag(false, own),
  covered: flag(false, own),
  sent: flag(false, own),
  returned: flag(false, own),
  /** Not empty once it came through the business's API key. */
  tag: text(20, own),
  /** In milliseconds; the time allowed for editing runs from it. */
  approvedAt: workedOut(),
  document: link(document, { own: true, loose: true }),
  // The warehouses and the tax office keep these.
  warehouseReceiptStatus: choice(WarehouseReceiptStatus, WarehouseReceiptStatus.NoReceipt, own),
  trackedLines,
  inTaxCollect: flag(false, own),
  taxId: text(50, own),
  /** When it was sent there. */
  taxDate: day(own),
};

export type Invoice = Row<typeof fields>;
export type InvoiceLine = Invoice['items'][number];

/** Sales, purchases, both returns and wastage. `save.ts` writes them; each type has its own rights. */
export const invoice = new RecordKind('invoice', {
  rights: { view: null, save: null, delete: null },
  notFound: 'Invoice-Not-Found',
  fields,
  yearly: true,
  logAs: ({ invoiceType }) => InvoiceType[invoiceType],
  limit: (member) =>
    joinFilters(
      ...invoiceTypes
        .filter((type) => member.permissions.has(invoiceKinds[type].rights.limit))
        .map((type): Filter => [['invoiceType', '<>', type], 'or', ['createdBy', '=', member.userId]]),
      projectLimit(member),
    ),
  seenWith: (scope) => contact.openIn(scope, '+t.contactId'),
  indexes: [
    // The list reads the first alone, whatever tab, address or search narrows it.
    [
      'year',
      'invoiceType',
      'numberValue',
      'status',
      'paid',
      'returned',
      'dateTime',
      'contact',
      'project',
      'number',
      'contactTitle',
    ],
    ['year', 'invoiceType', 'status', 'dateTime', 'homeTotal'],
    ['year', 'invoiceType', 'status', 'paid', 'returned', 'dueDate'],
    ['year', 'invoiceType', 'tag'],
  ],
});

/** The condition on `t` for the invoices of some days, whatever years these touch. */
export function datedBetween(reader: ReadScope, start: string, end: string, ...filters: (Filter | null)[]): Sql {
  const years = reader.db.all<{ number: number }>(
    'SELECT number FROM financialYear WHERE startDate <= ? AND endDate >= ?',
    end,
    start,
  );
  return invoice.where(
    { ...reader, year: null },
    joinFilters(
      oneOf(years.map(({ number }) => ['year', '=', number])),
      ['dateTime', 'between', [start, end]],
      ...filters,
    ),
  );
}
bookTables('CREATE INDEX IF NOT EXISTS lineTraded ON "invoice.items" (productId, invoiceType, tradedOn, ownerId)');

attachable(invoice, {
  type: 'Invoice',
  noteKey: 'invoice-',
  by: 'id',
  folder: ({ invoiceType }) => InvoiceType[invoiceType],
  mayView: ({ can }, { invoiceType }) => can(invoiceKinds[invoiceType].rights.view),
});
for (const invoiceType of invoiceTypes) {
  addOrigin(invoiceKinds[invoiceType].documentType, (_, id) => ({ type: 'invoice', id, invoiceType }));
}
addTrackingReliance((db, year, productId) =>
  db.get(
    `SELECT 1 FROM "invoice.items" JOIN invoice ON invoice.id = ownerId
     WHERE productId = ? AND tradedOn IS NOT NULL AND +year = ?`,
    productId,
    year,
  ),
);

/** An invoice of the open year with its lines; one of another type is not found. */
export function findInvoice(scope: ReadScope, type: InvoiceType, id: number): Invoice {
  const row = invoice.get(scope, id);
  if (row.invoiceType !== type) throw notFound(invoice.description.notFound);
  return row;
}

type Settlement = Pick<Invoice, 'paidAmount' | 'markedPaid' | 'covered'>;

/** What is left to be paid. Nobody pays for wastage. */
export function restOf(row: Settlement & Pick<Invoice, 'invoiceType' | 'status' | 'currency' | 'totalAmount'>) {
  if (!invoiceKinds[row.invoiceType].isTraded) return { remaining: 0, paid: false };
  const rest = sum([row.totalAmount, -row.paidAmount], currencyPrecision(row.currency));
  const remaining = row.markedPaid || row.covered ? 0 : rest;
  return { remaining, paid: row.status === InvoiceStatus.Approved && remaining <= 0 };
}

/** Changes what settles an invoice, of whatever year; `remaining` and `paid` follow. */
export function settle({ db }: Pick<ReadScope, 'db'>, id: number, changes: Partial<Settlement>): void {
  const stored = db.get<Parameters<typeof restOf>[0]>(
    'SELECT invoiceType, status, currency, totalAmount, paidAmount, markedPaid, covered FROM invoice WHERE id = ?',
    id,
  )!;
  invoice.update(db, id, { ...changes, ...restOf({ ...stored, ...changes }) });
}

/** What its papers call paid: the same as `settled`. */
export const paidOf = (row: Invoice): number =>
  row.markedPaid ? sum([row.totalAmount, -row.byInstallments], currencyPrecision(row.currency)) : row.paidAmount;

/** The sum of its receipts or payments, in its own currency, after one of them has changed. */
export const setPaid = (scope: Pick<ReadScope, 'db'>, id: number, paidAmount: number) =>
  settle(scope, id, { paidAmount });

/** What other areas do when an invoice was saved or is about to be deleted, in its transaction. They may refuse. */
export const invoiceListeners = {
  saved: [] as ((context: YearContext, row: Invoice, old: Invoice | null) => void)[],
  deleting: [] as ((context: YearContext, row: Invoice) => void)[],
};
