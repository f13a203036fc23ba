/*
 * Drives a test server through the calls a client makes, to pin down how a return finds the
 * invoice it takes back, how its goods and money count against that invoice, and when a save is
 * refused or has to be confirmed. Before a test, a new server gets two traders and a stock of
 * goods; sell and takeBack then post invoices by the piece, for the owner unless another client is
 * given. With asksFirst set, a doubtful save is rejected with a question, while without it the
 * same save goes through. The order of saves matters within a test, since what is left to take
 * back or to pay carries over from one to the next. Afterwards the ledger is checked for faults.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { InvoiceStatus, InvoiceType, ReceiptTransactionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { sum } from '../../../common/money';
import { marksOfQuestion } from '../../../common/question-marks';
import { faults } from '../../ledger/faults';
import { questionIn } from '../../records/faults';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { byBank, receiptBody } from '../treasury/testing';
import { closingBody } from '../year-end/testing';
import { addTraders, invoiceBody as body, invoiceLine as line } from './testing';

let server: TestServer;
let owner: TestClient;
let customer: any, vendor: any, goods: any;

beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  ({ customer, vendor, goods } = await addTraders(owner));
  // Buys 50 boxes, which are 600 pieces at the 12 to a box that the figures below start from, so
  // that there is stock to sell. This bill stays in the books of a test, so a purchase return may
  // come upon it by its number.
  await owner.post('bill/saveApproved', body(vendor, [line(goods, 50, 500)]));
});
// The ledger is checked while the books are still open, so a test whose own expectations hold
// fails all the same if its saves left faults there. The promise of close is returned so that
// vitest waits for it.
afterEach(() => {
  expect(faults(server.services.businesses.open(owner.business)!)).toEqual([]);
  return server.close();
});

/**
 * The price is for the unit of the line, so 100 a piece makes 1200 a box as long as a box has 12.
 */
const pieces = (quantity: number) => [line(goods, quantity, 100, { unit: 'piece' })];
/**
 * The fields of more replace those that body fills in. Tests that bring their own items give a
 * quantity of 0, as it counts for nothing then.
 */
const sell = (quantity: number, more = {}, by = owner) =>
  by.post('sales/saveApproved', body(customer, pieces(quantity), more));
const takeBack = (quantity: number, more: object, by = owner) =>
  by.post('salesReturn/saveApproved', body(customer, pieces(quantity), more));
const returnsOf = async ({ id }: { id: number }, by = owner) => (await by.get(`sales/get/${id}`)).returns;

// The first sale was made at 12 pieces to the box, so 24 come back as 2 boxes although the goods
// are at 10 by then; the second was made at 10, which gives 2.4. The reference ۱ is the number in
// Persian digits and finds the first sale just as returnOf does. 77 finds none, so returnOf is 0
// and the factor of the day counts.
it('counts goods as they were counted in the sale that is taken back, whatever was sold since', async () => {
  const first = await sell(24);
  await owner.post('product/save', { id: goods.id, conversionFactor: 10 });
  const second = await sell(10);
  const cases: [object, number, number][] = [
    [{ returnOf: first.id, reference: 'as told by phone' }, 2, first.id],
    [{ reference: '۱' }, 2, first.id],
    [{ reference: second.number }, 2.4, second.id],
    [{ reference: '77' }, 2.4, 0],
  ];
  for (const [named, mainQuantity, returnOf] of cases) {
    expect(await takeBack(24, named)).toMatchObject({ returnOf, items: [{ mainQuantity }] });
  }
  // Who may not see returns is told neither their numbers nor what they have given back.
  const shown = [owner, server.member(Permission.SaleInvoice_View)].map(async (client) => {
    const { returns, returnedParts } = await client.get(`sales/get/${first.id}`);
    return [returns, returnedParts.map(({ lines: [{ mainQuantity, discount }] }: any) => [mainQuantity, discount])];
  });
  // Two of the four returns belong to the first sale, each of 2 boxes without discount. The member
  // gets empty lists, not a refusal.
  expect(await Promise.all(shown)).toEqual([
    [
      ['1', '2'],
      [
        [2, 0],
        [2, 0],
      ],
    ],
    [[], []],
  ]);
});

// At the new factor 12 pieces would be half a box. They must be counted at the 12 that held at the
// sale, though its line was written in boxes.
it('counts a box that comes back by the piece by the pack in which it was sold', async () => {
  const sale = await owner.post('sales/saveApproved', body(customer, [line(goods, 1, 1200)]));
  await owner.post('product/save', { id: goods.id, conversionFactor: 24 });
  // The spread carries the id of the stored line along, so the same items serve for the return and
  // for correcting the sale, where the id shows that the line isn't new.
  const inPieces = sale.items.map((item: any) => ({ ...item, unit: 'piece', quantity: 12, unitPrice: 100 }));
  const back = await owner.post('salesReturn/saveApproved', body(customer, inPieces, { returnOf: sale.id }));
  expect(back.items).toMatchObject([{ mainQuantity: 1, unitFactor: 12, subFactor: 12 }]);
  // A stored line may go from one unit to the other.
  const corrected = await owner.post('sales/saveApproved', { ...sale, items: inPieces });
  expect(corrected.items).toMatchObject([{ mainQuantity: 1, unitFactor: 12, subFactor: 12 }]);
});

// The note is saved while the factor is 52, and the goods come back when it is 25. Had that save
// written 52 onto the line, 25 of the sub unit would be about 0.48 of a box instead of 1.
it('tells nothing of a sub unit that the goods got later when only a note is written on their sale', async () => {
  const subUnit = (name: string, conversionFactor = 1) =>
    owner.post('product/save', { id: goods.id, subUnit: name, conversionFactor });
  await subUnit('');
  const sale = await owner.post('sales/saveApproved', body(customer, [line(goods, 2, 1200)]));
  await subUnit('volume', 52);
  await owner.post('sales/saveApproved', { ...sale, note: 'By phone' });
  await subUnit('volume', 25);
  const items = [line(goods, 25, 48, { unit: 'volume' })];
  const back = await owner.post('salesReturn/saveApproved', body(customer, items, { returnOf: sale.id }));
  expect(back.items).toMatchObject([{ mainQuantity: 1, unitFactor: 25, subFactor: 25 }]);
});

// 20 packets at 10 to the box are the 2 boxes that were sold. The former 12 would make 1.67 of
// them, so a factor mustn't be carried over to a sub unit of another name.
it('counts a stored line by the unit that has taken the place of its sub unit', async () => {
  const sale = await owner.post('sales/saveApproved', body(customer, [line(goods, 2, 1200)]));
  await owner.post('product/save', { id: goods.id, subUnit: 'packet', conversionFactor: 10 });
  const items = sale.items.map((item: any) => ({ ...item, unit: 'packet', quantity: 20, unitPrice: 120 }));
  const corrected = await owner.post('sales/saveApproved', { ...sale, items });
  expect(corrected.items).toMatchObject([{ mainQuantity: 2, unitFactor: 10 }]);
});

