/*
 * Checks both ways of summing by period: the journal through `ReportChartData` and one account's
 * ledger through `LedgerPeriodAggregator`. The tests share `words` and the end date, and write
 * amounts with a sign, above zero for debit; these are split into amount and side on the way in
 * and joined again to compare.
 */
import { expect, it } from 'vitest';
import { madeText } from '@common/localization/message';
import { DocumentType, TransactionType } from './enums';
import { LedgerPeriodAggregator, ReportChartData } from './report-periods';

const { Opening, Normal, Closing } = DocumentType;
const words = {
  calendar: 'Persian' as const,
  // Values win over the key, so a description shows just the document numbers: 3 and 12 give
  // "3-12", while "Beginning-Balance", translated without values, stays its key.
  translate: (key?: string | null, ...values: unknown[]) => madeText(values.join('-') || key!),
};
const sideOf = (amount: number) => (amount > 0 ? TransactionType.Debit : TransactionType.Credit);
/** Inside the second Persian month. */
const end = '2026-05-10T00:00:00';

it('sums the journal by months: the opening first, the closing last, debits before credits, accounts by their paths', () => {
  const item = (day: string, documentType: DocumentType, number: number, accountId: number, amount: number) => ({
    date: `${day}T00:00:00`,
    documentType,
    number,
    lastNumber: number,
    accountId,
    amount: Math.abs(amount),
    type: sideOf(amount),
  });
  // Account 11 on level 3 is summed into 10 when level 2 is asked for. Paths are compared as text,
  // so "1,10" comes before "1,2".
  const chart = [
    [1, 0, 1],
    [2, 1, 2],
    [10, 1, 2],
    [11, 10, 3],
  ].map(([id, parentId, level]) => ({ id, parentId, level, name: '' }));
  // Dates up to 04-20 fall into the first Persian month. The line of 04-21 opens the second, whose
  // last day is cut to the end, 05-10.
  const journal = new ReportChartData([
    item('2026-03-22', Closing, 20, 2, -1),
    item('2026-03-25', Normal, 7, 2, -0.1),
    item('2026-04-02', Normal, 3, 2, 5),
    item('2026-04-20', Normal, 12, 11, 4),
    item('2026-04-20', Normal, 12, 2, -0.2),
    item('2026-04-21', Normal, 13, 1, 6),
    item('2026-03-21', Opening, 1, 2, 9),
  ]).setAccounts(chart);
  const rows = journal.getResults(end, 2, 2, words);
  expect(
    rows.map((row) => [row.number, row.date.slice(5, 10), row.description, row.account.id, row.debit - row.credit]),
  ).toEqual([
    [1, '04-20', '1', 2, 9],
    [2, '04-20', '3-12', 10, 4],
    [2, '04-20', '3-12', 2, 5],
    [2, '04-20', '3-12', 2, -0.3],
    [3, '05-10', '13', 1, 6],
    [4, '04-20', '20', 2, -1],
  ]);
});

it.each([
  [
    0,
    [
      [null, 'Beginning-Balance', 0.3],
      [2, 'Text', 0.2],
      [3, 'Text', -0],
      [4, 'Text', -7],
    ],
  ],
  [
    1,
    [
      [null, 'Beginning-Balance', 0.3],
      [1, '2-3', -0],
      [2, '4', -7],
    ],
  ],
  [
    2,
    [
      [null, 'Beginning-Balance', 0.3],
      [1, '2-4', -7],
    ],
  ],
])('runs the balance of a ledger on from what came before, by period %i', (period, expected) => {
  const lines = (
    [
      ['03-21', 0.3],
      ['04-01', -0.1],
      ['04-01', -0.2],
      ['04-05', -7],
    ] as const
  ).map(([day, amount], place) => ({
    id: place,
    document: { id: 50 + place, number: place + 1, dateTime: `2026-${day}T00:00:00`, documentType: Normal },
    description: 'Text',
    type: sideOf(amount),
    amount: Math.abs(amount),
  }));
  const rows = LedgerPeriodAggregator.apply(lines, period, '2026-04-01T00:00:00', end, words);
  // A balance of zero has the credit side, so the minus turns it into -0, which `toEqual` tells
  // apart from 0.
  const signed = rows.map((row) => [
    row.documentNumber,
    row.description,
    row.type === TransactionType.Debit ? row.balance : -row.balance,
  ]);
  expect(signed).toEqual(expected);
});
