/*
 * Checks the accounting reports against one small book whose figures can be added up by hand, and
 * reads them as plain answers, exported sheets and printed pages. The setup writes three documents
 * by hand and one invoice, then sums them into aggregated documents. The tests ask as the owner or
 * as members with narrower rights. They all share one server and book, so a test that writes
 * documents deletes them again before the next one states its totals. The recurring 6110 is what
 * the customer owes: 10 + 100 + 1000 + 5000.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { AccessLimitationType, AccountType, DetailType, DocumentStatus, TransactionType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { unpackRows } from '../../../common/reports/packed-rows';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { flatten } from '../../print/marks';
import { exported, printed } from '../../print/testing';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';

/**
 * The Iranian year 1405, printed further down as 1405-01-01 to 1405-12-29. A `projectId` of 0
 * takes in every project, while -1 asks for what stands on none.
 */
const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
/**
 * Spread into the requests for the ledger and the trial balance, after the year and before
 * whatever a test changes, so that a later field wins.
 */
const stages = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: false };
let server: TestServer;
let owner: TestClient;
let customer: { id: number };
let vendor: { id: number };
let goods: { id: number };
let project: { id: number };
let accounts: { id: number; name: string; accountType: AccountType; parentId: number }[];
/**
 * Takes the first account of that type from the list read at the start; accounts that a test adds
 * later are not in it. A type that the chart lacks gives undefined and fails only where the result
 * is used.
 */
const accountOf = (role: AccountType) => accounts.find(({ accountType }) => accountType === role)!;

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  accounts = await owner.get('account/list');
  project = await owner.post('project/save', { title: 'Bridge' });
  const traders = await addTraders(owner);
  ({ customer, vendor, goods } = traders);
  // Debits the customer's receivable and credits the given account with the same amount, so each
  // document balances. Type 0 is the debit. Only the debit line has a contact and a description of
  // its own. `more` is spread last, so it can replace a field as well as add one, such as the
  // project.
  const write = (day: string, amount: number, credit: AccountType, description: string, more = {}) =>
    owner.post('document/save', {
      id: 0,
      dateTime: `${day}T00:00:00`,
      description: `Paper of ${amount}`,
      status: DocumentStatus.Approved,
      transactions: [
        {
          account: accountOf(AccountType.AccountsReceivable),
          contact: customer,
          type: 0,
          currencyAmount: amount,
          description,
        },
        { account: accountOf(credit), type: TransactionType.Credit, currencyAmount: amount },
      ],
      ...more,
    });
  // Numbered 1 to 4 in this order, which is not that of their days.
  await write('2026-05-02', 100, AccountType.OtherRevenue, 'كرايه', { project });
  await write('2026-04-01', 10, AccountType.CapitalAdjustment, '');
  // With no words on its lines, this document is found by its own description: searching for OF
  // 1000 matches "Paper of 1000" whatever the case, but not "Paper of 100".
  await write('2026-05-02', 1000, AccountType.OtherRevenue, '');
  // The invoice becomes document 4. The journal lists it from 2026-05-01 on, yet ahead of
  // documents 1 and 3 of the second of May, so it falls on the first.
  await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(traders.service, 1, 5000)]));
  const accountIds = accounts.map(({ id }) => id);
  // Has to follow the four documents, whose lines it sums by account and month. The first month
  // gives 10 and -10, the second 6100, -5000 and -1100: five lines in place of eight.
  await owner.post('documentAggregation/create', {
    aggregationPeriod: 2,
    accountIds,
    startDate: year.start,
    endDate: year.end,
    projectId: 0,
  });
});
afterAll(() => server.close());

