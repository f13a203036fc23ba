/*
 * Plays a payer who holds a link and sends no session with it, by injecting requests into the
 * public pages, and checks the outcome through the owner's client and by SQL. A payment runs in
 * one path: the owner makes a key, a start call answers with the gateway's address, following that
 * address redirects back with a reference, and the page read with that reference tells what became
 * of the money. One server, one business and one pair of traders serve the tests, which run in
 * order and leave their records behind. So a test compares with a value read before, or makes a
 * contact of its own, and puts back the settings, roles, years or clock that others depend on.
 */
import { afterAll, expect, it } from 'vitest';
import {
  AccountType,
  CheckStatus,
  ReceiptTransactionType,
  ReceiptType,
  SmsFilterType,
  UserType,
} from '../../../common/enums';
import { toDay } from '../../../common/wire-date';
import { accountOf } from '../../kinds/account';
import { invoiceSetting } from '../../kinds/settings';
import { addDays } from '../../ledger/periods';
import { readBusiness, updateBusiness } from '../../store/business';
import { hashOfKey } from '../../store/public-links';
import { testServer } from '../../testing';
import { translators } from '../../texts';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { byBank, receiptBody } from '../treasury/testing';

const server = await testServer();
const { owner, app, services } = server;
afterAll(() => server.close());

const { customer, vendor, goods, service } = await addTraders(owner);
const bank = await owner.post('bank/save', { name: 'Online', currency: 'IRR' });
/**
 * A payload alone decides the method: with one the request is a POST, without one a GET. No
 * headers are passed, so nothing but the key in the path or payload can identify the caller.
 */
const visit = (path: string, payload?: object) =>
  app.inject({ method: payload ? 'POST' : 'GET', url: `/api/public/${path}`, payload });
/**
 * Gives parsed JSON for status 200 and the raw body for any other, so a refusal can be compared as
 * a plain string such as 'Invalid-Key'. Destructuring a refusal yields undefined instead of
 * throwing, so a failed start shows only in a later step.
 */
const read = async (path: string, payload?: object) => {
  const answer = await visit(path, payload);
  return answer.statusCode === 200 ? answer.json() : answer.body;
};
/**
 * Cuts the query off the gateway's address and adds the outcome as a last path segment, so that
 * ".../x?y=1" with 'paid' becomes ".../x/paid". It stands for what the visitor does at the
 * gateway: 'allow' connects an account, 'paid' and 'canceled' end a payment.
 */
const follow = (url: string, ending: string) => app.inject({ method: 'POST', url: `${url.split('?')[0]}/${ending}` });
/**
 * Builds the callback address that the start calls need. It has to be the page of the very key
 * that is being paid, since an address on another host is refused with 'Invalid-Data'.
 */
const page = (name: string, key: string) => `http://localhost/public/${name}/${key}`;

// Both steps are needed before a page offers payment: the setting switches it on and names the
// bank that receives the money, and the next line connects the owner's gateway account. They run
// while the file loads, so tests begin with payment possible.
await owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: true, onlineInvoiceBank: bank });
await follow((await owner.post('payPing/getAttachUrl', { returnUrl: 'http://localhost:80/' })).url, 'allow');

/**
 * Approves a new sale of 10 x 1200 = 12,000 to the shared customer and makes its permanent link.
 * With enablePayment false the link opens the invoice but starts no payment.
 */
async function sell(enablePayment = true) {
  const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 10, 1200)]));
  return { sale, key: (await owner.post('sales/getPermanentLinkKey', { id: sale.id, enablePayment })).link as string };
}
/**
 * Makes a key for the shared customer's statement. Sales of earlier tests stand on it too, so
 * counts and balances read from it have to be compared with what they were before.
 */
const statementKey = async (showOtherAccounts = false) =>
  (await owner.post('contact/getContactCardKey', { contactId: customer.id, days: 1, showOtherAccounts })).key as string;
/**
 * Makes a request for payment addressed to the vendor, not the customer, which keeps its money off
 * the customer's invoices. An amount of 0 leaves the choice to the payer; another amount is fixed
 * by the link.
 */
const paymentKey = async (amount: number) =>
  (await owner.post('receipt/getOnlinePaymentKey', { contactId: vendor.id, amount, projectId: 0, days: 1 }))
    .key as string;
/**
 * Saves a list that is active and whose dates span a century. The given fields are spread last, so
 * a test can end it, switch it off or choose its columns by naming just those.
 */
const priceList = (more: object) =>
  owner.post('priceListPage/save', {
    name: 'List',
    title: 'List',
    active: true,
    startDate: '2020-01-01T00:00:00',
    endDate: '2120-01-01T00:00:00',
    products: [goods, service],
    ...more,
  });
/**
 * Drops the sign of the balance, so that money coming in shows as a rise. Other tests book to the
 * same bank, so only the difference between two readings means anything.
 */
const inBank = async () => Math.abs((await owner.get(`bank/get/${bank.id}`)).balance);

it('books the payment of an invoice once, however often the gateway comes back', async () => {
  const credit = async () => (await owner.get('setting/getInvoiceSetting')).onlineInvoiceCredit;
  const before = await credit();
  const { sale, key } = await sell();
  // Clears what is still noted of gateway payments, so that the one row read below is surely the
  // order started here.
  services.accounts.run('DELETE FROM payment');
  const start = (amount: number) => read('startInvoicePayment', { key, amount, callbackUrl: page('invoice', key) });
  // The page sends the amount it showed. 11,000 differs from the 12,000 that is owed, so the start
  // is refused before anybody gets to the gateway.
  expect(await start(11_000)).toBe('Invoice-Amount-Has-Changed');
  const { url } = await start(12_000);
  const [order] = services.accounts.all<Record<string, string>>('SELECT * FROM payment');
  // The order is kept in tomans, ten rials each, while the books count rials: 12,000 rials make
  // 1200.
  expect(order['amount']).toBe(1200);
  expect((await follow(url, 'paid')).headers.location).toMatch(/\/public\/invoice\/.*\?success=\d{12}$/);
  await follow(url, 'paid');
  // As after a stop between the receipt and the gateway's own note.
  services.accounts.run('INSERT INTO payment VALUES (?, ?, ?, ?, ?, ?, ?)', ...Object.values(order));
  // The row was put back as it stood before the payment, so the gateway's note can't show that the
  // money is booked already. The receipt itself has to prevent a second booking, and the payer is
  // still redirected to his page.
  expect((await follow(url, 'paid')).statusCode).toBe(303);

  // Three returns as paid leave 12,000 and one receipt; booked each time, it would have been
  // 36,000.
  expect(await owner.get(`sales/get/${sale.id}`)).toMatchObject({ paidAmount: 12_000, paid: true });
  expect(await read(`invoice/${key}`)).toMatchObject({
    enablePayment: false,
    receipts: [{ amount: 12_000, transactions: [{ bank: { name: 'Online' } }] }],
  });
  // Credit is used up by booked payments, not by returns from the gateway, so it falls by one for
  // all three.
  expect(await credit()).toBe(before - 1);
});

it('tells who may connect the gateway when its credit is used up, and customers that they can not pay', async () => {
  const notices = (client = owner) => client.get('notification/getBusinessNotifications');
  const [paid, unpaid] = [await sell(), await sell()];
  // Writes the credit straight into the stored setting and bypasses the owner's requests, so that
  // a test can begin with any amount left.
  const credit = (onlineInvoiceCredit: number) =>
    invoiceSetting.set({ db: server.db, business: readBusiness(server.db, owner.business) }, { onlineInvoiceCredit });
  // With one left, the business can take one more payment. Paying the first sale brings the credit
  // to 0, and then the page of the second, still unpaid, stops offering payment.
  credit(1);
  expect(await notices()).toEqual([]);
  await follow(
    (await read('startInvoicePayment', { key: paid.key, callbackUrl: page('invoice', paid.key) })).url,
    'paid',
  );
  expect(await read(`invoice/${unpaid.key}`)).toMatchObject({ enablePayment: false });
  expect(await notices()).toMatchObject([{ text: expect.stringContaining('پی‌پینگ را قطع و دوباره متصل کنید') }]);
  // The notice goes to those who can act on it: the owner reads how to connect the gateway again,
  // a plain member gets nothing.
  expect(await notices(server.member())).toEqual([]);
  // Later tests pay through the same business, so the credit has to be filled up again.
  credit(200);
});

