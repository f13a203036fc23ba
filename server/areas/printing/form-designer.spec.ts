/*
 * Runs printing and template design end to end against one test server: records are saved through
 * a client, printed, and the answer is compared with exact texts, positions or refusals. The setup
 * before the tests books a sale, its part payment and an outgoing check, and keeps their ids for
 * the tests to share. Field values are read by code through `printedFields`; layouts are built by
 * `form`, then stored and printed by `print`, which gives pages and their texts. The store is not
 * reset between tests, so what one test books or switches on is there for those after it, and the
 * order of the tests matters.
 */
import { createCanvas } from '@napi-rs/canvas';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { AccessLimitationType, InvoiceType, UserType, WarehouseReceiptType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { newShape, type PrintTemplate } from '../../../common/print/template';
import { createNew } from '../../../common/print/template-kinds';
import { contactRecord } from '../../../common/records/contact';
import type { Fields } from '../../../common/records/fields';
import { productRecord } from '../../../common/records/product';
import { contact } from '../../kinds/contact';
import { product } from '../../kinds/product';
import { printedFields } from '../../print/designed/testing';
import { flatten, type GroupMark } from '../../print/marks';
import { lineHeight } from '../../print/pieces';
import { printed } from '../../print/testing';
import { addPicture } from '../../pictures/stored';
import { emptyBusiness, updateBusiness, writeLogo } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { translators } from '../../texts';
import { invoice } from '../invoices/invoice';
import { invoiceBody, invoiceLine } from '../invoices/testing';
import { byCheck, receiptBody, refusal } from '../treasury/testing';

let server: TestServer;
let owner: TestClient;
/**
 * Filled only at the end of the setup. The tables of `it.each` are built before that, so they name
 * a key of this object and the test looks up the id when it runs.
 */
const ids = {} as Record<'contact' | 'product' | 'invoice' | 'receipt' | 'check' | 'document', number>;

/** Each of the fields holds its own name. */
const named = (fields: string) => Object.fromEntries(fields.split(' ').map((field) => [field, field]));

/**
 * Takes the text fields of a record's description, leaving out those with a `codeWidth`, and fills
 * each with its own name. A printed value then shows which field it came from: `C_DisplayName`
 * must print "displayName".
 */
const textsOf = (record: Fields) =>
  named(
    Object.keys(record)
      .filter((name) => record[name].kind === 'text' && !record[name].codeWidth)
      .join(' '),
  );

/** The root of the categories of a type. */
const root = async (type: number) => (await owner.get(`category/list/${type}`))[0];

/**
 * Writes the type straight into the accounts store, for every membership of that user. The tests
 * of rights call it after `server.member`, so that the rights given there are tried with a known
 * user type.
 */
const become = ({ userId }: TestClient, type: UserType) =>
  server.services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', type, userId);

// The order is bound by references: contact and product come before the invoice that names them,
// and the invoice before the receipt that pays it. The amounts chosen here are the source of the
// figures expected in the table below.
beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  const { db } = server;
  const picture = createCanvas(40, 40).encodeSync('png');
  const codes =
    'address country state city postalCode phone fax email website nationalCode economicCode registrationNumber';
  // Fills the business's own texts with their field names, so that no business field prints empty
  // for want of a value.
  updateBusiness(db, named(`legalName ${codes}`) as Partial<typeof emptyBusiness>);
  writeLogo(db, picture);
  const day = '2000-01-01T00:00:00';
  // The three phones and three banks are there for numbered fields: `C_Phone2` must print "2" and
  // `C_Bank3` "bank3".
  const customer = await owner.post('contact/save', {
    ...textsOf(contactRecord),
    category: await root(3),
    phoneList: '1,2,3',
    birthDate: day,
    weddingDate: day,
    membershipDate: day,
    bankAccounts: [1, 2, 3].map((place) => ({ ...named('accountNumber cardNumber iban'), bank: `bank${place}` })),
  });
  // The factor of 12 turns 24 of the sub unit into 2 of the main one. Of the two barcodes,
  // `P_Barcode` is expected to print only the first, "111".
  const goods = await owner.post('product/save', {
    ...textsOf(productRecord),
    category: await root(1),
    barcode: '111;222',
    conversionFactor: 12,
    salesPrice: 1200,
    trackQuantity: false,
  });
  // The pictures are set on the stored records after saving; without them `C_ContactImage` and
  // `P_Image` would be empty and fail the check that every field has a value.
  contact.update(db, customer.id, { imageKey: addPicture(db, picture) });
  product.update(db, goods.id, { imageKey: addPicture(db, picture) });
  const project = await owner.post('project/save', { title: 'Tower' });
  const salesman = await owner.post('salesman/save', named('name note'));
  const bank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });

  // 24 at 100 makes 2,400; less the discount of 400 it is 2,000, and with the tax of 200 it is
  // 2,200. Hence a discount of 16.67 percent (400 of 2,400), a tax of 10 percent (200 of 2,000)
  // and a discounted unit price of 83 (2,000 / 24).
  const line = invoiceLine(goods, 24, 100, { unit: 'subUnit', discount: 400, tax: 200, description: 'Boxed' });
  // Freight adds 50 and the entry with `add: false` takes 30 off, which brings the 2,200 of the
  // line to the total of 2,220, or 2,020 before tax.
  const more = {
    ...named('reference note'),
    project,
    salesman,
    dueDate: '2026-06-01T00:00:00',
    freight: 50,
    others: [{ title: 'Off', amount: 30, add: false }],
  };
  const sale = await owner.post('sales/saveApproved', invoiceBody(customer, [line], more));
  // The tax id and date are written to the stored invoice directly, so that the fields that print
  // them are not empty.
  invoice.update(db, sale.id, { taxId: 'A1', taxDate: '2026-05-02T00:00:00' });
  const items = [{ contact: customer, amount: 500, description: 'Part' }];
  // This check pays 500 of the 2,220, which leaves the 1,720 that the invoice shows as remaining
  // and the contact as balance. Its bank, "Melli", is what `R_Title` prints.
  const received = [byCheck(500, { payer: customer, payerBank: 'Melli' })];
  const receipt = await owner.post(
    'receipt/save',
    receiptBody('receipt', customer, 500, received, { items, project, invoice: sale, description: 'First' }),
  );
  // The outgoing payment goes to a contact of its own, as booking it on the customer would change
  // the balance of 1,720 that the table expects.
  const vendor = await owner.post('contact/save', { displayName: 'Vendor', category: await root(3) });
  const written = [byCheck(12_000, { payBank: bank, ...named('payee payeeNationalId') })];
  const payment = await owner.post('payment/save', receiptBody('payment', vendor, 12_000, written));
  // The document is the one booked by the receipt, which is why its debit is 500, while the check
  // is the one written in the payment, not the one received from the customer.
  Object.assign(ids, {
    contact: customer.id,
    product: goods.id,
    invoice: sale.id,
    receipt: receipt.id,
    document: receipt.document.id,
    check: payment.transactions[0].check.id,
  });
});
afterAll(() => server.close());

