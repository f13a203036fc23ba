/*
 * Drives a test server through its HTTP calls to see what becomes of customers' online payments
 * when the books under them change: restored from a backup, copied, or cut by a deleted year. Each
 * test starts from a fresh server whose gateway is connected and whose online money goes to one
 * bank account. Payments run as a payer would make them: a member makes a link, `pay` starts and
 * settles the payment without a sign-in, and the function it returns opens the payer's page again
 * later. The outcome is read from the bank balance, the receipts and that page.
 */
import { rmSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { hashPassword } from '../../signin/passwords';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { closingBody } from '../year-end/testing';

const password = 'secret-1';
let server: TestServer;
let owner: TestClient;
let traders: Awaited<ReturnType<typeof addTraders>>;
let bank: { id: number };

beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  // Without a WHERE this sets the hash for every user, so that the calls that send `password`, to
  // restore or to copy, are accepted.
  server.services.accounts.run('UPDATE user SET passwordHash = ?', await hashPassword(password));
  traders = await addTraders(owner);
  bank = await owner.post('bank/save', { name: 'Online', currency: 'IRR' });
  // The bank must exist before the setting names it: `startPayment` reads the online bank without
  // a check for none.
  await owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: true, onlineInvoiceBank: bank });
  await connect();
});
afterEach(() => server.close());

async function connect() {
  const { url } = await owner.post('payPing/getAttachUrl', { returnUrl: 'http://localhost:80/' });
  await follow(url, 'allow');
}

/**
 * The query is cut off before the ending is added. The raw answer is returned because `pay` needs
 * its headers.
 */
const follow = (url: string, ending: string) =>
  server.app.inject({ method: 'POST', url: `${url.split('?')[0]}/${ending}` });
/**
 * Sends no member's session. A refusal comes back as text instead of an object, so `toMatchObject`
 * fails on it.
 */
const visit = async (path: string, payload?: object) => {
  const answer = await server.app.inject({ method: payload ? 'POST' : 'GET', url: `/api/public/${path}`, payload });
  return answer.statusCode === 200 ? answer.json() : answer.body;
};

/** Pays what a link asks for, and answers what the payer's page says whenever he or she opens it again. */
async function pay(page: 'invoice' | 'payment', key: string) {
  const start = page === 'invoice' ? 'startInvoicePayment' : 'startOnlinePayment';
  // With no amount sent, that of the link counts. The callback must be exactly the address of the
  // page for this key, or `startPayment` refuses it.
  const { url } = await visit(start, { key, amount: null, callbackUrl: `http://localhost/public/${page}/${key}` });
  const { location } = (await follow(url, 'paid')).headers;
  // The way back ends in `?success=` and the reference, so the part after the equals sign is what
  // `afterPayment` looks up.
  return () => visit(`${page}/${key}?reference=${location!.split('=')[1]}`);
}
const addSale = (more = {}) =>
  owner.post('sales/saveApproved', invoiceBody(traders.customer, [invoiceLine(traders.service, 1, 50_000)], more));
const linkOf = async ({ id }: { id: number }) =>
  (await owner.post('sales/getPermanentLinkKey', { id, enablePayment: true })).link as string;
const askFor = async (amount: number) =>
  (await owner.post('receipt/getOnlinePaymentKey', { contactId: traders.customer.id, amount, projectId: 0, days: 9 }))
    .key as string;

/**
 * Only the size of the balance is compared, not its sign. Another client reads the same account in
 * another year or in a copy.
 */
const inBank = async (client = owner) => Math.abs((await client.get(`bank/get/${bank.id}`)).balance);
const receipts = async (client = owner) => (await client.post('receipt/list', {})).data;
/**
 * `place` is the position in the server's list of backups, 0 being the first.
 */
async function restore(place = 0, client = owner) {
  const { key: backupKey, type } = (await client.get('business/backupList'))[place];
  await client.post('business/restore?', { backupKey, type, password });
}

it('keeps what customers have paid since a backup, once, and asks them for it no more', async () => {
  const draft = await owner.post(
    'sales/saveDraft',
    invoiceBody(traders.customer, [invoiceLine(traders.service, 1, 7000)]),
  );
  // The backup knows this sale as unpaid and the 7000 as a mere draft; the last sale of 50,000 it
  // doesn't know at all. Together 7000 + 50,000 + 50,000 = 107,000.
  const sale = await addSale();
  await owner.post('business/backup');
  const openPage = await pay('invoice', await linkOf(sale));
  await owner.post('sales/saveApproved', draft);
  await pay('invoice', await linkOf(draft));
  await pay('invoice', await linkOf(await addSale()));
  // Somebody corrects the text by which the bank names the payment.
  const [, , first] = await receipts();
  const { transactions, ...rest } = await owner.get(`receipt/get/${first.id}`);
  // With the text changed, a payment can't be recognised by its bank reference alone; it would be
  // missed or booked twice.
  await owner.post('receipt/save', { ...rest, transactions: [{ ...transactions[0], reference: 'Slip 7' }] });
  expect(await inBank()).toBe(107_000);

  await restore();
  expect(await inBank()).toBe(107_000);
  expect(await openPage()).toMatchObject({ paymentArrived: true, paidOnAccount: false, invoice: { paid: true } });
  expect(await receipts()).toHaveLength(3);
  // A second restore must not add the payments again to those that the first one booked.
  await restore(1);
  expect(await inBank()).toBe(107_000);
});

