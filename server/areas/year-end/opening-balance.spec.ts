/*
 * Exercises the opening balance of a year end to end: how sections of rows are saved, valued,
 * divided among the shareholders and carried into the next year. A new server and company are made
 * before each test, and requests go through logged-in clients, so rights, rates and state marks
 * take part as they would in use. Saves send a section's complete rows, and the reply holds the
 * resulting document, which is mostly compared as text lines of role, holder and signed amount,
 * with debits positive and credits negative. Later tests close the year, open a client in the
 * following one with inYear, and must allow editing there before the carried balance can be
 * changed.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { AccessLimitationType, AccountType, CheckStatus, UserType } from '../../../common/enums';
import { sum } from '../../../common/money';
import { OpeningBalanceItemType as Section } from '../../../common/opening-balance';
import { Permission } from '../../../common/permission';
import { unpackRows } from '../../../common/reports/packed-rows';
import { Random } from '../../demo/random';
import { questionIn, textOf } from '../../records/faults';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { invoiceBody, invoiceLine } from '../invoices/testing';
import { byBank, byCheck, day, receiptBody, refusal } from '../treasury/testing';
import { addCompany, checkItem, closingBody, saveSection, told } from './testing';

const { Bank, Inventory, AccountsReceivable, AccountsPayable, LegalReserve, Withdrawals } = AccountType;
let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addCompany>>;

// Expected values below are complete lists, first ids and even empty tables, so they hold only
// because nothing is left over from the test before. The clients and records are reassigned here,
// which is why tests read cast inside their own bodies and not while the file loads.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  cast = await addCompany(server);
});
afterEach(() => server.close());

/**
 * The items are the whole section as it shall be afterwards: a row that is left out is dropped,
 * and a call without items empties the section. A test that wants to keep a stored row has to send
 * it again.
 */
const save = (section: Section, ...items: object[]) => saveSection(owner, section, ...items);
/**
 * Sets the rate of the business itself, which is separate from the conversion table kept with the
 * opening balance. Several tests change it after a save to show that the stored values do not
 * follow.
 */
const setRate = (rate: number) => owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
/**
 * Transactions without a cheque give an empty array, which flatMap drops, so the result holds
 * cheques alone, in the order of their transactions. Callers destructure it by position.
 */
const checksIn = (opening: any): any[] => opening.transactions.flatMap(({ check }: any) => check ?? []);

it('replaces one section at a time, and the capital takes the rest by percent', async () => {
  const { on, bank, dollars, customer, vendor, ali } = cast;
  expect(await refusal(owner, 'openingBalance/get', undefined, 'GET')).toBe('404 Opening-Balance-Not-Found');
  // An empty section begins no document: that could not be deleted.
  expect(await save(Section.Cash)).toMatchObject({ id: 0, transactions: [], stateMarks: {} });
  expect(await refusal(owner, 'openingBalance/get', undefined, 'GET')).toBe('404 Opening-Balance-Not-Found');
  const currencyTable = { items: [{ from: 'USD', to: 'IRR', rate: 101 }] };
  const items = [on(Bank, 1000, { bank }), on(Bank, 2.5, { bank: dollars, currency: 'USD', currencyRate: 101 })];
  // Rials and tomans are one money: a second rate for them counts nowhere, and is not told.
  const sent = [...currencyTable.items, { from: 'USD', to: 'IRT', rate: 9 }];
  const body = { itemType: Section.Bank, items, currencyTable: { items: sent } };
  // Dollars are rounded to whole rials before the division: 2.5 at 101 is 252.5, stored as 253.
  // The capital must balance 1253, and at 60 and 40 percent that is 751.8 and 501.2, rounded to
  // 752 and 501, which still add up to 1253.
  const first = await owner.post('openingBalance/update', body);
  expect(told(first)).toEqual(['Bank 1000', 'Bank 253', 'OpeningCapital Ali -752', 'OpeningCapital Sara -501']);
  expect(first.transactions[1]).toMatchObject({ currency: 'USD', currencyAmount: 2.5, bank: { name: 'Dollars' } });

  await save(Section.AccountReceivable, on(AccountsReceivable, 300, { contact: customer }));
  await save(Section.AccountsPayable, on(AccountsPayable, -200, { contact: vendor }));
  // The account is given by its name here, where other rows give an account type. Such accounts
  // are told as General, without a name of their own.
  await save(Section.OtherAssets, on('زمین', 50));
  await save(Section.OtherLiabilities, on('تسهیلات بلندمدت بانکی', -30));
  await save(Section.OtherEquity, on(LegalReserve, -40));
  await save(Section.OtherEquityOther, on(Withdrawals, 20, { contact: ali }));
  // Emptying the bank section leaves 300 - 200 + 50 - 30 - 40 + 20 = 100 in the other sections.
  // The capital is worked out again from that sum, so 60 and 40 remain of the earlier 752 and 501.
  const last = await save(Section.Bank);
  expect(first.currencyConversionTable).toMatchObject(currencyTable);
  // A rate goes with the last line in its currency: the next one begins with the business's.
  expect(last).toMatchObject({ id: first.id, dateTime: '2026-03-21T00:00:00', currencyConversionTable: { items: [] } });
  expect(told(last)).toEqual([
    'AccountsPayable Vendor -200',
    'AccountsReceivable Customer 300',
    'General -30',
    'General 50',
    'LegalReserve -40',
    'OpeningCapital Ali -60',
    'OpeningCapital Sara -40',
    'Withdrawals Ali 20',
  ]);

  // The same empty section is sent once more by a client in another language. The description was
  // written when the document began and has to stay as it was, not be translated by whoever saves
  // later.
  const none = { itemType: Section.Bank, items: [], currencyTable: { items: [] } };
  const inEnglish = await owner.send('POST', 'openingBalance/update', none, { language: 'en' });
  expect(JSON.parse(inEnglish.body)).toMatchObject({ description: first.description });
});