it.each([
  [
    PrintFormType.Invoice,
    'invoice',
    ['II_SerialNumber'],
    {
      I_TotalAmount: '2,220',
      I_TotalAmountBeforeTax: '2,020',
      I_Other: '-30',
      I_DiscountPercent: '16.67',
      I_Remaining: '1,720',
      I_User: 'owner',
      I_TotalAmountString: 'Two thousand two hundred twenty rials',
      II_QuantityMain: '2',
      II_QuantitySub: '24',
      II_UnitPriceDiscount: '83',
      II_TaxPercent: '10',
      R_Amount: '500',
      R_Title: 'Melli',
      C_Balance: '1,720 Dr',
      C_PreviousBalance: '0',
      C_Phone2: '2',
      C_Bank3: 'bank3',
      B_Logo: 'picture',
    },
  ],
  [
    PrintFormType.Receipt,
    'receipt',
    [],
    {
      RP_TotalAmountString: 'Five hundred rials',
      RPI_SubAccountFull: '000001 - displayName',
      RPT_Reference: '100',
      C_PreviousBalance: '2,220 Dr',
    },
  ],
  [
    PrintFormType.Document,
    'document',
    [],
    { D_Debit: '500', DT_Debit: '500', D_Type: 'Automatic', D_Project: 'Tower' },
  ],
  [
    PrintFormType.Check,
    'check',
    [],
    {
      CP_Amount: '12,000',
      CP_Amount2: '12000',
      CP_AmountWords: 'Twelve thousand rials',
      CP_Date: '1405-03-11',
      CP_NationalId: 'payeeNationalId',
    },
  ],
  [
    PrintFormType.Contact,
    'contact',
    [],
    { C_PreviousBalance: '1,720 Dr', C_ContactImage: 'picture', F_RowNumber: '1' },
  ],
  [
    PrintFormType.Product,
    'product',
    [],
    { P_Barcode: '111', P_SalesPrice: '1,200 rials', P_SalesPriceNoCurrency: '1,200', P_Image: 'picture' },
  ],
  [PrintFormType.ProductBarcode, 'product', [], { P_Name: 'name' }],
] as const)('gives every field of a %s template its value', async (type, record, blank, some) => {
  // Read here and not in the table, since the ids exist only once the setup has run.
  const values = await printedFields(owner, type, ids[record]);
  // Lists the codes without a value and compares them in order, so a new field that prints nothing
  // fails here until it is filled or named as blank. The text "0" counts as a value, which lets
  // `C_PreviousBalance` pass for a first invoice.
  expect(Object.keys(values).filter((code) => !values[code])).toEqual(blank);
  expect(values).toMatchObject(some);
});

