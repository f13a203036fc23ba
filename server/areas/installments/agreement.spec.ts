/*
 * Runs instalment agreements through the calls of a test server and checks the sums they work out,
 * the entries they book, the money they still ask for and the calls they refuse. In most cases
 * body() describes a draft, running() saves and begins it, payment() shapes what marks an
 * instalment or takes it back, and get() and bookedFor() read the outcome. One server and one cast
 * serve the whole run, so entries on Ali's account pile up from test to test; where a contact's
 * balance is compared, the test makes a contact of its own. The tests that add up go through
 * addUp(), which compares account, cheques and agreement after each step. The last test closes the
 * year and so has to stay last.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import {
  AccessLimitationType,
  AccountType,
  CheckStatus,
  DocumentType,
  InstallmentAgreementStatus,
  InstallmentPaymentMethod,
  InstallmentStatus,
  ReceiptTransactionType,
} from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { toWireDate } from '../../../common/wire-date';
import { accountOf } from '../../kinds/account';
import { documentsOf } from '../../ledger/posting';
import { printedFields } from '../../print/designed/testing';
import { exported, printed } from '../../print/testing';
import { type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { addTreasury, booked, byBank, byCheck, day, receiptBody, refusal } from '../treasury/testing';
import { closingBody } from '../year-end/testing';

const { Draft, InProgress, Canceled, Settled } = InstallmentAgreementStatus;
/**
 * Lies between the first due date of body(), 1 June, and the second, 1 July. It serves as a pay
 * day other than `day`, and as a date for an agreement that would put it after its first
 * instalment.
 */
const later = '2026-06-20T00:00:00';
let server: TestServer;
let cast: Awaited<ReturnType<typeof addTreasury>> & Awaited<ReturnType<typeof addTraders>>;
// Runs once, before the first test. The two helpers are awaited one after the other inside the
// literal, and where both return the same key, the one of addTraders wins, since it is spread
// last.
beforeAll(async () => {
  server = await testServer();
  cast = { ...(await addTreasury(server)), ...(await addTraders(server.owner)) };
});
afterAll(() => server.close());

/**
 * Only id and items have a type of their own. Any other field is `any`, so a misspelt name
 * compiles and reads as undefined; an expectation on such a field has to name a value to be worth
 * something.
 */
type Stored = { id: number; items: any[] } & Record<string, any>;
const post = (call: string, body: unknown) => server.owner.post(`installment/${call}`, body);
/**
 * Gives the answer as text that begins with the status, such as '400 Agreement-Has-Payments'. A
 * call that goes through gives text beginning with 200 instead of throwing, so a test that expects
 * a refusal has to compare the text and not merely wait for the call.
 */
const refused = (call: string, body: unknown, client = server.owner) => refusal(client, `installment/${call}`, body);
const get = ({ id }: { id: number }): Promise<Stored> => server.owner.get(`installment/get/${id}`);
/**
 * Gives one list per document of the agreement, each line as account and amount, with debits
 * positive and credits negative. The tests rely on the order: place 0 is what was booked when the
 * agreement began, place 1 what its end has booked. Without an end, place 1 is undefined.
 */
const bookedFor = ({ id }: Stored) => documentsOf(server.db, id).map((one) => booked(server, { id: one }));
/**
 * The invoice has one line, the service once at this price, so its amount equals the price and the
 * sums below can be worked out by heart. What is in `more` goes to the invoice itself, such as a
 * project.
 */
const sell = (contact: { id: number }, price: number, client = server.owner, more = {}) =>
  client.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(cast.service, 1, price)], more));

/** 3000 at a flat 10 % a month: three times 1300, of which 300 are interest. */
const body = (more = {}) => ({
  id: 0,
  date: day,
  contact: cast.ali,
  loan: 3000,
  formula: 2,
  annualInterestRate: 120,
  installmentCount: 3,
  items: ['06', '07', '08'].map((month) => ({ date: `2026-${month}-01T00:00:00`, checkNumber: month })),
  ...more,
});
/**
 * Three steps, in this order: save the draft, begin it, read it again. The answer of save still
 * describes a draft, so it is not what is returned. Later calls take the instalment ids from the
 * row that comes back.
 */
async function running(more = {}): Promise<Stored> {
  const row = await post('save', body(more));
  await post('setInProgress', row);
  return get(row);
}
/**
 * Counts instalments from 1, as they are numbered for people, while items counts from 0. The row
 * must have been stored, as the id comes from it. With receiptId 0 the instalment is marked
 * without a receipt; with paid false the same shape takes a payment back.
 */
const payment = ({ id, items }: Stored, number: number, paid = true, receiptId = 0) => ({
  agreementId: id,
  installmentId: items[number - 1].id,
  receiptId,
  paid,
  payDate: day,
});
const addBank = (name: string) => server.owner.post('bank/save', { name, currency: 'IRR' });
/**
 * This receipt names no instalment: its money goes to the contact's account and pays an instalment
 * by name only after changeInstallmentStatus ties the two together. The default of 1300 is exactly
 * one instalment of body().
 */
const receive = (contact: { id: number } = cast.ali, amount = 1300) =>
  server.owner.post('receipt/save', receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)]));

it('works out the sums itself, and books and covers only while it is in progress', async () => {
  const invoices = [await sell(cast.ali, 2500), await sell(cast.ali, 1000)];
  await server.owner.post('receipt/save', {
    dateTime: day,
    invoice: invoices[0],
    transactions: [byBank(cast.bank, 500)],
  });
  // The contact, status, paidCount and interest sent here contradict the invoices and the terms on
  // purpose. The stored row must show Ali, whose invoices they are, a draft, nothing paid and
  // interest worked out anew.
  const row = await post('save', body({ invoices, contact: cast.sara, status: Settled, paidCount: 3, interest: 1 }));
  // The invoices come to 2500 + 1000 = 3500, and 500 of the first were paid before, which leaves
  // the loan of 3000. Three months at 10 % of 3000 give 900 of interest, so 3900 are to be paid in
  // all.
  const sums = { invoiceAmount: 3500, prepayment: 500, interest: 900, totalAmount: 3900, paidCount: 0 };
  expect(row).toMatchObject({ ...sums, status: Draft, contact: { id: cast.ali.id } });
  expect(row['invoices']).toEqual(invoices.map(({ id, year }) => expect.objectContaining({ id, year })));
  const remaining = async () => (await server.owner.get(`sales/get/${invoices[0].id}`)).remaining;
  // A draft books nothing and covers nothing: of the first invoice 2500 - 500 = 2000 are still
  // open. It does hold on to its invoices, though, which is why the next call may not delete one
  // of them.
  expect([bookedFor(row), await remaining()]).toEqual([[], 2000]);
  expect(await refusal(server.owner, 'sales/delete', [invoices[1].id])).toBe('400 Invoice-In-Installment-Agreement');

  await post('setInProgress', row);
  // Once it runs, the agreement asks for the money in place of the invoice, whose open amount
  // falls from 2000 to 0. Only the interest is booked, since the price of the goods is on the
  // account through the invoices already.
  expect([bookedFor(row), await remaining()]).toEqual([[['AccountsReceivable 900', 'InstallmentRevenue -900']], 0]);
  expect(await refused('save', body({ invoices }))).toMatch(/is in another agreement/);
  await post('setDraft', row);
  expect([bookedFor(row), await remaining()]).toEqual([[], 2000]);

  // One more rial on the invoice is enough to make the draft outdated: its prepayment was worked
  // out as 500, and 501 have come by now. Beginning it unchanged would ask for that rial twice.
  await server.owner.post('receipt/save', {
    dateTime: day,
    invoice: invoices[0],
    transactions: [byBank(cast.bank, 1)],
  });
  expect(await refused('setInProgress', row)).toBe('400 Agreement-Invoices-Have-Changed');
  await post('delete', [row.id]);
  expect(await refusal(server.owner, `installment/get/${row.id}`, undefined, 'GET')).toBe('404 Agreement-Not-Found');
});

it('begins no agreement, and moves none, after the end of the open year', async () => {
  // The first day after the open year. A draft may bear this date, as the next line shows; it is
  // beginning it that is refused, and likewise giving the date to an agreement that runs already.
  const date = '2027-03-21T00:00:00';
  const draft = await post('save', body({ date }));
  const begun = await running();
  for (const answer of [await refused('setInProgress', draft), await refused('save', { ...begun, date })])
    expect(answer).toBe('400 Agreement-Begins-After-Year');
  await post('delete', [draft.id, begun.id]);
});

it('waives interest on the account to which it was moved', async () => {
  const row = await running();
  // Moves the 900 of interest from one revenue account to another, in the agreement's own document
  // alone. The waiver must then be taken from OtherRevenue; taken from InstallmentRevenue, it
  // would leave that account at 900 in debit and the other one with revenue that was given up.
  await server.owner.post('document/changeTransactionsAccount', {
    srcAccountId: accountOf(server.db, AccountType.InstallmentRevenue),
    srcSubAccountId: 0,
    dstAccountId: accountOf(server.db, AccountType.OtherRevenue),
    dstSubAccountId: 0,
    documentNumbers: [(await server.owner.get(`document/get/${documentsOf(server.db, row.id)[0]}`)).number],
    documentReferences: [],
  });
  await post('cancel', { agreementId: row.id, date: day });
  expect(bookedFor(row)).toEqual([
    ['AccountsReceivable 900', 'OtherRevenue -900'],
    ['OtherRevenue 900', 'AccountsReceivable -900'],
  ]);
});

it('refuses what is no agreement', async () => {
  const mixed = [await sell(cast.ali, 2000), await sell(cast.sara, 1000)];
  // Each case changes one thing in a body that would otherwise be accepted, so the text of the
  // refusal can be put down to that change. The count of 4 fails because three items are sent with
  // it, and the empty items because they have no date.
  for (const [more, text] of [
    [{ invoices: mixed }, /belongs to another contact/],
    [{ contact: null }, /Contact/],
    [{ loan: 0 }, /Loan amount/],
    [{ installmentCount: 4 }, /Invalid-Data/],
    [{ items: [{}, {}, {}] }, /Due date/],
  ] as const) {
    expect(await refused('save', body(more))).toMatch(text);
  }
});

it('keeps the terms and the paid instalments of a running agreement', async () => {
  const row = await running();
  await post('changeInstallmentStatus', payment(row, 1));
  // Changes date, amount and note in all three instalments, the paid one among them. Sent as a
  // whole this is refused for the sake of the first; with the first left alone, the new dates and
  // notes of the others are taken.
  const items = row.items.map((item) => ({
    ...item,
    date: '2026-12-01T00:00:00',
    amount: 1,
    paid: false,
    note: 'new',
  }));
  const [paid] = row.items;
  // What was typed while it was a draft, or the instalment unpaid, is not thrown away in silence.
  for (const more of [{ loan: 9 }, { contact: cast.sara }, { items }]) {
    expect(await refused('save', { ...row, ...more })).toBe('400 Agreement-State-Has-Changed');
  }
  // The first instalment was paid on `day`, and an agreement can't begin on a day after a payment
  // it has received.
  expect(await refused('save', { ...row, date: later })).toBe('400 Agreement-Paid-Before-Its-Day');
  // `paid` was read before the instalment was marked and still says unpaid, yet the stored one
  // stays paid: saving the terms neither sets nor clears that. The amount of 1 sent for the other
  // two is passed over as well, and they keep their 1300.
  const saved = await post('save', { ...row, items: [paid, ...items.slice(1)], guarantors: 'Reza' });
  expect(saved).toMatchObject({ loan: 3000, guarantors: 'Reza', paidCount: 1 });
  expect(saved.items).toMatchObject([
    { id: row.items[0].id, date: row.items[0].date, paid: true, note: '' },
    ...Array(2).fill({ date: '2026-12-01T00:00:00', amount: 1300, note: 'new' }),
  ]);
  // Of 2 rials in three instalments, the second one is 0.
  const tiny = await running({ loan: 2, annualInterestRate: 0 });
  // The mark leaves the paid sum at 0, and the agreement still counts as one with payments. A rule
  // that looked at the sum instead of the marked instalments would let this one go back to a draft
  // or be deleted.
  await post('changeInstallmentStatus', payment(tiny, 2));
  for (const { id } of [row, tiny]) {
    expect(await refused('setDraft', { id })).toBe('400 Agreement-Has-Payments');
    expect(await refused('delete', [id])).toBe('400 Agreement-Has-Payments');
  }
});

it('asks before an agreement is dated after its first instalment', async () => {
  const early = body({ date: '2026-06-02T00:00:00' });
  const question = expect.stringMatching(/^400 Asks-First-.* before the agreement’s date/);
  expect(await refused('save?asksFirst=true', early)).toEqual(question);
  const row = await post('save', early);
  // Nothing is asked here though the date is still a day after the first instalment: that date was
  // stored before, and only a note is new. The question comes back in the next call, where the
  // date itself moves.
  await post('save?asksFirst=true', { ...row, note: 'Agreed by phone' });
  expect(await refused('save?asksFirst=true', { ...row, date: later, stateMark: undefined })).toEqual(question);
});