describe('the journal', () => {
  // Folds both sides into one signed figure, debit above zero and credit below, and sets the count
  // beside it. The count covers all that was found, not just the page.
  const amounts = ({ data, totalCount }: { data: { debit: number; credit: number }[]; totalCount: number }) => [
    data.map(({ debit, credit }) => debit - credit),
    totalCount,
  ];
  // Leaves out the document of the invoice, and with it 2 of the 8 lines.
  const byHand = ['document.isManual', '=', true];

  // Each row holds a title, what is laid over the year, the load options, the signed amounts and
  // the count. The first row gives the whole order, by day and then by number: documents 2, 4, 1
  // and 3. The pages can be cut from it: skipping 5 and taking 2 begins at the credit of document
  // 1, so it gives -100 and 1000, while the count stays 8.
  it.each<[string, object, object, number[], number]>([
    ['all lines by date', {}, {}, [10, -10, 5000, -5000, 100, -100, 1000, -1000], 8],
    ['a page that begins inside a day', {}, { skip: 5, take: 2 }, [-100, 1000], 8],
    ['a page beyond the last', {}, { skip: 8, take: 2 }, [], 8],
    ['a later page of those written by hand', {}, { filter: byHand, skip: 2, take: 2 }, [100, -100], 6],
    ['a later page from a day on', { start: '2026-05-01T00:00:00' }, { skip: 1, take: 2 }, [-5000, 100], 6],
    ['what stands on no project', { projectId: -1 }, { filter: byHand, take: 3 }, [10, -10, 1000], 4],
    [
      'a line’s own words, however yeh and kaf are typed',
      {},
      { filter: ['description', 'contains', 'کرای'] },
      [100],
      1,
    ],
    ['its document’s words', {}, { filter: ['description', 'contains', 'OF 1000'] }, [1000, -1000], 2],
    [
      'a sub-account, largest first',
      {},
      { filter: ['detail', 'contains', 'customer'], sort: [{ selector: 'debit', desc: true }], take: 2 },
      [5000, 1000],
      4,
    ],
    [
      'an account, its heading and an amount',
      {},
      {
        filter: [
          ['account.name', 'contains', 'متفرقه'],
          'and',
          ['account.parent.name', 'contains', 'درآمد'],
          'and',
          ['credit', '>', 100],
        ],
      },
      [-1000],
      1,
    ],
  ])('answers %s', async (_, scope, loadOptions, lines, count) => {
    // In the row about yeh and kaf the stored word has the Arabic forms of the letters and the
    // search has the Persian ones. In the last row "greater than 100" is strict: it drops the 100
    // of document 1 and keeps the 1000 of document 3.
    expect(amounts(await owner.post('report/journal1', { ...year, ...scope, loadOptions }))).toEqual([lines, count]);
  });

  it('keeps the documents and balances of a contact from a member who may not see it, as the ledger does', async () => {
    const { Reports_11, Reports_13, Reports_16, Contact_Category_Limit } = Permission;
    // Has the rights to the journal, the ledger and the trial balance, but is limited to contacts
    // of certain categories.
    const clerk = server.member(Reports_11, Reports_13, Reports_16, Contact_Category_Limit);
    const limitations = JSON.stringify([{ type: AccessLimitationType.Category, codes: ['Elsewhere'] }]);
    // Goes straight into the membership row. The category named there is not the customer's, so
    // the four documents of the setup are closed to the clerk.
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, clerk.userId);
    const [revenue, capital] = [accountOf(AccountType.OtherRevenue), accountOf(AccountType.CapitalAdjustment)];
    // Names no contact, so the clerk may read it. The index that `map` passes serves as the type:
    // 0 debits the revenue account, 1 credits the capital account.
    const { id } = await owner.post('document/save', {
      id: 0,
      dateTime: '2026-05-02T00:00:00',
      transactions: [revenue, capital].map((account, type) => ({ account, type, currencyAmount: 7 })),
    });
    expect(amounts(await clerk.post('report/journal1', year))).toEqual([[7, -7], 2]);
    const { items } = await clerk.post('report/journal2', { ...year, status: 0 });
    expect(items).toMatchObject([{ amount: 7 }, { amount: 7 }]);
    const ledger = { ...year, ...stages, accountId: revenue.id, detailId: 0 };
    // What the trial balance counts besides stands in the ledger by its sums for each project, which name nothing.
    const lines: any[] = unpackRows(await clerk.post('report/getTransactions', ledger));
    // `sort` without a comparer goes by the text of each pair, so "false,100" comes before
    // "false,1000" and both before "true,7". The two sums have no document number, which makes the
    // comparison false.
    expect(lines.map(({ document, amount }) => [document.number > 0, amount]).sort()).toEqual([
      [false, 100],
      [false, 1000],
      [true, 7],
    ]);
    const balances: any[] = await clerk.post('report/getTrialBalance', { ...year, ...stages });
    // The credit of 1100 is 100 + 1000 from documents that the clerk cannot open. It equals the
    // two nameless sums in the ledger, so both reports still end on the same balance.
    expect(balances.find(({ account }) => account.id === revenue.id)).toMatchObject({ debit: 7, credit: 1100 });
    // Later tests state fixed counts and sums for the shared book, so these 7 must be gone before
    // they run.
    await owner.post('document/delete', [id]);
    // Asking for the hidden contact by its id is refused outright, instead of being answered with
    // an empty list.
    const asked = { ...year, detailType: DetailType.Contact, detailId: customer.id };
    expect((await clerk.send('POST', 'report/subAccountBalances', asked)).statusCode).toBe(401);
  });

  it('refuses a field that it does not have', async () => {
    const answer = await owner.send('POST', 'report/journal1', { ...year, loadOptions: { filter: ['1; --', '=', 1] } });
    expect([answer.statusCode, answer.body]).toEqual([400, 'Invalid-Filter']);
  });

  it('exports every page of what the grid has found', async () => {
    // The page in the load options is ignored, but the narrowing to documents written by hand is
    // kept: a header, six lines and a sum make 8 rows. The sum is 10 + 100 + 1000 = 1110 on each
    // side, without the 5000 of the invoice.
    const rows = await exported(owner, 'export/journal1', { ...year, status: 1, loadOptions: { skip: 2, take: 2 } });
    expect([rows.length, rows.at(-1)!.slice(-2)]).toEqual([8, [1110, 1110]]);
    // An account has one name on both sides.
    expect(rows.filter(([, , account]) => /^\s/.test(String(account)))).toEqual([]);
  });

  it('exports months at the chosen level', async () => {
    const rows = await exported(owner, 'export/journal2', { ...year, status: 0, type: 2, level: 1 });
    // Drops the header and the sum. The months are those of the Iranian calendar, so 2026-04-01
    // falls in month 1 and the days in May in month 2. The second title names the lowest and
    // highest number of its month, 1 and 4, although document 2 belongs to the first. At this
    // level the 5000 and the 1100 of revenue form one credit of 6100.
    expect(rows.slice(1, -1).map((row) => [row[0], ...row.slice(3)])).toEqual([
      ['1', 'Document 2', 10, null],
      ['1', 'Document 2', null, 10],
      ['2', 'Documents 1 to 4', 6100, null],
      ['2', 'Documents 1 to 4', null, 6100],
    ]);
  });

  it('reads the aggregated documents apart from it', async () => {
    const page = await owner.post('report/journalAggregation', { ...year, loadOptions: { skip: 2, take: 2 } });
    // Skipping the 10 and -10 of the first month leads to the second: 6100 owed by the customer,
    // then the 5000 of the invoice. The fifth line lies beyond the page.
    expect(amounts(page)).toEqual([[6100, -5000], 5]);
  });
});