// With a factor of 0.1 the sub unit is the larger one: 2 / 0.1 = 20 of the main unit, and 2 × 5000
// is the same money as 20 × 500. One sack taken back is therefore 10.
it('counts a stored line in sacks when it goes over to them from kilos', async () => {
  await owner.post('product/save', { id: goods.id, conversionFactor: 0.1 });
  const bill = await owner.post('bill/saveApproved', body(vendor, [line(goods, 20, 500)]));
  const inSacks = bill.items.map((item: any) => ({ ...item, unit: 'piece', quantity: 2, unitPrice: 5000 }));
  const corrected = await owner.post('bill/saveApproved', { ...bill, items: inSacks });
  expect(corrected.items).toMatchObject([{ mainQuantity: 20, unitFactor: 0.1 }]);
  const one = [{ ...inSacks[0], id: 0, quantity: 1 }];
  const back = await owner.post('purchaseReturn/saveApproved', body(vendor, one, { returnOf: bill.id }));
  expect(back.items).toMatchObject([{ mainQuantity: 10, unitFactor: 0.1 }]);
});

// 6 pieces at 12 and 5 pieces at 10 are half a box each. One factor for the whole sale would give
// 0.6 for the first line or about 0.42 for the second, so a line of the return has to be matched
// with its own line of the sale.
it('counts each line as it was counted where one sale has a unit in two ways', async () => {
  let sale = await sell(6);
  await owner.post('product/save', { id: goods.id, conversionFactor: 10 });
  // The stored line keeps its id and with it the factor of 12. An id of 0 makes the other a new
  // line, counted at the 10 that holds by now.
  const items = [...sale.items, ...pieces(5).map((one) => ({ ...one, id: 0 }))];
  sale = await owner.post('sales/saveApproved', { ...sale, items });
  const { returnOf, items: back } = await owner.post(
    'salesReturn/saveDraft',
    body(customer, sale.items, { returnOf: sale.id }),
  );
  expect([returnOf, back.map(({ mainQuantity }: any) => mainQuantity)]).toEqual([sale.id, [0.5, 0.5]]);
});

// The limit holds from both sides. A return is weighed together with those before it, so 2 after 2
// are too many for 3 sold; and the sale may go down to 2 unasked but not to 1, as 2 pieces are
// back.
it('asks before more comes back than was sold, whichever of the two says so', async () => {
  const sale = await sell(3);
  const asksFirst = true;
  const question = /Asks-First-.*Nails/;
  await expect(takeBack(4, { returnOf: sale.id, asksFirst })).rejects.toThrow(question);
  const back = await takeBack(2, { returnOf: sale.id, asksFirst });
  await expect(takeBack(2, { returnOf: sale.id, asksFirst })).rejects.toThrow(question);
  // Corrections start from the sale as it was first saved, so its stateMark is dropped: it stems
  // from before the later saves.
  const correct = (quantity: number, more = {}) =>
    owner.post('sales/saveApproved', { ...sale, stateMark: undefined, items: pieces(quantity), ...more });
  await correct(2, { asksFirst });
  await expect(correct(1, { asksFirst })).rejects.toThrow(question);
  // Without asksFirst the save goes through, and the books now hold 2 returned of 1 sold. The two
  // saves below change neither figure, so neither of them asks.
  await correct(1);
  // Whoever has said so once isn't asked again for a note.
  await correct(1, { asksFirst, note: 'Broken' });
  await owner.post('salesReturn/saveApproved', { ...back, asksFirst, note: 'Broken' });
});

it('counts a draft and the return that was made of it as one', async () => {
  await owner.post('setting/updateInvoiceSetting', { separateDraftInvoices: true });
  const sale = await sell(3);
  // This return of another sale takes number 1 among the approved ones, while drafts are numbered
  // apart. The draft below is therefore 1 as well and becomes 2 when approved, which shows that
  // the sale lists it once, under its new number, and not twice.
  await takeBack(1, { returnOf: (await sell(1)).id });
  const draft = await owner.post('salesReturn/saveDraft', body(customer, pieces(1), { returnOf: sale.id }));
  expect(await returnsOf(sale)).toEqual(['1']);
  await owner.post('salesReturn/saveApproved', draft);
  expect(await returnsOf(sale)).toEqual(['2']);
});

it('follows a corrected reference, but not to a number of the contact’s own', async () => {
  // The steps build on one another, as each save starts from the return that the last one gave. A
  // number of a sale moves the tie, CN-55 finds no sale and leaves the tie where it was, and an
  // emptied reference cuts it.
  const [first, second] = [await sell(1), await sell(1)];
  let back = await takeBack(1, { reference: first.number });
  for (const [reference, returnOf] of [
    [second.number, second.id],
    ['CN-55', second.id],
    ['', 0],
  ]) {
    back = await owner.post('salesReturn/saveApproved', { ...back, reference });
    expect(back.returnOf).toBe(returnOf);
  }
});

it('follows the reference that was corrected in a return before its first save, and asks for its prices', async () => {
  const [wrong, right] = [await sell(1), await sell(2, { items: [{ ...pieces(2)[0], unitPrice: 110 }] })];
  await takeBack(1, { returnOf: right.id });
  // This is a return begun from one sale, with openState holding the mark of that sale, in which
  // the number of another was then typed. The typed number has to win over returnOf, but a
  // reference that finds no sale, like CN-55, leaves returnOf in force.
  const begun = { returnOf: wrong.id, openReturns: 0, openState: wrong.stateMark, reference: right.number };
  // The piece still costs 100 as in the sale it was begun from, while the right one has 110. The
  // quantity gives no reason to ask: 1 of 2 is back, and 1 more fits.
  await expect(takeBack(1, { ...begun, asksFirst: true })).rejects.toThrow(/مرجع آن فاکتور/);
  expect(await takeBack(1, begun)).toMatchObject({ returnOf: right.id });
  expect(await takeBack(1, { ...begun, reference: 'CN-55' })).toMatchObject({ returnOf: wrong.id });
});

// The columns are the lines of the wrong sale, those of the return, and whether a question comes;
// the right sale has 20 pieces at 110. In the third row 100 is the price of no sold line, but 10
// at 120 and 2 for nothing make 1200, or 100 for each of 12, so it still stems from the wrong
// sale. In the last row 110 is the price of the right sale too, so there is nothing to ask.
it.each([
  [
    'the price of another one',
    [
      [10, 100],
      [1, 80],
    ],
    [
      [10, 100],
      [1, 80],
    ],
    true,
  ],
  [
    'a gift beside the paid ones',
    [
      [10, 100],
      [1, 0],
    ],
    [
      [10, 100],
      [1, 0],
    ],
    true,
  ],
  [
    'what a gift has taken off the price',
    [
      [10, 120],
      [2, 0],
    ],
    [[12, 100]],
    true,
  ],
  [
    'the price of both',
    [
      [10, 100],
      [1, 110],
    ],
    [[1, 110]],
    false,
  ],
])('asks about a return whose reference was corrected where a line still has %s', async (_, sold, back, isAsked) => {
  const priced = ([quantity, unitPrice]: number[]) => ({ ...pieces(quantity)[0], unitPrice });
  const wrong = await sell(0, { items: sold.map(priced) });
  const right = await sell(0, { items: [priced([20, 110])] });
  const begun = { returnOf: wrong.id, reference: right.number, items: back.map(priced), asksFirst: true };
  const saved = takeBack(0, begun);
  if (isAsked) await expect(saved).rejects.toThrow(/مرجع آن فاکتور/);
  else expect(await saved).toMatchObject({ returnOf: right.id });
});

