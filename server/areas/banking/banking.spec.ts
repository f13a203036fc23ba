/*
 * Checks the online banking calls of a business against a bank that the test server plays itself:
 * connecting, statements, transfers, bills and the lookup of IBANs. Before each test the date is
 * fixed, a new server is started, and two accounts are made, of which the first gets 50 million
 * rials by a receipt. A connection comes about by starting a login and answering the page it leads
 * to, and without one the bank tells no balance and moves no money. Most tests then compare two
 * sides, the balance or statement at the bank and the records in the books, to show that orders
 * change both or neither.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ibanOf } from '../../../common/banks';
import { AccountType, BackupType, MainAccountType } from '../../../common/enums';
import { billTypes } from '../../../common/open-banking';
import { Permission } from '../../../common/permission';
import { accountOf, type Role } from '../../kinds/account';
import { updateBusiness } from '../../store/business';
import { type TestClient, testServer, type TestServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { booked, byBank, byCheck, receiptBody, refusal } from '../treasury/testing';
import { closingBody } from '../year-end/testing';

let server: TestServer;
let owner: TestClient;
let traders: Awaited<ReturnType<typeof addTraders>>;
let bank: any, other: any;
/**
 * The day at which the clock is set before each test; it also ends the default range of the
 * statement.
 */
const today = '2026-06-10T00:00:00';
const iban = ibanOf('056', '777');

/**
 * What the bank refuses still comes with status 200, as `success: false` and an `errorMessage`, so
 * this helper serves those cases too. Refusals with another status need `refusal`. English is
 * asked for because the tests match the wording.
 */
const call = async (name: string, body = {}, client = owner) => {
  const answer = await client.send('POST', `faraboom/${name}`, { bankCode: bank.code, ...body }, { language: 'en' });
  expect(answer.statusCode, answer.body).toBe(200);
  return JSON.parse(answer.body);
};
const connections = async (client = owner) => (await client.get('faraboom/getConnectionList')).data;
const statement = async (more = {}, client = owner) => {
  const page = { offset: 0, length: 10, asc: true, from: '2026-03-21T00:00:00', to: today, ...more };
  return (await call('depositStatement', page, client)).data;
};
/**
 * The ending goes in before the query: `page?x` becomes `page/allow?x`. It is sent without a
 * signed-in client, so the address alone has to tell which login is answered.
 */
const answerLogin = (address: string, ending: string) =>
  server.app.inject({ method: 'POST', url: address.replace('?', `/${ending}?`) });
const connect = async () => answerLogin((await call('startLogin')).data, 'allow');
/**
 * The balance as the bank tells it, which needs a connection. The balance in the books comes from
 * `bank/get`.
 */
const bankBalance = async () => (await call('depositInfo')).data.balance;
/**
 * A plain order of 1000 rials to an outside account. With `saveDoc` false it is sent without being
 * booked, so tests of the booking turn that on and name a contact or an own account.
 */
const order = (more = {}) => ({
  dstBankId: 0,
  dstContactId: 0,
  note: 'Rent',
  amount: 1000,
  projectId: 0,
  saveDoc: false,
  invoiceId: 0,
  accountNumber: '777',
  iban,
  name: 'Sara',
  firstName: 'Sara',
  lastName: 'Rad',
  phone: '021',
  ...more,
});
const trade = (area: string, contact: { id: number }, amount: number, more = {}) =>
  owner.post(`${area}/saveApproved`, invoiceBody(contact, [invoiceLine(traders.service, 1, amount)], more));

beforeEach(async () => {
  // Only the date is replaced, so real timers keep running for the server, while advancing the
  // time still moves the date. Months count from 0: this is 10 June, 15:00. It comes before the
  // server starts, so that nothing there is dated by the real clock.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 10, 15) });
  server = await testServer();
  ({ owner } = server);
  traders = await addTraders(owner);
  bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR', accountNumber: '4410' });
  // The same bank as the first, written in Persian. Both spellings have to lead to one bankId,
  // which the first test compares.
  other = await owner.post('bank/save', { name: 'بانک ملت', currency: 'IRR', accountNumber: '4411' });
  await owner.post('receipt/save', receiptBody('receipt', traders.customer, 50e6, [byBank(bank, 50e6)]));
});
afterEach(async () => {
  await server.close();
  vi.useRealTimers();
});