it('tells how an invoice was paid to who may see receipts', async () => {
  const { SaleInvoice_Print, Receipt_View } = Permission;
  // Makes a new member at each call, so that the rights of one case do not carry over to the next.
  const paidBy = async (...rights: Permission[]) => {
    const member = server.member(SaleInvoice_Print, ...rights);
    become(member, UserType.Standard);
    const { R_Amount, R_Title, I_PaidAmount } = await printedFields(member, PrintFormType.Invoice, ids.invoice);
    return [R_Amount, R_Title, I_PaidAmount];
  };
  expect(await paidBy(Receipt_View)).toEqual(['500', 'Melli', '500']);
  // Without the right to see receipts, the rows of the payments are blank, but the paid amount
  // stays, as it is a figure of the invoice itself.
  expect(await paidBy()).toEqual(['', '', '500']);
});

it('knows what a contact owed before an invoice, whatever came later', async () => {
  // A contact of its own keeps these sales and receipts out of the balance of the shared one.
  const customer = await owner.post('contact/save', { displayName: 'Shop', category: await root(3) });
  const goods = await owner.post('product/save', { name: 'Cup', category: await root(1) });
  const sell = (price: number, day: string) =>
    owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, price)], { dateTime: day }));
  const pay = (sale: object, amount: number, day: string) =>
    owner.post(
      'receipt/save',
      receiptBody('receipt', customer, amount, [byCheck(amount, { payer: customer })], {
        invoice: sale,
        dateTime: day,
      }),
    );
  const [first, second, third] = ['2026-05-01', '2026-05-02', '2026-05-03'].map((day) => `${day}T00:00:00`);
  const paid = await sell(1000, first);
  await pay(paid, 1000, first);
  // The invoice of the third day is saved before that of the second, so the expected balances hold
  // only if the dates decide and not the order of saving.
  const onCredit = await sell(3000, third);
  const between = await sell(2225, second);
  await pay(between, 500, second);
  await pay(onCredit, 700, third);
  // This was paid before its invoice was written.
  await pay(onCredit, 200, second);
  const before = async ({ id }: { id: number }) =>
    (await printedFields(owner, PrintFormType.Invoice, id))['C_PreviousBalance'];
  // Before the last invoice, 1,000 was sold and paid, then 2,225 sold and 500 paid, which leaves
  // 1,725. The 200 paid a day early belongs to that invoice itself and is not taken off; otherwise
  // it would read 1,525. The other two start from 0, though one has a receipt on its own day and
  // the other an invoice of a later day.
  expect([await before(paid), await before(between), await before(onCredit)]).toEqual(['0', '0', '1,725 Dr']);
});

it('names the currency of a contact’s balance where the invoice is in another', async () => {
  const customer = await owner.post('contact/save', { displayName: 'Exporter', category: await root(3) });
  const goods = await owner.post('product/save', { name: 'Rug', category: await root(1) });
  // The setting stays on for the tests that follow, as they share this business.
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const dollars = { currency: 'USD', currencyRate: 1000 };
  // 5 dollars at a rate of 1,000 are booked as 5,000 rials. The invoice's total is in dollars, the
  // balance in the currency of the books, so only the balance has to name its currency.
  const { id } = await owner.post('sales/saveApproved', invoiceBody(customer, [invoiceLine(goods, 1, 5)], dollars));
  expect(await printedFields(owner, PrintFormType.Invoice, id)).toMatchObject({
    I_TotalAmount: '5.00',
    C_Balance: '5,000 rials Dr',
    C_PreviousBalance: '0 rials',
  });
});

/** Another record with the same fields: what is booked on it leaves the first one's balance alone. */
const twin = async (kind: 'contact' | 'product', more = {}) => {
  // The id is taken out so that saving makes a second record instead of changing the first, and
  // the code and picture are emptied. What is passed in `more` comes last and wins over the copied
  // fields.
  const { id, ...source } = await owner.get(`${kind}/get/${ids[kind]}`);
  return owner.post(`${kind}/save`, { ...source, code: '', imageKey: '', ...more });
};

it('names all who paid a receipt beside its whole amount', async () => {
  const payers = [await twin('contact', { displayName: 'Sara' }), await twin('contact', { displayName: 'Reza' })];
  // The receipt is saved under the first payer, but its 100 is split into 50 from each. The
  // contact's name must therefore come from the items, joined in their order.
  const items = payers.map((contact) => ({ contact, amount: 50 }));
  const received = [byCheck(100, { payer: payers[0] })];
  const { id } = await owner.post('receipt/save', receiptBody('receipt', payers[0], 100, received, { items }));
  expect(await printedFields(owner, PrintFormType.Receipt, id)).toMatchObject({ C_DisplayName: 'Sara, Reza' });
});

it('names the serial numbers of an invoice’s line', async () => {
  const [category] = await owner.get('category/list/1');
  // A quantity of 2 goes with two serial numbers. This covers the one field that the shared sale
  // leaves blank, `II_SerialNumber`.
  const line = invoiceLine(await owner.post('product/save', { name: 'Drill', category }), 2, 100, {
    serialNumbers: ['A', 'B'],
  });
  const { id } = await owner.post('bill/saveApproved', invoiceBody(await twin('contact'), [line]));
  expect(await printedFields(owner, PrintFormType.Invoice, id)).toMatchObject({ II_SerialNumber: 'A, B' });
});

