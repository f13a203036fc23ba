/*
 * Plays the passing of a financial year against a test server: a test sells or buys, closes the
 * year, lets money, cheques or returns come in the next one, and then reads what the old invoice
 * still asks for. `owner` goes on reading and marking the old invoices, while the client that
 * `closeYear` gives books what happens later, so the order of sale, closing and receipt matters.
 * The helpers below build these steps, and the amounts are chosen so that money counted twice, or
 * for the wrong invoice, changes the expected figure. After each test the ledger is searched for
 * faults too.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { InvoiceType, ReceiptTransactionType } from '../../../common/enums';
import { faults } from '../../ledger/faults';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { byBank, byCheck, receiptBody } from '../treasury/testing';
import { closingBody } from '../year-end/testing';
import { addTraders, invoiceBody, invoiceLine } from './testing';

/**
 * These are set anew before each test, so nothing booked by one test stands on the accounts of
 * another.
 */
let server: TestServer;
let owner: TestClient;
let customer: any, vendor: any, service: any, bank: any;

beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  ({ customer, vendor, service } = await addTraders(owner));
  bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
});
// The ledger has to be read before the server closes. A test whose own figures are right still
// fails here if its bookings left a fault behind.
afterEach(() => {
  expect(faults(server.db)).toEqual([]);
  return server.close();
});

/**
 * One line of quantity 1 makes the amount the price of the whole invoice. Tests that sell a second
 * one on 1 June 2026 count on the date used here without `more` to fall due before that.
 */
const sell = (amount: number, more = {}) =>
  owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, amount)], more));
/**
 * The client for the new year comes from the key that closing returns, so later bookings have to
 * go through it and not through `owner`.
 */
const closeYear = async () => owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
/**
 * The date lies after the end of the old year, 20 March 2027. With the `id` of an earlier receipt
 * in `more` that one is saved again with the new amount, which is how tests change money that has
 * come already. `transactions` in `more` takes the place of the bank line and then has to add up
 * to the amount itself.
 */
const receive = (by: TestClient, amount: number, more = {}) => {
  const dateTime = '2027-04-01T00:00:00';
  return by.post(
    'receipt/save',
    receiptBody('receipt', customer, amount, [byBank(bank, amount)], { dateTime, ...more }),
  );
};

const cheque = (amount: number) => byCheck(amount, { payer: customer, payerBank: 'Mellat' });
/**
 * Only the first transaction of the receipt is looked at, so a test that mixes cheque and bank
 * money has to put the cheque first.
 */
const giveBack = (by: TestClient, { transactions: [{ check }] }: any) =>
  by.post('receivedCheck/refund', { checkId: check.id, dateTime: '2027-04-01T00:00:00' });

it('says everywhere how much of an old sale has come since, and what is left', async () => {
  const salesman = await owner.post('salesman/save', { name: 'Reza' });
  const { id } = await sell(1000, { salesman });
  const next = await closeYear();
  await receive(next, 400);

  // This spans the old year, in which the sale was made. The 400 came after its end and must be
  // counted nevertheless.
  const period = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const ofSales = { ...period, invoiceType: InvoiceType.Sales };
  const { link } = await owner.post('sales/getPermanentLinkKey', { id, enablePayment: false });
  const told = {
    view: await owner.get(`sales/get/${id}`),
    list: (await owner.post('sales/list', {})).data[0],
    customer: (await owner.get(`public/invoice/${link}`)).invoice,
  };
  // `paidAmount` stays 0, for the invoice had no money in its own year. The 400 shows up only as
  // `paidSince`, which leaves 1000 - 400 = 600.
  for (const one of Object.values(told)) expect(one).toMatchObject({ paidAmount: 0, paidSince: 400, toPay: 600 });
  const sums = {
    tile: await next.post('sales/getStats', period),
    byContact: (await owner.post('report/getInvoiceSummaryByContact', ofSales))[0],
    bySalesman: (await owner.post('report/getInvoiceBySalesman', { ...ofSales, salesmanId: salesman.id })).data[0],
  };
  // The sums do not part the money by year as the single invoice does: what they call paid
  // includes the 400 that came since, and nothing of it may pass for a return.
  for (const one of Object.values(sums)) expect(one).toMatchObject({ returned: 0, remaining: 600 });
  expect(sums.tile.paid).toBe(400);
  expect(sums.byContact.paidAmount).toBe(400);
  await owner.post('setting/updateSmsSetting2', { invoiceTemplate: '[invoice paid], [invoice remaining]' });
  expect(await owner.get(`sms/getInvoiceSmsText/${id}`)).toEqual({ text: '۴۰۰ ریال, ۶۰۰ ریال' });
  const card = await owner.post('report/getContactCard', { ...period, contactId: customer.id });
  // The card adds up what is left of the sale, 600, and not its price of 1000.
  expect([card.salesInvoiceCount, card.salesInvoiceSum]).toEqual([1, 600]);
});

