import { Permission } from '../../../../common/permission';
import { yearQuery } from '../../../http/calls';
import { Type } from '../../../http/schema';
import { defineTable, gridOptions, periodOf } from '../../../print/define-table';
import { table } from '../../../print/table';
import { bank } from '../../masterdata/bank';
import { cash } from '../../masterdata/cash';
import { pettyCash } from '../../masterdata/petty-cash';
import { ledgerColumns } from '../ledger-print';
import { periodBody, scopeOf } from '../report';
import { linesOfRecord, printedLedger } from './card';

const id = Type.Integer();

for (const [kind, read, title, right] of [
  [bank, 'getBankTransactions', 'Bank-Transactions', Permission.Reports_51],
  [cash, 'getCashTransactions', 'Cash-Transactions', Permission.Reports_52],
  [pettyCash, 'getPettyCashTransactions', 'Petty-Cash-Transactions', Permission.Reports_53],
] as const) {
  // The whole year: the page narrows it by itself.
  yearQuery(`report/${read}`, right, Type.Object({ id }), (context, body) =>
    linesOfRecord(context, kind.get(context, body.id).id),
  );

  defineTable(`${kind.name}Transactions`, { right, body: { ...periodBody, id, gridOptions } }, (context, body) => {
    const { code, name, currency } = kind.get(context, body.id);
    const period = scopeOf(context, body);
    return table({
      title,
      about: [`${code} - ${name}`, ...periodOf(context, period)],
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
