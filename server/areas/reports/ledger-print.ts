import type { Body } from '../../../common/calls/described';
import { TransactionType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { balanceOf } from '../../../common/reports/contact-card';
import {
  type AccountTurnover,
  accountsBelow,
  accountViews,
  atLevel,
  endBalance,
  highestAccounts,
  isInView,
} from '../../../common/reports/account-balance';
import type { YearContext } from '../../http/calls';
import { account } from '../../kinds/account';
import { addDays } from '../../ledger/periods';
import { trialBalance } from '../../ledger/reports';
import { defineExport, definePrint, defineTable, gridRows } from '../../print/define-table';
import { given } from '../../print/pieces';
import { foreignAmount, translatorOf } from '../../print/printing';
import { type Column, type Columns, table } from '../../print/table';
import { narrowedBy, scopeOf, transactionsOf } from './report';

/** One row of a ledger; `balance` is debit less credit up to here. */
export interface LedgerRow {
  date: string;
  number?: number;
  /** The account of the line, the one above that, and the sub-account. */
  name?: string;
  parentName?: string;
  detail?: string;
  description: string;
  /** What stands below the description. */
  below?: string;
  /** Of goods. */
  quantity?: number;
  debit: number;
  credit: number;
  balance: number;
}

export const ledgerColumns: Columns<LedgerRow> = {
  Date: { date: (row) => row.date },
  Number: { code: (row) => row.number },
  Description: { text: (row) => row.description, below: (row) => row.below },
  Debit: { amount: (row) => row.debit, sum: true, blankZero: true },
  Credit: { amount: (row) => row.credit, sum: true, blankZero: true },
  Balance: { amount: (row) => Math.abs(row.balance), running: true },
  'Balance-Type': {
    message: ({ balance }) => (balance > 0 ? 'Debit-Short' : balance < 0 ? 'Credit-Short' : ''),
    running: true,
    width: 13,
  },
};

/**
 * Gives the rows their running balance. With a text for `beginning`, the rows before `start` become one first row of
 * that name. Of these rows the grid's `options` keep those that it shows.
 */
export function ledgerRows(
  lines: Omit<LedgerRow, 'balance'>[],
  start: string,
  currency: string,
  beginning: string,
  options: unknown,
): LedgerRow[] {
  const fix = (amount: number) => round(amount, currencyPrecision(currency));
  const earlier = lines.filter(({ date }) => date < start);
  const sum = (side: 'debit' | 'credit') => earlier.reduce((total, line) => fix(total + line[side]), 0);
  const first =
    beginning && earlier.length > 0
      ? [{ date: addDays(start, -1), description: beginning, debit: sum('debit'), credit: sum('credit') }]
      : [];
  let balance = 0;
  const rows = [...first, ...lines.filter(({ date }) => date >= start)].map((row): LedgerRow => ({
    ...row,
    balance: (balance = fix(balance + row.debit - row.credit)),
  }));
  const onScreen = rows.map((row) => ({
    ...row,
    ...balanceOf(-row.balance),
    document: { dateTime: row.date, number: row.number, description: row.description },
    currencyDebit: row.debit,
    currencyCredit: row.credit,
    row,
  }));
  return gridRows(onScreen, options).map(({ row }) => row);
}

/** The ledger with the columns that `columnsOf` makes for the account of that name. */
function ledgerTable(
  context: YearContext,
  body: Body<'export/ledger'> & Partial<Body<'print/ledger'>>,
  columnsOf: (account: string) => Columns<LedgerRow>,
) {
  const { start } = scopeOf(context, body);
  const found = transactionsOf(context, { ...body, start: context.year.startDate });
  const title = body.accountId ? account.get(context, body.accountId).name : '';
  const t = translatorOf(context);
  const lines = found.map(
    ({ document, description, name, parentName, detail, quantity, type, amount, ...foreign }) => ({
      name,
      parentName,
      detail,
      quantity,
      date: document.dateTime,
      number: document.number,
      description,
      below: foreignAmount(t, foreign),
      debit: type === TransactionType.Debit ? amount : 0,
      credit: type === TransactionType.Credit ? amount : 0,
    }),
  );
  const beginning = body.suppressBeginningBalance ? '' : t.translate('Beginning-Balance');
  return table({
    title: 'Ledger',
    about: [title, body.detailId ? found[0]?.detail : '', ...narrowedBy(context, body)],
    rows: ledgerRows(lines, start, context.business.currency, beginning, body.gridOptions),
    columns: columnsOf(title),
    carry: true,
  });
}

// These calls ask for no right of their own: reading the lines asks for the ledger's, or for that of the record's card.
definePrint('print/ledger', null, (context, body) =>
  ledgerTable(context, body, (account) => {
    // The lines of a group stand on the accounts below it, so each names its account.
    const nameOf = ({ name, detail }: LedgerRow) =>
      given([name !== account && name, !body.detailId && detail]).join(': ');
    const below = (row: LedgerRow) => given([nameOf(row), row.below]).join(' - ');
    return { ...ledgerColumns, Description: { ...ledgerColumns.Description, below } };
  }),
);

// In a spreadsheet people filter and add up by accounts and sub-accounts.
defineExport('export/ledger', null, (context, body) =>
  ledgerTable(context, body, () => {
    const { Date, Number, ...others } = ledgerColumns;
    return {
      Date,
      Number,
      Account: { text: ({ name }) => name },
      'Sub-Account': { text: ({ detail }) => detail },
      ...others,
      Quantity: { number: ({ quantity }) => quantity, blankZero: true },
    };
  }),
);

const figures = [
  'openingDebit',
  'openingCredit',
  'remainingDebit',
  'remainingCredit',
  'debit',
  'credit',
  'debitBalance',
  'creditBalance',
] as const;

function balanceRows(context: YearContext, body: Body<'report/getTrialBalance'>) {
  const scope = scopeOf(context, body);
  return trialBalance(context.db, scope, context.year.startDate, context.business.currency).map(withBalance);
}
function withBalance<Row extends AccountTurnover>(row: Row) {
  const balance = endBalance(row);
  return { ...row, debitBalance: Math.max(0, balance), creditBalance: Math.max(0, -balance) };
}
type Line = ReturnType<typeof balanceRows>[number];

const pair = (debit: (typeof figures)[number], credit: (typeof figures)[number]): Column<Line> => ({
  band: {
    Debit: { amount: (row) => row[debit], sum: true, blankZero: true },
    Credit: { amount: (row) => row[credit], sum: true, blankZero: true },
  },
});

defineTable(['print/exploreAccounts', 'export/exploreAccounts'], Permission.Reports_14, (context, body) => {
  const below = accountsBelow(balanceRows(context, body), body.accountId).map(withBalance);
  return table({
    title: 'Explore-Accounts',
    about: [body.accountId ? account.get(context, body.accountId).name : '', ...narrowedBy(context, body)],
    rows: gridRows(below, body.gridOptions),
    columns: {
      Account: { text: (row) => row.account.name },
      'Turn-Over': pair('debit', 'credit'),
      Balance: pair('debitBalance', 'creditBalance'),
    },
  });
});

defineTable(['print/trialBalance', 'export/trialBalance'], Permission.Reports_13, (context, body) => {
  const all = balanceRows(context, body);
  const flat = body.level > 10;
  const shown = flat ? atLevel(all, body.level - 10).map(withBalance) : all;
  const kept = shown.filter((row) => isInView(body.viewType, row));
  const found = gridRows(kept, body.gridOptions);
  // Without a filter the sums are those of the whole book, whatever the view leaves out.
  const summed = found.length < kept.length ? found : shown;
  const counted = flat ? summed : highestAccounts(summed, all);
  const total = { ...all[0] };
  for (const figure of figures) {
    total[figure] = sum(
      counted.map((row) => row[figure]),
      currencyPrecision(context.business.currency),
    );
  }

  const count = body.columns ?? 8;
  return table({
    title: 'Trial-Balance',
    about: [
      ...narrowedBy(context, body),
      body.viewType ? { message: accountViews[body.viewType] } : '',
      flat ? `${translatorOf(context).translate('Only')} ${body.level - 10}` : '',
    ],
    paperSize: count > 4 ? 'A4-Landscape' : 'A4-Portrait',
    rows: flat ? found : treeRows(gridRows(kept, { sort: body.gridOptions?.sort }), found, body.expanded),
    columns: {
      Account: { text: (row) => row.account.name, indent: (row) => (flat ? 0 : row.account.level - 1), width: 70 },
      'Opening-Balance': count >= 8 && pair('openingDebit', 'openingCredit'),
      'Beginning-Balance': count >= 6 && pair('remainingDebit', 'remainingCredit'),
      'Turn-Over': pair('debit', 'credit'),
      Balance: count >= 4 && pair('debitBalance', 'creditBalance'),
    },
    emphasis: ({ account: { level } }) => !flat && (level === 1 ? 'top' : level === 2 && 'group'),
    total,
  });
});

/**
 * A tree of accounts as it stands open: the rows that the grid's filter has `found` and their parents, in the order of
 * `all`. A row whose parent is not among these stands at the top.
 */
function treeRows<Row extends { account: { id: number; parentId: number } }>(
  all: Row[],
  found: Row[],
  expanded: number[],
): Row[] {
  const byId = new Map(all.map((row) => [row.account.id, row]));
  const parentOf = (row: Row) => byId.get(row.account.parentId);
  const shown = new Set(found);
  // The loop also reaches the parents that it adds itself.
  for (const row of shown) shown.add(parentOf(row) ?? row);
  const below = new Map<Row | undefined, Row[]>();
  for (const row of all) {
    if (shown.has(row)) below.set(parentOf(row), [...(below.get(parentOf(row)) ?? []), row]);
  }
  const open = new Set(expanded);
  const from = (parent?: Row): Row[] =>
    (below.get(parent) ?? []).flatMap((row) => [row, ...(open.has(row.account.id) ? from(row) : [])]);
  return from();
}
