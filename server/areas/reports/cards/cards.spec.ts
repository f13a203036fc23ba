/*
 * Drives the report, print and export routes of a test server and checks the figures they give for
 * one small set of bookings. The setup books these once and the tests share them through `server`
 * and `cast`, so the same sums return all along: a customer who owes 8300, a stock of 4 boxes.
 * Tests may add members, projects and log entries on the way, but a new sale, receipt or stock
 * movement placed early would change what later tests expect. The test that closes a year
 * therefore starts a server of its own.
 */
import { unzipSync } from 'fflate';
import readSheets, { readSheet } from 'read-excel-file/node';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { actionName } from '../../../../common/action-name';
import { ActionType, InvoiceType, TransactionType, WarehouseReceiptType } from '../../../../common/enums';
import { Translator } from '../../../../common/localization/translator';
import { Permission } from '../../../../common/permission';
import { defaultTableSetting } from '../../../../common/print/table-columns';
import { unpackRows } from '../../../../common/reports/packed-rows';
import { exported, printed } from '../../../print/testing';
import { type TestClient, type TestServer, testServer } from '../../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../../invoices/testing';
import { addTreasury, byBank, byCheck, receiptBody, refusal } from '../../treasury/testing';
import { closingBody } from '../../year-end/testing';

let server: TestServer;
/**
 * Set in `beforeAll`, so it is still undefined while the tests are being collected; only code that
 * runs inside a test may read it.
 */
let cast: Awaited<ReturnType<typeof addTraders>> & Awaited<ReturnType<typeof addTreasury>>;
let salesmanId: number;
/**
 * The Persian year 1405 from its first to its last day. Project 0 means all projects and -1 the
 * lines that have none.
 */
const year = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
const on = (day: string) => `2026-${day}T00:00:00`;
/**
 * The body is spread after the year, so a test can narrow the period or the project by giving its
 * own `start` or `projectId`.
 */
const read = (path: string, body: object = {}) => server.owner.post(`report/${path}`, { ...year, ...body });
/**
 * For reports whose whole answer is packed rows. The product's card packs only its `transactions`,
 * so tests unpack these themselves.
 */
const readRows = async (path: string, body?: object) => unpackRows<any>(await read(path, body));
/**
 * The language is fixed to English because tests compare words such as "Filtered sum"; the raw
 * payload is the workbook itself, read with all its sheets.
 */
const sheetsOf = async (path: string, body: object) =>
  readSheets((await server.owner.send('POST', path, { ...year, ...body }, { language: 'en' })).rawPayload);

/** Ten boxes are bought at 600. Five are sold, one comes back, two go for dollars; a sale of three stays a draft. */
beforeAll(async () => {
  server = await testServer();
  const { owner } = server;
  cast = { ...(await addTraders(owner)), ...(await addTreasury(server)) };
  const { customer, vendor, goods, service } = cast;
  const salesman = await owner.post('salesman/save', { name: 'Reza', salesPercent: 10 });
  salesmanId = salesman.id;
  // `more` comes last, so that a currency, a salesman or another date can replace the defaults.
  const save = (path: string, contact: { id: number }, day: string, items: object[], more = {}) =>
    owner.post(path, invoiceBody(contact, items, { dateTime: on(day), dueDate: on(day), ...more }));
  // 10 boxes at 600 make 6000 and set the cost of a box for every profit and stock value below.
  // Each box gets a serial number of its own, from A to J.
  const bill = await save('bill/saveApproved', vendor, '04-01', [
    invoiceLine(goods, 10, 600, { serialNumbers: [...'ABCDEFGHIJ'] }),
  ]);
  // The goods come to 5 × 1200 - 1000 = 5000 and the service to 3000, so the net amount is 8000.
  // With the tax of 500 the customer owes 8500.
  const lines = [
    invoiceLine(goods, 5, 1200, { discount: 1000, tax: 500, serialNumbers: [...'ABCDE'] }),
    invoiceLine(service, 1, 3000),
  ];
  // The salesman's 10 percent is taken of the net 8000, not of the 8500 with tax, which gives the
  // commission of 800 seen later.
  await save('sales/saveApproved', customer, '05-01', lines, { salesman, salesmanPercent: 10 });
  // A box holds 12 pieces, so 12 pieces at 100 are one box for 1200. The return is booked in the
  // sub unit to make the reports convert it.
  await save('salesReturn/saveApproved', customer, '05-10', [invoiceLine(goods, 12, 100, { unit: 'piece' })]);
  // 2 × 1.5 is 3 dollars, booked at the rate of 1000 as 3000. No serial numbers are given here.
  await save('sales/saveApproved', customer, '05-20', [invoiceLine(goods, 2, 1.5)], {
    currency: 'USD',
    currencyRate: 1000,
  });
  // Its 3 × 1200 = 3600 may show up only among drafts: neither the debt of 8300 nor the stock of 4
  // boxes counts it.
  await save('sales/saveDraft', customer, '07-01', [invoiceLine(goods, 3, 1200)]);
  // The cheque brings the customer's debt from 10,300 down to 8300. It is dated after June 1, so
  // it is not yet in the balance that a card starting on that day carries forward.
  await owner.post(
    'receipt/save',
    receiptBody('receipt', customer, 2000, [byCheck(2000, { payer: customer })], { dateTime: on('07-05') }),
  );
  // 7 dollars are booked as 7000. This contact bought nothing, so the amount stands as a credit
  // and makes him the largest creditor, before the vendor with 6000.
  await owner.post(
    'receipt/save',
    receiptBody('receipt', cast.ali, 7, [byBank(cast.dollars, 7)], { currency: 'USD', currencyRate: 1000 }),
  );

  // Takes the first active warehouse if there is one, and makes one only when the list is empty.
  const warehouse =
    (await owner.get('warehouse/activeList'))[0] ?? (await owner.post('warehouse/save', { name: 'Main' }));
  const destinationWarehouse = await owner.post('warehouse/save', { name: 'Shop' });
  // `more` gives the type of the receipt and either the invoice it belongs to or the warehouse the
  // goods go to.
  const move = (day: string, quantity: number, more: object) =>
    owner.post('warehouseReceipt/save', {
      id: 0,
      dateTime: on(day),
      warehouse,
      items: [{ product: goods, quantity }],
      ...more,
    });
  await move('04-01', 10, { receiptType: WarehouseReceiptType.Purchase, invoice: bill });
  // The transfer moves 4 boxes between warehouses, so it changes what each of them holds but not
  // the total stock.
  await move('06-05', 4, { receiptType: WarehouseReceiptType.Transfer, destinationWarehouse });
});
afterAll(() => server.close());

