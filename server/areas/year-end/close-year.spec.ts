/*
 * Drives a test server through its clients: a year is filled with bookings, closed by one request,
 * and then read again from the old year and from the one that follows. The closing answers the new
 * year, whose `key` gives a second client by `inYear`, so that both years can be asked and written
 * side by side. Much of what is checked goes backwards in time, such as what an old invoice,
 * cheque or receipt shows after something was booked later. Several tests compare the whole
 * database before the closing with what is left once the new year is deleted. The server, its
 * owner and the company's cast are made anew for each test, so the tests share no bookings.
 */
import { spawnSync } from 'node:child_process';
import { readSheet } from 'read-excel-file/node';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openChecks } from '../../../common/checks';
import { DiscountItemType } from '../../../common/discount-scope';
import {
  AccountingMethod,
  AccountType,
  CheckStatus,
  DocumentType,
  InstallmentPaymentMethod,
  InventoryMethod,
  InvoiceType,
  MainAccountType,
  UserType,
} from '../../../common/enums';
import { toLatinDigits } from '../../../common/localization/digits';
import { DivisionAccount, OpeningBalanceItemType as Section } from '../../../common/opening-balance';
import { Permission } from '../../../common/permission';
import { foundCompany } from '../../demo/company';
import { pathOf, readChart } from '../../kinds/account';
import { faults } from '../../ledger/faults';
import { profitOf } from '../../stock/statements';
import { readBusiness, readYears, updateBusiness, updateYear } from '../../store/business';
import type { Database } from '../../store/database';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { exported } from '../../print/testing';
import { invoiceBody, invoiceLine } from '../invoices/testing';
import { byBank, byCheck, bySpending, day, receiptBody, refusal } from '../treasury/testing';
import { addCompany, checkItem, closingBody, saveSection, told } from './testing';

const { Bank, Cash, PettyCash, Inventory, AccountsReceivable, AccountsPayable, BankFees } = AccountType;
const { Periodic, Perpetual } = AccountingMethod;
const { FIFO, LIFO, Average } = InventoryMethod;
const { Deposited, Refunded } = CheckStatus;
/**
 * The old year ends on 2027-03-20 and the new one begins on the day after, so whatever is dated
 * `nextDay` falls into the new year. It has to be sent by a client of that year, not by `owner`,
 * who stays in the old one.
 */
const [close, nextDay] = ['closeFinancialYear/close', '2027-04-01T00:00:00'];
let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addCompany>>;

// The order counts, because `addCompany` fills the server that was just started. A fresh one for
// each test lets a test delete warehouses, switch the accounting method or write straight into the
// tables without putting anything back.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  cast = await addCompany(server);
});
afterEach(() => server.close());

/**
 * All that is booked and stored, but for the log, the marks of requests, the search's index and sums that came back to
 * nothing.
 */
function everything(db: Database) {
  // The pattern is anchored at both ends, so `product` is compared although `productSum` is not.
  // `stockSum` is not in the list either: its rows have to come back exactly, with no leftover
  // rows of zero. A new table is compared until it is named here.
  const apart =
    /^(actionLog|changed|requestMark|sequence|sqlite_.*|search.*|(account|invoice|product)Sum|(record|project)Balance|journalDay)$/;
  const tables = db.all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table'");
  // `flatMap` flattens one level, so an empty list drops a table, while the pair of name and rows
  // needs the second pair of brackets to stay together. The rows come in the order in which the
  // database reads them, and that order is compared too.
  return tables.flatMap(({ name }) => (apart.test(name) ? [] : [[name, db.all(`SELECT * FROM "${name}"`)]]));
}

/**
 * `Promise.all` keeps the order of the list whichever answer comes first. The callers rely on it:
 * the first document takes the year's result to the income summary, the second divides it from
 * there.
 */
async function closingDocuments(): Promise<string[][]> {
  const { data } = await owner.post('document/list', { filter: ['type', '=', DocumentType.Closing] });
  return Promise.all(data.map(async ({ id }: any) => told(await owner.get(`document/get/${id}`))));
}

// 4 at 100, then 4 at 200; 3 are sold for 1,500. Each warehouse holds 2, and the fifth goes to the default one.
const layers = { [FIFO]: '1:100 2:400 2:400', [LIFO]: '2:200 2:200 1:200', [Average]: '3:450 2:300' };
/**
 * The cost of the 3 sold pieces makes the difference. The oldest cost 3 × 100, which leaves 1,500
 * − 300 = 1,200; the newest cost 3 × 200, which leaves 900. On average the 8 pieces cost 1,200
 * together, so 150 each, and 1,500 − 450 leaves 1,050.
 */
const profits = { [FIFO]: 1200, [LIFO]: 900, [Average]: 1050 };