it("connects by the bank's page, lasts while it is renewed, and is nobody else's", async () => {
  await answerLogin((await call('startLogin')).data, 'deny');
  expect(await call('refreshToken')).toMatchObject({
    success: false,
    errorMessage: expect.stringMatching(/not connected/),
  });

  // The login is begun by a member who is then removed from the business. Allowing it afterwards
  // must not open the account.
  const former = server.member(Permission.Banking_Statement, Permission.Bank_View);
  const left = (await call('startLogin', {}, former)).data;
  server.services.accounts.run('DELETE FROM membership WHERE userId = ?', former.userId);
  expect((await answerLogin(left, 'allow')).statusCode).toBe(404);
  expect(await connections()).toEqual([]);

  const address = (await call('startLogin')).data;
  expect((await server.app.inject(address)).body).toContain('stands in for the bank');
  // A login can be answered once. The same address gives 404 the second time.
  await answerLogin(address, 'allow');
  expect((await answerLogin(address, 'allow')).statusCode).toBe(404);
  expect(await connections()).toMatchObject([{ bank: { id: bank.id, bankId: other.bankId }, expiresIn: 3600 }]);
  expect([await connections(server.stranger), await connections(server.member())]).toEqual([[], []]);
  expect(await refusal(server.member(), 'faraboom/disconnect', { bankCode: bank.code })).toMatch(/^401/);
  // A connection holds for one account, not for the others of the same bank.
  expect((await call('depositInfo', { bankCode: other.code })).success).toBe(false);

  // At 61 minutes the 3600 seconds are over, yet the connection can still be renewed, and the full
  // time starts again from there.
  vi.advanceTimersByTime(61 * 60_000);
  expect((await call('refreshToken')).data[0].expiresIn).toBe(3600);
  // Counted from the renewal, 76 minutes are too many: it is gone from the list and can't be
  // renewed any more.
  vi.advanceTimersByTime(76 * 60_000);
  expect([await connections(), (await call('refreshToken')).success]).toEqual([[], false]);

  await connect();
  await call('disconnect');
  expect(await connections()).toEqual([]);
});

it('lets nobody into an account whose number has changed, nor by a login that began before', async () => {
  const { data } = await call('startLogin');
  const renumber = (accountNumber: string) => owner.post('bank/save', { id: bank.id, accountNumber });
  await renumber('999');
  // The page goes on naming the number for which the login began. What is allowed there holds for
  // 4410 and not for 999, so the calls after it find no connection.
  expect((await server.app.inject(data)).body).toContain('4410');
  await answerLogin(data, 'allow');
  const answers = [await call('depositInfo'), await call('refreshToken'), await call('transfer', order())];
  expect([await connections(), ...answers.map(({ success }) => success)]).toEqual([[], false, false, false]);
  // Compared without the dash, this is 4410 again, so the connection that was made for that number
  // counts once more.
  await renumber('44-10');
  expect((await call('depositInfo')).success).toBe(true);
});

it('knows the bank by a name with more behind it, in older books too, and makes up no IBAN without one', async () => {
  await owner.post('bank/save', { id: bank.id, name: 'ملت - جاری' });
  const { customer } = traders;
  await owner.post('contact/save', { id: customer.id, bankAccounts: [{ bank: 'ملت جاری', accountNumber: '5' }] });
  // Puts names where the bank's code belongs, for the account as well as for the contact, as in an
  // older book. Backing up and restoring has to turn both back into 012.
  server.db.exec(`UPDATE bank SET bankId = lower(name);
    UPDATE contact SET bankAccounts = replace(bankAccounts, '"012"', '"ملت جاری"')`);
  const { businesses } = server.services;
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);
  const [own, others] = [await owner.get(`bank/get/${bank.id}`), await owner.get(`contact/get/${customer.id}`)];
  expect([own.bankId, others.bankAccounts[0].bankId]).toEqual(['012', '012']);

  await connect();
  // After IR come two check digits and then the code of the bank.
  expect((await call('depositInfo')).data.iBan).toMatch(/^IR..012/);
  // This name belongs to no bank, so there is no code to build an IBAN from: the field stays
  // empty, and the lookup by account number fails.
  await owner.post('bank/save', { id: bank.id, name: 'Till' });
  expect((await call('depositInfo')).data.iBan).toBe('');
  expect((await call('depositToIBan', { depositNumber: '5' })).success).toBe(false);
});