describe("a contact's card", () => {
  it('has its lines with their records, what is unpaid, its cheques and its drafts', async () => {
    // Each line is reduced to its amount, the type of its invoice, the number of items and whether
    // a receipt is attached. The cheque's line has a receipt in place of an invoice, hence null
    // and 0.
    const card = await read('getContactCard', { contactId: cast.customer.id });
    expect(
      card.transactions.map((line: any) => [line.amount, line.invoiceType, line.items.length, !!line.receipt]),
    ).toEqual([
      [8500, InvoiceType.Sales, 2, false],
      [1200, InvoiceType.SalesReturn, 1, false],
      [3000, InvoiceType.Sales, 1, false],
      [2000, null, 0, true],
    ]);
    // The balance is credit less debit, so a debt is negative: 1200 + 2000 - 8500 - 3000 = -8300.
    // The sum of the sales, 8500 + 3000, is lowered neither by the return nor by the cheque.
    expect(card).toMatchObject({ balance: -8300, salesInvoiceCount: 2, salesInvoiceSum: 11_500, billInvoiceCount: 0 });
    expect([card.checks.length, card.draftInvoices.length, card.otherAccounts.length]).toEqual([1, 1, 1]);
  });

  it('counts the unpaid invoices of the project to which it is narrowed', async () => {
    const { id } = await server.owner.post('project/save', { title: 'Harbor' });
    // The customer's invoices have no project, so 0 and -1 both find the two of them, while the
    // new project finds none.
    const narrowed = [0, -1, id].map((projectId) => read('getContactCard', { contactId: cast.customer.id, projectId }));
    const cards = await Promise.all(narrowed);
    expect(cards.map((card) => [card.salesInvoiceCount, card.salesInvoiceSum])).toEqual([
      [2, 11_500],
      [2, 11_500],
      [0, 0],
    ]);
  });

  it('carries what came before its period in each currency apart', async () => {
    const body = { start: on('06-01'), contactId: cast.customer.id };
    const { transactions } = await read('getContactCard', body);
    // What came before June 1 is given as one line for each currency, with document id 0. The
    // rials are 8500 - 1200 = 7300; the dollars keep both their own 3 and the booked 3000.
    expect(transactions.slice(0, 2)).toMatchObject([
      { document: { id: 0 }, type: TransactionType.Debit, amount: 7300, currency: 'IRR' },
      { document: { id: 0 }, type: TransactionType.Debit, amount: 3000, currency: 'USD', currencyAmount: 3 },
    ]);
    // With a currency given, the printed card holds only the lines in it, so the 7300 carried in
    // rials must not appear.
    const { text } = await printed(server.owner, 'print/contactCard', { ...year, ...body, tab: 0, currency: 'USD' });
    expect(text).toContain('3.00');
    expect(text).not.toContain('7,300');
    // `own` is in the asked currency, the other two in the currency of the books. The rials leave
    // 7300 - 2000 = 5300, and with the 3 dollars at 3000 that makes 8300.
    const asked = { contactId: cast.customer.id, currency: 'USD' };
    expect(await server.owner.post('report/getContactBalance', asked)).toEqual({ own: 3, others: 5300, inBooks: 8300 });
  });

  it('keeps its balance for who may not see every document, and tells no more of these than the sum of a day', async () => {
    // This clerk may read the card but is limited to his or her own sales, and the owner wrote all
    // of these.
    const clerk = server.member(Permission.Reports_22, Permission.SaleInvoice_Limit);
    const card = await clerk.post('report/getContactCard', { ...year, contactId: cast.customer.id });
    expect(card.balance).toBe(-8300);
    const [sale] = card.transactions;
    // The amount has to stay, or the lines would no longer add up to the balance. What would
    // identify the sale is taken away: invoice, items and document number.
    expect(sale).toMatchObject({ amount: 8500, invoice: null, items: [], document: { number: 0 } });
    // The negative id marks a line that stands for hidden documents, and its description says in
    // Persian that the reader has no access to them.
    expect([sale.document.id < 0, sale.document.description]).toEqual([true, 'اسنادی که به آن‌ها دسترسی ندارید']);
  });

  it('opens no document that others wrote for who may open only his or her own', async () => {
    const clerk = server.member(Permission.Reports_22, Permission.Document_View, Permission.Document_Limit);
    const { transactions } = await clerk.post('report/getContactCard', { ...year, contactId: cast.customer.id });
    // Unlike in the test before, the document keeps its number, since this clerk may see
    // documents; only the negative id keeps it from being opened.
    const { id, number } = transactions[0].document;
    expect([id < 0, number > 0]).toEqual([true, true]);
  });

  it('prints the items that a search over the descriptions finds', async () => {
    // The search is typed in lower case and still has to find "Repair". Two fields are joined by
    // "or", so a match in either of them is enough.
    const inAny = ['line.document.description', 'item.product.name'].map((field) => [field, 'contains', 'repair']);
    const loadOptions = { filter: [], gridFilter: [inAny[0], 'or', inAny[1]] };
    const { text } = await printed(server.owner, 'print/contactCard', {
      ...year,
      contactId: cast.customer.id,
      tab: 1,
      loadOptions,
    });
    // Nails and Repair were sold on the same invoice, so this shows that the filter picks single
    // items and not whole invoices.
    expect([text.includes('Repair'), text.includes('Nails')]).toEqual([true, false]);
  });
});

