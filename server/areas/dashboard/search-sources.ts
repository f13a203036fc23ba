/*
 * Describes to the search each group of records it can find: which rows belong to it, who may see
 * them, which fields are sought and what a hit carries. The search index derives its triggers and
 * row ids from the finished list at load, with a source's position as part of each id. Each
 * request then walks the same list: `allowed` is asked first, matching ids are found, and `record`
 * is called on the rows read for them.
 */
import type { FoundRecord } from '../../../common/dashboard';
import { ProductType, ReceiptKind } from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { Permission } from '../../../common/permission';
import type { YearContext } from '../../http/calls';
import { bank } from '../../kinds/bank';
import { cash } from '../../kinds/cash';
import { contact } from '../../kinds/contact';
import { pettyCash } from '../../kinds/petty-cash';
import { product } from '../../kinds/product';
import { project } from '../../kinds/project';
import { warehouse } from '../../kinds/warehouse';
import type { Fields, Row } from '../../records/fields';
import type { RecordKind } from '../../records/record-kind';
import { document } from '../documents/document';
import { agreement } from '../installments/agreement';
import { invoice } from '../invoices/invoice';
import { salesman } from '../masterdata/salesman';
import { salary, salaryRight } from '../payroll/salary';
import { check } from '../treasury/check';
import { moneyTransfer } from '../treasury/money-transfer';
import { allowedReceipts, receipt } from '../treasury/receipt';
import { warehouseReceipt } from '../warehouse/receipt';
import { stockTaking } from '../warehouse/stock-taking';

/**
 * Distributes over a union. A plain Omit would keep only the keys that all members share, so
 * `invoiceType` or `paid` could not be given.
 */
type WithoutId<T> = T extends unknown ? Omit<T, 'id'> : never;

/** The records of one kind, or some of them, as the search sees them. */
export interface Source<F extends Fields = any> {
  /**
   * Sources that share a kind must stand next to each other and set `only` on the same column:
   * `entriesOf` takes the column from the first of them, and the text filter reads one range from
   * the first place to the last.
   */
  kind: RecordKind<F>;
  /** Only those with this value in a column. */
  only?: [column: keyof F & string, value: number];
  /** Whether records that tell of their year are found in the others too, where their list has them. */
  inEveryYear?: true;
  /**
   * Also affects matching: words of the translated title are dropped from the sought words, as
   * they needn't stand in the record.
   */
  objectTitle: Message;
  /** Beside the kind's own limits: whether a member may see them all, or none, or which. */
  allowed: (context: YearContext) => Filter | boolean;
  /** The fields that make a hit's title, and those that stand below it. Words are sought in both. */
  title: string[];
  /**
   * A dotted path such as `payer.displayName` reads a field of the linked record, and a trigger on
   * that record renews the entries when it changes. The index pools the fields of all sources of a
   * kind, and keeps those named in `figures` out of the words.
   */
  texts: string[];
  /** Fields that a word of digits must equal: 12 is not found in invoice 1120. */
  figures?: string[];
  /**
   * Only shown with the hit, never sought.
   */
  date?: string;
  /** Further fields that `record` reads. */
  needed?: string[];
  /**
   * The row holds just the fields of `title`, `texts`, `date` and `needed`; whatever else is read
   * here must be added to `needed`. The id is set by the caller.
   */
  record: (row: Row<F>) => WithoutId<FoundRecord>;
}

/**
 * Checks `only` and `record` against the kind's fields, then widens the type so that different
 * kinds fit one list. Paths in `title` and `texts` are plain strings, which the compiler doesn't
 * compare with the fields.
 */
const source = <F extends Fields>(kind: RecordKind<F>, rest: Omit<Source<F>, 'kind'>) => ({ kind, ...rest }) as Source;

const by =
  (right: Permission | Permission[]) =>
  ({ can }: YearContext) =>
    can(...[right].flat());

/** With the warehouses switched off, neither they nor their papers can be opened. */
const inWarehouses =
  (right: Permission) =>
  ({ can, year }: YearContext) =>
    year.useInventorySystem && can(right);

const named = (
  kind: RecordKind,
  type: 'bank' | 'cash' | 'pettyCash' | 'salesman' | 'warehouse',
  objectTitle: Message,
  allowed: Source['allowed'],
  ...texts: string[]
) => source(kind, { objectTitle, allowed, title: ['code', 'name'], texts, record: () => ({ type }) });

/**
 * Places count from here: contacts have 0, products 1, services 2 and projects 8, so the first
 * invoice type gets 9. A source put in between moves all later ones, and index rows written under
 * the old places would count as another source's.
 */