// Both kinds of books run with each of the three methods. The expected figures are looked up by
// the inventory method alone, so the two kinds of books have to come to the same profit, the same
// opening lines and the same layers of stock.
it.each([Periodic, Perpetual].flatMap((books) => [FIFO, LIFO, Average].map((method) => [books, method] as const)))(
  'closes and carries over, and deleting the new year takes it all back (books %i, method %i)',
  async (accountingMethod, inventoryMethod) => {
    const { on, write, goods, central, shop, bank, dollars, customer, vendor } = cast;
    updateBusiness(server.db, { accountingMethod });
    updateYear(server.db, 1, { inventoryMethod });
    // Both warehouses get 2 pieces worth 200, and both rows name the same serial numbers. Once A
    // is sold, the opening of the next year has to list B a single time, not once for each row;
    // `stockLeft` therefore hands the serial numbers to the first move of a product and none to
    // the others.
    const row = (warehouse: object) =>
      on(Inventory, 200, { product: goods, warehouse, quantity: 2, serialNumbers: ['A', 'B'] });
    await saveSection(owner, Section.Inventory, row(central), row(shop));
    // Booked as 2.5 dollars at 100, which is 250 in the business's own currency. Both amounts have
    // to survive the closing: the opening shows `Bank 250`, and the bank itself still holds 2.5
    // dollars in the new year.
    await saveSection(owner, Section.Bank, on(Bank, 2.5, { bank: dollars, currency: 'USD', currencyRate: 100 }));
    await saveSection(owner, Section.NotesReceivable, ...[10, 20, 30].map((n) => checkItem(n, { payer: customer })));
    await saveSection(owner, Section.NotesPayable, checkItem(5, { payBank: bank }));
    // The three cheques end in three different states. The one of 10 is cleared and comes over as
    // money in the bank, the one of 20 is deposited and comes over as in collection, and the one
    // of 30 stays in hand. Only the last two are still open, so only they are copied as cheques.
    const [cleared, deposited] = await owner.get('receivedCheck/list2');
    await owner.post('receivedCheck/clear', { checkId: cleared.id, dateTime: day, bank });
    await owner.post('receivedCheck/deposit', { checkId: deposited.id, dateTime: day, bank });
    await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 4, 200)]));
    await owner.post(
      'sales/saveApproved',
      invoiceBody(customer, [invoiceLine(goods, 3, 500, { serialNumbers: ['A'] })]),
    );
    // Puts the vendor on the receivable side as well, while the bill of 4 × 200 stands on the
    // payable side. The closing joins the two into one line, −800 + 50 = −750. The customer comes
    // to 1,500 − 50 = 1,450.
    await write([on(AccountsReceivable, 50, { contact: vendor }), on(AccountsReceivable, -50, { contact: customer })]);
    // The rule is valid from the old year into the new one, so it can be used there after the
    // closing. As it is made before the snapshot, only the later use of it has to vanish when the
    // new year is deleted.
    const period = { validFrom: day, validTo: nextDay };
    const gift = { id: 0, title: 'Gift', type: DiscountItemType.AllContacts, percent: 5, amount: 0, ...period };
    const rule = await owner.post('discountItem/save', gift);
    // Switched on before the snapshot, so that the setting itself makes no difference in the
    // comparison. The bills at 300 and 400 in the new year are then booked under it, and what they
    // change on the product has to be undone with the year.
    await owner.post('setting/updateInvoiceSetting', { updatePurchaseCost: true });
    // Taken after the last booking of the old year and right before the closing. Anything written
    // to the old year between here and the deletion would show up as a difference at the end.
    const before = everything(server.db);

    const profit = profits[inventoryMethod];
    // Of the profit, 100 goes to tax and 501 to the two partners, who hold 60 and 40 parts of 100.
    // Their exact shares would be 300.6 and 200.4; rounded to whole units they are 301 and 200,
    // which still add up to 501. What is left, the profit less 601, stays as retained earnings.
    // Credits are below zero, hence `601 - profit`.
    const year = await owner.post(close, closingBody({ inventoryMethod, tax: 100, profitDivision: 501 }));
    const [result, division] = await closingDocuments();
    expect(result).toContain(`IncomeSummary ${-profit}`);
    const divided = [
      'IncomeTax -100',
      'ProfitAndLoss Ali -301',
      'ProfitAndLoss Sara -200',
      `RetainedEarnings ${601 - profit}`,
    ];
    // The second document takes the income summary back to zero: the first has left a credit of
    // the whole profit on it, this one debits the same amount. The lines in `divided` are used
    // again below, because they have to stand in the new year's opening unchanged.
    expect(division).toEqual([`IncomeSummary ${profit}`, ...divided]);

    const next = owner.inYear(year.key);
    const opening = await next.get('openingBalance/get');
    // Lines of stock are left out, since their amounts depend on the inventory method and are
    // checked by themselves further down. The expected list is sorted because the comparison minds
    // the order, and `divided` is appended at its end. The opening capital of 423 and 282 is the
    // first opening, 400 + 250 + 60 − 5 = 705, split 60 to 40.
    expect(told(opening).filter((line) => !line.startsWith('Inventory'))).toEqual(
      [
        'AccountsPayable Vendor -750',
        'AccountsReceivable Customer 1450',
        'Bank 10',
        'Bank 250',
        'ChecksInCollection Customer 20',
        'NotesPayable -5',
        'NotesReceivable Customer 30',
        'OpeningCapital Ali -423',
        'OpeningCapital Sara -282',
        ...divided,
      ].sort(),
    );
    // Row 0 counts the whole stock of the product, the other two what lies in each warehouse. The
    // old year's shelves held 2 and 2, while the bill and the sale brought one more piece that no
    // warehouse had received. `dealOut` puts that fifth piece into the default warehouse, so it
    // holds 3.
    expect(server.db.all('SELECT warehouseId, quantity FROM stockSum WHERE year = 2 ORDER BY 1')).toEqual([
      { warehouseId: 0, quantity: 5 },
      { warehouseId: central.id, quantity: 3 },
      { warehouseId: shop.id, quantity: 2 },
    ]);
    const stock = opening.transactions.filter(({ product }: any) => product);
    // With the oldest sold first, 1 piece at 100 and 4 at 200 are left. The first layer takes one
    // of the two places in the default warehouse; the second fills the other, then 2 in the shop,
    // and its last piece goes to the default warehouse again. `dealOut` adds both parts there into
    // one, which gives 1:100, 2:400 and 2:400. On average the single layer of 5 pieces gives 3:450
    // and 2:300.
    expect(stock.map(({ quantity, amount }: any) => `${quantity}:${amount}`).join(' ')).toBe(layers[inventoryMethod]);
    expect(opening.serialNumbers).toEqual([{ productCode: goods.code, serial: 'B' }]);
    expect((await next.get(`bank/get/${dollars.id}`)).currencyBalance).toBe(2.5);

    // In the list of the new year the deposited cheque comes first, still in collection. It can be
    // cleared there although it was deposited in the year before.
    const [carried] = await next.get('receivedCheck/list2');
    expect(carried).toMatchObject({ amount: 20, status: CheckStatus.Deposited });
    await next.post('receivedCheck/clearDeposit', { checkId: carried.id, dateTime: nextDay });
    await next.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 700)], { dateTime: nextDay }));
    // With `asksFirst=true` the server answers with a question instead of booking where something
    // looks odd. A was sold in the old year, so the new one asks about it by its name; B was
    // carried over and is sold without a question.
    const sellAgain = (serial: string) => {
      const lines = [invoiceLine(goods, 1, 700, { serialNumbers: [serial] })];
      const sale = invoiceBody(customer, lines, { dateTime: nextDay });
      return refusal(next, 'sales/saveApproved?asksFirst=true', sale);
    };
    expect(await sellAgain('A')).toMatch(/^400 Asks-First-.*: A\./);
    expect(await sellAgain('B')).toMatch(/^200/);
    for (const cost of [300, 400]) {
      await next.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 1, cost)], { dateTime: nextDay }));
    }
    await next.post('discountItem/use', { idList: [rule.id], info: '# 1' });
    expect(await refusal(owner, close, closingBody())).toBe('400 Financial-Year-Is-Closed');

    await next.post('financialYear/deleteYear');
    // By now the new year has seen a cleared cheque, sales, bills and a used discount, and the old
    // year its closing documents. Deleting the new year has to take back both, so that the old one
    // is open as before.
    expect(everything(server.db)).toEqual(before);
  },
);

// The year earns 5,000 from other revenue and 700 − 200 = 500 from the sold piece, so 5,500 in
// all. Tax takes 1,000 and the partners 4,000, which leaves 500. With `OwnBalance` the shares
// become debts to the partners instead of staying in equity.
it('tells where the result of a closed year went, so that its statements join those of the next', async () => {
  const { on, write, goods, vendor, customer } = cast;
  await write([on(Cash, 5000, { cash: cast.cash }), on(AccountType.OtherRevenue, -5000)]);
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 4, 200)]));
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 700)]));
  const body = { tax: 1000, profitDivision: 4000, accountType: DivisionAccount.OwnBalance };
  const next = owner.inYear((await owner.post(close, closingBody(body))).key);
  const statements = async (books: TestClient, [start, end]: string[]) => {
    const { accounts, ...sheet } = await books.post('report/balanceSheet', { start, end, projectId: 0 });
    const rows: { amount: number }[] = await books.get('report/capitalStatement');
    return { sheet, amounts: rows.map(({ amount }) => amount) };
  };
  const closed = await statements(owner, ['2026-03-21T00:00:00', '2027-03-20T00:00:00']);
  const opened = await statements(next, ['2027-03-21T00:00:00', '2028-03-20T00:00:00']);
  // The last rows of the closed year's statement walk from the result to what remains: 5,500 −
  // 1,000 − 4,000 = 500. The next year's statement has to begin with that same 500.
  expect(closed.amounts.slice(-4)).toEqual([5500, -1000, -4000, 500]);
  expect(closed.sheet).toMatchObject({ profitOrLoss: 5500, incomeTax: 1000, sharedOut: 4000 });
  expect(opened.amounts[0]).toBe(500);
  // The closed year's sheet is drawn after the division, so tax and shares already count as
  // liabilities. Only then can both sheets agree in assets and liabilities, and only the 500 that
  // was kept is left as equity.
  const { assets, liabilities } = closed.sheet;
  expect(opened.sheet).toMatchObject({ assets, liabilities, equity: 500 });
});