it('asks about a return that a corrected reference ties to another sale as about a new one', async () => {
  const costing = (unitPrice: number) => ({ items: [{ ...pieces(1)[0], unitPrice }] });
  // Each of these sales has one piece. A changed tie must pass the checks of a new return: 5000 is
  // more than the 100 paid in the cheap sale, and the returned one has no piece left.
  const [dear, cheap, returned] = [await sell(1, costing(5000)), await sell(1), await sell(1)];
  await takeBack(1, { returnOf: returned.id });
  const clerk = server.member(Permission.SaleReturnInvoice_Save);
  const correct = (back: object, { number }: any, by = owner) =>
    by.post('salesReturn/saveApproved', { ...back, reference: number, asksFirst: true });
  const paidBack = await takeBack(1, { returnOf: dear.id, ...costing(5000) });
  await expect(correct(paidBack, cheap)).rejects.toThrow(/بیش از مبلغی/);
  // The owner was asked about the amount. The clerk may only save returns, so the same correction
  // is met as a change of price.
  await expect(correct(paidBack, cheap, clerk)).rejects.toThrow(/تغییر قیمت/);
  const back = await takeBack(1, { returnOf: cheap.id });
  await expect(correct(back, returned)).rejects.toThrow(/بیش از مقدار/);
});

// The bill from the setup holds other goods than the Screws, so the reference 1 ties the return to
// nothing. The second bill has Screws in one of its two lines, and that is enough.
it('ties a return to no bill of other goods that has the number of the vendor’s own slip', async () => {
  const other = await owner.post('product/save', { ...goods, id: 0, code: '', name: 'Screws' });
  const bill = await owner.post('bill/saveApproved', body(vendor, [line(other, 5, 100), line(goods, 5, 100)]));
  const giveBack = (reference: string) =>
    owner.post('purchaseReturn/saveApproved', body(vendor, [line(other, 1, 100)], { reference }));
  expect([(await giveBack('1')).returnOf, (await giveBack(bill.number)).returnOf]).toEqual([0, bill.id]);
});

it('takes back its deleted sale once that is typed in again, but no later one that gets its number', async () => {
  const sale = await sell(2);
  const back = await takeBack(2, { reference: sale.number });
  const anotherSale = async (dateTime: string) => {
    const another = await sell(2, { dateTime });
    const left = await owner.get(`salesReturn/get/${back.id}`);
    // Nothing but the note is new here, so this save has to find out again which sale the kept
    // reference stands for.
    const noted = await owner.post('salesReturn/saveApproved', { ...left, note: dateTime, asksFirst: true });
    expect([another.number, noted.reference]).toEqual([sale.number, sale.number]);
    return [noted.returnOf, another.id];
  };
  // A deleted sale frees its number, so three sales bear it in turn. The second differs from the
  // first only in its dateTime, and that keeps the return from being tied to it; with the date of
  // the first the tie comes back.
  await owner.post('sales/delete', [sale.id]);
  const [none, later] = await anotherSale('2026-05-02T00:00:00');
  expect([back.returnOf, none]).toEqual([sale.id, 0]);
  await owner.post('sales/delete', [later]);
  const [found, again] = await anotherSale(sale.dateTime);
  expect(found).toBe(again);
});

// A draft is found but has the wrong status, while a bill isn't found as a sale at all. A returnOf
// that doesn't fit is an error, unlike a reference that finds nothing, which just leaves a return
// untied.
it('takes back no draft and no invoice of another type', async () => {
  const draft = await owner.post('sales/saveDraft', body(customer, pieces(1)));
  expect(draft.status).toBe(InvoiceStatus.Draft);
  await expect(takeBack(1, { returnOf: draft.id })).rejects.toThrow('Invalid-Invoice-Status');
  const bill = await owner.post('bill/saveApproved', body(vendor, pieces(1)));
  await expect(takeBack(1, { returnOf: bill.id })).rejects.toThrow('Invoice-Not-Found');
});

it('names the returns before their sales are deleted or go to another customer, and leaves them', async () => {
  const sales = [await sell(1), await sell(1), await sell(1)];
  const back = await takeBack(1, { returnOf: sales[0].id });
  await takeBack(1, { returnOf: sales[1].id });
  const move = (sale: object, contact: object) =>
    owner.post('sales/saveApproved', { ...sale, contact, asksFirst: true });
  await expect(move(sales[0], vendor)).rejects.toThrow(/400 Asks-First-فاکتور ۱ .*\(۱\).*\(Customer\)/);
  // Neither of these asks, though asksFirst is set: the first sale stays with its own customer,
  // and the third has no returns.
  for (const [sale, contact] of [
    [sales[0], customer],
    [sales[2], vendor],
  ])
    await move(sale, contact);
  const ids = sales.map(({ id }) => id);
  // The question is read from the raw answer. It has a line for each of the two sales with returns
  // and none for the third. The marks made of its text are what asksFirst must carry for the
  // deletion to go through.
  const question = questionIn((await owner.send('POST', 'sales/delete?asksFirst=true', ids)).body)!;
  expect(question).toMatch(/^فاکتور ۱ .*\(۱\).*\nفاکتور ۲ .*\(۲\)/);
  await owner.post(`sales/delete?asksFirst=${marksOfQuestion(question).join('-')}`, ids);
  // The return was tied by returnOf alone, so no written number is left in it. A typed reference
  // outlives its sale, as the test of the deleted sale above shows.
  expect(await owner.get(`salesReturn/get/${back.id}`)).toMatchObject({ returnOf: 0, reference: '' });
});

it('asks before somebody else gets the credit for goods than who bought them', async () => {
  const sale = await sell(3);
  const more = { returnOf: sale.id, contact: vendor, asksFirst: true };
  await expect(takeBack(1, more)).rejects.toThrow(/400 Asks-First-فاکتور ۱ .*Vendor/);
  // Taken back for the customer nothing is asked, but moving the stored return to the vendor
  // raises the question again. Once it has been saved so without asksFirst, a save that changes
  // only the note passes.
  const back = await takeBack(1, { ...more, contact: customer });
  const correct = (one: object) => owner.post('salesReturn/saveApproved', { ...back, stateMark: undefined, ...one });
  await expect(correct({ ...more, reference: sale.number })).rejects.toThrow(/Vendor/);
  await correct({ ...more, reference: sale.number, asksFirst: false });
  await correct({ ...more, reference: sale.number, note: 'Agreed' });
});

it('asks before goods come back on a day before they went', async () => {
  const sale = await sell(3);
  const early = { returnOf: sale.id, dateTime: '2026-04-01T00:00:00', asksFirst: true };
  // The sale is of 2026-05-01, which is ۱۴۰۵/۰۲/۱۱ in the Persian calendar. A return on the very
  // same day passes below, so the check is for earlier, not for earlier or equal.
  await expect(takeBack(1, early)).rejects.toThrow('پیش از تاریخ فاکتور ۱ است که برگشت داده می‌شود (۱۴۰۵/۰۲/۱۱)');
  const back = await takeBack(1, { ...early, dateTime: sale.dateTime });
  const correct = (more: object) =>
    owner.post('salesReturn/saveApproved', { ...back, ...early, stateMark: undefined, ...more });
  await expect(correct({})).rejects.toThrow('Asks-First');
  await correct({ asksFirst: false });
  await correct({ note: 'Agreed' });
});

