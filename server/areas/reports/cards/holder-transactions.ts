/*
 * Registers, for banks, cash and petty cash alike, a call that answers with the ledger lines of
 * one holder and a table that prints or exports them. The loop ties each kind to its paths, title
 * and permission, so both ways in ask for the same right. Both get their lines from
 * `linesOfHolder`; the call passes no period, while the table passes the one that `scopeOf` finds
 * and hands its start to `printedLedger`.
 */
import { MainAccountType } from '../../../../common/enums';
import { Permission } from '../../../../common/permission';
import { yearQuery } from '../../../http/calls';
import { bank } from '../../../kinds/bank';
import { cash } from '../../../kinds/cash';
import { pettyCash } from '../../../kinds/petty-cash';
import { defineTable } from '../../../print/define-table';
import { table } from '../../../print/table';
import { ledgerColumns } from '../ledger-print';
import { balancePeriodOf, scopeOf } from '../report';
import { type CardReader, linesOfRecord, type Period, printedLedger } from './card';

/** What came in and went out. Loans and fees may name a bank too, on accounts that hold no money. */
function linesOfHolder(reader: CardReader, id: number, period?: Period) {
  const sql = 'SELECT id FROM account WHERE level = 1 AND mainAccountType = ?';
  // Needs a first-level account of the type Assets in the books, as its id is read without a
  // check.
  const assets = reader.db.get<{ id: number }>(sql, MainAccountType.Assets)!;
  return linesOfRecord(reader, id, assets.id, period);
}

for (const [kind, name, read, title, right] of [
  [bank, 'bankTransactions', 'getBankTransactions', 'Bank-Transactions', Permission.Reports_51],
  [cash, 'cashTransactions', 'getCashTransactions', 'Cash-Transactions', Permission.Reports_52],
  [pettyCash, 'pettyCashTransactions', 'getPettyCashTransactions', 'Petty-Cash-Transactions', Permission.Reports_53],
] as const) {
  // The answer is the whole year, which the page narrows by itself.
  yearQuery(`report/${read}`, right, (context, body) => linesOfHolder(context, kind.get(context, body.id).id));

  // Inside the callback `name` is that of the record.
  defineTable([`print/${name}`, `export/${name}`], right, (context, body) => {
    const { code, name, currency } = kind.get(context, body.id);
    const period = scopeOf(context, body);
    return table({
      title,
      about: [`${code} - ${name}`, ...balancePeriodOf(context, period)],
      currency,
      rows: printedLedger(context, linesOfHolder(context, body.id, period), period.start, currency, body.gridOptions),
      columns: ledgerColumns,
      carry: true,
    });
  });
}
