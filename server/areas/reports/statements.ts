/*
 * Answers and prints three statements of the books: the balance sheet, profit and loss, and how
 * equity changed over a year. For each, the screen's call and the printed or exported table take
 * their figures from the same function, so both tell the same result. The first two come as trees
 * of accounts, which are flattened to the open rows and closed with a computed total. The third
 * reads the equity lines from the database and adds the year's result to them, counting in whole
 * units until a row is made.
 */
import type { Body } from '../../../common/calls/described';
import { AccountingMethod, MainAccountType, TransactionType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import {
  type AccountBalanceNode,
  balanceSheetRows,
  type CapitalRow,
  profitAndLossRows,
} from '../../../common/statements';
import { type YearContext, yearQuery, yearRead } from '../../http/calls';
import { inScope, type ReportScope } from '../../ledger/reports';
import { defineTable, periodOf } from '../../print/define-table';
import { translatorOf } from '../../print/printing';
import { type Columns, table } from '../../print/table';
import { balanceSheet, givenAway, profitAndLossOfYears, profitOf } from '../../stock/statements';
import { Stage } from '../../store/stage';
import { amountOf } from '../../store/units';
import { openInReports } from '../documents/document';
import { narrowedBy, scopeOf, scopesByYear } from './report';

// The scope is cut to the context's year, so unlike profit and loss this never adds up several
// years.
yearQuery('report/balanceSheet', Permission.Reports_01, (context, body) =>
  balanceSheet(context, scopeOf(context, body)),
);

/** The result of all years that the asked days touch. */
const resultOf = (context: YearContext, body: Body<'report/profitAndLossStatement'>) =>
  profitAndLossOfYears(
    context,
    scopesByYear(context, body).map(([books, scope]) => profitOf(books, scope)),
  );
yearQuery('report/profitAndLossStatement', Permission.Reports_02, resultOf);

/** The rows that the screen shows: those below an account only while it is open. */
function openRows(nodes: AccountBalanceNode[], expanded: number[]): AccountBalanceNode[] {
  // An id in `expanded` has no effect while an account above it is closed, for the recursion never
  // gets there.
  return nodes.flatMap((node) => [
    node,
    ...(expanded.includes(node.account.id) ? openRows(node.children, expanded) : []),
  ]);
}

const treeColumns: Columns<AccountBalanceNode> = {
  Account: { text: (row) => row.account.name, indent: (row) => row.account.level - 1 },
  Amount: { amount: (row) => row.totalBalance },
};
const emphasis = ({ account: { level }, children }: AccountBalanceNode) =>
  level === 1 ? 'top' : children.length > 0 && 'group';

/**
 * Level 1 without children gives the row no indent and the 'top' emphasis, like the heads of the
 * tree.
 */
const lastRow = (name: string, totalBalance: number): AccountBalanceNode => ({
  account: { id: -3, name, level: 1 },
  totalBalance,
  children: [],
});

defineTable(['print/balanceSheet', 'export/balanceSheet'], Permission.Reports_01, (context, body) => {
  const t = translatorOf(context);
  const sheet = balanceSheet(context, scopeOf(context, body));
  const sides = balanceSheetRows(sheet, (key) => t.translate(key));
  const owed = `${t.translate('Liabilities')} + ${t.translate('Equity')}`;
  const { others } = sheet;
  const precision = currencyPrecision(context.business.currency);
  // Takes the sides themselves, not the opened rows, so children are not counted beside their
  // parents and the total stays the same whatever is expanded. The caller drops the first side, so
  // the order of `sides` matters.
  const total = (rows: AccountBalanceNode[]) =>
    sum(
      rows.map(({ totalBalance }) => totalBalance),
      precision,
    );
  return table({
    title: 'Balance-Sheet',
    about: narrowedBy(context, body),
    rows: [
      ...openRows(sides, body.expanded),
      lastRow(owed, total(sides.slice(1))),
      // Without them nobody could say why the sides differ.
      ...(others?.length ? [lastRow(t.translate('Accounts-Beside-Sheet'), total(others)), ...others] : []),
    ],
    columns: treeColumns,
    emphasis,
  });
});

defineTable(['print/profitAndLoss', 'export/profitAndLoss'], Permission.Reports_02, (context, body) => {
  const t = translatorOf(context);
  const statement = resultOf(context, body);
  // Oldest year first and never empty. With calendar years, July 2022 to March 2023 gives two
  // scopes, and the heading runs from the first one's start to the last one's end.
  const scopes = scopesByYear(context, body).map(([, scope]) => scope);
  const periodic = context.business.accountingMethod === AccountingMethod.Periodic;
  const { profitOrLoss } = statement;
  const rows = profitAndLossRows(statement, periodic, (key) => t.translate(key));
  // A loss of 500 prints as 500 under 'Net-Loss'; the name alone carries the sign. Zero counts as
  // a profit.
  const result = lastRow(t.translate(profitOrLoss < 0 ? 'Net-Loss' : 'Net-Profit'), Math.abs(profitOrLoss));
  return table({
    title: 'Profit-And-Loss-Statement',
    about: periodOf(context, { ...scopes.at(-1)!, start: scopes[0].start }),
    rows: [...openRows(rows, body.expanded), result],
    columns: treeColumns,
    emphasis,
  });
});

interface EquityChange {
  documentId: number;
  stage: Stage;
  dateTime: string;
  account: string;
  description: string;
  isOpen: number;
  units: number;
}

/**
 * Closing documents must stay out, because the ending capital adds up every change found in this
 * scope.
 */
const wholeYear = (context: YearContext): ReportScope =>
  scopeOf(context, {
    start: context.year.startDate,
    end: context.year.endDate,
    projectId: 0,
    includeClosingDocument: false,
  });

/**
 * The statement leads from the equity at the year's start, by every document that changed it, the result and what a
 * closed year has given away of it, to the equity with which the next year begins.
 */
function capitalStatement(context: YearContext): CapitalRow[] {
  const { db, business, year } = context;
  const t = translatorOf(context);
  const scope = wholeYear(context);
  const { sql, values } = inScope(scope);
  // The statement adds up for everybody, but of a closed document it names no more than the account.
  const open = openInReports(context);
  // One row for each document and equity account, credit counting as positive; 30 debit and 30
  // credit on the same account cancel out and give no row. SQLite keeps the order of a CROSS JOIN,
  // so the search starts from the accounts. The values of `open` go first because its condition
  // stands in the SELECT, before the WHERE.
  const changes = db.all<EquityChange>(
    `SELECT line.documentId, document.stage, document.dateTime, account.name AS account, document.description,
       ifnull(${open?.text ?? 1}, 0) AS isOpen,
       sum(iif(line.type = ${TransactionType.Credit}, line.amount, -line.amount)) AS units
     FROM account CROSS JOIN journalLine AS line ON line.accountId = account.id
     CROSS JOIN document ON document.id = line.documentId
     WHERE account.mainAccountType = ${MainAccountType.Equity} AND ${sql.join(' AND ')}
     GROUP BY line.documentId, account.id HAVING units <> 0 ORDER BY document.dateTime, document.number, account.id`,
    ...(open?.values ?? []),
    ...values,
  );
  // `day` must be a bare date, since the time is appended. Document 0 means that the row names
  // none.
  const row = (description: string, units: number, day: string, documentId = 0): CapitalRow => ({
    description,
    amount: amountOf(units, business.currency),
    dateTime: `${day}T00:00:00`,
    documentId,
  });
  const unitsOf = (some: EquityChange[]) => some.reduce((total, { units }) => total + units, 0);
  const opening = changes.filter(({ stage }) => stage === Stage.Opening);
  const { profit } = profitOf(context, scope);
  const { incomeTax, sharedOut } = givenAway(context, scope);
  // Opening 1000, changes 200, profit 300, tax 50 and 100 shared out end at 1350. A loss stays
  // negative here, so the rows add up to the last one.
  return [
    row(t.translate('Beginning-Capital'), unitsOf(opening), year.startDate, opening[0]?.documentId),
    ...changes
      .filter(({ stage }) => stage === Stage.Ordinary)
      .map(({ account, description, units, dateTime, documentId, isOpen }) =>
        row(isOpen && description ? `${account}: ${description}` : account, units, dateTime, isOpen && documentId),
      ),
    row(t.translate(profit < 0 ? 'Net-Loss' : 'Net-Profit'), profit, year.endDate),
    ...(incomeTax ? [row(t.translate('Income-Tax'), -incomeTax, year.endDate)] : []),
    ...(sharedOut ? [row(t.translate('Shared-Out'), -sharedOut, year.endDate)] : []),
    row(t.translate('Ending-Capital'), unitsOf(changes) + profit - incomeTax - sharedOut, year.endDate),
  ];
}

yearRead('report/capitalStatement', Permission.Reports_03, capitalStatement);
defineTable(['print/capitalStatement', 'export/capitalStatement'], Permission.Reports_03, (context) => {
  const rows = capitalStatement(context);
  return table({
    title: 'Capital-Statement',
    about: periodOf(context, wholeYear(context)),
    rows,
    columns: {
      Description: { text: (row) => row.description },
      Amount: { amount: (row) => row.amount },
      Date: { date: (row) => row.dateTime },
    },
    // Compares the row objects themselves, so the table must get this very array's rows, not
    // copies.
    emphasis: (row) => (row === rows[0] || row === rows.at(-1)) && 'top',
  });
});