it('asks before dollars are given back as so many rials', async () => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const at = (unitPrice: number) => ({ items: [{ ...pieces(2)[0], unitPrice, discount: 0, tax: 0 }] });
  const sale = await sell(2, { ...at(25), currency: 'USD', currencyRate: 700_000 });
  const back = { returnOf: sale.id, currency: 'IRR', asksFirst: true };
  // 25 dollars at 700,000 are 17,500,000 rials a piece, so 25 rials are far less than half of what
  // was paid. The 17,000,000 at the end are below the price too, but well above half of it.
  const tooCheap = new RegExp(`کمتر از نصف.*${goods.name}`);
  await expect(takeBack(2, { ...back, ...at(25) })).rejects.toThrow(tooCheap);
  const approved = await takeBack(1, { ...back, ...at(25), currency: 'USD', currencyRate: 700_000 });
  const inRials = { ...approved, stateMark: undefined, currency: 'IRR', currencyRate: 1, asksFirst: true };
  await expect(owner.post('salesReturn/saveApproved', inRials)).rejects.toThrow(tooCheap);
  // Frees the piece again, as both pieces of the sale come back below.
  await owner.post('salesReturn/delete', [approved.id]);
  await takeBack(2, { ...back, ...at(17_000_000) });
});

it('asks before a return gives back more money for goods than was paid for them', async () => {
  // 10 pieces at 100 less 500 cost 50 each. Two at 100 would give back 200 for what cost 100; the
  // discount of 100 in half brings that down to what was paid.
  const sale = await sell(10, { items: [{ ...pieces(10)[0], discount: 500 }] });
  const more = { reference: sale.number, asksFirst: true };
  await expect(takeBack(2, more)).rejects.toThrow(new RegExp(`بیش از مبلغی.*${goods.name}`));
  const half = { items: [{ ...pieces(2)[0], discount: 100 }] };
  await takeBack(2, { ...more, ...half });
  // Of two prices nobody knows which comes back, but both together are no more than was paid.
  const [cheap, dear] = [800, 1000].map((unitPrice) => ({ ...pieces(1)[0], unitPrice }));
  // The sale comes to 1000 + 9 × 800 = 8200, so nine at 1000 are more than all of it. One at 1000
  // and then nine at 800 make just 8200 again.
  const mixed = await sell(10, { items: [dear, { ...cheap, quantity: 9 }] });
  const back = (items: object[], extra = {}) => takeBack(0, { items, returnOf: mixed.id, asksFirst: true, ...extra });
  await expect(back([{ ...dear, quantity: 9 }])).rejects.toThrow(/بیش از مبلغی/);
  await back([dear]);
  await back([{ ...cheap, quantity: 9 }]);
  // Nor does a price that was rounded for each piece, once its discount is typed away.
  const box = await owner.post('sales/saveApproved', body(customer, [line(goods, 1, 1000)]));
  // 84 is 1000 / 12 rounded up, so 12 pieces come to 1008. That is 8 too much without a discount
  // and exactly 1000 with one of 8.
  const byPiece = (discount: number) => ({ ...pieces(12)[0], unitPrice: 84, discount, discountTyped: true });
  const ofBox = { returnOf: box.id, asksFirst: true };
  await expect(takeBack(12, { ...ofBox, items: [byPiece(0)] })).rejects.toThrow(/بیش از مبلغی/);
  await takeBack(12, { ...ofBox, items: [byPiece(8)] });
  // The last part takes what rounding has left of the parts before.
  const rounded = await sell(30, { items: [{ ...pieces(30)[0], unitPrice: 33_333, discount: 0 }], freight: 0 });
  await takeBack(25, { items: [{ ...pieces(25)[0], unitPrice: 33_333 }], returnOf: rounded.id });
  // 5 at 33,336 are 166,680, which with the 833,325 given back before makes 1,000,005 against the
  // 999,990 of the sale. These 15 pass as rounding.
  const rest = { items: [{ ...pieces(5)[0], unitPrice: 33_336 }], returnOf: rounded.id, asksFirst: true };
  await takeBack(5, rest);
  const agreed = await takeBack(2, { reference: sale.number });
  // The return gave back 200 for 2 pieces that cost 100, without asksFirst. Its money stays the
  // same here, so the note raises no question.
  await owner.post('salesReturn/saveApproved', { ...agreed, stateMark: undefined, asksFirst: true, note: 'Agreed' });
});

it('lets who may set no prices give back by the piece just what a box has cost', async () => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'IRT' });
  const clerk = server.member(Permission.SaleReturnInvoice_Save, Permission.PurchaseReturnInvoice_Save);
  // The type of the invoice chooses the call, and its id becomes returnOf. An id of 0, as unnamed
  // gives it below, makes a return that names no invoice.
  const back = (sale: any, quantity: number, unitPrice: number, discount = 0, more = {}) =>
    clerk.post(sale.invoiceType === InvoiceType.Bill ? 'purchaseReturn/saveApproved' : 'salesReturn/saveApproved', {
      ...body(sale.contact, [line(goods, quantity, unitPrice, { unit: 'piece', discount })], more),
      returnOf: sale.id,
    });
  const trade = (type: string, contact: { id: number }, unitPrice: number, discount = 0) =>
    owner.post(`${type}/saveApproved`, body(contact, [line(goods, 1, unitPrice, { discount })]));
  const sale = await trade('sales', customer, 1000);
  // 12 at 84 are 8 more than the 1000 of the box, and 87 is above 1000 / 12 = 83.33. But once 11
  // have come back at 83, which is 913, the same 87 is just the rest of the 1000, so the last
  // piece may take it.
  await expect(back(sale, 12, 84)).rejects.toThrow('تغییر قیمت');
  await expect(back(sale, 1, 87)).rejects.toThrow('تغییر قیمت');
  await back(sale, 11, 83);
  await back(sale, 1, 87);
  // A discount that merely takes off the rounding needs no right of its own: 12 × 84 − 8 = 1000,
  // and for the bill 12 × 42 − 4 = 500.
  await back(await trade('sales', customer, 1000), 12, 84, 8);
  await back(await trade('bill', vendor, 500), 12, 42, 4);
  // So it is where nobody names the invoice.
  const unnamed = async (...traded: Parameters<typeof trade>) => ({ ...(await trade(...traded)), id: 0 });
  const sold = await unnamed('sales', customer, 1060);
  // Eleven twelfths of 1060 are 971.67, so 11 × 89 = 979 is too much, and the discount of 7 makes
  // it 972. For the bill of 520 it is 11 × 44 − 7 = 477 against 476.67.
  await expect(back(sold, 11, 89)).rejects.toThrow('تغییر قیمت');
  await back(sold, 11, 89, 7);
  await back(await unnamed('bill', vendor, 520), 11, 44, 7);

  // The goods may cost something else by now, and tomans are the same money.
  const inTomans = { currency: 'IRT', currencyRate: 10 };
  // The box cost 24,000 − 1200 = 22,800 rials, so 6 pieces are worth 11,400, or 1140 tomans, which
  // is 6 × 200 − 60. The 2000 tried first is a price in rials under a currency worth ten times as
  // much.
  const dear = await trade('sales', customer, 24_000, 1200);
  await expect(back(dear, 6, 2000, 0, inTomans)).rejects.toThrow('تغییر قیمت');
  await back(dear, 6, 200, 60, inTomans);
});

