import type { Body } from '../../../common/calls/described';
import { TransactionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { type LedgerLine, LedgerPeriodAggregator, type LedgerPeriodRow } from '../../../common/report-periods';
import { type YearContext, yearQuery } from '../../http/calls';
import { notAllowed } from '../../http/refusal';
import { readChart } from '../../kinds/account';
import { seenDetails } from '../../ledger/document-lines';
import { type ReportScope, stagesOf, sumAccounts, sumDetail } from '../../ledger/reports';
import { defineTable } from '../../print/define-table';
import { translatorOf } from '../../print/printing';
import { table } from '../../print/table';
import { amountOf } from '../../store/units';
import { closedWages } from '../payroll/salary';
import { aggregatedLines } from './aggregated-lines';
import { narrowedBy, scopeOf, transactionsOf } from './report';

/** Lines before the start count too, for they make the beginning balance. */
const upToEnd = (context: YearContext, body: Body<'report/ledger2Accounts'>): ReportScope => ({
  ...scopeOf(context, body),
  start: context.year.startDate,
});

/** A row of the printed ledger, or the heading of an account, which has few of its members. */
type PrintedRow = Partial<LedgerPeriodRow> & { heads?: boolean };

interface Ledger {
  title: Message;
  right: Permission;
  /** The accounts that have lines in the period. */
  used(context: YearContext, scope: ReportScope): Iterable<number>;
  lines(context: YearContext, scope: ReportScope, accountId: number): LedgerLine[];
}

/**
 * Declares the calls and prints of a ledger: the list of accounts, and the lines of one of them. Printed together, each
 * account has its sums.
 */
function defineLedger(name: 'ledger2' | 'ledgerAggregation', { title, right, used, lines }: Ledger): void {
  yearQuery(`report/${name}Accounts`, right, (context, body) => {
    const ids = new Set(used(context, upToEnd(context, body)));
    return readChart(context.db).filter(({ id }) => ids.has(id));
  });
  yearQuery(`report/${name}`, right, (context, body) => lines(context, scopeOf(context, body), body.accountId));

  defineTable([`print/${name}`, `export/${name}`], right, (context, body) => {
    const t = translatorOf(context);
    const { start, end } = scopeOf(context, body);
    const chosen = new Set(body.accountIds);
    const accounts = readChart(context.db).filter(({ id }) => chosen.has(id));
    const alone = accounts.length === 1;
    const rows = accounts.flatMap(({ id, name }): PrintedRow[] => {
      const found = lines(context, upToEnd(context, body), id);
      const own = LedgerPeriodAggregator.apply(found, body.period ?? 0, start, end, t);
      return alone || own.length === 0 ? own : [{ description: name, heads: true }, ...own];
    });
    return table({
      title,
      about: [alone ? accounts[0].name : '', ...narrowedBy(context, body)],
      rows,
      columns: {
        Date: { date: (row) => row.date },
        Number: { code: (row) => row.documentNumber },
        Description: { text: (row) => row.description },
        Debit: { amount: (row) => row.debit, sum: true, blankZero: true },
        Credit: { amount: (row) => row.credit, sum: true, blankZero: true },
        Balance: { amount: (row) => row.balance, running: true },
        'Balance-Type': {
          message: ({ balance, type }) =>
            !balance ? '' : type === TransactionType.Debit ? 'Debit-Short' : 'Credit-Short',
          running: true,
        },
      },
      emphasis: (row) => row.heads && 'top',
      between: (row) => !!row.heads,
      carry: true,
      parted: true,
    });
  });
}

defineLedger('ledger2', {
  title: 'Ledger2',
  right: Permission.Reports_15,
  used: ({ db }, scope) =>
    [...sumAccounts(db, scope)].flatMap(([id, { debit, credit }]) => (debit || credit ? id : [])),
  lines: (context, { start, end, projectId, documentRange }, accountId) =>
    // Accounts below this one that have lines are in the list themselves.
    transactionsOf(context, { start, end, projectId, documentRange, accountId, alone: true, detailId: 0 }),
});

defineLedger('ledgerAggregation', {
  title: 'Ledger-Aggregation',
  right: Permission.Reports_18,
  used: (context, scope) => aggregatedLines(context, scope).map(({ accountId }) => accountId),
  lines: aggregatedLines,
});

/** Every account on which a contact, holder or product stands, with its balance there at the end, before the year is closed. */
yearQuery('report/subAccountBalances', Permission.Reports_16, (context, body) => {
  const { db, business } = context;
  if (seenDetails(context, body.detailType, [body.detailId]).size === 0) throw notAllowed();
  const balances = sumDetail(db, { ...upToEnd(context, body), stages: stagesOf(true, false, false) }, body.detailId);
  for (const id of closedWages(context, body.detailId)) balances.delete(id);
  return readChart(db)
    .filter(({ id, detailType }) => balances.has(id) && detailType === body.detailType)
    .map((account) => {
      const units = balances.get(account.id)!;
      const balanceType = units > 0 ? TransactionType.Debit : TransactionType.Credit;
      return { account, balance: amountOf(Math.abs(units), business.currency), balanceType };
    });
});
