/*
 * Checks how a line gets, converts and keeps its price, discount and tax while it is edited,
 * stored and opened again. Most figures come from `tea`: a box of 12 pieces sells for 1000 with 10
 * percent tax. Passing the result of `createInvoiceItem` to a new `linesOf` plays the part of
 * storing and opening. Rows are filled by `Object.assign`, which sets the values in the order
 * written, and that order matters, for a product resets its line.
 */
import { InvoiceType } from '@common/enums';
import { Invoice } from '@core/models/invoice';
import { Product } from '@core/models/product';
import { cup, linesOf, tea } from '../testing';

const dollars = { currency: 'USD', currencyRate: 300 };

// A list counts only in the same money: 900 rials are 90 tomans, but in dollars the product's own
// price is converted, 1000 / 300 = 3.33. A bill starts from the purchase cost and its tax, and
// wastage isn't traded, so it bears none.
it.each([
  ['a sale', InvoiceType.Sales, {}, '', 1000, 100],
  ['a sale by a list', InvoiceType.Sales, {}, 'trade', 900, 90],
  ['a sale in dollars by a list in rials', InvoiceType.Sales, dollars, 'trade', 3.33, 0.33],
  ['a sale in tomans by a list in rials', InvoiceType.Sales, { currency: 'IRT', currencyRate: 10 }, 'trade', 90, 9],
  ['a return by a list in dollars', InvoiceType.SalesReturn, dollars, 'export', 2.5, 0.25],
  ['a bill', InvoiceType.Bill, {}, '', 600, 30],
  ['wastage', InvoiceType.Wastage, {}, '', 600, 0],
])('a product brings its price and tax to %s', (_, type, invoice, title, unitPrice, tax) => {
  const priceList = tea.priceList.find((list) => list.title === title) ?? null;
  // The list has to be there before the product, which takes its price the moment it is set. It
  // also makes the quantity 1.
  const row = Object.assign(linesOf(invoice, type).newRow(), { priceList, product: tea });
  expect(row.createInvoiceItem()).toMatchObject({ description: 'Tea', unit: 'box', quantity: 1, unitPrice, tax });
});

it('converts the price with the unit, and loses nothing on the way back', () => {
  const row = Object.assign(linesOf().newRow(), { product: tea, quantity: 6, unit: 'piece' });
  // 1000 / 12 is rounded to 83, while the row goes on knowing the 1000 of the box.
  expect([row.quantity, row.mainQuantity, row.unitPrice]).toEqual([6, 0.5, 83]);
  const [stored] = linesOf({ items: [row.createInvoiceItem()] }).items;
  for (const one of [row, stored]) one.unit = 'box';
  expect([row.unitPrice, stored.unitPrice]).toEqual([1000, 1000]);

  // The price is typed for a box and then converted: 1600 / 12 gives 133. Without the stored
  // `mainPrice`, the way back would end at 12 × 133 = 1596.
  Object.assign(row, { unitPrice: 1600, unit: 'piece' });
  const typed = row.createInvoiceItem();
  expect(typed).toMatchObject({ unitPrice: 133, mainPrice: 1600 });
  const [later] = linesOf({ items: [typed] }).items;
  later.unit = 'box';
  expect(later.unitPrice).toBe(1600);
});

it('keeps a listed price that was rounded for the unit, and knows which prices somebody has typed', () => {
  // 208 is what 2500 / 12 is rounded to. Only the product with that listed price leads back to
  // 2500; for the others the box costs 12 × 208 = 2496.
  const line = { product: tea, unit: 'piece', quantity: 1, unitPrice: 208 };
  const listed = new Product({ ...tea, priceList: [{ title: 'trade', price: 2500, currency: 'IRR' }] });
  const lines = linesOf({ items: [{ ...line, product: listed }, line, { ...line, priceTyped: true }] });
  const { items } = lines;
  for (const row of items) row.unit = 'box';
  expect(items.map(({ unitPrice }) => unitPrice)).toEqual([2500, 2496, 2496]);

  // `fresh` is declared below, so this may be called only after that line.
  const typed = () => [...items, fresh].map(({ priceTyped }) => priceTyped);
  const fresh = Object.assign(linesOf().newRow(), { product: tea });
  expect(typed()).toEqual([false, false, true, false]);
  const before = items[1].unitPrice;
  for (const row of [items[1], fresh]) row.unitPrice = 7;
  expect(typed()).toEqual([false, true, true, true]);
  // Whoever takes the typed price back, or takes one from a list, has typed none.
  items[1].unitPrice = before;
  fresh.givePrice({ price: 900, currency: 'IRR' });
  expect(typed()).toEqual([false, false, true, false]);
  // Once it was saved, the product may have it.
  items[1].unitPrice = 7;
  // The save makes the typed 7 the line's price, so 2496, which was its given price before, now
  // counts as typed.
  lines.saved(new Invoice({ items: items.map((row) => row.createInvoiceItem()) }));
  items[1].unitPrice = before;
  expect(typed()).toEqual([false, true, true, false]);
});

it.each([
  [{}, 'piece'],
  [dollars, 'box'],
])('marks a price only when it is not worth the same as the product’s: %j, by the %s', (invoice, unit) => {
  // The comparison is with the product's price as rounded for this unit and currency, 83 for a
  // piece and 3.33 dollars for a box, so rounding alone marks nothing.
  const row = Object.assign(linesOf(invoice).newRow(), { product: tea, unit });
  expect(row.isPriceChanged()).toBe(false);
  row.unitPrice += 1;
  expect(row.isPriceChanged()).toBe(true);
});