it('gives every field of a warehouse receipt its value, but none of what its page hides to who may not see it', async () => {
  const place = (name: string) => owner.post('warehouse/save', { ...named('warehouseKeeper phone address'), name });
  const [warehouse, destinationWarehouse] = [await place('Central'), await place('Shop')];
  // Unlike the shared product, this one has its quantity tracked, which the stock figures below
  // build on. It keeps the copied factor of 12, and its barcode differs from that of its source.
  const goods = await twin('product', { barcode: '333', trackQuantity: true });
  const lines = [invoiceLine(goods, 5, 100)];
  const bill = await owner.post('bill/saveApproved', invoiceBody(await twin('contact'), lines, { note: 'Haggled' }));
  // The answer is a receipt prepared from the bill, not yet the final one; it is given a date and
  // sent back to be saved. Its 5 pieces are the stock from which the transfer then takes 2.
  const begun = await owner.post('warehouseReceipt/create', {
    warehouseId: warehouse.id,
    invoiceId: bill.id,
    invoiceType: InvoiceType.Bill,
  });
  const dateTime = '2026-05-02T00:00:00';
  const received = await owner.post('warehouseReceipt/save', { ...begun, dateTime });
  const moved = await owner.post('warehouseReceipt/save', {
    ...named('freight delivery notes'),
    dateTime,
    receiptType: WarehouseReceiptType.Transfer,
    warehouse,
    destinationWarehouse,
    project: (await owner.get('project/list'))[0],
    items: [{ product: goods, quantity: 2, ...named('reference notes') }],
  });
  const valuesOf = (client: TestClient, record: { id: number }) =>
    printedFields(client, PrintFormType.WarehouseReceipt, record.id);

  const values = await valuesOf(owner, moved);
  // Only codes that begin with W or DW are checked, since a transfer has no invoice or contact to
  // fill the others. For the same reason no quantity is required, and `WRI_Required` is the one
  // left blank.
  expect(Object.keys(values).filter((code) => /^D?W/.test(code) && !values[code])).toEqual(['WRI_Required']);
  // The 2 moved pieces are 24 of the sub unit, and 3 of the 5 received remain available.
  expect(values).toMatchObject({
    DW_Name: 'Shop',
    WR_Sum: '2',
    WRI_QuantitySub: '24',
    WRI_Available: '3',
    P_Barcode: '333',
  });
  // What each reader of the bill's receipt must see, whatever the rights: the required quantity,
  // the invoice's number and the contact's name.
  const shared = { WRI_Required: '5', I_Number: bill.number, C_DisplayName: 'displayName' };
  expect(await valuesOf(owner, received)).toMatchObject({
    ...shared,
    I_TotalAmount: '500',
    I_Quantity: '5',
    I_Note: 'Haggled',
  });
  const { WarehouseReceipt_Print, WarehouseReceipt_Save, Warehouse_Limit } = Permission;
  // Makes a standard member who may print warehouse receipts and is limited to the first
  // warehouse; further rights are added for each case.
  const keeper = (...rights: Permission[]) => {
    const member = server.member(WarehouseReceipt_Print, ...rights);
    become(member, UserType.Standard);
    server.limit(member, { [AccessLimitationType.Warehouse]: [warehouse.code] });
    return member;
  };
  // Amounts and the contact's balance stay blank for both of the keepers below. The invoice's note
  // differs: it appears only for the one who may also save warehouse receipts.
  const unpriced = { ...shared, I_TotalAmount: '', I_TotalAmountString: '', C_PreviousBalance: '' };
  expect(await valuesOf(keeper(), received)).toMatchObject({ ...unpriced, I_Note: '' });
  expect(await valuesOf(keeper(WarehouseReceipt_Save), received)).toMatchObject({ ...unpriced, I_Note: 'Haggled' });
  // The transfer leads to a warehouse outside this member's limit. Its name is still printed, as
  // the transfer would not make sense without it, but its phone is not, while the member's own
  // warehouse shows both.
  const elsewhere = await valuesOf(keeper(Warehouse_Limit), moved);
  expect(elsewhere).toMatchObject({ W_Phone: 'phone', DW_Name: 'Shop', DW_Phone: '' });
});

/**
 * A text shape bound to a field, where `more` overrides the defaults of a new shape. The next one
 * is its counterpart with a text of its own.
 */
const field = (dataField: string, more = {}) => ({ ...newShape.text(), dataField, ...more });
const fixed = (text: string, more = {}) => ({ ...newShape.text(), text, ...more });

