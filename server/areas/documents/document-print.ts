/*
 * Lays out journal documents for printing and export: one document as a form or a spreadsheet, and
 * the document list as a table. A line holds one amount and its side, and small helpers split that
 * into a debit and a credit column that can be added up. The form and the sheet work on a plain
 * record shape and read nothing from the store themselves. The registrations at the end fetch the
 * record, name the permission and pass it on.
 */
import { DocumentStatus, TransactionType } from '../../../common/enums';
import { currencyName } from '../../../common/localization/currency-name';
import { madeText } from '../../../common/localization/message';
import { amountInWords } from '../../../common/localization/words';
import { Permission } from '../../../common/permission';
import type { YearContext } from '../../http/calls';
import { defineExport, defineTable, listRows } from '../../print/define-table';
import { facts } from '../../print/form-blocks';
import { defineForm, type Form } from '../../print/forms';
import { given } from '../../print/pieces';
import { foreignAmount, translatorOf } from '../../print/printing';
import { type Columns, type Fact, type Table, table } from '../../print/table';
import type { Row } from '../../records/fields';
import { document, inYear, whole } from './document';

type Named = { code?: string; name?: string; displayName?: string } | null;

/** A line of a journal document, or of an aggregated one, as far as it is printed. */
export interface PrintedLine {
  type: TransactionType;
  amount: number;
  description: string;
  /**
   * Optional from here on, since an aggregated line has no currency, quantity or record below its
   * account.
   */
  currency?: string;
  currencyAmount?: number;
  quantity?: number;
  account?: { name: string; parentPath: string } | null;
  contact?: Named;
  product?: Named;
  bank?: Named;
  cash?: Named;
  pettyCash?: Named;
}

export interface PrintedDocument {
  number: number;
  reference?: number;
  dateTime: string | null;
  description: string;
  /**
   * A record without a status gets no draft mark in the form.
   */
  status?: DocumentStatus;
  project?: { title: string } | null;
  transactions: PrintedLine[];
}

/** The record below the account on which a line stands. */
export function subAccountOf({ contact, product, bank, cash, pettyCash }: Partial<PrintedLine>) {
  // The first one present wins, in this order, so a line that had both a contact and a bank would
  // be named by its contact. A line with none of them gets an empty name.
  const detail = contact ?? product ?? bank ?? cash ?? pettyCash;
  const name = detail?.displayName ?? detail?.name ?? '';
  return { name, full: given([detail?.code, name]).join(' - ') };
}

/**
 * Answers 0 for a line of the other side instead of nothing, so the same function serves for the
 * cells and for adding up: a debit of 500 is 500 in one column and 0 in the other.
 */
const amountOn = (side: TransactionType) => (line: PrintedLine) => (line.type === side ? line.amount : 0);

/**
 * A reference that is missing or 0 leaves no fact in the head.
 */
const headOf = ({ number, dateTime, reference }: PrintedDocument): Fact[] =>
  given([['Number', { code: number }], ['Date', { date: dateTime }], reference && ['Reference', { code: reference }]]);

export function documentForm(
  context: YearContext,
  record: PrintedDocument,
  title: MessageKey = 'Accounting-Document',
): Form {
  const t = translatorOf(context);
  const side = (name: MessageKey, type: TransactionType) => ({
    title: madeText(`${t.translate(name)} (${currencyName(t, t.currency)})`),
    amount: amountOn(type),
    width: 27,
    sum: true,
    blankZero: true,
  });
  const columns: Columns<PrintedLine> = {
    '#': {},
    'Account-And-Sub-Account': {
      text: (line) => line.account?.name,
      below: (line) => subAccountOf(line).full,
      // Credit lines are set in, so the two sides can be told apart in the account column too.
      indent: (line) => (line.type === TransactionType.Credit ? 2 : 0),
      width: 65,
    },
    Description: { text: (line) => line.description, below: (line) => foreignAmount(t, line), width: 62 },
    Debit: side('Debit', TransactionType.Debit),
    Credit: side('Credit', TransactionType.Credit),
  };
  // Both sums are kept as formatted text. The title of the sum row compares them as they are
  // printed, and the words are made from the debit text parsed back into a number. A document
  // without lines has two equal sums of 0.
  const [debit, credit] = [TransactionType.Debit, TransactionType.Credit].map((type) =>
    t.formatCurrency(record.transactions.map(amountOn(type)).reduce((sum, amount) => sum + amount, 0)),
  );
  // A draft need not balance, and then has no one sum to spell out.
  const inWords = () => madeText(`${t.translate('Sum')}: ${amountInWords(t, t.parseNumber(debit)!)}`);
  return {
    settings: 'document',
    title,
    facts: [...headOf(record), record.status === DocumentStatus.Draft && ['Status', { message: 'Draft' }]],
    body: [
      facts([
        ['Description', record.description],
        ['Project', record.project?.title],
      ]),
      { rows: record.transactions, columns, sumTitle: debit === credit ? inWords() : 'Sum', carry: true },
    ],
    signatures: ['Prepared-By', 'Approved-By', 'Financial-Manager'],
  };
}

/** One document as a spreadsheet. */
export const documentSheet = (record: PrintedDocument): Table =>
  table({
    title: 'Accounting-Document',
    facts: [...headOf(record), ['Description', record.description], ['Project', record.project?.title]],
    rows: record.transactions,
    columns: {
      Account: { text: (line) => line.account?.name },
      'Sub-Account': { text: (line) => subAccountOf(line).full },
      Description: { text: (line) => line.description },
      Quantity: { number: (line) => line.quantity, blankZero: true },
      Debit: { amount: amountOn(TransactionType.Debit), sum: true },
      Credit: { amount: amountOn(TransactionType.Credit), sum: true },
      'Currency-Amount': { amount: (line) => line.currencyAmount, currency: (line) => line.currency },
      Currency: { code: (line) => line.currency },
    },
  });

/**
 * Whatever isn't a draft is shown as approved, and whatever isn't manual as automatic, so a row
 * that lacks these fields falls on the second word.
 */
export const documentColumns: Columns<Partial<Row<typeof document.fields>>> = {
  Number: { code: (row) => row.number },
  Reference: { code: (row) => row.reference },
  Date: { date: (row) => row.dateTime },
  Description: { text: (row) => row.description },
  Debit: { amount: (row) => row.debit, sum: true },
  Credit: { amount: (row) => row.credit, sum: true },
  Status: { message: (row) => (row.status === DocumentStatus.Draft ? 'Draft' : 'Approved') },
  Type: { message: (row) => (row.isManual ? 'Manual' : 'Automatic') },
  Project: { text: (row) => row.project?.title },
};

/**
 * Printing has a permission of its own, while exporting asks for no more than the right to view.
 */
const rights = { print: Permission.Document_Print, export: Permission.Document_View };

defineForm('print/document', rights.print, (context, id) => documentForm(context, whole(context, id)));

defineExport('export/document', rights.export, (context, { id }) => documentSheet(whole(context, id)));

defineTable(['print/documentList', 'export/documents'], rights, (context, body) =>
  table({
    title: 'Documents-List',
    about: [body.title !== 'All' ? { message: madeText(body.title ?? '') } : null],
    paperSize: 'A4-Landscape',
    rows: listRows(document, context, body, inYear(context)),
    columns: documentColumns,
  }),
);
