import { Permission } from '../../../../common/permission';
import { yearQuery } from '../../../http/calls';
import { bank } from '../../../kinds/bank';
import { cash } from '../../../kinds/cash';
import { pettyCash } from '../../../kinds/petty-cash';
import { defineTable } from '../../../print/define-table';
import { table } from '../../../print/table';
import { ledgerColumns } from '../ledger-print';
import { balancePeriodOf, scopeOf } from '../report';
import { linesOfRecord, printedLedger } from './card';

for (const [kind, name, read, title, right] of [
  [bank, 'bankTransactions', 'getBankTransactions', 'Bank-Transactions', Permission.Reports_51],
  [cash, 'cashTransactions', 'getCashTransactions', 'Cash-Transactions', Permission.Reports_52],
  [pettyCash, 'pettyCashTransactions', 'getPettyCashTransactions', 'Petty-Cash-Transactions', Permission.Reports_53],
] as const) {
  // The answer is the whole year, which the page narrows by itself.
  yearQuery(`report/${read}`, right, (context, body) => linesOfRecord(context, kind.get(context, body.id).id));

  defineTable([`print/${name}`, `export/${name}`], right, (context, body) => {
    const { code, name, currency } = kind.get(context, body.id);
    const period = scopeOf(context, body);
    return table({
      title,
      about: [`${code} - ${name}`, ...balancePeriodOf(context, period)],
      currency,
      rows: printedLedger(
        context,
        linesOfRecord(context, body.id, 0, period),
        period.start,
        currency,
        body.gridOptions,
      ),
      columns: ledgerColumns,
      carry: true,
    });
  });
}