it('keeps accounts in the statement in which a closed year or the opening balance shows them', async () => {
  const { on, write, accountId } = cast;
  // The accounts are found by their names in the Persian chart: assets, liabilities, expenses and
  // sales. Loan is put under the liabilities, and Rent lies one level deeper, below Offices, so
  // that moving a parent is tried as well as moving the account itself.
  const [assets, liabilities, expenses, sales] = ['دارایی‌ها', 'بدهی‌ها', 'هزینه‌ها', 'فروش'].map(accountId);
  const add = (name: string, parentId: number) => owner.post('account/save', { id: 0, name, parentId, detailType: 0 });
  const [loan, offices] = [await add('Loan', liabilities), await add('Offices', expenses)];
  const rent = await add('Rent', offices.id);
  await saveSection(owner, Section.OtherLiabilities, on('Loan', -300));
  await write([on('Rent', 1000), on(BankFees, -1000)]);
  // The same account object is sent several times, though earlier moves have changed the stored
  // account since. Its `stateMark` is therefore blanked.
  const moveTo = (account: object, parentId: number) =>
    refusal(owner, 'account/save', { ...account, parentId, stateMark: undefined });
  const fixed = (name: string) => expect.stringMatching(`^400 .*“${name}”`);

  expect(await moveTo(loan, expenses)).toEqual(fixed('Loan'));
  expect(await refusal(owner, 'account/merge', { mainId: rent.id, accountId: loan.id })).toEqual(fixed('Loan'));
  // Tries to bring the loan onto an expense account by another way: not by moving the account, but
  // by rewriting the lines of document 1, the opening. The opening balance may hold balance sheet
  // accounts only, so this is refused too.
  const lines = { srcAccountId: loan.id, dstAccountId: rent.id, srcSubAccountId: 0, dstSubAccountId: 0 };
  const opening = { ...lines, documentNumbers: [1], documentReferences: [] };
  expect(await refusal(owner, 'document/changeTransactionsAccount', opening)).toBe('400 Opening-Is-On-Balance-Sheet');
  // While the year is open, Offices may change between the statements, even though Rent below it
  // has bookings. The expenses come last, so that the accounts are back in their place before the
  // year is closed.
  for (const place of [assets, expenses]) expect(await moveTo(offices, place)).toMatch(/^200/);

  await owner.post(close, closingBody({ createContactBalanceDocument: false }));
  // The same move is refused once the year is closed, and the message names Rent: the child holds
  // the bookings that the closed year shows as expenses, not the parent that is being moved. Going
  // to the sales is still allowed, as that stays within the income statement.
  expect(await moveTo(offices, assets)).toEqual(fixed('Rent'));
  expect(await moveTo(loan, expenses)).toEqual(fixed('Loan'));
  expect(await moveTo(offices, sales)).toMatch(/^200/);
  // An older program let it go: it comes back to where the year has closed it.
  server.db.run('UPDATE account SET parentId = ?1, mainAccountType = 1 WHERE id = ?2', assets, rent.id);
  // Offices lies under the sales by now, so this takes Rent from the balance sheet to the income
  // statement. Such a change is let through because it agrees with what the closed year shows.
  expect(await moveTo(rent, offices.id)).toMatch(/^200/);
});

it('gives a piece its serial number back that a count finds after an earlier year has missed it', async () => {
  const { goods, vendor, central } = cast;
  await owner.post('setting/updateInvoiceSetting', { enableSerialNumber: true });
  const bought = invoiceLine(goods, 3, 200, { unit: 'piece', serialNumbers: ['A', 'B', 'C'] });
  await owner.post('bill/saveApproved', invoiceBody(vendor, [bought]));
  const count = async (client: TestClient, expected: number, found: number, serialNumbers: string[] = []) => {
    const begun = await client.post('stockTaking/create', { warehouseId: central.id });
    // The bill counts in pieces, but a stock count is sent in a unit of twelve. Three pieces are
    // 0.25 of it, and one piece is 1/12, so the server also has to cope with fractions that are
    // not exact.
    const quantities = { initialQuantity: expected / 12, finalQuantity: found / 12 };
    const items = [{ product: goods, ...quantities, serialNumbers, unitPrice: 200 }];
    await client.post('stockTaking/finish', { ...begun, items });
    return client.post('product/getAvailableSerialNumbers', { productId: goods.id });
  };
  // Three pieces were expected and one was found; B and C are named as the missing ones, so A
  // remains. The counts in the new year name no serial numbers at all.
  expect(await count(owner, 3, 1, ['B', 'C'])).toEqual(['A']);
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  expect(await count(next, 1, 2)).toEqual(['A']); // Nobody knows which of the two it is.
  // Now as many pieces are there as were ever bought, so nothing is left to guess, and B and C
  // come back although it was the earlier year that lost them.
  expect(await count(next, 2, 3)).toEqual(['A', 'B', 'C']);
});

it('closes no year with another result than the one that was shown', async () => {
  const { on, write } = cast;
  const earn = () => write([on(Cash, 5000, { cash: cast.cash }), on(AccountType.OtherRevenue, -5000)]);
  // The mark stands for the result as it was shown. Sending it along with the closing lets the
  // server refuse if the figures have moved on since they were read.
  const shown = async () => closingBody({ resultMark: (await owner.get('closeFinancialYear/getResult')).resultMark });
  await earn();
  const first = await shown();
  await earn();
  expect(await refusal(owner, close, first)).toBe('400 Renewed-Meanwhile');
  const second = await shown();
  // The profit stays the same here; only the shares of the partners change. That alone makes the
  // mark stale, because the division would go to other accounts than the ones shown. A mark that
  // is read again afterwards is accepted.
  await owner.post('shareHolder/save', [{ contact: cast.ali, sharePercent: 100 }]);
  expect(await refusal(owner, close, second)).toBe('400 Renewed-Meanwhile');
  await owner.post(close, await shown());
});

it('takes goods that were sold out back at what they cost, whatever cost was typed', async () => {
  const { goods, customer, vendor } = cast;
  updateBusiness(server.db, { accountingMethod: Perpetual });
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 2, 50_000)]));
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 2, 60_000)]));
  // A draft takes nothing out of stock. It is here for the hints below, where it has to be counted
  // among the drafts and not among the undelivered sales.
  await owner.post('sales/saveDraft', invoiceBody(customer, [invoiceLine(goods, 1, 60_000)]));
  const [finished, open] = [
    await owner.post('stockTaking/create', { warehouseId: cast.central.id }),
    await owner.post('stockTaking/create', { warehouseId: cast.shop.id }),
  ];
  await owner.post('stockTaking/finish', finished);
  // These are hints and no obstacles: the closing further down succeeds in spite of the draft, the
  // goods not delivered and the open count. The count that was finished is no longer listed; the
  // second one is.
  expect(await owner.get('closeFinancialYear/getResult')).toMatchObject({
    drafts: [{ invoiceType: InvoiceType.Sales, count: 1 }],
    undelivered: [
      { invoiceType: InvoiceType.Sales, count: 1 },
      { invoiceType: InvoiceType.Bill, count: 1 },
    ],
    openCounts: [{ id: open.id, number: 2 }],
  });
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  // The stock was sold out, so the carry-over had no quantity to move and the new year holds no
  // layer of this product. Its cost has to be found in the old year all the same: 50,000, what the
  // piece was bought for.
  const asked = { idList: [goods.id], quantityList: [1] };
  expect(await next.post('product/getCogsResult', asked)).toMatchObject([{ cogs: [{ price: 50_000 }] }]);
  const back = invoiceBody(customer, [invoiceLine(goods, 1, 60_000)], { dateTime: nextDay });
  await next.post('salesReturn/saveApproved', back);
  // The return is written at the selling price of 60,000, but the piece goes back into stock at
  // its cost of 50,000. Otherwise the stock would hold the profit of a sale that was undone.
  expect(server.db.get('SELECT value FROM stockSum WHERE year = 2 AND warehouseId = 0')).toEqual({ value: 50_000 });
});

it.each([Periodic, Perpetual])('still tells the tiles of the next year what it came to (books %i)', async (books) => {
  const { goods, customer, vendor, on, write } = cast;
  updateBusiness(server.db, { accountingMethod: books });
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 4, 100)]));
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 2, 500)]));
  await write([on(BankFees, 50), on(AccountsPayable, -50, { contact: vendor })]);
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  await next.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 700)], { dateTime: nextDay }));

  // Asks the reports behind the tiles for one period and puts their figures in a row: profit,
  // sales, ending stock, number and sum of invoices, best product, fees. Inside this test it hides
  // the imported `told`. Perpetual books replace the ending stock by 0, as `shown` does on the
  // expected side.
  const told = async (client: TestClient, start: string, end: string) => {
    const period = { start: `${start}T00:00:00`, end: `${end}T00:00:00`, projectId: 0 };
    const ask = (path: string, more = {}) => client.post(path, { ...period, ...more });
    const { profitOrLoss, accounts, endingInventory } = await ask('report/profitAndLossStatement');
    const { count, total } = await ask('sales/getStats');
    const [top] = await ask('report/getTopSalesByProduct', { byAmount: true });
    const [fees] = await ask('report/getTrialBalanceItems', { mainAccountType: MainAccountType.Expenses });
    const stock = books === Periodic ? endingInventory : 0;
    return [profitOrLoss, accounts[0].totalBalance, stock, count, total, top.netAmount, fees?.balance];
  };
  // In the old year 2 pieces are sold for 1,000 at a cost of 200, and fees take 50, which leaves
  // 750 and a stock of 200. The new year adds a sale of 700 at a cost of 100: 750 + 600 = 1,350,
  // with a stock of 100 left.
  const [first, both] = [
    [750, 1000, 200, 1, 1000, 1000, 50],
    [1350, 1700, 100, 2, 1700, 1700, 50],
  ];
  const shown = (figures: number[]) => figures.map((figure, place) => (place === 2 && books !== Periodic ? 0 : figure));
  // The client of the new year asks for the old period first, then for a period over both years,
  // and has to see the closed year as its own client does. The closing documents and the opening
  // must not count in these sums, or the result would vanish or be counted twice.
  expect(await told(next, '2026-03-21', '2027-03-20')).toEqual(shown(first));
  expect(await told(next, '2026-03-21', '2028-03-20')).toEqual(shown(both));
  expect(await told(owner, '2026-03-21', '2027-03-20')).toEqual(shown(first));

  const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const receivable = readChart(server.db).find(({ accountType }) => accountType === AccountsReceivable)!;
  expect(await owner.post('report/getAccountBalance', { ...year, accounts: [pathOf(receivable)] })).toMatchObject([
    { balance: 1000 },
  ]);
});