it('matches the statement with the books, and a line once it is recorded', async () => {
  const { customer } = traders;
  // Two sales of the same amount, of which one is marked as returned. Only the other may be
  // suggested later for the 7000 that came in.
  const [sale, returned] = [await trade('sales', customer, 7000), await trade('sales', customer, 7000)];
  await owner.post('sales/changeReturnStatus', { idList: [returned.id], returned: true });
  const partly = await trade('sales', traders.vendor, 900);
  await trade('salesReturn', traders.vendor, 400, { returnOf: partly.id });
  const cheque = await owner.post(
    'receipt/save',
    receiptBody('receipt', customer, 7000, [byCheck(7000, { payer: customer })]),
  );
  // Called twice for two payments that are alike in day, amount and contact, so only their ids
  // tell them apart.
  const twin = () =>
    owner.post('payment/save', { ...receiptBody('payment', customer, 30, [byBank(bank, 30)]), dateTime: '2026-05-09' });
  const twins = [await twin(), await twin()];
  await connect();

  const ids = (suggestions: any[]) => suggestions.map(({ type, item }) => [type, item.id]);
  const lines = await statement();
  // Each balance is the one before plus the amount: 50,006,940 less 120,000 is 49,886,940. The
  // last two lines have no record in the books yet.
  expect(lines.map(({ amount, balance }: any) => [amount, balance])).toEqual([
    [50e6, 50e6],
    [-30, 49_999_970],
    [-30, 49_999_940],
    [7000, 50_006_940],
    [-120_000, 49_886_940],
  ]);
  // Equal lines have a record each, also where a page ends between them.
  const inBooks = lines.map(({ exactMatch }: any) => exactMatch?.item.id);
  expect(inBooks).toEqual([expect.any(Number), ...twins.map(({ id }) => id), undefined, undefined]);
  // The page begins at the second of the twin lines and still shows the second payment. Matching
  // within the page alone would give it the first.
  expect(await statement({ offset: 2, length: 1 })).toEqual([lines[2]]);
  expect(ids(lines[3].suggestions)).toEqual([
    ['Invoice', sale.id],
    ['Check', cheque.transactions[0].check.id],
  ]);
  expect(lines[4].suggestions).toEqual([]);
  // What somebody has written by hand is recorded, too.
  const account = (role: Role) => ({ account: { id: accountOf(server.db, role) } });
  // The line on the bank account bears the bank's reference in `info`, and with the amount that is
  // what ties this document to the statement.
  const written = await owner.post('document/save', {
    id: 0,
    dateTime: lines[4].dateTime,
    status: 1,
    description: 'Rent',
    transactions: [
      { ...account(AccountType.BankFees), type: 0, amount: 120_000, currencyAmount: 120_000 },
      { ...account(AccountType.Bank), bank, type: 1, currencyAmount: 120_000, info: lines[4].reference },
    ],
  });
  expect((await statement())[4].exactMatch).toMatchObject({ type: 'Document', item: { id: written.id } });
  // Counted from the newest line, offset 1 skips the last of the five, so the fourth and then the
  // third are left.
  const page = await statement({ asc: false, offset: 1, length: 2 });
  expect(page.map(({ id }: any) => id)).toEqual([lines[3].id, lines[2].id]);
  // Both ends of the range belong to it, so one day can be asked for by naming it twice.
  expect(await statement({ from: '2026-05-09T00:00:00', to: '2026-05-09T00:00:00' })).toEqual(lines.slice(1, 3));

  const transactions = [byBank(bank, 7000, { reference: lines[3].reference })];
  const { id } = await owner.post('receipt/save', { dateTime: today, invoice: sale, transactions });
  await connect();
  // Connecting again and recording the receipt add no line at the bank: there are still five, and
  // the balance is as before.
  const after = await statement();
  expect([after.length, after[3].exactMatch.item.id, await bankBalance()]).toEqual([5, id, 49_886_940]);

  // It is the same money, also when it was recorded for a day weeks away.
  const recordFor = async (dateTime: string) =>
    owner.post('receipt/save', { ...(await owner.get(`receipt/get/${id}`)), dateTime });
  // A month after the line's own day. The bank's reference still finds the receipt.
  await recordFor('2026-07-10T00:00:00');
  expect((await statement())[3].exactMatch.item.id).toBe(id);
  await recordFor(today);

  const limited = server.member(Permission.Banking_Statement, Permission.Receipt_Contact_Limit);
  // This member may not see the receipt, but has to learn that the line is settled. The comparison
  // is exact, so neither an id nor anything else of the receipt may be told.
  expect((await statement({}, limited))[3].exactMatch).toEqual({ type: 'Closed' });
  // Recorded for the day before and without the bank's reference, it may still be this money.
  const kept = await owner.get(`receipt/get/${id}`);
  const vague = {
    ...kept,
    dateTime: '2026-06-09T00:00:00',
    transactions: [{ ...kept.transactions[0], reference: '' }],
  };
  const { stateMark } = await owner.post('receipt/save', vague);
  // `from` leaves out the lines of the days before, which makes the 7000 the first one. Without
  // the reference it is a guess, so it moves from the match to the suggestions, still closed to
  // this member.
  expect((await statement({ from: today }, limited))[0]).toMatchObject({
    exactMatch: null,
    suggestions: [{ type: 'Closed' }],
  });
  // `kept` was read before the last save, so its own mark is out of date and the one from that
  // save takes its place.
  await owner.post('receipt/save', { ...kept, stateMark });

  await owner.post('shareHolder/save', [{ contact: customer, sharePercent: 100 }]);
  const year = await owner.post('closeFinancialYear/close', closingBody({ createContactBalanceDocument: false }));
  // Seen from the new year, the receipt lies in the book of the former one. It is found there, and
  // `yearKey` tells where to open it.
  expect((await statement({}, owner.inYear(year.key)))[3].exactMatch).toMatchObject({
    item: { id },
    yearKey: `${owner.business}y1`,
  });
});

