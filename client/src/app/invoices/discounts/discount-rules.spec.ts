/*
 * Checks how discount rules are proposed, combined and spread over invoice lines. Most cases build
 * lines, give them a TakenRules and call calcTotals, on which they rely to apply the rules again
 * after each change. Passing the lines to the TakenRules constructor makes them count as already
 * discounted by these rules; without them the rules start afresh. The expectations look either at
 * the discount, which is an amount, or at its formula, which may be a percent.
 */
import { DiscountItemType as Scope } from '@common/discount-scope';
import { DiscountItem } from '@core/models/discount-item';
import { Product } from '@core/models/product';
import type { InvoiceLines } from '../lines/invoice-lines';
import { linesOf } from '../testing';
import { proposedRules, TakenRules, withRule } from './discount-rules';

const rule = (type: Scope, more = {}) => new DiscountItem({ type, ...more });
/**
 * Rules taken this way have no earlier state, so their first run clears the discounts of the lines
 * they cover.
 */
const take = (lines: InvoiceLines, rules: DiscountItem[]) => {
  lines.rules = new TakenRules(rules);
  lines.calcTotals();
};
/**
 * With a quantity of 1 the line's amount equals its unit price, which keeps the sums below easy to
 * follow.
 */
const line = (id: number, unitPrice: number, path = '', discount = 0) => ({
  product: new Product({ id, category: path ? { path } : null }),
  quantity: 1,
  unitPrice,
  discount,
});

it.each([
  [[Scope.Product, Scope.AllContacts, Scope.Contact, Scope.Contact], [2]],
  [[Scope.AllContacts, Scope.ContactCategory], [1]],
  [
    [Scope.Product, Scope.ProductCategory, Scope.Product],
    [0, 2],
  ],
  [[Scope.AllProducts, Scope.AllProducts], [0]],
  [[], []],
])('proposes of the scopes %j those at %j', (scopes, places) => {
  const offered = scopes.map((scope) => rule(scope));
  // Places are found by identity, so two rules of the same scope can be told apart: of the contact
  // rules at 2 and 3 only the first is proposed.
  expect(proposedRules(offered).map((one) => offered.indexOf(one))).toEqual(places);
});

it('lets a rule for contacts stand alone, and those for products together', () => {
  const [contact, product, category] = [Scope.Contact, Scope.Product, Scope.ProductCategory].map((one) => rule(one));
  expect(withRule([contact], category)).toEqual([category]);
  expect(withRule([category], product)).toEqual([category, product]);
  expect(withRule([category, product], contact)).toEqual([contact]);
});

// The lines come to 800, so 10% is 80. A limit of 50 is below that and is shared as 31.25 and
// 18.75, rounded to 31 and 19; a limit of 90 leaves the percent. An amount of 5000 is cut to the
// gross, and 4,000,000 at a rate of 500,000 makes 8, shared as 5 and 3.
it.each([
  [{ percent: 10, amount: 50 }, {}, ['31', '19']],
  [{ percent: 10, amount: 90 }, {}, ['10%', '10%']],
  [{ percent: 10 }, {}, ['10%', '10%']],
  [{ amount: 5000 }, {}, ['500', '300']],
  [{}, {}, ['', '']],
  [{ amount: 4_000_000 }, { currency: 'USD', currencyRate: 500_000 }, ['5', '3']],
])('spreads a rule of %j over an invoice %j', (given, invoice, formulas) => {
  const lines = linesOf({ ...invoice, items: [line(1, 500, '', 7), line(2, 300)] });
  // The 99% rule stands first but must have no effect, since a rule for contacts goes before those
  // for products.
  take(lines, [rule(Scope.AllProducts, { percent: 99 }), rule(Scope.Contact, given)]);
  expect(lines.items.map((row) => row.discountFormula)).toEqual(formulas);
});

it('gives each line the narrowest rule for its product, and leaves the others their discount', () => {
  const items = [line(1, 100, 'Drinks'), line(2, 100, 'Drinks : Cold'), line(3, 100, 'Drinks2', 7), line(4, 100)];
  const rules = [
    rule(Scope.ProductCategory, { productCategoryPath: 'Drinks', percent: 50, amount: 20 }),
    rule(Scope.Product, { product: { id: 1 }, percent: 10 }),
  ];
  const lines = linesOf({ items });
  take(lines, rules);
  // The first line takes its product's 10% although the category rule is listed earlier; the
  // second has 50% cut to 20. Drinks2 merely begins like Drinks and is not within it, so its 7
  // stays.
  expect(lines.items.map((row) => row.discount)).toEqual([10, 20, 7, 0]);
  take(lines, [rule(Scope.AllProducts, { amount: 3 }), ...rules]);
  // The wider rule now reaches the last two lines and replaces the 7: 10 + 20 + 3 + 3 = 36.
  expect(lines.totals.discount).toBe(36);
});