it('lets an agreement run on by its carried cheques, which are not the opening balance’s to drop', async () => {
  // The agreement lends 200 and is to be paid by two cheques of 100. The receipt of 5 adds a third
  // cheque that has nothing to do with it, so the two kinds can be told apart after the closing.
  const { customer: contact, bank } = cast;
  const items = ['1', '2'].map((checkNumber) => ({ date: nextDay, checkNumber }));
  const terms = { date: day, contact, loan: 200, installmentCount: 2, paymentMethod: InstallmentPaymentMethod.Check };
  const { id } = await owner.post('installment/save', { ...terms, items });
  await owner.post('installment/setInProgress', { id });
  const { id: receiptId } = await owner.post(
    'receipt/save',
    receiptBody('receipt', contact, 5, [byCheck(5, { payer: contact })]),
  );
  const before = everything(server.db);

  const year = await owner.post(close, closingBody());
  const next = owner.inYear(year.key);
  const { ReceivedCheck_View, Receipt_Contact_Limit, Installment_View } = Permission;
  const clerk = server.member(ReceivedCheck_View, Receipt_Contact_Limit, Installment_View).inYear(year.key);
  // The copies are closed with the receipt of the year before.
  expect((await clerk.get('receivedCheck/list2')).map(({ amount }: any) => amount)).toEqual([100, 100]);
  const received = (await next.get('receivedCheck/list2')).find(({ amount }: any) => amount === 5);
  // The copy in the new year has an id of its own, yet it leads back to the receipt of year 1 by
  // which the original came in.
  expect(await next.get(`receivedCheck/getReceipts/${received.id}`)).toMatchObject([
    { receipt: { id: receiptId, year: 1 } },
  ]);
  await next.post('financialYear/updateSetting', { ...year, allowEditOpeningBalance: true });
  // Saves the section with no rows, which would clear it of its cheques. The two of the agreement
  // have to outlast this, since the agreement still counts on them; deleting one by itself is
  // refused as well.
  await saveSection(next, Section.NotesReceivable);
  const [first, second] = await next.get('receivedCheck/list2');
  expect(await refusal(next, `receivedCheck/delete/${second.id}`, undefined, 'DELETE')).toBe('400 Check-Is-Carried');
  await next.post('receivedCheck/clear', { checkId: first.id, dateTime: nextDay, bank });
  // The agreement was made in the old year, but clearing the copy of its first cheque pays it: 200
  // − 100 leaves 100.
  expect(await next.get(`installment/get/${id}`)).toMatchObject({ paidCount: 1, remainingAmount: 100 });

  await next.post('financialYear/deleteYear');
  expect(everything(server.db)).toEqual(before);
});

it('tells on a receipt what has become of its cheque in later years, and leaves its own year as it was', async () => {
  const { customer, bank } = cast;
  const checks = ['Bounced', 'Kept'].map((number) => byCheck(5, { number, payer: customer }));
  const { id } = await owner.post('receipt/save', receiptBody('receipt', customer, 10, checks));
  for (const { check } of (await owner.get(`receipt/get/${id}`)).transactions)
    await owner.post('receivedCheck/deposit', { checkId: check.id, dateTime: day, bank });
  // Pairs the state of a cheque in the receipt's own year with its state in the latest one. Before
  // the closing there is no later year, so the second is null.
  const states = async (client = owner) => {
    const { transactions } = await client.get(`receipt/get/${id}`);
    return transactions.map(({ check }: any) => [check.status, check.laterStatus]);
  };
  expect(await states()).toEqual([Deposited, Deposited].map((status) => [status, null]));

  const second = owner.inYear((await owner.post(close, closingBody())).key);
  // The second closing needs dates of its own, as the usual body describes the year that follows
  // the first one. The cheques are thus copied twice, and the later state has to be found across
  // two steps.
  const years = { newYearName: '1407', newYearStartDate: '2028-03-21T00:00:00', newYearEndDate: '2029-03-20T00:00:00' };
  const third = owner.inYear((await second.post(close, closingBody(years))).key);
  const [{ id: bounced }] = (await third.get('receivedCheck/list2')).filter(({ number }: any) => number === 'Bounced');
  await third.delete(`receivedCheck/deleteDocuments/${bounced}`);
  await third.post('receivedCheck/refund', { checkId: bounced, dateTime: '2028-04-01T00:00:00' });
  // In their own year both cheques stay deposited, whatever happened since. Only the later state
  // tells them apart: one was returned in the third year, the other is still in collection.
  const later = [Refunded, Deposited].map((status) => [Deposited, status]);
  expect(await states()).toEqual(later);
  for (const client of [owner, second]) {
    const told = (await client.get('receivedCheck/list2')).map(({ status, laterStatus }: any) => [status, laterStatus]);
    expect(told.sort()).toEqual([...later].sort());
    // The filter for open cheques goes by the later state too. The returned one is done with and
    // drops out of the lists of both earlier years, although it stands there as deposited.
    const { data: open } = await client.post('receivedCheck/list', { filter: openChecks });
    expect(open.map(({ number }: any) => number)).toEqual(['Kept']);
  }
  const { rawPayload } = await owner.send('POST', 'export/receivedChecks', {}, { language: 'en' });
  expect((await readSheet(rawPayload)).flat()).toContain('In collection - Returned');
});

it('counts an old bill as paid only as long as the payment that has settled it pays its vendor as much', async () => {
  const { customer, vendor, goods, bank } = cast;
  const bill = await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 1, 500)]));
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  const isPaid = async () => (await owner.get(`bill/get/${bill.id}`)).paid;
  // Pays the vendor 700 in the new year and marks the old bill of 500 as paid by that very
  // payment. The mark crosses the years: the bill belongs to `owner`, the payment to `next`.
  const settle = async () => {
    const body = receiptBody('payment', vendor, 700, [byBank(bank, 700)], { dateTime: nextDay });
    const payment = await next.post('payment/save', body);
    await owner.post('bill/changePaidStatus', { idList: [bill.id], paid: true, receiptId: payment.id });
    expect(await isPaid()).toBe(true);
    return payment;
  };
  await next.post('payment/delete', [(await settle()).id]);
  expect(await isPaid()).toBe(false);
  // Each round settles the bill anew and then changes that payment. 600 still covers the 500, 400
  // does not, and 700 to somebody else pays this vendor nothing. The payments of earlier rounds
  // stay booked, but do not help: the bill hangs on the one payment it was marked with.
  for (const [contact, amount, paid] of [
    [vendor, 600, true],
    [vendor, 400, false],
    [customer, 700, false],
  ]) {
    const { items, transactions, stateMark: _, ...payment } = await settle();
    const lines = { items: [{ ...items[0], contact, amount }], transactions: [{ ...transactions[0], amount }] };
    await next.post('payment/save', { ...payment, ...lines });
    expect(await isPaid()).toBe(paid);
  }
  await settle();
  await next.post('financialYear/deleteYear');
  expect(await isPaid()).toBe(false);
});