it.each(['ledger2', 'ledgerAggregation'])(
  '%s lists the accounts with lines, and carries what came before the start',
  async (name) => {
    // Begins with the second Iranian month, so document 2 lies before the start and has to be
    // carried over.
    const scope = { ...year, start: '2026-04-21T00:00:00' };
    // Receivables, the revenue of the invoice, other revenue and the capital adjustment. The last
    // has its one line before the start and is listed all the same.
    expect(await owner.post(`report/${name}Accounts`, scope)).toHaveLength(4);
    const accountIds = [accountOf(AccountType.AccountsReceivable).id];
    const rows = await exported(owner, `export/${name}`, { ...scope, accountIds, period: 2 });
    // The columns are the debit, the running balance and its side. The first row carries the 10
    // from before the start, the second adds the month's 6100 to reach 6110, and the third is the
    // sum, which counts the carried 10 as well.
    expect(rows.slice(1).map((row) => [row[3], row[5], row[6]])).toEqual([
      [10, 10, 'Dr'],
      [6100, 6110, 'Dr'],
      [6110, 6110, 'Dr'],
    ]);
  },
);

it('numbers only the lines on paper, not the headings and sums between them', async () => {
  // Just three columns, so that the text of the page is short enough to compare as one run. Blank
  // cells leave nothing in it.
  const columns = ['#', 'Debit', 'Credit'].map((key) => ({ key, title: key, width: 30, visible: true }));
  const tableSetting = { id: '', paperSize: 'A4-Portrait', columns };
  const accountIds = [AccountType.AccountsReceivable, AccountType.OtherRevenue].map((role) => accountOf(role).id);
  // "Credit" ends the header, so the rows begin right after it. Receivables take numbers 1 to 4,
  // their sum of 6,110 and 0 takes none, and the revenue account goes on with 5 and 6 instead of
  // starting again at 1.
  expect((await printed(owner, 'print/ledger2', { ...year, accountIds, tableSetting })).text).toContain(
    'Credit | 1 | 10 | 2 | 5,000 | 3 | 100 | 4 | 1,000 | Sum | 6,110 | 0 | 5 | 100 | 6 | 1,000 | Sum | 0 | 1,100 | Printed',
  );
  // With `documentTemplate` the journal has a heading for each document or month; the numbers must
  // run on past it from 2 to 3.
  const journal = { ...year, status: 0, type: 2, level: 1, documentTemplate: true, tableSetting };
  expect((await printed(owner, 'print/journal2', journal)).text).toContain(
    'Credit | 1 | 10 | 2 | 10 | 3 | 6,100 | 4 | 6,100',
  );
});

