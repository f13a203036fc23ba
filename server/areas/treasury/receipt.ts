import { ActionType, DocumentType, ReceiptKind, ReceiptTransactionType, ReceiptType } from '../../../common/enums';
import { anyFilter, type Filter, joinFilters } from '../../../common/filter';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { Permission } from '../../../common/permission';
import { invoiceReceiptRights, receiptRights, receiptTypes, settledBy } from '../../../common/receipt-rights';
import type { BusinessContext, YearContext } from '../../http/calls';
import { notFound } from '../../http/refusal';
import { account } from '../../kinds/account';
import { bank } from '../../kinds/bank';
import { cash } from '../../kinds/cash';
import { contact } from '../../kinds/contact';
import { pettyCash } from '../../kinds/petty-cash';
import { project } from '../../kinds/project';
import { addBookedRecords, addInvariant, breaches } from '../../ledger/faults';
import {
  choice,
  day,
  flag,
  json,
  lines,
  link,
  number,
  type ReadScope,
  reference,
  type Row,
  text,
} from '../../records/fields';
import { oneOf } from '../../records/limits';
import { recordNumber } from '../../records/numbers';
import { RecordKind } from '../../records/record-kind';
import { addReference } from '../../records/references';
import { bookTables } from '../../store/book';
import { addOrigin, document } from '../documents/document';
import { type Invoice, invoice } from '../invoices/invoice';
import { check, checkSources, onPaper } from './check';

export const itemFields = {
  description: text(200),
  amount: number(),
  account: link(account),
  contact: link(contact),
  project: link(project),
};

const transactionFields = {
  type: choice(ReceiptTransactionType, ReceiptTransactionType.Bank),
  amount: number(),
  transactionFee: number(0, { range: [0, 1e15], label: 'BankFees' }),
  reference: text(50),
  cash: link(cash),
  pettyCash: link(pettyCash),
  bank: link(bank),
  contact: link(contact),
  account: link(account),
  /** A request holds the whole cheque, which is then stored as a record of its own. */
  check: link(check, { own: true, closes: 'payBank', tells: onPaper }),
};

/** What one contact settles by a receipt. */
export interface Settled {
  id: number;
  amount: number;
}

const listed = ['year', 'isPayment', 'receiptType2'] as const;

/** Receipts and payments: what money is for, and how it moved. `receipt-save.ts` saves and deletes them. */
export const receipt = new RecordKind('receipt', {
  // Each side and type has rights of its own: see `receipt-access.ts`.
  rights: { view: Permission.Receipt_View, save: Permission.Receipt_Save, delete: Permission.Receipt_Delete },
  notFound: 'Receipt-Not-Found',
  yearly: true,
  fields: {
    year: number(0, { own: true }),
    isPayment: flag(false, { own: true }),
    receiptType2: choice(ReceiptType, ReceiptType.Unknown, { fixed: true, label: 'Type' }),
    number: recordNumber(),
    dateTime: day({ required: true, label: 'Date' }),
    /** The day on which the money came, where the year has no such day. */
    paidOn: day({ own: true }),
    /** The payment that has put the money on the contact, out of which this one settles an invoice: they go together. */
    paidFrom: number(0, { own: true }),
    description: text(400),
    amount: number(0, { own: true }),
    currency: text(3),
    currencyRate: number(),
    invoice: link(invoice, { fixed: true, tells: ['invoiceType', 'contact'] }),
    /** The invoice of an earlier year for which the money came: of what stands on its contact's account, that pays it first. */
    earlierInvoice: reference('invoice', { fixed: true, loose: true }),
    project: link(project),
    document: link(document, { own: true, loose: true }),
    items: lines(itemFields),
    transactions: lines(transactionFields),
    /** The people for whom a discount or a fee was given, where who may give none has changed the receipt since. */
    grantedTo: json<Settled[] | null>({ own: true }),
  },
  viewable: (can) =>
    oneOf(
      [ReceiptKind.Receipt, ReceiptKind.Payment].flatMap((kind): Filter[] => {
        const some = allowedReceipts({ can }, kind, 'View');
        return some ? [some] : [];
      }),
    ),
  indexes: [
    // The index holds all that a list counts, searches and shows, so that the table itself isn't read.
    [...listed, 'number', 'dateTime', 'amount', 'invoice', 'project', 'description'],
    [...listed, 'dateTime', 'number'],
    ['year', 'isPayment', 'number'],
  ],
  log: (row, scope, verb) =>
    scope.log(
      ActionType[`${row.isPayment ? 'Payment' : 'Receipt'}${verb}`],
      row.id,
      `${row.number} - ${row.description}`,
    ),
  limit: (member) =>
    joinFilters(
      ...[ReceiptKind.Receipt, ReceiptKind.Payment].flatMap((kind) =>
        receiptTypes(kind)
          .filter(({ limit }) => member.permissions.has(limit))
          .map(({ type }): Filter => [
            ['!', [ofKind(kind), 'and', ['receiptType2', '=', type]]],
            'or',
            ['createdBy', '=', member.userId],
          ]),
      ),
    ),
});
bookTables(`CREATE INDEX IF NOT EXISTS receiptReference ON "receipt.transactions" (referenceFolded)
  WHERE referenceFolded <> ''`);