it('is settled by its last payment, and runs again when a receipt goes', async () => {
  const row = await post('save', body());
  const [first, second] = [await receive(), await receive()];
  // The row is still a draft, as nothing has begun it. Its first payment does so, and the status
  // read next is InProgress.
  await post('changeInstallmentStatus', payment(row, 1, true, first.id));
  expect(await get(row)).toMatchObject({ status: InProgress, paidAmount: 1300, remainingCount: 2 });
  // Two receipts that can't pay the second instalment: the first has paid another one already, and
  // the other is from Sara while the agreement is Ali's.
  for (const unfit of [first, await receive(cast.sara)]) {
    expect(await refused('changeInstallmentStatus', payment(row, 2, true, unfit.id))).toMatch(/Does-Not-Fit/);
  }
  for (const payDate of ['1921-03-21T00:00:00', '2100-03-21T00:00:00']) {
    const typo = { ...payment(row, 3), payDate };
    expect(await refused('changeInstallmentStatus', typo)).toBe('400 Installment-Received-On-Other-Day');
  }
  await post('changeInstallmentStatus', { ...payment(row, 3), payDate: later });
  await post('changeInstallmentStatus', payment(row, 2, true, second.id));
  // The third instalment was paid on the later day, and the second one completes the agreement
  // after that with a payment of `day`. The day of settlement is thus the latest pay day and not
  // that of the last call.
  expect(await get(row)).toMatchObject({ status: Settled, settledDate: later });

  // No receipt is named, so taking the payment back deletes the receipt that made it, as the 404
  // shows. Deleting the second receipt directly has the same effect from the other side: its
  // instalment opens, and only the third, marked without a receipt, stays paid.
  await post('changeInstallmentStatus', payment(row, 1, false));
  expect(await refusal(server.owner, `receipt/get/${first.id}`, undefined, 'GET')).toMatch(/^404/);
  await server.owner.post('receipt/delete', [second.id]);
  expect(await get(row)).toMatchObject({ status: InProgress, settledDate: null, paidCount: 1 });
});

it('takes an instalment as paid once its receipts reach its amount together', async () => {
  const row = await running();
  // Reads, in this order, whether the first instalment is paid, what has come for it, what has
  // come for the agreement and what it still asks for. The last two add up to 3900 throughout this
  // test.
  const state = async () => {
    const { items, paidAmount, remainingAmount } = await get(row);
    return [items[0].paid, items[0].received, paidAmount, remainingAmount];
  };
  const [first, second] = [await receive(cast.ali, 300), await receive(cast.ali, 1000)];
  await post('changeInstallmentStatus', payment(row, 1, true, first.id));
  expect(await state()).toEqual([false, 300, 300, 3600]);
  await post('changeInstallmentStatus', payment(row, 1, true, second.id));
  expect(await state()).toEqual([true, 1300, 1300, 2600]);
  const [{ receipts }] = (await get(row)).items;
  expect(receipts).toEqual([first, second].map(({ id, number }) => ({ id, number, year: 1 })));
  // With the id of the first receipt this is a correction and no new receipt: 300 become 200.
  // Together with the 1000 of the second that is 1200, so the instalment opens again and the
  // agreement asks for 3900 - 1200 = 2700.
  const lowered = { ...receiptBody('receipt', cast.ali, 200, [byBank(cast.bank, 200)]), id: first.id };
  await server.owner.post('receipt/save', lowered);
  expect(await state()).toEqual([false, 1200, 1200, 2700]);
  await server.owner.post('receipt/delete', [second.id]);
  expect(await state()).toEqual([false, 200, 200, 3700]);

  // Taking back a receipt takes no other, however often the call comes.
  const third = await receive(cast.ali, 1100);
  await post('changeInstallmentStatus', payment(row, 1, true, third.id));
  const back = payment(row, 1, false, third.id);
  await post('changeInstallmentStatus', back);
  // The third receipt is gone after the first call. A repeated call must not fall back on the 200
  // that are left from another receipt, whether it names the old id or none at all.
  for (const again of [back, payment(row, 1, false)]) {
    expect(await refused('changeInstallmentStatus', again)).toBe('400 Agreement-State-Has-Changed');
  }
  expect(await state()).toEqual([false, 200, 200, 3700]);

  // A mark stands for the rest alone.
  await post('changeInstallmentStatus', payment(row, 1));
  // With 200 there from the first receipt, the mark stood for 1100. Those 200 now go and the mark
  // does not grow to fill the gap: 1100 have come, the instalment is open, and 3900 - 1100 = 2800
  // are asked for.
  await server.owner.post('receipt/delete', [first.id]);
  expect(await state()).toEqual([false, 1100, 1100, 2800]);
});

it('pays an instalment in one step with its receipt, and refuses a second payer before anything is booked', async () => {
  const row = await running();
  // The receipt names the instalment itself, so one call both books the money and pays. The kind
  // is open so that the same body can be sent as a payment to the contact, which must not pay an
  // instalment.
  const pay = (number: number, contact = cast.ali, kind: 'receipt' | 'payment' = 'receipt') => {
    const installment = { id: row.items[number - 1].id };
    const sent = receiptBody(kind, contact, 1300, [byBank(cast.bank, 1300)], { installment });
    return refusal(server.owner, `${kind}/save`, sent);
  };
  const count = () => server.db.get('SELECT count(*) AS receipts FROM receipt');
  expect(await pay(1)).toMatch(/^200/);
  // Counted after the first payment has gone through. The three refusals that follow must leave
  // the number as it is; a check that came after the booking would leave a receipt behind.
  const before = count();
  expect((await get(row)).items[0]).toMatchObject({ paid: true, received: 1300 });
  expect(await pay(1)).toBe('400 Installment-Is-Paid');
  expect(await pay(2, cast.sara)).toBe('400 Receipt-Does-Not-Fit-Installment');
  expect(await pay(2, cast.ali, 'payment')).toBe('400 Receipt-Does-Not-Fit-Installment');
  expect(count()).toEqual(before);
});

it('holds the agreement and its invoices together once a part of an instalment has come', async () => {
  const invoice = await sell(cast.ali, 3000);
  const row = await running({ invoices: [invoice] });
  const receipt = await receive(cast.ali, 300);
  await post('changeInstallmentStatus', payment(row, 1, true, receipt.id));
  for (const [call, sent] of [
    ['setDraft', row],
    ['delete', [row.id]],
  ] as const) {
    expect(await refused(call, sent)).toBe('400 Agreement-Has-Payments');
  }
  const left = async () => [
    (await get(row)).remainingAmount,
    (await server.owner.get(`sales/get/${invoice.id}`)).remaining,
  ];
  await post('cancel', { agreementId: row.id, date: day });
  // Cancelled on `day`, before the first due date, it loses all 900 of interest: 3900 - 300 - 900
  // = 2700. The invoice stays at 0, since the 300 that have come tie it to the agreement, which
  // goes on asking for the rest.
  expect(await left()).toEqual([2700, 0]);
  await post('setInProgress', row);
  expect(await left()).toEqual([3600, 0]);
  await server.owner.post('receipt/delete', [receipt.id]);
  await post('cancel', { agreementId: row.id, date: day });
  // With the receipt gone nothing was ever paid through the agreement, so its end sets the invoice
  // free again: both show 3000, the price without interest.
  expect(await left()).toEqual([3000, 3000]);
});

it('asks before money goes that an invoice got before its agreement, for the agreement will not ask for it', async () => {
  const { owner } = server;
  const invoice = await sell(cast.ali, 4000);
  const sent = (amount: number) => ({ dateTime: day, invoice, transactions: [byBank(cast.bank, amount)] });
  const receipt = await owner.post('receipt/save', sent(1000));
  const row = await running({ invoices: [invoice] });
  const question = new RegExp(`^400 Asks-First-.*${row.number}`);
  const changed = (amount: number) => ({ ...sent(amount), id: receipt.id, asksFirst: true });
  expect(await refusal(owner, 'receipt/save', changed(900))).toMatch(question);
  await owner.post('receipt/save', { ...changed(900), asksFirst: false });
  // The agreement was made when 1000 had been paid, and it goes on asking for its 3000. With 900
  // left of that money, 4000 - 3000 - 900 = 100 are covered by neither and stand on the account,
  // beside the agreement.
  const sums = { paidAmount: 900, byInstallments: 3000, onAccount: 100, remaining: 0 };
  expect(await owner.get(`sales/get/${invoice.id}`)).toMatchObject(sums);
  // Money beyond what was known then is asked for no more.
  expect(await refusal(owner, 'receipt/save', changed(1500))).toMatch(/^200/);
  expect(await owner.get(`sales/get/${invoice.id}`)).toMatchObject({ paidAmount: 1500, byInstallments: 2500 });
  // Of the 1500 now paid on the invoice, 1000 were known when the agreement was made. The other
  // 500 are taken off what it asks for: 3900 - 500 = 3400.
  expect(await get(row)).toMatchObject({ returned: 500, remainingAmount: 3400 });
  expect(await refusal(owner, 'receipt/save', changed(1000))).toMatch(/^200/);
  expect(await get(row)).toMatchObject({ returned: 0, remainingAmount: 3900 });
  // By mistake, more came for the invoice itself: once that is gone, the agreement asks for it again.
  const mistaken = await owner.post('receipt/save', sent(200));
  expect((await get(row)).remainingAmount).toBe(3700);
  expect(await refusal(owner, 'receipt/delete?asksFirst=true', [mistaken.id])).toMatch(/^200/);
  expect((await get(row)).remainingAmount).toBe(3900);
  // The mistaken 200 could go without a question, since the agreement asks for them again by
  // itself. This receipt holds the 1000 that it was made without, so here the question has to
  // come.
  expect(await refusal(owner, 'receipt/delete?asksFirst=true', [receipt.id])).toMatch(question);
  await owner.post('receipt/delete', [receipt.id]);
});

it('opens an instalment again once the money for its invoice that has paid it goes', async () => {
  const { owner } = server;
  const invoice = await sell(cast.ali, 3000);
  const row = await running({ invoices: [invoice], annualInterestRate: 0 });
  const receive = (amount: number, id = 0) =>
    owner.post('receipt/save', { id, dateTime: day, invoice, transactions: [byBank(cast.bank, amount)] });
  const isPaid = async () => (await get(row)).items[0].paid;
  let receipt: Stored;
  // Two ways for the money to go: the receipt is lowered from 1000 to 100, or deleted. The 100 of
  // the first round are still there in the second, too little for an instalment of 1000, so the
  // second outcome rests on the new receipt alone.
  for (const take of [() => receive(100, receipt.id), () => owner.post('receipt/delete', [receipt.id])]) {
    receipt = await receive(1000);
    // No new money comes here. surplusOf, with the instalment's own id, has it paid from what came
    // for the invoice after the agreement began. At no interest an instalment is 3000 / 3 = 1000,
    // just what the receipt brings.
    await post('changeInstallmentStatus', { ...payment(row, 1), surplusOf: row.items[0].id });
    expect(await isPaid()).toBe(true);
    await take();
    expect(await isPaid()).toBe(false);
  }
});