it('lets money pay the old invoice for which it came first, and then what is due first', async () => {
  // The first sale falls due before the second, so money without a name goes to the 300 first.
  const sales = [await sell(300), await sell(1000, { dateTime: '2026-06-01T00:00:00' })];
  const next = await closeYear();
  const left = () => Promise.all(sales.map(async ({ id }) => (await owner.get(`sales/get/${id}`)).toPay));
  // The 600 skips the sale that is due first, because it names the other: 1000 - 600 = 400, and
  // the 300 stays whole.
  const first = await receive(next, 600, { earlierInvoice: sales[1].id });
  expect(await left()).toEqual([300, 400]);
  await receive(next, 100);
  expect(await left()).toEqual([200, 400]);
  // Only 400 is left of the named sale, so the other 100 of this receipt goes on to the first one:
  // 200 - 100 = 100.
  await receive(next, 500, { earlierInvoice: sales[1].id });
  expect(await left()).toEqual([100, 0]);
  // Without the 600, the named sale has just the 500 that came for it later, so 500 is open again.
  // The surplus of 100 is gone with it, and the first sale is back at 300 - 100 = 200.
  await next.post('receipt/delete', [first.id]);
  expect(await left()).toEqual([200, 500]);
});

it.each(['sales', 'bill'])(
  'asks for no more of an old invoice than is left (%s), whatever else its contact owes',
  async (area) => {
    // A bill is the mirror of a sale: money that pays a sale raises what is owed on a bill.
    // Swapping the two calls lets the same figures serve both.
    const [from, to] = area === 'sales' ? (['payment', 'receipt'] as const) : (['receipt', 'payment'] as const);
    const move = (by: TestClient, call: 'payment' | 'receipt', amount: number, more = {}) =>
      by.post(`${call}/save`, receiptBody(call, customer, amount, [byBank(bank, amount)], more));
    const { id } = await owner.post(`${area}/saveApproved`, invoiceBody(customer, [invoiceLine(service, 1, 1000)]));
    await owner.post('receipt/save', receiptBody('receipt', vendor, 5000, [byBank(bank, 5000)]));
    // This makes the contact's balance 1700 though the invoice is only 1000. After the 600 there
    // is still 1100 on the account, so the balance alone would ask for the full 1000; the named
    // money has to bring it down to 400.
    await move(owner, from, 700);
    const next = await closeYear();
    const pay = (amount: number) => move(next, to, amount, { dateTime: '2027-04-01T00:00:00', earlierInvoice: id });
    await pay(600);
    expect(await owner.get(`${area}/get/${id}`)).toMatchObject({ paidSince: 600, toPay: 400 });
    // Now 1500 has come by name, but no more than the price of 1000 may be told as paid. The
    // balance is still 200, and the invoice must not ask for it.
    await pay(900);
    expect(await owner.get(`${area}/get/${id}`)).toMatchObject({ paidSince: 1000, toPay: 0 });
  },
);

it('counts a new bill of its customer once where an old invoice was paid in other money', async () => {
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 10 }] });
  const dollars = await owner.post('bank/save', { name: 'Dollars', currency: 'USD' });
  const inDollars = { currency: 'USD', currencyRate: 10 };
  const move = (by: TestClient, call: 'payment' | 'receipt', amount: number, more = {}, contact = customer) =>
    by.post(`${call}/save`, receiptBody(call, contact, amount, [byBank(dollars, amount)], { ...inDollars, ...more }));
  await move(owner, 'receipt', 500, {}, vendor);
  // The 90 dollars make the customer owe more than his dollar sale of 120 asks for, so the account
  // holds 210 before any receipt.
  await move(owner, 'payment', 90);
  const sales = [await sell(120, inDollars), await sell(1300, { dateTime: '2026-06-01T00:00:00' })];
  const next = await closeYear();
  const later = { dateTime: '2027-04-01T00:00:00' };
  const bill = invoiceBody(customer, [invoiceLine(service, 1, 60)], { ...inDollars, ...later });
  const { id } = await next.post('bill/saveApproved', bill);
  const toPay = () => Promise.all(sales.map(async (sale) => (await owner.get(`sales/get/${sale.id}`)).toPay));
  // 210 - 100 leaves 110 dollars on the account, less than the 120 of the sale, so 110 is what it
  // asks for. The 60 of the new bill must not be taken off as well, and the sale in rials is not
  // touched while dollars are owed.
  await move(next, 'receipt', 100, later);
  expect(await toPay()).toEqual([110, 1300]);
  // This brings the dollars of the sale to exactly 0. The bill still asks for its 60, which shows
  // that it has not been used up against the sale.
  await move(next, 'receipt', 110, { ...later, earlierInvoice: sales[0].id });
  expect([...(await toPay()), (await next.get(`bill/get/${id}`)).toPay]).toEqual([0, 1300, 60]);
});

