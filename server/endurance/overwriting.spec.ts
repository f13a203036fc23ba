/*
 * Checks that a save made from an outdated read is told so instead of overwriting what was stored
 * meanwhile, and that lists do the same for rows changed since they were loaded. Random work and
 * `record` fill one business, a few calls prepare a second one, and the tests then run in order on
 * both. The table `edited` says for each save how to read a record and how to write it back with
 * another text; most tests walk through it. The last ones compare it with the list of calls, so a
 * new call that changes a business has to be sorted in somewhere.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { DiscountItemType } from '../../common/discount-scope';
import {
  AccountType,
  CategoryType,
  InstallmentPaymentMethod,
  InvoiceStatus,
  TaxInvoiceStatus,
  TransactionType,
  UserType,
} from '../../common/enums';
import { namesIds } from '../../common/calls/named-ids';
import { onlyReads } from '../../common/calls/only-reads';
import { invoiceKinds, invoiceTypes } from '../../common/invoice-kinds';
import { OpeningBalanceItemType } from '../../common/opening-balance';
import { PrintFormType } from '../../common/print/form-type';
import { createNew } from '../../common/print/template-kinds';
import { addTraders, invoiceBody, invoiceLine } from '../areas/invoices/testing';
import { type Call, calls } from '../http/calls';
import { accountOf } from '../kinds/account';
import { documentsOf } from '../ledger/posting';
import { updateBusiness } from '../store/business';
import { anyTime, type TestClient, testServer, type TestServer } from '../testing';
import { translators } from '../texts';
import { type Linked, RandomWork } from './random-work';
import { found, tasks } from './tasks';

let server: TestServer;
let work: RandomWork;
/** Somebody in a year in which much was recorded, and somebody in a business that has just begun. */
let busy: TestClient;
let fresh: TestClient;

/** What people edit: how they read it, each one there is, and the body that writes it back with another text. */
interface Edited {
  read(): Promise<any[]>;
  /**
   * Gets one element of what `read` answered and makes the body to send. It has to keep the marks
   * that tell how old the read is, or the server could not notice an outdated save.
   */
  write(read: any, text: string): unknown;
  /**
   * Who reads and saves; the tests take `busy` where this is left out.
   */
  by?: () => TestClient;
}

/** Records of a table, with the member in which people write a text. */
const records = (path: string, table: string, member: string, where = '1'): Edited => ({
  // Takes up to 30 records, the newest first, because some may refuse to be saved and the tests
  // then go on to the next. Records that do not answer with 200 are dropped here.
  read: async () => {
    const ids = work.db.all<{ id: number }>(`SELECT id FROM "${table}" WHERE ${where} ORDER BY id DESC LIMIT 30`);
    const answers = await Promise.all(ids.map(({ id }) => busy.send('GET', `${path}/${id}`)));
    return answers.flatMap(({ statusCode, body }) => (statusCode === 200 ? JSON.parse(body) : []));
  },
  write: (read, text) => ({ ...read, [member]: text }),
});

/** What a business has once, or as one list. */
const whole = (read: () => Promise<any>, write: Edited['write']): Edited => ({
  // Wrapped in a list of one, so that the tests can loop over it as they do over records.
  read: async () => [await read()],
  write,
  by: () => fresh,
});
/**
 * What `write` gives is spread last and replaces the members that were read; the others go back
 * unchanged.
 */
const setting = (name: string, write: (text: string) => object) =>
  whole(
    () => fresh.get(`setting/get${name}`),
    (read, text) => ({ ...read, ...write(text) }),
  );
/** Of the two texts the first is an even number, for settings that have two values: it changes what they begin with. */
const isFirst = (text: string) => Number(text) % 2 === 0;
const opened = () => fresh.get('business/loadBusinessAndYears');

/**
 * Two entries for each invoice type, one per status. The enum is read backwards for the path, so
 * Draft gives `saveDraft` and Approved `saveApproved`. `record` posts to the same paths, which
 * leaves at least one invoice for each entry.
 */
