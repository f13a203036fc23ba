/*
 * Checks the running balance of ledger lines: one set of four is cut at different days, with and
 * without the sum of the earlier lines, and each balance is compared as side and amount.
 */
import { TransactionType } from '@common/enums';
import { LedgerTransaction } from './ledger-transaction';

const { Debit, Credit } = TransactionType;
/**
 * The day doubles as the document's id, which must not be 0: `calcBalance` takes such a line for a
 * carried balance.
 */
const line = (day: number, type: TransactionType, amount: number) =>
  new LedgerTransaction({ document: { id: day, dateTime: new Date(2026, 4, day) }, type, amount });

it.each([
  [1, true, ['Debit 0.1', 'Debit 0.3', 'Credit 0', 'Credit 5']],
  [3, true, ['Debit 0.3', 'Credit 0', 'Credit 5']],
  [3, false, ['Credit 0.3', 'Credit 5.3']],
])('runs the balance from day %d on, carrying what lies before: %s', (day, carry, balances) => {
  const all = [line(1, Debit, 0.1), line(2, Debit, 0.2), line(3, Credit, 0.3), line(4, Credit, 5)];
  const lines = LedgerTransaction.since(all, new Date(2026, 4, day), carry);
  expect(lines.map(({ balance, balanceType }) => `${TransactionType[balanceType]} ${balance}`)).toEqual(balances);
});