it('lets no money pay an old invoice whose goods are marked as returned', async () => {
  const [returned, sale] = [await sell(1000), await sell(500, { dateTime: '2026-06-01T00:00:00' })];
  // The returned sale would be first in line for money. With the mark it asks for nothing, and the
  // whole 200 goes to the second: 500 - 200 = 300.
  await owner.post('sales/changeReturnStatus', { idList: [returned.id], returned: true });
  const next = await closeYear();
  await receive(next, 200);
  const found = await Promise.all([returned, sale].map(({ id }) => owner.get(`sales/get/${id}`)));
  expect(found.map(({ toPay }) => toPay)).toEqual([0, 300]);
});

it('takes a mark that was set by hand back with the money that had paid the old invoice', async () => {
  const [paid, forgiven] = [await sell(1000), await sell(500, { dateTime: '2026-06-01T00:00:00' })];
  const next = await closeYear();
  await receive(next, 1000);
  // No receipt is named here, so it has to be found from the account: the 1000 has paid the first
  // sale, while nothing has paid the second, whose mark therefore belongs to no receipt.
  const mark = () => owner.post('sales/changePaidStatus', { idList: [paid.id, forgiven.id], paid: true });
  await mark();
  // Marking again must keep the receipt found the first time, or the mark could not follow it when
  // the year is deleted.
  await mark();
  // The receipt goes with its year, and so does the mark that hangs on it. The mark of the
  // forgiven sale hangs on no money and stays.
  await next.post('financialYear/deleteYear');
  const found = await Promise.all([paid, forgiven].map(({ id }) => owner.get(`sales/get/${id}`)));
  expect(found.map((one) => [one.paid, one.toPay])).toEqual([
    [false, 1000],
    [true, 0],
  ]);
});

it('takes the mark of an old invoice back with the money that came for it, and with no other', async () => {
  await owner.post('receipt/save', receiptBody('receipt', vendor, 5000, [byBank(bank, 5000)]));
  // A debt of 5000 that no invoice asks for keeps the customer's balance high throughout, so the
  // sale can only be paid by money that names it.
  await owner.post('payment/save', receiptBody('payment', customer, 5000, [byBank(bank, 5000)]));
  const { id } = await sell(1000);
  const next = await closeYear();
  const other = await receive(next, 500);
  const [first, last] = [
    await receive(next, 600, { earlierInvoice: id }),
    await receive(next, 400, { earlierInvoice: id }),
  ];
  await owner.post('sales/changePaidStatus', { idList: [id], paid: true, receiptId: last.id });
  // The changed receipt is older than the mark and leaves 50 more owed, yet the named 600 + 400
  // still cover the 1000, so the mark holds.
  await receive(next, 450, { id: other.id });
  expect(await owner.get(`sales/get/${id}`)).toMatchObject({ paid: true, toPay: 0 });
  // The mark is about the last receipt, not this one. It falls all the same, because the named
  // money is down to 400 and 600 is open.
  await next.post('receipt/delete', [first.id]);
  expect(await owner.get(`sales/get/${id}`)).toMatchObject({ paid: false, toPay: 600 });
});

it('keeps the mark of an old invoice that its own money and one receipt more have paid when other money changes', async () => {
  await owner.post('receipt/save', receiptBody('receipt', vendor, 5000, [byBank(bank, 5000)]));
  await owner.post('payment/save', receiptBody('payment', customer, 5000, [byBank(bank, 5000)]));
  const { id } = await sell(1000);
  const next = await closeYear();
  const other = await receive(next, 500);
  await receive(next, 600, { earlierInvoice: id });
  const last = await receive(next, 700);
  // The mark is about a receipt that names no invoice. It stands as long as the named 600 and this
  // receipt together reach 1000.
  await owner.post('sales/changePaidStatus', { idList: [id], paid: true, receiptId: last.id });
  const isPaid = async () => (await owner.get(`sales/get/${id}`)).paid;
  await receive(next, 450, { id: other.id });
  expect(await isPaid()).toBe(true);
  // 600 + 400 is just enough; with 399 below, 1 is missing and the mark falls.
  await receive(next, 400, { id: last.id });
  expect(await isPaid()).toBe(true);
  await receive(next, 399, { id: last.id });
  expect(await isPaid()).toBe(false);
});