it('calls an old sale unpaid again when a part of what has settled it goes, and no other debt', async () => {
  const { customer, vendor, goods, bank } = cast;
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 6, 50)]));
  const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 5, 100)]));
  const other = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 100)]));
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  const more = { dateTime: nextDay };
  const pay = (amount: number, area: 'receipt' | 'payment' = 'receipt') =>
    next.post(`${area}/save`, receiptBody(area, customer, amount, [byBank(bank, amount)], more));
  const mark = ({ id }: { id: number }, receiptId: number) =>
    owner.post('sales/changePaidStatus', { idList: [id], paid: true, receiptId });
  // Reads the receipt again before changing it, so that each correction starts from what is stored
  // now. The item and the line of money get the same amount, as the two sides of a receipt have to
  // agree.
  const correct = async ({ id }: { id: number }, amount: number) => {
    const { items, transactions, ...receipt } = await next.get(`receipt/get/${id}`);
    const lines = { items: [{ ...items[0], amount }], transactions: [{ ...transactions[0], amount }] };
    await next.post('receipt/save', { ...receipt, ...lines });
  };
  const arePaid = async () => [
    (await owner.get(`sales/get/${sale.id}`)).paid,
    (await owner.get(`sales/get/${other.id}`)).paid,
  ];
  // The sale of 500 is settled by three parts: this receipt of 200, the return of 100 and the last
  // receipt of 200, with which it is marked. The other sale has a receipt of 100 to itself.
  const part = await pay(200);
  await mark(other, (await pay(100)).id);
  const back = invoiceBody(customer, [invoiceLine(goods, 1, 100)], { ...more, returnOf: sale.id });
  const { id: returned } = await next.post('salesReturn/saveApproved', back);
  const last = await pay(200);
  await mark(sale, last.id);

  // Raising the part to 250 and going back to 200 leaves the full 500, so nothing changes. At 150
  // only 450 remain and the sale is unpaid again, while the other one keeps its own 100.
  await correct(part, 250);
  await correct(part, 200);
  expect(await arePaid()).toEqual([true, true]);
  await correct(part, 150);
  expect(await arePaid()).toEqual([false, true]);
  await correct(part, 200);
  await mark(sale, last.id);
  // Without the return only 400 of the 500 are left. The new receipt of 100 fills the gap, and the
  // sale is marked once more.
  await next.post('salesReturn/delete', [returned]);
  expect(await arePaid()).toEqual([false, true]);
  await pay(100);
  await mark(sale, last.id);

  // A loan is another debt, and what he pays for it later has settled no invoice.
  await pay(900, 'payment');
  const later = await pay(900);
  await next.post('receipt/delete', [later.id]);
  expect(await arePaid()).toEqual([true, true]);
  await next.post('receipt/delete', [part.id]);
  expect(await arePaid()).toEqual([false, true]);
  expect(faults(server.db)).toEqual([]);
});

it('lets a payment that was begun before the closing pass on the cheque that was chosen then', async () => {
  const { customer: payer, vendor } = cast;
  const brought = await owner.post('receipt/save', receiptBody('receipt', payer, 5, [byCheck(5, { payer })]));
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  // The cheque is given as the old year knew it, with the id of the original. `copyChecks` gives
  // the copy a new id, so the payment has to be led from the one to the other, and the copy is
  // then spent. Sending the same payment again is refused, because the cheque can be passed on
  // just once.
  const begun = receiptBody('payment', vendor, 5, [bySpending(brought.transactions[0].check)], { dateTime: nextDay });
  await next.post('payment/save', begun);
  expect(await next.get('receivedCheck/list2')).toMatchObject([{ amount: 5, status: CheckStatus.Spent }]);
  expect(await refusal(next, 'payment/save', begun)).toMatch('no longer in hand');
});

it('puts the carried stock into the first warehouse, when the new year is the first to keep any', async () => {
  const { on, goods, central, shop } = cast;
  server.db.run('DELETE FROM warehouse WHERE id IN (?, ?)', central.id, shop.id);
  // With no warehouse and no inventory system, the 2 pieces stand in the books alone. `stockLeft`
  // then deals nothing out to shelves of the old year, and all of it goes to the usual place.
  updateYear(server.db, 1, { useInventorySystem: false });
  await saveSection(owner, Section.Inventory, on(Inventory, 200, { product: goods, quantity: 2 }));
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  // It may be made on a page of the closed year, which used warehouses too.
  updateYear(server.db, 1, { useInventorySystem: true });
  const first = await owner.post('warehouse/save', { name: 'First' });
  const held = () => server.db.all('SELECT year, quantity FROM stockSum WHERE warehouseId = ?', first.id);
  // The warehouse is made from the old year, and that year uses warehouses by now, but the stock
  // goes into it in year 2, the latest one. Once that year is deleted, the old year is the latest
  // and its stock moves in instead.
  expect(held()).toEqual([{ year: 2, quantity: 2 }]);
  await next.post('financialYear/deleteYear');
  expect(held()).toEqual([{ year: 1, quantity: 2 }]);
});

it('leaves goods on their way that no warehouse had received, when the new year is deleted', async () => {
  const { goods, vendor } = cast;
  // Bought but not received by any warehouse. The closing puts the 10 pieces into the default one,
  // and deleting the new year must not leave them there as if they had arrived.
  await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 10, 100)]));
  const before = everything(server.db);
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  await next.post('financialYear/deleteYear');
  expect(everything(server.db)).toEqual(before);
});

it('tracks a product again as it was, when the year in which that was changed goes', async () => {
  const { goods, customer, vendor, central } = cast;
  await owner.post('product/save', { id: goods.id, trackQuantity: false });
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 500)]));
  const screws = await owner.post('product/save', { name: 'Screws', category: goods.category });
  const bill = await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(screws, 2, 5)]));
  const items = [{ product: screws, quantity: 1 }];
  await owner.post('warehouseReceipt/save', { dateTime: day, warehouse: central, invoice: bill, items });
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(screws, 2, 9)]));

  const next = owner.inYear((await owner.post(close, closingBody())).key);
  // The two products are switched in opposite directions. The goods were sold untracked in the old
  // year, the screws were bought, partly received and sold while tracked, so going back has to
  // restore both ways along with their stock.
  await next.post('product/save', { id: goods.id, trackQuantity: true });
  await next.post('product/save', { id: screws.id, trackQuantity: false });
  await next.post('financialYear/deleteYear');
  const tracked = async ({ id }: { id: number }) => (await owner.get(`product/get/${id}`)).trackQuantity;
  expect([await tracked(goods), await tracked(screws)]).toEqual([false, true]);
});

it('names who has recorded in a year today before the owner deletes it', async () => {
  const { key } = await owner.post(close, closingBody());
  const next = owner.inYear(key);
  const { SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price } = Permission;
  const colleague = server.member(SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price);
  const sale = invoiceBody(cast.customer, [invoiceLine(cast.service, 1, 500)], { dateTime: '2027-04-01T00:00:00' });
  await colleague.inYear(key).post('sales/saveApproved', sale);
  // The question comes because somebody else has recorded a sale in that year today. Asking
  // deletes nothing; the same request without `asksFirst` then goes through.
  expect(await refusal(next, 'financialYear/deleteYear?asksFirst=true', {})).toMatch(/^400 Asks-First-.*: .+\.$/);
  await next.post('financialYear/deleteYear');
});