it('marks no price of a product that has none, or none that its reader may know', () => {
  const row = Object.assign(linesOf().newRow(), { product: new Product({ ...tea, salesPrice: 0 }), unitPrice: 5 });
  expect(row.isPriceChanged()).toBe(false);
});

it.each([
  ['another product', [cup]],
  ['no product', [null]],
  ['two others', [cup, new Product({ ...cup, id: 3 })]],
])('gives a stored line back after %s was chosen in it by mistake', (_, mistakes) => {
  // The price, discount and tax differ from what tea would bring, so a line that was merely filled
  // anew would not pass.
  const line = {
    id: 7,
    product: tea,
    unit: 'piece',
    quantity: 3,
    unitPrice: 70,
    discountFormula: '5',
    discount: 5,
    tax: 9,
  };
  const lines = linesOf({ items: [{ ...line, description: 'Green', serialNumbers: ['A1', 'A2', 'A3'] }] });
  const [row] = lines.items;
  const before = row.createInvoiceItem();
  const choose = (product: Product | null) => (row.product = product);
  // With two mistakes in a row, the line that came with the record must be kept, not the first
  // mistake.
  mistakes.forEach(choose);
  choose(tea);
  expect(row.createInvoiceItem()).toEqual(before);

  // Saved with the other product, the line is that one's.
  choose(cup);
  lines.saved(new Invoice({ items: [row.createInvoiceItem()] }));
  choose(tea);
  // The unit starts again at the box, so the whole 1000 is expected and not the 70 of the stored
  // piece.
  expect(row.unitPrice).toBe(tea.salesPrice);
});

it('taxes what the discount leaves, until a tax is typed or another product comes', () => {
  const row = Object.assign(linesOf().newRow(), { product: tea, quantity: 3, discountFormula: '10%' });
  expect(row.createInvoiceItem()).toMatchObject({ amount: 3000, discount: 300, tax: 270, totalAmount: 2970 });
  Object.assign(row, { tax: 5, quantity: 4 });
  // 4000 less 400, and the typed 5: the percentage follows the quantity, the typed tax doesn't.
  expect(row.totalAmount).toBe(3605);
  const later = (type: InvoiceType) => {
    const [stored] = linesOf({ items: [row.createInvoiceItem()] }, type).items;
    return Object.assign(stored, { quantity: 8 }).tax;
  };
  // In a sale the typed 5 holds for any quantity. In a return it belongs to the 4 boxes, so 8 give
  // back twice as much.
  expect([later(InvoiceType.Sales), later(InvoiceType.SalesReturn)]).toEqual([5, 10]);
  row.product = cup;
  expect(row.tax).toBe(0);
  row.setDiscount('281');
  expect(row.fault).toBe('Line-Discount-Too-Large');
});

it.each([
  ['lines have the tax of their day again, or none, as they were sold', 90, [90, 0]],
  ['lines of an invoice without any tax have that of their products', 0, [100, 100]],
])('after tax was turned off and on, %s', (_, tax, turned) => {
  // 90 is 9 percent, not the product's 10, which shows whether the old tax comes back or a new one
  // is reckoned.
  const stored = { product: tea, unit: 'box', quantity: 1, unitPrice: 1000 };
  const lines = linesOf({ items: [{ ...stored, tax }, stored] });
  const toggled = () => {
    lines.toggleTax();
    return lines.items.map((row) => row.tax);
  };
  // The calls run from left to right: the first turns the tax off, the second on again.
  expect([toggled(), toggled()]).toEqual([[0, 0], turned]);
});

it('keeps a tax that was typed while tax was off when it is turned on', () => {
  const lines = linesOf({ items: [] });
  lines.toggleTax();
  const row = Object.assign(lines.newRow(), { product: tea, quantity: 1, tax: 5 });
  lines.items = [row];
  lines.toggleTax();
  // The product's percent would make 100, but a line's own tax comes first.
  expect(row.tax).toBe(5);
});

it('keeps the figures of a stored line, whose tax goes on at the percent that it had', () => {
  const stored = { product: tea, unit: 'box', quantity: 2, unitPrice: 800, discount: 100 };
  const { items } = linesOf({
    items: [
      { ...stored, tax: 135 },
      { ...stored, tax: 0 },
    ],
  });
  expect(items.map(({ totalAmount }) => totalAmount)).toEqual([1635, 1500]);
  for (const row of items) {
    row.usePriceList(tea.priceList[0]);
    row.quantity = 1;
  }
  // The stored price of 800 outlasts the price list and the discount stays an amount: 9 percent of
  // 800 - 100 is 63. A stored tax of nothing stays nothing.
  expect(items.map(({ tax }) => tax)).toEqual([63, 0]);
  // The tax is 9 % of 333, rounded.
  const [small] = linesOf({ items: [{ ...stored, quantity: 1, unitPrice: 333, discount: 0, tax: 30 }] }).items;
  small.quantity = 1000;
  // Scaling the rounded 30 would give 30,000; the line has to find the 9 percent behind it.
  expect(small.tax).toBe(29_970);
});
