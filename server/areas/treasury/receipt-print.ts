/*
 * Turns receipts and payments into printed vouchers, printed lists and spreadsheets. Small helpers
 * name the parties and the ways of payment; `receiptForm` and `receiptSheet` lay out a single
 * record, while `columnsOf` gives the lists of records and of items their common columns. The
 * loops at the end register the calls for each kind and type. There the access rules choose the
 * rows before a table is built, so the layout code itself checks no rights.
 */
import { ReceiptKind, ReceiptTransactionType, ReceiptType } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { currencyName } from '../../../common/localization/currency-name';
import { madeText } from '../../../common/localization/message';
import { partiesOf } from '../../../common/own-words';
import { Permission } from '../../../common/permission';
import { receiptRights } from '../../../common/receipt-rights';
import { type YearContext, yearQuery, yearRead } from '../../http/calls';
import { holderName } from '../../kinds/holders';
import { printSetting } from '../../kinds/settings';
import { toldAfter } from '../../ledger/owed';
import { definePrint, filteredBy, listRows, orderIn } from '../../print/define-table';
import { amountPanel, facts, inWords } from '../../print/form-blocks';
import { defineForm, type Form, formTable } from '../../print/forms';
import { given } from '../../print/pieces';
import { translatorOf } from '../../print/printing';
import { type Column, type Columns, type Table, table } from '../../print/table';
import { tableSheet } from '../../print/table-files';
import { answered } from '../../records/told';
import { receipt, type Receipt, type ReceiptItem, type ReceiptTransaction } from './receipt';
import { allowedReceipt, receiptsToShow } from './receipt-access';
import { type ItemRow, itemsPage } from './receipt-items';

/**
 * Being a `Record` over the enum, this won't compile until a newly added type of transaction has
 * its message here.
 */
export const ways: Record<ReceiptTransactionType, MessageKey> = {
  [ReceiptTransactionType.Cash]: 'Cash',
  [ReceiptTransactionType.PettyCash]: 'PettyCash',
  [ReceiptTransactionType.Bank]: 'Bank',
  [ReceiptTransactionType.Check]: 'Bank-Check',
  [ReceiptTransactionType.SpendCheck]: 'Spend-Bank-Check',
  [ReceiptTransactionType.Contact]: 'Contact',
  [ReceiptTransactionType.Account]: 'Account',
};

const joined = (...parts: (string | null | undefined)[]) => given(parts).join(' - ');

/** The holder, contact or account through which the money moved; for a cheque, the bank on which it is drawn. */
export function wayOf({ check, account, contact, bank, cash, pettyCash }: ReceiptTransaction): string {
  // A cheque is looked at first, so an account or holder set beside it isn't named.
  if (check)
    return check.payBank
      ? joined(check.payBank.name, answered(check.payBank).branch)
      : joined(check.payerBank, check.payerBankBranch);
  // One holder at most is named, the bank before the cash and the petty cash. It follows the
  // account and the contact, if those are set as well.
  const holder = bank ?? cash ?? pettyCash;
  return joined(account?.name, contact?.displayName, holder && holderName(holder));
}

/**
 * An item that has both is named by its contact; the account's name steps in only where there is
 * no contact.
 */
const nameOf = ({ account, contact }: ReceiptItem) => contact?.displayName ?? account?.name;

/** A column of amounts whose title names their currency. */
export function amountColumn<Row>(context: YearContext, currency: string, amount: (row: Row) => number): Column<Row> {
  // The title is put together here and passed as finished text, since the currency's name is part
  // of it and no message key could stand for the whole.
  const t = translatorOf(context);
  return { title: madeText(`${t.translate('Amount')} (${currencyName(t, currency)})`), amount, width: 30, sum: true };
}

/** The balance of the record's only contact right after it was booked. */
function balanceAfter(context: YearContext, { items, document }: Receipt): string {
  // Items without a contact count as a different party. Contacts 4 and 4 leave just 4, and its
  // balance is told; 4 and none leave two entries, and nothing is printed. If no item has a
  // contact, `contactId` is undefined and the result is empty too.
  const [contactId, ...others] = new Set(items.map(({ contact }) => contact?.id));
  const balance = contactId && others.length === 0 ? toldAfter(context, contactId, document!.id) : null;
  if (balance === null) return '';
  const t = translatorOf(context);
  // The amount is in the translator's currency, which needn't be the one of the receipt, so its
  // name is printed beside it.
  const amount = `${t.formatCurrency(Math.abs(balance))} ${currencyName(t, t.currency)}`;
  // A balance of -250 prints as 250 with the word for credit. Zero is still printed, but without a
  // side, as it is neither.
  return joined(amount, balance ? t.translate(balance > 0 ? 'Debit' : 'Credit') : '');
}

