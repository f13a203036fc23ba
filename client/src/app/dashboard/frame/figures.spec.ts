/*
 * Checks the figures and ticks behind the dashboard's tiles: ranking accounts, summing per
 * currency, and turning tree ticks into stored codes. The functions are called directly on plain
 * rows, without rendering a component. An English translator is set before each test, since the
 * ranking takes the name of its slice 'Other' from it.
 */
import '@common/localization/all-texts';
import { MainAccountType, TransactionType } from '@common/enums';
import { Translator, useTranslator } from '@common/localization/translator';
import { topAccounts, totalsByCurrency } from './figures';
import { ticked, tickedCodes } from './ticks';

beforeEach(() => useTranslator(new Translator('en')));

// The amounts are debit balances; those below zero are credits.
it.each([
  [MainAccountType.Expenses, [10, 50, 30, 40, 20], 3, 150, 'b 50, d 40, c 30, Other 30'],
  [MainAccountType.Expenses, [10, 20, 30], 3, 60, 'c 30, b 20, a 10'],
  [MainAccountType.Expenses, [-200, 500, 0], undefined, 300, 'b 500, a -200'],
  [MainAccountType.Revenue, [-70, 20], 3, 50, 'a 70, b -20'],
  [MainAccountType.Expenses, [0, 0], 3, 0, 'a 0, b 0'],
])('ranks the accounts of group %d with the balances %j', (group, balances, count, total, slices) => {
  // Rows carry an unsigned balance and its side, so the sign is split off: for revenue, -70
  // becomes a credit of 70 and ranks as 70, while the debit of 20 counts as -20.
  const rows = balances.map((balance, place) => ({
    account: { name: 'abcde'[place] },
    balance: Math.abs(balance),
    balanceType: balance < 0 ? TransactionType.Credit : TransactionType.Debit,
  }));
  const top = topAccounts(rows, group, count, 'IRR');
  expect([top.total, top.points.map(({ name, amount }) => `${name} ${amount}`).join(', ')]).toEqual([total, slices]);
});

it('never adds amounts of different currencies', () => {
  const rows = [
    { currency: 'USD', amount: 0.1 },
    { currency: 'IRR', amount: 5000 },
    { currency: 'USD', amount: 0.2 },
  ];
  // Plain 0.1 + 0.2 gives 0.30000000000000004, so this also needs sums rounded to the currency's
  // precision.
  expect(totalsByCurrency(rows)).toEqual([
    { currency: 'USD', sum: 0.3, count: 2 },
    { currency: 'IRR', sum: 5000, count: 1 },
  ]);
});

it('counts a group as ticked by its entries, whatever it was itself', () => {
  const node = (id: number, pid: number, selected: boolean) => ({ id, pid, selected, title: '' });
  const nodes = [node(1, 0, true), node(11, 1, true), node(12, 1, false), node(2, 0, false), node(21, 2, true)];
  expect(ticked(nodes).map(({ id }) => id)).toEqual([11, 2, 21]);
});

it.each([
  [['*'], true, '1 2', '* 1 2'],
  [['7'], true, '1 2', '* 1 2'],
  [['*'], true, '2', '2'],
  [['7'], false, '1 2', '1 2 7'],
  [['*'], false, '2', '*'],
  [['*', '1', '2', '7'], false, '2', '2 7'],
])('makes of %j, as the member sees all or not (%s) and ticks %s: %s', (stored, seesAll, ticks, codes) => {
  // The entry '7' gets no node, which makes it the one that the member can't see.
  const nodes = ['*', '1', '2'].map((code) => ({
    id: code,
    pid: code === '*' ? 0 : '*',
    code,
    title: '',
    selected: ticks.includes(code),
  }));
  expect(tickedCodes(nodes, stored, seesAll).join(' ')).toBe(codes);
});
