/*
 * Runs year-end adjustments against a test server and checks the documents they book: exchange
 * revaluation, setting a contact's receivable off against its payable, and bringing the inventory
 * account to the value of the stock. A test enters invoices, receipts and rates through the API,
 * asks for the adjustment, and compares the lines in the form that `told` gives them. Asking again
 * usually has to give `{}`, which shows that the first document left nothing to adjust. The tests
 * share `server`, `owner` and `cast`, which are made anew before each one, and the server's clock
 * decides for which day a rate is entered, so the order of steps within a test matters.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  AccountingMethod,
  AccountType,
  DocumentType,
  InventoryMethod,
  ReceiptTransactionType,
  UserType,
} from '../../../common/enums';
import { OpeningBalanceItemType as Section } from '../../../common/opening-balance';
import { Permission } from '../../../common/permission';
import { printed } from '../../print/testing';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { invoiceBody, invoiceLine } from '../invoices/testing';
import { byBank, day, receiptBody, refusal } from '../treasury/testing';
import { addCompany, checkItem, closingBody, saveSection, told } from './testing';

const { Bank, Inventory, AccountsReceivable, AccountsPayable, BankFees } = AccountType;
let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addCompany>>;

// A new server for each test keeps rates, documents and a moved clock from reaching the next one.
// The clock is set last, so a test that doesn't call `today` enters its rates on 1 May 2026.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  cast = await addCompany(server);
  today('2026-05-01');
});
afterEach(() => server.close());

/** Sets the server's clock: what a rate is entered for. */
function today(date: string) {
  // Replaces the clock of the current `server`, so it has to be called after that has been
  // assigned. The time of ten in the morning has no zone and is therefore local, which keeps the
  // local date equal to the one given.
  server.services.clock.now = () => new Date(`${date}T10:00:00`);
}
/**
 * Gives the rials for one dollar. Two calls without `today` between them enter two rates for the
 * same day, which is how the tests below correct a rate.
 */
const setRate = (rate: number) => owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });

/**
 * Fixes the rate of a line by hand, so that 10 dollars stand in the books at 1000 rials whatever
 * the currency table holds.
 */
const inDollars = { currency: 'USD', currencyRate: 100 };

it('revalues contacts and holders at the table’s rate, once; never without a rate, and no cheque', async () => {
  const { on, dollars, vendor } = cast;
  await saveSection(owner, Section.Bank, on(Bank, 10, { bank: dollars, ...inDollars }));
  await saveSection(owner, Section.AccountsPayable, on(AccountsPayable, -2.5, { contact: vendor, ...inDollars }));
  // The cheque of 7 dollars is there to be left out: it appears neither in the items nor in the
  // lines booked below.
  await saveSection(owner, Section.NotesReceivable, checkItem(7, { payer: vendor, currency: 'USD' }, 100));
  // Three empty lists ask for everything that can be revalued; filled ones pick a row by id, type
  // and currency at the same position.
  const [path, all] = ['exchange/createExchangeDocument', { ids: [], types: [], currencies: [] }];
  expect(await refusal(owner, path, all)).toContain('no rate for USD');

  // The rate is entered the other way round, from rials to dollars, and must still be read as 120
  // rials for a dollar. The bank's 10 dollars then rise from 1000 to 1200, a difference of 200,
  // and the 2.5 owed to the vendor from 250 to 300, which is a loss and so -50.
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'IRR', to: 'USD', rate: 1 / 120 }] });
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject([
    { type: 0, id: vendor.id, currency: 'USD', balance: 250, balanceType: 1, currencyBalance: 2.5, difference: -50 },
    { type: 1, name: 'Dollars', balance: 1000, balanceType: 0, currencyBalanceType: 0, difference: 200 },
  ]);
  // Only the bank is chosen, type 1 being a holder and 0 a contact. The vendor's row must stay
  // open, so that the next call, for everything, books just its 50.
  const chosen = await owner.post(path, { ids: [dollars.id], types: [1], currencies: ['USD'] });
  expect(told(chosen)).toEqual(['Bank 200', 'ExchangeGain -200']);
  expect(told(await owner.post(path, all))).toEqual(['AccountsPayable Vendor -50', 'ExchangeLoss 50']);
  expect(await owner.post(path, all)).toEqual({});
  // Revaluing moves the balance in rials to 1200 and leaves the 10 dollars themselves alone.
  expect(await owner.get(`bank/get/${dollars.id}`)).toMatchObject({ balance: 1200, currencyBalance: 10 });
});