it('keeps the mark of an old invoice that its money and its returns have settled, whatever else changes', async () => {
  await sell(5000, { dateTime: '2026-04-01T00:00:00' });
  const { id } = await sell(1000);
  const next = await closeYear();
  const back = { returnOf: id, dateTime: '2027-04-01T00:00:00' };
  // The return counts towards the sale like money: 300 + 800 is more than enough at first, 300 +
  // 700 is exactly 1000, and 300 + 699 leaves the 1 that is asked for at the end.
  await next.post('salesReturn/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 300)], back));
  const other = await receive(next, 500);
  const own = await receive(next, 800, { earlierInvoice: id });
  await owner.post('sales/changePaidStatus', { idList: [id], paid: true, receiptId: own.id });
  await receive(next, 450, { id: other.id });
  await receive(next, 700, { id: own.id });
  expect(await owner.get(`sales/get/${id}`)).toMatchObject({ paid: true });
  await receive(next, 699, { id: own.id });
  expect(await owner.get(`sales/get/${id}`)).toMatchObject({ paid: false, toPay: 1 });
});

it.each([true, false])(
  'asks for an old invoice again whose cheque was returned (marked as paid: %s)',
  async (marked) => {
    const { id } = await sell(1000);
    // This second debt keeps the customer's balance above zero after the cheque, so a 0 for the
    // first sale can only come from the money that names it.
    await sell(500);
    const next = await closeYear();
    const paid = await receive(next, 1000, { transactions: [cheque(1000)], earlierInvoice: id });
    if (marked) await owner.post('sales/changePaidStatus', { idList: [id], paid: true, receiptId: paid.id });
    const found = () => owner.get(`sales/get/${id}`);
    expect(await found()).toMatchObject({ paid: marked, toPay: 0 });
    await giveBack(next, paid);
    expect(await found()).toMatchObject({ paid: false, toPay: 1000 });
    // Undoing the refund lets the cheque pay again. Only the amount is checked here, not whether
    // the mark comes back.
    await next.delete(`receivedCheck/deleteDocuments/${paid.transactions[0].check.id}`);
    expect(await found()).toMatchObject({ toPay: 0 });
  },
);

it('asks first where an old invoice was paid, or a part of it, while its receipt was typed', async () => {
  const { id } = await sell(1000);
  const next = await closeYear();
  // `openAmount` is what was open when the typing began. The first receipt finds the 1000 still
  // true; after it only 400 is open, so the same figure is refused.
  const typed = { earlierInvoice: id, openAmount: 1000 };
  await receive(next, 600, typed);
  await expect(receive(next, 1000, typed)).rejects.toThrow('Invoice-Paid-Meanwhile');
  const rest = { ...typed, openAmount: 400 };
  await receive(next, 400, rest);
  // The same body that was accepted a moment ago is refused now, since nothing is left of the 400
  // it expects.
  await expect(receive(next, 400, rest)).rejects.toThrow('Invoice-Paid-Meanwhile');
});

it('leaves an old invoice paid when the cheque of somebody else comes back who has paid beside its customer', async () => {
  const { id } = await sell(1000);
  await sell(500);
  const next = await closeYear();
  const items = [
    { contact: customer, amount: 1000 },
    { contact: vendor, amount: 400 },
  ];
  // The cheque is the vendor's 400 and stands first for `giveBack`. When it bounces the vendor
  // owes again, while the customer's 1000 came through the bank and still covers his sale.
  const transactions = [byCheck(400, { payer: vendor, payerBank: 'Mellat' }), byBank(bank, 1000)];
  await giveBack(next, await receive(next, 1400, { items, transactions, earlierInvoice: id }));
  expect(await owner.get(`sales/get/${id}`)).toMatchObject({ toPay: 0 });
});

it('asks for an old bill again only when its own vendor gives the customer’s cheque back that has paid it', async () => {
  const { id } = await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(service, 1, 1000)]));
  const next = await closeYear();
  const { transactions } = await receive(next, 1000, { transactions: [cheque(1000)] });
  const { check } = transactions[0];
  const spent = { type: ReceiptTransactionType.SpendCheck, amount: 1000, check };
  const items = [vendor, customer].map((contact) => ({ contact, amount: 1000 }));
  const more = { dateTime: '2027-04-01T00:00:00', earlierInvoice: id, items };
  // One payment goes to two contacts, 1000 each, half by the cheque and half by bank. Both are
  // thus possible takers of the cheque, and only the refund tells which of them gave it back.
  await next.post('payment/save', receiptBody('payment', vendor, 2000, [spent, byBank(bank, 1000)], more));
  const toPay = async ({ id: contactId }: { id: number }) => {
    await next.post('receivedCheck/refund', { checkId: check.id, dateTime: more.dateTime, contactId });
    const { toPay } = await owner.get(`bill/get/${id}`);
    // The refund is undone before the next call, so both contacts are tried from the same state;
    // the amount has to be read before that.
    await next.delete(`receivedCheck/deleteDocuments/${check.id}`);
    return toPay;
  };
  expect([await toPay(customer), await toPay(vendor)]).toEqual([0, 1000]);
});