it('tells all obstacles at once', async () => {
  const { on, write, bank, cash, goods, customer } = cast;
  updateBusiness(server.db, { accountingMethod: Perpetual });
  const pettyCash = await owner.post('pettyCash/save', { name: 'Purse', currency: 'IRR' });
  // The document itself balances, but one of its sides is an account that belongs to neither
  // statement. The balance sheet is therefore off by 1, and both the refusal and the sheet name
  // that account.
  await write([on('حساب‌های انتظامی', 1), on(BankFees, -1)]);
  expect(await refusal(owner, close, closingBody())).toBe(
    '400 Balance-Sheet-Is-Not-Balance\nThe balances of these accounts do not add up to zero: حساب‌های انتظامی',
  );
  const period = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const others = async () => (await owner.post('report/balanceSheet', period)).others;
  expect(await others()).toMatchObject([{ account: { name: 'حساب‌های انتظامی' }, totalBalance: 1 }]);
  const sheet = await exported(owner, 'export/balanceSheet', { ...period, expanded: [] });
  expect(sheet.slice(-2)).toEqual([
    [expect.stringContaining('does not balance'), 1],
    ['حساب‌های انتظامی', 1],
  ]);
  // Books the counterpart on the opposite account and takes the fee back. The two accounts now add
  // up to zero, so they are no longer reported.
  await write([on('طرف حساب‌های انتظامی', -1), on(BankFees, 1)]);
  expect(await others()).toEqual([]);

  const overdrawn = [on(Bank, -1, { bank }), on(Cash, -1, { cash }), on(PettyCash, -1, { pettyCash })];
  // The draft is made to fail in several ways. Bank, cash and petty cash fall to −1; the 7 on the
  // inventory has no stock behind it; and −3 + 7 leaves the document out of balance by 4. The sale
  // below adds a product that was never bought, so its stock is −1.
  const draft = await write([...overdrawn, on(Inventory, 7, { product: goods })], { status: 0 });
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 500)]));
  // One refusal lists the obstacles line by line: first the fixed codes, then the sentences that
  // name the document, the accounts and the product concerned. The order is part of what is
  // compared.
  expect((await refusal(owner, close, closingBody())).split('\n')).toEqual([
    '400 Balance-Sheet-Is-Not-Balance',
    'Bank-Balance-Is-Credit',
    'Petty-Cash-Balance-Is-Credit',
    'Cash-Balance-Is-Credit',
    'Product-Quantity-Is-Negative',
    'Inventory-Differs-From-Stock',
    `Documents that do not balance: no. ${draft.number}`,
    expect.stringMatching(/^Accounts with a credit balance: \d+ - Mellat, \d+ - Purse, \d+ - Desk\. /),
    expect.stringMatching(/^Products whose stock is below zero: \d+ - Nails$/),
  ]);
});

it.each([
  ['are there, but worth less than nothing', -90, 150],
  ['are gone, but worth something', -100, 90],
])('asks for the revaluation of dollars that %s', async (_, left, rate) => {
  const { on, write, dollars, customer: contact } = cast;
  // Both lines are in dollars at the given rate, so the document balances in either currency.
  // First come 100 dollars at 100, worth 10,000. Taking out 90 at 150 leaves 10 dollars worth
  // −3,500; taking out 100 at 90 leaves no dollars, but 1,000 in the books.
  const trade = (amount: number, currencyRate: number) => {
    const inDollars = { currency: 'USD', currencyRate };
    return write([
      on(Bank, amount, { bank: dollars, ...inDollars }),
      on(AccountsPayable, -amount, { contact, ...inDollars }),
    ]);
  };
  await trade(100, 100);
  await trade(left, rate);
  expect(await refusal(owner, close, closingBody())).toMatch(/^400 .*money in them: \d+ - Dollars\./);
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 150 }] });
  // Books the dollars at today's rate, so that their worth agrees again with how many there are.
  // After that the closing passes, also where no dollars are left.
  await owner.post('exchange/createExchangeDocument', { ids: [], types: [], currencies: [] });
  await owner.post(close, closingBody());
});

// Sales, and receipts below zero, in rials or in dollars at a rate; then for each of the sales whether it is paid by now.
const sharedTrades: [trades: string, paidSince: string][] = [
  ['50', '0'],
  ['50, -50', '1'],
  ['50, -50, 90', '10'],
  // Dollars that came at another rate leave nothing open.
  ['$10 at 100, $-9.5 at 120', '0'],
  ['$10 at 100, $-10 at 90', '1'],
  ['$10 at 100, 150, $-10 at 120', '10'],
  ['$10 at 100, 150, $-9.5 at 120', '00'],
  ['$10 at 100, 150, $-10 at 90, -150', '11'],
  ['opened with $10 at 90, 50, $-9.9 at 100', '0'],
  ['opened with $10 at 90, 50, $-10 at 100', '0'],
  // Money pays its own currency first.
  ['50, -50, $1 at 100', '10'],
  ['$1 at 100, 50, -50', '01'],
  ['$10 at 100, 150, -1000', '01'],
  ['$10 at 100, 150, -1150', '11'],
  // What is left of it then pays others.
  ['150, $-1 at 100', '0'],
  ['150, $-1.5 at 100', '1'],
  ['$10 at 100, 150, $-11 at 120', '10'],
  ['$10 at 100, 150, $-12 at 120', '11'],
];

it('tells which sales of a closed year were paid since by what is open in each currency', async () => {
  const { on, customer, service, dollars, bank } = cast;
  const contacts: { id: number }[] = [];
  // Each row of the table gets a contact of its own, so one closing serves all the rows and none
  // can pay for another.
  for (const [displayName] of sharedTrades)
    contacts.push(await owner.post('contact/save', { displayName, category: customer.category }));
  const inDollars = (currencyRate: number) => ({ currency: 'USD', currencyRate });
  const opened = sharedTrades.flatMap(([trades], place) => {
    const more = { contact: contacts[place], ...inDollars(90) };
    return trades.startsWith('opened') ? [on(AccountsReceivable, 10, more)] : [];
  });
  await saveSection(owner, Section.AccountReceivable, ...opened);
  // Keyed by the text of the trades and filled in the order of the table, so the answers can be
  // compared with the table as a whole. Two rows with the same text would overwrite each other.
  const sales = new Map<string, number[]>();
  for (const [place, [trades]] of sharedTrades.entries()) {
    const [contact, ids] = [contacts[place], [] as number[]];
    // Reads an optional dollar sign, the signed amount and an optional rate. A match has to begin
    // at the start or after a comma, so "opened with $10 at 90" is passed over: it was already
    // saved as an opening balance above. The trades are sent one by one, since their order decides
    // what is paid first.
    for (const [, dollar, text, rate] of trades.matchAll(/(?:^|, )(\$?)(-?[\d.]+)(?: at (\d+))?/g)) {
      const [amount, more] = [Number(text), dollar ? inDollars(Number(rate)) : {}];
      const money = byBank(dollar ? dollars : bank, -amount);
      if (amount < 0) await owner.post('receipt/save', receiptBody('receipt', contact, -amount, [money], more));
      else {
        const sale = invoiceBody(contact, [invoiceLine(service, 1, amount)], more);
        ids.push((await owner.post('sales/saveApproved', sale)).id);
      }
    }
    sales.set(trades, ids);
  }
  const next = owner.inYear((await owner.post(close, closingBody())).key);

  const told = async () => {
    // Turns each sale into one digit, 1 when nothing is left to pay. In "$10 at 100, 150, $-12 at
    // 120" ten dollars pay the first sale, and the other two are worth 240, enough for the 150,
    // hence "11". With 11 dollars only 120 are left over, hence "10".
    const read = (id: number) => owner.get(`sales/get/${id}`).then(({ toPay }) => Number(!toPay));
    const found = [...sales].map(async ([trades, ids]) => [trades, (await Promise.all(ids.map(read))).join('')]);
    return Promise.all(found);
  };
  expect(await told()).toEqual(sharedTrades);
  // What is bought in the new year is asked for by itself, whatever the dollar is worth by then.
  for (const [call, rates] of Object.entries({ saveApproved: [100, 80, 150], saveDraft: [300] }))
    for (const currencyRate of rates)
      for (const contact of contacts) {
        const more = { ...inDollars(currencyRate), dateTime: nextDay };
        await next.post(`sales/${call}`, invoiceBody(contact, [invoiceLine(service, 1, 7)], more));
      }
  expect(await told()).toEqual(sharedTrades);
});

it.each([
  ['all that it was worth on the day', 900, 0],
  ['a part of it', 810, 1],
])('tells of a sale in dollars from a closed year that was paid in rials since: %s', async (_, paid, toPay) => {
  const { customer: contact, service, bank } = cast;
  const setRate = (rate: number) =>
    owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
  await setRate(100);
  const inDollars = invoiceBody(contact, [invoiceLine(service, 1, 10)], { currency: 'USD', currencyRate: 100 });
  const { id } = await owner.post('sales/saveApproved', inDollars);
  await setRate(90);
  // At the rate of that day, 90, the sale of 10 dollars is worth 900, so 900 pays it in full and
  // 810 pays 9 dollars. The rate of 120 set after the closing must not count, or 900 would pay
  // only 7.5.
  await owner.post('receipt/save', receiptBody('receipt', contact, paid, [byBank(bank, paid)]));
  await owner.post(close, closingBody());
  await setRate(120);
  expect(await owner.get(`sales/get/${id}`)).toMatchObject({ toPay, paidSince: 10 - toPay });
});