function receiptForm(context: YearContext, row: Receipt): Form {
  const { isPayment, currency, items, transactions } = row;
  const setting = printSetting.read(context);
  const showBalance = isPayment ? setting.showContactBalanceInPayment : setting.showContactBalanceInReceipt;
  // The balance is looked up only if the setting for this direction asks for it. False and an
  // empty text both keep the block out of `closing`.
  const balance = showBalance && balanceAfter(context, row);
  // An only item has no table, so what it says stands below the record's own words.
  const purposes = new Set([row.description, items.length === 1 && items[0].description]);
  // Used only when the single item has a contact; an item of a mere account is labelled as such in
  // the panel.
  const toWhom = isPayment ? 'Form-Paid-To' : 'Form-Received-From';
  // The heading says Contact only if every item has one. A single item without a contact turns it
  // into Account, though the others still show their contact's name.
  const itemColumns: Columns<ReceiptItem> = {
    '#': {},
    [items.every(({ contact }) => contact) ? 'Contact' : 'Account']: { text: nameOf, width: 60 },
    Description: { text: (item: ReceiptItem) => item.description, width: 90 },
    Amount: amountColumn(context, currency, (item: ReceiptItem) => item.amount),
  };
  // For a cheque, its own number goes before the transaction's reference, and only cheques have a
  // due date. The fee column is there just for a payment in which at least one transaction has a
  // fee.
  const transactionColumns: Columns<ReceiptTransaction> = {
    '#': {},
    Type: { message: ({ type }) => ways[type], width: 24 },
    Description: { text: wayOf, width: 76 },
    'Number-Or-Reference': { code: ({ check, reference }) => check?.number ?? reference, width: 28 },
    'Due-Date': { date: ({ check }) => check?.date, width: 22 },
    // What the bank takes of a receipt is no matter of the payer's.
    BankFees: isPayment &&
      transactions.some(({ transactionFee }) => transactionFee) && {
        amount: ({ transactionFee }) => transactionFee,
        blankZero: true,
        sum: true,
        width: 20,
      },
    Amount: amountColumn(context, currency, ({ amount }) => amount),
  };
  // The number of items decides where they are told: a single one gives the panel its first line,
  // while several get a table of their own and no party in the panel. The transactions have their
  // table in either case.
  return {
    settings: isPayment ? 'payment' : 'receipt',
    title: isPayment ? 'Payment-Voucher' : 'Receipt-Voucher',
    facts: [
      ['Number', { code: row.number }],
      ['Date', { date: row.dateTime }],
    ],
    body: [
      amountPanel(
        [
          items.length === 1 && [items[0].contact ? toWhom : 'Account', partiesOf(row)[0], true],
          ['Amount-In-Words', inWords(row.amount, currency)],
          ['Form-For', given([...purposes]).join('\n')],
          ['Invoice', { code: row.invoice?.number }],
          ['Project', row.project?.title],
        ],
        row.amount,
        currency,
      ),
      items.length > 1 && formTable({ rows: items, columns: itemColumns, currency }),
      formTable({ rows: transactions, columns: transactionColumns, currency }),
    ],
    closing: [balance && facts([['Balance-After-Receipt', balance]])],
    signatures: ['Payer', 'Form-Recipient', 'Accountant'],
  };
}

/** A receipt or payment as a spreadsheet: its items, then its transactions. */
function receiptSheet(row: Receipt): Table {
  // Items and transactions share one list of rows. Items are given no `type`, and the columns tell
  // the two apart by that.
  type Line = Partial<ReceiptTransaction> & { name?: string; description?: string; amount: number };
  const rows: Line[] = [
    ...row.items.map((item) => ({ name: nameOf(item), description: item.description, amount: item.amount })),
    ...row.transactions.map((transaction) => ({ ...transaction, name: wayOf(transaction) })),
  ];
  // Items and transactions have separate amount columns, because they are two views of the same
  // money. Items of 60 and 40 paid by one transaction of 100 give 100 under each heading, where a
  // shared column would add up to 200.
  return table({
    title: row.isPayment ? 'Payment-Voucher' : 'Receipt-Voucher',
    facts: [
      ['Number', { code: row.number }],
      ['Date', { date: row.dateTime }],
      ['Description', row.description],
      ['Project', row.project?.title],
      ['Currency', { code: row.currency }],
    ],
    currency: row.currency,
    rows,
    columns: {
      Type: { message: ({ type }) => (type ? ways[type] : 'Receipt-Items') },
      Name: { text: ({ name }) => name },
      Description: { text: ({ description }) => description },
      'Number-Or-Reference': { code: ({ check, reference }) => check?.number ?? reference },
      'Due-Date': { date: ({ check }) => check?.date },
      'Receipt-Items': { amount: ({ type, amount }) => (type ? null : amount), sum: true },
      'Receipt-Transactions': { amount: ({ type, amount }) => (type ? amount : null), sum: true },
      BankFees: { amount: ({ transactionFee }) => transactionFee, sum: true, blankZero: true },
    },
  });
}

/**
 * Builds the columns that both lists share around those of their own. `of` leads from a row to its
 * receipt, which lets the same definitions serve a row that is a receipt and one that merely holds
 * it. The order of the keys is the order of the columns, so `own` stands between the date and the
 * currency.
 */