const invoices = invoiceTypes
  .flatMap((type) =>
    [InvoiceStatus.Draft, InvoiceStatus.Approved].map((status): [string, Edited] => {
      const { area } = invoiceKinds[type];
      const where = `invoiceType = ${type} AND status = ${status}`;
      return [`${area}/save${InvoiceStatus[status]}`, records(`${area}/get`, 'invoice', 'note', where)];
    }),
  )
  .filter(([path]) => path !== 'wastage/saveDraft');

/**
 * The keys are the paths exactly as `calls` spells them, placeholder included, because the test
 * for calls left out looks them up here. The tests put 1 in place of `:type` when they send, which
 * fits the product entry's reads from `category/get/1`.
 */
const edited: Record<string, Edited> = {
  'contact/save': records('contact/get', 'contact', 'note'),
  'product/save': records('product/get', 'product', 'description'),
  'bank/save': records('bank/get', 'bank', 'name'),
  'cash/save': records('cash/get', 'cash', 'name'),
  'pettyCash/save': records('pettyCash/get', 'pettyCash', 'name'),
  'project/save': records('project/get', 'project', 'title'),
  'warehouse/save': records('warehouse/get', 'warehouse', 'name'),
  'salesman/save': records('salesman/get', 'salesman', 'name'),
  'salesman/save2': {
    ...records('salesman/get', 'salesman', 'name'),
    // This call takes the salesman one level down, with the items beside it, so the mark travels
    // inside the nested record.
    write: ({ items, ...read }, name) => ({ salesman: { ...read, name }, items }),
  },
  'account/save': records('account/get', 'account', 'name', 'accountType = 0'),
  'category/save/:type': records('category/get/1', 'category', 'name', 'type = 1'),
  'priceListPage/save': records('priceListPage/get', 'priceListPage', 'note'),
  'discountItem/save': whole(
    async () => (await fresh.get('discountItem/list'))[0],
    (read, title) => ({ ...read, title }),
  ),
  'document/save': records('document/get', 'document', 'description', 'isManual'),
  'documentAggregation/save': records('documentAggregation/get', 'documentAggregation', 'description'),
  ...Object.fromEntries(invoices),
  'receipt/save': records('receipt/get', 'receipt', 'description', 'NOT isPayment'),
  'payment/save': records('payment/get', 'receipt', 'description', 'isPayment'),
  'moneyTransfer/save': records('moneyTransfer/get', 'moneyTransfer', 'description'),
  'warehouseReceipt/save': records('warehouseReceipt/get', 'warehouseReceipt', 'notes'),
  'stockTaking/save': records('stockTaking/get', 'stockTaking', 'person', 'NOT finished'),
  'installment/save': records('installment/get', 'installmentAgreement', 'note'),
  'installment/updateInstallmentNote': {
    ...records('installment/get', 'installmentAgreement', 'note'),
    // Changes the note of a single installment, the first of its agreement. The note as it was
    // read serves as the mark here: if the stored one is different by now, somebody else has
    // written it. An agreement without installments would throw in this pattern.
    write: ({ id: agreementId, items: [{ id: installmentId, note: stateMark }] }, note) => ({
      agreementId,
      installmentId,
      note,
      stateMark,
    }),
  },
  'salary/save': records('salary/get', 'salary', 'description'),
  'formDesigner/save': records('formDesigner/get', 'printTemplate', 'name'),
  // Both begin with an empty section.
  'openingBalance/update': whole(
    async () => ({ accounts: await fresh.get('account/list'), banks: await fresh.get('bank/list') }),
    ({ accounts, banks: [bank] }, text) => {
      // An opening balance names both the ledger account and the bank itself, so the account is
      // looked up by its role in the list.
      const account = accounts.find(
        (one: Linked & { accountType: AccountType }) => one.accountType === AccountType.Bank,
      );
      const item = { account, bank, balance: Number(text), currencyRate: 1, type: TransactionType.Debit };
      return { itemType: OpeningBalanceItemType.Bank, items: [item], stateMark: '' };
    },
  ),
  'shareHolder/save': whole(
    () => fresh.get('shareHolder/list'),
    ([first, second]: any[], text) => [
      { ...first, sharePercent: Number(text) / 100 },
      { ...second, sharePercent: 100 - Number(text) / 100 },
    ],
  ),
  'business/update': whole(
    async () => (await opened()).business,
    (read, phone) => ({ ...read, legalName: 'Pars', phone }),
  ),
  'business/updateSetting': whole(opened, ({ business, financialYears, basisMark }, text) => ({
    ...business,
    ...financialYears[0],
    tax: Number(text) / 100,
    stateMark: basisMark,
  })),
  'financialYear/updateSetting': whole(
    async () => (await opened()).financialYears[0],
    (read, name) => ({ ...read, name }),
  ),
  'business/updateUser': whole(
    async () => (await fresh.get('business/users'))[1],
    (read, text) => ({ ...read, salesmanCode: '', loginTime: { ...read.loginTime, editTime: Number(text) } }),
  ),
  'setting/setCurrencyTable': setting('CurrencyTable', (text) => ({
    items: [{ from: 'USD', to: 'IRR', rate: Number(text) }],
  })),
  'setting/updateInvoiceSetting': setting('InvoiceSetting', (text) => ({ editTime: Number(text) })),
  'setting/updateWarehouseSetting': setting('WarehouseSetting', (text) => ({
    allowNegativeQuantity: !isFirst(text),
  })),
  'setting/updateProductSetting': setting('ProductSetting', (title) => ({ priceList: [{ title, currency: 'IRR' }] })),
  'setting/updateAccountSettings': setting('AccountSettings', (text) => ({
    salesReceipt: isFirst(text) ? AccountType.AccountsPayable : AccountType.AccountsReceivable,
  })),
  'setting/updatePrintSetting': setting('PrintSetting', (documentTitle) => ({ documentTitle })),
  'setting/updateTaxCollectSetting': setting('TaxCollectSetting', (memoryId) => ({ memoryId })),
  'setting/updateSmsSetting2': setting('SmsSetting2', (invoiceTemplate) => ({ invoiceTemplate })),
};