it.each([
  [
    'journal1',
    { status: 1, documentRange: { start: 1, end: 3, numbers: [], exceptStart: 0, exceptEnd: 0, exceptNumbers: [] } },
    'Documents 1 to 3, Manual documents',
  ],
  [
    'trialBalance',
    { ...stages, includeClosingDocument: false, viewType: 2, level: 0, expanded: [] },
    'Without closing documents, With turnover',
  ],
])('%s says on paper to which documents it was narrowed', async (name, more, narrowed) => {
  // The range and the narrowing must stand side by side up to the next separator, so a choice that
  // narrows nothing, such as including the opening document, must not add words of its own.
  const { text } = await printed(owner, `print/${name}`, { ...year, ...more });
  expect(text).toContain(`1405-01-01 to 1405-12-29, ${narrowed} | `);
});

it('names the account of each line in the ledger of a group, on paper below its description', async () => {
  const { id, parentId } = accountOf(AccountType.AccountsReceivable);
  const { name } = accounts.find((one) => one.id === id)!;
  const asked = { ...year, ...stages, detailId: 0 };
  // The ledger is asked for the group above the receivables, so its lines could belong to several
  // accounts. The first row, the header, is skipped.
  const [, line] = await exported(owner, 'export/ledger', { ...asked, accountId: parentId });
  const [account, detail, description] = line.slice(2).map(String);
  // In a sheet the account and the sub-account have cells of their own, the latter as a number and
  // a name.
  expect([account, detail]).toEqual([name, expect.stringMatching(/^\d+ - /)]);
  const lines = async (accountId: number) => (await printed(owner, 'print/ledger', { ...asked, accountId })).text;
  // On paper the two share the place below the description. The account is named for the group,
  // where it tells lines apart; the ledger of a single account prints the sub-account alone.
  expect(await lines(parentId)).toContain(`${description} | ${name}: ${detail}`);
  expect(await lines(id)).toContain(`${description} | ${detail}`);
});

it('has the quantities of goods in the sheet of a ledger', async () => {
  const bill = await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 7, 100)]));
  const { id } = accountOf(AccountType.Purchase);
  const lines = await exported(owner, 'export/ledger', { ...year, ...stages, accountId: id, detailId: 0 });
  // Stands before the check, so that the bill is gone even when the check fails and the totals of
  // later tests still hold.
  await owner.post('bill/delete', [bill.id]);
  expect(lines.slice(0, 2).map((line) => line.at(-1))).toEqual(['Quantity', 7]);
});

