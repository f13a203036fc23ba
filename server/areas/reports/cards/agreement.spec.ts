/*
 * Holds the reports of a demo company against each other instead of against fixed figures: cards
 * against lists, reports against statements, packed rows against plain ones, and one year against
 * the next. The setup fills the open year once, and small helpers unpack the answers and turn
 * debit and credit into signed sums. The last test closes the shared year, so tests that need it
 * open have to stand above it.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { AccountType, DetailType, TransactionType } from '../../../../common/enums';
import type { LoadOptions } from '../../../../common/filter';
import { isInBalanceView, netBalance, unpackBalances } from '../../../../common/reports/contact-balances';
import type { Balance } from '../../../../common/reports/contact-card';
import { netFigures } from '../../../../common/reports/invoice-lines';
import { unpackRows } from '../../../../common/reports/packed-rows';
import { foundCompany } from '../../../demo/company';
import { pageOf } from '../../../http/page';
import { exported } from '../../../print/testing';
import { readBusiness, readYears } from '../../../store/business';
import { type TestClient, type TestServer, testServer } from '../../../testing';
import { closingBody } from '../../year-end/testing';

let server: TestServer;
let projectId: number;
/**
 * Some reports answer with a list and others with an object, and the type allows both without a
 * cast at each call.
 */
const read = (path: string, body: object): Promise<any[] & Record<string, any>> =>
  server.owner.post(`report/${path}`, body);
const readLines = async (path: string, body: object) =>
  unpackRows<any>(await server.owner.post(`report/${path}`, body));
const balances = async (period: object) =>
  unpackBalances(await server.owner.post('report/getDebtorsCreditors', period)).data;
const total = <T>(rows: T[], of: (row: T) => number) => rows.reduce((sum, row) => sum + of(row), 0);
/**
 * Debit counts above zero and credit below, so that lines of both kinds can be added up.
 */
const owed = ({ type }: { type: TransactionType }, amount: number) =>
  type === TransactionType.Debit ? amount : -amount;
/**
 * `toEqual` tells -0 from 0, and a settled contact whose balance is on the credit side would give
 * -0.
 */
const owing = ({ balance, balanceType }: Balance) => owed({ type: balanceType }, balance) + 0; // never -0

const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
const fromSummer = { ...year, start: '2026-06-10T00:00:00' };
const wholeLedger = {
  accountId: 0,
  detailId: 0,
  afterClosingTemporaryAccounts: true,
  includeOpeningDocument: true,
  includeClosingDocument: true,
};
/**
 * Begins and ends inside the year, so movements lie on both sides of it.
 */
const summer = { ...fromSummer, end: '2026-07-15T00:00:00' };

beforeAll(async () => {
  server = await testServer();
  const { db, owner } = server;
  const [openYear] = readYears(db, owner.business);
  foundCompany(
    { db, business: readBusiness(db, owner.business), year: openYear, user: { id: owner.userId } },
    '2026-08-20',
  );
  // Taken from an invoice, so the project is sure to have something to report.
  projectId = db.get<{ id: number }>('SELECT max(projectId) AS id FROM invoice')!.id;
}, 60_000);
afterAll(() => server.close());

describe.each([
  ['the year', year],
  ['a period that begins inside it', fromSummer],
])('over %s', (_, period) => {
  it("every contact's card ends on its balance in the list and among the debtors and creditors", async () => {
    const { data: contacts } = await server.owner.post('contact/list', {});
    const rows = await balances(period);
    // Without enough debtors the comparisons below could pass on zeros alone.
    expect(rows.filter((row) => row.balance > 0).length).toBeGreaterThan(10);
    for (const { id, balance } of contacts) {
      const card = await read('getContactCard', { ...period, contactId: id });
      // The card has the opposite sign. It is taken from 0, not negated, to avoid -0. The list of
      // contacts knows no period, so a period that begins later has to carry over what came before
      // it.
      expect([
        0 - card['balance'],
        total<any>(card['transactions'], (line) => owed(line, line.amount)),
        owing(rows.find((row) => row.contact.id === id)!),
      ]).toEqual([balance, balance, balance]);
    }
  });

  it("every product's card ends on its stock", async () => {
    const rows = await readLines('getInventory', period);
    expect(rows.length).toBeGreaterThan(10);
    for (const row of rows) {
      const { product, transactions } = await read('getProductCard', { ...period, productId: row.product.id });
      const lines = unpackRows<any>(transactions);
      // Quantities may have fractions, so they are compared to four decimals and not exactly.
      expect(total(lines, (line) => line.quantityIn - line.quantityOut)).toBeCloseTo(product.quantity, 4);
      expect(row.quantity).toBe(product.quantity);
      // What has neither an invoice nor a stock-taking behind it counts as opening stock.
      expect(row.openingQuantity).toBeCloseTo(
        total(lines, (line) => (line.invoice || line.stockTaking ? 0 : line.quantity)),
        4,
      );
    }
  });
});