it('lets its rules follow the quantities, but not over a discount that somebody has typed', () => {
  const lines = linesOf({ items: [line(1, 1000), line(2, 1000)] });
  const [first, second] = lines.items;
  const discounts = () => (lines.calcTotals(), lines.items.map(({ discount }) => discount));
  take(lines, [rule(Scope.AllContacts, { percent: 10, amount: 300 })]);
  expect(discounts()).toEqual([100, 100]);
  first.quantity = 5;
  // The gross is 6000, so 10% would be 600; the limit of 300 is shared five to one.
  expect(discounts()).toEqual([250, 50]);
  second.setDiscount('7');
  // A typed line leaves the sharing, and its amount no longer counts in the gross: the first line
  // alone gets the 300.
  expect(discounts()).toEqual([300, 7]);
  first.quantity = 1;
  expect(discounts()).toEqual([100, 7]);
  first.setDiscount('');
  // An emptied discount counts as typed too. The second count shows that the rule does not come
  // back later.
  expect([discounts(), discounts()]).toEqual([
    [0, 7],
    [0, 7],
  ]);
});

it('leaves the discounts of a stored sale alone where nobody knows on which terms it got them', () => {
  const lines = linesOf({ items: [line(1, 1000, '', 30), line(2, 1000)] });
  lines.rules = new TakenRules([rule(Scope.AllProducts, { percent: 5, termsUnknown: true })], lines);
  lines.items[1].quantity = 2;
  lines.calcTotals();
  // Known terms would have given 50 and 100 here.
  expect(lines.items.map(({ discount }) => discount)).toEqual([30, 0]);
});

it('gives a stored line that was left out no discount when another one changes', () => {
  // The 50 is just what 5% of 1000 gives, so this line counts as discounted by the rule; the
  // second has no discount and is noted as left out.
  const lines = linesOf({ items: [line(1, 1000, '', 50), line(2, 1000)] });
  lines.rules = new TakenRules([rule(Scope.AllProducts, { percent: 5 })], lines);
  lines.items[0].quantity = 2;
  lines.calcTotals();
  expect(lines.items.map(({ discount }) => discount)).toEqual([100, 0]);
  // Nor when it is changed itself in a form of its own, as on a phone.
  lines.items[1] = Object.assign(lines.items[1].clone(), { quantity: 2 });
  // Left-out lines are remembered by row key and product id, so the clone has to keep its key to
  // stay without a discount.
  lines.calcTotals();
  expect(lines.items.map(({ discount }) => discount)).toEqual([100, 0]);
});

it.each([
  ['whose rule was deleted', '15%', 150, ''],
  ['whose product has come into a discounted category', '7%', 70, 'Drinks'],
])('keeps the discount of a stored line %s when another one changes', (_, discountFormula, discount, path) => {
  const stored = { ...line(1, 1000, path, discount), discountFormula };
  // The id matters: without one, a rule with an amount is taken to have given any discount it
  // finds, and the Drinks case would not be compared. Here 20% makes 200, not 70, so that line is
  // left out.
  const lines = linesOf({ id: 5, items: [stored, { ...line(2, 1000, '', 70), discountFormula: '7%' }] });
  const category = rule(Scope.ProductCategory, { productCategoryPath: 'Drinks', percent: 20, amount: 500 });
  const rules = new TakenRules([category, rule(Scope.AllProducts, { percent: 7 })], lines);
  lines.rules = rules;
  const [first, second] = lines.items;
  second.quantity = 3;
  lines.calcTotals();
  expect([first.discount, second.discount]).toEqual([discount, 210]);
  first.quantity = 2;
  lines.calcTotals();
  // The line keeps its own percent, which follows its quantity: 15% of 2000 is 300.
  expect([first.discount, rules.storedDiscount(first)]).toEqual([2 * discount, discountFormula]);
});

const limited = { percent: 10, amount: 300 };

it.each([
  [[rule(Scope.AllContacts, limited)], ['100', '7%', '100']],
  [[rule(Scope.AllContacts, { percent: 10 })], ['10%', '7%', '10%']],
  [
    [rule(Scope.Product, { ...limited, product: { id: 1 } }), rule(Scope.AllProducts, { percent: 2 })],
    ['100', '7%', '2%'],
  ],
])('stores no percent that would lose its limit (case %#)', (given, formulas) => {
  const lines = linesOf({ items: [line(1, 1000), line(2, 1000), line(3, 1000)] });
  const rules = new TakenRules(given);
  lines.rules = rules;
  // All three lines make 3000, whose 10% equals the limit of 300 without exceeding it, so the
  // formulas are still percents; only storedDiscount turns them into amounts.
  lines.calcTotals();
  lines.items[1].setDiscount('7%');
  lines.calcTotals();
  expect(lines.items.map((row) => rules.storedDiscount(row))).toEqual(formulas);
});