it('keeps to the filters of the grid in the files of the ledger and the trial balance', async () => {
  const { id, name } = accountOf(AccountType.AccountsReceivable);
  // The filter as the grid keeps it, with an empty operation. Such a filter on a debit of 100 must
  // match the figure itself: were 1000 found as well, the filtered sum would not be 100.
  const gridOptions = (field: string, value: unknown) => ({
    gridOptions: { filter: [{ field, operation: '', value }] },
  });
  const ledger = { ...year, ...stages, accountId: id, detailId: 0, ...gridOptions('debit', 100) };
  expect((await exported(owner, 'export/ledger', ledger)).at(-1)).toContain(100);
  const above = accounts.find((one) => one.id === accountOf(AccountType.AccountsReceivable).parentId)!;
  // The other form, a condition written as an array, has to work in a sheet too. More than two
  // rows means that lines stand between the header and the sum.
  const byParent = { ...ledger, gridOptions: { gridFilter: ['parentName', 'contains', above.name] } };
  expect((await exported(owner, 'export/ledger', byParent)).length).toBeGreaterThan(2);
  const { pages, text } = await printed(owner, 'print/ledger', ledger);
  expect(text).toContain('Filtered sum | 100 | 0 | Printed');
  // The account's name is Persian: on an English page it keeps its direction, and the dates behind it keep theirs.
  expect(flatten(pages[0].marks)).toContainEqual(
    expect.objectContaining({ text: `\u2067${name}\u2069, \u20661405-01-01\u2069 to 1405-12-29`, rtl: false }),
  );
  const balances = { ...year, ...stages, viewType: 0, level: 13, expanded: [], ...gridOptions('account.name', name) };
  // One account is found, so the sheet is a header, that account and the sum, with nothing after
  // them.
  const [, found, sums, ...others] = await exported(owner, 'export/trialBalance', balances);
  expect([sums[0], others]).toEqual(['Filtered sum', []]);
  // The sum writes 0 where the row of the account leaves a blank cell, so zeros become null before
  // the two are compared.
  expect(sums.slice(1).map((sum) => sum || null)).toEqual(found.slice(1));
});

it.each([
  ['of the chart', []],
  ['chosen in the grid', [{ selector: 'account.name', desc: true }]],
])('keeps the order %s in the sheet of a filtered trial balance', async (_, sort) => {
  // All accounts are expanded, so that accounts on every level can appear and a wrong order within
  // a branch would show.
  const asked = { ...year, ...stages, viewType: 0, level: 0, expanded: accounts.map(({ id }) => id) };
  const names = async (filter: object[]) => {
    const rows = await exported(owner, 'export/trialBalance', { ...asked, gridOptions: { filter, sort } });
    return rows.slice(1, -1).map(([name]) => name);
  };
  // It finds a whole branch, and accounts of others below parents with other names.
  const found = await names([{ field: 'account.name', operation: 'contains', value: 'فروش' }]);
  // Compares order only: the unfiltered list, cut down to the names found, must equal the filtered
  // list.
  expect(found).toEqual((await names([])).filter((name) => found.includes(name)));
});

it('adds up the rows of the trial balance where one level stands alone', async () => {
  // Both accounts stand in one group, whose balance is 0.
  const [given, sold] = [accountOf(AccountType.SalesReturns), accountOf(AccountType.Sales)];
  const { id } = await owner.post('document/save', {
    id: 0,
    dateTime: '2026-06-01T00:00:00',
    status: DocumentStatus.Approved,
    transactions: [
      { account: given, product: goods, type: TransactionType.Debit, currencyAmount: 300 },
      { account: sold, product: goods, type: TransactionType.Credit, currencyAmount: 300 },
    ],
  });
  const asked = { ...year, ...stages, viewType: 0, level: 12, expanded: [] };
  // The header goes; the sum stays as the last of `rows` until it is popped below.
  const [, ...rows] = await exported(owner, 'export/trialBalance', asked);
  // What the view leaves out still belongs to the book.
  const inView = await exported(owner, 'export/trialBalance', { ...asked, viewType: 1 });
  // Sales stand on the second level, without accounts below them.
  const [, , , , , ...deeper] = (await exported(owner, 'export/trialBalance', { ...asked, level: 13 })).pop()!;
  // The last four cells are two pairs of debit and credit. An account that ends above the chosen
  // level must still be counted there, or the sides would differ.
  expect([deeper[0] === deeper[1], deeper[2] === deeper[3]]).toEqual([true, true]);
  await owner.post('document/delete', [id]);
  const sums = rows.pop()!.slice(1);
  // `rows` has lost its sum by now, so 2 stands for the header and the sum that `inView` still
  // has. Fewer rows, yet the same sums.
  expect(inView.length).toBeLessThan(rows.length + 2);
  expect(inView.pop()!.slice(1)).toEqual(sums);
  // 6110 from the setup and the 300 written here. Set off against each other within their group,
  // the two 300s would be missing from the balances.
  expect(sums.slice(4)).toEqual([6410, 6410, 6410, 6410]);
  // Every sum is added up again from the rows. `place + 1` steps over the name, and a blank cell
  // counts as 0.
  expect(sums).toEqual(sums.map((_, place) => rows.reduce((sum, row) => sum + Number(row[place + 1]), 0)));
});