function columnsOf<Row>(of: (row: Row) => Receipt, own: Columns<Row>): Columns<Row> {
  return {
    Number: { code: (row) => of(row).number },
    'Document-Title': { code: (row) => of(row).document?.number },
    Date: { date: (row) => of(row).dateTime },
    ...own,
    Currency: { code: (row) => of(row).currency },
    Project: { text: (row) => of(row).project?.title },
    Invoice: { code: (row) => of(row).invoice?.number },
  };
}

/**
 * Each amount comes with the currency of its row, as one list may hold receipts in several.
 */
const listColumns = columnsOf<Receipt>((row) => row, {
  Description: { text: (row) => row.description },
  Amount: { amount: (row) => row.amount, currency: (row) => row.currency, sum: true },
});

/**
 * An item without words of its own shows those of the receipt, the same choice `receiptEntry`
 * makes for the line it books.
 */
const itemListColumns = columnsOf<ItemRow>((row) => row.receipt, {
  Account: { text: ({ item }) => item.account?.name },
  Contact: { text: ({ item }) => item.contact?.displayName },
  Description: { text: ({ item, receipt }) => item.description || receipt.description },
  Amount: { amount: ({ item }) => item.amount, currency: ({ receipt }) => receipt.currency, sum: true },
});

/**
 * The third entry is the stem of two paths: `receive` gives `print/receiveList` for the records
 * and `print/receiveItemsList` for their items.
 */
const sides = [
  [ReceiptKind.Receipt, 'receipt2', 'receive', 'Receive-List', Permission.Receipt_Print],
  [ReceiptKind.Payment, 'payment2', 'pay', 'Pay-List', Permission.Payment_Print],
] as const;

// The print right opens the call, and the access rules are then asked about printing again, for
// the single record or for the rows of the list.
for (const [kind, form, list, title, right] of sides) {
  defineForm(`print/${form}`, right, (context, id) => receiptForm(context, allowedReceipt(context, kind, id, 'Print')));
  definePrint(`print/${list}List`, right, (context, body) =>
    table({
      title: madeText(body.title ?? '') || title,
      rows: listRows(receipt, context, body, receiptsToShow(context, kind, 'Print')),
      columns: listColumns,
    }),
  );
  definePrint(`print/${list}ItemsList`, right, (context, body) => {
    const { filter, sort } = body.loadOptions ?? {};
    // Neither `take` nor `skip` is passed on, so `itemsPage` reads without a limit and the print
    // has all items that match, not just the page on the screen. The total isn't asked for, which
    // spares the second query.
    const rows = itemsPage(context, { filter, sort }, receiptsToShow(context, kind, 'Print')).data;
    return table({
      title: madeText(body.title ?? '') || title,
      about: [{ message: 'Items' }],
      rows,
      columns: itemListColumns,
    });
  });
}

/**
 * Unknown stands in two rows, once for each direction. The type alone therefore doesn't settle
 * which records belong in a sheet; the kind has to be applied with it.
 */
const sheets = [
  ['receive', ReceiptKind.Receipt, ReceiptType.Receive, 'Receive-List'],
  ['revenue', ReceiptKind.Receipt, ReceiptType.Revenue, 'Revenue-List'],
  ['receiveOther', ReceiptKind.Receipt, ReceiptType.Unknown, 'Receive-Other-List'],
  ['pay', ReceiptKind.Payment, ReceiptType.Pay, 'Pay-List'],
  ['expense', ReceiptKind.Payment, ReceiptType.Expense, 'Expense-List'],
  ['payOther', ReceiptKind.Payment, ReceiptType.Unknown, 'Pay-Other-List'],
] as const;

for (const [name, kind, type, title] of sheets) {
  const rights = receiptRights(kind, type, 'View');
  const ofType: Filter = ['receiptType2', '=', type];
  // Both calls for a list end here: the plain read passes null for the ids, the query passes those
  // it was sent. The sort order comes from the request's query in either case.
  const sheet = (context: YearContext, ids: number[] | null) => {
    const asked = { idList: ids, loadOptions: orderIn(context.query) };
    // The type is joined to the filter of what the member may see, so it can only narrow that.
    const rows = listRows(receipt, context, asked, joinFilters(receiptsToShow(context, kind), ofType));
    return tableSheet(context, filteredBy(table({ title, rows, columns: listColumns }), asked));
  };
  yearRead(`export/${name}`, rights, (context) => sheet(context, null));
  yearQuery(`export/${name}`, rights, sheet);
  // No right is named for the call, as `allowedReceipt` decides on the record itself. This one is
  // laid out by `receiptSheet`, with items and transactions, and not as a list of one row.
  yearRead(`export/${name}/:id`, null, (context) =>
    tableSheet(context, receiptSheet(allowedReceipt(context, kind, Number(context.params['id']), 'View'))),
  );
}