it('divides the capital anew with corrected shares, and only its change once the business works', async () => {
  const { on, bank, goods, central, ali, sara, write } = cast;
  const share = async (ofAli: number) => {
    // The second share is what the first leaves of 100, so each call sends a complete division.
    // The result is read back from the opening balance, because saving the shares is itself what
    // may divide the capital anew.
    const parts = [ofAli, 100 - ofAli].map((sharePercent, place) => ({ contact: [ali, sara][place], sharePercent }));
    await owner.post('shareHolder/save', parts);
    return told(await owner.get('openingBalance/get'));
  };
  await save(Section.Inventory, on(Inventory, 200, { product: goods, warehouse: central, quantity: 2 }));
  await save(Section.Bank, on(Bank, 800, { bank }));
  const begun = ['Bank 800', 'Inventory 200'];
  expect(await share(70)).toEqual([...begun, 'OpeningCapital Ali -700', 'OpeningCapital Sara -300']);
  await share(60);
  // An ordinary document is the turning point: from here on, new shares no longer touch capital
  // that is already booked. The 600 and 400 from the call before therefore survive the change to
  // 50 percent.
  await write([on(Bank, 5, { bank }), on(AccountsReceivable, -5, { contact: ali })]);
  expect(await share(50)).toEqual([...begun, 'OpeningCapital Ali -600', 'OpeningCapital Sara -400']);
  // Two changes follow, each divided at 50 and 50. Dropping the stock of 200 takes 100 from both,
  // leaving 500 and 300; raising the bank from 800 to 1010 adds 105 to both, giving 605 and 405.
  await save(Section.Inventory);
  const opening = await save(Section.Bank, on(Bank, 1010, { bank }));
  expect(told(opening)).toEqual(['Bank 1010', 'OpeningCapital Ali -605', 'OpeningCapital Sara -405']);
});

it('brings stock into its warehouses, its serial numbers once, and costs later sales anew', async () => {
  const { on, goods, central, shop, customer, bank } = cast;
  // Both rows carry the same two serial numbers on purpose, so that storing them per row would
  // show up as duplicates in the document.
  const row = (warehouse: object, quantity: number, amount: number) =>
    on(Inventory, amount, { product: goods, warehouse, quantity, serialNumbers: ['A', 'B'], description: 'Counted' });
  await save(Section.Inventory, row(central, 3, 300), row(shop, 1, 150));
  const opening = await save(Section.Bank, on(Bank, 50, { bank }));
  expect(opening.serialNumbers).toEqual(['A', 'B'].map((serial) => ({ productCode: goods.code, serial })));
  // Position matters in this match: the bank line comes first, then the two stock lines with their
  // typed description, then one capital line for each of the two shareholders.
  expect(opening.transactions).toMatchObject([{}, ...Array(2).fill({ description: 'Counted' }), {}, {}]);
  const many = Array.from({ length: 49 }, (_, place) => String(place));
  // Varies the count of serial numbers and the quantity apart from each other. With a quantity of
  // 4, 48 numbers pass and 49 do not; the same 48 are refused with a quantity of 3, so the limit
  // grows with the quantity.
  const numbered = (count: number, quantity: number) => ({
    itemType: Section.Inventory,
    items: [{ ...row(central, quantity, 450), serialNumbers: many.slice(0, count) }],
  });
  const tooMany = '400 InvoiceItem-0-Too-Many-Serial-Numbers';
  expect(await refusal(owner, 'openingBalance/update', numbered(49, 4))).toBe(tooMany);
  await owner.post('openingBalance/update', numbered(48, 4));
  expect(await refusal(owner, 'openingBalance/update', numbered(48, 3))).toBe(tooMany);
  await save(Section.Inventory, row(central, 3, 300), row(shop, 1, 150));
  // The row for warehouse 0 holds the total over the warehouses, 3 + 1 pieces worth 300 + 150.
  // Value is kept there alone; the rows of the single warehouses count pieces and have 0 as their
  // value.
  const shelves = 'SELECT warehouseId, quantity, value FROM stockSum ORDER BY warehouseId';
  expect(server.db.all<object>(shelves).map(Object.values)).toEqual([
    [0, 4, 450],
    [central.id, 3, 0],
    [shop.id, 1, 0],
  ]);

  // Two pieces are sold at 500 while the stock costs 450 for 4. The opening stock is then replaced
  // by 4 pieces for 800, so a piece costs 200 and the profit of the stored sale must become 1000 -
  // 400 = 600.
  const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 2, 500)]));
  await save(Section.Inventory, row(shop, 4, 800));
  expect((await owner.get(`sales/get/${sale.id}`)).profit).toBe(600);
});

it('keeps a cheque that has moved on and says so to who would change it, and changes or drops the others', async () => {
  const { customer: payer, vendor, bank, dollars } = cast;
  await setRate(30);
  const first = await save(Section.NotesReceivable, ...[10, 20, 30].map((amount) => checkItem(amount, { payer })));
  const [cleared, changed] = checksIn(first);
  // Clearing the first cheque is what ties it down. The second stays untouched and may still be
  // edited, and the third is simply not sent again later, which drops it.
  await owner.post('receivedCheck/clear', { checkId: cleared.id, dateTime: day, bank });
  const other = checkItem(25, { payer, id: changed.id });
  // Four ways to disturb the cleared cheque: leaving it out, another amount, another payer, and a
  // changed row without an id that bears its number. Each is sent together with a permitted
  // change, so the refusal has to cover the whole save.
  const refused = [
    [],
    [checkItem(11, { payer, number: '10', id: cleared.id })],
    [checkItem(10, { payer: vendor, id: cleared.id })],
    // Whoever got no answer to the first save sends it as a new one.
    [checkItem(11, { payer, number: '10' })],
  ];
  for (const items of refused)
    await expect(save(Section.NotesReceivable, ...items, other)).rejects.toThrow('Unable-To-Delete-Receipt');
  // Sent unchanged, the cleared cheque is accepted with its id and also with id 0, where it has to
  // be recognised as the stored one instead of being entered a second time.
  for (const id of [0, cleared.id]) await save(Section.NotesReceivable, checkItem(10, { payer, id }), other);
  await save(Section.ChecksInCollection, checkItem(40, { payer, depositBank: bank, depositDate: day }));
  // The cheque takes its currency from the bank it is drawn on: 2 dollars at the rate of 30 are
  // the 60 that are told as payable.
  const opening = await save(Section.NotesPayable, checkItem(2, { payBank: dollars, payee: 'Sara' }));
  expect(checksIn(opening)).toMatchObject([
    { id: cleared.id, amount: 10, status: CheckStatus.Cleared, locked: true },
    { id: changed.id, amount: 25, status: CheckStatus.Normal, locked: false },
    { status: CheckStatus.Deposited, depositBank: { id: bank.id }, locked: false },
    { paidCheck: true, currency: 'USD' },
  ]);
  expect(told(opening)).toContain('NotesPayable -60');

  // Deleting the cheque by its own route also removes it from the opening balance. What remains is
  // 25 + 40 - 60 = 5, of which the 60 percent holder has 3.
  await owner.delete(`receivedCheck/delete/${cleared.id}`);
  expect((await owner.get('receivedCheck/list2')).map(({ amount }: any) => amount)).toEqual([25, 40]);
  expect(told(await owner.get('openingBalance/get'))).toContain('OpeningCapital Ali -3');
});