/** Records what the random work has left out, or may have deleted. */
async function record(): Promise<void> {
  // The first day of the year in which `busy` works, so that what is recorded below falls into
  // that year.
  const date = `${work.years[0].startDate}T00:00:00`;
  const [startDate, endDate, validFrom, validTo] = [date, date, date, date];
  const { customer: buyer, goods } = await addTraders(busy);
  // Has to come before the invoices: some of their kinds take goods out, perhaps before any have
  // come in.
  await busy.post('setting/updateInvoiceSetting', { allowNegativeQuantity: true });
  for (const [path] of invoices)
    await busy.post(path, invoiceBody(buyer, [invoiceLine(goods, 1, 10)], { dateTime: date, note: 'A' }));
  const [fromCash, toCash] = [
    await busy.post('cash/save', { name: 'From', currency: 'IRR' }),
    await busy.post('cash/save', { name: 'To', currency: 'IRR' }),
  ];
  await busy.post('moneyTransfer/save', { dateTime: date, fromCash, toCash, fromAmount: 5, toAmount: 5 });
  // Looks up two accounts by their role, one for the wages and one for the opposite side of the
  // payroll.
  const [wages, oppositeSideAccountCredit] = ([AccountType.FreightExpense, AccountType.AccountsPayable] as const).map(
    (role) => ({
      id: accountOf(work.db, role),
    }),
  );
  // The amounts are keyed by the id of an account, which must be one of the items in the setting
  // of the payroll.
  const rows = [{ contact: buyer, amounts: { [wages.id]: 5 } }];
  const payroll = { setting: { items: [wages], oppositeSideAccountCredit }, rows };
  await busy.post('salary/save', { dateTime: date, description: 'A', ...payroll });
  const [paymentMethod, installmentCount] = [InstallmentPaymentMethod.Check, 1];
  const terms = { date, contact: buyer, loan: 5, installmentCount, paymentMethod, items: [{ date, checkNumber: '1' }] };
  // The inner call saves the agreement and yields the id, the outer one then sets it in progress.
  await busy.post('installment/setInProgress', { id: (await busy.post('installment/save', terms)).id });
  await busy.post('priceListPage/save', { name: 'A', title: 'A', startDate, endDate, products: [] });
  await busy.post('documentAggregation/save', { dateTime: date, transactions: [] });
  await busy.post('stockTaking/create', { warehouseId: work.some('warehouse')!.id });
  await busy.post('formDesigner/save', { ...createNew(PrintFormType.Invoice, translators.en), name: 'A' });
  // Nothing refers to these records, nor to the project and category below. Calls that delete rows
  // thus find some that can go, and find them early, since the newest are tried first.
  for (const holder of ['bank', 'cash', 'pettyCash', 'warehouse'])
    await busy.post(`${holder}/save`, { name: 'Unused', currency: 'IRR' });
  await busy.post('project/save', { title: 'Unused' });
  await busy.post(`category/save/${CategoryType.Product}`, { name: 'Unused', parentId: 0 });
  // The business gets its economic code and memory id before a tax invoice is made of the sale
  // below. That leaves a row in taxInvoice, without which the taxCollect calls would have nothing
  // to be tried on.
  updateBusiness(work.db, { economicCode: '411111111111' });
  await busy.post('setting/updateTaxCollectSetting', { memoryId: 'A1B2C3' });
  const sale = invoiceBody(buyer, [invoiceLine(goods, 1, 10)], { dateTime: date });
  await busy.post('taxCollect/createTaxInvoices', [(await busy.post('sales/saveApproved', sale)).id]);

  // The second business needs one of each thing that `edited` reads from it. Without this bank,
  // `openingBalance/update` would have none to put into its item.
  await fresh.post('bank/save', { name: 'A', currency: 'IRR' });
  const rule = { id: 0, title: 'A', type: DiscountItemType.AllProducts, percent: 5, amount: 0, oneTime: false };
  await fresh.post('discountItem/save', { ...rule, validFrom, validTo });
  // Two shareholders at 50 percent each, because `shareHolder/save` takes the first two of the
  // list and shifts the parts between them.
  const { customer, vendor } = await addTraders(fresh);
  await fresh.post(
    'shareHolder/save',
    [customer, vendor].map((contact) => ({ contact, sharePercent: 50 })),
  );
  // The invited member becomes the second user of the business, the one that `business/updateUser`
  // picks with index 1.
  const member = { emailOrPhone: 'a@example.com', userType: UserType.Standard, permissions: [], limitations: [] };
  await fresh.post('business/inviteUser', { ...member, salesmanCode: '', loginTime: anyTime });
}