/** A cancelled agreement over a sale of 3000, of whose interest 900 is left, in the next year. */
async function cancelledBefore() {
  const invoice = await sell(3000);
  const terms = { loan: 3000, formula: 2, annualInterestRate: 120, installmentCount: 3 };
  const [day, end] = ['2026-05-01T00:00:00', '2026-09-01T00:00:00'];
  const items = Array(3).fill({ date: day });
  const draft = await owner.post('installment/save', { id: 0, date: day, ...terms, invoices: [invoice], items });
  await owner.post('installment/setInProgress', draft);
  await owner.post('installment/cancel', { agreementId: draft.id, date: end });
  const next = await closeYear();
  // The agreement is given as a function, because tests read it again after each step.
  return { invoice, next, agreement: () => next.get(`installment/get/${draft.id}`) };
}

it.each(['marked', 'named', 'by cheque'])(
  'lets instalments follow the money for their old invoice: %s',
  async (way) => {
    const { invoice, next, agreement } = await cancelledBefore();
    const { id: agreementId, items } = await agreement();
    const [first, , last] = items;
    // Three ways tie the money to the sale: a mark set afterwards, the name in the receipt, or the
    // name with a cheque as the means of payment.
    const paid = await receive(next, 3000, {
      ...(way !== 'marked' && { earlierInvoice: invoice.id }),
      ...(way === 'by cheque' && { transactions: [cheque(3000)] }),
    });
    const receiptId = paid.id;
    if (way === 'marked') await owner.post('sales/changePaidStatus', { idList: [invoice.id], paid: true, receiptId });
    expect(await agreement()).toMatchObject({ remainingAmount: 900 });
    // This pays interest and not the sale: 900 - 400 = 500.
    await receive(next, 400, { installment: last });
    // The first instalment is marked as paid from a surplus, with no receipt of its own. That
    // makes it depend on the 3000, which is taken away below.
    const bySurplus = { agreementId, installmentId: first.id, receiptId: 0, surplusOf: first.id };
    await next.post('installment/changeInstallmentStatus', {
      ...bySurplus,
      paid: true,
      payDate: '2027-04-01T00:00:00',
    });
    expect(await agreement()).toMatchObject({ remainingAmount: 500, items: [{ paid: true }, {}, {}] });
    // The receipt of a returned cheque stays in the books, so that case goes through the refund
    // and the others through deletion. Either way the 3000 is owed again, 500 + 3000 = 3500, and
    // the instalment paid from the surplus is open once more.
    if (way === 'by cheque') await giveBack(next, paid);
    else await next.post('receipt/delete', [receiptId]);
    expect(await agreement()).toMatchObject({ remainingAmount: 3500, items: [{ paid: false }, {}, {}] });
  },
);

it('asks for no more of an old sale where goods of an agreement came back that was settled early', async () => {
  const [agreed, sale] = [await sell(100), await sell(900)];
  const [date, end] = ['2026-05-01T00:00:00', '2026-09-01T00:00:00'];
  const terms = { loan: 100, formula: 2, annualInterestRate: 0, installmentCount: 1, items: [{ date: end }] };
  const draft = await owner.post('installment/save', { id: 0, date, ...terms, invoices: [agreed] });
  await owner.post('installment/setInProgress', draft);
  await owner.post('installment/settle', { agreementId: draft.id, date, amount: 100 });
  const next = await closeYear();
  const back = { returnOf: agreed.id, dateTime: '2027-04-01T00:00:00' };
  await next.post('salesReturn/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 100)], back));
  // The receipt is exactly the price of the other sale. It must count in full, 900 of 900, with
  // nothing added or taken off for the 100 of the agreement or for the goods that came back.
  await receive(next, 900);
  expect(await owner.get(`sales/get/${sale.id}`)).toMatchObject({ paidSince: 900, toPay: 0 });
});
