/*
 * Checks what comes out when invoices are printed, listed, exported, labelled and sent as a text
 * message, through calls to one test server. A bill, a wastage, a sale and a receipt are stored
 * once, and the expected figures below follow from them. The tests run in order on the same books:
 * those before the lists delete the sales they add, because the lists expect a single approved
 * invoice of each type. The test that closes the financial year stands last, since it changes the
 * year for everything after it.
 */
import { createCanvas } from '@napi-rs/canvas';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Permission } from '../../../common/permission';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { marksOfQuestion } from '../../../common/question-marks';
import { flatten } from '../../print/marks';
import { exported, printed } from '../../print/testing';
import { lastEntry } from '../../store/action-log';
import { updateBusiness, writeLogo } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTreasury, byBank, byCheck, receiptBody, refusal } from '../treasury/testing';
import { settle } from './invoice';
import { closingBody } from '../year-end/testing';
import { addTraders, invoiceBody, invoiceLine } from './testing';

/**
 * Filled once before the first test and shared by all, so a test that changes one of these records
 * has to put it back.
 */
let server: TestServer;
let owner: TestClient;
let traders: Awaited<ReturnType<typeof addTraders>>;
let bank: { id: number };
/**
 * Its total is kept as the server worked it out, to compare with the printed figures.
 */
let sale: { id: number; totalAmount: number };
let bill: { id: number };
let wastage: { id: number };

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  traders = await addTraders(owner);
  const { customer, vendor, goods, service } = traders;
  ({ bank } = await addTreasury(server));
  // The address and the phone number are there for the parcel label further down.
  await owner.post('contact/save', { ...customer, city: 'Kashan', postalCode: '8765432109', mobile: '09120000000' });
  const reference = 'AS-1405/8872-Z';
  // 100 boxes at 600 make the 60,000 that the bill list and the export expect. The bill is stored
  // before the wastage and the sale, which take goods out again.
  bill = await owner.post('bill/saveApproved', invoiceBody(vendor, [invoiceLine(goods, 100, 600)], { reference }));
  wastage = await owner.post('wastage/saveApproved', invoiceBody(null, [invoiceLine(goods, 1, 600)], { note: 'Rust' }));
  // The goods come to 6 × 100 - 50 + 55 = 605 and the service to 2,500. With 200 freight and 5
  // taken off, the sale totals 3,300.
  const lines = [
    invoiceLine(goods, 6, 100, { unit: 'piece', description: 'Loose', discount: 50, tax: 55 }),
    invoiceLine(service, 2.5, 1000),
  ];
  const others = [{ title: 'Rounding', amount: 5, add: false }];
  sale = await owner.post(
    'sales/saveApproved',
    invoiceBody(customer, lines, { freight: 200, others, dueDate: '2026-06-10T00:00:00' }),
  );
  // Two kinds of payment make 1,300, tied to the sale by its id, which leaves 2,000 of the 3,300
  // to pay.
  const money = [byBank(bank, 1000, { reference: '771204' }), byCheck(300, { payer: customer })];
  await owner.post('receipt/save', receiptBody('receipt', customer, 1300, money, { invoice: { id: sale.id } }));
});
afterAll(() => server.close());

/**
 * Options are spread last, so a test can replace any default, the list of ids included.
 */
const print = (options: object, client = owner, id = sale.id) =>
  printed(client, 'print/saleInvoice', { id: 0, idList: [id], paperSize: 'A4-Portrait', paymentMethod: 3, ...options });

// The sheets begin with 3,050, which is 3,100 less the discount of 50, while the roll shows both
// figures. From there 55 + 200 - 5 leads to 3,300 on each paper.
it.each([
  ['A4-Portrait', 210, 'After discount | 3,050 | Tax | 55'],
  ['A5-Portrait', 148, 'After discount | 3,050 | Tax | 55'],
  ['8cm-Thermal-Paper', 80, 'Sum | 3,100 | Discount | 50 | Tax | 55'],
])('on %s the figures lead to the stored total', async (paperSize, width, start) => {
  const { pages, text } = await print({ paperSize });
  expect(sale.totalAmount).toBe(3300);
  // The array holds one width, so this also proves that the sale fits on a single page.
  expect(pages.map((page) => page.width)).toEqual([width]);
  // Left-to-right marks are taken out first, as they would stand between the figures and break the
  // comparison.
  expect(text.replaceAll('\u200e', '')).toContain(`${start} | Freight | 200 | Rounding | -5 | Total payable | 3,300`);
  expect(text).toContain('Loose | Nails');
});

