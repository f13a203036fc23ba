/*
 * Checks Commissions on three items, two by product and one by category. The first test writes
 * through grid rows and looks at the list behind them; the second applies the built filter to ids.
 */
import { filterTest, type FilterOperation } from '@common/filter';
import { deepClone } from '@core/models/model';
import { SalesmanItem } from '@core/models/salesman';
import { Commissions } from './commissions';

const items = [
  { productId: 1, salesPercent: 5, salesReturnPercent: 7 },
  { productId: 2, salesPercent: 8 },
  { categoryId: 3, salesPercent: 5 },
].map((item) => new SalesmanItem(item));

it('keeps what is typed into rows, and nothing for a row that was emptied', () => {
  // Commissions changes the list it is given, so the test works on a copy and leaves items whole
  // for the other test.
  const kept = deepClone(items);
  const commissions = new Commissions(kept, 'productId');
  const [first, second, third] = [1, 2, 3].map((id) => commissions.row({ id }));
  expect([second.salesPercent, second.salesReturnPercent, third.salesPercent]).toEqual([8, null, null]);
  first.salesPercent = -1;
  // Its return percentage is unset already, so the item now holds nothing and leaves the list.
  second.salesPercent = null;
  third.salesReturnPercent = 0;
  expect(kept).toMatchObject([
    { productId: 1, salesPercent: -1, salesReturnPercent: 7 },
    { categoryId: 3, salesPercent: 5 },
    { productId: 3, salesPercent: -1, salesReturnPercent: 0 },
  ]);
});

it.each<[FilterOperation, unknown, number[]]>([
  ['=', 5, [1]],
  ['=', 6, []],
  ['=', 0, [1, 2, 3]],
  ['between', [5, 8], [1, 2]],
  ['between', [6, null], [2]],
])('narrows the products by a percentage %s %j', (operation, value, expected) => {
  const filter = new Commissions(items, 'productId').filter('salesPercent', operation, value);
  expect([1, 2, 3].filter((id) => filterTest(filter)({ id }))).toEqual(expected);
});