it('asks for no goods that came back, before it or later, and names their returns', async () => {
  const { owner } = server;
  const contact = await addContact('Ramin');
  const [other, invoice] = [await sell(contact, 500), await sell(contact, 3500)];
  const invoices = [other, invoice];
  // The return names the larger invoice, of 3500. Whatever price it is given counts against that
  // invoice, while the one of 500 stays untouched.
  const takeBack = (price: number) => {
    const sent = invoiceBody(contact, [invoiceLine(cast.service, 1, price)], { returnOf: invoice.id });
    return owner.post('salesReturn/saveApproved', sent);
  };
  const draft = await post('save', body({ invoices, loan: 4000 }));
  const back = await takeBack(1000);
  expect(await refused('setInProgress', draft)).toBe('400 Agreement-Invoices-Have-Changed');
  // Goods for 1000 came back before the agreement was begun, so they count like money paid in
  // advance: 500 + 3500 - 1000 = 3000 are lent, with 900 of interest on top. `returned` stays at
  // 0, for it counts what comes back later.
  const sums = {
    loan: 3000,
    invoiceAmount: 4000,
    prepayment: 1000,
    remainingAmount: 3900,
    returned: 0,
    returns: [back.number],
  };
  // With the id of the draft this writes it anew instead of adding another, and body() brings the
  // loan down from 4000 to the 3000 that fit the invoices after the return.
  const row = await running({ id: draft.id, invoices });
  expect(row).toMatchObject(sums);
  const left = async ({ id }: Stored) => (await owner.get(`salesReturn/get/${id}`)).toPay;
  expect([await left(back), (await owner.get(`contact/get/${contact.id}`)).balance]).toEqual([0, 3900]);
  const late = await takeBack(500);
  expect([await left(back), await left(late)]).toEqual([0, 0]);
  // The later return of 500 lowers what is asked for to 3400 and is counted as returned. Both
  // returns are named, and neither leaves anything to be paid out, as the goods are set against
  // what the contact owes.
  expect(await get(row)).toMatchObject({ remainingAmount: 3400, returned: 500, returns: [back.number, late.number] });

  // What it doesn't ask for, the contact owes beside it once the goods are sold again; the later return bears 500 of that.
  const correct = async (price: number) => {
    const { stateMark: _, ...sent } = await owner.get(`salesReturn/get/${back.id}`);
    const items = [invoiceLine(cast.service, 1, price)];
    return refusal(owner, 'salesReturn/saveApproved', { ...sent, items, asksFirst: true });
  };
  const question = new RegExp(`^400 Asks-First-.*${row.number} does not ask for the price of these goods`);
  expect([await correct(500), await correct(400)]).toEqual([
    expect.stringMatching(/^200/),
    expect.stringMatching(question),
  ]);
  // The later return now bears the 500 by which the earlier one was lowered. Without it the
  // contact would owe that amount beside the agreement, so deleting it brings up the same
  // question.
  expect(await refusal(owner, 'salesReturn/delete?asksFirst=true', [late.id])).toMatch(question);
  await owner.post('salesReturn/delete', [late.id]);
});

it('asks for as much less as came back of its goods, whatever happens to it or to the return', async () => {
  const { owner } = server;
  const contact = await addContact('Shirin');
  const invoice = await sell(contact, 3000);
  const row = await running({ contact, invoices: [invoice] });
  let back: Stored;
  // Keeps the last return in `back`, so that a later step can correct or delete it. With id 0 it
  // makes a new return, with that id it changes the price of the old one.
  const takeBack = async (price: number, id = 0) => {
    const sent = invoiceBody(contact, [invoiceLine(cast.service, 1, price)], { returnOf: invoice.id });
    back = await owner.post('salesReturn/saveApproved', { ...sent, id });
  };
  const pay = (number: number, amount: number) => async () => {
    const installment = { id: row.items[number - 1].id };
    await owner.post(
      'receipt/save',
      receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)], { installment }),
    );
  };
  const end = { agreementId: row.id, date: '2026-07-01T00:00:00' };
  // From 3900, the end on 1 July waives the 300 due in August: 3600. Goods for 1000 leave 2600,
  // running again adds the 300, and a payment of 1300 leaves 1600. The second end takes off 300
  // once more, and the return raised to 1300 leaves 1000. Paying the second instalment from it
  // changes no sum, since the goods were counted before.
  await addUp(contact, row, [
    ['cancelled', () => post('cancel', end), [3600, 0, 3600]],
    ['a part came back', () => takeBack(1000), [2600, 0, 2600]],
    ['running again', () => post('setInProgress', row), [2900, 0, 2900]],
    ['the first paid', pay(1, 1300), [1600, 0, 1600]],
    ['cancelled again', () => post('cancel', end), [1300, 0, 1300]],
    ['the return corrected', () => takeBack(1300, back.id), [1000, 0, 1000]],
    [
      'the second paid by it',
      () => post('changeInstallmentStatus', { ...payment(row, 2), surplusOf: row.items[1].id }),
      [1000, 0, 1000],
    ],
  ]);
  expect((await get(row)).items.map(({ paid }) => paid)).toEqual([true, true, false]);
  await addUp(contact, row, [
    ['running again', () => post('setInProgress', row), [1300, 0, 1300]],
    ['the return deleted', () => owner.post('salesReturn/delete', [back.id]), [2600, 0, 2600]],
  ]);
  // The second instalment was paid by the returned goods alone. When the return is deleted it
  // opens again, while the first, which has a receipt, stays paid: 3900 - 1300 = 2600.
  expect((await get(row)).items.map(({ paid }) => paid)).toEqual([true, false, false]);
  // More than is left to be paid stands on the account, and only that is paid out.
  await addUp(contact, row, [['all came back', () => takeBack(3000), [-400, 0, 0]]]);
  // 2600 were open and goods for 3000 came back, so 400 are left over in the contact's favour. The
  // return pays out just these and not its whole price.
  expect((await owner.get(`salesReturn/get/${back!.id}`)).toPay).toBe(400);
});

it('takes off what returned goods bring what its end has left open on the account', async () => {
  const { owner } = server;
  // Sells two invoices of 1000 and 2000, has one instalment paid, ends the agreement and takes
  // back all goods. What comes out is the amount to be paid out for each return, in the order of
  // the invoices, and then the contact's balance, which is negative where we owe him.
  const after = async (end: object, received = 0) => {
    const contact = await addContact('Navid');
    const invoices = [await sell(contact, 1000), await sell(contact, 2000)];
    // No contact is given, so body() sends Ali, but the agreement goes to the contact of its
    // invoices. At no interest, each of its instalments is 1000.
    const row = await running({ invoices, annualInterestRate: 0 });
    const first = receiptBody('receipt', contact, 1000, [byBank(cast.bank, 1000)]);
    await owner.post('receipt/save', { ...first, installment: { id: row.items[0].id } });
    await post('amount' in end ? 'settle' : 'cancel', { agreementId: row.id, date: day, ...end });
    if (received) await receive(contact, received);
    const backs = [];
    for (const [place, price] of [1000, 2000].entries()) {
      const sent = invoiceBody(contact, [invoiceLine(cast.service, 1, price)], { returnOf: invoices[place].id });
      backs.push(await owner.post('salesReturn/saveApproved', sent));
    }
    const toPay = await Promise.all(backs.map(async ({ id }) => (await owner.get(`salesReturn/get/${id}`)).toPay));
    return [...toPay, (await owner.get(`contact/get/${contact.id}`)).balance];
  };
  // 3000 less the 1000 paid leave 2000 open. The first return of 1000 is used up by that, and so
  // is half of the second, of which 1000 are paid out. In the next case the extra 1500 change the
  // balance but not what the returns pay out.
  expect(await after({})).toEqual([0, 1000, -1000]);
  expect(await after({}, 1500)).toEqual([0, 1000, -2500]);
  expect(await after({ amount: 2000 })).toEqual([0, 1000, -1000]);
  // Settled for 100 more than the 2000 that were open, so the returns have that much more to make
  // up for: 3000 - 2100 = 900. In the last case the 1800 of the settlement have been paid in full,
  // nothing is open, and both returns are paid out whole.
  expect(await after({ amount: 2100 })).toEqual([0, 900, -900]);
  expect(await after({ amount: 1800 }, 1800)).toEqual([1000, 2000, -3000]);
});

it('counts an invoice as paid once the amount has come for which its agreement was settled', async () => {
  const contact = await addContact('Roya');
  const invoice = await sell(contact, 3000);
  const row = await running({ contact, invoices: [invoice] });
  const awaited = async ({ id } = invoice) => (await server.owner.get(`sales/get/${id}`)).awaitsInstallments;
  const { key } = await post('getPublicUrl', { agreementId: row.id });
  const owed = async () => (await server.owner.get(`public/installmentAgreement/${key}`)).owesSettlement;
  await post('settle', { agreementId: row.id, amount: 2000, date: day });
  await receive(contact, 1500);
  // 1500 of the 2000 have come. The invoice says that it awaits instalments, and the public page
  // that the settlement is still owed. The next 500 complete it, and the new sale of 70 made after
  // that opens neither again.
  expect([await awaited(), await owed()]).toEqual([1, true]);
  await receive(contact, 500);
  await sell(contact, 70);
  expect([await awaited(), await owed()]).toEqual([0, false]);

  // What he owes since is something else.
  const next = await running({ contact, invoices: [await sell(contact, 3000)] });
  await post('settle', { agreementId: next.id, amount: 1000, date: day });
  expect([await awaited(), await awaited(next.invoices[0])]).toEqual([0, 1]);
  // The contact gets 700 from us before he pays the 1000 of the second settlement. He owes 70 +
  // 700 in the end, yet both settlements count as paid: newer debts don't use up the money meant
  // for them.
  const lent = receiptBody('payment', contact, 700, [byBank(cast.bank, 700)]);
  await server.owner.post('payment/save', lent);
  await receive(contact, 1000);
  expect([await awaited(), await awaited(next.invoices[0])]).toEqual([0, 0]);
});

it('asks for an early settlement until money, goods and what we owe have made up for it', async () => {
  const { owner } = server;
  // The settlement is for 1000. Goods returned after it and money received make it up in the first
  // case, 400 + 600, and fall short by 100 in the second. In the third, 600 and a purchase of 400
  // from him suffice. What came back before the settlement, as in the last case, counts nothing
  // towards it.
  const cases = [
    { returned: 400, received: 600, more: 70, owes: false },
    { returned: 400, received: 500, more: 70, owes: true },
    { returned: 0, received: 600, bought: 400, owes: false },
    { returnedBefore: 400, received: 600, owes: true },
  ];
  for (const { returnedBefore = 0, returned = 0, received, bought = 0, more = 0, owes } of cases) {
    const contact = await addContact('Roya');
    const sale = await sell(contact, 3000);
    const row = await running({ contact, invoices: [sale] });
    // A price of 0 makes no document at all, so each case gets just the steps it names. The order
    // of the calls below matters: a return booked ahead of settle was known when the amount was
    // agreed, and one booked after it pays a part of that amount.
    const trade = async (kind: string, price: number, rest = {}) =>
      price && owner.post(`${kind}/saveApproved`, invoiceBody(contact, [invoiceLine(cast.service, 1, price)], rest));
    await trade('salesReturn', returnedBefore, { returnOf: sale.id });
    await post('settle', { agreementId: row.id, amount: 1000, date: day });
    await trade('salesReturn', returned, { returnOf: sale.id });
    await receive(contact, received);
    await trade('bill', bought);
    await trade('sales', more);
    const { key } = await post('getPublicUrl', { agreementId: row.id });
    expect(await owner.get(`public/installmentAgreement/${key}`)).toMatchObject({ owesSettlement: owes });
  }
});

it('lets returned goods pay the first instalments, and asks for the others as far as they reach', async () => {
  const { owner } = server;
  const contact = await addContact('Mina');
  const invoice = await sell(contact, 3000);
  const items = Array(3).fill({ date: day });
  const row = await running({ contact, invoices: [invoice], items });
  const sent = invoiceBody(contact, [invoiceLine(cast.service, 1, 1400)], { returnOf: invoice.id });
  await owner.post('salesReturn/saveApproved', sent);
  const asked = async () => (await get(row)).items.map((item) => [item.asked, InstallmentStatus[item.status]]);
  const [first, ...others] = await asked();
  // Goods for 1400 cover the first instalment of 1300 and 100 of the second, which is left with
  // 1200. The first is Settled rather than Paid, for no payment was made on it, and the list of
  // unpaid instalments leaves it out.
  expect([first, others]).toEqual([
    [0, 'Settled'],
    [
      [1200, 'Overdue'],
      [1300, 'Overdue'],
    ],
  ]);
  const due = await owner.post('report/getNotPaidInstallments', { days: 8 });
  const numbers = due.flatMap((one: any) => (one.agreement.id === row.id ? one.installment.number : []));
  expect(numbers).toEqual([2, 3]);

  const installment = { id: row.items[1].id };
  const receipt = receiptBody('receipt', contact, 1200, [byBank(cast.bank, 1200)], { installment });
  await owner.post('receipt/save', receipt);
  // 1200 are enough for an instalment of 1300, since the returned goods bring the other 100. The
  // first keeps its unpaid mark and still asks for nothing.
  expect((await get(row)).items.map(({ paid }) => paid)).toEqual([false, true, false]);
  expect(await asked()).toEqual([first, [1300, 'Paid'], [1300, 'Overdue']]);
});

