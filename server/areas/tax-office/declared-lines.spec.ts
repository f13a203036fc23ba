import { expect, it } from 'vitest';
import { InvoiceType } from '../../../common/enums';
import { workOut } from '../invoices/amounts';
import type { Invoice } from '../invoices/invoice';
import { linesLeft } from './declared-lines';

type Line = [product: number, quantity: number, unitPrice: number, discount?: number];
const made = (lines: Line[], more: Partial<Invoice> = {}): Invoice =>
  workOut(
    {
      invoiceType: InvoiceType.Sales,
      currency: 'IRR',
      currencyRate: 1,
      freight: 0,
      others: [],
      ...more,
      items: lines.map(([id, quantity, unitPrice, discount = 0]) => ({
        product: { id },
        quantity,
        unit: 'box',
        unitPrice,
        unitFactor: 1,
        discountFormula: '',
        discount,
        tax: 0,
      })),
    } as unknown as Invoice,
    'IRR',
  );

it.each<[string, Invoice, Invoice[], Line[]]>([
  [
    'the price that was paid',
    made([
      [1, 2, 100],
      [1, 3, 80],
    ]),
    [made([[1, 2, 80]])],
    [
      [1, 2, 200],
      [1, 1, 80],
    ],
  ],
  [
    'a line and a half',
    made([
      [1, 2, 100],
      [1, 3, 80],
    ]),
    [made([[1, 4, 80]])],
    [[1, 1, 120]],
  ],
  ['rounded discounts', made([[1, 3, 100, 10]]), [1, 2, 3].map(() => made([[1, 1, 100, 3]])), []],
  ['freight that is kept', made([[1, 1, 100]], { freight: 30 }), [made([[1, 1, 100]])], [[0, 1, 30]]],
  [
    'goods that were never sold',
    made([[1, 2, 100]]),
    [made([[2, 1, 50]])],
    [
      [1, 2, 200],
      [0, 1, -50],
    ],
  ],
  ['more than was sold', made([[1, 2, 100]]), [made([[1, 3, 100]])], []],
  ['another currency', made([[1, 2, 500]]), [made([[1, 1, 5]], { currency: 'USD', currencyRate: 100 })], [[1, 1, 500]]],
])('leaves of a sale, after a return of %s, what makes up the difference', (_, sale, returns, left) => {
  const lines = linesLeft(sale, returns, sale);
  expect(lines.map(({ product, quantity, amount, discount }) => [product, quantity, amount - discount])).toEqual(left);
});
