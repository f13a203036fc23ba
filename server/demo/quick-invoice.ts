/*
 * Sets up the sales counter: a tree of quick-access folders and a handful of discounts spread
 * around today. Both pick from demo.cast by position, so the products and customers must have been
 * added before. The tree is written as JSON straight into the settings table, while the discounts
 * go through demo.add.
 */
import { DiscountItemType } from '../../common/discount-scope';
import { CategoryType } from '../../common/enums';
import { discountItem } from '../areas/quick-invoice/discount-item';
import { addDays } from '../ledger/periods';
import type { Row } from '../records/fields';
import { type Demo, million } from './demo';

/** The counter's folders of best sellers, and discounts that are over, in force and to come. */
export function addCounter(demo: Demo): void {
  const { books, cast, today } = demo;
  const ids = (from: number, to: number) => cast.products.slice(from, to).map(({ id }) => id);
  const folder = (name: string, items: number[]) => ({ name, folders: [], items });
  // The ranges follow the categories of the goods: 0 to 11 are the first, 12 to 23 the second, and
  // the rest, from 24 on, lie loose at the root.
  const folders = [folder('ابزار برقی', ids(0, 8)), folder('ابزار دستی', ids(12, 20))];
  const tree = { name: 'Root', folders, items: ids(24, 34) };
  books.db.run('INSERT INTO keyedSetting VALUES (?, ?)', 'quickAccess', JSON.stringify(tree));

  // Days are counted from today: [-60, -30] is over, [-10, 20] is in force and [15, 22] has yet to
  // begin. Both ends fall at midnight, at the start of their day.
  const add = (title: string, [from, to]: number[], rule: Partial<Row<typeof discountItem.fields>>) =>
    demo.add(discountItem, {
      title,
      validFrom: `${addDays(today, from)}T00:00:00`,
      validTo: `${addDays(today, to)}T00:00:00`,
      ...rule,
    });
  const { Product, ProductCategory, AllProducts, Contact, AllContacts } = DiscountItemType;
  const services = demo.rootCategory(CategoryType.Service) as never;
  add('حراج پایان فصل', [-60, -30], { type: AllProducts, percent: 7 });
  add('کالای ماه', [-10, 20], { type: Product, product: cast.products[0] as never, percent: 10 });
  add('خدمات کارگاه', [-20, 40], { type: ProductCategory, category: services, percent: 15, amount: 2 * million });
  add('هدیهٔ مشتری قدیمی', [-5, 25], {
    type: Contact,
    contact: cast.customers[0] as never,
    amount: 5 * million,
    oneTime: true,
  });
  add('جشنوارهٔ سالگرد', [15, 22], { type: AllContacts, percent: 5, amount: 20 * million });
}
