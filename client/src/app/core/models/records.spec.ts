/*
 * Builds record models from plain JSON and checks what `toIdObject` sends and which figures and
 * states the models derive. The last group takes a bank statement row through `getJsonData` and
 * back through `StatementEntry.parse`, then gives `parse` broken text.
 */
import { InvoiceType, ReceiptTransactionType } from '@common/enums';
import { Bank } from './bank';
import { AllInventoryItem } from './inventory';
import { Invoice } from './invoice';
import { Receipt, ReceiptTransaction } from './receipt';
import { StatementEntry } from './statement-entry';
import { StockTakingItem } from './stock-taking';
import { WarehouseReceipt } from './warehouse-receipt';

/**
 * The JSON round trip leaves what a request body would hold: undefined fields drop out and dates
 * become strings.
 */
const plain = (value: unknown) => JSON.parse(JSON.stringify(value));
const invoice = { id: 7, contact: { id: 1, code: '1' }, items: [{ product: { id: 2, name: 'Tea' }, quantity: 3 }] };

it('sends an invoice with the ids of its links, and an empty list for one that it never had', () => {
  const sent = plain(new Invoice(invoice).toIdObject());
  expect([sent.contact, sent.items[0].product, sent.others]).toEqual([{ id: 1 }, { id: 2 }, []]);
});

it('names the invoice of a receipt by its id alone, but sends its cheque whole', () => {
  const check = { number: '12', amount: 500, payer: { id: 1, code: '1' } };
  const transactions = [{ type: ReceiptTransactionType.Check, amount: 300, check }];
  const sent = plain(new Receipt({ invoice, transactions }).toIdObject());
  expect(sent.invoice).toEqual({ id: 7 });
  expect(sent.transactions[0].check).toMatchObject({ number: '12', payer: { id: 1 } });
  expect(plain(new WarehouseReceipt({ invoice }).toIdObject()).invoice).toEqual({ id: 7 });
  expect(new ReceiptTransaction(transactions[0]).getActualAmount()).toBe(500);
  // Without a `type` the way is a bank transfer, so the row's own 300 counts although a cheque is
  // linked.
  expect(new ReceiptTransaction({ amount: 300, check }).getActualAmount()).toBe(300);
});

it('is past due only while something remains', () => {
  const old = { dueDate: '2020-01-01T00:00:00' };
  expect([0, 5].map((remaining) => new Invoice({ ...old, remaining }).dueDatePassed)).toEqual([false, true]);
  // A `toPay` of 0 outweighs the remaining 5, and without a due date nothing can be late.
  expect(new Invoice({ ...old, remaining: 5, toPay: 0 }).dueDatePassed).toBe(false);
  expect(new Invoice({ remaining: 5 }).dueDatePassed).toBe(false);
  expect(new Invoice({ number: '12', reference: 'A' }).displayName(InvoiceType.Bill)).toMatch(/ 12 - .+: A$/);
});

// A count of -1 gives no difference at all, unlike a matching count, which gives 0. The last case
// needs rounding, since 3.1 - 5.3 is -2.1999999999999997 in floating point.
it.each([
  [-1, null, 0],
  [5.3, 0, 0],
  [3.1, -2.2, 2.2],
])('a count of %d against 5.3 differs by %s', (finalQuantity, difference, adjustment) => {
  const item = new StockTakingItem({ product: {}, initialQuantity: 5.3, finalQuantity });
  expect([item.difference, item.getAdjustmentQuantity()]).toEqual([difference, adjustment]);
});

it('finds a warehouse below zero although the sum agrees', () => {
  // The warehouses sum to 5 - 1 = 4, as both quantities say, so only the negative check may fire.
  const row = new AllInventoryItem({ product: { quantity: 4 }, quantity: 4, warehouseQuantity: { 8: 5, 9: -1 } });
  expect([row['w_9'], row.quantityControl, row.negativeControl]).toEqual([-1, false, true]);
});

describe('a row of a bank statement', () => {
  const row = { amount: -250, description: 'اجاره 5% 😀 %41', reference: 'a+b/c' };

  it('comes through an address with its day, texts and bank', () => {
    const text = new StatementEntry({ ...row, dateTime: '2026-05-01T23:40:00' }).getJsonData(new Bank({ name: 'ملت' }));
    // `btoa` takes no character above 255, so the text is escaped first. The typed "%41" must
    // become "%2541", or it would be read back as "A".
    expect(atob(text)).toContain('%22%u0627%u062C%u0627%u0631%u0647%205%25%20%uD83D%uDE00%20%2541%22');
    expect(atob(text)).toContain('%22a+b/c%22');
    const read = StatementEntry.parse(text);
    // The time 23:40 is dropped: the row returns at local midnight of 1 May, as months count from
    // 0.
    expect(read).toMatchObject({ ...row, dateTime: new Date(2026, 4, 1) });
    expect(read?.bank?.displayName).toContain('ملت');
  });

  // In turn: no base64, broken JSON, no object, and an invalid date.
  it.each(['***', btoa('{'), btoa('null'), btoa('{"dateTime":"x","amount":1}')])('is absent for %s', (text) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    expect(StatementEntry.parse(text)).toBeNull();
    expect(warn).toHaveBeenCalled();
    warn.mockRestore();
  });
});