it('lets who may give no discounts take free pieces off the price of those beside them', async () => {
  const clerk = server.member(Permission.SaleReturnInvoice_Save);
  const free = { ...pieces(2)[0], unitPrice: 0 };
  const { id: returnOf } = await sell(10, { items: [...pieces(10), free] });
  // 12 pieces went for 1000, of which 10 were paid and 2 free. 11 at 100 less 100 are the 10 paid
  // ones and a free one, so the discount only stands for that piece. All 12 with the same discount
  // would give back 1100.
  const back = (quantity: number, discount: number) =>
    takeBack(quantity, { items: [{ ...pieces(quantity)[0], discount }], returnOf }, clerk);
  await expect(back(12, 100)).rejects.toThrow('تغییر قیمت');
  expect(await back(11, 100)).toMatchObject({ totalAmount: 1000 });
});

it('takes back from who may set no prices only what the customer has bought, whatever sale the return names', async () => {
  const { SaleInvoice_Save, SaleInvoice_Delete, SaleReturnInvoice_Save } = Permission;
  const clerk = server.member(SaleInvoice_Save, SaleInvoice_Delete, SaleReturnInvoice_Save);
  const back = (quantity: number, more = {}, by = clerk) => takeBack(quantity, more, by);
  const refused = async (attempt: Promise<unknown>) => expect(attempt).rejects.toThrow(/تغییر قیمت.*: Nails/);
  await refused(back(1));
  const [sale, other] = [await sell(3), await sell(2)];
  // No sale is named, so the customer's sales count together: 5 pieces were sold, and 6 are too
  // many.
  await refused(back(6));
  const named = await back(3, { reference: sale.number });
  // The return may name no sale any more, but its goods have come back all the same.
  const unnamed = await clerk.post('salesReturn/saveApproved', { ...named, reference: '' });
  expect(unnamed.returnOf).toBe(0);
  // 3 of 5 pieces are back, so 2 are left and 3 more are refused. For the same reason the clerk
  // may neither delete the sale of 3 nor move it to the vendor, as 2 bought pieces would then
  // stand against 3 returned.
  await refused(back(3, { reference: sale.number }));
  await refused(clerk.post('sales/delete', [sale.id]));
  await refused(sell(3, { id: sale.id, contact: vendor }, clerk));
  await refused(clerk.post('salesReturn/saveApproved', { ...unnamed, items: pieces(6) }));
  // The vendor has bought nothing yet. With returnOf the piece is drawn from the customer's other
  // sale, which leaves the customer 5 − 3 − 1 = 1 piece: 2 are refused and 1 passes.
  await refused(back(1, { contact: vendor }));
  await back(1, { contact: vendor, returnOf: other.id });
  await refused(back(2));
  await back(1);
  // Nor is more given for a piece than anybody has paid, whatever it costs by now.
  await owner.post('product/save', { id: goods.id, salesPrice: 2400 });
  await sell(3);
  await refused(back(1, { items: [{ ...pieces(1)[0], unitPrice: 200 }] }));
  await back(1);
  // What the owner has agreed to take back stands in nobody's way.
  const agreed = await back(9, { contact: vendor }, owner);
  await clerk.post('salesReturn/saveApproved', { ...agreed, note: 'By phone' });
  // If the 9 that the owner took back counted against these two sales, the vendor would be short
  // of pieces, and the clerk could neither take back the first sale nor delete the second.
  const [first, second] = [await sell(1, { contact: vendor }), await sell(1, { contact: vendor })];
  await back(1, { contact: vendor, returnOf: first.id });
  await clerk.post('sales/delete', [second.id]);
});

it('tells at what price goods went that somebody takes back without their sale, and takes them at that', async () => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const clerk = server.member(Permission.SaleReturnInvoice_Save);
  // The id is that of a return being edited, whose own pieces then don't count as returned; 0
  // stands for a new one.
  const told = async (reference = '', id = 0) => {
    const asked = { id, contactId: customer.id, reference, idList: [goods.id] };
    return (await clerk.post('salesReturn/getChargedLines', asked)).map((one: any) => one.unitPrice);
  };
  const sellAt = (unitPrice: number, quantity: number, more = {}) =>
    sell(quantity, { items: [{ ...pieces(quantity)[0], unitPrice }], ...more });
  expect(await told()).toEqual([]);
  const first = await sellAt(90, 3);
  await sellAt(120, 2);
  const gift = await sellAt(0, 1);
  // The gift comes last although it is the newest sale. A reference narrows the answer to the sale
  // it names.
  expect([await told(), await told(first.number), await told(gift.number)]).toEqual([[120, 90, 0], [90], [0]]);
  // What is back already isn't what comes next, and not all was that dear.
  await expect(takeBack(3, { items: [{ ...pieces(3)[0], unitPrice: 120 }] }, clerk)).rejects.toThrow('تغییر قیمت');
  const back = await takeBack(2, { items: [{ ...pieces(2)[0], unitPrice: 120 }] }, clerk);
  expect([await told(), await told('', back.id)]).toEqual([
    [90, 0],
    [120, 90, 0],
  ]);
  await sellAt(2, 1, { currency: 'USD', currencyRate: 50 });
  // The price is told in the currency of its sale. 2 dollars at a rate of 50 are 100 rials, at
  // which the clerk takes the piece back next.
  expect(await told()).toEqual([2, 90, 0]);
  await takeBack(1, { items: [{ ...pieces(1)[0], unitPrice: 100 }] }, clerk);
  // Who is told of no sale is offered the price of the day, and may take it.
  const { SaleReturnInvoice_Save, SaleInvoice_Limit } = Permission;
  // The limit keeps this member to his or her own sales, and these are the owner's. So there is no
  // former price to be held to, and the price of the day passes, which is 2400 / 12 = 200.
  const limited = server.member(SaleReturnInvoice_Save, SaleInvoice_Limit);
  await owner.post('product/save', { id: goods.id, salesPrice: 2400 });
  const today = { items: [{ ...pieces(1)[0], unitPrice: 200 }] };
  await expect(takeBack(1, today, clerk)).rejects.toThrow('تغییر قیمت');
  await takeBack(1, today, limited);
});

it('takes each line of a sale back at its own price, gifts for nothing, whoever enters it', async () => {
  const clerk = server.member(Permission.SaleReturnInvoice_Save);
  const priced = ([quantity, unitPrice]: number[]) => ({ ...pieces(quantity)[0], unitPrice });
  const sale = await sell(0, {
    items: [
      [2, 0],
      [10, 100],
      [5, 80],
    ].map(priced),
  });
  const told = async (reference: string) => {
    const asked = { id: 0, contactId: customer.id, reference, idList: [goods.id] };
    const found = await clerk.post('salesReturn/getChargedLines', asked);
    // Here pieces is a field of the answer that hides the helper of that name. It counts in boxes,
    // hence the 12; rounding clears away what the division has left.
    return found.map(({ pieces, unitPrice }: any) => [Math.round(pieces * 12), unitPrice]);
  };
  const all = [
    [10, 100],
    [5, 80],
    [2, 0],
  ];
  expect([await told(''), await told(sale.number)]).toEqual([all, all]);
  await takeBack(0, { items: [priced([5, 80])] }, clerk);
  // The return named no sale, yet its price of 80 told which line had come back. Had the dearest
  // pieces been used up first, 5 at 100 would be left.
  expect(await told('')).toEqual([
    [10, 100],
    [2, 0],
  ]);
  await takeBack(0, { items: [priced([10, 100])], reference: sale.number }, clerk);
  // Returns with and without a reference count together, so only the 2 gifts are left by now. They
  // may come back for nothing but not at 100, though others of the same sale went at that.
  await expect(takeBack(0, { items: [priced([2, 100])] }, clerk)).rejects.toThrow('تغییر قیمت');
  await takeBack(0, { items: [priced([2, 0])] }, clerk);
});