it('takes no money for the account of a former admin, and tells those who remain', async () => {
  const admin = server.member();
  // Changes the role in the accounts database directly. The gateway stays connected by this member
  // throughout, so what changes below comes from the role alone.
  const become = (userType: UserType) =>
    services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', userType, admin.userId);
  become(UserType.Admin);
  const connect = async (client: typeof owner) =>
    follow((await client.post('payPing/getAttachUrl', { returnUrl: 'http://localhost:80/' })).url, 'allow');
  const { key } = await sell();
  // Looks from three sides at once: whether the payer is offered payment, whether the owner sees
  // the gateway as attached, and how many notices the owner has. They have to change together, or
  // payers would be turned away with nobody told.
  const state = async () => [
    (await read(`invoice/${key}`)).enablePayment,
    (await owner.get('setting/getInvoiceSetting')).payPingAttached,
    (await owner.get('notification/getBusinessNotifications')).length,
  ];
  await connect(admin);
  expect(await state()).toEqual([true, true, 0]);
  become(UserType.Accountant);
  expect(await state()).toEqual([false, false, 1]);
  // Made admin again before he quits, so that the second refusal comes from his leaving and not
  // from the lower role.
  become(UserType.Admin);
  await admin.inYear(admin.business).post('business/quit');
  expect(await state()).toEqual([false, false, 1]);
  // Connecting the owner's account ends the notice, and also gives the following tests a gateway
  // that works.
  await connect(owner);
  expect(await state()).toEqual([true, true, 0]);
});

it('says of an invoice whose year is closed that it stands on the account', async () => {
  const { key } = await sell();
  expect(await read(`invoice/${key}`)).toMatchObject({ enablePayment: true, isOnAccount: false });
  // Closes the years in the database without the steps of a real closing. The invoice is then no
  // longer payable by itself and drops out of the statement's count of unpaid sales.
  server.db.run('UPDATE financialYear SET closed = 1');
  expect(await read(`invoice/${key}`)).toMatchObject({ enablePayment: false, isOnAccount: true });
  expect((await read(`contact/${await statementKey()}`)).card).toMatchObject({ salesInvoiceCount: 0 });
  // The year is opened again, as the tests below go on selling in it.
  server.db.run('UPDATE financialYear SET closed = 0');
});

it('keeps on the account what was on its way for an invoice that went into an agreement, and says so', async () => {
  const { sale, key } = await sell();
  // The payment has to be started first. The agreement made on the next line takes over the 12,000
  // while the payer is at the gateway, and an invoice within an agreement is no longer paid
  // directly.
  const { url } = await read('startInvoicePayment', { key, callbackUrl: page('invoice', key) });
  await lend({ contact: customer, invoices: [sale], loan: 12_000 });
  const { location } = (await follow(url, 'paid')).headers;
  // The location ends in "?success=" and the reference, so the part after the equals sign is the
  // reference itself. The page reads it to tell this payer about his own payment: the invoice got
  // 0 of it, and the 12,000 stays with the instalments.
  expect(await read(`invoice/${key}?reference=${location!.split('=')[1]}`)).toMatchObject({
    paidOnAccount: true,
    invoice: { paidAmount: 0, byInstallments: 12_000 },
  });
});

it('says to who comes back from the gateway that his payment was deleted since', async () => {
  const { key } = await sell();
  const { url } = await read('startInvoicePayment', { key, callbackUrl: page('invoice', key) });
  const { location } = (await follow(url, 'paid')).headers;
  const opened = `invoice/${key}?reference=${location!.split('=')[1]}`;
  expect(await read(opened)).toMatchObject({ paymentDeleted: false, invoice: { paid: true } });
  // The newest receipt is the one that the gateway's return has just booked, since ids grow and
  // nothing was saved in between.
  const { id } = server.db.get<{ id: number }>('SELECT max(id) AS id FROM receipt')!;
  await owner.post('receipt/delete', [id]);
  // The reference still proves that the money came, though the receipt is gone. So the page keeps
  // paymentArrived true beside paymentDeleted and shows the invoice as unpaid, instead of claiming
  // that nothing was received.
  expect(await read(opened)).toMatchObject({ paymentArrived: true, paymentDeleted: true, invoice: { paid: false } });
});

it('asks no money for goods that were given back', async () => {
  const { sale, key } = await sell();
  expect(await read(`invoice/${key}`)).toMatchObject({ enablePayment: true });
  const agreed = await sell();
  const { ofAgreement, key: ofInstallment } = await lend({ contact: customer, invoices: [agreed.sale], loan: 12_000 });
  const pages = [`installmentAgreement/${ofAgreement}`, `payment/${ofInstallment}`];
  // Asks both ways into the agreement, its own page and the page of its first instalment, because
  // goods given back must stop payment on both.
  const offers = () => Promise.all(pages.map(async (path) => (await read(path)).enablePayment));
  expect(await offers()).toEqual([true, true]);
  const unpaid = async () => (await read(`contact/${await statementKey()}`)).card.salesInvoiceCount;
  const before = await unpaid();

  await owner.post('sales/changeReturnStatus', { idList: [sale.id, agreed.sale.id], returned: true });
  expect(await read(`invoice/${key}`)).toMatchObject({ enablePayment: false });
  expect(await offers()).toEqual([false, false]);
  // Two sales were marked but the count falls by one: the sale in the agreement is asked for by
  // its instalments and was not among the statement's unpaid sales.
  expect(await unpaid()).toBe(before - 1);

  // A return of all goods says the same as the mark.
  await owner.post('sales/changeReturnStatus', { idList: [agreed.sale.id], returned: false });
  expect(await offers()).toEqual([true, true]);
  const all = [invoiceLine(goods, 10, 1200)];
  // Returns 10 x 1200, the whole sale, after the mark was taken off. The offers must vanish
  // because of the booked return alone.
  await owner.post('salesReturn/saveApproved', invoiceBody(customer, all, { returnOf: agreed.sale.id }));
  expect(await offers()).toEqual([false, false]);
});

it('asks for an invoice less the goods that came back, until their money is given back', async () => {
  const { sale, key } = await sell();
  // Books a return tied to the sale. It can be called again for the same sale, and the quantities
  // then add up.
  const takeBack = (quantity: number) =>
    owner.post(
      'salesReturn/saveApproved',
      invoiceBody(customer, [invoiceLine(goods, quantity, 1200)], { returnOf: sale.id }),
    );
  const asked = async () => {
    const { invoice, enablePayment } = await read(`invoice/${key}`);
    return [invoice.toPay, enablePayment];
  };
  const { id } = await takeBack(4);
  await owner.post('sales/changeReturnStatus', { idList: [sale.id], returned: true });
  // Four of ten came back, so 12,000 - 4 x 1200 = 7200 is left to pay. The sale is also marked as
  // returned, but where the booked return covers just a part, the rest stays payable.
  expect(await asked()).toEqual([7200, true]);
  const start = (amount: number) => read('startInvoicePayment', { key, amount, callbackUrl: page('invoice', key) });
  expect(await start(12_000)).toBe('Invoice-Amount-Has-Changed');
  expect(await start(7200)).toHaveProperty('url');

  const refund = { type: ReceiptTransactionType.Bank, bank, amount: 4800 };
  // Pays the 4800 out against the return and not against the sale. With the money for the returned
  // goods given back, the return no longer lessens what the sale asks for.
  await owner.post('payment/save', { dateTime: '2026-05-02T00:00:00', invoice: { id }, transactions: [refund] });
  expect(await asked()).toEqual([12_000, true]);
  await takeBack(6);
  // The first return is settled by the refund, so only the second counts: 12,000 - 6 x 1200 =
  // 4800.
  expect(await asked()).toEqual([4800, true]);
});