it('finds a record for each of equal lines, also in one payment or with one reference on two days', async () => {
  // The day goes into the date as it stands, so it needs two digits. The total is the sum of the
  // transactions, so that both sides of the payment agree.
  const pay = (day: number, ...transactions: { amount: number }[]) => {
    const total = transactions.reduce((sum, { amount }) => sum + amount, 0);
    const dateTime = `2026-05-${day}T00:00:00`;
    return owner.post('payment/save', { ...receiptBody('payment', traders.vendor, total, transactions), dateTime });
  };
  const wage = byBank(bank, 40, { reference: 'Wage' });
  const [both, first, second] = [
    await pay(10, byBank(bank, 30), byBank(bank, 30)),
    await pay(12, wage),
    await pay(13, wage),
  ];
  await connect();
  // Skips the 50 million at the start. The first payment has two transactions of 30 and so answers
  // for two lines; the two wages share a reference, and each goes to the payment of its own day.
  const matched = (await statement()).slice(1, 5).map(({ exactMatch }: any) => exactMatch?.item.id);
  expect(matched).toEqual([both, both, first, second].map(({ id }) => id));
});

describe('with a connection', () => {
  beforeEach(connect);

  it.each(['transfer', 'paya', 'satna'])('%s sends money once, and books it when asked to', async (kind) => {
    const before = await bankBalance();
    const bill = await trade('bill', traders.vendor, 1500);
    // Three orders of 1000 each: one that isn't booked, one to the other own account, and one that
    // pays a part of a vendor's bill.
    const plain = await call(kind, order());
    const toOther = { dstBankId: other.id, accountNumber: '4411', iban: ibanOf('012', '4411') };
    const moved = await call(kind, order({ ...toOther, saveDoc: true }));
    const paid = await call(kind, order({ saveDoc: true, dstContactId: traders.vendor.id, invoiceId: bill.id }));

    expect(await bankBalance()).toBe(before - 3000);
    // The first order is at the bank only, so its line bears the reference but has no match. The
    // others are matched at once with what was booked for them.
    expect((await statement()).slice(-3)).toMatchObject([
      { reference: plain.data.id, exactMatch: null },
      { exactMatch: { type: 'Transfer', item: { id: moved.data.id } } },
      { exactMatch: { type: 'Receipt', item: { id: paid.data.id } } },
    ]);
    expect([moved.data.type, paid.data.type]).toEqual(['transfer', 'receipt']);
    expect((await owner.get(`bank/get/${other.id}`)).balance).toBe(1000);
    // 1500 less the 1000 that were sent.
    expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(500);
  });

  it('sends no money for who has only found the screen open', async () => {
    const before = await bankBalance();
    const bill = (await call('billInquiry', { type: 'gas', param1: '12345678', param2: '' })).data;
    const payment = { ...bill, type: 'gas', accountId: 0, note: '', projectId: 0 };
    // Sixteen minutes end the time in which money may be sent after signing in, but not the
    // connection, which lasts an hour. So the balance can still be asked for at the end.
    vi.advanceTimersByTime(16 * 60_000);
    for (const [name, body] of [
      ['transfer', order()],
      ['paya', order()],
      ['satna', order()],
      ['billPay', payment],
    ] as const)
      expect(await refusal(owner, `faraboom/${name}`, { bankCode: bank.code, ...body })).toBe('400 Sign-In-Again');
    expect(await bankBalance()).toBe(before);
  });

  it('tells no order as done that was changed after it was sent', async () => {
    const before = await bankBalance();
    // The mark stands for one order. The same order under it gets the first answer again and moves
    // no more money, while another amount under it is refused.
    const request = { ...order(), bankCode: bank.code, requestMark: 'one order' };
    const sent = await call('transfer', request);
    expect(await call('transfer', request)).toEqual(sent);
    const changed = { ...request, amount: 2000 };
    expect(await refusal(owner, 'faraboom/transfer', changed)).toBe('400 Sent-Already-With-Other-Content');
    expect(await bankBalance()).toBe(before - 1000);
    // Whose answer was lost may put the amount right in a new form.
    const anew = 'faraboom/transfer?asksFirst=true&lostMarks=one%20order';
    // The new form has a mark of its own and names the one whose answer was lost. The server then
    // asks before it sends, as the first order may have gone through.
    expect(await refusal(owner, anew, { ...changed, requestMark: 'another' })).toMatch(
      /^400 Asks-First-.*answer was lost/,
    );
  });

  it('pays an invoice in tomans with ten times the rials', async () => {
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'IRT' });
    const { vendor } = traders;
    // A toman is ten rials, so 25 tomans are settled by an order of 250.
    const bill = await trade('bill', vendor, 25, { currency: 'IRT' });
    await call('paya', order({ saveDoc: true, dstContactId: vendor.id, invoiceId: bill.id, amount: 250 }));
    expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(0);
    // Nobody shall take one of the two payments for a copy of the other.
    const [sent, settling] = (await owner.post('payment/list', {})).data.slice(-2);
    // Paying in rials for a bill in tomans books two payments: the money that was sent, and the
    // settling of the bill out of it. The text of the second names both numbers.
    expect(settling.description).toBe(`Invoice ${bill.number} settled out of payment ${sent.number}`);
    expect((await owner.get(`contact/get/${vendor.id}`)).balance).toBe(0);
    expect((await owner.get(`bank/get/${bank.id}`)).balance).toBe(50e6 - 250);
    // Where the money has come back, the invoice is owed again.
    await owner.post('payment/delete', [sent.id]);
    expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(25);
    expect((await owner.get(`contact/get/${vendor.id}`)).balance).toBe(-250);

    // 24.5 tomans were rounded up, and a note doesn't take them back.
    await call('paya', order({ saveDoc: true, dstContactId: vendor.id, invoiceId: bill.id, amount: 245 }));
    const [{ id: odd }] = (await owner.post('payment/list', {})).data.slice(-2);
    // Saving the payment with another description must not work out the settled amount anew, or
    // the rounded half toman would be owed again.
    await owner.post('payment/save', { ...(await owner.get(`payment/get/${odd}`)), description: 'By phone' });
    expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(0);
    await owner.post('payment/delete', [odd]);

    // Where less was sent than the books say, or somebody else got a part of it, the bill is owed by the difference.
    const split = (line: object) => [
      { ...line, amount: 30 },
      { ...line, amount: 220, contact: traders.customer },
    ];
    // In both cases the vendor is left with 30 rials, which are 3 tomans, so 22 of the 25 are
    // owed. First less money was sent; then the full 250 went out, but 220 of them to the
    // customer.
    for (const [amount, share] of [
      [30, (line: object) => [{ ...line, amount: 30 }]],
      [250, split],
    ] as const) {
      await call('paya', order({ saveDoc: true, dstContactId: vendor.id, invoiceId: bill.id, amount: 250 }));
      const [{ id }] = (await owner.post('payment/list', {})).data.slice(-2);
      // The mark is kept out of `head`, because the same head is posted several times and a mark
      // read before the first save would be outdated by the second.
      const { items, transactions, stateMark, ...head } = await owner.get(`payment/get/${id}`);
      const correct = (lines: object[], sum: number) =>
        owner.post('payment/save', { ...head, items: lines, transactions: [{ ...transactions[0], amount: sum }] });
      // Too much by mistake, and set back: the bill stays paid.
      await correct([{ ...items[0], amount: 2500 }], 2500);
      await correct(items, 250);
      expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(0);
      await correct(share(items[0]), amount);
      expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(22);
      await correct(items, 250);
      expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(0);
      // The amount stays, but the whole of it now belongs to somebody else, so nothing of the bill
      // is settled.
      await correct([{ ...items[0], contact: traders.customer }], 250);
      expect((await owner.get(`bill/get/${bill.id}`)).remaining).toBe(25);
      await owner.post('payment/delete', [id]);
      // Back to where the round began, with the vendor owed 250 rials, so the second case starts
      // from the same books.
      expect((await owner.get(`contact/get/${vendor.id}`)).balance).toBe(-250);
    }

    // Both can be ticked and deleted at once.
    const other = await trade('bill', vendor, 25, { currency: 'IRT' });
    await call('paya', order({ saveDoc: true, dstContactId: vendor.id, invoiceId: other.id, amount: 250 }));
    // The payment that was sent and the one that settles the bill. Deleting the first would undo
    // the second as well, so having both in one request must neither fail nor count twice. Here
    // `other` is the bill, not the second bank account.
    const both = (await owner.post('payment/list', {})).data.slice(-2).map((row: { id: number }) => row.id);
    await owner.post('payment/delete', both);
    expect((await owner.get(`bill/get/${other.id}`)).remaining).toBe(25);
  });

  it('sends nothing when an order or its booking is refused', async () => {
    const before = await bankBalance();
    const bill = await trade('bill', traders.vendor, 1500);
    const toCustomer = { saveDoc: true, dstContactId: traders.customer.id };
    updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
    const dollars = await owner.post('bank/save', { name: 'Saman', currency: 'USD' });
    const elsewhere = await owner.post('bank/save', { name: 'Saman', currency: 'IRR', accountNumber: '4412' });
    // Each case changes one thing about an order that is otherwise fine. Changing the last digit
    // of the IBAN breaks its check digits; 04410 is the sending account itself in spite of the
    // zero; the account at Saman has the right number but is at another bank; and the last amount
    // is one rial more than there is.
    const cases: [string, object, RegExp][] = [
      ['paya', { saveDoc: true, dstBankId: dollars.id }, /only go to a rial account/],
      ['paya', { dstBankId: other.id }, /not that of the selected account/],
      ['transfer', { dstBankId: elsewhere.id, accountNumber: '4412' }, /not that of the selected account/],
      ['paya', { iban: '' }, /IBAN is required/],
      ['satna', { iban: iban.replace(/7$/, '8') }, /IBAN is not valid/],
      ['transfer', { accountNumber: '04410' }, /that it comes from/],
      ['transfer', { amount: 0 }, /Amount is not valid/],
      ['transfer', { amount: before + 1 }, /not enough money/],
      ['transfer', { saveDoc: true }, /select a contact/],
      ['paya', { ...toCustomer, invoiceId: bill.id }, /another contact/],
    ];
    for (const [kind, more, text] of cases) expect((await call(kind, order(more))).errorMessage).toMatch(text);
    const body = order({ ...toCustomer, bankCode: bank.code });
    // This fails in the booking, not at the bank, so it comes with a status of its own. The money
    // must not have left by then.
    expect(await refusal(owner, 'faraboom/paya', { ...body, projectId: 999_999 })).toBe('400 Project-Not-Found');
    // An order that is to be booked needs the right to send and the right to save payments. Either
    // of them alone is refused.
    expect(await refusal(server.member(Permission.Banking_Paya), 'faraboom/paya', body)).toMatch(/^401/);
    expect(await refusal(server.member(Permission.Payment_Save), 'faraboom/paya', body)).toMatch(/^401/);
    expect(await bankBalance()).toBe(before);
  });

  // An expense account without a `detailType`, since paying a bill names the account by its id and
  // nothing to go with it.
  const expenseAccount = async () =>
    (await owner.get('account/list')).findLast(
      (one: any) => one.mainAccountType === MainAccountType.Expenses && !one.detailType && one.entryType,
    );

  it('pays a bill of each type once, at the amount of its ids, and remembers it', async () => {
    const account = await expenseAccount();
    // Types that aren't listed here are asked for with 12345678.
    const numbers: Record<string, string> = { phone: '02188776655', mobile: '09121234567', tavanir: '7654321' };
    for (const type of billTypes) {
      const asked = { type, param1: numbers[type] ?? '12345678', param2: '' };
      const { amount, billId, payId } = (await call('billInquiry', asked)).data;
      const payment = { type, billId, payId, accountId: account.id, note: '', projectId: 0 };
      // Nothing is remembered for a type before its first payment. Afterwards the account that was
      // chosen then is offered.
      expect(await call('getBillAccount', { type })).toBeNull();
      // The order carries no amount, only the two ids. So a changed payId has to be refused and
      // can't pass for another sum.
      expect((await call('billPay', { ...payment, payId: `9${payId}` })).errorMessage).toMatch(/not valid/);

      const { document } = await owner.get(`payment/get/${(await call('billPay', payment)).data.id}`);
      expect(booked(server, document).at(-1)).toBe(`Bank ${-amount}`);
      // Zeros in front don't make it another bill.
      expect((await call('billPay', { ...payment, payId: `00${payId}` })).errorMessage).toMatch(/already been paid/);
      expect((await call('billInquiry', asked)).data.amount).toBe(0);
      expect((await call('getBillAccount', { type })).id).toBe(account.id);
    }

    const entry = { type: 'gas', param1: '12345678', param2: '' };
    await call('editBillHistory', { ...entry, title: 'Shop' });
    await call('deleteBillHistory', { ...entry, type: 'abfa' });
    // With the space taken out this is the number already in the history, so there is no second
    // entry and the title stays.
    await call('billInquiry', { ...entry, param1: '1234 5678' });
    expect(await call('getBillHistory', entry)).toEqual([{ title: 'Shop', param1: '12345678', param2: '' }]);
    expect(await call('getBillHistory', { type: 'abfa' })).toEqual([]);
  });

  it('books a bill only for who may record expenses, and else sends nothing', async () => {
    const { billId, payId } = (await call('billInquiry', { type: 'gas', param1: '12345678', param2: '' })).data;
    const { id: accountId } = await expenseAccount();
    const payment = { bankCode: bank.code, type: '', billId, payId, accountId, note: '', projectId: 0 };
    const before = await bankBalance();
    const { Banking_Bill_Pay, Payment_Save, Payment_Contact, Payment_Expense } = Permission;
    const clerk = server.member(Banking_Bill_Pay, Payment_Save, Payment_Contact);
    // This clerk may save payments to contacts but not expenses. The refusal has to come before
    // the bank is asked, as the balance shows.
    expect(await refusal(clerk, 'faraboom/billPay', payment)).toBe('401 Object-Access-Denied');
    expect(await bankBalance()).toBe(before);
    const spender = server.member(Banking_Bill_Pay, Payment_Save, Payment_Expense);
    expect(await spender.post('faraboom/billPay', payment)).toMatchObject({ success: true });
  });

  it('finds the IBANs of accounts and cards', async () => {
    // The dash is dropped, and 012 is the code of the connected account's own bank.
    expect((await call('depositToIBan', { depositNumber: '12-345' })).data).toBe(ibanOf('012', '12345'));
    const card = { cardNumber: '6037-9911-1111-1112', nationalCode: '0499370899' };
    // The first six digits of the card tell the bank, and the nine after them, without the last
    // digit, are the account number here.
    expect((await call('cardToIBan', card)).data.iban).toBe(ibanOf('017', '111111111'));
    // Only the last digit differs, which is enough for the national code to be turned down.
    expect((await call('cardToIBan', { ...card, nationalCode: '0499370898' })).success).toBe(false);
  });
});