it('pays nothing for free goods whose paid ones came back in one line with others of them', async () => {
  await sell(0, { items: [{ ...pieces(20)[0], unitPrice: 0 }] });
  await sell(5);
  // 15 at 100 less 1000 give back 500, the price of the 5 paid pieces, so the other 10 are free
  // ones. Of 20 free pieces 10 are left, and no paid one.
  await takeBack(0, { items: [{ ...pieces(15)[0], discount: 1000 }] });
  const asked = { id: 0, contactId: customer.id, reference: '', idList: [goods.id] };
  const found = await owner.post('salesReturn/getChargedLines', asked);
  expect(found.map(({ pieces, unitPrice }: any) => [Math.round(pieces * 12), unitPrice])).toEqual([[10, 0]]);
});

it('asks before returns together give back more of the costs than the sale has', async () => {
  const cost = (amount: number, title = 'Crate', add = true) => ({ title, amount, add });
  const sale = await sell(10, { freight: 100, others: [cost(20), cost(10, 'Bonus', false)] });
  const back = (more: object) => takeBack(2, { returnOf: sale.id, asksFirst: true, ...more });
  // The Bonus was taken off the sale. Half of the goods come back here with nothing kept of it,
  // which would pay back more than was paid.
  await expect(takeBack(5, { returnOf: sale.id, asksFirst: true })).rejects.toThrow(/بیش از مبلغی.*: Bonus\./);
  // What was agreed for the way back stood in no sale.
  const half = await back({ freight: 50, others: [cost(15), cost(30, 'Bonus', false), cost(9, 'Way back')] });
  // The first return took 50 of the freight and 15 for the Crate. 55 more make 105 of 100, and 9
  // more make 24 of 20; 50 and 5 use up just what is left. The Bonus isn't asked about, as the 30
  // kept already exceed the 10 of the sale.
  await expect(back({ freight: 55, others: [cost(5)] })).rejects.toThrow(/بیش از مبلغی.*: هزینهٔ حمل\./);
  await expect(back({ freight: 50, others: [cost(9)] })).rejects.toThrow(/بیش از مبلغی.*: Crate\./);
  await back({ freight: 50, others: [cost(5)] });
  const correct = (more: object) =>
    owner.post('salesReturn/saveApproved', { ...half, stateMark: undefined, asksFirst: true, ...more });
  // A correction is weighed with the other return and not with its own former figure: 60 + 50 are
  // over 100, 40 + 50 aren't.
  await expect(correct({ freight: 60 })).rejects.toThrow(/: هزینهٔ حمل\./);
  await correct({ freight: 40 });

  // Both have kept half of the deduction, though the goods cost less by now.
  const lowered = await sell(10, { others: [cost(100, 'Bonus', false)] });
  const backOf = {
    returnOf: lowered.id,
    reference: lowered.number,
    others: [cost(50, 'Bonus', false)],
    asksFirst: true,
  };
  await takeBack(5, backOf);
  const items = lowered.items.map((item: any) => ({ ...item, unitPrice: 80 }));
  await owner.post('sales/saveApproved', { ...lowered, items });
  // The goods would give back 500 + 500 against the 800 that they cost after the correction. The
  // Bonus must not be named, as 50 and 50 make up the whole 100.
  await expect(takeBack(5, backOf)).rejects.toThrow(new RegExp(`بیش از مبلغی.*: ${goods.name}\\.`));
});

it('asks before what its returns have taken over of a sale is another there', async () => {
  const [reza, sam] = [
    await owner.post('salesman/save', { name: 'Reza', salesPercent: 3 }),
    await owner.post('salesman/save', { name: 'Sam' }),
  ];
  const others = [{ title: 'Crate', amount: 20, add: true }];
  const terms = { salesman: reza, freight: 50, freightContact: vendor, others };
  const sale = await sell(7, terms);
  const correct = (more: object, by = sale) =>
    owner.post('sales/saveApproved', { ...by, stateMark: undefined, asksFirst: true, ...more });
  const back = await takeBack(3, { ...terms, returnOf: sale.id });
  const priced = (unitPrice: number, more = {}) => ({ items: [{ ...sale.items[0], unitPrice, ...more }] });
  // Each row has a change to the sale and what the question must name. A discount of 70 on 7 × 100
  // lowers the amount just as a price of 99 does, and dropping a cost counts like changing it.
  // None of these saves goes through, so the rows don't affect one another.
  for (const [change, named] of [
    [{ salesman: sam }, /\(۱\).*: فروشنده \(Reza\)\./],
    [{ salesman: null, freightContact: null }, /: فروشنده \(Reza\)\u200f، حمل‌کننده \(Vendor\)\./],
    [priced(99), /: مبلغ\./],
    [priced(100, { discount: 70, discountFormula: '10%' }), /: مبلغ\./],
    [{ freight: 40 }, /: هزینهٔ حمل\./],
    [{ others: [{ ...others[0], amount: 10 }] }, /: Crate\./],
    [{ others: [] }, /: Crate\./],
    [{ dateTime: '2026-06-01T00:00:00' }, /: تاریخ\./],
  ] as const) {
    await expect(correct(change)).rejects.toThrow(named);
  }
  await correct({ note: 'More', ...priced(100, { quantity: 9 }) });
  // Who has corrected the return first isn't asked.
  await owner.post('salesReturn/saveApproved', {
    ...back,
    salesman: sam,
    items: [{ ...back.items[0], unitPrice: 99 }],
  });
  // The return already has Sam and 99, so this brings the sale into line with it. What is asked
  // about is a sale that parts from its return, not a change as such.
  await correct({ salesman: sam, ...priced(99) });

  // A return that has taken nothing from the carrier doesn't mind who he was.
  const carried = await sell(2, { freight: 50, freightContact: vendor });
  await takeBack(1, { returnOf: carried.id, freight: 25 });
  await correct({ freightContact: null }, carried);

  // A free piece beside it makes no other price of more pieces.
  const [{ id, ...line }] = sale.items;
  // The id was taken off so that both lines are new, and line hides the imported helper here. 7 at
  // 100 beside a free piece average 87.5, and 9 beside one average 90, so a check of the average
  // would ask about more pieces. Only the lowered price of the paid line may raise the question.
  const withGift = await sell(2, { items: [line, { ...line, quantity: 1, unitPrice: 0 }] });
  await takeBack(1, { returnOf: withGift.id });
  const [paid, gift] = withGift.items;
  await correct({ items: [{ ...paid, quantity: 9 }, gift] }, withGift);
  await expect(correct({ items: [{ ...paid, unitPrice: 90 }, gift] }, withGift)).rejects.toThrow(/: مبلغ\./);
});

