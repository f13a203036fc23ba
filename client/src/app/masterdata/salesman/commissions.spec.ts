import { filterTest, type FilterOperation } from '@common/filter';
import { Salesman } from '@core/models/salesman';
import { Commissions } from './commissions';

const items = [
  { productId: 1, salesPercent: 5, salesReturnPercent: 7 },
  { productId: 2, salesPercent: 8 },
  { categoryId: 3, salesPercent: 5 },
];

it('keeps what is typed into rows in the salesman, and nothing for a row that was emptied', () => {
  const salesman = new Salesman({ items });
  const commissions = new Commissions(salesman, 'productId');
  const [first, second, third] = [1, 2, 3].map((id) => commissions.row({ id }));
  expect([second.salesPercent, second.salesReturnPercent, third.salesPercent]).toEqual([8, null, null]);
  first.salesPercent = -1;
  second.salesPercent = null;
  third.salesReturnPercent = 0;
  expect(salesman.items).toMatchObject([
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
  const filter = new Commissions(new Salesman({ items }), 'productId').filter('salesPercent', operation, value);
  expect([1, 2, 3].filter((id) => filterTest(filter)({ id }))).toEqual(expected);
});
