/*
 * Checks the figures and filters behind the tax report, the inventory, contact balances and the
 * trial balance on small rows made by hand. Local helpers fill in the fields that a case doesn't
 * vary, and each test compares the resulting amounts, rows or view numbers. Filters are tried with
 * a range of view numbers, so a row that turns up in one view too many fails just as a missing one
 * does.
 */
import { describe, expect, it } from 'vitest';
import { InvoiceType } from '../enums';
import { accountsBelow, atLevel, endBalance, isInView } from './account-balance';
import { isInBalanceView } from './contact-balances';
import { balanceOf, settledIn } from './contact-card';
import { netFigures, taxRows } from './invoice-lines';
import { isInInventoryView, stockFigures } from './product-card';

describe('the tax report', () => {
  const ali = { id: 1, code: '2', displayName: 'Ali', nationalCode: '', registrationNumber: '77' };
  const sara = { id: 2, code: '1', displayName: 'Sara', nationalCode: '', registrationNumber: '' };
  // The discount is fixed at 10, so an amount of 110 is expected below as a net 100, and a
  // returned 100 as -90.
  const line = (
    id: number,
    number: string,
    invoiceType: InvoiceType,
    contact: typeof ali,
    amount: number,
    tax = 0,
  ) => ({
    invoice: { id, number, contactTitle: 'Ali' },
    invoiceType,
    contact,
    product: {},
    quantity: 1,
    amount,
    discount: 10,
    tax,
    totalAmount: amount - 10 + tax,
  });
  // Both lines of invoice 4 merge into 100 + 200 = 300. As text '1000' would come before '99', and
  // invoices 1 and 2 share the number 100, so their ids decide: 800, then 400.
  const lines = [
    line(4, '1000', InvoiceType.Sales, ali, 110, 9),
    line(4, '1000', InvoiceType.Sales, ali, 210),
    line(3, '99', InvoiceType.SalesReturn, ali, 100, 9),
    line(2, '100', InvoiceType.Sales, sara, 410),
    line(1, '100', InvoiceType.Bill, sara, 810),
  ];

  it.each([
    ['sales with their returns', {}, [100, 200, -90, 400]],
    ['purchases', { invoiceType: 1 }, [800]],
    ['contacts with a number', { contactType: 1 }, [100, 200, -90]],
    ['contacts without one', { contactType: 2 }, [400]],
    ['lines with tax', { taxType: 1 }, [100, -90]],
    ['lines without', { taxType: 2 }, [200, 400]],
    ['invoices by their numbers, then their ids', { invoiceType: 2, aggregation: 1 }, [-90, 800, 400, 300]],
    ['contacts by their codes, their returns apart', { aggregation: 2 }, [400, 300, -90]],
  ])('shows %s', (_, choice, amounts) => {
    const rows = taxRows(lines, { invoiceType: 0, contactType: 0, taxType: 0, aggregation: 0, ...choice });
    expect(rows.map((row) => netFigures(row).netAmount)).toEqual(amounts);
  });

  it("names the invoice's title where it is not the contact's name", () => {
    expect([lines[0], lines[3]].map((row) => netFigures(row).contactName)).toEqual(['Ali', 'Sara (Ali)']);
  });
});

const viewsOf = (holds: (view: number) => boolean, count: number) => [...Array(count).keys()].filter(holds);

// A stock equal to its reorder point is already to be ordered (5 at 5), while a point of 0 asks
// for no order even at a stock of 0.
it.each([
  [-1, {}, [0, 1]],
  [0, {}, [0, 3]],
  [5, { reorderPoint: 5 }, [0, 2, 4]],
  [6, { reorderPoint: 5 }, [0, 2]],
  [6, { active: false }, [0, 2]],
  [0, { active: false }, []],
])('a stock of %d with %o stands in the views %j of the inventory', (quantity, more, views) => {
  const product = { active: true, trackQuantity: true, reorderPoint: 0, ...more };
  expect(viewsOf((view) => isInInventoryView({ product, quantity }, view), 5)).toEqual(views);
});