it('lets cheques stand for what had come to their account with a merged one, in whatever order they are changed', async () => {
  const { on, customer, vendor, accountId } = cast;
  const notes = accountId(AccountType.NotesReceivable);
  // Copies the settings of the cheque account under id 0 and an empty code, which makes a new
  // account of the same sort. It can then hold plain amounts without cheques until it is merged.
  const body = { ...(await owner.get(`account/get/${notes}`)), id: 0, code: '', name: 'Cheques here' };
  const { id: merged } = await owner.post('account/save', body);
  const saveAll = async (rows: any[]): Promise<any[]> =>
    checksIn(await save(Section.NotesReceivable, ...rows.map((row) => checkItem(row.amount, row))));
  // This one was there before, and so stands for nothing else.
  const [first] = await saveAll([{ payer: customer, amount: 100 }]);
  // These amounts belong to the contacts but have no cheques behind them. After the merge they sit
  // in the cheque account, 50 for the one and 30 for the other, and cheques entered later are
  // first set against them.
  const came = [on('Cheques here', 50, { contact: customer }), on('Cheques here', 30, { contact: vendor })];
  await save(Section.OtherAssets, ...came);
  await owner.post('account/merge', { mainId: notes, accountId: merged });

  // The constant seed is meant to give the same course on each run, so that a failure, which names
  // its step, can be followed again.
  const random = new Random(5);
  const typed = () => ({ payer: random.one([customer, vendor]), amount: random.one([5, 20, 40, 500]) });
  let entered: any[] = [];
  for (let step = 0; step < 40; step++) {
    // Null stands for a cheque yet to be entered, and is the sole choice while there are none.
    // Spreading null adds nothing, so the last branch below serves both cases: a chosen row keeps
    // its id and is edited, and null makes a new one. The step as number keeps a new cheque from
    // being taken for a stored one.
    const row = random.one([null, ...entered]);
    const others = entered.filter((one) => one !== row);
    if (row && random.chance(20)) await owner.delete(`receivedCheck/delete/${row.id}`);
    else if (row && random.chance(20)) await saveAll([first, ...others]);
    else await saveAll([first, ...others, { ...row, number: `${step}`, ...typed() }]);

    const opening = await owner.get('openingBalance/get');
    // The reply is the source for the next step, since ids are given by the server. The first
    // cheque is left out because its 100 is counted separately as what was there before.
    entered = checksIn(opening).filter(({ id }) => id !== first.id);
    const booked = told(opening).map((line) => line.split(' '));
    for (const [name, before, without] of [
      ['Customer', 100, 50],
      ['Vendor', 0, 30],
    ] as const) {
      const own = entered.flatMap(({ payer, amount }) => (payer.displayName === name ? amount : []));
      // Splitting at spaces works because the contacts in this test have names of one word. Lines
      // without a holder have the amount in second place, but they are of other roles and fall out
      // here.
      const held = booked.flatMap(([role, whose, amount]) =>
        role === 'NotesReceivable' && whose === name ? +amount : [],
      );
      // Cheques replace the amount without cheques up to its size, and only what goes beyond
      // raises the account. For the customer, cheques of 20 and 5 leave 100 + 50 = 150, while 40
      // and 20 make 100 + 60 = 160. Deleting them brings the 50 back.
      expect(sum(held, 0), `step ${step}: ${name}, cheques of ${own}`).toBe(before + Math.max(sum(own, 0), without));
    }
  }
});

it('dates its cheques by the first day of the year, also when that moves, but not those carried over', async () => {
  const { customer: payer } = cast;
  const arrivals = async (client: TestClient) =>
    (await client.get('receivedCheck/list2')).map(({ receiptDate }: any) => receiptDate.slice(0, 10));
  // Moves the start of the first year in the client's list. Editing is allowed in the same
  // request, because the second year's opening balance could not be changed otherwise; the other
  // settings are sent back as they were read.
  const begin = async (client: TestClient, startDate: string) => {
    const year = (await client.get('financialYear/list'))[0];
    const sent = { ...year, startDate: `${startDate}T00:00:00`, allowEditOpeningBalance: true };
    await client.post('financialYear/updateSetting', sent);
  };
  await save(Section.NotesReceivable, checkItem(10, { payer }));
  await begin(owner, '2026-04-21');
  expect(await arrivals(owner)).toEqual(['2026-04-21']);

  const next = owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
  await begin(next, '2027-03-21');
  const [carried] = checksIn(await next.get('openingBalance/get'));
  // The carried cheque goes along with its id, since leaving it out would drop it. When the start
  // moves again, the new cheque follows it and the carried one keeps the day it got in the year
  // before.
  await saveSection(next, Section.NotesReceivable, checkItem(10, { payer, id: carried.id }), checkItem(20, { payer }));
  await begin(next, '2027-04-21');
  // Dates in this form sort correctly as text, so sorting frees the comparison from the order of
  // the list.
  expect((await arrivals(next)).sort()).toEqual(['2026-04-21', '2027-04-21']);
});