// Each pattern is looked for without the option and with it, so a part that is printed anyway
// fails too. The count of 8.5 is 6 pieces and 2.5 of the service.
it.each([
  [{ showReceipt: true }, /771204.*1,000.*Check 100.*300.*Paid \| 1,300 \| Remaining \| 2,000/],
  [{ showContactBalance: true }, /\(Debit\) \| 2,000/],
  [{ showDueDate: true }, /Due date/],
  [{ showDateTime: true }, /Printed/],
  [{ showCount: true }, /8\.5/],
  [{ showCode: true }, /000001/],
  [{ paymentMethod: 0 }, /Cash \| Credit/],
])('%j adds its part, on a sheet and on the roll', async (option, shown) => {
  for (const paperSize of ['A4-Portrait', '8cm-Thermal-Paper']) {
    // The print time is switched off here so that its own row in the table can prove what the
    // option adds; the option is spread after it and wins.
    expect((await print({ paperSize, showDateTime: false })).text).not.toMatch(shown);
    expect((await print({ paperSize, showDateTime: false, ...option })).text).toMatch(shown);
  }
});

it('names a ticked invoice that somebody has deleted meanwhile, and goes on with the others after a "Yes"', async () => {
  const body = invoiceBody(traders.customer, [invoiceLine(traders.service, 1, 100)]);
  const [gone, kept] = [await owner.post('sales/saveApproved', body), await owner.post('sales/saveApproved', body)];
  const idList = [gone.id, kept.id];
  // Noted before the deletion, so the later call acts like a list that was loaded while both
  // invoices still existed.
  const entry = lastEntry(server.db);
  await owner.post('sales/delete', [gone.id]);
  const named = `Deleted meanwhile: ${gone.number} - Customer.`;
  const asked = { idList, paperSize: 'A4-Portrait', asksFirst: true };
  // With one invoice left the server asks whether to go on. When none is left, as in the next
  // call, the same sentence is a plain refusal without the question.
  expect(await refusal(owner, 'print/saleInvoice', asked)).toBe(`400 Asks-First-${named}`);
  expect(await refusal(owner, 'print/saleInvoice', { ...asked, idList: [gone.id] })).toBe(`400 ${named}`);
  // Sending the question back counts as the "Yes", and the one page is that of the invoice that
  // was kept.
  expect((await print({ ...asked, asksFirst: [named] })).pages).toHaveLength(1);

  const mark = (asksFirst: string) =>
    refusal(owner, `sales/changeSentStatus?lastEntry=${entry}&asksFirst=${asksFirst}`, { idList, sent: true });
  expect(await mark('true')).toBe(`400 Asks-First-${named}`);
  // In the address the answer travels as marks of the question joined by hyphens, not as its text.
  // The helper also answers the status of a call that succeeds, hence the 200.
  expect(await mark(marksOfQuestion(named).join('-'))).toMatch(/^200/);
  expect(await owner.get(`sales/get/${kept.id}`)).toMatchObject({ sent: true });

  // Their documents go and stay with them.
  const documents = { idList: [gone.document.id, kept.document.id], paperSize: 'A4-Portrait', locked: false };
  // Deleted documents are counted, where deleted invoices are named by number and contact.
  const counted = '400 Asks-First-Deleted meanwhile: 1 document.';
  expect(await refusal(owner, 'print/document', { ...documents, asksFirst: true })).toBe(counted);
  expect(await refusal(owner, 'document/changeLockStatus?asksFirst=true', documents)).toBe(counted);
  // The list still holds the id that is gone already; the other invoice must be deleted all the
  // same.
  await owner.post('sales/delete', idList);
  expect(await refusal(owner, `sales/get/${kept.id}`, undefined, 'GET')).toMatch(/^404/);
});