/** The sections that are named hold these shapes; the others are closed. */
function form(type: PrintFormType, shapes: Record<string, object[]>, page = {}): PrintTemplate {
  // Starts from the standard template of the type, so the sections and their order are those of
  // the program. A key in `shapes` that matches no section is silently ignored, and the page then
  // lacks those shapes.
  const template = createNew(type, translators.en);
  const sections = template.sections.map((one) => ({
    ...one,
    shapes: (shapes[one.key] ?? []) as [],
    height: shapes[one.key] ? 100 : 0,
  }));
  return { ...template, sections, pageSetting: { ...template.pageSetting, ...page } };
}
/**
 * Sizes of the paper are in millimetres, those of shapes and sections in units of 0.254 mm. A
 * section of 100 units is thus 25.4 mm high, and three fit on this page of 80 mm (76.2), but not
 * four. The page breaks expected below rest on this.
 */
const small = { paperKind: 'Custom', width: 100, height: 80, margins: { left: 0, top: 0, right: 0, bottom: 0 } };
/**
 * Saves the template before printing it by id, so each layout also passes the checks made on
 * saving and is read back from the store.
 */
const print = async (template: PrintTemplate, idList: number[], labels = false) => {
  const { id } = await owner.post('formDesigner/save', template);
  return printed(owner, 'print/template', { templateId: id, idList, labels });
};

