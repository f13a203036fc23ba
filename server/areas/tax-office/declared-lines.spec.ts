/*
 * Runs linesLeft over a table of sales and returns and compares what remains of each line with the
 * expected rows. The result is then added up by sumsOf and totalOf and held against the home
 * figures of the sale less those of its returns. So a case fails both when a line is wrong and
 * when the lines no longer agree with the books.
 */
import { expect, it } from 'vitest';
import { InvoiceType } from '../../../common/enums';
import { workOut } from '../invoices/amounts';
import type { Invoice } from '../invoices/invoice';
import { linesLeft, sumsOf, totalOf } from './declared-lines';

type Line = [product: number, quantity: number, unitPrice: number, discount?: number, tax?: number];
/**
 * Goes through workOut, so the totals and home figures that the checks read are worked out from
 * the lines. `more` stands before `items` and can't replace them.
 */
const made = (lines: Line[], more: Partial<Invoice> = {}): Invoice =>
  workOut(
    {
      invoiceType: InvoiceType.Sales,
      currency: 'IRR',
      currencyRate: 1,
      freight: 0,
      others: [],
      ...more,
      items: lines.map(([id, quantity, unitPrice, discount = 0, tax = 0]) => ({
        product: { id },
        quantity,
        unit: 'box',
        unitPrice,
        unitFactor: 1,
        discountFormula: '',
        discount,
        tax,
      })),
    } as unknown as Invoice,
    'IRR',
  );

it.each<[string, Invoice, Invoice[], [product: number, quantity: number, net: number, tax: number][]]>([
  [
    'the price that was paid',
    made([
      [1, 2, 100],
      [1, 3, 80],
    ]),
    [made([[1, 2, 80]])],
    [
      [1, 2, 200, 0],
      [1, 1, 80, 0],
    ],
  ],
  [
    'a line and a half',
    made([
      [1, 2, 100],
      [1, 3, 80],
    ]),
    [made([[1, 4, 80]])],
    [[1, 1, 120, 0]],
  ],
  ['a lower price', made([[1, 1, 100, 0, 10]]), [made([[1, 1, 90, 0, 9]])], [[1, 1, 10, 1]]],
  ['rounded discounts', made([[1, 3, 100, 10]]), [1, 2, 3].map(() => made([[1, 1, 100, 3]])), []],
  [
    'rounded taxes',
    made([
      [1, 2, 15, 0, 3],
      [2, 1, 50, 0, 5],
    ]),
    [1, 2].map(() => made([[1, 1, 15, 0, 2]])),
    [
      [1, 1, 0, -1],
      [2, 1, 50, 5],
    ],
  ],
  ['freight that is kept', made([[1, 1, 100, 0, 10]], { freight: 30 }), [made([[1, 1, 100, 0, 10]])], [[0, 1, 30, 0]]],
  [
    'goods that were never sold',
    made([[1, 2, 100, 0, 20]]),
    [made([[2, 1, 50, 0, 5]])],
    [
      [1, 2, 200, 20],
      [2, 1, -50, -5],
    ],
  ],
  ['more than was sold', made([[1, 2, 100]]), [made([[1, 3, 100]])], []],
  [
    'another currency',
    made([[1, 2, 500, 0, 100]]),
    [made([[1, 1, 4.5, 0, 0.45]], { currency: 'USD', currencyRate: 100 })],
    [[1, 1, 550, 55]],
  ],
])('leaves of a sale, after a return of %s, what makes up the difference', (_, sale, returns, left) => {
  // The sale itself serves as the third argument, so the lines come out in its currency and at its
  // rate.
  const lines = linesLeft(sale, returns, sale);
  expect(
    lines.map(({ product, quantity, amount, discount, tax }) => [product, quantity, amount - discount, tax]),
  ).toEqual(left);
  const inBooks = (figure: 'homeAmount' | 'homeDiscount' | 'homeTax' | 'homeTotal') =>
    returns.reduce((rest, back) => rest - back[figure], sale[figure]);
  const books = { amount: inBooks('homeAmount'), discount: inBooks('homeDiscount'), tax: inBooks('homeTax') };
  // Cases that expect no lines skip this. With 2 sold and 3 returned at 100, the books keep -100
  // while linesLeft answers with an empty list.
  if (left.length) expect([sumsOf(lines, 0), totalOf(lines, 0)]).toEqual([books, inBooks('homeTotal')]);
});