it('has foreign amounts in its sheets in Latin figures, and a currency only beside an amount', async () => {
  const rowsOf = async (tab: number) => {
    const asked = { ...year, contactId: cast.customer.id, tab };
    const { rawPayload } = await server.owner.send('POST', 'export/contactCard', asked, { language: 'fa' });
    return (await readSheet(rawPayload)).map((row) => row.join('|'));
  };
  // The sheet is asked for in Persian, yet the amount must come in Latin digits, as "3.00" with
  // the currency's name.
  expect((await rowsOf(0)).join()).toContain('3.00 دلار');
  // The cells are joined with "|", so the pattern wants the number 3, its currency, and then two
  // empty cells: where no amount stands, no currency may be named.
  expect((await rowsOf(1)).join()).toMatch(/\|3\|دلار آمریکا\|\|\|/);
});

describe("a product's card", () => {
  it('counts in the main unit, and knows which serial numbers have left', async () => {
    const card = await read('getProductCard', { productId: cast.goods.id });
    // The return was booked as 12 pieces and must count as 1 box. The first sale shows 5000, its
    // amount after discount and before tax. The draft is absent here and is listed apart.
    expect(unpackRows<any>(card.transactions).map((line) => [line.quantityIn - line.quantityOut, line.amount])).toEqual(
      [
        [10, 6000],
        [-5, 5000],
        [1, 1200],
        [-2, 3000],
      ],
    );
    expect(card.draftInvoices).toMatchObject([{ quantityOut: 3 }]);
    // Only the first sale named its serials, so A to E have left. The later return named none and
    // gives none of them back.
    expect(card.serialNumbers.filter((one: any) => one.used).map((one: any) => one.serial)).toEqual([...'ABCDE']);
  });

  it('exports each tab in the sub unit; a warehouse begins with what it held, and a transfer counts in both', async () => {
    const sheets = await sheetsOf('export/productCard', {
      start: on('06-01'),
      productId: cast.goods.id,
      showSubUnit: true,
    });
    // The last two sheets are the warehouses. The heading and the row of sums are cut off, and the
    // last three columns hold what came in, what went out and what is left.
    const [main, shop] = sheets.slice(-2).map(({ data }) => data.slice(1, -1).map((row) => row.slice(-3)));
    // The first warehouse also holds the 4 boxes that the invoices before it had left.
    expect(main).toEqual([
      [168, null, 168],
      [null, 48, 120],
    ]);
    expect(shop).toEqual([[48, null, 48]]);
  });
});

it('the profit of an invoice is its net amount less the cost of its goods; a return takes it back', async () => {
  const rows = await readRows('getInvoiceProfit', { contactId: cast.customer.id });
  // Amounts are without tax and each box costs 600: 8000 - 5 × 600 = 5000, then 3000 - 2 × 600 =
  // 1800. The return has both signs turned, so it lowers the total profit by 600.
  expect(rows.map((row) => [row.amount, row.cost, row.profit])).toEqual([
    [8000, 3000, 5000],
    [-1200, -600, -600],
    [3000, 1200, 1800],
  ]);
});

it('tells the tiles who leads', async () => {
  const names = async (byAmount: boolean) =>
    (await read('getTopSalesByProduct', { byAmount })).map((row: any) => [
      row.product.name,
      row.netAmount,
      row.netQuantity,
    ]);
  // Returns are taken off: Nails have 5000 - 1200 + 3000 = 6800 for 5 - 1 + 2 = 6 boxes.
  expect(await names(true)).toEqual([
    ['Nails', 6800, 6],
    ['Repair', 3000, 1],
  ]);
  // `count` in the request only shortens the list. The count and the sum in the answer still cover
  // both creditors, 7000 + 6000.
  expect(await read('getDebtorsCreditorsSummary', { type: 2, count: 1 })).toMatchObject({
    list: [{ contact: { displayName: 'Ali' }, balance: 7000 }],
    count: 2,
    sum: 13_000,
  });
  expect(await read('getSalesBySalesmanSummary')).toMatchObject([{ salesman: { name: 'Reza' }, sum: 8500 }]);
});