beforeAll(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  server = await testServer();
  work = new RandomWork(server, tasks, 5);
  // The random steps work on what is founded here, so it comes first.
  await found(work);
  for (let step = 0; step < 400; step++) await work.step();
  busy = server.owner.inYear(work.years[0].key);
  fresh = server.stranger;
  // Last, because it uses both clients and because a random step after it could delete again what
  // it adds.
  await record();
});
afterAll(() => server.close());

/**
 * Shared by the tests, and counted up by 2 for each try, so that no text or request mark comes
 * twice.
 */
let texts = 1000;
// Sends two bodies made from the same read. The first may be saved; the second is outdated by then
// and must be told so. One record that can be saved is enough, refused ones are passed over.
it.each(Object.entries(edited))('%s writes over nobody', async (path, { read, write, by = () => busy }) => {
  const refused: string[] = [];
  for (const one of await read()) {
    texts += 2;
    // The first try gives the texts 1002 and 1003. Being even, the first one takes the first value
    // of a two-valued setting, and the second the other. As a share, 1002 becomes 10.02 percent,
    // which leaves 89.98 for the other holder.
    const [first, second] = [texts, texts + 1].map((text) => write(one, String(text)));
    const save = (body: unknown, marks: string) => by().send('POST', `${path.replace(':type', '1')}?${marks}`, body);
    const { statusCode, body } = await save(first, `requestMark=${texts}`);
    if (statusCode === 200) {
      expect((await save(second, `requestMark=${texts}a`)).body).toMatch(/^Saved-Meanwhile-/);
      // Whoever types on after a lost answer is asked about nobody but others. Records inside a body bear their own mark.
      if (path === 'salesman/save2') return;
      // Names the first save as one whose answer was lost, so that the change it made counts as
      // the sender's own.
      const inPlace = `lostMarks=${texts}&requestMark=${texts}`;
      expect((await save(first, `${inPlace}again`)).body).not.toMatch(/^Saved-Meanwhile-/);
      expect((await save(second, `${inPlace}b`)).body).not.toMatch(/^Saved-Meanwhile-/);
      // The save before stored the second text under a mark ending in b, which `lostMarks` does
      // not name. That change counts as somebody else's, so the same body is now outdated again.
      expect((await save(first, `${inPlace}c`)).body).toMatch(/^Saved-Meanwhile-/);
      return;
    }
    refused.push(body);
  }
  // Reached as well when nothing could be read at all; the list of refusals is empty then.
  throw new Error(`Nobody can save anything: ${refused.join()}`);
});