// Follows one debt through a part payment, a revaluation, a corrected receipt and the closing of
// the year. What is open in dollars depends on the rate of each payment's day, while the balance
// in rials also carries the differences already booked.
it('revalues the dollars that are still open, by what each payment was worth on its day', async () => {
  const { customer: contact, service, cash } = cast;
  const revalue = () => owner.post('exchange/createExchangeDocument', { ids: [], types: [], currencies: [] });
  const pay = (amount: number, more = {}) =>
    owner.post(
      'receipt/save',
      receiptBody('receipt', contact, amount, [{ type: ReceiptTransactionType.Cash, cash, amount }], more),
    );

  await setRate(100);
  await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 200)], { currency: 'USD' }));
  await setRate(120);
  // The sale stands at 200 × 100 = 20,000 rials. At 120 the payment of 12,000 is worth 100
  // dollars, so 100 stay open with 8000 in the books; they are worth 12,000, hence the difference
  // of 4000.
  const { id } = await pay(12_000);
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject([
    { id: contact.id, balance: 8000, currencyBalance: 100, difference: 4000 },
  ]);
  // A statement in dollars has no line for what was paid in rials.
  const statement = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0, tab: 0, currency: 'USD' };
  const { text } = await printed(owner, 'print/contactCard', { ...statement, contactId: contact.id });
  expect(text).toMatch(/currencies: 100\.00\sDr/);
  await revalue();
  // From here 120 and 150 must be kept apart: the corrected receipt of 6000 counts as 6000 / 120 =
  // 50 dollars, where 150 would make it 40.
  await setRate(150);
  // The receipt is corrected later, but still of its own day: 50 dollars in place of 100.
  await pay(6000, { id });
  // 20,000 sold, less 6000 paid, plus the 4000 revalued gives 18,000. The 150 open dollars are
  // worth 22,500 at 150, which leaves 4500 to book.
  const open = [{ id: contact.id, balance: 18_000, currencyBalance: 150, difference: 4500 }];
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject(open);
  const asked = { contactId: contact.id, currency: 'USD' };
  expect(await owner.post('report/getContactBalance', asked)).toEqual({ own: 150, others: 0, inBooks: 18_000 });

  const { key } = await owner.post('closeFinancialYear/close', closingBody());
  // `pay` and `revalue` read `owner` when they are called, so reassigning it sends what follows to
  // the new year. The open dollars and their difference must come through the closing unchanged.
  owner = owner.inYear(key);
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject(open);
  // Whoever pays only what the books held still owes what the dollars have risen by.
  const inNextYear = { dateTime: '2027-04-01T00:00:00' };
  // At 150 these 18,000 rials are worth 120 dollars. The books then stand at zero while 30 dollars
  // are open, and their worth of 4500 is the whole difference.
  await pay(18_000, inNextYear);
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject([{ currencyBalance: 30, difference: 4500 }]);
  // Pays the last 30 dollars. The books are now 4500 below zero with no dollars open, so it takes
  // a revaluation to clear the row.
  await pay(4500, inNextYear);
  await revalue();
  expect(await owner.get('exchange/getExchangeItems')).toEqual([]);
});