it('finds the accounts of a sub-account, with its balance in a project', async () => {
  const asked = { ...year, projectId: project.id, detailType: DetailType.Contact, detailId: customer.id };
  // Only document 1 stands on the project, so 100 of the 6110 remains.
  expect(await owner.post('report/subAccountBalances', asked)).toMatchObject([
    { account: { id: accountOf(AccountType.AccountsReceivable).id }, balance: 100, balanceType: TransactionType.Debit },
  ]);
});

it('counts no line twice where an account and one below it stand side by side', async () => {
  const add = async (name: string, parentId: number) => {
    const account = await owner.post('account/save', { id: 0, name, parentId, detailType: DetailType.Contact });
    return { id: Number(account.id) };
  };
  // Placed beside other revenue. Both new accounts stay in the chart, but not in `accounts`, which
  // was read before them.
  const advances = await add('Advances', accountOf(AccountType.OtherRevenue).parentId);
  const line = (account: object, currencyAmount: number, type = TransactionType.Debit) => ({
    account,
    currencyAmount,
    type,
    contact: vendor,
  });
  const write = (account: object, amount: number) =>
    owner.post('document/save', {
      id: 0,
      dateTime: '2026-06-01T00:00:00',
      status: DocumentStatus.Approved,
      transactions: [
        line(account, amount),
        line(accountOf(AccountType.AccountsPayable), amount, TransactionType.Credit),
      ],
    });
  // Written while Advances has no account below it; Travel is added afterwards and turns Advances
  // into a heading with a line of its own.
  const written = [await write(advances, 700)];
  const travel = await add('Travel', advances.id);
  written.push(await write(travel, 100));

  const accountIds = [advances.id, travel.id];
  const sheet = await exported(owner, 'export/ledger2', { ...year, accountIds, period: 2 });
  // Advances shows its own 700 and Travel its 100. Were the heading to take in what lies below, it
  // would show 800 and the 100 would count twice.
  expect(sheet.flatMap((row) => (row[0] === 'Sum' ? row[3] : []))).toEqual([700, 100]);
  const of = { ...year, detailType: DetailType.Contact, detailId: vendor.id };
  const balances: { account: { id: number }; balance: number }[] = await owner.post('report/subAccountBalances', of);
  const lines = async (accountId: number) => {
    // `alone` keeps the ledger to the lines of the account itself, which is what its balance among
    // the sub-accounts must match: 700 and 100.
    const asked = { ...year, ...stages, accountId, alone: true, detailId: vendor.id };
    return unpackRows<{ amount: number }>(await owner.post('report/getTransactions', asked));
  };
  for (const { id } of [advances, travel]) {
    const { balance } = balances.find(({ account }) => account.id === id)!;
    expect((await lines(id)).map(({ amount }) => amount)).toEqual([balance]);
  }
  await owner.post(
    'document/delete',
    written.map(({ id }) => id),
  );
});

it('ends the capital statement on the equity of the balance sheet with its result', async () => {
  const rows: { amount: number }[] = await owner.get('report/capitalStatement');
  // Nothing at the start, 10 from the capital adjustment, 6100 earned (5000 + 100 + 1000) and the
  // 6110 they make. The balance sheet keeps equity and result apart, and 10 + 6100 equals its
  // assets.
  expect(rows.map(({ amount }) => amount)).toEqual([0, 10, 6100, 6110]);
  expect(await owner.post('report/balanceSheet', year)).toMatchObject({ assets: 6110, equity: 10, profitOrLoss: 6100 });
});