// Sales, receipts below zero and what came back of the last sale, in the old year | and in the new one.
it.each([
  ['610, 500, -200 |', '410 500'],
  ['610, 500 | -200', '410 500'],
  ['610 on credit, 500, -500 |', '610 0'],
  ['300, 1000 | back 400, -900', '0 0'],
  ['300, 1000 | back 400, -899', '0 1'],
  ['300, 1000 | back 400, -900, marked', '0 0'],
  ['300, 1000 | back 400, -600, marked', '300 0'],
  ['300 | 1000, back 400, -600, marked, -300', '0 0'],
  ['300 | 1000, back 400, -600, marked, -299', '1 0'],
  ['1000 | back 400, -600, 300, -200', '0 100'],
  ['| 300, back 300, marked, 400, -100', '0 300'],
  ['| 300, back 200 marked', '100'],
])('asks for what is still owed of sales after the year was closed: %s', async (trades, asked) => {
  const { customer: contact, service, bank } = cast;
  // A year without trades gives a blank text, which matches no branch below and books nothing.
  // "marked" is compared as a whole, so it has to stand between commas or at the very end.
  const [before, after] = trades.split('|').map((year) => year.split(', '));
  const sales: { id: number; by: TestClient }[] = [];
  const trade = async (by: TestClient, dateTime: string, text: string) => {
    const [amount] = text.match(/-?\d+/) ?? [];
    // A sale on credit is due in February 2027 only, so money goes to the other sale first. In
    // "610 on credit, 500, -500" the 500 is paid and the 610 stays open, while without credit the
    // older sale comes first.
    const dueDate = text.includes('on credit') ? '2027-02-01T00:00:00' : null;
    const body = invoiceBody(contact, [invoiceLine(service, 1, Number(amount))], { dateTime, dueDate });
    // Returns and marks go to the latest sale, which may be one of the old year. It is marked by
    // the client of its own year, whereas a return is booked in the year that is being written.
    const last = sales.at(-1);
    if (text === 'marked') await last!.by.post('sales/changePaidStatus', { idList: [last!.id], paid: true });
    else if (text.includes('back')) {
      const { id } = await by.post('salesReturn/saveApproved', { ...body, returnOf: last!.id });
      if (text.includes('marked')) await by.post('salesReturn/changePaidStatus', { idList: [id], paid: true });
    } else if (text.includes('-')) {
      await by.post('receipt/save', receiptBody('receipt', contact, -amount!, [byBank(bank, -amount!)], { dateTime }));
    } else if (amount) sales.push({ id: (await by.post('sales/saveApproved', body)).id, by });
  };
  // The template holds nothing but the remaining amount, so the text of the message begins with
  // the number. Its digits may be Persian and are turned into Latin ones before they are read.
  await owner.post('setting/updateSmsSetting2', { invoiceTemplate: '[invoice remaining]' });
  for (const text of before) await trade(owner, '2026-05-01T00:00:00', text);
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  // The trades of both years work together. In "300 | 1000, back 400, -600, marked, -299" the
  // return and the 600 settle the sale of 1,000, and the mark ties them to it; the last 299 then
  // go to the old sale and leave 1 open.
  for (const text of after) await trade(next, nextDay, text);
  const texts = await Promise.all(sales.map(({ id, by }) => by.get(`sms/getInvoiceSmsText/${id}`)));
  expect(texts.map(({ text }) => parseInt(toLatinDigits(text), 10)).join(' ')).toBe(asked);
});

it('asks for less of an old sale once a new one that was paid by instalments is paid again', async () => {
  const { customer: contact, service, bank } = cast;
  const sell = (by: TestClient, price: number, dateTime: string) =>
    by.post('sales/saveApproved', invoiceBody(contact, [invoiceLine(service, 1, price)], { dateTime }));
  const old = await sell(owner, 300, '2026-05-01T00:00:00');
  const next = owner.inYear((await owner.post(close, closingBody())).key);
  const sale = await sell(next, 100, nextDay);
  const terms = { loan: 100, formula: 1, annualInterestRate: 0, installmentCount: 1, items: [{ date: nextDay }] };
  const body = { id: 0, date: nextDay, contact, invoices: [sale], ...terms };
  const agreement = await next.post('installment/save', body);
  await next.post('installment/setInProgress', agreement);
  const money = receiptBody('receipt', contact, 100, [byBank(bank, 100)], { dateTime: nextDay });
  const owed = [];
  // The first receipt pays the instalment, which is a debt of the agreement, so the old sale still
  // asks for 300. The second is meant for the sale itself, which the agreement has already
  // covered; its 100 is left over and lowers the old sale to 200.
  for (const purpose of [{ installment: agreement.items[0] }, { invoice: sale }]) {
    await next.post('receipt/save', { ...money, ...purpose });
    owed.push((await owner.get(`sales/get/${old.id}`)).toPay);
  }
  expect(owed).toEqual([300, 200]);
});

it.each([
  ['runs', 0, 200],
  ['was settled early', 50, 150],
])('counts what returned goods bring beyond their agreement, which %s, for old sales', async (_, settled, owed) => {
  const { customer: contact, service, bank } = cast;
  const trade = (area: string, price: number, more = {}) =>
    owner.post(`${area}/saveApproved`, invoiceBody(contact, [invoiceLine(service, 1, price)], more));
  const [sale, old] = [await trade('sales', 200), await trade('sales', 300)];
  const date = sale.dateTime;
  const terms = { loan: 200, formula: 1, annualInterestRate: 0, installmentCount: 2, items: [{ date }, { date }] };
  const agreement = await owner.post('installment/save', { id: 0, date, contact, invoices: [sale], ...terms });
  await owner.post('installment/setInProgress', agreement);
  const money = receiptBody('receipt', contact, 100, [byBank(bank, 100)], { installment: agreement.items[0] });
  await owner.post('receipt/save', money);
  if (settled) await owner.post('installment/settle', { agreementId: agreement.id, amount: settled, date });
  // Half of the agreement over 200 is paid. While it runs, the return of 200 first covers the 100
  // still open there, and the other 100 goes to the old sale: 300 − 100 = 200. Settled early with
  // 50, 150 are left for it, which makes 150. The return is used up in both cases.
  const back = await trade('salesReturn', 200, { returnOf: sale.id });
  await owner.post(close, closingBody());
  const toPay = [await owner.get(`sales/get/${old.id}`), await owner.get(`salesReturn/get/${back.id}`)];
  expect(toPay.map((one) => one.toPay)).toEqual([owed, 0]);
});

it('divides a loss as asked, and refuses a division or a new year that cannot be', async () => {
  const { on, write, vendor, accountId } = cast;
  await write([on(BankFees, 1000), on(AccountsPayable, -1000, { contact: vendor })]);
  // An admin who reads the documents of some projects only closes, and is told, the whole.
  const admin = server.member(Permission.Project_Documents_Limit);
  // The user type is set straight in the table of memberships. The limit to some projects stays in
  // place, yet the result below has to be the full loss of 1,000.
  server.services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', UserType.Admin, admin.userId);
  expect(await admin.get('closeFinancialYear/getResult')).toMatchObject({
    profitOrLoss: -1000,
    undelivered: [],
    openCounts: [],
  });
  const before = everything(server.db);
  // A loss cannot be shared out as a gain, and beside a tax of 100 no more than 900 of the 1,000
  // may be divided, so −901 is one too many. The new year may not start on the last day of the old
  // one, nor end on the day it starts.
  const cases: [object, string][] = [
    [{ profitDivision: 1 }, 'Division-Exceeds-Result'],
    [{ tax: 100, profitDivision: -901 }, 'Division-Exceeds-Result'],
    [{ profitDivision: -1, accountType: accountId('زمین') }, 'Profit-Loss-Account-Error'],
    [{ newYearStartDate: '2027-03-20T00:00:00' }, 'Start date'],
    [{ newYearEndDate: '2027-03-21T00:00:00' }, 'End date'],
  ];
  for (const [change, text] of cases) expect(await refusal(owner, close, closingBody(change))).toContain(text);
  // The refusals have to come before anything is written, or leave no trace of it.
  expect(everything(server.db)).toEqual(before);

  await owner.post(close, closingBody({ tax: 100, profitDivision: -900, accountType: DivisionAccount.OwnBalance }));
  // The partners bear 900 of the loss, 540 and 360 on their own balances. The tax of 100 comes on
  // top of the loss, so 1,000 + 100 − 900 = 200 stays as negative retained earnings, a debit.
  expect((await closingDocuments())[1]).toEqual([
    'AccountsReceivable Ali 540',
    'AccountsReceivable Sara 360',
    'IncomeSummary -1000',
    'IncomeTax -100',
    'RetainedEarnings 200',
  ]);
});