it('leads from the link of a draft to the invoice that was made of it', async () => {
  // Runs once with the draft kept after approval and once with it deleted. The same link has to
  // find the invoice both times, so it can't depend on the draft's record being there.
  for (const deleteDraftInvoiceAfterApprove of [false, true]) {
    await owner.post('setting/updateInvoiceSetting', { separateDraftInvoices: true, deleteDraftInvoiceAfterApprove });
    const draft = await owner.post('sales/saveDraft', invoiceBody(customer, [invoiceLine(goods, 10, 1200)]));
    const { link } = await owner.post('sales/getPermanentLinkKey', { id: draft.id, enablePayment: true });
    // The link was made with payment enabled, yet a draft asks for no money. The offer appears by
    // itself once the invoice is approved.
    expect(await read(`invoice/${link}`)).toMatchObject({ enablePayment: false });
    // Sending the draft's own fields, its id among them, is what ties the approved invoice to the
    // draft; a fresh body would make an unrelated sale.
    const { number } = await owner.post('sales/saveApproved', { ...draft, items: draft.items });
    expect(await read(`invoice/${link}`)).toMatchObject({ enablePayment: true, invoice: { number } });
  }
  await owner.post('setting/updateInvoiceSetting', { separateDraftInvoices: false });
});

it('makes links for payments only that can be made', async () => {
  // The least amount for a request is 1000, so 999 is refused with a message that names the bound.
  // 0 is no amount below it but means that the payer chooses, and it fails next only because
  // online payment is switched off.
  await expect(paymentKey(999)).rejects.toThrow('دست‌کم ۱۰۰۰');
  await owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: false });
  await expect(paymentKey(0)).rejects.toThrow('Online-Payment-Not-Offered');
  await owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: true });
  expect(await paymentKey(0)).toBeTruthy();
});

it('keeps money for an invoice that has gone meanwhile, and books none when the payer gives up', async () => {
  const { sale, key } = await sell();
  const start = async () => (await read('startInvoicePayment', { key, callbackUrl: page('invoice', key) })).url;
  const before = await inBank();
  expect((await follow(await start(), 'canceled')).headers.location).toContain('?error=');
  // Started before the sale is deleted. The payer can't know of the deletion, so his money has to
  // be taken in even though the invoice can no longer be opened.
  const url = await start();
  await owner.post('sales/delete', [sale.id]);
  await follow(url, 'paid');
  // The canceled payment added nothing and the later one its full 12,000, so the total shows both
  // rules at once.
  expect(await inBank()).toBe(before + 12_000);
  expect(await read(`invoice/${key}`)).toBe('Invalid-Key');
});

it('books money whose bank left the settings, or whose bank and payer were deleted, while it was on its way', async () => {
  const [category] = await owner.get('category/list/3');
  const payer = await owner.post('contact/save', { displayName: 'Passing by', category });
  const wallet = await owner.post('bank/save', { name: 'Wallet', currency: 'IRR' });
  const collect = (onlineInvoiceBank: object | null) =>
    owner.post('setting/updateInvoiceSetting', { enableOnlineInvoice: true, onlineInvoiceBank });
  // Asks the gateway for 5000, the amount fixed in the link; the 0 that is sent along has no
  // effect.
  const start = async () => {
    const { key } = await owner.post('receipt/getOnlinePaymentKey', {
      contactId: payer.id,
      amount: 5000,
      projectId: 0,
      days: 1,
    });
    return (await read('startOnlinePayment', { key, amount: 0, callbackUrl: page('payment', key) })).url as string;
  };
  await collect(wallet);
  // Both payments begin while the wallet is the receiving bank. The setting is changed next and
  // the wallet deleted after that, so that it isn't in use when it goes.
  const urls = [await start(), await start()];
  await collect(bank);
  await owner.post('contact/delete', [payer.id]);
  await owner.delete(`bank/delete/${wallet.id}`);
  // One after the other on purpose: the second return must land on the same payer and bank as the
  // first.
  for (const url of urls) expect((await follow(url, 'paid')).headers.location).toContain('?success=');
  const [payers, banks] = [(await owner.post('contact/list', {})).data, await owner.get('bank/list')];
  const balances = [...payers, ...banks]
    .filter(({ displayName, name }) => displayName === 'Passing by' || name === 'Wallet')
    .map(({ balance }) => Math.abs(balance));
  // There must be exactly one contact and one bank by these names, each with 2 x 5000. A second
  // pair for the second payment would make four entries of 5000.
  expect(balances).toEqual([10_000, 10_000]);
});

it('books money on the contact that remains of a payer who was merged while it was on its way', async () => {
  const [category] = await owner.get('category/list/3');
  const add = (displayName: string) => owner.post('contact/save', { displayName, category });
  const [old, twin, main] = [await add('Old name'), await add('Old name, again'), await add('Remaining')];
  const { key } = await owner.post('receipt/getOnlinePaymentKey', {
    contactId: old.id,
    amount: 5000,
    projectId: 0,
    days: 1,
  });
  const { url } = await read('startOnlinePayment', { key, amount: 0, callbackUrl: page('payment', key) });
  // Two merges in a row, old into twin and twin into main. The payment still names the first
  // contact, so it has to be led through both steps to reach the one that remains.
  await owner.post('contact/merge', { mainContactId: twin.id, contactsId: [old.id] });
  await owner.post('contact/merge', { mainContactId: main.id, contactsId: [twin.id] });
  await follow(url, 'paid');
  expect(Math.abs((await owner.get(`contact/get/${main.id}`)).balance)).toBe(5000);
  const { data } = await owner.post('contact/list', {});
  // Money for a merged contact must not bring the old names back into the list.
  expect(data.filter((one: any) => one.displayName.startsWith('Old name'))).toEqual([]);
});

it('shows an invoice that got another customer to that one alone, and books to each what he has paid', async () => {
  const { sale, key } = await sell();
  const { url } = await read('startInvoicePayment', { key, callbackUrl: page('invoice', key) });
  // Read after the sale and before the change of customer, so it still includes the 12,000 owed
  // for this invoice.
  const before = (await owner.get(`contact/get/${customer.id}`)).balance;
  await owner.post('sales/saveApproved', { ...sale, contact: vendor });
  const { headers } = await follow(url, 'paid');
  // The key was handed to the first customer. It stops opening the invoice as soon as the invoice
  // names another, or he would read the other's name and purchases.
  expect(await read(`invoice/${key}`)).toBe('Invalid-Key');
  expect(await owner.get(`sales/get/${sale.id}`)).toMatchObject({ paidAmount: 0 });
  // He owes the invoice no more, and has paid for it.
  expect((await owner.get(`contact/get/${customer.id}`)).balance).toBe(before - 24_000);

  const { link } = await owner.post('sales/getPermanentLinkKey', { id: sale.id, enablePayment: true });
  expect(await read(`invoice/${link}`)).toMatchObject({ invoice: { contact: { displayName: 'Vendor' } } });
  const reference = new URL(String(headers.location)).searchParams.get('success');
  // With the reference of his own payment he learns that the money came, though the link no longer
  // opens. The new customer's link, given that same reference, tells nothing of a payment that
  // isn't his.
  expect(await read(`invoice/${key}?reference=${reference}`)).toBe('Payment-Arrived-Link-Ended');
  expect(await read(`invoice/${link}?reference=${reference}`)).toMatchObject({ paymentArrived: false });
});

