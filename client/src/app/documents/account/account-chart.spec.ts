/*
 * Applies one change at a time to a small chart of five accounts and compares the whole tree,
 * written as one line, with what is expected.
 */
import { MainAccountType } from '@common/enums';
import { Account } from '@core/models/account';
import { AccountChart } from './account-chart';

const { Assets, Liabilities } = MainAccountType;
const account = (id: number, parentId: number, more = {}) => new Account({ id, parentId, name: `A${id}`, ...more });
/**
 * Writes 3:2a(4:3a) for account 3 on level 2 under Assets with account 4 below it. Any type but
 * Assets is written as l.
 */
const outline = ({ id, level, mainAccountType, children }: Account): string =>
  `${id}:${level}${mainAccountType === Assets ? 'a' : 'l'}${children.length ? `(${children.map(outline).join(' ')})` : ''}`;

it.each<[string, (chart: AccountChart, byId: Account[]) => void, string]>([
  ['a new account', (chart) => chart.take(account(6, 4)), '1:1a(3:2a(4:3a(6:4a))) 2:1l(5:2l)'],
  ['a move, with all below it', (chart) => chart.take(account(3, 5)), '1:1a 2:1l(5:2l(3:3l(4:4l)))'],
  ['a deletion', (chart, byId) => chart.remove(byId[4]), '1:1a(3:2a) 2:1l(5:2l)'],
  ['a merge', (chart, byId) => chart.remove(byId[3], byId[2]), '1:1a 2:1l(4:2l 5:2l)'],
  [
    'all that others have changed',
    (chart) => chart.renew([account(1, 0, { level: 1 }), account(2, 0, { level: 1 }), account(5, 1), account(6, 5)]),
    '1:1a(5:2a(6:3a)) 2:1a',
  ],
])('follows %s', (_, change, expected) => {
  const tops = [
    account(1, 0, { level: 1, mainAccountType: Assets }),
    account(2, 0, { level: 1, mainAccountType: Liabilities }),
  ];
  const chart = new AccountChart([...tops, account(3, 1), account(4, 3), account(5, 2)]);
  // The account put in front makes each index equal its id, so byId[4] is account 4.
  change(chart, [account(0, 0), ...chart.accounts]);
  // Reads the first two objects, so a renewal has to keep them and not replace them.
  expect(tops.map(outline).join(' ')).toBe(expected);
});
