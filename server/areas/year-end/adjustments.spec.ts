import { afterEach, beforeEach, expect, it } from 'vitest';
import { AccountingMethod, AccountType } from '../../../common/enums';
import { OpeningBalanceItemType as Section } from '../../../common/opening-balance';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { invoiceBody, invoiceLine } from '../invoices/testing';
import { day, refusal } from '../treasury/testing';
import { addCompany, checkItem, saveSection, told } from './testing';

const { Bank, Inventory, AccountsReceivable, AccountsPayable, BankFees } = AccountType;
let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addCompany>>;

beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  cast = await addCompany(server);
});
afterEach(() => server.close());

const inDollars = { currency: 'USD', currencyRate: 100 };

it('revalues contacts and holders at the table’s rate, once; never without a rate, and no cheque', async () => {
  const { on, dollars, vendor } = cast;
  await saveSection(owner, Section.Bank, on(Bank, 10, { bank: dollars, ...inDollars }));
  await saveSection(owner, Section.AccountsPayable, on(AccountsPayable, -2.5, { contact: vendor, ...inDollars }));
  await saveSection(owner, Section.NotesReceivable, checkItem(7, { payer: vendor, currency: 'USD' }, 100));
  const [path, all] = ['exchange/createExchangeDocument', { ids: [], types: [], currencies: [] }];
  expect(await refusal(owner, path, all)).toContain('no rate for USD');

  await owner.post('setting/setCurrencyTable', { items: [{ from: 'IRR', to: 'USD', rate: 1 / 120 }] });
  expect(await owner.get('exchange/getExchangeItems')).toMatchObject([
    { type: 0, id: vendor.id, currency: 'USD', balance: 250, balanceType: 1, currencyBalance: 2.5, difference: -50 },
    { type: 1, name: 'Dollars', balance: 1000, balanceType: 0, currencyBalanceType: 0, difference: 200 },
  ]);
  const chosen = await owner.post(path, { ids: [dollars.id], types: [1], currencies: ['USD'] });
  expect(told(chosen)).toEqual(['Bank 200', 'ExchangeGain -200']);
  expect(told(await owner.post(path, all))).toEqual(['AccountsPayable Vendor -50', 'ExchangeLoss 50']);
  expect(await owner.post(path, all)).toEqual({});
  expect(await owner.get(`bank/get/${dollars.id}`)).toMatchObject({ balance: 1200, currencyBalance: 10 });
});

it('revalues no debt that was paid in another currency', async () => {
  const { on, write, customer: contact } = cast;
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 120 }] });
  const book = (amount: number, more = {}) =>
    write([
      on(AccountsReceivable, amount, { contact, ...more }),
      on(BankFees, -amount * ('currency' in more ? 100 : 1)),
    ]);
  await book(600);
  await book(-6, { currency: 'USD', currencyRate: 100 });
  expect(await owner.get('exchange/getExchangeItems')).toEqual([]);
});

it('sets off what a contact owes and is owed in one currency on the day, once', async () => {
  const { on, write, customer, vendor, ali } = cast;
  const both = (contact: object, owes: number, owed: number, more = {}) => [
    on(AccountsReceivable, owes, { contact }),
    on(AccountsPayable, -owed, { contact, ...more }),
  ];
  await write([...both(customer, 100, 30), ...both(vendor, 20, 90), ...both(ali, 100, 1, inDollars)]);
  await write(both(customer, 5, 5), { dateTime: '2026-06-01T00:00:00' });
  const create = (ids: number[], date = day) => owner.post('contact/createBalanceDocument', { ids, date });
  expect(told(await create([vendor.id]))).toEqual(['AccountsPayable Vendor 20', 'AccountsReceivable Vendor -20']);
  expect(told(await create([]))).toEqual(['AccountsPayable Customer 30', 'AccountsReceivable Customer -30']);
  expect(await create([])).toEqual({});
  await expect(create([], '2027-03-21T00:00:00')).rejects.toThrow('400 Date-Outside-Fiscal-Year');
});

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