// An invoice covered by installments shows the 2,000 on a row of its own, while one marked as paid
// counts the whole 3,300 as paid.
it.each([
  ['covered', 'Paid | 1,300 | By installments | 2,000 | Remaining | 0'],
  ['markedPaid', 'Paid | 3,300 | Remaining | 0'],
])('says why nothing is left when it is %s', async (reason, shown) => {
  settle(server, sale.id, { [reason]: true });
  const { text } = await print({ showReceipt: true });
  // Set back before the expectation, so that a failed comparison does not leave the shared sale
  // settled for later tests.
  settle(server, sale.id, { [reason]: false });
  expect(text).toContain(shown);
});

it('names the business as seller of a sale and as buyer of a purchase, when asked', async () => {
  const body = { idList: [bill.id], showSellerInfo: true };
  // The pattern fixes the order too: the seller stands first on both papers, and the contact is
  // the seller of a bill but the buyer of a sale.
  expect((await printed(owner, 'print/billInvoice', body)).text).toMatch(/Seller \| Name \| Vendor .*Buyer \| Name/);
  expect((await print({ showSellerInfo: true })).text).toMatch(/Seller \| Name .*Buyer \| Name \| Customer/);
  expect((await print({})).text).not.toContain('Seller');
});

it('needs no second half sheet for three lines with both parties, the signatures and all that was paid', async () => {
  const { customer, goods, service } = traders;
  const lines = [goods, service, service].map((product) => invoiceLine(product, 1, 1000, { tax: 100 }));
  // Four lines of note, together with everything switched on below, fill the half sheet as far as
  // this test demands.
  const about = { dueDate: '2026-06-10T00:00:00', note: 'Deliver to gate 4.\nCall before.\nCash only.\nThank you.' };
  const { id } = await owner.post('sales/saveApproved', invoiceBody(customer, lines, about));
  const setting = await owner.get('setting/getPrintSetting');
  await owner.post('setting/updatePrintSetting', { ...setting, showInvoiceSignatures: true });
  const shown = { showSellerInfo: true, showReceipt: true, showContactBalance: true, showDueDate: true };
  const { texts } = await print({ ...shown, paperSize: 'A5-Landscape', paymentMethod: 0 }, owner, id);
  // The expected array has one element, so a second page would fail even if the text were right.
  expect(texts.map((page) => page.join(' '))).toEqual([expect.stringMatching(/Seller .*Buyer .*Nails.* signature/)]);
  await owner.post('sales/delete', [id]);
  // The settings are read again for their present stateMark, as the first update may have changed
  // it; all other values go back to those read at the start.
  const changed = await owner.get('setting/getPrintSetting');
  await owner.post('setting/updatePrintSetting', { ...setting, stateMark: changed.stateMark });
});

it('takes the settings of sales and of their drafts, and carries sums over the pages', async () => {
  // Sixty rows of 1,000 need more than one page, and their sum of 60,000 has to appear on the
  // last.
  const lines = Array.from({ length: 60 }, () => invoiceLine(traders.service, 1, 1000));
  const draft = await owner.post('sales/saveDraft', invoiceBody(traders.customer, lines));
  // The titles are not set back afterwards, so sales printed by later tests are headed
  // 'Statement'.
  await owner.post('setting/updatePrintSetting', {
    ...(await owner.get('setting/getPrintSetting')),
    invoiceTitle: 'Statement',
    draftInvoiceTitle: 'Quote',
    showDraftInvoiceSignatures: true,
  });
  const { texts } = await print({}, owner, draft.id);
  expect(texts.length).toBeGreaterThan(1);
  expect(texts[0]).toEqual(expect.arrayContaining(['Quote', 'Carried forward']));
  expect(texts.at(-1)).toEqual(expect.arrayContaining(['Brought forward', '60,000', 'Buyer’s stamp and signature']));
  // The approved sale takes its own title and not that of drafts, and a bill keeps its usual one.
  expect((await print({})).texts[0]).toContain('Statement');
  expect((await printed(owner, 'print/billInvoice', { idList: [bill.id] })).texts[0]).toContain('Purchase invoice');
  await owner.post('sales/delete', [draft.id]);
});

