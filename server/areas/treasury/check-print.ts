import { checkStatusTitle, checkTabs } from '../../../common/checks';
import { matches } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { Type } from '../../http/schema';
import { defineTable, gridOptions, gridRows, optional } from '../../print/define-table';
import { given } from '../../print/pieces';
import { type Columns, table } from '../../print/table';
import { type Check, never } from './check';
import { checksOf } from './check-calls';

const dayOf = (field: 'receiptDate' | 'depositDate' | 'clearDate' | 'refundDate') => ({
  date: (row: Check) => (row[field] === never ? null : row[field]),
});
const bankOf = (bank: Check['payBank']) => given([bank?.name, bank?.branch, bank?.accountNumber]).join(' - ');

export function checkColumns(paid: boolean): Columns<Check> {
  const received = !paid;
  return {
    Number: { code: (row) => row.number },
    Sayyad: { code: (row) => row.sayyad },
    'Due-Date': { date: (row) => row.date },
    Payer: received && { text: (row) => row.payer?.displayName },
    Payee: paid && { text: (row) => row.payee },
    Bank: { text: (row) => (paid ? bankOf(row.payBank) : row.payerBank) },
    Branch: received && { text: (row) => row.payerBankBranch },
    Amount: { amount: (row) => row.amount, currency: (row) => row.currency, sum: true },
    Currency: { code: (row) => row.currency },
    Status: { message: (row) => checkStatusTitle(row.status, paid) },
    [paid ? 'Payment-Date' : 'Receipt-Date']: dayOf('receiptDate'),
    'Deposit-Date': received && dayOf('depositDate'),
    'Deposit-Bank': received && { text: (row) => bankOf(row.depositBank) },
    'Clear-Date': dayOf('clearDate'),
    'Refund-Date': dayOf('refundDate'),
    'Spent-To': received && { text: (row) => row.spentContact },
    Project: { text: (row) => row.project },
  };
}

const sides = [
  [false, 'receivedChecks', 'Received-Checks-List', Permission.ReceivedCheck_View],
  [true, 'paidChecks', 'Paid-Checks-List', Permission.PaidCheck_View],
] as const;

// The list filters its cheques on the device; the same is done here.
for (const [paid, name, title, right] of sides) {
  const body = { tab: optional(Type.Integer({ minimum: 0 })), gridOptions };
  defineTable(`${name}List`, { right, body, export: name }, (context, { tab, gridOptions }) => {
    const shown = checkTabs(paid, new Date())[tab ?? 0];
    const rows = checksOf(context, paid).filter((row) => matches(row, shown?.filter));
    return table({
      title,
      about: [shown?.filter ? { message: shown.text } : null],
      paperSize: 'A4-Landscape',
      rows: gridRows(rows, gridOptions),
      columns: checkColumns(paid),
    });
  });
}