// Counts are begun by another call, and shares are one list.
const savedAnew = Object.keys(edited).filter((path) => /^(?!stockTaking|shareHolder).*\/save(?!2)/.test(path));
// Sends a record as a new one, then once more with another text while naming the first request as
// lost. The server must answer that the first had been saved already, rather than store a second
// record.
it.each(savedAnew)('%s tells of a new record whose answer was lost before it makes another', async (path) => {
  const { read, write, by = () => busy } = edited[path];
  const refused: string[] = [];
  for (const one of await read()) {
    texts += 2;
    const save = (text: number, address = '') => {
      // Spread last in the body, so it takes away what ties the copy to the record it was read
      // from. The request mark travels in the body here, not in the address as in the test above.
      const asNew = { id: 0, code: '', number: undefined, stateMark: '', requestMark: `new ${text}` };
      const sent = { ...(write(one, String(text)) as object), ...asNew };
      return by().send('POST', path.replace(':type', '1') + address, sent);
    };
    const { statusCode, body } = await save(texts);
    if (statusCode === 200) {
      // With text 1002 the first request is marked `new 1002`, and that is the mark named here.
      // The final dot of the pattern demands that something follows the dash.
      expect((await save(texts + 1, `?lostMarks=new ${texts}`)).body).toMatch(/^Saved-Before-./);
      return;
    }
    refused.push(body);
  }
  throw new Error(`Nobody can save anything: ${refused.join()}`);
});

// Saves the same body first in English and then in Persian, and compares the descriptions in the
// journal and on the documents between the two. The first save is needed because it settles the
// words for the text `Note`.
it('keeps the words of what is booked, whichever language the one speaks who saves its record', async () => {
  // Ordered by both columns, so that two readings can be compared as JSON.
  const words = () =>
    work.db.all(`SELECT documentId AS id, description FROM journalLine
      UNION SELECT id, description FROM document ORDER BY 1, 2`);
  const changed = new Set<string>();
  const booked = new Set<string>();
  for (const [path, { read, write, by = () => busy }] of Object.entries(edited)) {
    if (by() !== busy) continue;
    // Only records that have documents in the ledger can show whether booked words change.
    for (const one of (await read()).filter(({ id }) => documentsOf(work.db, id).length > 0)) {
      // Without its mark, because the same body goes out twice and the first save would make the
      // second an outdated one.
      const sent = { ...(write(one, 'Note') as object), stateMark: undefined };
      const save = (language: 'fa' | 'en') => busy.send('POST', path, sent, { language });
      if ((await save('en')).statusCode !== 200) continue;
      const before = words();
      if ((await save('fa')).statusCode === 200) booked.add(path);
      // Compared even if the second save was refused, since that must not change words either.
      if (JSON.stringify(words()) !== JSON.stringify(before)) changed.add(path);
    }
  }
  expect([...changed]).toEqual([]);
  // An empty `changed` proves nothing unless bookings were really saved twice, so these three
  // paths have to be among them.
  expect([...booked]).toEqual(expect.arrayContaining(['sales/saveApproved', 'receipt/save', 'installment/save']));
});

/** The tables of records whose calls have another name. */
const tables: Record<string, string> = {
  ...Object.fromEntries(Object.values(invoiceKinds).map(({ area }) => [area, 'invoice'])),
  payment: 'receipt',
  installment: 'installmentAgreement',
  formDesigner: 'printTemplate',
  taxCollect: 'taxInvoice',
};

