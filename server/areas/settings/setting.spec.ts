/*
 * Tests settings, salesmen and financial years by sending calls to one test server and reading the
 * answers back. The cases share that server and its database, so what one case saves is still
 * there for the next. The case about years counts on this: it expects a single document at its
 * end, so no case before it may leave one behind.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { DocumentStatus, DocumentType, InventoryMethod, TransactionType, AccountType } from '../../../common/enums';
import { accountOf } from '../../kinds/account';
import { post } from '../../ledger/posting';
import { insertYear, readBusiness, readYears } from '../../store/business';
import { testServer, type TestServer } from '../../testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

/**
 * Joins status and body into one text, so that a single match checks both, as in '404
 * salesman-Not-Found'. It uses send, since post rejects when a call is refused.
 */
const failure = async (path: string, body: unknown) => {
  const answer = await server.owner.send('POST', path, body);
  return `${answer.statusCode} ${answer.body}`;
};

it('keeps settings whole: defaults first, then what was sent, never what the server alone sets', async () => {
  const { owner } = server;
  const before = await owner.get('setting/getInvoiceSetting');
  expect(before).toMatchObject({ serialNumberPlace: 'Description', defaultContact: null, userDefaultContact: null });

  const [category] = await owner.get('category/list/3');
  const { stateMark: _, ...contact } = await owner.post('contact/save', { id: 0, displayName: 'Walk-in', category });
  // payPingAttached and onlineInvoiceCredit are declared with own in the setting. They are sent
  // with new values here and must come back below as they were before.
  const sent = { ...before, defaultContact: contact, disableTax: true, payPingAttached: true, onlineInvoiceCredit: 9 };
  await owner.post('setting/updateInvoiceSetting', sent);
  // This second call carries one field. The contact and disableTax of the first call must outlast
  // it, so an update has to merge what is sent into what is stored.
  await owner.post('setting/updateInvoiceSetting', { editTime: 30 });
  const after = await owner.get('setting/getInvoiceSetting');
  const changed = { defaultContact: contact, disableTax: true, editTime: 30, stateMark: expect.any(String) };
  expect(after).toEqual({ ...before, ...changed });

  // The preset contact may be deleted; the setting is then empty.
  await owner.post('contact/delete', [contact.id]);
  expect((await owner.get('setting/getInvoiceSetting')).defaultContact).toBeNull();
  expect((await server.member().send('POST', 'setting/updateInvoiceSetting', {})).body).toBe('Object-Access-Denied');
});