describe('sales by salesman', () => {
  const asked = (loadOptions: object) => ({ invoiceType: InvoiceType.Sales, salesmanId, loadOptions });

  it('pages, filters and sorts its lines', async () => {
    const options = {
      take: 1,
      requireTotalCount: true,
      filter: ['contact.displayName', 'contains', 'cust'],
      sort: [{ selector: 'lineCommission' }],
    };
    // The total of 2 is counted after the filter but before `take` cuts the page. Sorted upwards
    // by commission, Repair with 10 percent of 3000 comes before Nails with 10 percent of 5000.
    expect(await read('getInvoiceItemsBySalesman', asked(options))).toMatchObject({
      totalCount: 2,
      data: [{ product: { name: 'Repair' }, lineCommission: 300 }],
    });
    expect((await read('getInvoiceBySalesman', asked({}))).data).toMatchObject([
      { amount: 8500, commission: 800, state: 1 },
    ]);
  });

  it('exports both lists under a filter that only one of them has', async () => {
    const sheets = (filter: object) => {
      // `take` is what the grid sends for its page, and an export has to work with it present in
      // the same options.
      const options = { take: 1, filter, filteredBy: ['Some'], sort: [{ selector: 'tax' }] };
      return sheetsOf('export/invoiceBySalesman', asked(options));
    };
    for (const { data } of await sheets([['product.name', '=', 'Repair'], 'and', ['amount', '>', 0]])) {
      // A heading, the one row that is left and the sum under the filter make three rows.
      expect(data).toHaveLength(3);
      expect(data[2]).toContain('Filtered sum');
    }
    // No invoice has a paid amount of 1, and a filter that leaves nothing must end in an error
    // instead of an empty workbook.
    await expect(sheets(['paidAmount', '=', 1])).rejects.toThrow('No data');
  });
});

describe("the tax office's file", () => {
  const blank = Object.fromEntries(
    'oldEconomicNoField newEconomicNoField faxNoField registrationNoField address userName mobileNo'
      .split(' ')
      .map((name) => [name, '']),
  );
  // Values that the file must repeat above its rows; type 2 of the taxpayer comes out there as the
  // Persian word for a legal person.
  const known = {
    companyNameField: 'First Ltd',
    nationalCodeField: '1234567890',
    taxPayerTypeField: '2',
    postalCodeField: '1234567890',
    telCodeField: '021',
    telNoField: '555',
    moadyName: 'Owner',
  };
  // The client is a parameter so that the same request can go to another server or be asked from
  // within another year.
  const ask = (season: number, client = server.owner) =>
    client.send('POST', 'export/ttms', {
      detail: { ...blank, ...known, shahrCode: 1, edareKolCode: 1, sabteNam: 0, tabeiat: 0, year: 1405, season },
      contactType: 0,
      taxType: 0,
      projectId: 0,
    });

  it("holds the season's sales and purchases below the taxpayer's data", async () => {
    const files = unzipSync((await ask(1)).rawPayload);
    const sales = await readSheet(Buffer.from(files['sales.xlsx']));
    expect(Object.keys(files)).toEqual(['sales.xlsx', 'purchases.xlsx']);
    // The rows above the list hold a title and its value in their first two cells. Rows without a
    // title are dropped, and of what remains only the named facts are checked.
    const facts = Object.fromEntries(sales.flatMap(([title, value]) => (title ? [[title, value]] : [])));
    expect(facts).toMatchObject({ 'نام مودی': 'First Ltd', 'نوع مودی': 'حقوقی', فصل: 'بهار' });
    // The last row holds the sums: net 8000 + 3000 - 1200 = 9800, tax 500, together 10,300. The
    // return is subtracted from the sales.
    expect(sales.at(-1)!.filter((cell) => typeof cell === 'number')).toEqual([9800, 500, 10_300]);
  });

  it('holds each line once, also when its year is closed', async () => {
    // Closing a year adds closing entries and a new year, which would spoil the figures of the
    // shared server.
    const other = await testServer();
    const { customer, service, ali } = { ...(await addTraders(other.owner)), ...(await addTreasury(other)) };
    await other.owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 1, 3000)]));
    await other.owner.post('shareHolder/save', [{ contact: ali, sharePercent: 100 }]);
    const next = await other.owner.post('closeFinancialYear/close', closingBody());
    // The file is asked for from the closed year and from the one after it. Both must give the
    // single sale of 3000 without tax; an invoice counted in both years would double it.
    for (const client of [other.owner, other.owner.inYear(next.key)]) {
      const files = unzipSync((await ask(1, client)).rawPayload);
      const sales = await readSheet(Buffer.from(files['sales.xlsx']));
      expect(sales.at(-1)!.filter((cell) => typeof cell === 'number')).toEqual([3000, 0, 3000]);
    }
    await other.close();
  });

  it('is empty for a season without invoices, and refused for none', async () => {
    expect([(await ask(4)).body, (await ask(0)).statusCode]).toEqual(['', 400]);
  });
});