it('takes off returned goods once what several early settlements have left open on the account', async () => {
  const { owner } = server;
  const takeBack = (contact: { id: number }, { id }: { id: number }, price: number) => {
    const sent = invoiceBody(contact, [invoiceLine(cast.service, 1, price)], { returnOf: id });
    return owner.post('salesReturn/saveApproved', sent);
  };
  // Makes two agreements for one contact, each settled for 2000 after a payment of 1000, so 4000
  // stand open on the account. `lentBefore` adds a third one that goes on running, for an invoice
  // of which goods for 2000 had come back before.
  const after = async (received: number, lentBefore = 0) => {
    const contact = await addContact('Navid');
    if (lentBefore) {
      const sale = await sell(contact, lentBefore + 2000);
      await takeBack(contact, sale, 2000);
      await running({ invoices: [sale], loan: lentBefore, annualInterestRate: 0 });
    }
    const invoices = [await sell(contact, 3000), await sell(contact, 3000)];
    for (const invoice of invoices) {
      const row = await running({ invoices: [invoice], annualInterestRate: 0 });
      const first = receiptBody('receipt', contact, 1000, [byBank(cast.bank, 1000)]);
      await owner.post('receipt/save', { ...first, installment: { id: row.items[0].id } });
      await post('settle', { agreementId: row.id, amount: 2000, date: day });
    }
    if (received) await receive(contact, received);
    const backs = [];
    for (const invoice of invoices) backs.push(await takeBack(contact, invoice, 3000));
    const toPay = await Promise.all(backs.map(async ({ id }) => (await owner.get(`salesReturn/get/${id}`)).toPay));
    return [...toPay, (await owner.get(`contact/get/${contact.id}`)).balance];
  };
  // The first return of 3000 is used up by the 4000 that are open, and the second by the last
  // 1000, so 2000 are paid out. If each return took off the whole 4000, the same debt would count
  // twice and nothing would be paid out.
  expect(await after(0)).toEqual([0, 2000, -2000]);
  expect(await after(1000)).toEqual([0, 3000, -3000]);
  // 4000 - 2500 leave 1500 open. The first return bears them and pays out 1500, the second pays
  // out all of its 3000, and together that is the balance of -4500.
  expect(await after(2500)).toEqual([1500, 3000, -4500]);
  // What came back before another agreement was made is no money of theirs.
  expect(await after(4000, 3000)).toEqual([3000, 3000, -3000]);
});

it('receives nothing on a cancelled agreement for invoices that were paid or taken by another one since', async () => {
  const invoice = await sell(cast.ali, 3000);
  const row = await running({ invoices: [invoice] });
  await post('cancel', { agreementId: row.id, date: day });
  const pay = () => refused('changeInstallmentStatus', payment(row, 1));
  const next = await running({ invoices: [invoice] });
  const over = '400 Canceled-Agreement-Is-Over';
  // The invoice now belongs to the next agreement. If the cancelled one could still be paid or run
  // again, the same goods would be asked for twice.
  expect([await pay(), await refused('setInProgress', row)]).toEqual([over, over]);
  await post('setDraft', next);
  // The other agreement has just gone back to a draft, which covers nothing. The single rial paid
  // on the invoice itself is what keeps the cancelled one closed from here on.
  await server.owner.post('receipt/save', { dateTime: day, invoice, transactions: [byBank(cast.bank, 1)] });
  // Nor does it run again when all goods come back: what was paid beside it has to be given back.
  const back = invoiceBody(cast.ali, [invoiceLine(cast.service, 1, 3000)], { returnOf: invoice.id });
  const { id } = await server.owner.post('salesReturn/saveApproved', back);
  expect(await refused('setInProgress', row)).toBe(over);
  await server.owner.post('salesReturn/delete', [id]);
  const byReceipt = receiptBody('receipt', cast.ali, 1300, [byBank(cast.bank, 1300)]);
  expect([
    await pay(),
    await refusal(server.owner, 'receipt/save', { ...byReceipt, installment: { id: row.items[0].id } }),
  ]).toEqual([over, over]);
});

it('waives interest where it was booked, though its invoice has gone to another project', async () => {
  const [first, second] = [
    await server.owner.post('project/save', { title: 'Tower' }),
    await server.owner.post('project/save', { title: 'Bridge' }),
  ];
  const sale = await sell(cast.sara, 3000, server.owner, { project: first });
  const { id } = await post('save', body({ invoices: [sale] }));
  await post('setInProgress', { id });
  // The invoice changes its project after the interest was booked under the first one. Its mark is
  // left out, as this copy was read before the agreement was made.
  await server.owner.post('sales/saveApproved', { ...sale, stateMark: undefined, project: second });
  await post('cancel', { agreementId: id, date: day });
  const sql = 'SELECT DISTINCT projectId FROM document WHERE type = ? AND sourceId = ?';
  // DISTINCT gives a single row only if the interest and its waiver bear the same project. A
  // waiver booked where the invoice is now would add a second row, and leave each project with one
  // half of the pair.
  expect(server.db.all(sql, DocumentType.Installment, id)).toEqual([{ projectId: first.id }]);
});

it('waives interest when it ends early, and takes that back when it runs again', async () => {
  const row = await running();
  const waived = () => bookedFor(row)[1];
  const early = { agreementId: row.id, amount: 0, date: '2026-04-01T00:00:00' };
  for (const call of ['cancel', 'settle']) expect(await refused(call, early)).toMatch(/Ends-Before-Its-Day/);
  await post('cancel', { agreementId: row.id, date: '2026-06-01T00:00:00' });
  // On 1 June the first instalment is due and keeps its 300 of interest, while the 300 each of
  // July and August are waived. That leaves 3900 - 600 = 3300 to be paid.
  expect(waived()).toEqual(['InstallmentRevenue 600', 'AccountsReceivable -600']);
  expect(await get(row)).toMatchObject({ remainingCount: 3, remainingAmount: 3300 });
  // The third instalment can still be marked after the cancellation, at 1000, as its interest was
  // waived. The status stays Canceled and the waiver stays at 600.
  await post('changeInstallmentStatus', payment(row, 3));
  expect([(await get(row)).status, waived()[0]]).toEqual([Canceled, 'InstallmentRevenue 600']);
  await post('setInProgress', row);
  expect(waived()).toBeUndefined();

  // Somebody else has received an instalment since the amount was proposed.
  const proposed = { agreementId: row.id, amount: 2100, date: day, open: row.remainingAmount + 1 };
  // `open` tells the server which rest the caller has seen. One rial off is enough for a refusal,
  // so that nobody settles for an amount proposed on figures that have changed.
  expect(await refused('settle', proposed)).toBe('400 Agreement-State-Has-Changed');
  // Less than 2,600 without the interest that is still to come would be a discount.
  const clerk = server.member(Permission.Installment_View, Permission.Installment_Save, Permission.SaleInvoice_View);
  const settledFor = (amount: number) => clerk.post('installment/settle', { ...proposed, amount, open: undefined });
  // The mark on the third brought 1000, so 2900 are open once the agreement runs again. On `day`
  // all 900 of interest are still to come, which leaves 2000 as the least; by 15 June the first
  // 300 are due, and the least is 2300. One rial less needs the right to give a discount.
  for (const [today, least] of [
    [day, 2000],
    ['2026-06-15T00:00:00', 2300],
  ] as const) {
    server.services.clock.now = () => new Date(today);
    await expect(settledFor(least - 1)).rejects.toThrow('مجوز دادن تخفیف');
  }
  // Written anew, it could leave out what is due already.
  for (const [call, asked] of [
    ['cancel', proposed],
    ['setDraft', await running()],
  ] as const)
    expect(await refused(call, asked, clerk)).toBe('400 Cancellation-Not-Allowed');
  // The clock belongs to the server that all tests share. It goes back to real time here, as later
  // tests count what is due from today on.
  server.services.clock.now = () => new Date();
  await post('settle', { agreementId: row.id, amount: 2100, date: day });
  expect(await get(row)).toMatchObject({ paidCount: 0, remainingCount: 0, remainingAmount: 0, settledFor: 2100 });
  expect((await printed(server.owner, 'print/installmentAgreement', { idList: [row.id] })).text).toContain('2,100');
  const { key } = await post('getPublicUrl', { agreementId: row.id });
  expect((await server.owner.get(`public/installmentAgreement/${key}`)).agreement.settledFor).toBe(2100);
  // Marking instalments after the settlement changes nothing about it: 2900 were open and 2100
  // agreed, so the waiver stays at 800. The refusals below show that the agreement can't be dated
  // after its end or be settled a second time.
  for (const number of [1, 2]) await post('changeInstallmentStatus', payment(row, number));
  expect([(await get(row)).status, waived()[0]]).toEqual([Settled, 'InstallmentRevenue 800']);
  expect(await refused('save', { ...(await get(row)), date: later })).toMatch(/Ends-Before-Its-Day/);
  expect(await refused('settle', { agreementId: row.id, amount: 0, date: day })).toBe(
    '400 Agreement-State-Has-Changed',
  );
});

it('takes the corrected end of an agreement in place of one whose answer was lost', async () => {
  const [row, other] = [await running(), await running()];
  const end = { agreementId: row.id, date: day, open: row.remainingAmount };
  await post('settle?requestMark=first', { ...end, amount: 900 });
  // Names the earlier request as one whose answer never arrived. The new amount then takes the
  // place of the old instead of being refused as a second end: 3900 - 800 = 3100 are waived, in
  // one entry.
  await post('settle?requestMark=second&lostMarks=first', { ...end, amount: 800 });
  expect((await get(row)).status).toBe(Settled);
  expect(bookedFor(row)[1]).toEqual(['InstallmentRevenue 3100', 'AccountsReceivable -3100']);
  // What a colleague has ended meanwhile stays so.
  await post('settle', { ...end, agreementId: other.id, amount: 700 });
  // Neither end was made by the request that is named as lost: the first agreement was last ended
  // by `second`, the other one by a call without a mark. So both refuse to be settled anew.
  for (const { id } of [row, other]) {
    const late = { ...end, agreementId: id, amount: 600 };
    expect(await refused(`settle?requestMark=${id}&lostMarks=first`, late)).toBe('400 Agreement-State-Has-Changed');
  }
});

it('takes a cheque for each instalment, which pays it while it is cleared', async () => {
  const byChecks = { paymentMethod: InstallmentPaymentMethod.Check, annualInterestRate: 0 };
  const blank = await post('save', body({ ...byChecks, items: Array(3).fill({ date: day }) }));
  expect(await refused('setInProgress', blank)).toMatch(/Installment 1 has no check number/);

  const row = await running(byChecks);
  // Beginning books the three cheques of 1000 in one document, each moving its amount from the
  // account to the notes in hand. There is no line for revenue, since the rate is 0.
  expect(bookedFor(row)).toEqual([Array(3).fill(['NotesReceivable 1000', 'AccountsReceivable -1000']).flat()]);
  const checks = () => server.db.all<any>('SELECT id, number FROM "check" WHERE agreementId = ? ORDER BY id', row.id);
  const [{ id: checkId }] = checks();
  await server.owner.post('receivedCheck/clear', { checkId, dateTime: day, bank: cast.bank });
  expect((await get(row)).items[0]).toMatchObject({ paid: true, payDate: day, checkStatus: CheckStatus.Cleared });
  expect(await refused('changeInstallmentStatus', payment(row, 1, false))).toBe('400 Installment-Paid-By-Check');
  expect(await refused('save', { ...(await get(row)), date: later })).toMatch(/^400 Check 06 has an entry of/);

  // The first cheque is cleared and keeps its number, while the two others are renamed. They may
  // bear the same number, so a cheque can't be looked up by that; the test goes by id.
  await post('save', { ...row, items: row.items.map((item, place) => (place ? { ...item, checkNumber: '7' } : item)) });
  expect(checks().map(({ number }) => number)).toEqual(['06', '7', '7']);
  const clear = (id: number) =>
    server.owner.post('receivedCheck/clear', { checkId: id, dateTime: day, bank: cast.bank });
  const second = checks()[1].id;
  await post('changeInstallmentStatus', payment(row, 2));
  await clear(second);
  await server.owner.delete(`receivedCheck/deleteDocuments/${second}`);
  // The instalment was marked by hand before its cheque was cleared. Undoing the clearing takes
  // away only what the cheque had added, and the mark still holds.
  expect((await get(row)).items[1].paid).toBe(true);
  await post('changeInstallmentStatus', payment(row, 2, false));
  // A cheque that is cashed beside a mark pays once the mark is gone, or the receipt whose rest it stood for.
  const part = await receive(cast.ali, 100);
  await post('changeInstallmentStatus', payment(row, 2, true, part.id));
  await post('changeInstallmentStatus', payment(row, 2));
  // Three things pay the second instalment by now: a receipt of 100, a mark for the other 900 and
  // the cleared cheque of 1000. When the receipt is deleted, the cheque alone must pay it, with
  // nothing left over: surplus is 0, and 1000 are open for the third.
  await clear(second);
  await server.owner.post('receipt/delete', [part.id]);
  const byItsCheck = { paid: true, payDate: day, paidByCheck: true };
  expect(await get(row)).toMatchObject({ surplus: 0, remainingAmount: 1000, items: [{}, byItsCheck, {}] });
  await server.owner.delete(`receivedCheck/deleteDocuments/${second}`);
  await post('changeInstallmentStatus', payment(row, 2));
  await clear(second);
  // The same from the other side: here the mark is taken back while the cheque is cleared. The
  // instalment stays paid, now by its cheque, and the 1000 are not asked for again.
  await post('changeInstallmentStatus', payment(row, 2, false));
  expect(await get(row)).toMatchObject({ remainingAmount: 1000, items: [{}, byItsCheck, {}] });
  await server.owner.delete(`receivedCheck/deleteDocuments/${second}`);

  // The clearing has to be undone before the cheque can be given back. After that nothing is paid,
  // but the cheque is no longer where the agreement had put it, so the way back to a draft stays
  // shut.
  await server.owner.delete(`receivedCheck/deleteDocuments/${checkId}`);
  await server.owner.post('receivedCheck/refund', { checkId, dateTime: day });
  expect((await get(row)).paidCount).toBe(0);
  expect(await refused('setDraft', row)).toMatch(/check of installment 1 has moved on/);
});