// The periods are functions because the table is built before `beforeAll` has set `projectId`.
it.each([
  ['all projects', () => year],
  ['some weeks', () => summer],
  ['a project', () => ({ ...summer, projectId })],
  ['what has no project', () => ({ ...year, projectId: -1 })],
])('for %s the reports agree with the statements and with each other', async (_, asked) => {
  const period = asked();
  const { accounts } = await read('balanceSheet', period);
  // Flattens the tree of accounts, each parent before its children. The first root holds the
  // assets, among them the inventory.
  const nodes = (node: any): any[] => [node, ...node.children.flatMap(nodes)];
  const stock = nodes(accounts[0]).find(({ account }) => account.accountType === AccountType.Inventory);
  expect(total(await readLines('getInventory', period), (row) => row.amount)).toBe(stock.totalBalance);

  const taxed = await readLines('getTaxReport', period);
  const net = (lines: any[]) => total(lines, (line) => netFigures(line).netAmount);
  // Returns are taken off here, as the lists of invoice lines below must come to the same figures
  // net.
  const [sold, bought] = [await read('getSalesByProduct', period), await read('getPurchaseByProduct', period)].map(
    (rows) => total(rows, (row) => row.amount - row.returnAmount),
  );
  expect(sold).toBeGreaterThan(0);
  expect(net(await readLines('getInvoiceItems', { ...period, productId: 0, sales: true }))).toBe(sold);
  expect(net(await readLines('getInvoiceItems', { ...period, productId: 0, sales: false }))).toBe(bought);
  // The tax report has sales and purchases together, hence the sum of both.
  expect(net(taxed)).toBe(sold + bought);

  const card = await read('getProjectCard', period);
  const contacts = await balances(period);
  // The card gives two sums without signs; their difference must equal the signed total of the
  // contacts.
  expect(card['debtors'].sum - card['creditors'].sum).toBe(total(contacts, owing));
  expect(card['inventory']).toBe(stock.totalBalance);
  expect(total<any>(card['sales'], (entry) => entry.amount)).toBe(
    (await server.owner.post('sales/getStats', period)).total,
  );
});

it('the debtors and creditors of two halves of the year add up to those of the whole', async () => {
  // The first half ends on the day before the second begins, so no day is missing or counted
  // twice.
  const halves = [{ ...year, end: '2026-06-09T00:00:00' }, fromSummer];
  const [first, second, whole] = await Promise.all([...halves, year].map(balances));
  // Rows are paired by place, so the three lists must have the contacts in the same order. Debit
  // and credit hold only the period's own turnover: a carried balance would count twice.
  expect(first.map((row, place) => [row.debit + second[place].debit, row.credit + second[place].credit])).toEqual(
    whole.map((row) => [row.debit, row.credit]),
  );
});

it.each<[string, number, LoadOptions]>([
  ['all contacts', 0, {}],
  ['the debtors, the largest first', 1, { sort: [{ selector: 'balance', desc: true }] }],
  ['the settled, by a text that several share', 3, { sort: [{ selector: 'contact.phone', desc: true }] }],
  [
    'a category that has turnover',
    0,
    {
      filter: [['contact.category.path', 'contains', 'مشتر'], 'and', ['debit', '>', 0]],
      sort: [{ selector: 'contact.displayName' }],
    },
  ],
])('a page of %s has the rows and sums that a device finds among all', async (_, view, loadOptions) => {
  // Finds the expected rows with the code that a device uses on the full list. Rows that share a
  // phone number must therefore come in the same order from the server.
  const inView = (await balances(summer)).filter((row) => isInBalanceView(row, view));
  const { data: found } = pageOf(inView, loadOptions);
  expect(found.length).toBeGreaterThan(2);
  const asked = { ...loadOptions, skip: 1, take: 5, requireTotalCount: true };
  const answer = await server.owner.post('report/getDebtorsCreditors', { ...summer, view, loadOptions: asked });
  const [debit, credit] = [total(found, (row) => row.debit), total(found, (row) => row.credit)];
  // Skipping 1 and taking 5 gives places 1 to 5 of the found rows. The count and the sums still
  // cover all of them, not the page.
  expect(unpackBalances(answer)).toEqual({
    data: found.slice(1, 6),
    totalCount: found.length,
    sums: { debit, credit, ...netBalance(found) },
  });
});