it('the users log is found by member, text and action, the newest first', async () => {
  const secretary = server.member();
  const member = server.member(Permission.Project_Save, Permission.Project_View);
  // The first title is saved with the Arabic letter kaf, while the search below uses the Persian
  // one. The search has to treat them as equal, and the title comes back as it was saved.
  for (const title of ['كوچه', 'Second']) await member.post('project/save', { title });
  // The log is searched by the address of a member, so it is read from the accounts, which are
  // kept apart from the books in `server.db`.
  const { address } = server.services.accounts.get<{ address: string }>(
    'SELECT address FROM membership WHERE userId = ?',
    member.userId,
  )!;
  // The secretary gave the address of the other, who alone has confirmed it.
  server.services.accounts.run('UPDATE user SET phone = ? WHERE id = ?', address, secretary.userId);
  const titles = async (userId: string, filter?: unknown, reader = server.owner) => {
    const loadOptions = { take: 10, filter, sort: [{ selector: 'logDateTime', desc: true }] };
    const { data } = await reader.post('report/getUserLog', {
      start: '2000-01-01T00:00:00',
      end: '2100-01-01T00:00:00',
      userId,
      loadOptions,
    });
    return data.map((entry: any) => entry.title);
  };
  expect(await titles(address)).toEqual(['Second', 'كوچه']);
  expect(await titles('', [['title', 'contains', 'کوچ'], 'and', ['action', '=', ActionType.ProjectSave]])).toEqual([
    'كوچه',
  ]);
  // An address that belongs to no member has to give an empty list. Dropping the unknown name from
  // the search would show everybody's entries.
  expect(await titles('stranger@example.com')).toEqual([]);

  // Who is limited learns what others did, but no names from it.
  const limited = server.member(Permission.Reports_UserLog, Permission.Project_Save, Permission.Bank_Limit);
  await limited.post('project/save', { title: 'Third' });
  // Both entries are still listed, so the reader sees that something was done, but their titles
  // are blank.
  expect(await titles(address, null, limited)).toEqual(['', '']);
  // Searching must not reveal what the list hides: if "Second" gave one row here, the reader could
  // guess titles by trying. One's own entries can still be found.
  expect(await titles('', ['title', 'contains', 'Second'], limited)).toEqual([]);
  expect(await titles('', ['title', 'contains', 'Third'], limited)).toEqual(['Third']);
});

it('the users log names whoever takes contacts, products or a whole year', async () => {
  const period = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const stages = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: true };
  const ledger = { ...period, ...stages, accountId: 0, detailId: 0 };
  const clerk = server.member(Permission.Contact_Excel_Export, Permission.Product_Excel_Export);
  await clerk.send('POST', 'export/contacts', { idList: [7, 8] });
  await clerk.send('POST', 'export/products', {});
  // The same report is read twice, first for the screen and then as a download. Only the download
  // may be logged.
  for (const isDownload of [false, true]) await server.owner.post('report/getTransactions', { ...ledger, isDownload });
  expect((await clerk.send('POST', 'print/contacts', {})).statusCode).toBe(401);
  // The three newest entries come latest first. That they are exactly the three exports shows that
  // neither the refused print nor the reading on screen left one.
  const log = server.db.all('SELECT action, userId, description FROM actionLog ORDER BY id DESC LIMIT 3');
  expect(log).toEqual([
    { action: ActionType.ExportAll, userId: server.owner.userId, description: expect.stringContaining('1405') },
    { action: ActionType.ExportProduct, userId: clerk.userId, description: '' },
    { action: ActionType.ExportContact, userId: clerk.userId, description: '2' },
  ]);
});

it('the users log has a Persian name for every kind of action', () => {
  // The values of a numeric enum include the names of its members as well. `Number` turns a name
  // into NaN, which is greater than nothing, so only the numbers above Unknown remain.
  const actions = Object.values(ActionType).filter(
    (action): action is ActionType => Number(action) > ActionType.Unknown,
  );
  // A name with a small Latin letter in it was not translated. Comparing lists instead of counts
  // makes a failure show which names these are.
  expect(
    actions.map((action) => actionName(action, new Translator('fa'))).filter((name) => /[a-z]/.test(name)),
  ).toEqual([]);
});

