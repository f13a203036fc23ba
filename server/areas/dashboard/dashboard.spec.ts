/*
 * Runs the dashboard against a test server: its layout, reminders, search, account figures and
 * sample rates. One business is filled before the first test and shared by all, so the tests build
 * on each other: names, cheques and unpaid invoices made at the start are counted again near the
 * end. Tests that change something others rely on put it back, and the one that closes the year
 * stands last. Reminders depend on the day, so most of them are read under a faked date.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import type { SearchHit } from '../../../common/dashboard';
import {
  AccountType,
  BackupType,
  DocumentStatus,
  MainAccountType,
  ReceiptTransactionType,
  TransactionType,
} from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { accountOf, pathOf, readChart } from '../../kinds/account';
import { workOn } from '../../store/book';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { byCheck, receiptBody } from '../treasury/testing';
import { closingBody } from '../year-end/testing';
import { emptySearch } from './search-index';

let server: TestServer;
let owner: TestClient;
let traders: Awaited<ReturnType<typeof addTraders>>;
let atFirst: unknown[];

const on = (day: string) => `2026-${day}T00:00:00`;

beforeAll(async () => {
  server = await testServer();
  ({ owner } = server);
  // Read before anything is saved, because a later test needs to know how an untouched business
  // answers.
  atFirst = [await owner.get('dashboard/wizardData'), await owner.get('dashboard/get')];
  traders = await addTraders(owner);
  const { customer, vendor, goods } = traders;
  const trade = (path: string, contact: { id: number }, quantity: number, more: object) =>
    owner.post(path, invoiceBody(contact, [invoiceLine(goods, quantity, 1000)], more));
  // Ten pieces are bought and four sold in approved invoices, which leaves 6. That is exactly the
  // reorder point, so the product counts as one to reorder.
  await owner.post('product/save', { ...goods, reorderPoint: 6 });
  // The phone number contains 1120, which is also the number of an invoice below. A search for it
  // must therefore find both records.
  await owner.post('contact/save', { ...vendor, phone: '0218112000' });
  // Ten pieces at 1000 make the 10,000 that one of the searches looks for.
  await trade('bill/saveApproved', vendor, 10, { dueDate: on('06-01') });
  // Due one day before the day on which reminders are read, so it is not among those falling due.
  // Its note is written with the Arabic forms of two letters, while the searches use the Persian
  // ones.
  await trade('sales/saveApproved', customer, 1, { number: '12', dueDate: on('05-31'), note: 'كيف چرمی' });
  await trade('sales/saveApproved', customer, 1, { number: '1120', dueDate: on('06-01') });
  // Due two days after the reminders' day and the next one three days after, so that a span of two
  // days takes in this one and leaves out the other.
  await trade('sales/saveApproved', customer, 1, { number: '1121', dueDate: on('06-03') });
  await trade('sales/saveApproved', customer, 1, { number: '1122', dueDate: on('06-04') });
  // A draft due on the day itself, which no reminder may count.
  await trade('sales/saveDraft', customer, 1, { number: '1123', dueDate: on('06-01') });
  const cheque = byCheck(300, { payer: customer, number: '778899', date: on('06-01') });
  await owner.post('receipt/save', receiptBody('receipt', customer, 300, [cheque]));
});
afterAll(() => server.close());
// The helpers that read reminders leave the date faked, so it is set back after each test.
afterEach(() => vi.useRealTimers());

it('keeps one layout for all members of a business, with fields that it doesn’t know', async () => {
  // The extra field has no meaning to the server and must come back unchanged.
  const tiles = [{ x: 2, y: 0, rows: 3, cols: 1, data: { type: 13, settings: { id: 'a', text: '<b>' } }, more: 1 }];
  expect((await owner.send('POST', 'dashboard/save', tiles)).statusCode).toBe(200);
  for (const bad of [null, { textsSent: 1 }])
    expect((await owner.send('POST', 'dashboard/save', [bad])).statusCode).toBe(400);
  // A member without any rights may read the layout, but gets 401 for saving it or the invoice
  // notes.
  const reader = server.member();
  expect(await reader.get('dashboard/get')).toEqual(tiles);
  for (const path of ['dashboard/save', 'setting/setInvoiceRepeatedNoteList']) {
    expect((await reader.send('POST', path, [])).statusCode).toBe(401);
  }
  // This tile is sent without an id and comes back with one, tile1.
  const other = { x: 0, data: { type: 99 } };
  const moved = [
    { ...tiles[0], x: 1 },
    { ...other, data: { type: 99, settings: { id: 'tile1' } } },
  ];
  // A tile with a known id is merged into the saved one: only x is sent, so it goes from 2 to 1
  // and the rest stays.
  expect(await owner.post('dashboard/save', [{ x: 1, data: { settings: { id: 'a' } } }, other])).toEqual(moved);
  expect(await owner.get('dashboard/get')).toEqual(moved);
  expect(await server.stranger.get('dashboard/get')).toEqual([]);
  // Tiles are removed by id and a flag, not by leaving them out of what is saved. Afterwards the
  // layout is empty again.
  const removed = ['a', 'tile1'].map((id) => ({ removed: true, data: { settings: { id } } }));
  expect(await owner.post('dashboard/save', removed)).toEqual([]);
});

it('goes on to show accounts and holders that are called otherwise', async () => {
  const bank = await owner.post('bank/save', { code: '0007', name: 'Mellat', currency: 'IRR' });
  const chart = readChart(server.db);
  // An account's path includes the name of its group, so renaming the group changes the path saved
  // in the tile, though the account itself is not touched.
  const child = chart.find(({ accountType }) => accountType === AccountType.BankFees)!;
  const group = chart.find(({ id }) => id === child.parentId)!;
  const settings = { id: 'names', accounts: [pathOf(child)], banks: ['0007', '*'] };
  await owner.post('dashboard/save', [{ data: { type: 15, settings } }]);
  await owner.post('account/save', { ...(await owner.get(`account/get/${group.id}`)), name: 'Costs' });
  await owner.post('bank/save', { ...bank, code: '0008' });
  const tiles: any[] = await owner.get('dashboard/get');
  const accounts = [pathOf(readChart(server.db).find(({ id }) => id === child.id)!)];
  // Shows that the path has really changed. Without this, the comparison below would also hold if
  // the renaming had done nothing.
  expect(accounts[0]).toContain('Costs');
  // The bank's new code has replaced the old one, while the star, which is no code, is left alone.
  expect(tiles.at(-1).data.settings).toEqual({ id: 'names', accounts, banks: ['0008', '*'] });
  await owner.post('dashboard/save', [{ removed: true, data: { settings: { id: 'names' } } }]);
});

it('tells which of its first records a business has, whose dashboard begins empty', async () => {
  const none = { contact: false, shareHolder: false, product: false, bank: false, openingBalance: false };
  // Both answers were taken before the first record was saved, so they hold whatever the tests
  // above have added.
  expect(atFirst).toEqual([none, []]);
  await owner.post('cash/save', { name: 'Desk', currency: 'IRR' });
  expect(await owner.get('dashboard/wizardData')).toMatchObject({
    contact: true,
    product: true,
    bank: true,
    shareHolder: false,
  });
});

describe('reminders', () => {
  const due = (client: TestClient) => {
    // Only the date is faked. Real timers keep running, so that requests waiting on them can still
    // finish. Months count from 0, so this is noon on 1 June 2026.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 1, 12) });
    return client.get('notification/getAppNotifications');
  };

  it('count what falls due from today within the member’s days, and what he or she may see', async () => {
    // Of the owner's sales only number 1120 counts: 12 was due the day before, 1121 and 1122 come
    // later than the owner's days reach, and 1123 is a draft.
    const today = { salesInvoicesCount: 1, billInvoicesCount: 1, receivedChecksCount: 1, paidChecksCount: 0 };
    expect(await due(owner)).toMatchObject({ ...today, productsCount: 1, preYearSalesInvoicesCount: 0 });

    // Two days from 1 June reach to 3 June, which gives 1120 and 1121. The cheque is missing
    // although the right is there, because the setting hides it; bills and products are missing
    // for want of rights.
    const seller = server.member(Permission.SaleInvoice_View, Permission.ReceivedCheck_View);
    await seller.send('POST', 'notification/updateAppNotificationsSetting', {
      salesInvoiceDays: 2,
      showReceivedChecks: false,
    });
    const others = { billInvoicesCount: 0, receivedChecksCount: 0, productsCount: 0 };
    expect(await due(seller)).toMatchObject({ salesInvoicesCount: 2, ...others });
    // With the limit, the owner's invoices are out of this member's sight, so the count is 0 in
    // spite of the right to view.
    const limited = server.member(Permission.SaleInvoice_View, Permission.SaleInvoice_Limit);
    expect(await due(limited)).toMatchObject({ salesInvoicesCount: 0 });
  });

  it('go by what a member has changed on several pages, also where an answer was lost', async () => {
    const member = server.member();
    const path = 'notification/updateAppNotificationsSetting';
    // Both changes below start from this one reading, as two open pages would. The second still
    // sends the old value for sales invoices, yet must not undo the first.
    const read = await member.get('notification/getAppNotificationsSetting');
    await member.post(`${path}?requestMark=a`, { ...read, showSalesInvoices: false });
    // The same change is sent twice, the second time under a new mark that names the first as
    // lost. It must come out as if sent once.
    for (const marks of ['requestMark=b', 'requestMark=c&lostMarks=b'])
      await member.post(`${path}?${marks}`, { ...read, showProducts: false });
    const both = { showSalesInvoices: false, showProducts: false, showPaidChecks: true };
    expect(await member.get('notification/getAppNotificationsSetting')).toMatchObject(both);
  });
});

describe('search', () => {
  const found = async (client: TestClient, terms: string) => {
    const { list, count }: { list: SearchHit[]; count: number } = await client.post('search/search', { terms });
    // The count must agree with the full list, before documents are dropped from it. They are left
    // out so that the cases below need not name the journal entries behind each invoice and
    // receipt.
    expect(count).toBe(list.length);
    return list.filter(({ type }) => type !== 'document').map(({ type, title }) => `${type} ${title}`);
  };

  // Every word must occur in the record, in any order. Longer words may stand inside another, as
  // 8899 in 778899; short ones must begin a word, so na finds Nails and ai does not. Persian
  // digits, plural endings, joiners and words for number make no difference, and quotes or percent
  // signs are searched as plain text.
  it.each([
    ['NAIL', ['product 000001 - Nails']],
    [' چرمی  کیف ', ['invoice 12 - Customer']],
    ['چرمی\u200cکیف', ['invoice 12 - Customer']],
    ['فاکتور ۱۲', ['invoice 12 - Customer']],
    ['فاکتور شمارهٔ ۱۲', ['invoice 12 - Customer']],
    ['شماره‌ی فاکتور ۱۲', ['invoice 12 - Customer']],
    ['فاکتورهای ۱۲', ['invoice 12 - Customer']],
    ['فاکتور های ۱۲', ['invoice 12 - Customer']],
    ['فاکتور\u200cهای ۱۲', ['invoice 12 - Customer']],
    ['فاکتور شماره:۱۲', ['invoice 12 - Customer']],
    ['customer No.12', ['invoice 12 - Customer']],
    ['فاکتور #۱۲', ['invoice 12 - Customer']],
    ['No. 1120', ['invoice 1120 - Customer', 'contact 000002 - Vendor']],
    ['8899 customer', ['check 778899 - Customer']],
    ['چرمی vendor', []],
    ['۱۰٬۰۰۰', ['invoice 1 - Vendor']],
    ['1120', ['invoice 1120 - Customer', 'contact 000002 - Vendor']],
    // Words of one or two letters by their beginning.
    ['na', ['product 000001 - Nails']],
    ['ai', []],
    ["%' OR 1", []],
    ['" OR "nail', []],
    ['   ', []],
  ])('finds the records that hold every word of %j, also while the index is being filled', async (terms, hits) => {
    expect(await found(owner, terms)).toEqual(hits);
    // From here the index holds nothing, so the same hits must be found without it.
    emptySearch(server.db);
    expect(await found(owner, terms)).toEqual(hits);
    // Does the pending work piece by piece until none is left, after which the index answers
    // again.
    while (workOn(server.db, 0));
    expect(await found(owner, terms)).toEqual(hits);
  });

  it('finds what has been renamed, and in books from before there was an index', async () => {
    const rename = (displayName: string) => owner.post('contact/save', { id: traders.customer.id, displayName });
    const search = async () => [await found(owner, 'mahan'), await found(owner, 'customer 778899')];
    await rename('Mahan');
    const renamed = await search();
    // The cheque is now found under the new name and no longer under the old one. The invoices do
    // not answer to the new name.
    expect(renamed).toEqual([['contact 000001 - Mahan', 'check 778899 - Mahan'], []]);
    const { businesses } = server.services;
    // Without the trigger and the texts the book looks like one from before the index. Saving and
    // restoring it must bring the search back.
    server.db.exec('DROP TRIGGER "search: 0"; DELETE FROM searchText');
    await businesses.backUp(owner.business, BackupType.Manual);
    await businesses.restore(owner.business, businesses.backups(owner.business)[0]);
    // Restoring puts another book in place, so the handle is taken anew for this test and those
    // after it.
    server.db = businesses.open(owner.business)!;
    expect(await search()).toEqual(renamed);
    // What is saved while the index is being filled stands in it once.
    emptySearch(server.db);
    // Also gives the customer back the name by which later tests search.
    await rename('Customer');
    while (workOn(server.db, 0));
    expect(await search()).toEqual([[], ['check 778899 - Customer']]);
  });

  it('leads lists that are filtered by a text to their records', async () => {
    const [category] = await owner.get('category/list/3');
    const { id } = await owner.post('contact/save', { displayName: 'Mahan Trade House', note: 'Pays late', category });
    const listed = async (text: string) => {
      const filter = ['displayName', 'contains', text];
      const { data, totalCount } = await owner.post('contact/list', { filter, requireTotalCount: true });
      expect(totalCount).toBe(data.length);
      return data.map((row: { id: number }) => row.id);
    };
    // The text runs across three words, begins and ends inside one and differs in case, yet stands
    // in the name as it is. A list filter needs such an unbroken run, unlike the search, which
    // takes words in any order.
    expect(await listed('han TRADE ho')).toEqual([id]);
    // The index knows its words, but they stand elsewhere or otherwise.
    expect([await listed('trade mahan'), await listed('pays')]).toEqual([[], []]);
    // Removed again, so that the shared business keeps the contacts it had.
    await owner.post('contact/delete', [id]);
  });

  it('finds only what rights and limits let a member see', async () => {
    const types = async (client: TestClient) => {
      const { list } = await client.post('search/search', { terms: 'customer' });
      // A set keeps the order of first appearance, so the expectations also fix the order in which
      // the kinds are listed.
      return [...new Set(list.map(({ type }: SearchHit) => type))];
    };
    const { SaleInvoice_View, SaleInvoice_Limit, Contact_Category_Limit } = Permission;
    expect(await types(owner)).toEqual(['contact', 'invoice', 'receipt', 'check', 'document']);
    expect(await types(server.member(SaleInvoice_View))).toEqual(['contact', 'invoice']);
    // Each limit takes away one of the two kinds that the member above could still see: the
    // invoices, and the contacts.
    expect(await types(server.member(SaleInvoice_View, SaleInvoice_Limit, Contact_Category_Limit))).toEqual([]);
  });
});

describe('figures of accounts', () => {
  const { Debit, Credit } = TransactionType;
  const year = { start: on('03-21'), end: '2027-03-20T00:00:00', projectId: 0 };
  const group = (type: MainAccountType) =>
    readChart(server.db).filter(({ mainAccountType }) => mainAccountType === type);
  const expenses = { ...year, mainAccountType: MainAccountType.Expenses };

  beforeAll(async () => {
    const fees = accountOf(server.db, AccountType.BankFees);
    const revenue = group(MainAccountType.Revenue).at(-1)!.id;
    const book = (day: string, debit: number, credit: number, amount: number) =>
      owner.post('document/save', {
        id: 0,
        number: 0,
        dateTime: on(day),
        description: 'Fees',
        status: DocumentStatus.Approved,
        transactions: [
          { account: { id: debit }, type: Debit, amount, currency: 'IRR', currencyAmount: amount },
          { account: { id: credit }, type: Credit, amount, currency: 'IRR', currencyAmount: amount },
        ],
      });
    // Booked with the later day first, so that the order of the days in the answer cannot come
    // from the order of saving. The two entries run in opposite directions: 500 to the fees, then
    // 30 back.
    await book('07-02', revenue, fees, 30);
    await book('07-01', fees, revenue, 500);
  });

  it('sum each day on the group’s own side', async () => {
    const days = [
      { date: on('07-01'), balance: 500 },
      { date: on('07-02'), balance: -30 },
    ];
    // Expenses grow on the debit side and revenue on the credit side. Each entry moves both groups
    // by the same amount, so both give 500 and then -30.
    expect(await owner.post('report/getBalanceByDay', expenses)).toEqual(days);
    expect(await owner.post('report/getBalanceByDay', { ...year, mainAccountType: MainAccountType.Revenue })).toEqual(
      days,
    );
  });

  it('give the booked accounts of a group, and those of some paths with all below them', async () => {
    const account = { accountType: AccountType.BankFees };
    // 500 less 30 leaves 470 on the debit side.
    expect(await owner.post('report/getTrialBalanceItems', expenses)).toMatchObject([
      { account, balance: 470, balanceType: Debit },
    ]);
    // Starting on the second day leaves only the 30 on the credit side. The balance itself has no
    // sign; its type tells the side.
    expect(await owner.post('report/getTrialBalanceItems', { ...expenses, start: on('07-02') })).toMatchObject([
      { account, balance: 30, balanceType: Credit },
    ]);
    // The entries were booked on the last account of the group and are asked for here on the
    // first, which must include them. A path that no account has adds no row and causes no error.
    const [top] = group(MainAccountType.Revenue);
    expect(await owner.post('report/getAccountBalance', { ...year, accounts: [pathOf(top), 'Gone'] })).toMatchObject([
      { account: { id: top.id }, balance: 470, balanceType: Credit },
    ]);
  });

  it.each(['getBalanceByDay', 'getTrialBalanceItems', 'getAccountBalance'])(
    'keep %s from who may not see the trial balance',
    async (read) => {
      // The body holds the fields of all three reads, so each is turned away for the missing right
      // and not for its input.
      const { statusCode, body } = await server.member().send('POST', `report/${read}`, { ...expenses, accounts: [] });
      expect([statusCode, body]).toEqual([401, 'Object-Access-Denied']);
    },
  );
});

it('stands in for the rate service, for any page and with rates that say they are samples', async () => {
  const answer = await server.app.inject('/api/rates/v1/widget/tmp?keys=price_eur,unknown');
  expect(answer.headers['access-control-allow-origin']).toBe('*');
  // The match also fixes the length of the list, so the unknown key must give no entry.
  expect(answer.json().response.indicators).toMatchObject([{ name: 'price_eur', title: 'یورو', t: 'نرخ نمونه' }]);
});

it('reminds of no sale and no bill that money on the account covers', async () => {
  const cash = await owner.post('cash/save', { name: 'Safe', currency: 'IRR' });
  for (const [area, money] of [
    ['sales', 'receipt'],
    ['bill', 'payment'],
  ] as const) {
    // Id 0 and an empty code make this a new contact, whose money cannot mix with that of the
    // shared customer.
    const contact = await owner.post('contact/save', { ...traders.customer, id: 0, code: '', displayName: money });
    const due = async () => {
      vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 7, 1, 12) });
      return (await owner.get('notification/getAppNotifications'))[`${area}InvoicesCount`];
    };
    // Other invoices may fall due on this day too, so the test compares with the count before its
    // own.
    const before = await due();
    for (const price of [700, 500]) {
      const items = [invoiceLine(traders.goods, 1, price)];
      await owner.post(`${area}/saveApproved`, invoiceBody(contact, items, { dueDate: '2026-08-01T00:00:00' }));
    }
    const counts = [await due()];
    // Each payment equals one invoice but is saved only for the contact. After 700 one invoice is
    // still open, after 500 more none is.
    for (const amount of [700, 500]) {
      const transactions = [{ type: ReceiptTransactionType.Cash, cash, amount }];
      await owner.post(`${money}/save`, receiptBody(money, contact, amount, transactions));
      counts.push(await due());
    }
    expect(counts).toEqual([before + 2, before + 1, before]);
  }
});

it('reminds in later years of what this one left unpaid, until the contact has paid it there', async () => {
  // A toman is ten rials in any year.
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'IRT' });
  const [third] = (await owner.post('sales/list', { filter: ['number', '=', '1121'] })).data;
  const inTomans = { currency: 'IRT', items: [invoiceLine(traders.goods, 1, 100)] };
  // Invoice 1121 is saved again as 100 tomans, which are the same 1000 rials as before. The debt
  // must be compared across currencies.
  await owner.post('sales/saveApproved', { ...(await owner.get(`sales/get/${third.id}`)), ...inTomans });
  const next = owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
  const due = () => next.get('notification/getAppNotifications');
  // The four approved sales and the one bill from the beginning are still open. The cheque of 300
  // is too small to cover any of the sales.
  const unpaid = { preYearSalesInvoicesCount: 4, preYearSalesInvoicesYears: [1], preYearBillInvoicesCount: 1 };
  expect(await due()).toMatchObject({ ...unpaid, salesInvoicesCount: 0 });
  const { balance } = await next.get(`contact/get/${traders.customer.id}`);
  // What the customer buys and gives back, or pays by instalments, is another debt.
  const more = { dateTime: '2027-04-01T00:00:00' };
  const trade = (area: string, price: number) =>
    next.post(`${area}/saveApproved`, invoiceBody(traders.customer, [invoiceLine(traders.goods, 1, price)], more));
  // The sale and its return cancel out. The return is far larger than the old debt, so the counts
  // would fall if it were taken as payment.
  await trade('sales', 90_000);
  await trade('salesReturn', 90_000);
  expect(await due()).toMatchObject(unpaid);

  const cash = await next.post('cash/save', { name: 'Till', currency: 'IRR' });
  const pay = (amount: number) => {
    const transactions = [{ type: ReceiptTransactionType.Cash, cash, amount }];
    return next.post('receipt/save', receiptBody('receipt', traders.customer, amount, transactions, more));
  };
  const open = {
    filter: [['paid', '=', false], 'and', ['toPay', '>', 0]],
    sort: [{ selector: 'dateTime', desc: true }],
  };
  // Sorted by date with the latest first, so this is the amount of the newest open sale.
  const [{ toPay }] = (await owner.post('sales/list', open)).data;
  // Pays all of the old debt except the amount of one invoice, so exactly one remains, and the
  // next payment clears it.
  await pay(balance - toPay);
  expect(await due()).toMatchObject({ ...unpaid, preYearSalesInvoicesCount: 1 });
  await pay(toPay);
  // A sale of the current year is no debt of an earlier one, so the count stays at 0, also once
  // instalments are agreed for it.
  const sale = await trade('sales', 1000);
  const isPaid = { ...unpaid, preYearSalesInvoicesCount: 0, preYearSalesInvoicesYears: [] };
  expect(await due()).toMatchObject(isPaid);
  const items = [{ number: 1, date: '2027-06-01T00:00:00', amount: 1000 }];
  const terms = { loan: 1000, installmentCount: 1, installmentPeriod: 30, installmentAmount: 1000, items };
  const agreement = { date: more.dateTime, contact: traders.customer, invoices: [sale], ...terms };
  await next.post('installment/setInProgress', await next.post('installment/save', agreement));
  expect(await due()).toMatchObject(isPaid);

  const bill = invoiceBody(traders.vendor, [invoiceLine(traders.goods, 1, 500)], more);
  await next.post('bill/saveApproved', bill);
  const days = { newYearStartDate: '2028-03-21T00:00:00', newYearEndDate: '2029-03-20T00:00:00' };
  const afterNext = owner.inYear((await next.post('closeFinancialYear/close', closingBody(days))).key);
  // One bill is open in each of the two earlier years, and the years are listed with the latest
  // first.
  const older = { preYearBillInvoicesCount: 2, preYearBillInvoicesYears: [2, 1] };
  expect(await afterNext.get('notification/getAppNotifications')).toMatchObject(older);
  // The years are deleted in the reverse order of their making.
  await afterNext.post('financialYear/deleteYear');
  await next.post('financialYear/deleteYear');
});