it('says that a payment has arrived by the link that it was made by, and by no other', async () => {
  const [one, other] = [await paymentKey(5000), await paymentKey(5000)];
  const { url } = await read('startOnlinePayment', { key: one, amount: 0, callbackUrl: page('payment', one) });
  const reference = new URL(String((await follow(url, 'paid')).headers.location)).searchParams.get('success');
  // The reference goes into the address as any visitor could type it. One that belongs to another
  // link, or a made-up one of twelve digits, must read as not arrived.
  const arrived = async (key: string, named: string | null) =>
    (await read(`payment/${key}?reference=${named}`)).paymentArrived;
  expect([await arrived(one, reference), await arrived(other, reference), await arrived(one, '123456789012')]).toEqual([
    true,
    false,
    false,
  ]);
  expect(await read(`payment/x?reference=${reference}`)).toBe('Invalid-Key');

  // A phone has left out the last sign of an older link.
  const rename = 'UPDATE publicLink SET keyHash = ? WHERE keyHash = ?';
  // Keys are stored as hashes, so a shortened key can't be found by likeness. The row is made to
  // hold the hash of the key with a final "-", and the key without it has to open the same page.
  services.accounts.run(rename, hashOfKey(`${other}-`), hashOfKey(other));
  expect(await read(`payment/${other}`)).toMatchObject({ enablePayment: true });

  // The link may end while he pays.
  const yesterday = addDays(toDay(new Date()), -1);
  // The last day lies one day back, so the link has ended. Another key is made before it is read,
  // and the ended link must still be known well enough to confirm the payment.
  services.accounts.run('UPDATE publicLink SET lastDay = ? WHERE keyHash = ?', yesterday, hashOfKey(one));
  await paymentKey(6000);
  expect(await read(`payment/${one}?reference=${reference}`)).toBe('Payment-Arrived-Link-Ended');
});

it('says on the receipt when the money came, where the year has no such day', async () => {
  // The key is made while the year is still whole; only the payment itself falls after the year's
  // new end.
  const key = await paymentKey(9000);
  const { endDate } = server.db.get<{ endDate: string }>('SELECT endDate FROM financialYear')!;
  server.db.run("UPDATE financialYear SET endDate = '2026-03-25'");
  await follow((await read('startOnlinePayment', { key, amount: 0, callbackUrl: page('payment', key) })).url, 'paid');
  server.db.run('UPDATE financialYear SET endDate = ?', endDate);
  // The receipt has to lie within the year, so it gets the year's last day. The true day would be
  // lost, which is why the description carries it in ten signs, Persian digits and slashes.
  // Sorting by id downwards makes the newest receipt the one that is read.
  expect(server.db.get('SELECT dateTime, description FROM receipt ORDER BY id DESC')).toEqual({
    dateTime: '2026-03-25',
    description: expect.stringMatching(/^پرداخت آنلاین [۰-۹/]{10} - Vendor$/),
  });
});

it('takes an instalment as paid when the money came, though its receipt is of an earlier day', async () => {
  const { id, key } = await lend();
  const { endDate } = server.db.get<{ endDate: string }>('SELECT endDate FROM financialYear')!;
  server.db.run("UPDATE financialYear SET endDate = '2026-05-31'");
  // The clock and the year's end are kept here and put back right after the payment, before
  // anything is expected of it, so that a failed expectation can't leave later tests in June 2026.
  const { now } = services.clock;
  // The money comes on 3 June and the year ends on 31 May, so the instalment's day of payment and
  // the receipt's day can't be the same.
  services.clock.now = () => new Date('2026-06-03T10:00:00');
  const { url } = await read('startOnlinePayment', { key, amount: 0, callbackUrl: page('payment', key) });
  await follow(url, 'paid');
  services.clock.now = now;
  server.db.run('UPDATE financialYear SET endDate = ?', endDate);
  const paid = async () => (await owner.get(`installment/get/${id}`)).items[0];
  const { payDate, receipt: by } = await paid();
  expect(payDate).toBe('2026-06-03T00:00:00');

  const receipt = await owner.get(`receipt/get/${by.id}`);
  expect(receipt.dateTime).toBe('2026-05-31T00:00:00');
  // Saving the receipt again sends its earlier day, 31 May. The instalment must keep 3 June, or
  // any edit of the receipt would move the day on which the payer paid.
  await owner.post('receipt/save', { ...receipt, description: 'By the gateway' });
  expect(await paid()).toMatchObject({ payDate });
});

it('takes the amount from the link where it is fixed, and leads back to its own page only', async () => {
  const [fixed, free, { key: toRead }] = [await paymentKey(50_000), await paymentKey(0), await sell(false)];
  // Leaves the callback address to the key's own page unless a test gives another.
  const start = (key: string, amount: number, callbackUrl = page('payment', key)) =>
    read('startOnlinePayment', { key, amount, callbackUrl });
  const before = await inBank();
  // Sends 1000 for a link fixed at 50,000. The bank rises by 50,000 below, so the payer can't
  // lessen what is asked of him.
  const { location } = (await follow((await start(fixed, 1000)).url, 'paid')).headers;
  expect(await inBank()).toBe(before + 50_000);
  // Who opens the link again reads that he has paid; the payment from which he comes back is no earlier one.
  expect(await read(`payment/${fixed}`)).toMatchObject({ enablePayment: true, paidBefore: 50_000 });
  expect(await read(`payment/${fixed}?reference=${location!.split('=')[1]}`)).toMatchObject({ paidBefore: 0 });
  // What an instalment asks for may be less than what payers can choose.
  expect(await start((await lend({ loan: 600 })).key, 0)).toHaveProperty('url');
  // Who has given up finds the amount again.
  expect((await follow((await start(free, 7000)).url, 'canceled')).headers.location).toMatch(/&a=7000$/);
  // The same link that took 7000 refuses 500, with a message that names the bound in Persian or
  // Latin digits.
  expect(await start(free, 500)).toMatch(/۱,?۰۰۰|1,?000/);
  expect(await start(free, 5000, `https://elsewhere.example/public/payment/${free}`)).toBe('Invalid-Data');
  expect(await read('startInvoicePayment', { key: toRead, callbackUrl: page('invoice', toRead) })).toBe(
    'Online-Payment-Not-Offered',
  );
});

it('opens by a key its own record and nothing else', async () => {
  const [{ key: invoice }, statement, expired] = [await sell(), await statementKey(), await paymentKey(7777)];
  // The amount 7777 is used for no other link, so it can pick out this one and set its last day in
  // the past.
  services.accounts.run(`UPDATE publicLink SET lastDay = '2020-01-01' WHERE link LIKE '%7777%'`);
  const [ended, off] = [await priceList({ endDate: '2020-01-02T00:00:00' }), await priceList({ active: false })];
  const [{ id: account }] = await owner.get('account/list');
  // Tries keys on pages of another kind, links and lists that have ended, a list that is switched
  // off, altered or made-up keys, and the id of the business itself. They all get the same answer,
  // so a caller can't learn from it which of them exist.
  for (const path of [
    `payment/${invoice}`,
    `contact/${invoice}`,
    `invoice/${statement}`,
    `payment/${expired}`,
    `contact/${statement}~2`,
    `contactTransactions/${statement}/${account}`,
    `priceList/${ended.key}`,
    `priceList/${off.key}`,
    `priceList/${owner.business}`,
    'priceList/x',
    'invoice/x',
  ]) {
    // The path is passed along as the message, since a failure in the loop would otherwise not
    // tell which case it was.
    expect(await read(path), path).toBe('Invalid-Key');
  }
  expect(await read('contactPrint', { key: statement, type: 3 })).toBe('Invalid-Key');
});

