/*
 * Books seven documents into an in-memory ledger once, then checks what the report queries make of
 * them. The tests only read, so they share one database and one account id, and their order
 * doesn't matter. Sums reach the expected figures by two routes: the period summary for whole
 * periods, and the journal lines for loose days or chosen documents. The trial balance and the
 * ledger are checked on the same bookings, so a changed amount, date or order there shifts
 * expectations throughout.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { accountOf, readChart, seedAccounts } from '../kinds/account';
import { openBook } from '../store/book';
import type { Database } from '../store/database';
import '../areas/documents/document';
import { Stage } from '../store/stage';
import { splitRange } from './periods';
import { post } from './posting';
import { type DocumentRange, type ReportScope, ledgerLines, stagesOf, sumAccounts, trialBalance } from './reports';

const year = { number: 1, startDate: '2026-03-21', endDate: '2027-03-20' };
/**
 * Takes every stage and project and sets no document range, so a case that overrides one field
 * tests that filter alone.
 */
const all: ReportScope = {
  year: 1,
  start: year.startDate,
  end: year.endDate,
  projectId: 0,
  stages: stagesOf(true, true, false),
};
let db: Database;
let fees: number;

beforeAll(() => {
  db = openBook(':memory:');
  seedAccounts(db, 'en');
  fees = accountOf(db, AccountType.BankFees);
  const vat = accountOf(db, AccountType.SalesVat);
  // Debits the fees and credits the VAT account with the same amount, so each document balances.
  // `more` is spread last and can add a project or the stage that a closing document closes.
  const book = (date: string, amount: number, type = DocumentType.Normal, more = {}) =>
    post(
      { db, business: { currency: 'IRR' }, year },
      {
        type,
        date,
        description: `Fee of ${amount}`,
        lines: [
          { accountId: fees, type: TransactionType.Debit, amount },
          { accountId: vat, type: TransactionType.Credit, amount },
        ],
        ...more,
      },
    );
  // The order of these calls matters: documents are numbered 1 to 7 in turn, and the range cases
  // select by those numbers.
  book('2026-03-21', 1, DocumentType.Opening);
  book('2026-03-31', 10);
  book('2026-04-01', 100, DocumentType.Normal, { projectId: 5 });
  book('2026-04-21', 1_000);
  book('2026-05-05', 10_000);
  // Both closings fall on the last day, so only their stage can tell them apart.
  book('2027-03-20', 100_000, DocumentType.Closing, { closes: Stage.ClosingTemporaryAccounts });
  book('2027-03-20', 1_000_000, DocumentType.Closing, { closes: Stage.ClosingPermanentAccounts });
});

/**
 * Zeros and empty lists add no condition. With start 2, end 3 and numbers [5], documents 2, 3 and
 * 5 remain: 10 + 100 + 10,000 = 10,110.
 */
const numbers: DocumentRange = { start: 0, end: 0, numbers: [], exceptStart: 0, exceptEnd: 0, exceptNumbers: [] };

describe('sums of accounts', () => {
  // Each amount has a place of its own among the digits, so a sum tells which documents it holds.
  it.each<[string, Partial<ReportScope>, number]>([
    ['the whole year', {}, 1_111_111],
    ['a Persian month', { start: '2026-03-21', end: '2026-04-20' }, 111],
    ['a Gregorian month', { start: '2026-04-01', end: '2026-04-30' }, 1_100],
    ['days within a month', { start: '2026-04-20', end: '2026-04-22' }, 1_000],
    ['from the middle of one month to that of another', { start: '2026-03-25', end: '2026-05-05' }, 11_110],
    ['one project', { projectId: 5 }, 100],
    ['no project', { projectId: -1, end: '2026-04-21' }, 1_011],
    ['without opening and closing', { stages: stagesOf(false, false, false) }, 11_110],
    ['after the temporary accounts are closed', { stages: stagesOf(false, false, true) }, 111_111],
    ['a span of documents and one more', { documentRange: { ...numbers, start: 2, end: 3, numbers: [5] } }, 10_110],
    [
      'all but some documents',
      { documentRange: { ...numbers, exceptStart: 1, exceptEnd: 4, exceptNumbers: [7] } },
      110_000,
    ],
    ['an empty range of documents', { documentRange: numbers }, 1_111_111],
  ])('%s', (_, part, expected) => {
    // An account without turnover is missing from the map, hence the fallback to 0.
    expect(sumAccounts(db, { ...all, ...part }).get(fees)?.debit ?? 0).toBe(expected);
  });

  it('read whole periods from the summary and only the edges from the lines', () => {
    expect(splitRange('2026-03-21', '2027-03-20').edges).toEqual([]);
    // `until` is the first day no longer included, so a range ending on May 10 gives May 11. Only
    // April 21 to 30 is a whole period here.
    expect(splitRange('2026-04-05', '2026-05-10')).toEqual({
      periods: { from: '2026-04-21', until: '2026-05-01' },
      edges: [
        { from: '2026-04-05', until: '2026-04-21' },
        { from: '2026-05-01', until: '2026-05-11' },
      ],
    });
  });
});

describe('the trial balance', () => {
  it('carries sums up the tree, and tells what the year and the period began with', () => {
    const rows = trialBalance(db, { ...all, start: '2026-04-21', end: '2026-05-31' }, year.startDate, 'IRR');
    expect(rows).toHaveLength(readChart(db).length);
    const top = rows.filter(({ account }) => account.level === 1 && account.name === 'Expenses');
    // The period holds 1,000 + 10,000. The 111 carried forward is 1 + 10 + 100 and so includes the
    // opening 1, which is also told separately.
    expect(top).toMatchObject([{ debit: 11_000, credit: 0, openingDebit: 1, remainingDebit: 111, remainingCredit: 0 }]);
    // Adds only the top accounts, because their sums already contain those of the accounts below.
    const sum = (side: 'debit' | 'credit') =>
      rows.reduce((total, row) => (row.account.parentId === 0 ? total + row[side] : total), 0);
    expect(sum('debit')).toBe(sum('credit'));
  });
});

describe('the ledger', () => {
  it('tells the lines of an account and all below it, by date', () => {
    // The lines stand on an account two levels further down, so they are found only if the whole
    // subtree is searched.
    const expenses = readChart(db).find(({ name }) => name === 'Expenses')!.id;
    const lines = ledgerLines(db, { ...all, end: '2026-04-30', accountId: expenses, detailId: 0 }, 'IRR');
    expect(lines.map(({ amount }) => amount)).toEqual([1, 10, 100, 1_000]);
    expect(lines[2]).toMatchObject({
      document: { number: 3, dateTime: '2026-04-01T00:00:00' },
      name: 'Bank fees',
      parentName: 'Financial expenses',
      level: 3,
      projectId: 5,
    });
  });
});