it('a revaluation changes nothing that was settled on a later day than its own', async () => {
  const { customer: contact, service, cash } = cast;
  const revalue = () => owner.post('exchange/createExchangeDocument', { ids: [], types: [], currencies: [] });
  const sell = (dollars: number, date: string) => {
    const more = { currency: 'USD', currencyRate: 100, dateTime: `${date}T00:00:00` };
    return owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, dollars)], more));
  };
  await sell(100, '2026-05-10');
  // Puts the clock between the sale of 10 May and the receipt of 15 May, so that the debt is still
  // unpaid on the day the new rate is entered for.
  today('2026-05-12');
  const paid = [{ type: ReceiptTransactionType.Cash, cash, amount: 10_000 }];
  await owner.post('receipt/save', receiptBody('receipt', contact, 10_000, paid, { dateTime: '2026-05-15T00:00:00' }));
  await setRate(120);
  await sell(50, '2026-05-20');
  // Only the 50 dollars of the second sale gain: 50 × (120 − 100) = 1000. Had the 100 dollars paid
  // on 15 May been revalued as well, it would be 3000.
  expect(told(await revalue())).toEqual(['AccountsReceivable Customer 1000', 'ExchangeGain -1000']);
  expect(await revalue()).toEqual({});
});

// The payment of 90,000 settles the first sale in full at its agreed 90, though the table says
// 102, at which it would cover only about 882 dollars. The sale entered afterwards with an earlier
// date must not undo that, so what is owed is just its 500 dollars at 102, or 51,000.
it('a sale of an earlier day that is entered late opens no debt that was paid as agreed', async () => {
  const { customer: contact, service, cash } = cast;
  await setRate(102);
  const sell = (dollars: number, currencyRate: number, date: string) => {
    const more = { currency: 'USD', currencyRate, dateTime: `${date}T00:00:00` };
    return owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, dollars)], more));
  };
  await sell(1000, 90, '2026-04-10');
  const paid = [{ type: ReceiptTransactionType.Cash, cash, amount: 90_000 }];
  await owner.post('receipt/save', receiptBody('receipt', contact, 90_000, paid));
  await sell(500, 95, '2026-04-12');
  const asked = { contactId: contact.id, currency: 'IRR' };
  expect(await owner.post('report/getContactBalance', asked)).toMatchObject({ own: 51_000 });
});

it('takes a payment in rials at the rate that had been entered by its day, whatever the invoice had', async () => {
  const { customer: contact, service, cash } = cast;
  const pay = (amount: number) =>
    owner.post(
      'receipt/save',
      receiptBody('receipt', contact, amount, [{ type: ReceiptTransactionType.Cash, cash, amount }]),
    );
  const open = async () => (await owner.get('exchange/getExchangeItems'))[0].currencyBalance;
  await setRate(100);
  const atOwnRate = { currency: 'USD', currencyRate: 200 };
  await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 400)], atOwnRate));
  // Counts at the table's 100 and not at the invoice's 200, so it pays 100 of the 400 dollars; at
  // 200 it would pay 50 and leave 350.
  await pay(10_000);
  expect(await open()).toBe(300);
  today('2026-07-01');
  await setRate(400);
  // This one is entered late.
  await pay(10_000);
  expect(await open()).toBe(200);
});

/**
 * Enters a new rate for each number, or a payment in rials if that is below zero, and sales of a thousand dollars at the rate
 * offered, or at an agreed one: "sale at 40". All are of the first of May, also those that follow another date.
 */
async function enter(steps: (string | number)[]) {
  const { customer: contact, service, cash } = cast;
  for (const step of steps) {
    if (typeof step === 'string') {
      // A plain "sale" has nothing after " at ", so `agreed` becomes NaN, and spreading that below
      // adds no `currencyRate`. A string that doesn't start with "sale" is taken as a date for the
      // clock.
      const [isSale, agreed] = [step.startsWith('sale'), Number(step.split(' at ')[1])];
      const more = { currency: 'USD', ...(agreed && { currencyRate: agreed }) };
      if (isSale) await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 1000)], more));
      else today(step);
    } else if (step < 0) {
      // The minus sign only marks a step as a payment; the receipt itself carries the positive
      // amount.
      const byCash = { type: ReceiptTransactionType.Cash, cash, amount: -step };
      await owner.post('receipt/save', receiptBody('receipt', contact, -step, [byCash]));
    } else await setRate(step);
  }
}