describe('prints', () => {
  // The bodies are functions because the tables of `it.each` are built before `beforeAll` has
  // filled `cast`. Reading an id directly in a table would fail while the tests are collected.
  const contact = () => ({ contactId: cast.customer.id });
  // The tab and the number in a table's id are not the same: tab 4 goes with productCard3 and tab
  // 100 with productCard6.
  const product = (tab: number) => () => ({ productId: cast.goods.id, showSubUnit: false, tab });
  const tax = (aggregation: number) => () => ({ invoiceType: 0, contactType: 0, taxType: 0, aggregation });
  const bySalesman = (kind: number) => () => ({ kind, invoiceType: InvoiceType.Sales, salesmanId: 0 });
  const filtered = (field: string, value: unknown) => ({ gridOptions: { filter: [{ field, operation: '=', value }] } });

  // The figures follow from the setup. All contacts together stand at 7000 + 6000 - 8300 = 4700 in
  // credit, the stock is worth 4 × 600 = 2400, and the profits add up to 5000 - 600 + 1800 = 6200.
  // In the sales by product, 7 boxes for 8000 less 1 for 1200 leave 6 for 6800.
  it.each<[path: string, tableId: string, body: () => object, shown: string]>([
    ['debtorsCreditors', 'debtorsCreditors', () => ({ type: 0 }), '4,700 | Cr'],
    ['contactCard', 'contactCard0', () => ({ ...contact(), tab: 0 }), '8,300'],
    ['contactCard', 'contactCard1', () => ({ ...contact(), tab: 1 }), 'piece'],
    ['contactCard', 'contactCard2', () => ({ ...contact(), tab: 2 }), '10,800'],
    ['contactCard', 'ledger', () => ({ ...contact(), tab: 3 }), '2,000'],
    ['contactCardCheck', 'contactCardCheck', contact, '2,000'],
    ['productCard', 'productCard0', product(0), '11 | 7 | 4'],
    ['productCard', 'productCard1', product(1), '6,000 | 6,800'],
    ['productCard', 'productCard2', product(2), '3,600'],
    ['productCard', 'productCard3', product(4), 'Shop'],
    ['productCard', 'productCard6', product(100), 'Vendor'],
    ['inventory', 'inventory', () => ({ type: 2 }), '2,400'],
    ['salesByProduct', 'salesByProduct', () => ({ type: 1 }), 'Sum | 7 | 8,000 | 1 | 1,200 | 6 | 6,800'],
    ['purchaseByProduct', 'purchaseByProduct', () => ({ type: 0 }), '6,000'],
    [
      'salesByInvoice',
      'salesByInvoice',
      () => ({ productId: cast.goods.id, ...filtered('netAmount', 5000) }),
      'Filtered sum | 1,000 | 5,000 | 500 | 5,500',
    ],
    ['purchaseByInvoice', 'purchaseByInvoice', () => ({ productId: 0 }), '6,000'],
    ['taxReport', 'taxReport', tax(0), '10,300'],
    ['taxReport', 'taxReport-Aggregate-Invoice', tax(1), '8,500'],
    ['taxReport', 'taxReport-Aggregate-Contact', tax(2), '11,500'],
    ['invoiceProfit', 'invoiceProfit', () => ({ contactId: 0 }), '6,200'],
    ['invoiceSummaryByContact', 'invoiceSummaryByContact', () => ({ invoiceType: InvoiceType.Sales }), '11,500'],
    [
      'invoiceSummaryByContact',
      'invoiceSummaryByContact-Installments',
      () => ({ invoiceType: InvoiceType.Sales }),
      'By installments',
    ],
    ['invoiceBySalesman', 'invoiceBySalesman', bySalesman(1), '800'],
    [
      'invoiceBySalesman',
      'invoiceBySalesman-Installments',
      bySalesman(1),
      'installments | Taken off for | returns | Remaining',
    ],
    ['invoiceBySalesman', 'invoiceItemsBySalesman', bySalesman(2), 'Repair'],
    ['bankTransactions', 'bankTransactions', () => ({ id: cast.dollars.id }), '7.00'],
  ])('%s with the columns of %s', async (path, tableId, body, shown) => {
    // One path occurs with several table ids, so it is the table setting sent along that decides
    // which columns are printed, such as those for installments.
    const { text } = await printed(server.owner, `print/${path}`, {
      ...year,
      ...body(),
      tableSetting: defaultTableSetting(tableId),
    });
    expect(text).toContain(shown);
  });

  it('name the filters of a card, whose sums then end with no balance', async () => {
    // The condition is strict, so the sale booked at exactly 3000 is left out and only the 8500
    // remains. `filteredBy` is the wording that the client gives for the heading.
    const options = { filter: [{ field: 'debit', operation: '>', value: 3000 }], filteredBy: ['Debit: 3,000'] };
    const asked = { ...year, ...contact(), tab: 0, loadOptions: options };
    const { text } = await printed(server.owner, 'print/contactCard', asked);
    // The last day of the year, March 20, 2027, is printed in the Persian calendar, and the
    // filter's wording follows it.
    expect(text).toContain('1405-12-29, Debit: 3,000');
    // Debit and credit are summed, and "Printed" follows directly. A balance of a few chosen lines
    // would mean nothing.
    expect(text).toContain('Filtered sum | 8,500 | 0 | Printed');
    const rows = await exported(server.owner, 'export/bankTransactions', {
      ...year,
      id: cast.dollars.id,
      gridOptions: { filter: [{ field: 'debit', operation: '=', value: 7 }] },
    });
    // The cell of the balance stays null for the same reason, and the 7 is in the bank's own
    // dollars, not the 7000 of the books.
    expect(rows.at(-1)).toEqual(['Filtered sum', null, null, 7, 0, null, null]);
  });

  // The first of the `sums` is the heading of a column; the others are what the last row holds
  // there and in the next column. An empty list stands for an export without any rows, as when no
  // draft has a total of 1.
  it.each<[path: string, body: () => object, field: string, value: unknown, sums: unknown[]]>([
    ['contactCard', () => ({ ...contact(), tab: 0 }), 'debit', 3000, ['Debit (rials)', 3000, 0]],
    ['contactCard', () => ({ ...contact(), tab: 0, currency: 'USD' }), 'debit', 3, ['Debit (US dollars)', 3, 0]],
    ['contactCard', () => ({ ...contact(), tab: 3 }), 'debit', 2000, ['Debit (rials)', 2000, 0]],
    ['contactCard', () => ({ ...contact(), tab: 5 }), 'invoice.totalAmount', 1, []],
    ['productCard', product(0), 'contact.displayName', 'Vendor', ['In', 120, 0]],
    ['productCard', product(0), 'quantityIn', 12, ['In', 12, 0]],
  ])('%s exports what the grid shows, in its currency and unit: %#', async (path, body, field, value, sums) => {
    const filter = [{ field, operation: typeof value === 'string' ? 'contains' : '=', value }];
    // The filter is sent under both names, since some of these exports read it from `gridOptions`
    // and others from `loadOptions`.
    const options = { gridOptions: { filter }, loadOptions: { filter } };
    // `showSubUnit` comes last because `product` sets it to false. In pieces, the vendor's 10
    // boxes become 120, and a filter for 12 finds the return of one box: it compares what is
    // shown, not what is stored.
    const rows = await exported(server.owner, `export/${path}`, { ...year, ...options, ...body(), showSubUnit: true });
    // The place is found by the heading, so the check does not depend on how many columns come
    // before it. Without any rows it falls back to 0, and the slice below to an empty list.
    const place = rows[0]?.indexOf(sums[0] as string) ?? 0;
    expect(rows.at(-1)?.slice(place, place + 2) ?? []).toEqual(sums.slice(1));
  });

  it("name the unit and the currency of each figure in a contact's sheet", async () => {
    const [, ...rows] = await exported(server.owner, 'export/contactCard', { ...year, ...contact(), tab: 1 });
    const inDollars = rows.findIndex((row) => row.includes('US dollars'));
    // 2 boxes for 3 dollars stand next to a row of 3000 rials. Without the name of the currency in
    // each row, the two figures could not be compared.
    expect(rows[inDollars]).toEqual(expect.arrayContaining([2, 'box', 3, 'US dollars']));
    expect(rows[inDollars - 1]).toEqual(expect.arrayContaining([3000, 'rials']));
  });

  it('tell in the journal what a line is in its own currency', async () => {
    const rows = await exported(server.owner, 'export/journal1', year);
    // The receipt of 7 dollars is found by the 7000 at which it was booked.
    const [inDollars] = rows.filter((row) => row.includes(7000));
    // The ledger's own columns stay in rials, so the amount in dollars is added at the end of the
    // text.
    expect(inDollars).toContainEqual(expect.stringMatching(/ - 7\.00 US dollars$/));
  });

  it.each(['salesByProduct', 'inventory'])('name the unit of each product in the sheet of %s', async (report) => {
    const rows = await exported(server.owner, `export/${report}`, { ...year, type: 0 });
    expect(rows.find((row) => row.includes('Nails'))).toContain('box');
  });

  it('have a row of sums for each of several currencies', async () => {
    const { text } = await printed(server.owner, 'print/receiveList', {});
    // Rials and dollars are never added together: the cheque of 2000 and the 7 dollars each get a
    // sum.
    expect(text).toContain('Sum (rials) | 2,000 | Sum (US dollars) | 7.00 USD | Printed');
  });

  it("exports the drafts of a contact's card, which are not printed", async () => {
    expect((await exported(server.owner, 'export/contactCard', { ...year, ...contact(), tab: 5 }))[1]).toContain(3600);
  });
});