// 50 / 3 is 16.67, which rials round to 17; 3 boxes of 12 make 36.
it('a stock below zero has no average price, and only a second unit a second quantity', () => {
  const product = { mainUnit: 'box', subUnit: 'box', conversionFactor: 1 };
  expect(stockFigures({ product, quantity: -2, amount: -50 }, 'IRR')).toMatchObject({ averagePrice: 0, quantity2: 0 });
  expect(stockFigures({ product: { ...product, conversionFactor: 12 }, quantity: 3, amount: 50 }, 'IRR')).toMatchObject(
    {
      averagePrice: 17,
      quantity2: 36,
    },
  );
  // A factor of 7 without a name for the sub-unit must not count as a second unit.
  const former = { ...product, subUnit: '', conversionFactor: 7 };
  expect(stockFigures({ product: former, quantity: 3, amount: 50 }, 'IRR').hasSubUnit).toBe(false);
});

it.each([
  [5, 2, [0, 1]],
  [2, 5, [0, 2]],
  [5, 5, [0, 3]],
])('a contact with %d debit and %d credit stands in the views %j', (debit, credit, views) => {
  expect(viewsOf((view) => isInBalanceView(balanceOf(credit - debit), view), 4)).toEqual(views);
});

describe('the trial balance', () => {
  const account = (remainingDebit: number, debit: number, credit: number) => ({
    openingDebit: 0,
    openingCredit: 0,
    remainingDebit,
    remainingCredit: 0,
    debit,
    credit,
  });

  it('adds up below an account on which something was booked before there were others below it', () => {
    // The level follows from the id: 1 is the top, 2 and 3 lie below it, and 4 below 3.
    const row = (id: number, parentId: number, [carried, debit, credit]: number[]) => ({
      account: { id, parentId, level: [1, 2, 2, 3][id - 1] },
      ...account(carried, debit, credit),
    });
    // Account 1 keeps what its children don't explain: debit 150.3 - 30.1 - 20 = 100.2, credit 5 -
    // 5 = 0, and the carried 10. Account 4 covers 3 entirely, so 3 leaves no row of its own beside
    // it.
    const all = [row(1, 0, [10, 150.3, 5]), row(2, 1, [0, 30.1, 0]), row(3, 1, [0, 20, 5]), row(4, 3, [0, 20, 5])];
    expect(accountsBelow(all, 0)).toEqual([all[0]]);
    expect(accountsBelow(all, 1)).toEqual([all[1], all[2], row(1, 0, [10, 100.2, 0])]);
    expect(accountsBelow(all, 3)).toEqual([all[3]]);
    expect(atLevel(all, 2)).toEqual([row(1, 0, [10, 100.2, 0]), all[1], all[2]]);
    expect(atLevel(all, 3)).toEqual([row(1, 0, [10, 100.2, 0]), all[1], all[3]]);
  });

  // The last row needs rounding: 0.1 + 0.2 is 0.30000000000000004 in floating point, and toBe
  // would refuse it.
  it.each([
    ['left alone in the period', account(100, 0, 0), 100, [0, 1, 3]],
    ['emptied in it', account(100, 0, 100), 0, [0, 2, 3]],
    ['never used', account(0, 0, 0), 0, [0]],
    ['of cents', account(0.1, 0.2, 0), 0.3, [0, 1, 2, 3]],
  ])('shows an account %s with what it stands at in the end', (_, row, balance, views) => {
    expect(endBalance(row)).toBe(balance);
    expect([0, 1, 2, 3].filter((view) => isInView(view, row))).toEqual(views);
  });
});

// Rials count only where no dollars stand or where they pull the other way: 100 - 50,000,000 /
// 500,000 = 0, but -20 stays -20.
it.each([
  ['all in dollars, whatever they are worth today', { own: 1443.85, others: 0 }, 1443.85],
  ['rials beside them', { own: -20, others: -5_000_000 }, -20],
  ['rials alone', { own: 0, others: 5_000_000 }, 10],
  ['dollars, and rials that are owed the other way', { own: 100, others: -50_000_000 }, 0],
])('a record in dollars settles a balance of %s', (_, balance, settled) => {
  expect(settledIn(balance, 500_000)).toBe(settled);
});