it('names nobody else on a statement, though the books do, and keeps the words for its own contact', async () => {
  const [category] = await owner.get('category/list/3');
  const person = (displayName: string) => owner.post('contact/save', { displayName, category });
  const [agent, buyer] = [await person('Agent'), await person('Secret buyer')];
  // The sale is the buyer's, but its freight of 70 goes to the agent. That puts a document of
  // somebody else on the agent's statement.
  const sale = await owner.post(
    'sales/saveApproved',
    invoiceBody(buyer, [invoiceLine(service, 1, 900)], { freight: 70, freightContact: agent }),
  );
  const received = (contact: object, description: string, transaction: object) =>
    owner.post('receipt/save', {
      dateTime: '2026-05-01T00:00:00',
      receiptType2: ReceiptType.Receive,
      description,
      items: [{ contact, amount: 10 }],
      transactions: [{ amount: 10, ...transaction }],
    });
  await received(agent, 'Thanks for Monday', { type: ReceiptTransactionType.Bank, bank });
  // The buyer's receipt is settled through the agent, so the agent's statement gets a second entry
  // whose own description names the buyer.
  const last = await received(buyer, 'From the secret buyer', { type: ReceiptTransactionType.Contact, contact: agent });
  const { key } = await owner.post('contact/getContactCardKey', {
    contactId: agent.id,
    days: 1,
    showOtherAccounts: true,
  });
  const { card } = await read(`contact/${key}`);
  const words = card.transactions.map(({ document }: any) => document.description);
  // The agent's own receipt keeps its wording. The two documents that belong to the buyer are
  // described by their numbers instead.
  expect(words).toEqual([
    expect.stringContaining(sale.number),
    'Thanks for Monday',
    expect.stringContaining(String(last.number)),
  ]);
  // Searches the whole card and not just the descriptions, because the buyer's name could also
  // come through a nested contact or account.
  expect(JSON.stringify(card)).not.toMatch(/secret/i);
});

it("tells of an invoice's payments what has become of their cheques, and names nobody else and no inner account", async () => {
  const { sale, key } = await sell();
  const agent = await owner.post('contact/save', { displayName: 'Secret agent', category: customer.category });
  const account = (await owner.get('account/list')).find(
    ({ id }: any) => id === accountOf(server.db, AccountType.FreightExpense),
  );
  const check = { number: '77', date: '2026-06-01T00:00:00', amount: 4000, payer: customer, payerBank: 'Melli' };
  const bank = await owner.post('bank/save', { name: 'Savings', currency: 'IRR' });
  // One receipt takes five kinds of payment, 10,500 of the 12,000 owed, so the page has to treat
  // each by its own rule within a single list.
  const { transactions } = await owner.post('receipt/save', {
    dateTime: '2026-05-02T00:00:00',
    invoice: { id: sale.id },
    transactions: [
      { type: ReceiptTransactionType.Check, amount: 4000, check },
      { type: ReceiptTransactionType.Contact, amount: 1000, contact: customer, reference: 'own' },
      { type: ReceiptTransactionType.Contact, amount: 2000, contact: agent, reference: 'His 4711' },
      { type: ReceiptTransactionType.Account, amount: 3000, account },
      { type: ReceiptTransactionType.Bank, amount: 500, bank },
    ],
  });
  const bounced = { checkId: transactions[0].check.id, dateTime: '2026-06-02T00:00:00', contactId: customer.id };
  // The cheque is sent back after the receipt was saved. The receipt itself isn't changed, so the
  // page must take the cheque's state from the cheque, and owesCheck tells the customer that its
  // 4000 is open again.
  await owner.post('receivedCheck/refund', bounced);
  const { receipts, owesCheck } = await read(`invoice/${key}`);
  expect(owesCheck).toBe(true);
  // The customer's own transfer keeps its name and reference. For the other contact the amount
  // stays, so that the sum can be followed, but name and reference are emptied.
  expect(receipts[0].transactions).toMatchObject([
    { check: { number: '77', paidCheck: false, status: CheckStatus.Refunded } },
    { contact: { displayName: customer.displayName }, reference: 'own' },
    { amount: 2000, contact: null, reference: '' },
    { amount: 3000 },
    { amount: 500 },
  ]);
  for (const name of [agent.displayName, account.name, bank.name]) expect(JSON.stringify(receipts)).not.toContain(name);
});

it('gives a statement by year, on paper too, with a link to pay', async () => {
  await sell();
  const { card, years, paymentLink } = await read(`contact/${await statementKey()}`);
  expect(Math.abs(card.balance)).toBe(Math.abs((await owner.get(`contact/get/${customer.id}`)).balance));
  // The key of the first year listed must open the same card as the statement's own key, so the
  // two ways to the current year can't differ.
  expect((await read(`contact/${years[0].key}`)).card).toEqual(card);
  // A PDF begins with "%PDF", and an Excel workbook is a zip archive and begins with "PK", so the
  // first signs are enough to know that real files were made.
  expect((await visit('contactPrint', { key: years[0].key, type: 1 })).body).toMatch(/^%PDF/);
  expect((await visit('contactExcel', { key: years[0].key })).body).toMatch(/^PK/);
  expect(await read(paymentLink.split('/public/')[1])).toMatchObject({
    amount: 0,
    enablePayment: true,
    contact: { displayName: 'Customer' },
  });
});

it('hints at what was paid by the statement to whom an invoice or instalment asks for more than is owed', async () => {
  const payer = await owner.post('contact/save', { displayName: 'Payer', category: customer.category });
  const add = async (price = 1200, quantity = 10) => {
    const { id } = await owner.post('sales/saveApproved', invoiceBody(payer, [invoiceLine(goods, quantity, price)]));
    return { id, key: (await owner.post('sales/getPermanentLinkKey', { id, enablePayment: true })).link as string };
  };
  // Two sales of 12,000 each: one stays open and one goes into an agreement, so 24,000 is owed
  // through three different pages.
  const [open, agreed] = [await add(), await add()];
  const { id: agreementId, ofAgreement, key: part } = await lend({ contact: payer, invoices: [agreed], loan: 12_000 });
  const pages = [`invoice/${open.key}`, `installmentAgreement/${ofAgreement}`, `payment/${part}`];
  const hints = () => Promise.all(pages.map(async (path) => (await read(path)).owesLess));
  const asks = { contactId: payer.id, days: 1, showOtherAccounts: false };
  const statement = await owner.post('contact/getContactCardKey', asks);
  const unpaid = async () => (await read(`contact/${statement.key}`)).card.salesInvoiceCount;
  // Before any payment no page gives a hint. The statement counts one unpaid sale, as the other is
  // asked for by instalments.
  expect([await hints(), await unpaid()]).toEqual([[false, false, false], 1]);
  const asked = { contactId: payer.id, amount: 0, projectId: 0, days: 1 };
  const { key } = await owner.post('receipt/getOnlinePaymentKey', asked);
  const callbackUrl = page('payment', key);
  // The last payment is smaller than those that payers can choose.
  const pay = async (amount: number) =>
    follow((await read('startOnlinePayment', { key, amount, callbackUrl })).url, 'paid');
  // 23,660 + 340 = 24,000 clears the account without touching a single invoice. The 340 is below
  // the usual bound of 1000 and passes because it is all that is left.
  for (const amount of [23_660, 340]) await pay(amount);
  expect((await owner.get(`contact/get/${payer.id}`)).balance).toBe(0);
  expect([await hints(), await unpaid()]).toEqual([[true, true, true], 0]);

  // The rials that were paid up to a whole toman don't stand for an invoice that was paid before.
  await add(1201, 1);
  await pay(1201);
  // The gateway takes whole tomans, so 1201 rials are charged as 1210 and 9 stay in the payer's
  // favour. Such a remainder must not make the next invoice look partly paid.
  expect((await owner.get(`contact/get/${payer.id}`)).balance).toBe(-9);
  expect((await read(`invoice/${(await add()).key}`)).owesLess).toBe(false);
  // Another debt leaves paid what was paid, and the office is told of it as well.
  expect(await hints()).toEqual([true, true, true]);
  expect((await owner.get(`installment/get/${agreementId}`)).paidOnAccount).toBe(12_000);
  // Of all that was sold, the statement asks for the latest sale alone.
  const { card } = await read(`contact/${statement.key}`);
  // The 9 rials of credit are taken off the new sale: 12,000 - 9 = 11,991.
  expect([card.salesInvoiceCount, card.salesInvoiceSum]).toEqual([1, 11_991]);
});