it('keeps to the rights of each type, and the roll to sales', async () => {
  // A member who may print sales and has no other right. Payments and balance are left out of the
  // print without an error, although they were asked for.
  const printer = server.member(Permission.SaleInvoice_Print);
  expect((await print({ showReceipt: true, showContactBalance: true }, printer)).text).not.toMatch(/771204|\(Debit\)/);
  expect(await refusal(printer, 'print/billInvoice', { idList: [bill.id] })).toMatch(/^401/);
  // The id of a bill is not found under the path of sales, whereas the bill's own path refuses for
  // want of the right.
  expect(await refusal(printer, 'print/saleInvoice', { idList: [bill.id] })).toBe('404 Invoice-Not-Found');
  expect(await refusal(printer, 'export/invoiceProductQuantity', { idList: [sale.id] })).toMatch(/^401/);
  const onRoll = { idList: [bill.id], paperSize: '8cm-Thermal-Paper' };
  expect(await refusal(owner, 'print/billInvoice', onRoll)).toBe('400 Invalid-Paper');
});

it('prints each wastage without party, terms, discount and tax', async () => {
  // The same id twice must give two pages, so repeated ids are not merged. The payment method that
  // prints 'Cash | Credit' on a sale has no effect here.
  const asked = { idList: [wastage.id, wastage.id], paperSize: 'A5-Landscape', paymentMethod: 0 };
  const { text, pages } = await printed(owner, 'print/wastageInvoice', asked);
  expect(pages.map((page) => page.width)).toEqual([210, 210]);
  expect(text).toMatch(/Nails.*Rust.*Total amount \| 600/);
  expect(text).not.toMatch(/Discount|Tax|Buyer|Cash/);
});

it.each([
  ['salesList', { payTitle: 'Received', salesman: true }, /Customer.*3,300 \| 1,300 \| 2,000/],
  ['billList', { payTitle: 'Paid' }, /AS-1405\/8872-Z \| Vendor.*60,000/],
  ['wastageList', {}, /Rust \| 600/],
])('%s has the invoices of its type, in the usual columns', async (id, parameters, shown) => {
  const { text } = await printed(owner, `print/${id}`, { tableSetting: defaultTableSetting(id, parameters) });
  expect(text).toMatch(shown);
  // One status means one invoice in the list, which shows that the types do not mix. An approved
  // sale left behind by an earlier test would fail here.
  expect(text.match(/Approved/g)).toHaveLength(1);
});

it('calls rows that were ticked in a list so, and not all that its filter has found', async () => {
  const loadOptions = { filter: ['status', '=', 1], filteredBy: ['Status: Approved'] };
  const body = { loadOptions, tableSetting: defaultTableSetting('salesList', { payTitle: 'Received' }) };
  const all = await printed(owner, 'print/salesList', body);
  expect(all.text).toMatch(/Status: Approved .*Filtered sum/);
  // The filter is still sent along, but the ticked ids decide the heading and the wording of the
  // sum.
  const ticked = await printed(owner, 'print/salesList', { ...body, idList: [sale.id] });
  expect(ticked.text).toMatch(/Selected rows .*\| Total of these rows \|/);
  expect(ticked.text).not.toContain('Status: Approved');
});

it('exports a list, one invoice, and the products of several', async () => {
  // The first row holds the titles, so the sale stands in the second.
  expect((await exported(owner, 'export/sales'))[1]).toEqual(expect.arrayContaining(['Customer', 3300, 1300]));
  // An id of another type leaves the export empty, without even a row of titles.
  expect(await exported(owner, 'export/sales', [bill.id])).toEqual([]);
  const other = await owner.post('bill/saveDraft', invoiceBody(traders.vendor, [invoiceLine(traders.goods, 1, 70)]));
  const amounts = async (order: string) => {
    // The column is found by its title, so a change in the order of columns does not matter. The
    // cut after two rows leaves out whatever follows the two bills.
    const [titles, ...rows] = await exported(owner, `export/bill?order=${order}`, [bill.id, other.id]);
    return rows.slice(0, 2).map((row) => row[titles.indexOf('Amount')]);
  };
  // A minus before a field turns its order round: 70 comes before 60,000 in the first call and
  // after it in the second.
  expect([await amounts('totalAmount,-number'), await amounts('-totalAmount')]).toEqual([
    [70, 60_000],
    [60_000, 70],
  ]);
  await owner.post('bill/delete', [other.id]);
  const sheet = await exported(owner, `export/salesInvoice/${sale.id}`);
  expect(sheet.map((row) => row.slice(0, 2))).toContainEqual(['Total amount', 3300]);
  // The goods are the third row from the end, and their last figure is the 605 worked out from
  // 600, 50 and 55.
  expect(sheet.at(-3)).toEqual(['000001', 'Nails', 'Loose', 'piece', 6, 100, 50, 55, 605]);

  // 'nai' must find Nails whatever the case, and keep the service out of the sums.
  const gridOptions = { filter: [{ field: 'product.name', operation: 'contains', value: 'nai' }] };
  const tableSetting = defaultTableSetting('invoiceProductQuantity');
  const body = { idList: [sale.id, bill.id], gridOptions, tableSetting };
  const { text } = await printed(owner, 'print/invoiceProductQuantity', body);
  // The six pieces sold count as half a box, so with the 100 boxes of the bill the sum is 100.5.
  expect(text).toContain('100.5 | box');
  expect(text).not.toContain('Repair');
});