// Each name completes the title, and `open` is the number of dollars still owed. In the first case
// 101,000 rials are worth 100 dollars at the mistaken 1010 and 1000 at the corrected 101, so
// nothing stays open. The case with 210 and 430 guards the other side: a rate that roughly doubles
// twice is no mistake, and 105,000 keeps its worth of 500 dollars at 210.
it.each<[name: string, steps: (string | number)[], open: number]>([
  ['all was paid', [100, 'sale', 1010, -101_000, 101], 0],
  ['half was paid', [100, 'sale', 1010, -50_500, 101], 500],
  ['another sale was written', [100, 'sale', 1010, 'sale', 101, -50_500], 1500],
  ['nothing was done, for all were true', [100, 'sale', 210, -105_000, 430], 500],
  ['all was paid, and the right one entered after it', [100, 'sale', -101_000, 101], 0],
  ['all was paid, and the right one changed once more', [100, 'sale', 1010, -101_000, 101, 102], 0],
  ['a tenth was paid', [100, 'sale', 10, -10_000, 100], 900],
  ['nothing was done, and a tenth was paid after it', [100, 'sale', 10, 100, -10_000], 900],
  ['nothing was done, though it was the first, and a tenth was paid after it', [10, 100, 'sale', -10_000], 900],
])('goes by the corrected rate of a day where by the wrong one %s', async (_, steps, open) => {
  await enter(steps);
  const rows = await owner.get('exchange/getExchangeItems');
  // Expects exactly one row even where `open` is 0, since a difference in rials can remain after
  // the dollars are paid.
  expect(rows.map((row: any) => row.currencyBalance)).toEqual([open]);
});

// The clock is in July while the sale and the payment are of 1 May. In the first case 450,000
// counts at the 600 of the second day, so 750 dollars are paid and 250 stay open. In the second it
// counts at 500, and the later 1120 must not alter the 900 dollars paid.
it.each<[name: string, steps: (string | number)[], open: number]>([
  [
    'by the rate set for it, from the second day on, too',
    ['2026-07-01', 500, 'sale', '2026-07-02', 600, -450_000],
    250,
  ],
  ['whatever has doubled since', ['2026-07-01', 500, 'sale', -450_000, 1120], 100],
])('takes a payment of a past month %s', async (_, steps, open) => {
  await enter(steps);
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject([{ currencyBalance: open }]);
});

/**
 * Spread into the steps, this moves the clock to 15 May and enters 165 there, so 42 remains the
 * rate of 1 May.
 */
const isChanged = ['2026-05-15', 165];
/**
 * Enters one rate before 1 May and one after it, so a sale and payment of 1 May that follow are
 * both entered late, with 110 as the newest rate.
 */
const late = ['2026-04-20', 100, '2026-05-02', 110];
// `owes` is in rials at the newest rate. Half of 42,000 paid leaves 500 dollars, which at 165 make
// 82,500. A sale agreed at 40 is settled by 40,000, although at 42 that would be about 952
// dollars. Entered late, 55,000 pays 500 dollars at the sale's 110 and leaves 55,000, where 100
// would have made it 550 dollars.
it.each<[paid: string, steps: (string | number)[], owes: number]>([
  ['all, before the first rate was changed', [42, 'sale', -42_000, ...isChanged], 0],
  ['all in two parts before it', [42, 'sale', -21_000, -21_000, ...isChanged], 0],
  ['half before it', [42, 'sale', -21_000, ...isChanged], 82_500],
  ['what was agreed before it', [42, 'sale at 40', -40_000, ...isChanged], 0],
  ['all before it, entered after it', [42, 'sale', ...isChanged, -42_000], 0],
  ['all before it, with the sale entered after it', [42, ...isChanged, 'sale at 42', -42_000], 0],
  ['half, entered late', [...late, 'sale', -55_000], 55_000],
  ['all in two parts, entered late', [...late, 'sale', -55_000, -55_000], 0],
])('takes a payment at the rate of its sale where that held for both: %s', async (_, steps, owes) => {
  await enter(steps);
  const asked = { contactId: cast.customer.id, currency: 'IRR', dateTime: day };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  // Adds the two parts because the case is about the total owed, however the report divides it.
  expect(own + others).toBe(owes);
});