it('leaves what is closed to a limited member as it is, whatever he or she saves', async () => {
  const { on, customer, vendor, goods, central, shop } = cast;
  // The customer is moved into a category of its own below the present one. Limiting the clerk to
  // that path opens this contact and leaves the vendor closed.
  const retail = await owner.post('category/save/3', { name: 'Retail', parentId: customer.category.id });
  await owner.post('contact/save', { ...customer, category: retail });
  const debt = (contact: object, amount: number) => on(AccountsReceivable, amount, { contact });
  const stock = (warehouse: object, quantity: number, serial: string) =>
    on(Inventory, quantity * 100, { product: goods, warehouse, quantity, serialNumbers: [serial] });
  await save(Section.AccountReceivable, debt(customer, 100), debt(vendor, 5000));
  // Both warehouses hold the same serial number. The clerk will clear the open one, and the number
  // must outlast that, because the closed warehouse still has it.
  await save(Section.Inventory, stock(central, 3, 'A'), stock(shop, 1, 'A'));

  const { OpeningBalance_Edit, Contact_Category_Limit, Warehouse_Limit } = Permission;
  const clerk = server.member(OpeningBalance_Edit, Contact_Category_Limit, Warehouse_Limit);
  server.limit(clerk, {
    [AccessLimitationType.Category]: [retail.path],
    [AccessLimitationType.Warehouse]: [shop.code],
  });
  // The clerk is shown the open rows alone: 100 of 5100 in debts and the one piece in the shop.
  // The mark isPartlyClosed tells that there is more, and the owner's view does not bear it.
  const own = await clerk.get('openingBalance/get');
  expect(told(own)).toEqual(['AccountsReceivable Customer 100', 'Inventory 100']);
  expect([own, await owner.get('openingBalance/get')].map((one) => one.isPartlyClosed)).toEqual([true, false]);

  const section = { itemType: Section.AccountReceivable, stateMark: own.stateMarks[Section.AccountReceivable] };
  await clerk.post('openingBalance/update', { ...section, items: [debt(customer, 200)] });
  // For the clerk, emptying the stock section means the shop's piece and nothing else. The owner
  // still finds the 300 of the central warehouse and the vendor's 5000, though neither was in what
  // the clerk sent.
  expect(told(await saveSection(clerk, Section.Inventory))).toEqual(['AccountsReceivable Customer 200']);
  const whole = await owner.get('openingBalance/get');
  expect(told(whole).slice(0, 3)).toEqual([
    'AccountsReceivable Customer 200',
    'AccountsReceivable Vendor 5000',
    'Inventory 300',
  ]);
  expect(whole.serialNumbers).toMatchObject([{ serial: 'A' }]);
});

it('closes its document to a member with each closed bank, and tells reports of the open ones', async () => {
  const { on, bank, dollars } = cast;
  await setRate(100);
  await save(Section.Bank, on(Bank, 1000, { bank }));
  const { Document_View, Reports_11, Reports_16, Bank_Limit } = Permission;
  const clerk = server.member(Document_View, Reports_11, Reports_16, Bank_Limit);
  server.limit(clerk, { [AccessLimitationType.Bank]: [bank.code] });
  const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  // Reads the same document in two ways, from the list of documents and from the journal. In the
  // journal, a positive document id means that the line leads to its document; the detail filter
  // keeps bank lines and passes over the capital.
  const seen = async () => {
    const listed = (await clerk.post('document/list', {})).data.map(({ debit }: any) => debit);
    const journal = await clerk.post('report/journal1', year);
    const lines = journal.data.map(({ document, detail, debit }: any) => [document.id > 0, detail, debit]);
    return [listed, lines.filter(([, detail]: string[]) => /Mellat|Dollars/.test(detail))];
  };
  const name = `${bank.code} - ${bank.name}`;
  expect(await seen()).toEqual([[1000], [[true, name, 1000]]]);
  // A closed document disappears from the list, yet the journal still reports the 1000 of the open
  // bank, now without a document to go to. Sums over open banks thus stay whole.
  const closed = [[], [[false, name, 1000]]];
  // A cheque closes it with the bank on which it is drawn.
  await save(Section.NotesPayable, checkItem(2, { payBank: dollars, payee: 'Sara' }));
  expect(await seen()).toEqual(closed);
  // The cheque is 2 dollars at 100, a credit of 200. The clerk's journal must not show that
  // amount, whereas the owner's does, which is how its account is found for the ledger below.
  expect((await clerk.post('report/journal1', year)).data.map(({ credit }: any) => credit)).not.toContain(200);
  const { account } = (await server.owner.post('report/journal1', year)).data.find(({ credit }: any) => credit === 200);
  const stages = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: false };
  const ledger = { ...year, ...stages, accountId: account.id, detailId: 0 };
  const sums: any[] = unpackRows(await clerk.post('report/getTransactions', ledger));
  expect(sums.map(({ description }) => description)).toEqual([textOf('fa', 'Closed-Documents')]);
  // Whether a document is closed depends on its present lines: once the cheque is gone the clerk
  // sees it again, and a line of the closed bank itself shuts it once more.
  await save(Section.NotesPayable);
  expect(await seen()).toEqual([[1000], [[true, name, 1000]]]);
  await save(
    Section.Bank,
    on(Bank, 1000, { bank }),
    on(Bank, 5, { bank: dollars, currency: 'USD', currencyRate: 100 }),
  );
  expect(await seen()).toEqual(closed);
});

