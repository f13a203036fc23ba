/*
 * Lays out money transfers on paper: a voucher for a single transfer, and a list that can also be
 * exported. Both read their rows through moneyTransfer and ask holderOn which of a side's three
 * holder fields is filled. The voucher treats the two sides as rows of a small table, so one set
 * of columns serves source and target. Amounts appear as stored, in the currency of their side,
 * and nothing is converted here.
 */
import { currencyName } from '../../../common/localization/currency-name';
import { Permission } from '../../../common/permission';
import { holderName } from '../../kinds/holders';
import { defineTable, listRows } from '../../print/define-table';
import { amountPanel, inWords } from '../../print/form-blocks';
import { defineForm, formTable } from '../../print/forms';
import { translatorOf } from '../../print/printing';
import { table } from '../../print/table';
import { holdersOf, moneyTransfer, type MoneyTransfer, type Side } from './money-transfer';

/**
 * Takes the first holder that is set, in the order bank, cash, petty cash. The assertion rests on
 * the rule, kept when a transfer is saved, that a side names exactly one holder; a row without one
 * would fail at holder.currency.
 */
function holderOn(row: MoneyTransfer, side: Side) {
  const { bank, cash, pettyCash } = holdersOf(row, side);
  const holder = (bank ?? cash ?? pettyCash)!;
  const kind: MessageKey = bank ? 'Bank' : cash ? 'Cash' : 'PettyCash';
  return { kind, currency: holder.currency, name: holderName(holder) };
}

const right = Permission.Transfer_Print;

defineForm('print/transfer', right, (context, id) => {
  const row = moneyTransfer.get(context, id);
  const from = holderOn(row, 'from');
  // The sides may differ in currency, as when rials leave a cash desk and dollars reach a bank, so
  // the fee and amount columns look it up for each row.
  const currency = (side: Side) => holderOn(row, side).currency;
  return {
    title: 'Transfer-Voucher',
    facts: [
      ['Number', { code: row.number }],
      ['Date', { date: row.dateTime }],
    ],
    body: [
      amountPanel(
        [
          ['Amount-In-Words', inWords(row.fromAmount, from.currency)],
          ['Description', row.description],
          ['Project', row.project?.title],
        ],
        row.fromAmount,
        from.currency,
      ),
      formTable<Side>({
        rows: ['from', 'to'],
        columns: {
          Transfer: { message: (side) => (side === 'from' ? 'From' : 'To'), width: 16 },
          Type: { message: (side) => holderOn(row, side).kind, width: 20 },
          Name: { text: (side) => holderOn(row, side).name, width: 58 },
          Reference: { code: (side) => row[`${side}Reference`], width: 26 },
          Currency: { text: (side) => currencyName(translatorOf(context), currency(side)), width: 16 },
          BankFees: { amount: (side) => row[`${side}TransactionFee`], currency, blankZero: true, width: 24 },
          Amount: { amount: (side) => row[`${side}Amount`], currency, width: 30 },
        },
      }),
    ],
    signatures: ['Payer', 'Form-Recipient', 'Accountant'],
  };
});

// One layout answers to two names with different rights: printing needs the print right, while
// exporting needs only the right to view.
defineTable(
  ['print/transferList', 'export/transferList'],
  { print: right, export: Permission.Transfer_View },
  (context, body) =>
    table({
      title: 'Transfer-List',
      rows: listRows(moneyTransfer, context, body),
      columns: {
        Number: { code: (row) => row.number },
        'Document-Title': { code: (row) => row.document?.number },
        Date: { date: (row) => row.dateTime },
        From: { text: (row) => holderOn(row, 'from').name },
        To: { text: (row) => holderOn(row, 'to').name },
        Description: { text: (row) => row.description },
        Amount: { amount: (row) => row.fromAmount, currency: (row) => holderOn(row, 'from').currency, sum: true },
        Currency: { code: (row) => holderOn(row, 'from').currency },
        Project: { text: (row) => row.project?.title },
      },
    }),
);