it('hints at what was paid since the reminder or request whose link somebody opens', async () => {
  const payer = await owner.post('contact/save', {
    displayName: 'Nader',
    mobile: '09120000007',
    category: customer.category,
  });
  const sale = await owner.post('sales/saveApproved', invoiceBody(payer, [invoiceLine(service, 1, 50_000)]));
  const template = translators.fa.translate('SMST_ContactLink');
  const asked = {
    filterType: SmsFilterType.Contacts,
    contactIds: [payer.id],
    phoneNumbers: [],
    invoiceIds: [],
    template,
  };
  await owner.post('sms/send', { ...asked, line: '30001000', operator: '=', dateTime1: null, dateTime2: null });
  const sql = 'SELECT text FROM outbox WHERE recipient = ?';
  // The link exists only within the message that was sent, so the test takes it from the outbox
  // row of this payer's number, as he would from his phone.
  const { text } = services.accounts.get<{ text: string }>(sql, payer.mobile)!;
  const request = async (amount: number) => {
    const made = { contactId: payer.id, amount, projectId: 0, days: 1 };
    return `payment/${(await owner.post('receipt/getOnlinePaymentKey', made)).key}`;
  };
  // Three links to compare: the one in the reminder, a request for exactly the 50,000 owed, and
  // one for 10,000 more than that.
  const links = [text.split('/public/')[1].trim(), await request(50_000), await request(60_000)];
  const hints = () => Promise.all(links.map(async (path) => (await read(path)).owesLess));
  expect(await hints()).toEqual([false, false, false]);
  const { link: key } = await owner.post('sales/getPermanentLinkKey', { id: sale.id, enablePayment: true });
  // Pays through the invoice's link and not through any of the three, so the hints must come from
  // the account as a whole.
  await follow((await read('startInvoicePayment', { key, callbackUrl: page('invoice', key) })).url, 'paid');
  // More than was owed is asked for in advance.
  expect(await hints()).toEqual([true, true, false]);
});

it('lets nobody pay twice by a page that was open before the money came another way', async () => {
  const payer = await owner.post('contact/save', { displayName: 'Twice', category: customer.category });
  const asked = { contactId: payer.id, days: 1 };
  const statement = await owner.post('contact/getContactCardKey', { ...asked, showOtherAccounts: false });
  /** Opens the pages by which a new sale can be paid. */
  const open = async () => {
    const { id } = await owner.post('sales/saveApproved', invoiceBody(payer, [invoiceLine(service, 1, 50_000)]));
    const { link } = await owner.post('sales/getPermanentLinkKey', { id, enablePayment: true });
    const request = await owner.post('receipt/getOnlinePaymentKey', { ...asked, amount: 50_000, projectId: 0 });
    const { paymentLink } = await read(`contact/${statement.key}`);
    // The order counts: the loop below picks the way to pay by its place, 0 for the invoice, 1 for
    // the request and 2 for the statement's payment link.
    const paths = [`invoice/${link}`, `payment/${request.key}`, paymentLink.split('/public/')[1]];
    // Keeps what each page told when it was opened. These values stand for a browser tab that
    // isn't refreshed while the money comes another way.
    return Promise.all(paths.map(async (path) => ({ path, ...(await read(path)) })));
  };
  const pay = async ({ path, owesLess, paidBefore }: Awaited<ReturnType<typeof open>>[number]) => {
    const [name, key] = path.split('/');
    // Sends back what the page had told its reader. Comparing owesLess and paidBefore with the
    // present state lets the server notice that the payer decided on old figures.
    const told = { key, callbackUrl: page(name, key), owesLess };
    const answer = await (name === 'invoice'
      ? read('startInvoicePayment', told)
      : read('startOnlinePayment', { ...told, amount: 50_000, paidBefore }));
    if (answer.url) await follow(answer.url, 'paid');
    return answer.url ? 'paid' : answer;
  };
  const refused = 'Account-Has-Changed';
  for (const [way, outcomes] of [
    // What an invoice's page has paid can't be paid there at all.
    [0, ['Online-Payment-Not-Offered', refused, refused]],
    [1, [refused, refused, refused]],
    [2, [refused, refused, refused]],
  ] as const) {
    const pages = await open();
    expect(await pay(pages[way])).toBe('paid');
    // All three old pages are tried again, the one that was just paid by among them. The balance
    // of 0 afterwards shows that no second 50,000 was booked.
    expect(await Promise.all(pages.map(pay))).toEqual(outcomes);
    expect((await owner.get(`contact/get/${payer.id}`)).balance).toBe(0);
  }
  // Who has read the warning may pay all the same.
  const [, request] = await open();
  await pay(request);
  // Reading the page again replaces the old values by present ones. The same request then goes
  // through, so the refusal guards against ignorance and doesn't forbid paying twice.
  expect(await pay({ ...request, ...(await read(request.path)) })).toBe('paid');
});

it('tells who has paid for what was settled while he was at the gateway that he is in credit', async () => {
  const start = async (name: 'invoice' | 'payment', key: string) => {
    const call = name === 'invoice' ? 'startInvoicePayment' : 'startOnlinePayment';
    const { url } = await read(call, { key, callbackUrl: page(name, key), amount: 50_000 });
    // Returns a function instead of finishing, so that the account can be changed between the
    // start of the payment and the payer's return.
    return async () => {
      const { location } = (await follow(url, 'paid')).headers;
      return (await read(`${name}/${key}?reference=${location!.split('=')[1]}`)).paidTooMuch;
    };
  };
  const sell = async () => {
    const payer = await owner.post('contact/save', { displayName: 'Late', category: customer.category });
    const body = invoiceBody(payer, [invoiceLine(service, 1, 50_000)]);
    const { id } = await owner.post('sales/saveApproved', body);
    const { link } = await owner.post('sales/getPermanentLinkKey', { id, enablePayment: true });
    return { id, payer, body, pay: await start('invoice', link) };
  };
  // All five payments are under way before anything is settled. The first stays as it is, the next
  // three change meanwhile, and the last gets a second payment.
  const sales = [await sell(), await sell(), await sell(), await sell(), await sell()];
  const [, returned, settled, supplier, twice] = sales;
  await owner.post('salesReturn/saveApproved', { ...returned.body, returnOf: returned.id });
  await owner.post('receipt/save', receiptBody('receipt', settled.payer, 50_000, [byBank(bank, 50_000)]));
  // What we owe for purchases was not paid too much.
  await owner.post('bill/saveApproved', supplier.body);
  const asked = { contactId: twice.payer.id, amount: 50_000, projectId: 0, days: 1 };
  const payRequest = await start('payment', (await owner.post('receipt/getOnlinePaymentKey', asked)).key);
  const told = [];
  // Taken in turn, since the last sale's payment has to be booked before the request for the same
  // debt comes in.
  for (const { pay } of sales) told.push(await pay());
  // Credit is told where the debt had gone: after the return, after the receipt at the office, and
  // for the request that pays the fifth sale a second time. The bill leaves the fourth payer in
  // credit too, but for goods he sold to us, so it stays false.
  expect([...told, await payRequest()]).toEqual([false, true, true, false, false, true]);
});