it('labels a parcel for each sale that is named', async () => {
  const sizes = { width: 90, height: 60, horizontalSpacing: 10, verticalSpacing: 10, paperKind: 'Label' };
  const setting = { ...sizes, drawReceiver: true, drawSender: false, drawInvoiceNumber: true, drawBorder: true };
  const labels = (idList: number[]) => printed(owner, 'print/addressLabel', { setting, idList });
  // The bill's id is passed as well, yet a single label is expected: parcels are labelled for
  // sales alone.
  const { texts } = await labels([sale.id, bill.id]);
  expect(texts.map((page) => page.join(' '))).toEqual([
    'To Customer Kashan Postal code 8 7 6 5 4 3 2 1 0 9 Phone 09120000000 Invoice 1',
  ]);
  expect((await labels([])).pages).toEqual([]);

  const place = { country: 'United Kingdom', city: 'London', address: '221B Baker Street' };
  const abroad = await owner.post('contact/save', { ...traders.customer, id: 0, code: '', ...place });
  const { id } = await owner.post('sales/saveApproved', invoiceBody(abroad, [invoiceLine(traders.service, 1, 100)]));
  // The receiver's country must be printed whether the business has left its own blank or names
  // it. The last turn leaves 'Iran' stored, which the invoice below relies on.
  for (const country of ['', 'Iran']) {
    server.services.businesses.open(owner.business)!.run('UPDATE business SET country = ?', country);
    // The pattern allows a break inside the country's name, since a narrow label may wrap it.
    expect((await labels([id])).text).toMatch(/London, United[ |]+Kingdom/);
  }
  // The invoice names both countries where goods cross a border, and none at home.
  const invoiced = await print({ showSellerInfo: true }, owner, id);
  expect(invoiced.text).toMatch(/City \| Iran \|.*City \| London, United Kingdom/);
  expect((await print({ showSellerInfo: true })).text).not.toContain('Iran |');
});

it('says what is left to pay after goods came back', async () => {
  const { customer, service } = traders;
  const { id } = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(service, 10, 100)]));
  // Four of the ten come back, so 400 of the 1,000 is taken off and 600 is left to pay, while the
  // row of what remains still says 1,000.
  await owner.post('salesReturn/saveApproved', invoiceBody(customer, [invoiceLine(service, 4, 100)], { returnOf: id }));
  const { text } = await print({ showReceipt: true }, owner, id);
  expect(text).toMatch(/Remaining \| 1,000 \| Left to pay after[ |]+returned goods \| 600/);
});