describe('a designed page', () => {
  const listing = {
    'Form-Header': [fixed('Head'), field('F_PageNumber'), field('F_PageCount')],
    Detail: [field('F_RowNumber')],
    'Form-Footer': [fixed('End')],
  };

  it('repeats the lines and, after a break, the header before them; columns fill downward', async () => {
    const template = form(PrintFormType.Contact, listing, { ...small, columnsCount: 2 });
    // Any word may name a section.
    template.sections.find(({ key }) => key === 'Form-Footer')!.key = 'constructor';
    // Each column holds the header and two lines, so the first page takes rows 1 to 4 in two
    // columns and the second page row 5 and the footer. The footer's new key is also a property
    // that plain objects inherit, and it must still print as a section.
    const { texts, pages } = await print(template, Array(5).fill(ids.contact));
    expect(texts.map((page) => page.join(' '))).toEqual(['Head 1 2 1 2 Head 1 2 3 4', 'Head 2 2 5 End']);
    // The third mark is row 2, below the header and row 1. The fourth is the header of the second
    // column, at half of 100 mm, which is 197 units when rounded. The fifth is row 3 below it.
    expect(pages[0].marks.slice(2, 5)).toMatchObject([
      { x: 0, y: 200 * 0.254 },
      { x: 197 * 0.254, y: 0 },
      { y: 100 * 0.254 },
    ]);
  });

  it('takes the last line along when the sections after it need another page', async () => {
    // The header and both rows fill the first page, so the footer needs another. Row 2 moves there
    // with it, and the footer does not stand alone under a header.
    const { texts } = await print(form(PrintFormType.Contact, listing, small), Array(2).fill(ids.contact));
    expect(texts.map((page) => page.join(' '))).toEqual(['Head 1 2 1', 'Head 2 2 2 End']);
  });

  it('leaves the last line as many of the sections after it as a page holds', async () => {
    const template = form(PrintFormType.Contact, { ...listing, 'Form-Header': [fixed('Head')] }, small);
    // The row and four footers need more than one page. Row 2 keeps the one footer that fits below
    // it and the header; the other three fill the last page, which has no header.
    template.sections.find(({ key }) => key === 'Form-Footer')!.repeat = 4;
    const { texts } = await print(template, Array(2).fill(ids.contact));
    expect(texts.map((page) => page.join(' '))).toEqual(['Head 1', 'Head 2 End', 'End End End']);
  });

  it('goes on with a section that is higher than the page, and halves no line and no shape', async () => {
    const clauses = Array.from({ length: 30 }, (_, place) => `Clause ${place + 1}`);
    const text = fixed(clauses.join('\n'), { height: 700, textVAlign: 'middle' });
    const signed = { top: 920, width: 150, height: 60 };
    const frame = { ...newShape.shape(), top: 10, height: 980 };
    const shapes = { 'Form-Header': [frame, text, field('C_DisplayName', signed)] };
    const template = form(PrintFormType.Invoice, shapes, small);
    // Replaces the height of 100 given by `form`: 1,000 units are 254 mm, more than three of the
    // small pages.
    template.sections[0].height = 1000;
    const { pages } = await print(template, [ids.invoice]);
    // A piece of the section is a group cut to its clip, and a text may be drawn in two pieces,
    // whole in only one. Only texts that lie entirely within the clip are kept.
    const shown = pages.flatMap(({ marks }) => {
      const { height } = (marks[0] as GroupMark).clip!;
      const texts = flatten(marks).filter((mark) => mark.kind === 'text');
      // Top and end of each line are found from the middle, half a line height up and down. The
      // 0.01 in the comparison below allows for rounding.
      const [tops, ends] = [-1, 1].map((side) => texts.map(({ y, size }) => y + (side * lineHeight(size)) / 2));
      expect(height).toBeGreaterThan(10);
      expect(height).toBeLessThan(81);
      return texts.filter((_, place) => tops[place] > -0.01 && ends[place] < height + 0.01);
    });
    // Comparing the whole list in order shows that each clause is whole on exactly one page, and
    // that none is lost at a break.
    expect(shown.map((mark) => mark.text)).toEqual([...clauses, 'displayName']);
  });

  it('prints each line that runs along the edges of a section in one stroke', async () => {
    // A shape without height is a horizontal line, here on the upper and the lower edge of the
    // section. Two strokes are expected in all: neither line is lost at the edge, and neither is
    // drawn twice.
    const lines = [0, 100].map((top) => ({ ...newShape.shape(), top, height: 0 }));
    const template = form(PrintFormType.Invoice, { 'Form-Header': lines });
    template.sections[0].height = 100;
    const { pages } = await print(template, [ids.invoice]);
    const drawn = flatten(pages[0].marks).flatMap((mark) => (mark.kind === 'rules' ? mark.lines : []));
    expect(drawn).toHaveLength(2);
  });

  it('prints each contact on a page of its own where other sections than that of the lines tell more than what many share', async () => {
    const category = await root(3);
    const other = await owner.post('category/save/3', { name: 'Cafés', parentId: category.id });
    const save = async (mobile: string, more: object) =>
      (await owner.post('contact/save', { displayName: 'Other', city: 'Rasht', mobile, ...more })).id;
    // Both share the name and the city, and differ in category and mobile. Equal names must
    // therefore not bring them onto one page, while an equal city must.
    const [first, namesake] = [await save('0912', { category }), await save('0935', { category: other })];
    const pages = async (detail: object[], head = 'C_DisplayName', idList = [ids.contact, first]) => {
      const template = form(PrintFormType.Contact, { 'Form-Header': [field(head)], Detail: detail }, small);
      const { texts } = await print(template, idList);
      return texts.map((page) => page.join(' '));
    };
    expect(await pages([fixed('from'), field('B_Name')])).toEqual(['displayName from First', 'Other from First']);
    const numbered = [field('F_RowNumber'), field('C_Mobile')];
    expect(await pages(numbered)).toEqual(['displayName 1 mobile', 'Other 2 0912']);
    expect(await pages(numbered, 'C_DisplayName', [first, namesake])).toEqual(['Other 1 0912', 'Other 2 0935']);
    // Grouped by category, the first and last contact share a page though another stands between
    // them in the list, and the numbers begin at 1 again on the next. Only the end of the first
    // page is matched, as the name of the root category is not set here.
    const lists = await pages(numbered, 'C_Category', [ids.contact, namesake, first]);
    expect(lists).toEqual([expect.stringMatching(/ 1 mobile 2 0912$/), 'Cafés 1 0935']);
    expect(await pages(numbered, 'C_City', [first, namesake])).toEqual(['Rasht 1 0912 2 0935']);
  });

  it('begins with the column on the right in Persian', async () => {
    const template = form(PrintFormType.Contact, { Detail: [field('F_RowNumber')] }, { ...small, columnsCount: 3 });
    const { id: templateId } = await owner.post('formDesigner/save', template);
    const body = { templateId, idList: Array(4).fill(ids.contact), labels: false };
    const { pages } = await printed(owner, 'print/template', body, 'fa');
    // Turns a position into the index of its column, counted from the left: a third of 100 mm is
    // about 131 units. Three rows fill column 2, at the right, and the fourth goes on in column 1.
    const columns = pages[0].marks.map((mark) => 'x' in mark && Math.round(mark.x / 0.254 / 131));
    expect([columns.at(0), columns.at(-1)]).toEqual([2, 1]);
  });

  it.each([
    ['a figure in words', {}, 'I_TotalAmountString', 'Two thousand two hundred twenty rials'],
    ['a figure', { width: 20 }, 'I_TotalAmount', '2,220'],
    ['a reference', { width: 30 }, 'I_Reference', 'reference'],
    ['a word', { width: 60, height: 60 }, 'C_DisplayName', 'displayName'],
    [
      'a turned figure',
      { rotation: 90, width: 24, height: 60 },
      'I_TotalAmountString',
      'Two thousand two hundred twenty rials',
    ],
  ])('never cuts or breaks %s, but makes it smaller', async (_, box, code, amount) => {
    // The values of a case come last and override this box. At size 12 none of the texts fits its
    // box, so a size below 12 shows that it was shrunk.
    const shape = field(code, { top: 0, width: 90, height: 24, fontSize: 12, ...box });
    const { pages, texts } = await print(form(PrintFormType.Invoice, { 'Form-Header': [shape] }, small), [ids.invoice]);
    expect(texts[0].join(' ')).toBe(amount);
    for (const mark of flatten(pages[0].marks)) {
      if (mark.kind !== 'text') continue;
      expect(mark.size).toBeLessThan(12);
      // Keeps the text above the 24 units (about 6.1 mm) of the usual box. A turned text is left
      // out, as its position does not run along that height.
      if (!shape.rotation) expect(mark.y + mark.size * 0.2).toBeLessThan(24 * 0.254);
    }
  });

  it.each([
    ['YYYY/MM/DD dddd', '1405/02/11 Friday'],
    ["D MMMM 'D'", '11 Ordibehesht D'],
    ['yyyy/mm/dd hh:mm', '1405/02/11 00:00'],
    ['longDate', '11 Ordibehesht 1405'],
    ['1405/01/15', '1405-02-11'],
  ])('writes dates by %s as their owner means it', async (dateFormat, date) => {
    // The invoice's day, 1 May 2026, is 11 Ordibehesht 1405. Letters count in either case, "mm" is
    // the month in a date and the minutes after the hours, and quoted letters are kept as they
    // are. A pattern without such letters falls back to 1405-02-11.
    const template = form(PrintFormType.Invoice, { 'Form-Header': [field('I_DateTime', { width: 300 })] });
    expect((await print({ ...template, dateFormat }, [ids.invoice])).text).toBe(date);
  });

  it('names a product in place of a missing description, but not twice', async () => {
    const line = invoiceLine({ id: ids.product }, 1, 100, { description: '' });
    // This sale is booked on the shared contact and raises its balance from here on, so tests that
    // expect the 1,720 have to run earlier.
    const { id } = await owner.post('sales/saveApproved', invoiceBody({ id: ids.contact }, [line]));
    // Alone, the empty description prints the product's name. Beside the product's own field it
    // stays blank, so both cases print "name" once.
    for (const codes of [['II_Description'], ['II_Product', 'II_Description']]) {
      const shapes = { 'Invoice-Detail': codes.map((code) => field(code)) };
      expect((await print(form(PrintFormType.Invoice, shapes), [id])).text).toBe('name');
    }
  });

  it('keeps the order of Latin names and of grouped figures in a box for Persian', async () => {
    const note = 'کارت 6037 9911 2233 4455 و شبا IR12 0170 0000 0010 1234 5678 90';
    const shapes = [fixed(note, { width: 120, height: 100, textRTL: true }), field('C_Bank1', { textRTL: true })];
    const { text } = await print(form(PrintFormType.Invoice, { 'Form-Header': shapes }), [ids.invoice]);
    // Finds the runs between the characters U+2066 and U+2069, which set text apart as left to
    // right, and strips these marks. Without them, the groups of a card number would appear in
    // reverse order within a right to left text.
    const isolated = text.match(/\u2066[^\u2069]*\u2069/g)!.map((part) => part.slice(1, -1));
    expect(isolated.join(' ')).toBe('6037 9911 2233 4455 IR12 0170 0000 0010 1234 5678 90 bank1');
  });

  it.each([
    [{ width: 60, height: 24, fontSize: 10 }, 'one two'],
    [{ width: 60, height: 50 }, 'one two | three four | five six'],
  ])('leaves out the lines of a fixed text of which only the tops would show: %o', async (box, shown) => {
    // Each line holds two words. The low box has room for one line, the higher one for three, and
    // the fourth, "seven eight", is dropped whole.
    const shape = fixed('one two three four five six seven eight', box);
    expect((await print(form(PrintFormType.Invoice, { 'Form-Header': [shape] }), [ids.invoice])).text).toBe(shown);
  });

  it('gives each record its pages unless they are labels, and a roll the height of its content', async () => {
    const template = form(PrintFormType.Invoice, { 'Invoice-Detail': [field('I_DateTime')] }, small);
    // Index 2 is the section of the invoice's lines. Printed twice, it gives two sections for each
    // invoice.
    template.sections[2].repeat = 2;
    template.dateFormat = 'd MMMM';
    const day = '11 Ordibehesht';
    expect((await print(template, [ids.invoice, ids.invoice])).texts).toEqual([
      [day, day],
      [day, day],
    ]);
    // As labels, the four sections of both invoices run on without a break between records: three
    // fill the first page and one is left for the second.
    expect((await print(template, [ids.invoice, ids.invoice], true)).texts).toEqual([[day, day, day], [day]]);
    const roll = { ...template, pageSetting: { ...template.pageSetting, paperKind: 'Thermal 57mm' } };
    // A roll takes its height from the content, two sections of 100 units or 50.8 mm, and not from
    // the 80 mm of the page setting.
    expect((await print(roll, [ids.invoice])).pages).toMatchObject([{ width: 57, height: 200 * 0.254 }]);
  });

  it('prints labels with their own barcode and price, as often as asked', async () => {
    const shapes = { 'Form-Header': [{ ...newShape.barcode(), dataField: 'P_Barcode' }, field('P_SalesPrice')] };
    const { id: template } = await owner.post('formDesigner/save', form(PrintFormType.ProductBarcode, shapes));
    const look = {
      heading: '',
      drawName: true,
      drawCode: true,
      drawPrice: true,
      drawBorder: true,
      symbology: 'Code 39',
      paperKind: 'Label',
    };
    // With a template given, the template decides what is drawn: the name and code asked for in
    // `look` do not appear among the expected texts.
    const setting = { ...look, width: 50, height: 30, horizontalSpacing: 0, verticalSpacing: 0, template };
    const items = [
      { product: { id: ids.product }, barcode: '999', unit: 'kg', quantity: 1, price: 7, currency: 'USD', count: 2 },
    ];
    const { pages } = await printed(owner, 'print/quantityBarcode', { setting, items });
    const shown = pages.map(({ marks }) =>
      flatten(marks).flatMap((mark) => ('text' in mark ? [`${mark.kind} ${mark.text}`] : [])),
    );
    // Barcode and price come from the item, 999 and 7 dollars, not from the product with its 111
    // and 1,200 rials. The count of 2 gives two equal pages.
    expect(shown).toEqual(Array(2).fill(['bars 999', 'text 7.00 US dollars']));
  });
});