it('tells no sale as overdue that was paid on account while instalments run', async () => {
  const payer = await owner.post('contact/save', { displayName: 'Buyer', category: customer.category });
  const add = (price: number, dueDate: string) =>
    owner.post('sales/saveApproved', invoiceBody(payer, [invoiceLine(service, 1, price)], { dueDate }));
  const { key } = await owner.post('contact/getContactCardKey', {
    contactId: payer.id,
    days: 1,
    showOtherAccounts: false,
  });
  const overdue = async () => (await read(`contact/${key}`)).card.dueDateSalesInvoiceSum;
  const pay = (amount: number) =>
    owner.post('receipt/save', {
      dateTime: '2026-05-03T00:00:00',
      receiptType2: ReceiptType.Receive,
      items: [{ contact: payer, amount }],
      transactions: [{ amount, type: ReceiptTransactionType.Bank, bank }],
    });
  const takeBack = ({ id }: { id: number }, price: number) =>
    owner.post('salesReturn/saveApproved', invoiceBody(payer, [invoiceLine(service, 1, price)], { returnOf: id }));
  // The sale in the agreement is due a day before the open one. If it still counted as the oldest
  // debt, the payments below would be taken for it and the open sale would stay overdue.
  const agreed = await add(8000, '2026-05-01T00:00:00');
  await lend({ contact: payer, invoices: [agreed], loan: 8000 });
  await add(1000, '2026-05-02T00:00:00');
  expect(await overdue()).toBe(1000);
  await pay(700);
  // 1000 - 700 = 300: money on account lessens the open sale although it names no invoice.
  expect(await overdue()).toBe(300);
  await pay(300);
  expect(await overdue()).toBe(0);
  // Goods that come back are taken off the instalments, and open no sale again, nor do those that came back before.
  await takeBack(agreed, 3000);
  expect(await overdue()).toBe(0);
  const early = await add(5000, '2026-05-01T00:00:00');
  await takeBack(early, 2000);
  // The 2000 came back before the agreement, which therefore covers 5000 - 2000 = 3000. That
  // earlier return must not be set against the instalments a second time.
  await lend({ contact: payer, invoices: [early], loan: 3000 });
  expect(await overdue()).toBe(0);
  // What is sold later is asked for, also where its day has passed.
  await add(500, '2026-05-02T00:00:00');
  expect(await overdue()).toBe(500);
});

it('asks neither side for what it has paid on account, where the vendor is a customer as well', async () => {
  const dateTime = '2026-05-03T00:00:00';
  const trader = await owner.post('contact/save', { displayName: 'Trader', category: customer.category });
  const trade = (area: string, price: number) =>
    owner.post(`${area}/saveApproved`, invoiceBody(trader, [invoiceLine(service, 1, price)], { dueDate: dateTime }));
  await trade('sales', 1000);
  await trade('bill', 600);
  const asked = { contactId: trader.id, days: 1, showOtherAccounts: false };
  const { key } = await owner.post('contact/getContactCardKey', asked);
  // Each row gives a booking and then what is left overdue for sales and for bills, starting from
  // 1000 and 600. The rows build on one another. The last shows the crossing: 200 of the 500
  // received settle the sales, and the other 300 stand against the bills.
  for (const [area, amount, ...left] of [
    ['receipt', 400, 600, 600],
    ['payment', 600, 600, 0],
    ['receipt', 600, 0, 0],
    // What is paid beyond the invoices of one side goes back to the other.
    ['payment', 200, 200, 0],
    ['receipt', 500, 0, 300],
  ] as const) {
    const money = { amount, type: ReceiptTransactionType.Bank, bank };
    await owner.post(`${area}/save`, receiptBody(area, trader, amount, [money], { dateTime }));
    const { dueDateSalesInvoiceSum, dueDateBillInvoiceSum } = (await read(`contact/${key}`)).card;
    expect([dueDateSalesInvoiceSum, dueDateBillInvoiceSum]).toEqual(left);
  }
});

it('tells no paid sale in dollars as overdue when the dollar rises', async () => {
  // Allows a second currency for the shared business and leaves it so; the next test depends on it
  // and sets just another rate.
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const rate = (rate: number) => owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
  const payer = await owner.post('contact/save', { displayName: 'Importer', category: customer.category });
  const add = (dueDate: string, currencyRate: number) => {
    const terms = { dueDate, currency: 'USD', currencyRate };
    return owner.post('sales/saveApproved', invoiceBody(payer, [invoiceLine(service, 1, 100)], terms));
  };
  await rate(1000);
  await add('2026-05-02T00:00:00', 1000);
  const [amount, shown] = [100_000, { contactId: payer.id, days: 1, showOtherAccounts: false }];
  // Received at 1000 rials to the dollar, 100,000 pays the 100 dollars of the first sale in full.
  await owner.post('receipt/save', {
    dateTime: '2026-05-03T00:00:00',
    receiptType2: ReceiptType.Receive,
    items: [{ contact: payer, amount }],
    transactions: [{ amount, type: ReceiptTransactionType.Bank, bank }],
  });
  await add('2126-05-02T00:00:00', 1000);
  // At 1100 the paid sale would be worth 110,000, which is 10,000 more than was received. That
  // difference must not show as overdue; what is left is the second sale, at 110,000 and not due
  // for a century.
  await rate(1100);
  const { key } = await owner.post('contact/getContactCardKey', shown);
  const unpaid = { salesInvoiceCount: 1, salesInvoiceSum: 110_000, dueDateSalesInvoiceCount: 0 };
  expect((await read(`contact/${key}`)).card).toMatchObject({ ...unpaid, balance: -110_000 });
});

it('tells no sale in dollars as overdue of which the worth is rounded otherwise than the balance', async () => {
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 1140 }] });
  const payer = await owner.post('contact/save', { displayName: 'Collector', category: customer.category });
  // At 1140 rials, one cent is worth 11.4. In whole rials two such sales make 22 if rounded singly
  // but 23 if rounded together, so comparing their sum with the balance could leave the paid first
  // sale a rial short and call it overdue.
  for (const [dueDate, price] of [
    ['2026-05-02T00:00:00', 1],
    ['2126-05-02T00:00:00', 0.01],
    ['2126-05-02T00:00:00', 0.01],
  ] as const) {
    const terms = { dueDate, currency: 'USD', currencyRate: 1140 };
    await owner.post('sales/saveApproved', invoiceBody(payer, [invoiceLine(service, 1, price)], terms));
  }
  const transactions = [{ amount: 1140, type: ReceiptTransactionType.Bank, bank }];
  const receiptType2 = ReceiptType.Receive;
  const items = [{ contact: payer, amount: 1140 }];
  await owner.post('receipt/save', { dateTime: '2026-05-03T00:00:00', receiptType2, items, transactions });
  const asks = { contactId: payer.id, days: 1, showOtherAccounts: false };
  const { key } = await owner.post('contact/getContactCardKey', asks);
  const unpaid = { salesInvoiceCount: 2, dueDateSalesInvoiceCount: 0 };
  expect((await read(`contact/${key}`)).card).toMatchObject(unpaid);
});

/**
 * Brings an agreement to the point where its first instalment can be paid, with two equal
 * instalments on 1 June and 1 July 2026. The order is fixed: save, make the public key, set in
 * progress, and then ask for the instalment's key. By default 10,000 is lent to the vendor with no
 * invoices, which gives 5000 each.
 */
async function lend({ contact = vendor, invoices = [] as object[], loan = 10_000 } = {}) {
  const installmentAmount = loan / 2;
  const items = ['06', '07'].map((month, place) => ({
    number: place + 1,
    date: `2026-${month}-01T00:00:00`,
    amount: installmentAmount,
  }));
  const terms = { loan, installmentCount: 2, installmentPeriod: 30, installmentAmount, items, contact, invoices };
  const { id } = await owner.post('installment/save', { date: '2026-05-01T00:00:00', ...terms });
  const { key: ofAgreement } = await owner.post('installment/getPublicUrl', { agreementId: id });
  // Checked here for each agreement that the tests make: as long as it isn't in progress, its page
  // must offer no payment.
  expect((await read(`installmentAgreement/${ofAgreement}`)).enablePayment).toBe(false);
  await owner.post('installment/setInProgress', { id });
  // Read from the public page, because the ids of the instalments are given on saving and the
  // payer's page is where they are taken from.
  const [first] = (await read(`installmentAgreement/${ofAgreement}`)).agreement.items;
  const { key } = await read(`getInstallmentPaymentKey/${ofAgreement}/${first.id}`);
  return { id, ofAgreement, key };
}