it('prints a wide logo without the white square in which it is stored', async () => {
  const { db } = server;
  const square = createCanvas(200, 200);
  const context = square.getContext('2d');
  context.fillStyle = '#fff';
  context.fillRect(0, 0, 200, 200);
  context.fillStyle = '#a00';
  // The band is 200 wide and 40 high on a white square, so once the white is cut away the picture
  // should be five times as wide as it is high.
  context.fillRect(0, 80, 200, 40);
  writeLogo(db, square.toBuffer('image/jpeg'));
  const logoOn = async () => {
    const { pages } = await print({});
    return flatten(pages[0].marks).find((mark) => mark.kind === 'picture')!;
  };
  const { width, height } = await logoOn();
  expect(width).toBeGreaterThan(25);
  // With no decimals asked for, a difference below 0.5 passes, which leaves room for the blurred
  // edges of a JPEG.
  expect(width / height).toBeCloseTo(5, 0);
  // A long name stands below it, over the whole side.
  updateBusiness(db, { name: 'Northern Industrial Machinery and Engineering Trading Company of Azerbaijan' });
  const lines = (await print({ paperSize: 'A5-Portrait' })).texts[0];
  // The fiscal year must still be among the first five pieces of text, so the long name may not be
  // broken into many.
  expect(lines.indexOf('Fiscal year 1405')).toBeLessThan(5);
  // A blank one has no drawing to cut out.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, 200, 200);
  writeLogo(db, square.toBuffer('image/jpeg'));
  // With nothing to cut out, the picture keeps its square shape.
  expect(await logoOn()).toMatchObject({ width: 14, height: 14 });
  // Removed again, so that the next test prints without a logo.
  writeLogo(db, null);
});

it('asks in the next year for nothing that was paid on account there', async () => {
  const { customer, service, vendor } = traders;
  // A buyer of their own keeps the other sales and payments out of the balances below.
  const buyer = await owner.post('contact/save', { ...customer, id: 0, code: '', displayName: 'Late' });
  const sell = (day: string) =>
    owner.post(
      'sales/saveApproved',
      invoiceBody(buyer, [invoiceLine(service, 1, 700)], { dateTime: `2026-${day}T00:00:00` }),
    );
  // The calls run one after another, so the invoices are stored in the order of their dates.
  const [paid, older, younger] = [await sell('05-01'), await sell('05-02'), await sell('05-03')];
  const pay = (client: TestClient, more: object) =>
    client.post('receipt/save', receiptBody('receipt', buyer, 700, [byBank(bank, 700)], more));
  // This payment names its invoice. The one in the next year names none, so it has to find the
  // oldest invoice still open by itself.
  await pay(owner, { invoice: { id: paid.id } });
  await owner.post('shareHolder/save', [{ contact: vendor, sharePercent: 100 }]);
  const next = owner.inYear((await owner.post('closeFinancialYear/close', closingBody())).key);
  await pay(next, { dateTime: '2027-04-01T00:00:00' });
  // The 700 on account settles the older invoice and leaves the younger one open. The balance is
  // the same on all three: 2,100 sold less 1,400 paid is 700.
  for (const [{ id }, shown] of [
    [paid, /Paid \| 700 \| Remaining \| 0/],
    [older, /Paid \| 0 \| On the contact’s[ |]+account \| 700 \| Remaining \| 0/],
    [younger, /Paid \| 0 \| Remaining \| 700/],
  ] as const) {
    const { text } = await print({ showReceipt: true, showContactBalance: true }, owner, id);
    expect(text).toMatch(shown);
    expect(text).toMatch(/\(Debit\) \| 700/);
  }
  const period = { start: '2026-03-21T00:00:00', end: '2027-03-20T00:00:00', projectId: 0 };
  const card = await owner.post('report/getContactCard', { ...period, contactId: buyer.id });
  expect(card).toMatchObject({ salesInvoiceCount: 1, salesInvoiceSum: 700 });
  await owner.post('setting/updateSmsSetting2', { invoiceTemplate: '[invoice remaining], [balance]' });
  // The message is in Persian, digits included: nothing remains on the invoice, while the contact
  // still owes 700.
  expect(await owner.get(`sms/getInvoiceSmsText/${older.id}`)).toEqual({ text: '۰ ریال, ۷۰۰ ریال بدهکار' });
  // What comes back later makes it no less paid.
  const back = { dateTime: '2027-04-01T00:00:00', returnOf: older.id };
  // Goods worth 200 come back in the next year, and the older invoice must still show the whole
  // 700 on account and nothing remaining.
  await next.post('salesReturn/saveApproved', invoiceBody(buyer, [invoiceLine(service, 1, 200)], back));
  expect((await print({ showReceipt: true }, owner, older.id)).text).toMatch(/account \| 700 \| Remaining \| 0/);
});