it('sets off what a contact owes and is owed in one currency on the day, once', async () => {
  const { on, write, customer, vendor, ali } = cast;
  // Books both sides for one contact. `more` reaches the payable side alone, which is how Ali
  // comes to owe rials and be owed a dollar.
  const both = (contact: object, owes: number, owed: number, more = {}) => [
    on(AccountsReceivable, owes, { contact }),
    on(AccountsPayable, -owed, { contact, ...more }),
  ];
  await write([...both(customer, 100, 30), ...both(vendor, 20, 90), ...both(ali, 100, 1, inDollars)]);
  // Dated after `day`, so these 5 must stay out of the set-off; otherwise the customer's line
  // below would be 35 and not 30.
  await write(both(customer, 5, 5), { dateTime: '2026-06-01T00:00:00' });
  const create = (ids: number[], date = day) => owner.post('contact/createBalanceDocument', { ids, date });
  // The smaller side sets the amount: the vendor owes 20 and is owed 90, so 20 is set off. The
  // call for everyone then finds only the customer's 30, as Ali's two sides are in different
  // currencies.
  expect(told(await create([vendor.id]))).toEqual(['AccountsPayable Vendor 20', 'AccountsReceivable Vendor -20']);
  expect(told(await create([]))).toEqual(['AccountsPayable Customer 30', 'AccountsReceivable Customer -30']);
  expect(await create([])).toEqual({});
  // The day after the end of the fiscal year is refused with an error rather than answered with an
  // empty document.
  await expect(create([], '2027-03-21T00:00:00')).rejects.toThrow('400 Date-Outside-Fiscal-Year');
});

it('sets off what is owed in tomans against what is owed in rials', async () => {
  const { customer, vendor, service } = cast;
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD,IRT' });
  const invoice = (path: string, contact: typeof customer, amount: number, currency: string) =>
    owner.post(path, invoiceBody(contact, [invoiceLine(service, 1, amount)], { currency }));
  await invoice('sales/saveApproved', customer, 100, 'IRT');
  await invoice('bill/saveApproved', customer, 605, 'IRR');
  await invoice('sales/saveApproved', vendor, 605, 'IRR');
  await invoice('bill/saveApproved', vendor, 20, 'IRT');
  const create = () => owner.post('contact/createBalanceDocument', { ids: [], date: day });
  // A toman is ten rials. The customer owes 1000 rials and is owed 605, so 605 is set off; the
  // vendor owes 605 and is owed 200, so 200 is.
  expect(told(await create())).toEqual([
    'AccountsPayable Customer 605',
    'AccountsPayable Vendor 200',
    'AccountsReceivable Customer -605',
    'AccountsReceivable Vendor -200',
  ]);
  expect(await create()).toEqual({});
  const open = async ({ id }: { id: number }, currency: string) =>
    (await owner.post('report/getContactBalance', { contactId: id, currency, dateTime: day })).own;
  // The customer still owes 1000 − 605 = 395 rials, which is 39.5 tomans and is reported as 40.
  // The vendor still owes 605 − 200 = 405.
  expect([await open(customer, 'IRT'), await open(customer, 'IRR'), await open(vendor, 'IRR')]).toEqual([40, 395, 405]);
});

it('sets off once where payments of later days were entered before those of the day', async () => {
  const { customer: contact, service, cash, dollars } = cast;
  // Takes a day from 1 to 9, as the zero before it is fixed. The calls below run from the 4th back
  // to the 1st, so the order of entry is the reverse of the order of dates.
  const on = (date: number, more = {}) => ({ dateTime: `2026-05-0${date}T00:00:00`, ...more });
  const inDollars = { currency: 'USD' };
  await setRate(10);
  const paid = [byBank(dollars, 70)];
  await owner.post('receipt/save', receiptBody('receipt', contact, 70, paid, on(4, inDollars)));
  await owner.post('payment/save', receiptBody('payment', contact, 70, paid, on(3, inDollars)));
  await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 60)], on(3, inDollars)));
  const inCash = [{ type: ReceiptTransactionType.Cash, cash, amount: 30 }];
  await owner.post('receipt/save', receiptBody('receipt', contact, 30, inCash, on(1)));
  const create = () => owner.post('contact/createBalanceDocument', { ids: [], date: on(3).dateTime });
  // What the first document holds isn't compared; the test is that a second one for 3 May finds
  // nothing more, even with a receipt of the 4th already entered.
  await create();
  expect(await create()).toEqual({});
});