it('keeps a cheque that is closed to whoever changes it, and shows those of closed agreements to nobody', async () => {
  const row = await running({ paymentMethod: InstallmentPaymentMethod.Check });
  const cheques = async (client = server.owner): Promise<any[]> =>
    (await client.get('receivedCheck/list2')).filter(({ agreementId }: any) => agreementId === row.id);
  const [{ id: checkId }] = await cheques();
  const [saman, other] = [await addBank('Saman'), await addBank('Melli')];
  await server.owner.post('receivedCheck/deposit', { checkId, dateTime: day, bank: saman });
  const before = bookedFor(row);

  const rights = [Permission.Installment_View, Permission.Installment_Save, Permission.Installment_Delete];
  const clerk = server.member(...rights, Permission.ReceivedCheck_View, Permission.Bank_Limit);
  server.limit(clerk, { [AccessLimitationType.Bank]: [other.code] });
  // The first cheque lies at Saman and this clerk is limited to the other bank, so he sees two of
  // three. The save below must still carry the hidden one along: the documents are compared before
  // and after, and a cheque left out would show in them.
  expect(await cheques(clerk)).toHaveLength(2);
  await clerk.post('installment/save', { ...(await clerk.get(`installment/get/${row.id}`)), note: 'called' });
  expect(bookedFor(row)).toEqual(before);
  expect(await refused('setDraft', row, clerk)).toMatch(/check of installment 1 has moved on/);
  expect(await refused('delete', [row.id], clerk)).toMatch(/check of installment 1 has moved on/);

  const ofProject = server.member(...rights, Permission.ReceivedCheck_View, Permission.Project_Documents_Limit);
  expect(await cheques(ofProject)).toEqual([]);
});

it('follows its invoices and receipts, also where whoever changes them may not see it', async () => {
  const { SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Limit, SaleInvoice_Change_Price } = Permission;
  const { Receipt_View, Receipt_Save, Receipt_Delete, Receipt_Contact, Installment_View } = Permission;
  const sales = [SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Limit, SaleInvoice_Change_Price];
  const receipts = [Receipt_View, Receipt_Save, Receipt_Delete, Receipt_Contact];
  // May change invoices and receipts and even view agreements, but his limit on invoices shuts him
  // out of this one, which also holds an invoice of the owner. What he does to his own invoice and
  // to the receipt has to reach the agreement all the same.
  const seller = server.member(...sales, ...receipts, Installment_View);
  const own = await seller.post('sales/saveApproved', invoiceBody(cast.ali, [invoiceLine(cast.service, 1, 1000)]));
  const row = await running({ invoices: [own, await sell(cast.ali, 2000)] });
  const { id } = await receive();
  await post('changeInstallmentStatus', payment(row, 1, true, id));
  expect(await refusal(seller, `installment/get/${row.id}`, undefined, 'GET')).toBe('404 Agreement-Not-Found');

  await seller.post('sales/saveApproved', { ...(await seller.get(`sales/get/${own.id}`)), number: 'S-1' });
  expect((await get(row))['invoiceText']).toMatch(/^S-1, /);
  // With the id of the receipt this lowers it from 1300 to 1000. The instalment is then short by
  // 300, so it no longer counts as paid, though the 1000 do.
  await seller.post('receipt/save', receiptBody('receipt', cast.ali, 1000, [byBank(cast.bank, 1000)], { id }));
  expect(await get(row)).toMatchObject({ paidCount: 0, paidAmount: 1000 });
  await seller.post('receipt/delete', [id]);
  expect(await get(row)).toMatchObject({ paidAmount: 0 });
});

it('is paid on the day of the payment that spends its cheque, for as long as that holds', async () => {
  const { owner } = server;
  const row = await running({ paymentMethod: InstallmentPaymentMethod.Check });
  const check = server.db.get<{ id: number }>('SELECT id FROM "check" WHERE agreementId = ? ORDER BY id', row.id)!;
  const first = async () => (await get(row)).items[0];
  // The cheque that was given for the first instalment is passed on to a vendor. From then on the
  // instalment is paid, and its pay day follows that of the payment, also when the payment is
  // dated anew.
  const spending = [{ type: ReceiptTransactionType.SpendCheck, check }];
  const paid = await owner.post('payment/save', receiptBody('payment', cast.vendor, 1300, spending));
  expect(await first()).toMatchObject({ paid: true, payDate: day, checkStatus: CheckStatus.Spent });
  await owner.post('payment/save', { ...paid, dateTime: later });
  expect((await first()).payDate).toBe(later);

  await owner.post('receivedCheck/refund', { checkId: check.id, dateTime: later, contactId: cast.vendor.id });
  expect((await first()).paid).toBe(false);
  // Undoing the return makes the payment count again, so the instalment gets back its later pay
  // day and not the first one. Only deleting the payment puts the cheque back in hand and leaves
  // the instalment unpaid.
  await owner.delete(`receivedCheck/deleteDocuments/${check.id}`);
  expect(await first()).toMatchObject({ paid: true, payDate: later });
  await owner.post('payment/delete', [paid.id]);
  expect(await first()).toMatchObject({ paid: false, checkStatus: CheckStatus.Normal });
});

it('follows its receipt when that is changed elsewhere, and keeps it for its contact', async () => {
  // One month at 10 % on 3000 makes a single instalment of 3300, so one receipt settles the whole
  // agreement. When that receipt gets another date, both the pay day and the day of settlement
  // have to follow.
  const row = await running({ installmentCount: 1, items: [{ date: day }] });
  const { stateMark: _, ...receipt } = await receive(cast.ali, 3300);
  await post('changeInstallmentStatus', payment(row, 1, true, receipt.id));
  await server.owner.post('receipt/save', { ...receipt, dateTime: later });
  expect(await get(row)).toMatchObject({ status: Settled, settledDate: later, items: [{ payDate: later }] });
  const items = [{ contact: cast.sara, amount: 3300 }];
  expect(await refusal(server.owner, 'receipt/save', { ...receipt, items })).toBe('400 Receipt-Pays-Installment');
});

/**
 * A step is its name, the work to be done and what must hold afterwards: the contact's balance,
 * the cheques in hand and what the agreement asks for. Steps build on one another, so an expected
 * figure includes all that came before.
 */
type Step = readonly [string, () => Promise<unknown>, readonly [card: number, checksInHand: number, asked: number]];
/**
 * Does one step at a time and compares after each. The name stands on both sides of the
 * comparison, so a failure tells which step it was. The balance covers all dealings of the
 * contact, so he should have none beside the agreement. total() gives 0 where no cheque is left,
 * while sum() would give null.
 */
async function addUp(contact: { id: number }, row: Stored, steps: readonly Step[]) {
  for (const [what, work, expected] of steps) {
    await work();
    const { balance } = await server.owner.get(`contact/get/${contact.id}`);
    const { inHand } = server.db.get<{ inHand: number }>(
      `SELECT total(amount) AS inHand FROM "check" WHERE payerId = ? AND status = ${CheckStatus.Normal}`,
      contact.id,
    )!;
    expect([what, balance, inHand, (await get(row)).remainingAmount]).toEqual([what, ...expected]);
  }
}
/**
 * A new contact begins with an empty account, which the balances below depend on. He shares Ali's
 * category, so none has to be made for him.
 */
const addContact = (displayName: string) =>
  server.owner.post('contact/save', { displayName, category: cast.ali.category });

it('adds up through a whole life: card and cheques in hand are what is asked', async () => {
  const { owner } = server;
  const contact = await addContact('Omid');
  const byChecks = { paymentMethod: InstallmentPaymentMethod.Check };
  const row = await running({ contact, invoices: [await sell(contact, 3000)], ...byChecks });
  const checks = server.db.all<{ id: number }>('SELECT id FROM "check" WHERE agreementId = ? ORDER BY id', row.id);
  const step = (call: string, place: number) =>
    owner.post(`receivedCheck/${call}`, { checkId: checks[place].id, dateTime: day, bank: cast.bank });
  const pay = (amount: number) => {
    const installment = { id: row.items[1].id };
    return owner.post(
      'receipt/save',
      receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)], { installment }),
    );
  };
  const end = { agreementId: row.id, date: day };
  // The three cheques of 1300 are off the account from the start, so the balance and the cheques
  // in hand together make what is asked. The bounced one puts 1300 back on the account; 300 and
  // then 1200 leave -200, which lowers what is asked to 1100. The end waives the 300 of the third
  // alone, as the others are paid. After the settlement the 900 stand on the account only.
  await addUp(contact, row, [
    ['cleared', () => step('clear', 0), [0, 2600, 2600]],
    ['bounced', () => step('refund', 1), [1300, 1300, 2600]],
    ['a part', () => pay(300), [1000, 1300, 2300]],
    ['the rest and 200 more', () => pay(1200), [-200, 1300, 1100]],
    ['returned', () => step('refund', 2), [1100, 0, 1100]],
    ['cancelled', () => post('cancel', end), [800, 0, 800]],
    ['running again', () => post('setInProgress', row), [1100, 0, 1100]],
    ['settled for 900', () => post('settle', { ...end, amount: 900 }), [900, 0, 0]],
  ]);
});

it('asks for no interest that a cancellation has waived, nor twice for what came beyond an instalment', async () => {
  const { owner } = server;
  const contact = await addContact('Hoda');
  const row = await running({ contact, invoices: [await sell(contact, 3000)] });
  const receipts: Stored[] = [];
  // Gives back a function, so that a step can be listed now and done later. Each receipt is kept
  // under the number of its instalment, and a later step passes its id to correct it; such a step
  // calls twice, since its id is known only when it runs.
  const pay =
    (number: number, amount: number, id = 0) =>
    async () => {
      const installment = { id: row.items[number - 1].id };
      const sent = receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)], { installment });
      receipts[number] = await owner.post('receipt/save', { ...sent, id });
    };
  // 3900 - 1500 = 2400, and the end on 1 July waives the 300 of August. The second instalment
  // needs just 1100, as 200 came beyond the first, and the third just 1000 without its interest.
  // The last 10 are more than was asked for, so the account goes to -10 while the agreement stays
  // at 0.
  await addUp(contact, row, [
    ['200 beyond the first', pay(1, 1500), [2400, 0, 2400]],
    ['cancelled', () => post('cancel', { agreementId: row.id, date: '2026-07-01T00:00:00' }), [2100, 0, 2100]],
    ['the second with these 200', pay(2, 1100), [1000, 0, 1000]],
    ['the third without interest', pay(3, 1000), [0, 0, 0]],
    ['10 more for the second', () => pay(2, 1110, receipts[2].id)(), [-10, 0, 0]],
  ]);
  const paid = async () => (await get(row)).items.map((item) => item.paid);
  expect([await paid(), bookedFor(row)[1][0]]).toEqual([[true, true, true], 'InstallmentRevenue 300']);
  expect((await get(row)).paidAmount).toBe(3610);
  // The first receipt gives up the 200 that the second instalment had used: -10 + 200 = 190, and
  // that is what the second lacks. Without the receipt of the third, 1000 more are open, and
  // running again brings back its 300.
  await addUp(contact, row, [
    ['the first corrected', () => pay(1, 1300, receipts[1].id)(), [190, 0, 190]],
    ['the third taken back', () => owner.post('receipt/delete', [receipts[3].id]), [1190, 0, 1190]],
    ['running again', () => post('setInProgress', row), [1490, 0, 1490]],
  ]);
  expect(await paid()).toEqual([true, false, false]);
  const end = { agreementId: row.id, amount: 0, date: '2026-07-01T00:00:00' };
  // 2500 in place of 1110 leave 1490 - 1390 = 100. Settling waives the third's whole 300 of
  // interest and not just these 100, so the account falls to -200. Lowering or deleting the
  // receipt after that moves the account alone: the agreement stays settled and asks for nothing
  // until it runs again.
  await addUp(contact, row, [
    ['1200 beyond the second', () => pay(2, 2500, receipts[2].id)(), [100, 0, 100]],
    ['settled without the interest of the third', () => post('settle', end), [-200, 0, 0]],
    ['the second corrected, which the settlement outlives', () => pay(2, 1100, receipts[2].id)(), [1200, 0, 0]],
    [
      'deleted after a question',
      async () => {
        const asked = refusal(owner, 'receipt/delete?asksFirst=true', [receipts[2].id]);
        expect(await asked).toMatch(/^400 Asks-First-.*stays settled/);
        await owner.post('receipt/delete', [receipts[2].id]);
      },
      [2300, 0, 0],
    ],
    ['running again', () => post('setInProgress', row), [2600, 0, 2600]],
  ]);
});