it('asks about rows that are typed a second time, and not about those that are stored so', async () => {
  const { on, bank, dollars, customer, vendor, goods, central, shop } = cast;
  const cheque = (amount: number, payer: object) => checkItem(amount, { number: '445566', payer });
  const inStock = (warehouse: object) => on(Inventory, 5, { product: goods, warehouse, quantity: 1 });
  // The last text of each entry is the name the question must give, and an empty one means that
  // nothing is asked. Stock counts as repeated by product and warehouse together, and a cheque by
  // number and payer, so the same number from two payers passes.
  const rows: [Section, object[], string][] = [
    [Section.Bank, [on(Bank, 5, { bank }), on(Bank, 5, { bank })], bank.name],
    [
      Section.AccountReceivable,
      [3, 4].map((amount) => on(AccountsReceivable, amount, { contact: customer })),
      'Customer',
    ],
    [Section.NotesReceivable, [cheque(7, customer), cheque(7, customer)], '445566 - Customer'],
    [Section.Inventory, [inStock(shop), inStock(central), inStock(shop)], goods.name],
    [Section.NotesReceivable, [cheque(7, customer), cheque(7, vendor)], ''],
    [Section.Bank, [on(Bank, 5, { bank }), on(Bank, 5, { bank: dollars, currency: 'USD', currencyRate: 9 })], ''],
  ];
  // With true the server asks about repeated rows by refusing the save. A list instead holds the
  // questions that the user has already answered with yes, so that the same save goes through.
  const ask = (itemType: Section, items: object[], asksFirst: unknown = true) => {
    const currencyTable = { items: [{ from: 'USD', to: 'IRR', rate: 9 }] };
    const body = { itemType, items, asksFirst, currencyTable };
    return owner.send('POST', 'openingBalance/update', body, { language: 'en' });
  };
  for (const [section, items, name] of rows) {
    const answer = await ask(section, items);
    expect(answer.statusCode, answer.body).toBe(name ? 400 : 200);
    if (name) expect(questionIn(answer.body)).toContain(`${name}. Save all the same?`);
  }
  const [[section, items]] = rows;
  // The question is fetched again and sent back word for word as the answer. This stores the bank
  // twice, and that pair may then be saved with another amount without being asked about; a third
  // row of the same bank is a new repetition and is asked about again.
  const question = questionIn((await ask(section, items)).body);
  expect((await ask(section, items, [question])).statusCode).toBe(200);
  expect((await ask(section, [on(Bank, 6, { bank }), items[0]])).statusCode).toBe(200);
  expect((await ask(section, [...items, items[0]])).statusCode).toBe(400);
});

it('refuses what a section cannot hold, and stores nothing of it', async () => {
  const { on, bank, dollars, customer: payer, service, goods } = cast;
  // Every case is a single row, hence the index 0 in the messages. No rate is set in this test,
  // and the cases for dollars without a rate depend on that.
  const cases: [Section, object, string][] = [
    [Section.OtherAssets, on(Bank, 1, { bank }), 'Transaction-0-Invalid-Account'],
    [Section.OtherEquityOther, on(AccountType.OpeningCapital, -1, { contact: payer }), 'Transaction-0-Invalid-Account'],
    [Section.Bank, on(Bank, 1, { bank: dollars }), 'Transaction-0-Invalid-Currency'],
    [Section.Bank, on(Bank, 1, { bank: dollars, currency: 'USD' }), 'no rate for USD'],
    [Section.NotesReceivable, checkItem(1, { payer, currency: 'USD' }), 'no rate for USD'],
    [Section.Inventory, on(Inventory, 1, { product: service, quantity: 1 }), '“Repair” is not tracked'],
    [Section.Inventory, on(Inventory, 1, { product: goods }), 'Quantity-Must-Be-Greater'],
    [Section.NotesReceivable, checkItem(1, { payer, id: 123_456 }), 'Check-Not-Found'],
    [Section.NotesReceivable, checkItem(1, { payer, currency: 'GBP' }), 'Currency'],
    [Section.ChecksInCollection, checkItem(1, { payer, depositBank: dollars, depositDate: day }), 'is in USD'],
  ];
  for (const [itemType, item, text] of cases) {
    expect(await refusal(owner, 'openingBalance/update', { itemType, items: [item] })).toContain(text);
  }
  // Looks at both tables at once: neither a document nor a cheque may remain from any of the
  // refused rows, not even from those refused late for a missing rate.
  expect(server.db.all('SELECT id FROM document UNION SELECT id FROM "check"')).toEqual([]);
});

it('keeps the rates with which foreign money was valued, and values it anew where one is changed', async () => {
  const { on, dollars, customer: payer, vendor } = cast;
  // The rate of 1 in the row is there to be ignored: 2 dollars are still valued at 200, by the
  // rate of 100 that the business has at the first save.
  const inDollars = { currency: 'USD', currencyRate: 1 };
  // A rate is sent the other way round, from rials to dollars, as 1 divided by it, and has to mean
  // the same. Without a rate the table is empty, which leaves the stored rates in force.
  const update = (itemType: Section, items: object[], rate: number | null = null) =>
    owner.post('openingBalance/update', {
      itemType,
      items,
      currencyTable: { items: rate ? [{ from: 'IRR', to: 'USD', rate: 1 / rate }] : [] },
    });
  const ofBank = [on(Bank, 2, { bank: dollars, ...inDollars })];
  await setRate(100);
  expect(told(await update(Section.Bank, ofBank))).toContain('Bank 200');
  // A later rate of the business is none of the opening balance's.
  await setRate(130);
  await update(Section.AccountsPayable, [on(AccountsPayable, -1, { contact: vendor, ...inDollars })]);
  const opening = await update(Section.NotesReceivable, [checkItem(5, { payer, currency: 'USD' })]);
  expect(told(opening)).toEqual(expect.arrayContaining(['Bank 200', 'AccountsPayable Vendor -100']));
  expect(opening.currencyConversionTable.items).toEqual([{ from: 'USD', to: 'IRR', rate: 100 }]);
  const [cleared] = checksIn(opening);
  // Clearing the cheque takes it out of later revaluation. At 130 the bank becomes 260 and the
  // vendor's debt 130, while the cheque stays at 5 times 100 and not 650.
  await owner.post('receivedCheck/clear', { checkId: cleared.id, dateTime: day, bank: dollars });
  const last = ['AccountsPayable Vendor -130', 'Bank 260', 'NotesReceivable Customer 500'];
  expect(told(await update(Section.Bank, ofBank, 130))).toEqual(expect.arrayContaining(last));
});

it('values an amount as its currency holds it, so that saving it again changes nothing', async () => {
  await setRate(10_000);
  // The amount is cut to two decimals before it is multiplied: 2.35 times 10000 is 23500, where
  // the typed figure would give 23456. The second round proves that the stored amount yields the
  // same value.
  const body = { itemType: Section.Bank, items: [cast.on(Bank, 2.3456, { bank: cast.dollars, currency: 'USD' })] };
  for (const time of ['first', 'again']) {
    expect([time, ...told(await owner.post('openingBalance/update', body))]).toContain('Bank 23500');
  }
});