addReference({ targets: ['receipt'], table: 'receipt', column: 'paidFrom', loose: true });

export type Receipt = Row<typeof receipt.fields>;
export type ReceiptItem = Receipt['items'][number];
export type ReceiptTransaction = Receipt['transactions'][number];

export const ofKind = (kind: ReceiptKind): Filter => ['isPayment', '=', kind === ReceiptKind.Payment];
export const kindOf = ({ isPayment }: Pick<Receipt, 'isPayment'>) =>
  isPayment ? ReceiptKind.Payment : ReceiptKind.Receipt;

/** The filter for the records of one side with which the member may do that; null when there are none. */
export function allowedReceipts(
  { can }: Pick<BusinessContext, 'can'>,
  kind: ReceiptKind,
  action: 'View' | 'Print' | 'Save',
): Filter | null {
  const all = receiptTypes(kind);
  const types = all.filter(({ type }) => can(...receiptRights(kind, type, action)));
  if (types.length === all.length) return ofKind(kind);
  const invoices = settledBy[kind].filter((type) => can(...invoiceReceiptRights(kind, type, action)));
  const some = anyFilter([
    ...types.map(({ type }): Filter => ['receiptType2', '=', type]),
    ...invoices.map((type): Filter => ['invoice.invoiceType', '=', type]),
  ]);
  return some && joinFilters(ofKind(kind), some);
}

/** A receipt with its lines; a payment is not found among the receipts, nor the other way round. */
export function findReceipt(scope: ReadScope, kind: ReceiptKind, id: number): Receipt {
  const row = receipt.get(scope, id);
  if (kindOf(row) !== kind) throw notFound('Receipt-Not-Found');
  return row;
}

/** The receipts or payments of an invoice that the member may see, with their lines, the earliest first. */
export function receiptsOfInvoice(context: YearContext, { id, invoiceType }: Invoice): Receipt[] {
  const { isPayment } = invoiceKinds[invoiceType];
  if (!context.can(Permission[isPayment ? 'Payment_View' : 'Receipt_View'])) return [];
  const sql = 'SELECT id FROM receipt WHERE invoiceId = ? ORDER BY dateTime, id';
  const ids = context.db.all<{ id: number }>(sql, id).map((one) => one.id);
  const seen = receipt.seen(context, ids);
  return ids.filter((one) => seen.has(one)).map((one) => receipt.get(context, one));
}

const types = [DocumentType.Receipt, DocumentType.Payment];
addBookedRecords('receipt', types);
addReference({ targets: ['receipt'], table: 'check', column: 'sourceId', loose: true });
for (const type of types) {
  checkSources.set(type, { seen: (scope, ofFew) => receipt.isOpen(scope, 'own.sourceId', ofFew) });
  addOrigin(type, receipt, (context, id) => {
    const row = receipt.rows(context, [id]).get(id)!;
    return { type: 'receipt', id, receiptType: kindOf(row), receiptType2: row.receiptType2 };
  });
}

addInvariant(function receipts({ db }) {
  const differs = (a: string, b: string) => `abs(${a} - (${b})) > 0.00001`;
  const sumOf = (table: string) => `SELECT total(amount) FROM "receipt.${table}" WHERE ownerId = receipt.id`;
  return [
    ...breaches(
      db,
      'receipt and its lines differ',
      `SELECT id FROM receipt WHERE ${differs('amount', sumOf('items'))} OR ${differs('amount', sumOf('transactions'))}`,
    ),
    ...breaches(
      db,
      'invoice and its receipts differ',
      `SELECT id FROM invoice WHERE ${differs('paidAmount', 'SELECT total(amount) FROM receipt WHERE invoiceId = invoice.id')}`,
    ),
  ];
});