it('adds up when one receipt pays two instalments, and that money goes again', async () => {
  const { owner } = server;
  const contact = await addContact('Nima');
  const row = await running({ contact, invoices: [await sell(contact, 3000)] });
  const [first] = row.items;
  const checkId = () => server.db.get<{ id: number }>('SELECT id FROM "check" WHERE payerId = ?', contact.id)!.id;
  const back = () => owner.post('receivedCheck/refund', { checkId: checkId(), dateTime: day });
  const undo = () => owner.delete(`receivedCheck/deleteDocuments/${checkId()}`);
  const body = (amount: number, money: object) =>
    receiptBody('receipt', contact, amount, [money], { installment: { id: first.id } });
  let receipt: Stored;
  const markSecond = () => post('changeInstallmentStatus', { ...payment(row, 2), surplusOf: first.id });
  // Makes the receipt the first time and changes that same one afterwards, even from a cheque to
  // money at the bank. The steps thus follow one receipt through its life.
  const save = async (amount: number, money: object) => {
    receipt = await owner.post('receipt/save', { ...body(amount, money), id: receipt?.id ?? 0 });
  };
  // The 2600 name the first instalment, and the 1300 beyond it lower what is asked at once;
  // marking the second from them moves no sum. A cheque that bounces opens both, back to 3900.
  // Undoing that brings the money back but not the mark, which is why the second has to be marked
  // anew.
  await addUp(contact, row, [
    ['a cheque for two', () => save(2600, byCheck(2600, { payer: contact })), [1300, 2600, 1300]],
    ['the second marked', markSecond, [1300, 2600, 1300]],
    ['bounced', back, [3900, 0, 3900]],
    ['that undone', undo, [1300, 2600, 1300]],
    ['marked again', markSecond, [1300, 2600, 1300]],
    ['paid by bank', () => save(2600, byBank(cast.bank, 2600)), [1300, 0, 1300]],
    ['corrected', () => save(1300, byBank(cast.bank, 1300)), [2600, 0, 2600]],
    ['raised', () => save(2600, byBank(cast.bank, 2600)), [1300, 0, 1300]],
    ['marked once more', markSecond, [1300, 0, 1300]],
    ['deleted', () => owner.post('receipt/delete', [receipt.id]), [3900, 0, 3900]],
  ]);
  // openAmount is the rest that the sender has seen. The first instalment is open for 1300 again
  // and not for 1000, so the receipt is refused before it can pay a part by mistake.
  const late = { ...body(1000, byBank(cast.bank, 1000)), openAmount: 1000 };
  expect(await refusal(owner, 'receipt/save', late)).toBe('400 Installment-Paid-Meanwhile');
  const awaitsInstallments = async () => (await owner.get(`sales/get/${row['invoices'][0].id}`)).awaitsInstallments;
  expect(await awaitsInstallments()).toBe(1);
  // The receipt that paid beyond the first is deleted, so there is no surplus to draw on. The mark
  // must fail and leave all three unpaid.
  expect(await refused('changeInstallmentStatus', { ...payment(row, 2), surplusOf: first.id })).toMatch(/^400/);
  expect((await get(row)).items.map(({ paid }) => paid)).toEqual([false, false, false]);

  // What came beyond the first is asked for no more, of whichever comes next.
  receipt = await owner.post('receipt/save', body(3000, byBank(cast.bank, 3000)));
  const { items, remainingAmount, remainingCount } = await get(row);
  // 3000 are 1700 beyond the first. They cover the second, which asks for 0 though nobody marked
  // it, and 400 of the third, which leaves 900. So one instalment remains, and the paid one shows
  // its own 1300.
  expect([items.map(({ asked }) => asked), remainingAmount, remainingCount]).toEqual([[1300, 0, 900], 900, 1]);
  await owner.post('receipt/delete', [receipt.id]);
  for (const number of [1, 2, 3]) await post('changeInstallmentStatus', payment(row, number));
  expect(await awaitsInstallments()).toBe(0);
});

it('adds up when an instalment is marked whose rest came by a receipt of its own, beside an earlier surplus', async () => {
  const { owner } = server;
  const contact = await addContact('Laleh');
  const byChecks = { paymentMethod: InstallmentPaymentMethod.Check };
  const row = await running({ contact, invoices: [await sell(contact, 3000)], ...byChecks });
  const [first, second, third] = server.db.all<{ id: number }>(
    'SELECT id FROM "check" WHERE agreementId = ? ORDER BY id',
    row.id,
  );
  const step = (call: string, { id }: { id: number }) =>
    owner.post(`receivedCheck/${call}`, { checkId: id, dateTime: day, bank: cast.bank });
  let receipt: Stored;
  const pay = async (amount: number) => {
    const installment = { id: row.items[0].id };
    const sent = receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)], { installment });
    receipt = await owner.post('receipt/save', { ...sent, id: receipt?.id ?? 0 });
  };
  const mark = (number: number, more = {}) => post('changeInstallmentStatus', { ...payment(row, number), ...more });
  const unmark = () => post('changeInstallmentStatus', payment(row, 2, false));
  // The first two cheques go back before the steps begin: 2600 stand on the account and 1300 are
  // in hand. Only then can these instalments be paid by money without a cheque standing for them
  // too.
  await step('refund', first);
  await step('refund', second);
  // 200 came beyond the first, so the mark on the second stands for 1100, which arrived without
  // naming it. When the first is corrected to 1300, the second lacks those 200: 1300 + 200 = 1500.
  // A new mark takes in the 200 that have come since. The last 1300 beyond the first pay the
  // third, and its own cheque, cleared later, comes on top.
  await addUp(contact, row, [
    ['200 beyond the first', () => pay(1500), [1100, 1300, 2400]],
    ['1100 without an instalment', () => receive(contact, 1100), [0, 1300, 2400]],
    ['the second marked', () => mark(2), [0, 1300, 1300]],
    ['taken back', unmark, [0, 1300, 2400]],
    ['marked again', () => mark(2), [0, 1300, 1300]],
    ['the first corrected', () => pay(1300), [200, 1300, 1500]],
    ['marked with 200 more', async () => (await receive(contact, 200), mark(2)), [0, 1300, 1300]],
    ['1300 beyond the first', () => pay(2600), [-1300, 1300, 0]],
    ['which pay the third', () => mark(3, { surplusOf: row.items[2].id }), [-1300, 1300, 0]],
    ['its cheque cleared', () => step('clear', third), [-1300, 0, 0]],
  ]);
  // 2600 by the receipt of the first, 1100 and 200 by the marks on the second and 1300 by the
  // third's cheque make 5200. 3900 were asked for, so 1300 are left over.
  expect(await get(row)).toMatchObject({ paidCount: 3, surplus: 1300, paidAmount: 5200 });
});

it('asks again for the part of a marked instalment whose money goes, or whose interest is owed again', async () => {
  const { owner } = server;
  const contact = await addContact('Parisa');
  const row = await running({ contact, invoices: [await sell(contact, 3000)] });
  let receipt: Stored;
  const save = async (amount: number, money: object) => {
    const installment = { id: row.items[0].id };
    const sent = receiptBody('receipt', contact, amount, [money], { installment });
    receipt = await owner.post('receipt/save', { ...sent, id: receipt?.id ?? 0 });
  };
  // Books the money on the account first and then marks the instalment, once with a rest that is
  // off by one and once with the right one. The refusal shows that a mark made on an outdated
  // figure does not slip through.
  const mark = async (number: number, amount: number) => {
    await receive(contact, amount);
    // Its page may have told of another rest, before a colleague corrected a receipt.
    const told = (open: number) => ({ ...payment(row, number), open });
    expect(await refused('changeInstallmentStatus', told(amount - 1))).toBe('400 Agreement-State-Has-Changed');
    await post('changeInstallmentStatus', told(amount));
  };
  const checkId = () => server.db.get<{ id: number }>('SELECT id FROM "check" WHERE payerId = ?', contact.id)!.id;
  // The cheque comes by a receipt, so it is off the account and off what is asked at once: 3900 -
  // 400 = 3500. The mark stands for 900 and stays at that when the cheque bounces or the receipt
  // shrinks, so what is missing is asked for again. The third is marked at 1000 without its
  // interest, and running again makes the agreement ask for these 300 too.
  await addUp(contact, row, [
    ['a part by cheque', () => save(400, byCheck(400, { payer: contact })), [3500, 400, 3500]],
    ['marked for the rest', () => mark(1, 900), [2600, 400, 2600]],
    ['bounced', () => owner.post('receivedCheck/refund', { checkId: checkId(), dateTime: day }), [3000, 0, 3000]],
    ['that undone', () => owner.delete(`receivedCheck/deleteDocuments/${checkId()}`), [2600, 400, 2600]],
    ['corrected', () => save(100, byBank(cast.bank, 100)), [2900, 0, 2900]],
    ['deleted', () => owner.post('receipt/delete', [receipt.id]), [3000, 0, 3000]],
    ['cancelled', () => post('cancel', { agreementId: row.id, date: '2026-07-01T00:00:00' }), [2700, 0, 2700]],
    ['marked without interest', () => mark(3, 1000), [1700, 0, 1700]],
    ['running again', () => post('setInProgress', row), [2000, 0, 2000]],
  ]);
});

it('counts a cheque that is cleared after a receipt has paid its instalment', async () => {
  const { owner } = server;
  const contact = await addContact('Kamran');
  const byChecks = { paymentMethod: InstallmentPaymentMethod.Check };
  const row = await running({ contact, invoices: [await sell(contact, 3000)], ...byChecks });
  const check = server.db.get<{ id: number }>('SELECT id FROM "check" WHERE agreementId = ? ORDER BY id', row.id)!;
  const [installment, next] = row.items;
  const paid = receiptBody('receipt', contact, 1300, [byBank(cast.bank, 1300)], { installment });
  const markNext = () => post('changeInstallmentStatus', { ...payment(row, 2), surplusOf: next.id });
  // The cheques for all three instalments stay in hand while a receipt pays the first, so the
  // account goes to -1300. Once its cheque is cleared as well, the first is paid twice over and
  // the agreement asks for 1300 less, which can pay the second. Undoing the clearing takes that
  // money away, and the second opens again.
  await addUp(contact, row, [
    ['paid by receipt', () => owner.post('receipt/save', paid), [-1300, 3900, 2600]],
    [
      'cleared',
      () => owner.post('receivedCheck/clear', { checkId: check.id, dateTime: day, bank: cast.bank }),
      [-1300, 2600, 1300],
    ],
    ['which pays the next', markNext, [-1300, 2600, 1300]],
    ['that undone', () => owner.delete(`receivedCheck/deleteDocuments/${check.id}`), [-1300, 3900, 2600]],
  ]);
  expect((await get(row)).items.map((item) => item.paid)).toEqual([true, false, false]);
});

it('is paid by dollars that come to a little less than was asked for beside an earlier surplus', async () => {
  const row = await running();
  const inDollars = { currency: 'USD', currencyRate: 600 };
  const pay = (number: number, amount: number, money: object, more = {}) => {
    const installment = { id: row.items[number - 1].id };
    return server.owner.post(
      'receipt/save',
      receiptBody('receipt', cast.ali, amount, [money], { installment, ...more }),
    );
  };
  await pay(1, 1500, byBank(cast.bank, 1500));
  // 200 came beyond the first, so 1100 are left of the second. 1.83 dollars at 600 make 1098, and
  // a cent is worth 6, so no amount in cents comes to exactly 1100. The gap of 2 must neither keep
  // the instalment open nor be asked for elsewhere.
  const { stateMark: _, ...receipt } = await pay(2, 1.83, byBank(cast.dollars, 1.83), inDollars);
  const state = async () => {
    const { items, surplus, remainingAmount } = await get(row);
    return [items[1].paid, surplus, remainingAmount];
  };
  expect(await state()).toEqual([true, 0, 1300]);
  await server.owner.post('receipt/save', { ...receipt, dateTime: later });
  expect(await state()).toEqual([true, 0, 1300]);
});

