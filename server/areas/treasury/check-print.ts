/*
 * Registers one printed table of received cheques and one of paid cheques, each reachable under a
 * print path and an export path that share a view permission. A request brings a tab and the
 * options of the grid. The filters of both are joined, the cheques of that side are filtered and
 * sorted by them, and a column set is built to suit the side.
 */
import { checkTabs, statesIn } from '../../../common/checks';
import { joinFilters } from '../../../common/filter';
import type { Translator } from '../../../common/localization/translator';
import { Permission } from '../../../common/permission';
import { pageOf } from '../../http/page';
import { holderName } from '../../kinds/holders';
import { defineTable, gridLoadOptions } from '../../print/define-table';
import { translatorOf } from '../../print/printing';
import { type Columns, table } from '../../print/table';
import { clock } from '../../store/clock';
import { type Check, never } from './check';
import { checksOf } from './check-calls';

const dayOf = (field: 'receiptDate' | 'depositDate' | 'clearDate' | 'refundDate') => ({
  // A day that has not come is stored as `never`; the column gets null for it, so that the marker
  // is not taken for a date.
  date: (row: Check) => (row[field] === never ? null : row[field]),
});
const bankOf = (bank: Check['payBank']) => bank && holderName(bank);

/**
 * Both sides share this set: a column foreign to the side is `false`, as Payer is when `paid` is
 * true.
 */
function checkColumns(t: Translator, paid: boolean): Columns<Check> {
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
    Status: { text: (row) => statesIn(t, row, paid) },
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

// The list filters its cheques on the device, so the printed one has to filter them here.
for (const [paid, name, title, right] of sides) {
  defineTable([`print/${name}List`, `export/${name}`], right, (context, { tab, gridOptions }) => {
    // Without a tab the first one counts. An index past the last gives undefined, and then neither
    // a tab filter nor a note about it is used.
    const shown = checkTabs(paid, clock.now())[tab ?? 0];
    const { filter, sort } = gridLoadOptions(gridOptions);
    const asked = { filter: joinFilters(shown?.filter, filter), sort };
    return table({
      title,
      about: [shown?.filter ? { message: shown.text } : null],
      paperSize: 'A4-Landscape',
      rows: pageOf(checksOf(context, paid), asked).data,
      columns: checkColumns(translatorOf(context), paid),
    });
  });
}