describe('the stored templates', () => {
  it('are kept whole by kind, changed and deleted, and belong to their business', async () => {
    const template = { ...form(PrintFormType.Document, { 'Form-Header': [fixed('<b>')] }), name: 'Plain' };
    // The unknown key `more` must not be stored: the comparison on the next line is exact and
    // would fail on it.
    const { id } = await owner.post('formDesigner/save', { ...template, more: 1 });
    expect(await owner.get(`formDesigner/get/${id}`)).toEqual({ ...template, id, stateMark: expect.any(String) });
    await owner.post('formDesigner/save', { ...template, id, name: 'Renamed' });
    expect(await owner.post('formDesigner/list', { type: 'document' })).toEqual([{ id, name: 'Renamed' }]);
    expect((await printed(owner, 'print/document', { idList: [ids.document], templateId: id })).text).toBe('<b>');
    // A template made for documents does not print an invoice; the invoice's id is answered as a
    // record that is not found.
    expect(await refusal(owner, 'print/template', { idList: [ids.invoice], templateId: id, labels: false })).toBe(
      '404 Record-Not-Found',
    );
    // Without an id this would be a second template of the same name, so the save asks first. The
    // same save with the id below goes through, as a template does not clash with its own name.
    const namesake = { ...template, name: 'Renamed', asksFirst: true };
    expect(await refusal(owner, 'formDesigner/save', namesake)).toMatch(/^400 Asks-First-.*“Renamed”/);
    await owner.post('formDesigner/save', { ...namesake, id });
    // Another business that saves with this id gets a template of its own under another id. The
    // owner's keeps its name, and the new one cannot be found by the owner.
    const theirs = await server.stranger.post('formDesigner/save', { ...template, id });
    expect(await owner.get(`formDesigner/get/${id}`)).toMatchObject({ name: 'Renamed' });
    expect(await refusal(owner, `formDesigner/get/${theirs.id}`, undefined, 'GET')).toBe('404 Template-Not-Found');

    // What is on somebody's screen can be saved though it was deleted meanwhile.
    const open = await owner.get(`formDesigner/get/${id}`);
    await owner.delete(`formDesigner/delete/${id}`);
    expect(await refusal(owner, `formDesigner/get/${id}`, undefined, 'GET')).toBe('404 Template-Not-Found');
    // The id is taken from the answer, since the saved template need not return under the one it
    // had before.
    const again = await owner.post('formDesigner/save', open);
    expect(await owner.get(`formDesigner/get/${again.id}`)).toMatchObject({ id: again.id, name: 'Renamed' });
  });

  it.each([
    { type: 'script' },
    { width: 1e9 },
    { left: '5' },
    { backColor: 'url(x)' },
    { borderSetting: { topStyle: 'solid; color: red' } },
    { type: 'image', image: '/etc/passwd', empty: false },
    { type: 'image', image: 'data:image/svg+xml;base64,AAAA', empty: false },
  ])('refuse a shape with %j', async (more) => {
    // Each case spoils one trait of an otherwise valid shape, such as an unknown type, a width out
    // of bounds, a text in place of a number or a picture that is not embedded as an accepted
    // image. The whole template is refused, not just the shape.
    const template = form(PrintFormType.Contact, { Detail: [fixed('', more)] });
    expect(await refusal(owner, 'formDesigner/save', template)).toBe('400 Invalid-Template');
  });

  it('are designed by all but readers, and print only what the member may print', async () => {
    const body = { form: form(PrintFormType.Invoice, { 'Form-Header': [field('I_Amount')] }), objectId: ids.invoice };
    const [viewer, reader] = [server.member(Permission.SaleInvoice_View), server.member(Permission.SaleInvoice_Print)];
    become(viewer, UserType.Standard);
    become(reader, UserType.ReadOnly);
    // The two are refused for different reasons: the viewer may design but lacks the right to
    // print invoices, while the reader may print them but, being read-only, may not use the
    // designer.
    for (const member of [viewer, reader])
      expect(await refusal(member, 'formDesigner/print', body)).toBe('401 Object-Access-Denied');
    // The viewer can store the design, and the reader can then print with it. The amount is 24 at
    // 100, before discount and tax.
    const { id } = await viewer.post('formDesigner/save', body.form);
    expect(
      (await printed(reader, 'print/template', { templateId: id, idList: [ids.invoice], labels: false })).text,
    ).toBe('2,400');
  });
});