it('is changed only with the right, and in a later year only when allowed: then the change alone is divided', async () => {
  const { on, bank, ali, accountId } = cast;
  const body = { itemType: Section.Bank, items: [on(Bank, 1100, { bank })] };
  await save(Section.OtherEquity, on(LegalReserve, -10));
  await save(Section.Bank, on(Bank, 1000, { bank }));
  const reader = server.member(Permission.Document_View);
  expect((await reader.get('openingBalance/get')).debit).toBe(1000);
  expect(await refusal(reader, 'openingBalance/update', body)).toContain('401');
  // Someone limited to his or her own documents is kept from reading as well as from saving, even
  // with the right to edit the opening balance.
  const ownDocumentsOnly = server.member(Permission.OpeningBalance_Edit, Permission.Document_Limit);
  await expect(ownDocumentsOnly.get('openingBalance/get')).rejects.toThrow('401');
  expect(await refusal(ownDocumentsOnly, 'openingBalance/update', body)).toContain('401');

  const year = await owner.post('closeFinancialYear/close', closingBody());
  // The shares change after closing, when the capital has been carried over as 594 and 396. The
  // raise of the bank by 100 then goes wholly to the holder of 100 percent, making 694, and the
  // other's 396 stays.
  await owner.post('shareHolder/save', [{ contact: ali, sharePercent: 100 }]);
  const next = owner.inYear(year.key);
  // What is still hers can be booked to others.
  expect((await next.post('contact/list', { filter: ['isShareholder', '=', true] })).data).toHaveLength(2);
  // Two different refusals: the old year is closed altogether, while the new one is open but has
  // its opening balance fixed until the setting allows a change.
  expect(await refusal(owner, 'openingBalance/update', body)).toBe('400 Financial-Year-Is-Closed');
  expect(await refusal(next, 'openingBalance/update', body)).toBe('400 Opening-Balance-Is-Fixed');
  // Nor do its lines move to another account.
  const to = { dstAccountId: accountId('زمین'), dstSubAccountId: 0, documentNumbers: [1], documentReferences: [] };
  const land = { srcAccountId: accountId(LegalReserve), srcSubAccountId: 0, ...to };
  expect(await refusal(next, 'document/changeTransactionsAccount', land)).toBe('400 Opening-Balance-Is-Fixed');
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  expect(told(await next.post('openingBalance/update', body))).toEqual([
    'Bank 1100',
    'LegalReserve -10',
    'OpeningCapital Ali -694',
    'OpeningCapital Sara -396',
  ]);
  // The very request that was refused above now succeeds, so the one setting governs both ways of
  // changing the carried lines.
  await next.post('document/changeTransactionsAccount', land);
});

it('takes back as it stands what the year before has left, also stock and foreign money that nobody could type', async () => {
  const { on, write, bank, dollars, goods, vendor } = cast;
  const safe = await owner.post('bank/save', { name: 'Safe', currency: 'USD' });
  const inDollars = { currency: 'USD', currencyRate: 100 };
  // Two dollar banks begin at the same rate. After one dollar leaves the first at 90, what is left
  // there is 200 - 90 = 110 for one dollar, beside 300 for three in the other: one record with two
  // rates.
  const held = [on(Bank, 2, { bank: dollars, ...inDollars }), on(Bank, 3, { bank: safe, ...inDollars })];
  await save(Section.Bank, ...held, on(Bank, 70, { bank }));
  // The dollar that is left is worth 110.
  const out = on(Bank, -1, { bank: dollars, currency: 'USD', currencyRate: 90 });
  await write([out, on(AccountsPayable, 90, { contact: vendor })]);
  // Goods bought at a price of 0 leave 3 pieces with no value, which is carried into the next year
  // as a stock line with a quantity and an amount of 0.
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 3, 0)]));
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  const opening = await next.get('openingBalance/get');
  // Gives the carried lines back without their value: the amount in their own currency, a rate of
  // 0 and no description. The server must find the worth of 110 in what it has stored, as no rate
  // that is sent would give it.
  const resent = (kind: 'bank' | 'product') =>
    opening.transactions
      .filter((line: any) => line[kind])
      .map((line: any) => ({ ...line, balance: line.currencyAmount, currencyRate: 0, description: '' }));
  expect(resent('product')).toMatchObject([{ quantity: 3, amount: 0 }]);
  await saveSection(next, Section.Inventory, ...resent('product'));
  const last = await saveSection(next, Section.Bank, ...resent('bank'));
  expect(told(last)).toEqual(told(opening));
  expect(told(last)).toEqual(expect.arrayContaining(['Bank 110', 'Bank 300', 'Bank 70', 'Inventory 0']));
});

it('keeps the value of each line where merged contacts have left two of as many dollars', async () => {
  const { ali, sara, service } = cast;
  for (const [contact, currencyRate] of [
    [ali, 100],
    [sara, 90],
  ] as const) {
    // Both contacts owe 2 dollars, worth 200 for the one and 180 for the other. After the merge
    // the two rows agree in contact, currency and amount, so those alone cannot tell which value
    // belongs to which.
    const inDollars = { currency: 'USD', currencyRate };
    await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 2)], inDollars));
  }
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  await next.post('contact/merge', { mainContactId: ali.id, contactsId: [sara.id] });
  const { transactions } = await next.get('openingBalance/get');
  const lines = transactions.filter(({ account }: any) => account.accountType === AccountsReceivable);
  const resent = lines.map((line: any) => ({ ...line, balance: line.currencyAmount, currencyRate: 0 }));
  const amountsIn = async (...sent: object[]) =>
    told(await saveSection(next, Section.AccountReceivable, ...sent)).filter((line) => line.startsWith('AccountsR'));
  expect(await amountsIn(...resent)).toEqual(['AccountsReceivable Ali 180', 'AccountsReceivable Ali 200']);
  // With the other row left out, the one that is sent has to keep its own 180 and not take over
  // the 200 of the dropped row.
  expect(await amountsIn(resent[1])).toEqual(['AccountsReceivable Ali 180']);
});