it('tells who reads the documents of some projects only that the one which they have made is closed to them', async () => {
  const { on, write, customer } = cast;
  const admin = server.member(Permission.Project_Documents_Limit);
  // Makes the member an administrator directly in the database, so the test shows that the limit
  // on project documents holds for that user type too.
  server.services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', UserType.Admin, admin.userId);
  const make = async (client: TestClient) => {
    // Writes a fresh pair on each call, because the set-off made for the first client leaves
    // nothing for the second.
    await write([on(AccountsReceivable, 5, { contact: customer }), on(AccountsPayable, -5, { contact: customer })]);
    return (await client.post('contact/createBalanceDocument', { ids: [], date: day })).closed;
  };
  expect([await make(admin), await make(owner)]).toEqual([true, false]);
});

it('sets off dollars that came and went back in dollars, so that the next year opens without them', async () => {
  const { customer, vendor, service, dollars } = cast;
  const pay = (kind: 'receipt' | 'payment', contact: typeof customer, amount: number) =>
    owner.post(`${kind}/save`, receiptBody(kind, contact, amount, [byBank(dollars, amount)], { currency: 'USD' }));
  const invoice = (path: string, amount: number) =>
    owner.post(path, invoiceBody(vendor, [invoiceLine(service, 1, amount)], { currency: 'USD' }));
  await setRate(100);
  await pay('receipt', customer, 10);
  await invoice('sales/saveApproved', 30);
  await invoice('bill/saveApproved', 10);
  await setRate(120);
  await pay('payment', customer, 10);
  await pay('receipt', vendor, 20);
  const create = () => owner.post('contact/createBalanceDocument', { ids: [], date: day });
  // The customer's 10 dollars came and went back, and the vendor owes 30, is owed 10 and has paid
  // 20. Each therefore has 10 dollars on both sides, which makes four lines.
  const setOff = await create();
  expect(setOff.transactions.map(({ currency, currencyAmount }: any) => `${currencyAmount} ${currency}`)).toEqual(
    Array(4).fill('10 USD'),
  );
  expect(await create()).toEqual({});
  // The customer's dollars came in at 100 and went back at 120, so 200 rials remain with no
  // dollars behind them. They have to be booked before the closing, or they would open the next
  // year.
  await owner.post('exchange/createExchangeDocument', { ids: [], types: [], currencies: [] });
  const next = owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
  const opened = told(await next.get('openingBalance/get'));
  expect(opened.filter((line) => line.startsWith('Accounts'))).toEqual([]);
});

it('an advance in dollars that went back in rials leaves nothing to revalue, and is set off as a whole', async () => {
  const { customer: contact, cash, dollars } = cast;
  const all = { ids: [], types: [], currencies: [] };
  await setRate(100);
  await owner.post('receipt/save', receiptBody('receipt', contact, 10, [byBank(dollars, 10)], { currency: 'USD' }));
  await setRate(120);
  const inCash = { type: ReceiptTransactionType.Cash, cash, amount: 1200 };
  await owner.post('payment/save', receiptBody('payment', contact, 1200, [inCash]));
  // The 1200 rials went back at 120 and so return all 10 dollars, against 1000 in the books. The
  // 200 is booked as a loss, and after it the receivable and payable sides both stand at 1200 and
  // can be set off whole.
  expect(
    told(await owner.post('exchange/createExchangeDocument', { ids: [contact.id], types: [0], currencies: ['USD'] })),
  ).toEqual(['AccountsReceivable Customer -200', 'ExchangeLoss 200']);
  const setOff = await owner.post('contact/createBalanceDocument', { ids: [], date: day });
  expect(told(setOff)).toEqual(['AccountsPayable Customer -1200', 'AccountsReceivable Customer 1200']);
  await setRate(150);
  // Only the bank moves, from 1000 to 1500, since the earlier revaluation was limited to the
  // contact. The contact has no dollars open, so the new rate yields no line for it.
  expect(told(await owner.post('exchange/createExchangeDocument', all))).toEqual(['Bank 500', 'ExchangeGain -500']);
});