it('books what a settlement asks beyond the unpaid instalments as revenue, after a question', async () => {
  const row = await running();
  const end = { agreementId: row.id, amount: 4000, date: day };
  expect(await refused('settle?asksFirst=true', end)).toMatch(/Asks-First.* 3,900 .* 4,000 /);
  await post('settle', end);
  // 4000 were agreed where 3900 were open, so the 100 are booked the other way round from a
  // waiver: the contact owes more, and the revenue grows. The lines are sorted because their order
  // in the document does not matter here.
  expect(bookedFor(row)[1].sort()).toEqual(['AccountsReceivable 100', 'InstallmentRevenue -100']);
});

it('asks for the right to each way of paying and taking back', async () => {
  const row = await running();
  const { id } = await receive();
  const reader = server.member(Permission.Installment_View, Permission.Installment_Save);
  const clerk = server.member(Permission.Installment_View, Permission.Installment_Commands);
  // Keeps the three digits of the status, as the wording of the refusal is no concern here. The
  // reader may save agreements but not mark instalments; the clerk may mark them but may not tie a
  // receipt to one.
  const status = async (client: typeof reader, sent: object) =>
    (await refused('changeInstallmentStatus', sent, client)).slice(0, 3);
  expect(await status(reader, payment(row, 1))).toBe('401');
  expect(await status(clerk, payment(row, 1, true, id))).toBe('401');
  expect(await status(clerk, payment(row, 1))).toBe('200');
  expect(await status(reader, payment(row, 1, false))).toBe('401');
  await post('changeInstallmentStatus', payment(row, 2, true, id));
  // Without a receipt named, taking this back would delete the receipt that paid the instalment.
  // The clerk has no right to receipts, so he is turned away, although he may mark an instalment
  // without one.
  expect(await status(clerk, payment(row, 2, false))).toBe('401');
});

it('has one link for each language, and mails no other', async () => {
  const { id: agreementId } = await running();
  const keyIn = async (language: string) =>
    JSON.parse((await server.owner.send('POST', 'installment/getPublicUrl', { agreementId }, { language })).body).key;
  const mail = (link: string) =>
    server.owner.send('POST', 'installment/sendPublicUrlViaEmail', {
      email: 'a@b.example',
      contact: 'A',
      subject: 'S',
      link,
    });
  const keys = [await keyIn('fa'), await keyIn('en')];
  // Asking again gives the same two keys. A fresh key with each call would leave the contact with
  // a growing number of links to one agreement.
  expect([await keyIn('fa'), await keyIn('en')]).toEqual(keys);
  for (const [place, key] of keys.entries()) {
    expect(await mail(`http://localhost:80/public/installment-agreement/${key}`)).toMatchObject({ statusCode: 200 });
    expect((await server.owner.get(`public/installmentAgreement/${key}`)).language).toBe(['fa', 'en'][place]);
  }
  // The path and the key are right and only the host differs. The mail must be refused, or the
  // server would send links to other sites in its own name.
  expect(await mail(`https://elsewhere.example/public/installment-agreement/${keys[0]}`)).toMatchObject({
    statusCode: 400,
  });
});

it('prints the agreement, all pages of the list, and both sides of the report', async () => {
  const { owner } = server;
  const row = await running({ number: 700, contact: cast.vendor });
  const begun = await running({ number: 701, contact: cast.vendor });
  const money = { dateTime: day, installment: begun.items[0] };
  await owner.post('receipt/save', receiptBody('receipt', cast.vendor, 300, [byBank(cast.bank, 300)], money));
  expect((await printed(owner, 'print/installmentAgreement', { idList: [begun.id] })).text).toMatch(
    /Overdue \| Amount received:[ |]+300 .*Overdue/,
  );
  const form = await printed(owner, 'print/installmentAgreement', { idList: [row.id] });
  expect(form.text).toMatch(/Loan agreement.*Vendor.*1,300.*3,900/);
  expect((await exported(owner, 'export/installmentAgreement', { id: row.id })).at(-1)).toContain(3900);

  // take asks for a single row, as a page on the screen would, and the print must still show both
  // 700 and 701.
  const loadOptions = { take: 1, filter: ['contact.displayName', '=', 'Vendor'] };
  const tableSetting = defaultTableSetting('installmentAgreementList');
  expect((await printed(owner, 'print/installmentAgreementList', { loadOptions, tableSetting })).text).toMatch(
    /700.*701/,
  );

  const period = { start: '2026-07-01T00:00:00', end: '2026-08-01T00:00:00' };
  // Both ends of the period count: the second instalment is due on its first day and the third on
  // its last. The filter keeps this agreement alone, since those of earlier tests have instalments
  // in the same months.
  const due = (await post('getInstallmentReport', period)).filter((one: any) => one.agreement.id === row.id);
  expect(due.map((one: any) => one.installment.number)).toEqual([2, 3]);
  const gridOptions = { filter: [{ field: 'agreement.number', operation: '=', value: 700 }] };
  for (const report of [1, 2]) {
    const setting = defaultTableSetting(`installmentReport${report}`);
    const { texts } = await printed(owner, 'print/installmentReport', {
      ...period,
      report,
      gridOptions,
      tableSetting: setting,
    });
    // The first report names the contact for each of the two instalments, the second one once: 3 -
    // 1 = 2 and 3 - 2 = 1.
    expect(texts.flat().filter((text) => text === 'Vendor')).toHaveLength(3 - report);
  }
});

it('gives every field of a designed agreement its value', async () => {
  const invoices = [await sell(cast.sara, 3000)];
  const items = body().items.map((item) => ({ ...item, note: 'Due', checkBank: 'Melli' }));
  const row = await running({ invoices, items, note: 'Sofa', guarantors: 'Reza' });
  const receipt = await receive(cast.sara);
  await post('changeInstallmentStatus', payment(row, 1, true, receipt.id));
  const valuesOf = () => printedFields(server.owner, PrintFormType.InstallmentAgreement, row.id);
  const values = await valuesOf();
  // Collects the agreement's fields that came out empty. While it runs that may be the day of
  // settlement and no other, so a new field without a value makes this fail.
  expect(Object.keys(values).filter((code) => code.startsWith('IA') && !values[code])).toEqual(['IA_SettledDate']);
  expect(values).toMatchObject({
    IA_Loan: '3,000',
    IA_Interest: '900',
    IA_PaidAmount: '1,300',
    IA_RemainingCount: '2',
    IAI_Check: '06 - Melli',
    IAI_ReceiptNumber: String(receipt.number),
    C_Code: cast.sara.code,
  });
  for (const number of [2, 3]) await post('changeInstallmentStatus', payment(row, number));
  // The remaining two are marked with the same pay day as the first, so the day of settlement has
  // to print exactly like the pay day that was read before.
  expect((await valuesOf())['IA_SettledDate']).toBe(values['IAI_PayDate']);
});

it('counts as due what running agreements expect from today on, and lists the overdue too', async () => {
  const inDays = (days: number) => toWireDate(new Date(Date.now() + days * 86_400_000));
  // This count takes in the agreements of all earlier tests. That is why it is read before
  // anything is added, and why the test goes by the difference.
  const count = async () => (await server.owner.get('notification/getAppNotifications')).installmentsCount;
  const before = await count();
  // Yesterday, today and in nine days. The list looks eight days ahead and takes the overdue as
  // well, so it has the first two; the count begins today and has one. The draft with the same
  // dates adds nothing to either.
  const items = [-1, 0, 9].map((days) => ({ date: inDays(days) }));
  await post('save', body({ items }));
  const contact = await addContact('Farhad');
  const row = await running({ contact, invoices: [await sell(contact, 3000)], items });
  const due = async () => {
    const rows = await server.owner.post('report/getNotPaidInstallments', { days: 8 });
    const numbers = rows.flatMap((one: any) => (one.agreement.id === row.id ? [one.installment.number] : []));
    return [numbers, (await count()) - before];
  };
  expect(await due()).toEqual([[1, 2], 1]);
  // The money on the account pays them one after the other.
  await receive(contact, 1400);
  // 1400 pay the first instalment and 100 of the second, which therefore stays in the list and in
  // the count. 1200 more complete it. No receipt names an instalment: the money is shared out by
  // their order.
  expect(await due()).toEqual([[2], 1]);
  await receive(contact, 1200);
  expect(await due()).toEqual([[], 0]);
});

it('goes on to ask for what is owed of a cancelled agreement, unless its invoices do so again', async () => {
  const { owner } = server;
  const contact = await addContact('Farid');
  const items = Array(3).fill({ date: day });
  // Three agreements that end alike and go on differently. The first has one instalment paid and
  // keeps its invoice, so its rest is asked for. The second received nothing, and its invoice asks
  // for itself again. The third has no invoice that could do so, and all of it stays due.
  const [begun, untouched, loan] = [
    await running({ contact, invoices: [await sell(contact, 3000)], items }),
    await running({ contact, invoices: [await sell(contact, 3000)], items }),
    await running({ contact, items }),
  ];
  await post('changeInstallmentStatus', payment(begun, 1));
  for (const { id } of [begun, untouched, loan]) await post('cancel', { agreementId: id, date: day });
  const due: any[] = await owner.post('report/getNotPaidInstallments', { days: 8 });
  const asked = async (row: Stored) => {
    const numbers = due.flatMap(({ agreement, installment }) => (agreement.id === row.id ? installment.number : []));
    return [numbers.join(), InstallmentStatus[(await get(row)).items[2].status]];
  };
  expect(await Promise.all([begun, untouched, loan].map(asked))).toEqual([
    ['2,3', 'Overdue'],
    ['', 'Unpaid'],
    ['1,2,3', 'Overdue'],
  ]);
});

it('asks for the interest that is left of a cancelled agreement once its invoices are paid, and receives it', async () => {
  const { owner } = server;
  const contact = await addContact('Parviz');
  const invoice = await sell(contact, 3000);
  const items = Array(3).fill({ date: day });
  const row = await running({ contact, invoices: [invoice], items });
  const asked = async () => {
    const due: any[] = await owner.post('report/getNotPaidInstallments', { days: 8 });
    return due.flatMap(({ agreement, installment }) => (agreement.id === row.id ? [installment.asked] : []));
  };
  const payInvoice = (amount: number) => () =>
    owner.post('receipt/save', { dateTime: day, invoice, transactions: [byBank(cast.bank, amount)] });
  const payInterest = (amount: number) => () => {
    const sent = receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)]);
    return owner.post('receipt/save', { ...sent, installment: { id: row.items[2].id } });
  };
  // All instalments were due on `day` and the end comes later, so no interest is waived and 3900
  // stay open. Money paid on the invoice itself lowers that, but while 2000 of the invoice are
  // open the agreement lists nothing and takes no payment.
  await addUp(contact, row, [
    ['cancelled', () => post('cancel', { agreementId: row.id, date: later }), [3900, 0, 3900]],
    ['a part of the invoice', payInvoice(1000), [2900, 0, 2900]],
  ]);
  expect([await asked(), await refused('changeInstallmentStatus', payment(row, 3))]).toEqual([
    [],
    '400 Canceled-Agreement-Is-Over',
  ]);
  await addUp(contact, row, [['the rest of it', payInvoice(2000), [900, 0, 900]]]);
  // The 3000 for the invoice cover 1300, 1300 and 400 of the instalments. What is left is 900 of
  // the third, which is exactly the interest, and it appears as one entry.
  expect(await asked()).toEqual([900]);
  await addUp(contact, row, [['a part of the interest', payInterest(400), [500, 0, 500]]]);
  expect(await asked()).toEqual([500]);
  // Money that names no instalment stands on the account, and pays the interest all the same.
  const other = await receive(contact, 500);
  expect(await asked()).toEqual([]);
  await owner.post('receipt/delete', [other.id]);
  // The 500 without an instalment are deleted, so the interest is open again. The 700 that follow
  // bring 200 more than that, and these are shown as overpaid while nothing more is asked for.
  expect(await get(row)).toMatchObject({ overpaid: 0 });
  await addUp(contact, row, [['the rest of that and 200 more', payInterest(700), [-200, 0, 0]]]);
  expect(await get(row)).toMatchObject({ overpaid: 200 });
});