it('prints a statement as far as it stands open', async () => {
  const group = accountOf(AccountType.OtherRevenue).parentId;
  const top = accounts.find(({ id }) => id === group)!.parentId;
  // Keeps the second column below the header; a blank or zero figure becomes an empty list, which
  // `flatMap` drops.
  const figures = async (expanded: number[]) =>
    (await exported(owner, 'export/profitAndLoss', { ...year, expanded })).slice(1).flatMap((row) => row[1] || []);
  // The open group lies within a closed heading, so only the heading and the result show. With
  // both open come 6100, the 5000 of the invoice, the group's 1100, its account's 1100 and the
  // result.
  expect(await figures([group])).toEqual([6100, 6100]);
  expect(await figures([top, group])).toEqual([6100, 5000, 1100, 1100, 6100]);
});

it('keeps the reports that a member has marked on several pages, in that order', async () => {
  const member = server.member();
  // `before` is the list that the page had when it was loaded, joined by commas, and `reports` is
  // what it wants now. The server can thus tell a report that the member removed from one that the
  // page never knew.
  const change = async (before: number[], reports: number[]) => {
    await member.post(`report/setFavorite?before=${before}`, reports);
    return member.get('report/getFavorite');
  };
  expect(await change([], [5])).toEqual([5]);
  expect(await change([5], [5, 7, 8])).toEqual([5, 7, 8]);
  // This page knew only 5 and adds 9; the 7 and 8 marked on another page survive.
  expect(await change([5], [5, 9])).toEqual([5, 7, 8, 9]);
  expect(await change([5, 7, 8, 9], [5, 8, 9, 7])).toEqual([5, 8, 9, 7]);
  // Here 5 was known and is missing now, so it goes, while 8 and 7 were unknown to the page and
  // stay.
  expect(await change([5, 9], [9])).toEqual([9, 8, 7]);
});

describe('a member', () => {
  // Asks for a single line, as only the count of all that the member may see matters.
  const lines = async (who: TestClient, more = {}) =>
    (await who.post('report/journal1', { ...year, ...more, loadOptions: { take: 1 } })).totalCount;

  it('who is kept to the documents of some projects reads nothing of the others', async () => {
    const { Reports_01, Reports_02, Reports_03, Reports_11, Reports_12, Reports_21, Reports_22 } = Permission;
    const rights = [Reports_01, Reports_02, Reports_03, Reports_11, Reports_12, Reports_21, Reports_22];
    const clerk = server.member(...rights, Permission.Project_Limit, Permission.Project_Documents_Limit);
    const limitations = JSON.stringify([{ type: AccessLimitationType.Project, codes: ['Bridge'] }]);
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, clerk.userId);
    const read = (name: string, more = {}) => clerk.post(`report/${name}`, { ...year, ...more });
    const ledger = { ...stages, accountId: accountOf(AccountType.AccountsReceivable).id, detailId: 0 };

    // Document 1 is the only one on the project, with two lines. Asking for what has no project
    // must not open the others.
    expect([await lines(clerk), await lines(clerk, { projectId: -1 })]).toEqual([2, 0]);
    expect(unpackRows(await read('getTransactions', ledger))).toMatchObject([{ amount: 100 }]);
    expect(await read('balanceSheet')).toMatchObject({ assets: 100, equity: 0, profitOrLoss: 100 });
    expect((await clerk.get('report/capitalStatement')).at(-1).amount).toBe(100);
    // The card counts what the contact owes below zero, while the contact list below gives the
    // same debt as 100.
    expect((await read('getContactCard', { contactId: customer.id })).balance).toBe(-100);
    expect((await read('getDebtorsCreditors')).rows.flatMap((row: number[]) => row.at(-1) || [])).toEqual([-100]);
    // Lists, and what they are filtered by, tell the same balance as the card.
    const { data } = await clerk.post('contact/list', { filter: ['balance', '<>', 0] });
    expect(data).toMatchObject([{ id: customer.id, debit: 100, credit: 0, balance: 100 }]);
    const paper = { ...year, ...ledger, tableSetting: defaultTableSetting('ledger') };
    const told = async () => (await printed(clerk, 'print/ledger', paper)).text;
    // The paper names the project, and while this is the first year nothing has been taken over
    // that would have to be left out.
    expect(await told()).toMatch(/Bridge(?!.*Without balances)/);
    // What a year takes over from the one before stands on no project.
    server.db.run('UPDATE financialYear SET firstYear = 0');
    expect(await told()).toContain('Without balances');
    // Put back, since the tests that follow read the same year.
    server.db.run('UPDATE financialYear SET firstYear = 1');
  });

  it('who sees only their own documents finds no others in the journal, nor alone in a report of balances', async () => {
    const clerk = server.member(Permission.Reports_11, Permission.Reports_13, Permission.Document_Limit);
    // Makes document 2, with its 10, the clerk's own.
    server.db.run('UPDATE document SET createdBy = ? WHERE number = 2', clerk.userId);
    expect(await lines(clerk)).toBe(2);
    expect((await clerk.post('report/journal2', { ...year, status: 0 })).items).toMatchObject([
      { amount: 10 },
      { amount: 10 },
    ]);
    // Narrows the trial balance to one document and takes the largest debit. `Math.max` of no rows
    // would be -Infinity, so the 0 for document 1 also shows that accounts are still returned,
    // merely without turnover.
    const turnoverOf = async (number: number) => {
      const documentRange = {
        start: number,
        end: number,
        numbers: [],
        exceptStart: 0,
        exceptEnd: 0,
        exceptNumbers: [],
      };
      const balances: any[] = await clerk.post('report/getTrialBalance', { ...year, ...stages, documentRange });
      return Math.max(...balances.map(({ debit }) => debit));
    };
    expect([await turnoverOf(1), await turnoverOf(2)]).toEqual([0, 10]);
  });
});