it('takes rates from two people one after the other, and leaves them alone where none is sent', async () => {
  const { on, customer, dollars } = cast;
  const line = on(Bank, 2, { bank: dollars, currency: 'USD', currencyRate: 100 });
  const { currencyConversionTable } = await save(Section.Bank, line);
  // The table has a state mark of its own, apart from that of the section. JSON leaves out a key
  // that is undefined, so a call with undefined sends no mark and is not checked for changes made
  // meanwhile.
  const rates = (rate: number, stateMark: string | undefined) => ({
    itemType: Section.Bank,
    items: [line],
    currencyTable: { items: [{ from: 'USD', to: 'IRR', rate }], stateMark },
  });
  const { stateMark } = currencyConversionTable;
  const sara = server.member(Permission.OpeningBalance_Edit);
  expect(told(await sara.post('openingBalance/update', rates(125, stateMark)))).toContain('Bank 250');
  const debtor = on(AccountsReceivable, 70, { contact: customer });
  const older = { itemType: Section.AccountReceivable, items: [debtor], stateMark: '' };
  // The mark of the rates is out of date here, since another member has set 125. With no rates in
  // the table there is nothing to overwrite, so the save passes and the bank stays at 2 times 125
  // = 250.
  const untouched = { ...older, currencyTable: { items: [], stateMark } };
  expect(told(await owner.post('openingBalance/update', untouched))).toContain('Bank 250');
  expect(await refusal(owner, 'openingBalance/update', rates(130, stateMark))).toMatch(/^400 Saved-Meanwhile/);
  // Who changes a rate alone takes no line away that came meanwhile.
  const ratesAlone = { ...rates(200, undefined), items: [], stateMark: '', ratesOnly: true };
  expect(told(await owner.post('openingBalance/update', ratesAlone))).toContain('Bank 400');
  expect(told(await owner.post('openingBalance/update', rates(130, undefined)))).toContain('Bank 260');
});

it('follows a save whose answer was lost, but not that of another section', async () => {
  const { on, bank, customer } = cast;
  await save(Section.AccountReceivable, on(AccountsReceivable, 300, { contact: customer }));
  // Goes past the client helpers to put the marks into the address by hand. The state mark stays
  // empty, as with a sender who never got an answer and knows nothing of what was stored.
  const update = async (marks: string, itemType: Section, item: object) => {
    const payload = { itemType, items: [item], stateMark: '' };
    const url = `/api/openingBalance/update?${marks}`;
    return (await server.app.inject({ method: 'POST', url, headers: owner.headers, payload })).body;
  };
  await update('requestMark=a', Section.Bank, on(Bank, 500, { bank }));
  const debtor = on(AccountsReceivable, 400, { contact: customer });
  // The debtors were saved at the start, so an empty mark is out of date for them. The lost
  // request concerned the bank section and cannot excuse that; the same lost mark does let the
  // bank section through below.
  expect(await update('requestMark=b&lostMarks=a', Section.AccountReceivable, debtor)).toMatch(/^Saved-Meanwhile/);
  const second = await update('requestMark=c&lostMarks=a', Section.Bank, on(Bank, 700, { bank }));
  expect(told(JSON.parse(second))).toContain('Bank 700');
});

it('corrects carried dollars at their own rate where the record has several', async () => {
  const { on, dollars, customer: payer } = cast;
  await setRate(107);
  const inDollars = (balance: number) => ({
    itemType: Section.Bank,
    items: [on(Bank, balance, { bank: dollars, currency: 'USD' })],
  });
  const items = [checkItem(30, { payer, currency: 'USD' })];
  await owner.post('openingBalance/update', { itemType: Section.NotesReceivable, items });
  await owner.post('openingBalance/update', inDollars(900));
  await setRate(130);
  // Revalues the bank from 107 to 130 but leaves the cheque at 30 times 107 = 3210. The year is
  // thus carried over with two dollar rates in one record.
  await owner.post('exchange/createExchangeDocument', { ids: [], types: [], currencies: [] });
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  await setRate(160);
  // Raising the balance by a dollar and taking it back both count at the 130 of the bank's own
  // row: 117130, then 117000. Neither the present 160 nor the cheque's 107 may be used, and no
  // rate is written into the table.
  for (const balance of [901, 900]) {
    const opening = await next.post('openingBalance/update', inDollars(balance));
    expect(told(opening)).toEqual(expect.arrayContaining([`Bank ${balance * 130}`, 'NotesReceivable Customer 3210']));
    expect(opening.currencyConversionTable.items).toEqual([]);
  }
});

it('lets only those carried dollars of a contact follow a new rate that are still open', async () => {
  const { customer, service, bank } = cast;
  await setRate(100);
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 10)], { currency: 'USD' }));
  // The sale of 10 dollars stands at 1000, and 600 in rials pay six of them. Four are carried over
  // as open, though the books still hold ten dollars and a credit in rials.
  await owner.post('receipt/save', receiptBody('receipt', customer, 600, [byBank(bank, 600)]));
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  for (const rate of [110, 120]) {
    await setRate(rate);
    const currencyTable = { items: [{ from: 'USD', to: 'IRR', rate }] };
    await next.post('openingBalance/update', { itemType: Section.Bank, items: [], ratesOnly: true, currencyTable });
    // Only the four open dollars are valued anew, so the balance is 440 and then 480. Revaluing
    // all ten against the fixed 600 would give 500 at a rate of 110. The difference of 0 shows
    // that the exchange items agree with the books.
    expect((await next.get(`contact/get/${customer.id}`)).balance).toBe(4 * rate);
    expect(await next.get('exchange/getExchangeItems')).toMatchObject([{ currencyBalance: 4, difference: 0 }]);
  }
});