it.each([
  ['getDebtorsCreditors', (answer: any) => unpackBalances(answer).data],
  ['getInventory', unpackRows],
  ['getInvoiceItems', unpackRows],
  ['getInvoiceProfit', unpackRows],
  ['getTaxReport', unpackRows],
  ['getTransactions', unpackRows],
])('%s sends plain rows to a program that accepts no packed ones', async (path, unpack) => {
  // One body serves all the paths, so it holds the fields of each.
  const body = { ...year, ...wholeLedger, productId: 0, contactId: 0, sales: true, invoiceType: 0 };
  const rows = unpack(await read(path, body));
  expect(rows.length).toBeGreaterThan(10);
  const answer = await server.owner.send('POST', `report/${path}`, body, { accept: '*/*' });
  // The expected rows go through JSON as well, which drops undefined fields just as the answer
  // does.
  expect(JSON.parse(answer.body)).toEqual(JSON.parse(JSON.stringify(rows)));
});

it.each([
  ['bank', 'Bank'],
  ['cash', 'Cash'],
  ['pettyCash', 'PettyCash'],
])("every %s's transactions end on its balance, also in the spreadsheet of a later period", async (area, name) => {
  for (const { id, currencyBalance } of await server.owner.get(`${area}/list`)) {
    expect(total(await read(`get${name}Transactions`, { id }), (line) => owed(line, line.currencyAmount))).toBe(
      currencyBalance,
    );
    const sheet = await exported(server.owner, `export/${area}Transactions`, { ...fromSummer, id });
    // The second cell from the end of the last row is the balance. The sheet begins in summer, yet
    // must end on the full balance, and where nothing is written 0 is meant.
    expect(sheet.at(-1)?.at(-2) ?? 0).toBe(currencyBalance);
  }
});

it('a closed year still shows what it earned, held and was owed, and the next begins on that', async () => {
  const { owner } = server;
  const { data: contacts } = await owner.post('contact/list', { filter: ['isShareHolder', '=', false] });
  const [bank] = await owner.get('bank/list');
  // Collects the same figures for any client and period, so that one object can be compared before
  // and after the closing, and with the next year.
  const figures = async (client: TestClient, period: object) => {
    const ask = (path: string, more = {}) => client.post(`report/${path}`, { ...period, ...more });
    const { rows } = await ask('getDebtorsCreditors');
    const cards = await Promise.all(contacts.map(({ id }: any) => ask('getContactCard', { contactId: id })));
    return {
      assets: (await ask('balanceSheet')).accounts[0].totalBalance,
      debts: contacts.map(({ id }: any) => rows.find((row: any[]) => row[0] === id)).map((row: any[]) => row.at(-1)),
      cards: cards.map(({ balance }) => balance),
      accounts: (await ask('subAccountBalances', { detailType: DetailType.Bank, detailId: bank.id }))[0].balance,
      stock: total(unpackRows<any>(await ask('getInventory')), (row) => row.amount),
      bank: total<any>(await ask('getBankTransactions', { id: bank.id }), (line) => owed(line, line.currencyAmount)),
    };
  };
  const result = () => Promise.all([read('profitAndLossStatement', year), owner.get('report/capitalStatement')]);
  // Has to be read in full before the closing, as the year cannot be seen in its open state
  // afterwards.
  const before = [await figures(owner, year), await result()] as const;
  const next = await owner.post('closeFinancialYear/close', closingBody({ createContactBalanceDocument: false }));
  expect([await figures(owner, year), await result()]).toEqual(before);
  const nextYear = { start: next.startDate, end: next.endDate, projectId: 0 };
  // Only balances carry over, so the results in `before[1]` are not expected of the new year.
  expect(await figures(owner.inYear(next.key), nextYear)).toEqual(before[0]);

  // Reaches from the start of the closed year to the end of the new one. The new year has earned
  // nothing yet, so the sheet must end on the old result, written without a sign.
  const bothYears = { ...nextYear, start: year.start, expanded: [] };
  const sheet = await exported(owner.inYear(next.key), 'export/profitAndLoss', bothYears);
  expect(sheet.at(-1)).toEqual([expect.anything(), Math.abs(before[1][0].profitOrLoss)]);
}, 60_000);