it('refuses rates, sides, keys and captions that nothing could use', async () => {
  const table = { items: [{ from: 'USD', to: 'IRR', rate: 600000 }] };
  await server.owner.post('setting/setCurrencyTable', table);
  expect(await server.owner.get('setting/getCurrencyTable')).toMatchObject(table);
  // Each body breaks one rule: a rate of 0, an account type other than receivable or payable, a
  // key outside settingKeys, and a sixth caption where five are allowed. The calls start as the
  // list is built and run side by side.
  const refused = [
    failure('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 0 }] }),
    failure('setting/updateAccountSettings', { contactReceipt: AccountType.Bank }),
    failure('setting/setSettings', { keys: ['Anything'], values: ['x'] }),
    failure('setting/updatePrintSetting', { documentSignatures: ['1', '2', '3', '4', '5', '6'] }),
  ];
  for (const text of await Promise.all(refused)) expect(text).toMatch(/^400 /);
});

it('answers one value for each key', async () => {
  const keys = ['Repetitive-Description'];
  expect(await server.owner.post('setting/getSettings', { keys })).toMatchObject([{ value: '' }]);
  await server.owner.post('setting/setSettings', { keys, values: ['["اجاره"]'] });
  expect(await server.owner.post('setting/getSettings', { keys })).toMatchObject([{ value: '["اجاره"]' }]);
});

it('lets administrators arrange the business’s folders, and each member his or her own', async () => {
  const keys = ['quickAccess', 'quickAccessCustom'];
  const clerk = server.member();
  await server.owner.post('setting/setSettings', { keys, values: ['shared', 'the owner’s'] });
  // quickAccess belongs to the administrators, so the request is refused as a whole, although the
  // clerk may save quickAccessCustom alone. The reads below show that nothing of it was written.
  expect((await clerk.send('POST', 'setting/setSettings', { keys, values: ['', ''] })).statusCode).toBe(401);
  await clerk.post('setting/setSettings', { keys: [keys[1]], values: ['the clerk’s'] });
  expect(await clerk.post('setting/getSettings', { keys })).toMatchObject([
    { value: 'shared' },
    { value: 'the clerk’s' },
  ]);
  expect((await server.owner.post('setting/getSettings', { keys }))[1].value).toBe('the owner’s');
});

it('keeps the folders that somebody else has made while a page was open', async () => {
  const keys = ['quickAccess'];
  const tree = (...names: string[]) =>
    JSON.stringify({ name: 'Root', folders: names.map((name) => ({ name, folders: [], items: [] })), items: [] });
  const save = (before: string, value: string) =>
    server.owner.post('setting/setSettings', { keys, values: [value], treesBefore: [before] });
  await save('', tree('Tea'));
  await save(tree('Tea'), tree('Tea', 'Pens'));
  await save(tree('Tea'), tree('Ink'));
  expect(await server.owner.post('setting/getSettings', { keys })).toEqual([
    { key: keys[0], value: tree('Pens', 'Ink') },
  ]);
});

it('lists the cities of a province', async () => {
  const loadOptions = { filter: ['name', 'contains', 'اصفهان'] };
  const [province] = (await server.owner.post('setting/getTaxProvinces', loadOptions)).data;
  const cities = await server.owner.post('setting/getTaxCities2', { provinceCode: String(province.id), loadOptions });
  expect(cities).toMatchObject({ data: [{ name: 'اصفهان' }], totalCount: 1 });
  const none = await server.owner.post('setting/getTaxCities2', { provinceCode: '', loadOptions: {} });
  expect(none).toEqual({ data: [], totalCount: 0 });
});

it('gives a salesman other percentages for some products, and a contact where commission is booked', async () => {
  const { owner } = server;
  const [category] = await owner.get('category/list/1');
  const items = [{ categoryId: category.id, salesPercent: 7 }];
  const sara = { id: 0, name: 'Sara', salesPercent: 5, items: null };
  const saved = await owner.post('salesman/save2', { salesman: sara, items });
  // The item was sent without a percentage for returns and is answered with -1 there.
  expect(saved).toMatchObject({ code: '0001', contact: null, items: [{ salesPercent: 7, salesReturnPercent: -1 }] });
  // An empty list takes away the percentages saved before. The salesman goes back with the id that
  // was answered, so this changes Sara and does not add a second one.
  expect((await owner.post('salesman/save2', { salesman: saved, items: [] })).items).toEqual([]);
  expect(await failure('salesman/save2', { salesman: { ...sara, addJournalRecord: true }, items })).toMatch(/^400 /);
  expect(await failure('salesman/delete', [999999])).toBe('404 salesman-Not-Found');
});

it('keeps documents within their year, and deletes the newest year with all that is in it', async () => {
  const { owner, db } = server;
  const business = readBusiness(db, owner.business);
  const [first] = readYears(db, owner.business);
  // Books 5 on both sides, so the document balances, and goes straight to the ledger, where the
  // case can choose the year and the type.
  const book = (year: typeof first, date: string, type: DocumentType) => {
    const line = (side: TransactionType, role: AccountType) => ({
      accountId: accountOf(db, role as 1),
      type: side,
      amount: 5,
    });
    const lines = [
      line(TransactionType.Debit, AccountType.BankFees),
      line(TransactionType.Credit, AccountType.OtherRevenue),
    ];
    return post({ db, business, year }, { type, date, description: '', lines, status: DocumentStatus.Approved });
  };
  book(first, '2026-05-01', DocumentType.Normal);
  const setting = {
    startDate: '2026-05-02T00:00:00',
    endDate: '2027-03-20T00:00:00',
    name: '1405',
    allowEditOpeningBalance: false,
  };
  // The document of 2026-05-01 would fall outside a year that begins a day later. The message
  // gives the latest start allowed, which is that same day: 1405/02/11 in the Persian calendar.
  expect(await failure('financialYear/updateSetting', setting)).toMatch(/^400 .*حداکثر ۱۴۰۵\/۰۲\/۱۱/);
  await owner.post('financialYear/updateSetting', { ...setting, startDate: '2026-04-01T00:00:00' });
  // The range begins at the first document, 2026-05-01, and not at the start of the year, which
  // was just moved to 2026-04-01.
  expect(await owner.get('financialYear/getDocumentsDateRange')).toMatchObject({ min: '2026-05-01T00:00:00' });

  book(first, '2027-03-20', DocumentType.Closing);
  // Runs before the second year is inserted and so does not touch it.
  db.run('UPDATE financialYear SET closed = 1');
  const dates = { name: '1406', startDate: '2027-03-21', endDate: '2028-03-19', firstYear: false };
  const rest = { allowEditOpeningBalance: false, useInventorySystem: true, inventoryMethod: InventoryMethod.FIFO };
  const number = insertYear(db, { ...dates, ...rest });
  const second = readYears(db, owner.business).find((year) => year.number === number)!;
  book(second, '2027-04-01', DocumentType.Normal);

  // What its warehouses hold was carried over as it was.
  const { calendar, accountingMethod } = readBusiness(db, owner.business);
  const basis = { calendar, accountingMethod, tax: 10, supportMultiCurrency: false, otherCurrencies: '' };
  const without = { ...basis, useInventorySystem: false, inventoryMethod: first.inventoryMethod };
  expect(await failure('business/updateSetting', without)).toBe('400 Financial-Year-Is-Closed');

  // The key in this header picks the year that a call works on.
  const headers = { 'ledgora-business-key': second.key };
  const moved = async (startDate: string, endDate: string) => {
    const sent = { ...setting, startDate: `${startDate}T00:00:00`, endDate: `${endDate}T00:00:00` };
    return (await owner.send('POST', 'financialYear/updateSetting', sent, { ...headers, language: 'en' })).body;
  };
  // The first year ends on 2027-03-20, so the second cannot begin before 1406-01-01, which is
  // 2027-03-21. Its document of 2027-04-01 is dated 1406-01-12, so an end on 2027-03-31 would
  // leave it outside.
  expect([await moved('2027-03-20', '2028-03-19'), await moved('2027-03-21', '2027-03-31')]).toEqual([
    'Start date must be at least 1406-01-01.',
    'End date must be at least 1406-01-12.',
  ]);
  const deleted = await owner.send('POST', 'financialYear/deleteYear', {}, headers);
  expect(JSON.parse(deleted.body)).toEqual({ key: first.key });
  // Two documents are gone: the one of the deleted year and the closing document of the first
  // year, which is open again.
  expect(db.all('SELECT dateTime FROM document')).toEqual([{ dateTime: '2026-05-01' }]);
  expect(await owner.get('financialYear/getCurrent')).toMatchObject({ key: first.key, closed: false });
  // One year is left, and that one cannot be deleted.
  expect(await failure('financialYear/deleteYear', {})).toBe('400 Unable-To-Delete');
});