const masterData: Source[] = [
  source(contact, {
    objectTitle: 'Contact',
    // Adds no filter of its own; the limits of the kind still apply.
    allowed: () => true,
    title: ['code', 'displayName'],
    texts: ['company', 'firstName', 'lastName', 'mobile', 'phone', 'email', 'nationalCode', 'city', 'address', 'note'],
    record: () => ({ type: 'contact' }),
  }),
  ...(['Product', 'Service'] as const).map((objectTitle) =>
    source(product, {
      only: ['productType', ProductType[objectTitle]],
      objectTitle,
      allowed: () => true,
      title: ['code', 'name'],
      texts: ['productCode', 'barcode', 'description'],
      record: () => ({ type: objectTitle === 'Product' ? 'product' : 'service' }),
    }),
  ),
  named(bank, 'bank', 'Bank', by(Permission.Bank_View), 'branch', 'accountNumber', 'cardNumber', 'iban', 'notes'),
  named(cash, 'cash', 'Cash', by(Permission.Cash_View), 'notes'),
  named(pettyCash, 'pettyCash', 'PettyCash', by(Permission.PettyCash_View), 'notes'),
  named(salesman, 'salesman', 'Salesman', by(Permission.Salesman_View), 'note'),
  named(warehouse, 'warehouse', 'Warehouse', inWarehouses(Permission.Warehouse_View)),
  source(project, {
    objectTitle: 'Project',
    allowed: by(Permission.Project_View),
    title: ['title'],
    texts: [],
    record: () => ({ type: 'project' }),
  }),
];

const described = { title: ['number', 'description'], date: 'dateTime' };
const ofTheYear: Source[] = [
  ...invoiceTypes.map((invoiceType) =>
    source(invoice, {
      only: ['invoiceType', invoiceType],
      objectTitle: invoiceKinds[invoiceType].title,
      allowed: by(invoiceKinds[invoiceType].rights.view),
      title: ['number', 'contactTitle'],
      texts: ['reference', 'note'],
      figures: ['number', 'totalAmount'],
      date: 'dateTime',
      record: () => ({ type: 'invoice', invoiceType }),
    }),
  ),
  ...[ReceiptKind.Receipt, ReceiptKind.Payment].map((receiptType) =>
    source(receipt, {
      ...described,
      only: ['isPayment', Number(receiptType === ReceiptKind.Payment)],
      objectTitle: receiptType === ReceiptKind.Receipt ? 'Receive' : 'Pay',
      // An owner gets no filter here. For others a nullish answer becomes false, which ends the
      // search of this source before any query.
      allowed: (context) => context.member.owner || (allowedReceipts(context, receiptType, 'View') ?? false),
      texts: [],
      figures: ['number', 'amount'],
      needed: ['receiptType2'],
      // `receiptType` comes from the enclosing map, but `receiptType2` differs by row and is not
      // shown, hence `needed`.
      record: ({ receiptType2 }) => ({ type: 'receipt', receiptType, receiptType2 }),
    }),
  ),
  ...[false, true].map((paid) =>
    source(check, {
      only: ['paidCheck', Number(paid)],
      objectTitle: paid ? 'Paid-Check' : 'Received-Check',
      allowed: by(paid ? Permission.PaidCheck_View : Permission.ReceivedCheck_View),
      title: ['number', paid ? 'payee' : 'payer.displayName'],
      texts: [paid ? 'payBank.name' : 'payerBank', 'sayyad'],
      figures: ['amount'],
      date: 'date',
      // `number` is read already as part of the title.
      record: ({ number }) => ({ type: 'check', paid, number }),
    }),
  ),
  source(moneyTransfer, {
    ...described,
    objectTitle: 'Transfer',
    allowed: by(Permission.Transfer_View),
    texts: ['fromReference', 'toReference'],
    figures: ['number', 'fromAmount'],
    record: () => ({ type: 'transfer' }),
  }),
  source(warehouseReceipt, {
    objectTitle: 'Warehouse-Receipt',
    allowed: inWarehouses(Permission.WarehouseReceipt_View),
    title: ['number', 'warehouse.name'],
    texts: ['delivery', 'freight', 'notes'],
    figures: ['number'],
    date: 'dateTime',
    record: () => ({ type: 'warehouseReceipt' }),
  }),
  source(stockTaking, {
    objectTitle: 'Stock-Taking',
    allowed: inWarehouses(Permission.StockTaking_View),
    title: ['number', 'warehouse.name'],
    texts: ['person', 'notes'],
    figures: ['number'],
    date: 'dateTime',
    record: () => ({ type: 'stockTaking' }),
  }),
  source(salary, {
    objectTitle: 'Salary-Document',
    allowed: by(salaryRight),
    title: ['description'],
    texts: [],
    date: 'dateTime',
    // Without figures, a code or a number, salaries are found by their description alone and never
    // rank among the hits called by a figure.
    record: () => ({ type: 'salary' }),
  }),
  source(agreement, {
    inEveryYear: true,
    objectTitle: 'Installment-Agreement',
    allowed: by(Permission.Installment_View),
    title: ['number', 'contact.displayName'],
    texts: ['guarantors', 'note'],
    figures: ['number'],
    date: 'date',
    // `inEveryYear` makes both the row ids and the sought range use year 0, so the open year
    // doesn't narrow the hits.
    record: () => ({ type: 'installmentAgreement' }),
  }),
  // Last, for most of them only repeat a record above.
  source(document, {
    ...described,
    objectTitle: 'Accounting-Document',
    allowed: by(Permission.Document_View),
    texts: [],
    figures: ['number', 'credit'],
    // The order counts within each half of the answer: a document numbered 1024 still precedes an
    // invoice that merely has 1024 in its note, as called hits of all sources come first.
    record: () => ({ type: 'document' }),
  }),
];

/** In the order in which their hits are listed. */
export const sources = [...masterData, ...ofTheYear];