/** A server of its own, which is killed when all is written and nothing yet committed. */
const dying = `
  const [dataFolder, request] = process.argv.slice(1);
  const { Database } = await import('./server/store/database.ts');
  const { run } = Database.prototype;
  Database.prototype.run = function (sql, ...values) {
    this.exec('PRAGMA cache_size = 1'); // so that the half-done work reaches the disk
    if (sql.startsWith('INSERT INTO actionLog') && this.get('SELECT 1 FROM document WHERE year = 2')) {
      process.kill(process.pid, 'SIGKILL');
    }
    return run.call(this, sql, ...values);
  };
  const { readSettings } = await import('./server/settings.ts');
  const { openServices } = await import('./server/services.ts');
  const { buildApp } = await import('./server/app.ts');
  const settings = { ...readSettings({ LEDGORA_DATA: dataFolder }), clientFolder: '' };
  const app = await buildApp(settings, openServices(settings));
  console.log((await app.inject(JSON.parse(request))).body);
  process.exit();`;

it('leaves a trading company’s year untouched when the server is killed in the middle, and closes it then', async () => {
  const { stranger, services } = server;
  const db = services.businesses.open(stranger.business)!;
  const books = { db, business: readBusiness(db, ''), year: readYears(db, '')[0] };
  // Fills the stranger's business with the trade of a whole company, so that the closing has
  // enough to write to be interrupted halfway.
  foundCompany(books, '2026-06-15');
  const before = everything(db);

  const request = { method: 'POST', url: `/api/${close}`, headers: stranger.headers, payload: closingBody() };
  const flags = ['--import', 'tsx', '--input-type=module', '-e', dying];
  // A second process opens the same data folder and gets the closing as JSON. `spawnSync` waits
  // until it is gone, so nothing is read here while it writes.
  const { signal, output } = spawnSync(process.execPath, [
    ...flags,
    services.settings.dataFolder,
    JSON.stringify(request),
  ]);
  // Shows that the kill really happened. If the moment never came, the process would end without a
  // signal and print an answer; if it failed to start, its error would stand in the output, which
  // joins both streams.
  expect([signal, output.join('')]).toEqual(['SIGKILL', '']);
  expect(everything(db)).toEqual(before);
  expect(faults(db)).toEqual([]);

  const { profit } = profitOf(books);
  // The same closing now runs on the living server, which proves that the killed attempt has left
  // no lock and no half-made year behind.
  const { key } = await stranger.post(close, closingBody());
  expect(told(await stranger.inYear(key).get('openingBalance/get'))).toContain(
    `RetainedEarnings ${-2_490_000_000 - profit}`,
  );
}, 120_000);

// What is traded in the old year | and in the new one; then what is still owed of each invoice of the old one.
it.each([
  ['sales 1000, bill 1000', '1000 1000'],
  ['sales 1000, bill 1000, set off', '0 0'],
  ['sales 1000, bill 600, set off', '400 0'],
  ['sales 1000, bill 600 | sales 70, bill 80', '1000 600'],
  ['sales 1000, bill 600, receipt 400 | payment 500', '600 100'],
  ['sales 1000, bill 600 | receipt 1000', '0 600'],
  ['sales 1000, bill 600 | receipt 1200', '0 600'],
  // What is paid beyond the invoices of one side counts for the other.
  ['sales 1000, bill 600 | payment 700, receipt 1000', '100 0'],
  ['sales 1000, bill 600, salesReturn 300, purchaseReturn 100', '700 500 0 0'],
  ['sales 10 USD, bill 50 EUR, set off', '10 50'],
  ['sales 10 USD, bill 5 EUR, set off', '10 5'],
  ['sales 10 USD, bill 5 USD, set off', '5 0'],
  ['sales 10 USD, bill 5 USD', '10 5'],
  ['sales 10 USD, bill 2000, set off', '10 2000'],
  ['sales 10 USD, bill 5 EUR, set off | payment 5 EUR', '10 0'],
  ['sales 10 USD, bill 5 EUR, set off | receipt 1000', '0 5'],
  ['opened 10 USD, bill 5 EUR, set off', '5'],
  // Where money goes on the other account of the contact, it pays all the same.
  ['crossed, sales 1000, bill 600 | receipt 1000', '0 600'],
  ['crossed, sales 1000, bill 600, bill 20 USD | payment 20 USD', '1000 600 0'],
])('takes no invoice of a closed year for paid because its contact is owed as well: %s', async (trades, owed) => {
  const { on, customer: contact, service, bank } = cast;
  const rates: Record<string, number> = { USD: 100, EUR: 120 };
  const items = Object.entries(rates).map(([from, rate]) => ({ from, to: 'IRR', rate }));
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD,EUR' });
  await owner.post('setting/setCurrencyTable', { items });
  // Swaps the usual accounts: money from a contact goes to the payable side, and money to him to
  // the receivable side. The invoices keep their own sides, so what pays them has to be found on
  // the other account.
  if (trades.startsWith('crossed')) {
    const money = { contactReceipt: AccountsPayable, contactPayment: AccountsReceivable };
    const usual = await owner.get('setting/getDefaultAccountSettings');
    await owner.post('setting/updateAccountSettings', { ...usual, ...money });
  }
  const trade = async (by: TestClient, dateTime: string, text: string) => {
    const found = [];
    // Takes an area, an amount and perhaps a currency. "crossed" and "set off" have no number
    // after them and are passed over here. Without a currency the spread adds nothing, and the
    // trade is in the business's own.
    for (const [, area, amount, currency] of text.matchAll(/(\w+) (\d+) ?([A-Z]*)/g)) {
      const more = { dateTime, ...(currency && { currency, currencyRate: rates[currency] }) };
      if (area === 'opened') {
        await saveSection(by, Section.AccountReceivable, on(AccountsReceivable, +amount, { contact, ...more }));
      } else if (area === 'receipt' || area === 'payment') {
        // Money in a foreign currency needs a bank that is kept in it, so one is made on the spot.
        const holder = currency ? await by.post('bank/save', { name: currency, currency }) : bank;
        await by.post(`${area}/save`, receiptBody(area, contact, +amount, [byBank(holder, +amount)], more));
      } else {
        const sent = invoiceBody(contact, [invoiceLine(service, 1, +amount)], more);
        found.push(`${area}/get/${(await by.post(`${area}/saveApproved`, sent)).id}`);
      }
    }
    return found;
  };
  const [before, after = ''] = trades.split('|');
  const invoices = await trade(owner, '2026-05-01T00:00:00', before);
  // Setting off lets the closing join what a contact owes with what he is owed. For 1,000 sold and
  // 600 bought it leaves 400 and 0; without it both stay open in full. Debts in different
  // currencies are not joined: 10 dollars and 5 euros stay as they are.
  const body = closingBody({ createContactBalanceDocument: before.includes('set off') });
  await trade(owner.inYear((await owner.post(close, body)).key), nextDay, after);
  const found = await Promise.all(invoices.map((path) => owner.get(path)));
  // The paths kept from the old year are read after the trades of the new one. With "payment 700,
  // receipt 1000", 600 of the payment settle the bill and the other 100 add to what the contact
  // owes, so of his 1,100 the receipt leaves 100 on the sale.
  expect(found.map(({ toPay }) => toPay).join(' ')).toBe(owed);
});