/** Whether a list makes a call, for one of its rows or for those that are ticked. */
const isForRows = ({ path, body, changes, scope }: Call) => {
  // Spreading allows for calls without a body, which then have neither properties nor items.
  const { properties, items } = { ...body } as { properties?: object; items?: { type: string } };
  const names = Object.keys(properties ?? {});
  // A body with a `stateMark` tells by itself how old it is, so its ids do not make it a call for
  // rows.
  const namesSome = names.some(namesIds) && !names.includes('stateMark');
  // Three signs of a call for rows: a path that ends in an id or in `deleteAll`, a body that is a
  // list of integers, or a body with members that name ids.
  const namesRows = /\/(:id|deleteAll)$/.test(path) || items?.type === 'integer' || namesSome;
  return changes && /business|year/.test(scope) && namesRows;
};

/** The calls of lists that ask nothing here, and why. */
const unasked = {
  'the sample has none with which this can be done': [/^(received|paid)Check\//, /^installment\/setDraft$/],
  'only learns what has become of the row': [/^taxCollect\/inquiry$/],
  'leads to the record as it will be': [/\/(getPermanentLinkKey|sendInvoiceViaEmail)$/],
  'says by its own mark how old it is': [/^(document|account)\/save$/],
  'what is named has no entries in the log': [/^(archive|faraboom|note|sms)\//, /^report\/setFavorite$/],
  'makes something new of the rows': [/^taxCollect\/createTaxInvoices$/],
  'has happened already': [/^discountItem\/use$/],
  'asks by itself, about the prices alone': [/^product\/changePrice$/],
};

/** Sends a call for each of its records until one asks because it has changed since the log began. */
async function asksForSome({ method, path, body }: Call): Promise<boolean> {
  const [area] = path.split('/');
  // The discount rule was recorded in the second business, so its calls are tried there.
  const client = area === 'discountItem' ? fresh : busy;
  const db = server.services.businesses.open(client.business)!;
  const categoryId = db.get<{ id: number }>(
    'SELECT id FROM category WHERE type = ? ORDER BY id DESC',
    area === 'contact' ? CategoryType.Contact : CategoryType.Product,
  )!.id;
  // One body serves many calls: it carries the members that any of them may require, and
  // `asksForSome` need not know which call takes which.
  const flags = { active: true, paid: true, sent: true, returned: true, locked: true };
  const codes = { categoryId, status: TaxInvoiceStatus.Completed, type: 1, pattern: 1, subject: 1, method: 1 };
  const values = { serial: 7, reference: '', data: {}, enablePayment: false, bankAccounts: [] };
  const first = db.get<{ id: number }>(`SELECT min(id) AS id FROM "${tables[area] ?? area}"`)!.id;
  // For calls that merge, the record with the lowest id is the one that stays and the tried one is
  // merged into it.
  const mergedWith = (id: number) => ({ mainContactId: first, contactsId: [id], mainId: first, accountId: id });
  for (const { id } of db.all<{ id: number }>(`SELECT id FROM "${tables[area] ?? area}" ORDER BY id DESC LIMIT 60`)) {
    // Asked by id whatever the table, but it matters only where the path has a `:type`: a category
    // has to be addressed with its own type.
    const type = db.get<{ type: number }>('SELECT type FROM category WHERE id = ?', id)?.type;
    const named = path.replace(':type', String(type)).replace(':id', String(id));
    const sent =
      body && ('items' in body ? [id] : { id, idList: [id], ...flags, ...codes, ...values, ...mergedWith(id) });
    // Claims that the list was read when the log stood at its entry 1, so a row with a later entry
    // must make the server ask. Other answers, refusals among them, lead to the next of up to 60
    // rows.
    const answer = await client.send(method, `${named}?lastEntry=1`, sent ?? undefined);
    if (answer.body.startsWith('Changed-Since-')) return true;
  }
  return false;
}

it('lists ask before they do something to a row that has changed since it was read', async () => {
  const known = Object.values(unasked).flat();
  const silent: string[] = [];
  // All projects of the sample may be in use, and none of them can be deleted then.
  await busy.post('project/save', { title: 'Spare' });
  for (const call of calls.filter(isForRows)) {
    // Calls known to ask nothing are not sent at all, as the check of the patterns comes first.
    // The rest run one after another, since those that do not ask may really change the sample.
    if (!known.some((one) => one.test(call.path)) && !(await asksForSome(call))) silent.push(call.path);
  }
  expect(silent).toEqual([]);
});

// The path ends in a type, which is a number like an id. The category whose id equals that number
// is changed first, so that it has a fresh entry in the log. Adding another category with
// `lastEntry=1` must still go through; a server that took the type for an id would ask about the
// changed one.
it('takes no type in an address for the record with that id', async () => {
  const type = CategoryType.Contact;
  const { id, name } = work.db.get<{ id: number; name: string }>('SELECT id, name FROM category WHERE id = ?', type)!;
  await busy.post(`category/save/${type}`, { ...(await busy.get(`category/get/${type}/${id}`)), name: `${name}!` });
  const added = await busy.send('POST', `category/save/${type}?lastEntry=1`, { name: 'Added', parentId: id });
  expect([added.statusCode, added.body]).toEqual([200, expect.stringContaining('Added')]);
});

/** What changes something else than what was read before, and why. A new call is added here or above. */
const others = {
  'deletes, and what is gone is gone': [/\/(delete|remove)/i, /^payPing\/detach$/, /^faraboom\/disconnect$/],
  'makes or sends something new': [
    /\/(create|create[A-Z]\w+|upload|quick|send|send\w+Email|generateCsr|backup|makeCopy|inviteUser|get\w+(Key|Url))$/,
    /^import\//,
    /^note\/save$/,
    /^faraboom\/(transfer|paya|satna|billInquiry|billPay|startLogin|refreshToken)$/,
    /^inquiry\//,
    /^wallet\/(transfer|startPay)$/,
  ],
  'does one thing to records, whatever they hold': [
    /\/(merge|activate|changeCategory|sortDocuments|changeTransactionsAccount|changeLockStatus|changePrivacy)$/,
    /\/change(Paid|Sent|Return|Invoice)Status$/,
    /^(received|paid)Check\//,
    /^installment\/(set|cancel|settle|changeInstallmentStatus)/,
    /^stockTaking\/(start\/:id|finish)$/,
    /^taxCollect\/inquiry$/,
    /^sms\/updateStatus$/,
    /^updater\//,
    /^warehouseReceipt\/updateOpeningBalanceReceipts$/,
    /^closeFinancialYear\/close$/,
    /^business\/changeOwnership$/,
    /^discountItem\/use$/,
  ],
  'sets one value, which is seen beside the new one': [
    /^taxCollect\/(change|setAdditionalData)/,
    /^faraboom\/editBillHistory$/,
    /^business\/updateLogo$/,
  ],
  'writes only the prices that were typed, and asks by itself': [/^product\/changePrice$/],
  'changes a list that is read anew just before': [
    /^setting\/(updateBarcodeTemplates|setInvoiceRepeatedNoteList|saveSmsTemplates)$/,
    /^contact\/updateBankAccounts$/,
  ],
  'is merged with what is stored': [
    /^dashboard\/save$/,
    /^setting\/setSettings$/,
    /^report\/setFavorite$/,
    /^notification\/updateAppNotificationsSetting$/,
  ],
};

// A path is known if it is a key of `edited` or matches a pattern in `others`. Calls that change
// nothing, or something outside a business and its years, are not looked at.
it('no call that changes a business is left out above', () => {
  const known = Object.values(others).flat();
  const ofBusinesses = calls.filter(({ changes, scope }) => changes && (scope === 'business' || scope === 'year'));
  const paths = ofBusinesses.map(({ path }) => path);
  expect(paths.filter((path) => !edited[path] && !known.some((one) => one.test(path)))).toEqual([]);
});

// `onlyReads` judges by the path alone, so a changing call with a misleading name would turn up in
// this list.
it('whoever gets no answer to a change is not told that it was only read', () => {
  expect(calls.filter(({ changes, path }) => changes && onlyReads(path)).map(({ path }) => path)).toEqual([]);
});