it('tells the sales of two years apart that bear one number, also in books from before returns knew theirs', async () => {
  const old = await sell(1);
  await takeBack(1, { reference: old.number });
  const { key } = await owner.post('closeFinancialYear/close', closingBody());
  // Numbers begin anew in the year that closing opens, so the sale made here bears the number 1
  // like the old one.
  const next = owner.inYear(key);
  const dateTime = '2027-04-01T00:00:00';
  const sale = await sell(1, { dateTime }, next);
  // An id reaches into the closed year, where a bare number would not. This return is number 1 of
  // its own year, so the old sale lists it with an addition in brackets, to tell it from the
  // first.
  const { id } = await takeBack(1, { dateTime, returnOf: old.id }, next);
  expect((await next.get(`salesReturn/get/${id}`)).returnedYear).toBe(old.year);
  expect([await returnsOf(old), await returnsOf(sale, next)]).toEqual([['1', expect.stringMatching(/^1 \(.+\)$/)], []]);
  // A number that is only written means the sale of the same year.
  const draft = await next.post('salesReturn/saveDraft', body(customer, pieces(1), { dateTime, reference: '1' }));
  expect(draft.returnOf).toBe(sale.id);
  await next.post('salesReturn/delete', [draft.id]);

  const { businesses } = server.services;
  // Takes the books back to a state in which returns know only a written number. user_version is
  // the slot that SQLite leaves to the program for the version of its data; the ties are made
  // again when the books are opened, hence the close and open that follow.
  server.db.exec("UPDATE invoice SET returnOf = NULL, reference = '1' WHERE returnOf > 0; PRAGMA user_version = 3");
  businesses.close();
  businesses.open(owner.business);
  // The second return may be of either sale.
  expect([await returnsOf(old), await returnsOf(sale, next)]).toEqual([['1'], []]);
});

it('takes what came back off what is unpaid and late, until its money is given back', async () => {
  const salesman = await owner.post('salesman/save', { name: 'Reza' });
  const sale = await sell(12, { dueDate: '2026-05-02T00:00:00', salesman });
  const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  // Reads one debt from the contact's card, the report by salesman and the list of sales, which
  // have to agree. The due date has passed, so what is late must equal what is unpaid, in number
  // and in sum.
  const told = async () => {
    const card = await owner.post('report/getContactCard', { ...year, contactId: customer.id });
    const asked = { ...year, invoiceType: InvoiceType.Sales, salesmanId: salesman.id };
    const [row] = (await owner.post('report/getInvoiceBySalesman', asked)).data;
    const { data } = await owner.post('sales/list', { filter: ['toPay', '>', 0] });
    expect([card.dueDateSalesInvoiceCount, card.dueDateSalesInvoiceSum]).toEqual([
      card.salesInvoiceCount,
      card.salesInvoiceSum,
    ]);
    return [card.salesInvoiceCount, card.salesInvoiceSum, data.length, row.dueDatePassed];
  };
  expect(await told()).toEqual([1, 1200, 1, true]);
  const part = await takeBack(4, { returnOf: sale.id });
  expect(await told()).toEqual([1, 800, 1, true]);
  await takeBack(8, { returnOf: sale.id });
  expect(await told()).toEqual([0, 0, 0, false]);

  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const transactions = [{ type: ReceiptTransactionType.Bank, bank, amount: 400 }];
  await owner.post('payment/save', { dateTime: sale.dateTime, invoice: part, transactions });
  // The first return is settled in money now and no longer lowers the debt. Only the second does:
  // 1200 − 800 = 400.
  expect(await told()).toEqual([1, 400, 1, true]);

  // Nor is anything left to give back, as long as the customer has kept it from what he paid.
  const toGiveBack = async () => (await owner.post('salesReturn/list', {})).data.map(({ toPay }: any) => toPay).sort();
  const receive = (amount: number) =>
    owner.post('receipt/save', {
      dateTime: sale.dateTime,
      invoice: sale,
      transactions: [{ ...transactions[0], amount }],
    });
  await receive(400);
  expect([await told(), await toGiveBack()]).toEqual([
    [0, 0, 0, false],
    [0, 0],
  ]);
  // The sale is now paid in full with 400 + 800. The second return has no debt left to be set off
  // against, so its 800 are due to the customer.
  await receive(800);
  expect(await toGiveBack()).toEqual([0, 800]);
});

// What is paid or given out on account and what comes back of 12 pieces at 100, in the old year | and in the new one.
it.each([
  ['sales', '| paid 1200, back 3, back 2', '300 200'],
  ['sales', '| paid 1100, back 3, back 2', '200 200'],
  ['sales', 'paid 1200 | back 12', '1200'],
  ['sales', 'paid 1200, back 12 |', '1200'],
  ['sales', '| back 3, paid 900, back 2', '0 200'],
  ['sales', '| back 3, paid 800', '0'],
  ['sales', '| back 3, paid 1200', '300'],
  ['sales', '| paid 1200, back 3, given 300', '0'],
  // What was paid for newer goods is no money for the old ones.
  ['sales', '| back 3, paid 900, sold 5, paid 500', '0'],
  ['bill', '| paid 1100, back 3', '200'],
  ['bill', '| paid 1200, back 3, given 300', '0'],
] as const)('gives back what was paid on account for goods of a closed year: %s %s', async (area, trades, toPay) => {
  // The last column has what is left to give back for each return in turn. With 1100 paid of 1200,
  // the first return of 300 covers the 100 still owed and leaves 200, and the second leaves its
  // whole 200. Where 3 come back before 900 are paid, the 900 are just the rest of the price, so
  // nothing is left of the first.
  const isSale = area === 'sales';
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const first = await owner.post(`${area}/saveApproved`, body(customer, pieces(12)));
  const returns: { by: TestClient; path: string }[] = [];
  const trade = async (by: TestClient, dateTime: string, text: string) => {
    for (const [, word, figure] of text.matchAll(/(\w+) (\d+)/g)) {
      const amount = Number(figure);
      if (word === 'back' || word === 'sold') {
        const call = word === 'sold' ? area : isSale ? 'salesReturn' : 'purchaseReturn';
        const more = word === 'sold' ? { dateTime } : { dateTime, returnOf: first.id };
        const { id } = await by.post(`${call}/saveApproved`, body(customer, pieces(amount), more));
        if (word === 'back') returns.push({ by, path: `${call}/get/${id}` });
      } else {
        // Paid means a receipt for a sale but a payment for a bill, and given the reverse. The
        // money is entered for the contact without naming an invoice, so the figures depend on how
        // it is shared out.
        const money = isSale === (word === 'paid') ? 'receipt' : 'payment';
        await by.post(`${money}/save`, receiptBody(money, customer, amount, [byBank(bank, amount)], { dateTime }));
      }
    }
  };
  const [before, after] = trades.split('|');
  await trade(owner, first.dateTime, before);
  const next = owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
  await trade(next, '2027-04-01T00:00:00', after);
  const lefts = () => Promise.all(returns.map(async ({ by, path }) => (await by.get(path)).toPay));
  expect((await lefts()).join(' ')).toBe(toPay);
  // What is left of all invoices is what their contact owes.
  const { balance } = await next.get(`contact/get/${customer.id}`);
  const left = (await owner.get(`${area}/get/${first.id}`)).toPay - sum(await lefts(), 0);
  // Written as 0 - balance because toBe tells 0 from -0, which a plain minus would make of a
  // balance of 0. For a sale with 1100 paid and 3 and 2 back, both sides are −400: 0 − 200 − 200
  // and 1200 − 1100 − 500.
  expect(left).toBe(isSale ? balance : 0 - balance);
});