it('asks for that interest also once an invoice that was paid on account is marked as paid', async () => {
  const { owner } = server;
  const contact = await addContact('Parvin');
  const invoice = await sell(contact, 3000);
  const row = await running({ contact, invoices: [invoice], items: Array(3).fill({ date: day }) });
  const mark = (paid: boolean) => () => owner.post('sales/changePaidStatus', { idList: [invoice.id], paid });
  const payInterest = () => {
    const sent = receiptBody('receipt', contact, 400, [byBank(cast.bank, 400)]);
    return owner.post('receipt/save', { ...sent, installment: { id: row.items[2].id } });
  };
  const paySurplus = () => post('changeInstallmentStatus', { ...payment(row, 1), surplusOf: row.items[0].id });
  // The 3000 arrive without naming the invoice, so the account falls to 900 while the agreement
  // still asks for 3900. Marking the invoice as paid is what makes it ask for the interest alone.
  await addUp(contact, row, [
    ['cancelled', () => post('cancel', { agreementId: row.id, date: later }), [3900, 0, 3900]],
    ['paid on account', () => receive(contact, 3000), [900, 0, 3900]],
    ['marked', mark(true), [900, 0, 900]],
    ['a part of the interest', payInterest, [500, 0, 500]],
    ['an instalment that the invoice’s money pays', paySurplus, [500, 0, 500]],
  ]);
  expect(await owner.get(`sales/get/${invoice.id}`)).toMatchObject({ paid: true, byInstallments: 0 });
  // Without the mark the agreement asks for the price again: 3900 - 400 = 3500. The first
  // instalment had been paid from the invoice's money and opens with it, while the account does
  // not move.
  await addUp(contact, row, [['no longer marked', mark(false), [500, 0, 3500]]]);
  expect((await get(row)).items[0].paid).toBe(false);
});

// The last of the file: it closes the year.
it('goes on in the next year, leaves the closed one alone, and loses what happened in a year that is deleted', async () => {
  // One agreement that goes on, one that has ended and one draft, to be taken over the turn of the
  // year.
  const [row, ended, draft] = [await running(), await running(), await post('save', body())];
  await post('changeInstallmentStatus', payment(row, 1, true, (await receive()).id));
  await post('cancel', { agreementId: ended.id, date: day });
  // This cheque comes by a receipt for the third instalment and isn't one of the agreement's own.
  // The next year gets a copy of it, and that copy bounces there further down.
  const byItsCheck = { installment: { id: row.items[2].id } };
  const check = byCheck(1300, { payer: cast.ali });
  await server.owner.post('receipt/save', receiptBody('receipt', cast.ali, 1300, [check], byItsCheck));
  const byChecks = await running({ paymentMethod: InstallmentPaymentMethod.Check });
  // Money that came for an instalment, and a mark for the rest of it.
  const receiveFor = (client: TestServer['owner'], { items }: Stored, amount: number, dateTime = day) =>
    client.post(
      'receipt/save',
      receiptBody('receipt', cast.ali, amount, [byBank(cast.bank, amount)], { dateTime, installment: items[0] }),
    );
  const [markedThen, markedBefore, waivedNothing, whole, wholeToo, settled, bySurplus, partly] = [
    await running(),
    await running(),
    await running(),
    await running(),
    await running(),
    await running(),
    await running(),
    await running(),
  ];
  // A cheque that brings more than its instalment pays a part of another one.
  const [first, , last] = bySurplus.items;
  // The 2600 pay the first instalment and bring 1300 beyond it, and the last one gets 100 of its
  // own. When the cheque bounces in the next year, only those 100 may be left.
  for (const [amount, by, installment] of [
    [2600, byCheck(2600, { payer: cast.ali }), first],
    [100, byBank(cast.bank, 100), last],
  ])
    await server.owner.post('receipt/save', receiptBody('receipt', cast.ali, amount, [by], { installment }));
  // receiveFor pays the first item it is given, so with the first one cut off this goes to the
  // second: 1400 for 1300, or 100 beyond it. The first then gets 1000.
  await receiveFor(server.owner, { ...partly, items: partly.items.slice(1) }, 1400);
  await receiveFor(server.owner, partly, 1000);
  // 300 come, the mark stands for the other 1000, and then the 300 go. The instalment enters the
  // next year open for 300, which a receipt of that year pays below.
  const part = await receiveFor(server.owner, markedBefore, 300);
  await post('changeInstallmentStatus', payment(markedBefore, 1));
  await server.owner.post('receipt/delete', [part.id]);
  // By 1 September all three instalments are due, so this cancellation has no interest left to
  // waive.
  await post('cancel', { agreementId: waivedNothing.id, date: '2026-09-01T00:00:00' });
  for (const one of [whole, wholeToo])
    for (const number of [1, 2, 3]) await post('changeInstallmentStatus', payment(one, number));
  await post('settle', { agreementId: settled.id, amount: settled.remainingAmount, date: day });
  const all = [row, ended, draft, markedThen, markedBefore, waivedNothing, whole, wholeToo, settled, bySurplus, partly];
  // Takes a picture of all these agreements as the closed year leaves them. The mark is blanked,
  // since it may differ although nothing else does. After the new year is deleted the same picture
  // must come out again.
  const stored = () => Promise.all(all.map(async (one) => ({ ...(await get(one)), stateMark: '' })));
  const before = await stored();
  // A draft whose invoice was paid in part since.
  const invoice = await sell(cast.sara, 3000);
  const outdated = await post('save', body({ invoices: [invoice] }));
  await server.owner.post('receipt/save', { dateTime: day, invoice, transactions: [byBank(cast.bank, 1000)] });
  const other = await sell(cast.sara, 3000);
  const older = await post('save', body({ invoices: [other] }));
  await server.owner.post('receipt/save', { dateTime: day, invoice: other, transactions: [byBank(cast.bank, 1000)] });
  const written = await get(outdated);
  const buyer = await addContact('Omid');
  const bought = await sell(buyer, 3000);
  const settledFor = {
    agreementId: (await running({ contact: buyer, invoices: [bought] })).id,
    amount: 2000,
    date: day,
  };
  await post('settle', settledFor);
  await sell(buyer, 800);
  await receive(buyer, 1900);
  // What we owe him for a purchase pays nothing of it, unless that is set off.
  await server.owner.post('bill/saveApproved', invoiceBody(buyer, [invoiceLine(cast.service, 1, 5000)]));
  const closing = closingBody({ createContactBalanceDocument: false });
  // A second client for the same owner that works in the new year. server.owner goes on working in
  // the closed one, so both can be read side by side.
  const next = server.owner.inYear((await server.owner.post('closeFinancialYear/close', closing)).key);
  const awaited = async () => (await server.owner.get(`sales/get/${bought.id}`)).awaitsInstallments;
  expect(await awaited()).toBe(1);
  const lastPart = receiptBody('receipt', buyer, 100, [byBank(cast.bank, 100)], { dateTime: '2027-04-01T00:00:00' });
  await next.post('receipt/save', lastPart);
  expect(await awaited()).toBe(0);

  // A draft of the closed year can't be changed in the next one. The draft whose invoice was paid
  // in part is the exception: it can't be begun as it stands, so it has to be open to changes.
  expect(await next.get(`installment/allowModify/${draft.id}`)).toBe(false);
  expect(await refused('setInProgress', outdated, next)).toBe('400 Agreement-Invoices-Have-Changed');
  expect(await next.get(`installment/allowModify/${outdated.id}`)).toBe(true);
  const added = await sell(cast.sara, 500, next, { dateTime: '2027-04-01T00:00:00' });
  // Of the 3000, 1000 were paid, and a sale of 500 is added: 2000 + 500 make the loan of 2500.
  // Dropping the first item leaves two, to go with the count of 2.
  const anew = { invoices: [invoice, added], loan: 2500, installmentCount: 2, items: written.items.slice(1) };
  await next.post('installment/save', { ...written, ...anew });
  await next.post('installment/setInProgress', outdated);
  expect(await get(outdated)).toMatchObject({ status: InProgress, loan: 2500 });
  await next.post('installment/save', { ...older, loan: 2000 });
  await next.post('installment/setInProgress', older);
  // As an older version has left it.
  server.db.run("UPDATE installmentAgreement SET formerDrafts = '[]' WHERE id = ?", older.id);
  expect(await refused('changeInstallmentStatus', payment(row, 1, false), next)).toMatch(/Receipt-In-Closed-Year/);
  expect(await refused('setInProgress', ended, next)).toBe('400 Agreement-Ended-In-Closed-Year');
  expect(await refused('delete', [draft.id], next)).toBe('400 Agreement-Of-Closed-Year');
  expect(await refused('save', { ...row, date: later }, next)).toBe('400 Agreement-Day-Is-Booked');

  const date = '2027-04-01T00:00:00';
  const sent = receiptBody('receipt', cast.ali, 1300, [byBank(cast.bank, 1300)], { dateTime: date });
  await next.post(
    'installment/changeInstallmentStatus',
    payment(row, 2, true, (await next.post('receipt/save', sent)).id),
  );
  // Finds the copies of Ali's cheques that the new year began with. Those of an agreement are left
  // out by agreementId, so the ones that came by receipts remain: 1300 for the third instalment,
  // and 2600 for two at once.
  const copies = server.db.all<{ checkId: number }>(
    'SELECT id AS checkId FROM "check" WHERE year = 2 AND payerId = ? AND agreementId = 0',
    cast.ali.id,
  );
  for (const copy of copies) await next.post('receivedCheck/refund', { ...copy, dateTime: date });
  expect((await get(row)).items[2]).toMatchObject({ paid: false, received: 0 });
  // The bounced 2600 take their surplus along, and the last instalment falls back to the 100 of
  // its own receipt.
  expect((await get(bySurplus)).items[2]).toMatchObject({ paid: false, received: 100 });
  await next.post('installment/settle', { agreementId: row.id, amount: 1000, date });
  const rest = receiptBody('receipt', cast.ali, 1000, [byBank(cast.bank, 1000)], { dateTime: date });
  await next.post('receipt/save', { ...rest, installment: ended.items[0] });
  // The cancellation on `day` had waived all interest, so the first instalment is paid by 1000 and
  // the other two leave 2000.
  expect(await get(ended)).toMatchObject({ paidCount: 1, remainingAmount: 2000 });
  // In the new year these are begun, or run again, from each state the old year had left: draft,
  // cancelled, paid in full and settled early. All of it has to vanish with that year.
  for (const one of [draft, waivedNothing, whole, wholeToo, settled]) await next.post('installment/setInProgress', one);
  await next.post('installment/cancel', { agreementId: wholeToo.id, date });
  await next.post('installment/changeInstallmentStatus', payment(whole, 2, false));
  await next.post('installment/save', body({ date }));
  await next.post('receipt/delete', [(await receiveFor(next, partly, 200, date)).id]);
  await receiveFor(next, markedBefore, 300, date);
  expect((await get(markedBefore)).items[0]).toMatchObject({ paid: true });
  const lowered = await receiveFor(next, markedThen, 300, date);
  await next.post('installment/changeInstallmentStatus', { ...payment(markedThen, 1), payDate: '2027-03-21T00:00:00' });
  await next.post('receipt/save', {
    ...receiptBody('receipt', cast.ali, 100, [byBank(cast.bank, 100)], { dateTime: date }),
    id: lowered.id,
  });
  // 300 had come when the mark was set, so it stands for 1000. The receipt is then lowered to 100,
  // which makes 1100 and leaves the instalment open for 200.
  expect((await get(markedThen)).items[0]).toMatchObject({ paid: false, received: 1100 });
  expect([bookedFor(row).length, bookedFor(draft).length]).toEqual([2, 1]);

  const renamed = byChecks.items.map((item) => ({ ...item, checkNumber: 'new', date }));
  await next.post('installment/save', { ...byChecks, items: renamed });
  const sources = server.db.all('SELECT sourceType FROM "check" WHERE year = 2 AND agreementId = ?', byChecks.id);
  // Renaming the cheques in the new year must keep them as the opening entries of that year.
  // Written as new ones, they would be booked a second time beside what was carried over.
  expect(sources).toEqual(byChecks.items.map(() => ({ sourceType: DocumentType.Opening })));

  // The report of the new year begins with what the closed one has left to be paid.
  const due = async (start: string) => {
    const asked = { start, end: '2027-12-01T00:00:00' };
    const rows: any[] = await next.post('installment/getInstallmentReport', asked);
    return rows.flatMap((one) => (one.agreement.id === ended.id ? one.installment.number : []));
  };
  // Starting on the first day of the year, the report has the two instalments that the closed year
  // left unpaid. One day later it has neither, since they are brought in on that first day alone.
  expect([await due('2027-03-21T00:00:00'), await due('2027-03-22T00:00:00')]).toEqual([[2, 3], []]);
  const { list } = await next.post('search/search', { terms: String(ended.number) });
  expect(list).toContainEqual(expect.objectContaining({ type: 'installmentAgreement', id: ended.id }));

  await next.post('financialYear/deleteYear');
  // With the year go its receipts, marks, bounced cheques, settlements and corrected terms. Each
  // agreement must be back where the picture had it, and the redrafted one must have its old loan
  // and all three instalments again.
  expect(await stored()).toEqual(before);
  expect((await get(byChecks)).items).toEqual(byChecks.items);
  expect({ ...(await get(outdated)), stateMark: '' }).toEqual({ ...written, stateMark: '' });
  for (const { id } of [invoice, other])
    expect(await server.owner.get(`sales/get/${id}`)).toMatchObject({ remaining: 2000, paid: false });
});
