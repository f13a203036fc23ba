import { MainAccountType, TransactionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { type YearContext, yearQuery } from '../../http/calls';
import { type Account, pathOf, readChart } from '../../kinds/account';
import { signedAmount } from '../../ledger/faults';
import { inScope, rollUp, type Sides, sumAccounts } from '../../ledger/reports';
import { amountOf } from '../../store/units';
import { scopeOf, scopesByYear } from '../reports/report';

// These figures come from the trial balance, so its right grants them.
const right = Permission.Reports_13;
/** In a closed year the tiles still show what it earned and spent, and where its accounts stood. */
const beforeClosing = { includeClosingDocument: false };

const balanceRow = ({ business }: YearContext, account: Account, { debit, credit }: Sides) => ({
  account,
  balance: amountOf(Math.abs(debit - credit), business.currency),
  balanceType: debit < credit ? TransactionType.Credit : TransactionType.Debit,
});

/** The accounts of a group on which something was booked, each without the amounts of those below it. */
yearQuery('report/getTrialBalanceItems', right, (context, body) => {
  const years = scopesByYear(context, { ...body, ...beforeClosing });
  const sums = sumAccounts(context.db, ...years.map(([, scope]) => scope));
  return readChart(context.db)
    .filter(({ id, mainAccountType }) => mainAccountType === body.mainAccountType && sums.has(id))
    .map((account) => balanceRow(context, account, sums.get(account.id)!));
});

const creditGroups = [
  MainAccountType.Liabilities,
  MainAccountType.Equity,
  MainAccountType.Sales,
  MainAccountType.Revenue,
];

/** What each day added to a group, counted on the side on which the group grows. */
yearQuery('report/getBalanceByDay', right, (context, body) => {
  const { sql, values } = inScope(scopeOf(context, { ...body, ...beforeClosing }));
  // CROSS makes the database find the group's lines first, not all documents of the year.
  const days = context.db.all<{ day: string; units: number }>(
    `SELECT document.dateTime AS day, sum(${signedAmount}) * ? AS units
     FROM account CROSS JOIN journalLine AS line ON line.accountId = account.id
     CROSS JOIN document ON document.id = line.documentId
     WHERE account.mainAccountType = ? AND ${sql.join(' AND ')} GROUP BY 1 ORDER BY 1`,
    creditGroups.includes(body.mainAccountType) ? -1 : 1,
    body.mainAccountType,
    ...values,
  );
  return days.map(({ day, units }) => ({
    date: `${day}T00:00:00`,
    balance: amountOf(units, context.business.currency),
  }));
});

/** The balances of the accounts with these paths, each with all accounts below it. */
yearQuery('report/getAccountBalance', right, (context, body) => {
  const chart = readChart(context.db);
  const sums = rollUp(chart, sumAccounts(context.db, scopeOf(context, { ...body, ...beforeClosing })));
  const wanted = new Set(body.accounts);
  return chart
    .filter((account) => wanted.has(pathOf(account)))
    .map((account) => balanceRow(context, account, sums.get(account.id)!));
});