it('gives no money back for goods that had come back before their sale was marked as received', async () => {
  const sale = await sell(10);
  await takeBack(4, { returnOf: sale.id });
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const transactions = [{ type: ReceiptTransactionType.Bank, bank, amount: 600 }];
  await owner.post('receipt/save', { dateTime: sale.dateTime, invoice: sale, transactions });
  const mark = (paid = true) => owner.post('sales/changePaidStatus', { idList: [sale.id], paid });
  const toGiveBack = async () => (await owner.post('salesReturn/list', {})).data.map(({ toPay }: any) => toPay);
  // The 600 received are what was due after 400 had come back, so the mark must not turn those 400
  // into money to give back.
  await mark();
  expect(await toGiveBack()).toEqual([0]);
  await takeBack(2, { returnOf: sale.id });
  // The last 2 pieces came back from a sale that was paid up, so their 200 are due. A second mark
  // must not set them off as well.
  await mark();
  expect((await toGiveBack()).sort()).toEqual([0, 200]);
  // In books from before this was kept, the log tells what had come back by then.
  const { businesses } = server.services;
  // Clears the stored set-off and empties doneOnce, after which opening the books must arrive at
  // the same figures. The later return lies between the two marks, so going by the last mark would
  // lose its 200.
  server.db.exec('UPDATE invoice SET setOff = NULL; DELETE FROM doneOnce');
  businesses.close();
  businesses.open(owner.business);
  expect((await toGiveBack()).sort()).toEqual([0, 200]);
});

it.each([
  ['rials, back in tomans', 'IRR', 1, 'IRT', 10],
  ['tomans, back in rials', 'IRT', 10, 'IRR', 1],
  ['dollars, back in rials', 'USD', 1_200_000, 'IRR', 1],
])('asks for nothing once all has come back of a sale in %s', async (_, currency, currencyRate, other, otherRate) => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD,IRT' });
  // A box is worth 12,000,000 rials in each currency, which is 1,200,000 tomans or 10 dollars.
  // Below, toPay is multiplied by its rate so that the figures can be compared in rials.
  const priced = (quantity: number, rate: number) => ({ items: [line(goods, quantity, 12_000_000 / rate)] });
  const sale = await sell(0, { currency, currencyRate, ...priced(4, currencyRate) });
  const toPay = async () => {
    const [{ data: sales }, { data: returns }] = [
      await owner.post('sales/list', {}),
      await owner.post('salesReturn/list', {}),
    ];
    return [...sales, ...returns].map((one: any) => one.toPay * one.currencyRate);
  };
  const more = { returnOf: sale.id, currency: other, currencyRate: otherRate };
  await takeBack(0, { ...more, ...priced(1, otherRate) });
  expect(await toPay()).toEqual([36_000_000, 0]);
  await takeBack(0, { ...more, ...priced(3, otherRate) });
  expect([await toPay(), (await owner.get(`sales/get/${sale.id}`)).allReturned]).toEqual([[0, 0, 0], 1]);
});

it('asks before returned goods are set off twice, but not about what else stands to the customer’s credit', async () => {
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const byCard = (amount: number) => ({ type: ReceiptTransactionType.Bank, bank, amount });
  const onAccount = (amount: number) => ({ type: ReceiptTransactionType.Contact, contact: customer, amount });
  const receive = (invoice: any, ...transactions: object[]) =>
    owner.post('receipt/save', { dateTime: '2026-05-01T00:00:00', invoice, transactions, asksFirst: true });
  const sale = await sell(12);
  await takeBack(4, { returnOf: sale.id });
  // The return has already brought the sale from 1200 down to 800, and the customer has no other
  // credit. Taking 400 from the account would use the same goods twice.
  await expect(receive(sale, onAccount(400))).rejects.toThrow(/Asks-First-.*بستانکاری دیگر/);
  const items = [{ contact: customer, amount: 300 }];
  await owner.post('receipt/save', { dateTime: sale.dateTime, items, transactions: [byCard(300)] });
  // 300 stand on account now besides the goods, so 400 are still too many. 300 from the account
  // and 500 by card make up the 800.
  await expect(receive(sale, onAccount(400))).rejects.toThrow('Asks-First');
  await receive(sale, onAccount(300), byCard(500));

  // What he is to get back for them pays for more goods of a sale that was paid.
  const paid = await sell(12);
  await receive(paid, byCard(1200));
  await takeBack(4, { returnOf: paid.id });
  const payment = { dateTime: paid.dateTime, transactions: [onAccount(400), byCard(200)] };
  const { stateMark } = await owner.get(`sales/get/${paid.id}`);
  // 6 more pieces cost 600, of which 400 come from the return and 200 by card, so the balance ends
  // at 0. stateMark was read again because the receipt and the return came after the sale was
  // saved.
  await owner.post('sales/saveApproved', { ...paid, stateMark, items: pieces(18), payment, asksFirst: true });
  expect((await owner.get(`contact/get/${customer.id}`)).balance).toBe(0);
});

it.each([
  ['IRR', 1],
  ['USD', 900_000],
])('asks before money is given back in %s that has settled another sale', async (currency, currencyRate) => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const money = { currency, currencyRate };
  const bank = await owner.post('bank/save', { name: 'Mellat', currency });
  // Here line is a transaction and hides the imported helper. more is spread last, so the id of a
  // stored payment makes the call a correction of it.
  const pay = (invoice: any, line: object, call = 'payment/save', more = {}) =>
    owner.post(call, { ...money, dateTime: invoice.dateTime, invoice, transactions: [line], asksFirst: true, ...more });
  const byCard = { type: ReceiptTransactionType.Bank, bank, amount: 1200 };
  const [first, second] = [await sell(12, money), await sell(12, money)];
  await pay(first, byCard, 'receipt/save');
  const back = await takeBack(12, { returnOf: first.id, ...money });
  const part = await takeBack(4, { returnOf: second.id, ...money });
  // 4 of the 12 pieces are back, so just 800 of the 1200 are still due, the ۸۰۰ of the question.
  await expect(pay(second, byCard, 'receipt/save')).rejects.toThrow(/Asks-First-.*۸۰۰/);
  const onAccount = { type: ReceiptTransactionType.Contact, contact: customer, amount: 1200 };
  await owner.post('salesReturn/delete', [part.id]);
  // The credit from the first sale's return settles the second sale. Paying the same 1200 out in
  // money would spend it twice, so the next call asks.
  const settled = await pay(second, onAccount, 'receipt/save');
  await expect(pay(back, byCard)).rejects.toThrow(customer.displayName);
  await owner.post('receipt/delete', [settled.id]);
  // He owes the second sale again, and gets back what he paid for the first one.
  await expect(pay(back, byCard)).rejects.toThrow('Asks-First');
  // With the second sale gone there is no debt left to keep the money for. Raising the payment
  // from 700 to 1200 has to leave its own 700 out of account, or only 500 would seem to be due.
  await owner.post('sales/delete', [second.id]);
  const { id, stateMark } = await pay(back, { ...byCard, amount: 700 });
  await pay(back, byCard, 'payment/save', { id, stateMark });
  await sell(12, money);
  // 1201 is more than the 1200 that the return is worth, and the new sale is unpaid besides.
  await expect(pay(back, { ...byCard, amount: 1201 }, 'payment/save', { id })).rejects.toThrow('Asks-First');
});
