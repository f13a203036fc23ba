/*
 * Runs one shared invoice through the totals and the line values at two decimals, and tables of
 * cases through discounts and percents.
 */
import { expect, it } from 'vitest';
import { discountOf, invoiceTotals, lineValues, percentFor } from './invoice-arithmetic';

const invoice = {
  items: [
    { quantity: 3, unitPrice: 10.005, discount: 0.1, tax: 2.694 },
    { quantity: 1, unitPrice: 2, discount: 0.2, tax: 0 },
  ],
  freight: 7,
  others: [
    { amount: 50, add: true },
    { amount: 20.1, add: false },
  ],
};

it('rounds each line and adds without a remainder', () => {
  expect(invoiceTotals(invoice, 2)).toEqual({
    amount: 32.02,
    discount: 0.3,
    tax: 2.69,
    freight: 7,
    additions: 50,
    deductions: 20.1,
    other: 29.9,
    total: 71.31,
  });
});

it('shares freight and other costs by net, so that the values are the total less tax', () => {
  // Freight and other costs, 36.9, fall on nets of 29.92 and 1.8 as 34.81 and 2.09.
  expect(lineValues(invoice, 2)).toEqual([64.73, 3.89]);
});

it.each([
  ['10%', 3.01],
  ['2.555', 2.56],
  ['', 0],
  ['ten', 0],
])('a discount of "%s" on 30.05 is %d', (formula, discount) => {
  expect(discountOf(formula, 30.05, 2)).toBe(discount);
});

it.each([
  ['the roundest', undefined, 7.2],
  ['the likely one', 7.25, 7.25],
  ['none that comes to another amount', 9, 7.2],
])('takes for the percent of a small amount %s', (_, likely, percent) => {
  // 7 percent gives 0.70, so 7.2 is the roundest to give 0.72; 7.25 does too, but 9 gives 0.90.
  expect(percentFor(0.72, 9.99, 2, likely)).toBe(percent);
});