// The columns are the report, the table whose columns it prints, the right it needs, the path that
// reads it and what the body adds. An empty path marks the report that is read with GET and takes
// no body.
it.each<[string, string, Permission, string, object]>([
  ['balanceSheet', 'balanceSheet', Permission.Reports_01, 'balanceSheet', { expanded: [] }],
  ['profitAndLoss', 'profitAndLoss', Permission.Reports_02, 'profitAndLossStatement', { expanded: [] }],
  ['capitalStatement', 'capitalStatement', Permission.Reports_03, '', {}],
  ['journal1', 'journal1', Permission.Reports_11, 'journal1', {}],
  ['journal2', 'journal2', Permission.Reports_11, 'journal2', { status: 0, type: 1, level: 0, documentTemplate: true }],
  ['exploreAccounts', 'exploreAccounts', Permission.Reports_14, 'getTrialBalance', { ...stages, accountId: 0 }],
  ['ledger2', 'ledger2', Permission.Reports_15, 'ledger2Accounts', {}],
  ['journalAggregation', 'journal1', Permission.Reports_17, 'journalAggregation', {}],
  ['ledgerAggregation', 'ledger2', Permission.Reports_18, 'ledgerAggregationAccounts', {}],
])('%s is read and printed with its own right, and with no other', async (name, tableId, right, read, more) => {
  const body = {
    ...year,
    ...more,
    accountIds: accounts.map(({ id }) => id),
    tableSetting: defaultTableSetting(tableId),
  };
  // The second member holds a right to another report, so a refusal cannot come from having no
  // rights at all.
  const [allowed, other] = [server.member(right), server.member(Permission.Reports_21)];
  const ask = (who: TestClient) =>
    read ? who.send('POST', `report/${read}`, body) : who.send('GET', `report/${name}`);
  // Matches 6,100 and 6,110, as some of the reports show the result and others the whole.
  expect((await printed(allowed, `print/${name}`, body)).text).toMatch(/6,1[01]0/);
  const answers = [await ask(allowed), await ask(other), await other.send('POST', `print/${name}`, body)];
  expect(answers.map(({ statusCode }) => statusCode)).toEqual([200, 401, 401]);
});