describe('members', () => {
  // One body has the fields of all the reports below, so each test differs only in its path and
  // its right. It is a function because it reads `cast`.
  const everything = () => ({
    ...year,
    contactId: cast.customer.id,
    productId: cast.goods.id,
    id: cast.bank.id,
    salesmanId: 0,
    invoiceType: InvoiceType.Sales,
    sales: true,
    byAmount: true,
    type: 1,
    count: 5,
    userId: '',
    loadOptions: {},
  });

  it.each([
    ['getDebtorsCreditors', Permission.Reports_21],
    ['getDebtorsCreditorsSummary', Permission.Reports_21],
    ['getContactCard', Permission.Reports_22],
    ['getSalesByProduct', Permission.Reports_31],
    ['getTopPurchaseByProduct', Permission.Reports_32],
    ['getInvoiceItems', Permission.Reports_33],
    ['getTaxReport', Permission.Reports_35],
    ['getInvoiceProfit', Permission.Reports_36],
    ['getInvoiceSummaryByContact', Permission.Reports_37],
    ['getInvoiceBySalesman', Permission.Reports_38],
    ['getInventory', Permission.Reports_41],
    ['getProductCard', Permission.Reports_42],
    ['getBankTransactions', Permission.Reports_51],
    ['getProjectCard', Permission.Reports_ProjectCard],
    ['getUserLog', Permission.Reports_UserLog],
  ])('read %s by its right alone', async (path, right) => {
    // This member holds another report's right and may see sales, so the refusal can only come
    // from the missing right for the path under test.
    const other = server.member(Permission.Reports_34, Permission.SaleInvoice_View);
    expect(await refusal(other, `report/${path}`, everything())).toBe('401 Object-Access-Denied');
    await server.member(right, Permission.SaleInvoice_View).post(`report/${path}`, everything());
  });

  const reports = [
    Permission.Reports_21,
    Permission.Reports_22,
    Permission.Reports_31,
    Permission.Reports_35,
    Permission.Reports_41,
    Permission.Reports_42,
    Permission.Reports_51,
  ];

  it('who see only their own sales learn nothing of the others but the stock', async () => {
    const member = server.member(...reports, Permission.SaleInvoice_Limit);
    const ask = (path: string) => member.post(`report/${path}`, everything());
    expect(await ask('getSalesByProduct')).toEqual([]);
    // With the right to see returns, the product appears again with its 1200 returned, while the
    // amount of the hidden sales stays 0.
    const alsoReturns = server.member(...reports, Permission.SaleInvoice_Limit, Permission.SaleReturnInvoice_View);
    expect(await alsoReturns.post('report/getSalesByProduct', everything())).toMatchObject([
      { amount: 0, returnAmount: 1200 },
    ]);
    // The 5 boxes still count as gone, or the stock would be wrong, but the price, the invoice and
    // the buyer are withheld.
    expect(unpackRows((await ask('getProductCard')).transactions)[1]).toMatchObject({
      quantityOut: 5,
      amount: 0,
      invoice: null,
      contact: null,
    });
    // Who sold the goods last comes from a bill, so the owner reads the vendor's name and the
    // limited member reads nothing.
    const lastSellers = async (one: TestClient) =>
      unpackRows<any>(await one.post('report/getInventory', everything())).map((row) => row.lastSeller?.displayName);
    expect([await lastSellers(server.owner), await lastSellers(member)]).toEqual([['Vendor'], [undefined]]);
    const card = await ask('getContactCard');
    expect([card.balance, card.transactions[0].items, card.draftInvoices]).toEqual([-8300, [], []]);
  });

  it('are kept to their contacts and banks', async () => {
    // The member holds the rights to the reports but was given no category of contacts and no
    // bank, so both limits leave nothing to see.
    const member = server.member(...reports, Permission.Contact_Category_Limit, Permission.Bank_Limit);
    expect((await member.post('report/getDebtorsCreditors', everything())).rows).toEqual([]);
    expect((await member.post('report/getTaxReport', everything())).rows).toEqual([]);
    // What the goods are worth would tell the prices of closed bills.
    const values = async (one: TestClient) =>
      unpackRows<any>(await one.post('report/getInventory', everything())).map(({ quantity, amount }) => [
        quantity,
        amount > 0,
      ]);
    // The quantity of 4 is the same for both readers. The owner also gets a value above 0, the
    // member does not.
    expect([await values(server.owner), await values(member)]).toEqual([[[4, true]], [[4, false]]]);
    // Here the record itself is out of reach, so the answer is that it was not found, although the
    // member may open both reports.
    for (const path of ['getContactCard', 'getBankTransactions'])
      expect(await refusal(member, `report/${path}`, everything())).toMatch(/Not-Found/);
  });
});