it('shows an agreement that got another contact to that one alone', async () => {
  const { id, ofAgreement, key } = await lend();
  // Put back to a draft before the contact is changed. The two old keys, that of the agreement and
  // that of its instalment, must end together.
  await owner.post('installment/setDraft', { id });
  await owner.post('installment/save', { ...(await owner.get(`installment/get/${id}`)), contact: customer });
  expect([await read(`installmentAgreement/${ofAgreement}`), await read(`payment/${key}`)]).toEqual([
    'Invalid-Key',
    'Invalid-Key',
  ]);
  const { key: next } = await owner.post('installment/getPublicUrl', { agreementId: id });
  expect((await read(`installmentAgreement/${next}`)).agreement.contact.displayName).toBe('Customer');
});

it('takes an instalment once, by the key that its agreement gives, and that key goes with the agreement', async () => {
  const [{ ofAgreement, key }, gone] = [await lend(), await lend()];
  await owner.post('installment/setDraft', { id: gone.id });
  await owner.post('installment/delete', [gone.id]);
  expect(await read(`payment/${gone.key}`)).toBe('Invalid-Key');

  // Sends 1000 though the instalment is 5000; the page below still shows 5000 as its amount.
  const start = () => read('startOnlinePayment', { key, amount: 1000, callbackUrl: page('payment', key) });
  const arrived = async ({ url }: { url: string }) => {
    const { location } = (await follow(url, 'paid')).headers;
    return read(`payment/${key}?reference=${location!.split('=')[1]}`);
  };
  // In two tabs at once: what comes second goes to the account, and the payer reads so.
  const [first, second] = [await start(), await start()];
  expect(await arrived(first)).toMatchObject({ paymentArrived: true, isOnAccount: false });
  expect(await arrived(second)).toMatchObject({ paymentArrived: true, isOnAccount: true });
  expect((await read(`installmentAgreement/${ofAgreement}`)).agreement).toMatchObject({
    paidCount: 1,
    paidAmount: 5000,
  });
  // Once the instalment is paid a new start is refused, and so is the request for its key.
  expect(await start()).toBe('Online-Payment-Not-Offered');
  expect(await read(`payment/${key}`)).toMatchObject({ amount: 5000, enablePayment: false, paid: true });
  const { agreement } = await read(`installmentAgreement/${ofAgreement}`);
  const again = `getInstallmentPaymentKey/${ofAgreement}/${agreement.items[0].id}`;
  expect(await read(again)).toBe('Installment-Has-Been-Paid');
});

it('takes the next instalment that still asks for money once returned goods cover the first', async () => {
  const project = await owner.post('project/save', { title: 'Tower' });
  const sale = await owner.post(
    'sales/saveApproved',
    invoiceBody(customer, [invoiceLine(goods, 10, 1200)], { project }),
  );
  const { ofAgreement } = await lend({ contact: customer, invoices: [sale], loan: 12_000 });
  // 6 x 1200 = 7200 comes back from an agreement of two times 6000. The first instalment is
  // covered whole, and the remaining 1200 lessens the second to 4800.
  const back = invoiceBody(customer, [invoiceLine(goods, 6, 1200)], { returnOf: sale.id });
  await owner.post('salesReturn/saveApproved', back);
  const { enablePayment, agreement } = await read(`installmentAgreement/${ofAgreement}`);
  const [first, second] = agreement.items;
  expect([enablePayment, first.asked, second.asked]).toEqual([true, 0, 4800]);
  // Nothing is left to ask for the first instalment, so it gets no key, though it was never paid
  // in money. Its paid flag stays false for that reason even when the remaining amount is 0.
  expect(await read(`getInstallmentPaymentKey/${ofAgreement}/${first.id}`)).toBe('Online-Payment-Not-Offered');
  const { key } = await read(`getInstallmentPaymentKey/${ofAgreement}/${second.id}`);
  const { url } = await read('startOnlinePayment', { key, amount: 4800, callbackUrl: page('payment', key) });
  await follow(url, 'paid');
  expect((await read(`installmentAgreement/${ofAgreement}`)).agreement).toMatchObject({
    remainingAmount: 0,
    items: [{ paid: false, asked: 0 }, { paid: true }],
  });
  const { data } = await owner.post('receipt/list', { filter: ['amount', '=', 4800] });
  // The receipt carries the project of the sale behind the agreement, which the payer never sends.
  // Exactly one receipt of 4800 may be found.
  expect(data).toMatchObject([{ project: { id: project.id } }]);
});

it.each([
  ['', 'پیش‌فاکتور'],
  ['Offer', 'Offer'],
])('titles the page of a draft as its paper; set to "%s" it is %s', async (draftInvoiceTitle, title) => {
  // The setting is read first and sent back whole with one field changed, so the other print
  // settings keep their values.
  const setting = await owner.get('setting/getPrintSetting');
  await owner.post('setting/updatePrintSetting', { ...setting, draftInvoiceTitle });
  const { id } = await owner.post('sales/saveDraft', invoiceBody(customer, [invoiceLine(goods, 1, 1200)]));
  const { link } = await owner.post('sales/getPermanentLinkKey', { id, enablePayment: false });
  expect((await read(`invoice/${link}`)).invoiceTitle).toBe(title);
});

it('offers a service at any time, for nobody counts it', async () => {
  const { key } = await priceList({ showAvailable: true, showQuantity: true });
  // The service is the second product of the list. Stock is switched on for the columns, and -1
  // says that there is no count, which a 0 would turn into sold out.
  expect((await read(`priceList/${key}`)).page.products[1]).toMatchObject({ available: true, quantity: -1 });
});

it("shows the prices of its list, but none from before the list's currency was put right", async () => {
  const inList = (currency: string, price: number) => ({ title: 'Export', currency, price });
  // The goods have two prices under the same title, 4 in rials and 4.5 in dollars. The service has
  // one, in rials.
  await owner.post('product/save', { id: goods.id, priceList: [inList('IRR', 4), inList('USD', 4.5)] });
  await owner.post('product/save', { id: service.id, priceList: [inList('IRR', 5)] });
  // The list is now in dollars, so the goods show 4.5 and the rial price is passed over. The
  // service has no dollar price and gets 0 without a currency, instead of a 5 that would be read
  // as dollars.
  await owner.post('setting/updateProductSetting', { priceList: [inList('USD', 0)] });
  const { key } = await priceList({ showPrice: true, priceList: 'Export' });
  const { products } = (await read(`priceList/${key}`)).page;
  expect(products.map(({ price, currency }: any) => [price, currency])).toEqual([
    [4.5, 'USD'],
    [0, ''],
  ]);
});

it('tells nothing of cost, profit, stock or settings, and no column that is switched off', async () => {
  // Only the price is switched on. The other fields stay in the answer but empty, so the 0 for
  // quantity and the false for available are blanks and say nothing of the real stock.
  const list = await read(`priceList/${(await priceList({ showPrice: true })).key}`);
  expect(list.page.products[0]).toMatchObject({
    name: 'Nails',
    price: 1200,
    code: '',
    category: '',
    quantity: 0,
    available: false,
  });
  const invoice = await read(`invoice/${(await sell()).key}`);
  const statement = await read(`contact/${await statementKey()}`);
  const told = JSON.stringify([list, invoice, statement, await read(`payment/${await paymentKey(0)}`)]);
  // The pattern ends in a quote and a colon, so it matches the names of JSON fields and not their
  // values. A part of a name is enough: "totalCost" would be caught as well as "cost".
  expect(told).not.toMatch(/"\w*(profit|cost|commission|percent|credit|method|notes|taxRate|secret|homeValue)\w*":/i);
  // These words are fit elsewhere, as an invoice line has a price and a statement a balance. They
  // are looked for just in the contact and the product nested in the invoice, where they would
  // tell of the account or the stock.
  expect(JSON.stringify([invoice.invoice.contact, invoice.invoice.items[0].product])).not.toMatch(
    /balance|quantity|price/i,
  );
});