it('books money again in a currency and an account that the backup has not', async () => {
  await owner.post('business/backup');
  // Both the currencies and the second account come after the backup, so the restored books lack
  // them until the payment is booked again.
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD,IRT' });
  const onlineInvoiceBank = await owner.post('bank/save', { name: 'Online', currency: 'IRT' });
  await owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: true, onlineInvoiceBank });
  await pay('invoice', await linkOf(await addSale({ currency: 'IRT', currencyRate: 10 })));
  // `inBank` would read the IRR account of the setup, which stays at 0 here, so the whole list is
  // compared.
  const banks = async () => (await owner.get('bank/list')).map(({ currency, balance }: any) => [currency, balance]);
  const before = await banks();
  expect(before).toEqual([
    ['IRR', 0],
    ['IRT', expect.any(Number)],
  ]);
  await restore();
  expect(await banks()).toEqual(before);
});

it('lets a payment stay out whose receipt was deleted, unless nobody can tell any more', async () => {
  await owner.post('business/backup');
  const openPage = await pay('payment', await askFor(5000));
  await pay('payment', await askFor(3000));
  const given = (await receipts()).find(({ amount }: any) => amount === 5000);
  await owner.post('receipt/delete', [given.id]);
  await restore();
  expect(await inBank()).toBe(3000);
  // `afterPayment` reports a deletion when the payment still names a receipt that is gone, so the
  // restored books must keep that trace.
  expect(await openPage()).toMatchObject({ paymentArrived: true, paymentDeleted: true });

  const { file } = server.services.businesses.open(owner.business)!;
  server.services.businesses.close();
  // The deletion of the 5000 was recorded in this file only, so both payments return: 5000 + 3000
  // = 8000. The path is read before closing, and the file is closed before it is removed.
  rmSync(file);
  await restore(1);
  expect(await inBank()).toBe(8000);
});

it('books the payments of a deleted year in the one before, and tells their payers nothing else', async () => {
  const { customer: contact } = traders;
  const terms = { loan: 8000, installmentCount: 1, installmentPeriod: 30, installmentAmount: 8000, contact };
  const items = [{ number: 1, date: '2026-06-01T00:00:00', amount: 8000 }];
  const { id: agreementId } = await owner.post('installment/save', { date: '2026-05-01T00:00:00', ...terms, items });
  await owner.post('installment/setInProgress', { id: agreementId });
  const { key } = await owner.post('installment/getPublicUrl', { agreementId });
  // The payment below is made after the year-end, so its receipt belongs to the new year, which is
  // deleted later.
  const next = owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
  const [item] = (await visit(`installmentAgreement/${key}`)).agreement.items;
  const openPage = await pay('payment', (await visit(`getInstallmentPaymentKey/${key}/${item.id}`)).key);
  expect(await inBank(next)).toBe(8000);
  // As an older version has left it. A copy has no orders either, and keeps its own money.
  server.services.accounts.run('DELETE FROM paidOrder');
  server.db.exec('ALTER TABLE onlinePayment DROP COLUMN receiptId');
  // The next call has to open the file again and meets the table without its column, which must be
  // back before `openPage` asks for `receiptId`.
  server.services.businesses.close();
  await next.post('business/makeCopy', { name: 'Copy', password, copyUsers: false });
  const copy = (await owner.get('business/list')).at(-1).business.key;
  // The key of a year contains that of its business, so swapping the latter gives the same year in
  // the copy.
  await owner.inYear(next.year.replace(owner.business, copy)).post('financialYear/deleteYear');
  expect([await inBank(next), await inBank(owner.inYear(`${copy}y1`))]).toEqual([8000, 8000]);

  await next.post('financialYear/deleteYear?asksFirst=true'); // No colleague has recorded anything.
  expect(await inBank()).toBe(8000);
  // The moved receipt must still pay the instalment: `isOnAccount` would be true if it had lost
  // its tie to it.
  expect(await openPage()).toMatchObject({ paymentArrived: true, isOnAccount: false, paid: true });
  // An array must match in length too, so this also shows that the money was booked only once.
  expect(await receipts()).toMatchObject([{ amount: 8000, dateTime: expect.stringMatching(/^2026|^2027-03-20/) }]);
  await owner.post('receipt/delete', [(await receipts())[0].id]);
  expect(await openPage()).toMatchObject({ paymentArrived: true, paymentDeleted: true, paid: false });
});

it('leaves the gateway as it is when a backup is restored, and connects no copy to it', async () => {
  const setting = async (client = owner) => {
    const { payPingAttached, onlineInvoiceCredit } = await client.get('setting/getInvoiceSetting');
    return [payPingAttached, onlineInvoiceCredit];
  };
  await owner.post('business/backup');
  await pay('payment', await askFor(1000));
  await owner.post('payPing/detach', {});
  await restore();
  // The payment has used one credit of 200, and the detaching came after the backup. Taking the
  // setting from the backup would give true and 200 instead.
  expect(await setting()).toEqual([false, 199]);

  await connect();
  await restore();
  expect(await setting()).toEqual([true, 200]);
  await owner.post('business/makeCopy', { name: 'Copy', password, copyUsers: false });
  const copy = (await owner.get('business/list')).at(-1).business.key;
  expect([await setting(owner.inYear(`${copy}y1`)), await setting()]).toEqual([
    [false, 0],
    [true, 200],
  ]);

  // Nobody can tell any more whether the account of the backup was disconnected since.
  await owner.post('business/backup');
  const { file } = server.services.businesses.open(owner.business)!;
  server.services.businesses.close();
  // With the current file gone, the backup's own word that it was connected isn't believed, and
  // the credit falls to 0.
  rmSync(file);
  await restore();
  expect(await setting()).toEqual([false, 0]);
});