// These book more sales, so they come last.
it('adds up the products of a contact as they are booked, also where a rate leaves parts of a unit', async () => {
  const [contact, items] = [cast.vendor, [invoiceLine(cast.goods, 1, 1), invoiceLine(cast.service, 1, 1)]];
  // At this rate one dollar is 1000.5, so neither line comes to a whole rial.
  const dollars = { currency: 'USD', currencyRate: 1000.5, dateTime: on('08-01'), dueDate: on('08-01') };
  await server.owner.post('sales/saveApproved', invoiceBody(contact, items, dollars));
  const { transactions, products } = await read('getContactCard', { contactId: contact.id });
  // The invoice is booked at 2 × 1000.5 = 2001. Rounding each product upwards by itself would give
  // 2002, so the parts are shared out as 1001 and 1000 to match the booking.
  expect([transactions.at(-1).amount, products.map((row: any) => row.sellPrice)]).toEqual([2001, [1001, 1000]]);
});

it('counts the products of a contact in the project of each item, and those given free', async () => {
  const { ali, service } = cast;
  const [bridge, road] = await Promise.all(
    ['Bridge', 'Road'].map((title) => server.owner.post('project/save', { title })),
  );
  const sell = (items: object[], project: object) =>
    server.owner.post('sales/saveApproved', invoiceBody(ali, items, { project }));
  // The first item has no project and takes that of its invoice, Bridge; the second names Road and
  // leaves the invoice's project.
  await sell([invoiceLine(service, 1, 50), invoiceLine(service, 2, 50, { project: road })], bridge);
  // 4 × 50 less a discount of 200 comes to 0. The 4 must still be counted, though they brought in
  // no money.
  await sell([invoiceLine(service, 4, 50, { discount: 200 })], road);
  const sold = async (projectId: number) => {
    const { products } = await read('getContactCard', { contactId: ali.id, projectId });
    const { transactions } = await read('getProductCard', { productId: service.id, projectId });
    // The service was sold to others too, so only the lines of this contact are compared with the
    // contact's card.
    const lines = unpackRows<any>(transactions).filter(({ contact }) => contact?.id === ali.id);
    return [products[0].sellCount, lines.reduce((sum, line) => sum + line.quantityOut, 0)];
  };
  // Each pair holds the contact's card and the product's card, which must agree: Road has 2 + 4 =
  // 6, Bridge 1, and all projects 7.
  expect([await sold(0), await sold(bridge.id), await sold(road.id)]).toEqual([
    [7, 7],
    [1, 1],
    [6, 6],
  ]);
});

it('shares the profit of an invoice among the projects of its lines', async () => {
  const { owner } = server;
  const [mill, port, dam] = await Promise.all(
    ['Mill', 'Port', 'Dam'].map((title) => owner.post('project/save', { title })),
  );
  // A contact of its own keeps the invoices of the other tests out of these rows.
  const contact = await owner.post('contact/save', { displayName: 'Omid', category: cast.customer.category });
  // A copy of the goods under a new id has no purchases yet, so the bill below alone sets its
  // cost, 100 for each unit.
  const goods = await owner.post('product/save', { ...cast.goods, id: 0, code: '', name: 'Bolts' });
  const save = (path: string, items: object[], more = {}) =>
    owner.post(`${path}/saveApproved`, invoiceBody(contact, items, more));
  await save('bill', [invoiceLine(goods, 10, 100)]);
  await save('sales', [invoiceLine(goods, 1, 300, { project: mill }), invoiceLine(goods, 2, 250)]);
  await save('sales', [invoiceLine(goods, 1, 400), invoiceLine(goods, 1, 350, { project: port })], { project: mill });
  // What is charged beside the lines belongs to the invoice's own project.
  const others = [{ title: 'Packing', amount: 50 }];
  await save('sales', [invoiceLine(goods, 1, 200, { project: port })], { project: dam, others });
  const profits = async (projectId: number) => {
    const rows = await readRows('getInvoiceProfit', { contactId: contact.id, projectId });
    return rows.map((row) => `${row.amount} - ${row.cost}`).join();
  };
  // Project 0 gives each invoice whole, and the others give their shares, which add up to it
  // again. The first invoice's 800 - 300 is split into 500 - 200 without a project and 300 - 100
  // for Mill. Dam gets only the 50 for packing, with no cost, because the goods on its invoice
  // belong to Port.
  expect(await Promise.all([0, -1, mill.id, port.id, dam.id].map(profits))).toEqual([
    '800 - 300,750 - 200,250 - 100',
    '500 - 200',
    '300 - 100,400 - 100',
    '350 - 100,200 - 100',
    '50 - 0',
  ]);
});
