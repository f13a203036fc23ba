/*
 * Founds the same demo company twice in memory, once with periodic and once with perpetual books,
 * and holds its reports against one another over three periods. The trial balance has to balance
 * and match the ledgers, the balance sheet has to close with the profit of the statement, and the
 * projects have to share out that profit without a remainder. At the end the two methods are
 * compared. The cases read the companies that beforeAll made and book nothing, so their order does
 * not matter.
 */
import { beforeAll, expect, it } from 'vitest';
import { AccountingMethod, TransactionType } from '../../common/enums';
import { type AccountBalanceNode, profitAndLossRows } from '../../common/statements';
import '../areas/documents/account';
import '../areas/documents/document';
import { yearAround } from '../demo/account';
import { foundCompany } from '../demo/company';
import { ledgerLines, stagesOf, trialBalance } from '../ledger/reports';
import { openBook } from '../store/book';
import { createBook, emptyBusiness, readBusiness, readYears } from '../store/business';
import { balanceSheet, profitAndLoss, profitOf, type StatementBooks } from './statements';

const { Periodic, Perpetual } = AccountingMethod;
const companies = new Map<AccountingMethod, StatementBooks>();

beforeAll(() => {
  for (const accountingMethod of [Periodic, Perpetual]) {
    const [db, key] = [openBook(':memory:'), 'abcdefghjk'];
    createBook(db, key, { ...emptyBusiness, accountingMethod }, yearAround(new Date(2026, 11, 26)), 'fa');
    const books = { db, business: readBusiness(db, key), year: readYears(db, key)[0] };
    foundCompany(books, '2026-12-26');
    companies.set(accountingMethod, books);
  }
}, 120_000);

const sum = <T>(rows: T[], figure: (row: T) => number) => rows.reduce((total, row) => total + figure(row), 0);

it.each([
  ['the whole year', '2026-03-21', '2027-03-20'],
  ['its first day', '2026-03-21', '2026-03-21'],
  ['days that begin and end inside months', '2026-05-07', '2026-10-13'],
])(
  'the reports of the demo company agree over %s, with periodic and perpetual books',
  (_, start, end) => {
    const profits = [...companies].map(([method, books]) => {
      const { db, year } = books;
      const projects = db.all<{ id: number }>('SELECT id FROM project').map(({ id }) => id);
      const scope = { year: year.number, start, end, projectId: 0, stages: stagesOf(true, true, false) };

      const tops = trialBalance(db, scope, year.startDate, 'IRR').filter(({ account }) => !account.parentId);
      // An empty ledger would also pass the two checks for zero below; this one shows that
      // something was booked.
      expect(sum(tops, (row) => row.debit)).toBeGreaterThan(0);
      expect(sum(tops, (row) => row.debit - row.credit)).toBe(0);
      expect(sum(tops, (row) => row.remainingDebit - row.remainingCredit)).toBe(0);

      // Project 0 stands for all projects and -1 for what was booked on none, so both special
      // values are tried beside a real project.
      for (const projectId of [0, projects[0], -1]) {
        const rows = trialBalance(db, { ...scope, projectId }, year.startDate, 'IRR').filter(
          ({ account }) => account.level > 1,
        );
        const ends = rows.map(({ account }) => {
          const lines = ledgerLines(
            db,
            { ...scope, projectId, start: year.startDate, accountId: account.id, detailId: 0 },
            'IRR',
          );
          return sum(lines, ({ type, amount }) => (type === TransactionType.Debit ? amount : -amount));
        });
        // The ledger runs from the first day of the year, while the trial balance splits the same
        // lines into the balance before the start and the turnover since, so its two parts are
        // added.
        expect(ends).toEqual(rows.map((row) => row.remainingDebit - row.remainingCredit + row.debit - row.credit));
      }

      const sheet = balanceSheet(books, { start, end });
      expect(sheet.assets).toBe(sheet.liabilities + sheet.equity + sheet.profitOrLoss);
      // The sheet counts from the opening whatever start it is given, so its result is compared
      // with a statement that has no start either.
      expect(sheet.profitOrLoss).toBe(profitAndLoss(books, { end }).profitOrLoss);

      const statement = profitAndLoss(books, { start, end });
      const rows = profitAndLossRows(statement, method === Periodic, String);
      expect(sum(rows, (row: AccountBalanceNode) => row.totalBalance)).toBe(statement.profitOrLoss);

      const byProject = [-1, ...projects].map((projectId) => profitOf(books, { start, end, projectId }).profit);
      expect(sum(byProject, Number)).toBe(statement.profitOrLoss);
      return { assets: sheet.assets, byProject };
    });
    // Stock is costed alike under both methods.
    expect(profits[0]).toEqual(profits[1]);
  },
  60_000,
);