// With the periodic method the bill doesn't reach the inventory account, which holds just the 10
// written by hand and needs 290 more to reach 3 × 100. With the perpetual one it holds 310 and has
// to come down by 10, against a different account.
it.each([
  [AccountingMethod.Periodic, 10, ['Inventory 290', 'InventoryAdjustment -290']],
  [AccountingMethod.Perpetual, 310, ['Inventory -10', 'InventoryAdjustmentExpense 10']],
])('brings the inventory to the value of the stock, once (method %i)', async (accountingMethod, amount, lines) => {
  const { on, write, goods, vendor } = cast;
  updateBusiness(server.db, { accountingMethod });
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 3, 100)]));
  await write([on(Inventory, 10, { product: goods }), on(BankFees, -10)]);
  expect(await owner.get('inventory/getInventoryBalanceItems')).toMatchObject([
    {
      id: goods.id,
      category: { path: goods.category.path },
      quantity: 3,
      amount,
      actualAmount: 300,
      difference: 300 - amount,
    },
  ]);
  const create = () => owner.post('inventory/createInventoryBalanceDocument', { ids: [] });
  expect(told(await create())).toEqual(lines);
  expect(await create()).toEqual({});
});

it('puts the inventory right anew, and keeps the profit, when stock is booked by another method', async () => {
  const { on, write, goods, vendor, customer } = cast;
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 10, 100)]));
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 4, 200)]));
  const create = () => owner.post('inventory/createInventoryBalanceDocument', { ids: [] });
  const range = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const statement = () => owner.post('report/profitAndLossStatement', range);
  const profit = async () => (await statement()).profitOrLoss;
  const leadsToLines = [(await statement()).inventoryAdjustment.account.id > 0];
  await write([on(Inventory, 10, { product: goods }), on(BankFees, -10)]);
  // The link is read once before and once after the entry by hand on the inventory account, as
  // that entry is what must take it away.
  leadsToLines.push((await statement()).inventoryAdjustment.account.id > 0);
  const booked = async () => {
    const { data } = await owner.post('document/list', { filter: ['type', '=', DocumentType.InventoryBalance] });
    return Promise.all(data.map(async ({ id }: { id: number }) => told(await owner.get(`document/get/${id}`))));
  };
  // The statement leads to the lines of the account only while they come to its figure.
  expect(leadsToLines).toEqual([true, false]);
  await create();
  // Taken after the first adjustment, so the later profits are compared with books that are
  // already right.
  const before = await profit();
  const setting = {
    calendar: 'Persian',
    tax: 10,
    useInventorySystem: false,
    supportMultiCurrency: true,
    otherCurrencies: 'USD',
    inventoryMethod: InventoryMethod.FIFO,
  };
  // Six pieces are left at 100, so the stock is worth 600. The perpetual books hold 1000 − 400 +
  // 10 = 610 and need -10; the periodic ones hold 10 and need 590.
  for (const [accountingMethod, lines] of [
    [AccountingMethod.Perpetual, ['Inventory -10', 'InventoryAdjustmentExpense 10']],
    [AccountingMethod.Periodic, ['Inventory 590', 'InventoryAdjustment -590']],
  ]) {
    await owner.post('business/updateSetting', { ...setting, accountingMethod });
    // The array is evaluated in order, so the profit and the documents show what the change of
    // setting did by itself, before `create` is called. Exactly one adjustment document may exist,
    // which means that the former one was replaced and not added to.
    expect([await profit(), await booked(), await create()]).toEqual([before, [lines], {}]);
  }
});