it('leaves open of corrected dollars what their rows say, less what is still there that was paid in rials', async () => {
  const { on, customer: contact, service, bank } = cast;
  await setRate(110);
  await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 10)], { currency: 'USD' }));
  await owner.post('receipt/save', receiptBody('receipt', contact, 550, [byBank(bank, 550)]));
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  await setRate(140);
  // The rials turn into dollars at the carried rate of 110, not at today's 140: 550 are five, so
  // 11 - 5 = 6 stay open, and 440 are four, so 10 - 4 = 6. Without a rial row the dollars stay
  // open in full.
  const corrections: [owed: number, dollars: number, rials?: number][] = [
    [6, 11, 550],
    [6, 10, 440],
    [11, 11],
    [5, 5],
    [0, 0],
  ];
  for (const [owed, dollars, rials = 0] of corrections) {
    const rows = [
      on(AccountsReceivable, dollars, { contact, currency: 'USD' }),
      on(AccountsReceivable, -rials, { contact }),
    ];
    // A row of 0 is left out, not sent, so the last correction sends an empty section. Minus zero
    // counts as empty too, which covers the cases without rials.
    const items = rows.filter(({ balance }) => balance);
    await next.post('openingBalance/update', { itemType: Section.AccountReceivable, items });
    const open = await next.get('exchange/getExchangeItems');
    // Each open dollar still stands at 110 while the rate is 140, a difference of 30, or 180 for
    // six dollars. With nothing owed, no exchange item may be left over.
    expect(open).toMatchObject(owed ? [{ currencyBalance: owed, difference: owed * 30 }] : []);
  }
});

it('opens only what a carried row is raised by, once all that it held was paid', async () => {
  const { customer: contact, service, bank } = cast;
  const sell = (amount: number, more = {}) =>
    owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, amount)], more));
  await setRate(100);
  await sell(100, { currency: 'USD' });
  await sell(10_000);
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  const dateTime = '2027-03-21T00:00:00';
  // Pays 20000 in the new year, which is all that was carried: 100 dollars at 100 and 10000 in
  // rials.
  const paid = receiptBody('receipt', contact, 20_000, [byBank(bank, 20_000)], { dateTime });
  await next.post('receipt/save', paid);
  await setRate(150);
  const row = cast.on(AccountsReceivable, 11_000, { contact });
  const inDollars = cast.on(AccountsReceivable, 100, { contact, currency: 'USD', currencyRate: 100 });
  await saveSection(next, Section.AccountReceivable, row, inDollars);
  const asked = { contactId: contact.id, currency: 'IRR', dateTime };
  // The rial row was raised from 10000 to 11000, so 1000 is open. Neither the paid part nor the
  // dollars may open again, although the rate has since gone to 150.
  expect(await next.post('report/getContactBalance', asked)).toMatchObject({ own: 1000 });
});

it('counts a cheque of the year before that came back as no payment, where the carried dollars were corrected', async () => {
  const { on, customer: contact, service, bank } = cast;
  await setRate(110);
  await owner.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, 10)], { currency: 'USD' }));
  // The 880 are made up of a cheque of 330 and a transfer of 550, at 110 worth three and five
  // dollars. They are carried as one rial credit, but the cheque can still come back.
  const paid = [byCheck(330, { payer: contact }), byBank(bank, 550)];
  await owner.post('receipt/save', receiptBody('receipt', contact, 880, paid));
  const year = await owner.post('closeFinancialYear/close', closingBody());
  const next = owner.inYear(year.key);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  const correct = (dollars: number) =>
    next.post('openingBalance/update', {
      itemType: Section.AccountReceivable,
      items: [on(AccountsReceivable, dollars, { contact, currency: 'USD' }), on(AccountsReceivable, -880, { contact })],
    });
  await correct(11);
  const dateTime = '2027-04-01T00:00:00';
  const [check] = checksIn(await next.get('openingBalance/get'));
  // After the refund just the transfer counts as payment: 11 dollars less five are six, and the
  // books show 1210 - 880 + 330 = 660.
  await next.post('receivedCheck/refund', { checkId: check.id, dateTime });
  const owed = async () => {
    const asked = { contactId: contact.id, currency: 'USD', dateTime };
    const { own, inBooks } = await next.post('report/getContactBalance', asked);
    return [own, inBooks, (await next.get(`contact/get/${contact.id}`)).balance];
  };
  expect(await owed()).toEqual([6, 660, 660]);
  // The money from the bank has paid five dollars, as far as these are owed.
  await correct(4);
  // With four dollars on the row, the five that were paid cover them all, so none is owed. The
  // books then have 440 - 550 = -110, a credit in rials that does not show as negative dollars.
  expect(await owed()).toEqual([0, -110, -110]);
  await correct(11);
  const trade = (path: string, amount: number) =>
    next.post(path, invoiceBody(contact, [invoiceLine(service, 1, amount)], { dateTime }));
  // A rial sale of 330 and a purchase of 1000 meet 660 of open dollars. The balance document sets
  // off the 330 alone, so the dollars stay owed and are not used up by a debt in rials.
  await trade('sales/saveApproved', 330);
  await trade('bill/saveApproved', 1000);
  expect(told(await next.post('contact/createBalanceDocument', { ids: [], date: dateTime }))).toEqual([
    'AccountsPayable Customer 330',
    'AccountsReceivable Customer -330',
  ]);
});

it('leaves the year’s end to the owner and the admins', async () => {
  // Values are filtered by type because an enum with numbers also lists its names as text at run
  // time. The member thus has each right there is, and a refusal can come from nothing but the
  // kind of user.
  const member = server.member(...Object.values(Permission).filter((right) => typeof right === 'number'));
  // Closing the year stands last, since the calls before it need a year that is still open when
  // they are made as an admin in the second round.
  const calls: [string, object?][] = [
    ['exchange/getExchangeItems'],
    ['exchange/createExchangeDocument', { ids: [], types: [], currencies: [] }],
    ['contact/createBalanceDocument', { ids: [], date: day }],
    ['inventory/getInventoryBalanceItems'],
    ['inventory/createInventoryBalanceDocument', { ids: [] }],
    ['closeFinancialYear/close', closingBody()],
  ];
  for (const status of [401, 200]) {
    for (const [path, body] of calls)
      expect((await member.send(body ? 'POST' : 'GET', path, body)).statusCode).toBe(status);
    // Runs after the first round of refusals and raises the same member to admin directly in the
    // database, so the second round differs from the first in the kind of user alone.
    server.services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', UserType.Admin, member.userId);
  }
});
