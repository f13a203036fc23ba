/*
 * Tests how saved table settings are loaded, how ExcelMapping finds the columns of a sheet, and
 * what the print popups send and store. Most mapping tests take the same path: add the fields,
 * assign a file, call findColumns(), then read items, getRow() or the file itself. The order
 * matters, because findColumns() fills in the column indexes and may also drop rows from the file
 * or replace its titles. The popup tests swap HttpService for a small object and look at the calls
 * it receives and at localStorage.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { InvoiceType } from '@common/enums';
import { registerTexts } from '@common/localization/texts';
import { amountInCell, numberInCell, priceInCell } from '@common/print/excel-file';
import { general } from '@common/texts/general';
import { start } from '@common/texts/start';
import { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { provideKit } from '@kit/provide-kit';
import { of, throwError } from 'rxjs';
import { ExcelMapping } from './excel-mapping';
import { DocumentPrintSettingComponent } from './options/document-print-setting.component';
import { InvoicePrintSettingComponent } from './options/invoice-print-setting.component';
import { TableSetting } from './tables/table-setting';

// reverse() works in place, so it is the turned order that gets saved. The renamed column is saved
// at place 1 and comes back at place 0, because the second load no longer passes salesman and the
// column before it is gone. The Paid column, new in the second load, is put at the end.
it('keeps a table’s setting for each language, and fits it to columns that have come and gone', () => {
  const setting = TableSetting.load('fa', 'salesList', { salesman: true })!;
  setting.columns.reverse()[1].title = 'Mine';
  setting.paperSize = 'A5-Portrait';
  setting.save('fa');
  const { columns, paperSize } = TableSetting.load('fa', 'salesList', { payTitle: 'Paid' })!;
  expect([paperSize, columns[0], columns.at(-1)!.key]).toEqual([
    'A5-Portrait',
    { key: 'Project', title: 'Mine', width: 25, visible: true },
    'Paid',
  ]);
  // The two languages have separate keys, so the damage touches only the English setting. Text
  // that can't be parsed must lead to the default setting and not to an exception. The name
  // toString is a trap of another kind: plain objects inherit a member of that name, so a careless
  // lookup would find a function where null is due.
  localStorage.setItem(setting.getSaveKey('en'), '{damaged');
  expect(TableSetting.load('en', 'salesList')).toEqual(TableSetting.getSetting('salesList'));
  expect(TableSetting.load('fa', 'toString')).toBeNull();
});

// Row 3 holds just one of the required titles, so the titles are taken from row 4, where the price
// is spelled with the Arabic forms of two Persian letters. The expected 'b' means that column 1
// wins for the code: 'code 1' before it differs in case, and the exact 'Code 1' stands further on.
it('maps a sheet’s columns by their titles, whatever their blanks, digits and letters', () => {
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code 1', true);
  mapping.addField('price', 'قیمت کل', true, numberInCell);
  mapping.addField('tax', 'Tax');
  mapping.file = {
    columns: ['Our offer', '', '', ''],
    colCount: 4,
    rowCount: 3,
    rows: [
      ['Code 1', null, null, null],
      ['code 1', 'Code۱', 'Code 1', 'قيمت كل'],
      ['a', 'b', 'c', '0'],
    ],
    rowNumbers: [3, 4, 5],
  };
  // No field has a column before findColumns() runs, and the two required ones make the mapping
  // invalid until then.
  expect(mapping.isValid()).toBe(false);
  mapping.findColumns();
  // Tax has no column, which an optional field may lack: the mapping is valid and the value is
  // null. The text '0' has to come out as the number 0 and must not be mistaken for an empty cell.
  expect([mapping.isValid(), mapping.getRow(0)]).toEqual([true, { code: 'b', price: 0, tax: null }]);
  // The rows down to the titles are gone, while the row that is left keeps its number in the
  // sheet, 5, so that a message can still point to it.
  expect(mapping.file).toMatchObject({
    rowCount: 1,
    rowNumbers: [5],
    columns: ['code 1', 'Code۱', 'Code 1', 'قيمت كل'],
  });
});

// A row below the titles that merely counts the columns, such as (1), ۲, 3, (4=2×3), is dropped.
// The same look can be real data: when 1, 2, 3 is followed by a row numbered 2, the first column
// is a running number and both rows stay. Of two equal rows only the first is dropped, since the
// second may be a true record.
it.each([
  ['what numbers the columns', ['(1)', '۲', 3, '(4=2×3)'], [3]],
  ['no row that others go on from', [1, 2, 3, null], [2, 3], [2, 7, 5, 9]],
  ['one of two that are alike', [1, 2, 3, null], [3], [1, 2, 3, null]],
])('passes over %s below the titles', (_, first, rowNumbers, next = [1, 7, 5, 9]) => {
  const mapping = new ExcelMapping();
  for (const field of ['Row', 'Code', 'Quantity']) mapping.addField(field, field);
  const rows = [first, next];
  mapping.file = { columns: ['Row', 'Code', 'Quantity', 'Sum'], colCount: 4, rowCount: 2, rows, rowNumbers: [2, 3] };
  mapping.findColumns();
  // Rows are dropped from the top, so the ones to expect are the last ones: with one number left
  // slice(-1) gives the second row, with two slice(-2) gives both.
  expect(mapping.file).toMatchObject({ rowCount: rowNumbers.length, rows: rows.slice(-rowNumbers.length), rowNumbers });
});

// Name could match column 0 in English and column 2 in Persian. The Persian title wins, which
// gives چای and not Tea, while Code is found by its Persian title alone.
it('knows the titles of a sheet in both languages, its own first', () => {
  registerTexts(start);
  const mapping = new ExcelMapping();
  for (const key of ['Code', 'Name']) mapping.addField(key, key, true);
  const columns = ['Name', 'کد', 'نام'];
  mapping.file = { columns, colCount: 3, rowCount: 1, rows: [['Tea', 'A', 'چای']], rowNumbers: [2] };
  mapping.findColumns();
  expect(mapping.getRow(0)).toEqual({ Code: 'A', Name: 'چای' });
});

// The cases rank the titles that can stand for a code. The plain Code wins over the accounting
// code, and that one over the code of the goods, wherever they stand. A barcode is taken when none
// of these is present, and a column of names is not.
it.each([
  [['کد کالا', 'Name'], 0],
  [['کد کالا', 'کد حسابداری'], 1],
  [['کد کالا', 'کد حسابداری', 'Code'], 2],
  [['نام کالا', 'بارکد'], 1],
])('finds the code below %j in column %i', (columns, place) => {
  registerTexts(start);
  registerTexts(general);
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code');
  mapping.file = { columns, colCount: columns.length, rowCount: 0, rows: [], rowNumbers: [] };
  mapping.findColumns();
  expect(mapping.items[0].columnIndex).toBe(place);
});

// Code stands only in the hidden column 0 and is still found there. Price stands in the hidden
// column 1 and the visible column 2, so it gets 2.
it('takes the visible one of two columns with the same title, and a hidden one where it is alone', () => {
  const mapping = new ExcelMapping();
  for (const field of ['Code', 'Price']) mapping.addField(field, field);
  const columns = ['Code', 'Price', 'Price'];
  mapping.file = { columns, colCount: 3, rowCount: 0, rows: [], rowNumbers: [], hiddenColumns: [0, 1] };
  mapping.findColumns();
  expect(mapping.items.map(({ columnIndex }) => columnIndex)).toEqual([0, 2]);
});

// A column picked by hand is remembered by its title and not by its index. 'Own tax' is chosen at
// place 1 and is followed to place 0 on the next sheet. Discount goes back to -1 there, because no
// column has its title any more.
it('keeps a chosen column for the next sheet only where its title stands, wherever that is', () => {
  const mapping = new ExcelMapping();
  for (const field of ['Code', 'Tax', 'Discount']) mapping.addField(field, field);
  // Opens one sheet after another on the same mapping, since the choice to be carried over lives
  // in its items.
  const open = (columns: string[]) => {
    mapping.file = { columns, colCount: columns.length, rowCount: 0, rows: [], rowNumbers: [] };
    mapping.findColumns();
    return mapping.items.map(({ columnIndex }) => columnIndex);
  };
  expect(open(['Code', 'Own tax', 'Discount'])).toEqual([0, -1, 2]);
  mapping.items[1].columnIndex = 1;
  expect(open(['Own tax', 'Code', 'Total'])).toEqual([1, 0, -1]);
});

// A rate or a percent sign in a title is ignored only when no column has the bare name. 'Tax ۱۰٪'
// is taken for Tax in the first case, but in the second the plain 'Tax' at place 1 beats 'Tax 10%'
// at place 0.
it.each([
  [
    ['Tax ۱۰٪', 'Discount (%)'],
    [0, 1],
  ],
  [
    ['Tax 10%', 'Tax', 'Discount percent'],
    [1, 2],
  ],
])('knows the titles %j by their names without rate and sign, where none has the name alone', (columns, places) => {
  const mapping = new ExcelMapping();
  for (const field of ['Tax', 'Discount']) mapping.addField(field, field);
  mapping.file = { columns, colCount: columns.length, rowCount: 0, rows: [], rowNumbers: [] };
  mapping.findColumns();
  expect(mapping.items.map(({ columnIndex }) => columnIndex)).toEqual(places);
});

// With dollars as the currency, the price in dollars at place 2 wins even over the plain 'Price'
// at place 0. A price in another money is still taken when it is the only one. Brackets count only
// when they name money, so 'Cost (net)' is no match for Cost and gives -1.
it.each([
  [
    ['Price', 'Price (تومان)', 'Price (دلار آمریکا)', 'Cost (net)'],
    [2, -1],
  ],
  [
    ['Price (تومان)', 'Cost ($)'],
    [0, 1],
  ],
])('knows the titles %j by their names without the money in brackets, its own first', (columns, places) => {
  const mapping = Object.assign(new ExcelMapping(), { currency: 'USD' });
  for (const field of ['Price', 'Cost']) mapping.addField(field, field);
  mapping.file = { columns, colCount: columns.length, rowCount: 0, rows: [], rowNumbers: [] };
  mapping.findColumns();
  expect(mapping.items.map(({ columnIndex }) => columnIndex)).toEqual(places);
});

// otherUnits() returns the texts that name a unit other than the currency of the mapping.
// Thousands of rials count as another unit, since the figures would be off by a factor of 1000,
// and so do Omani rials. Parts of words must not count: 'Ordinary' contains dinar, 'Afghanistan'
// contains Afghani, and a street name contains the Persian word for thousand.
it.each([
  ['تمامی مبالغ به تومان است', 'Price', ['تمامی مبالغ به تومان است']],
  ['ارقام به هزار ریال', 'Price', ['ارقام به هزار ریال']],
  ['Offer', 'Price (تومان)', ['Price (تومان)']],
  ['خیابان هزارجریب', 'Price (ریال)', []],
  ['Offer', 'Price (Omani rials)', ['Price (Omani rials)']],
  ['Ordinary offer, Afghanistan', 'Price (RMB)', ['Price (RMB)']],
  ['دفتر حسین افغانی', 'Price (افغانی)', ['Price (افغانی)']],
])('tells of other money in the note “%s” or the title “%s”', (note, title, told) => {
  const mapping = Object.assign(new ExcelMapping(), { currency: 'IRR' });
  mapping.addField('code', 'Code', true);
  mapping.addField('price', 'Price', true, priceInCell);
  const rows = [
    ['Code', title],
    ['A', 205_000],
  ];
  // The note sits where titles are expected and the true titles are the first row, so
  // findColumns() has to move down one row and still remember the note for otherUnits(). The price
  // itself stays 205000: other money is reported, not converted.
  mapping.file = { columns: [note, ''], colCount: 2, rowCount: 2, rows, rowNumbers: [2, 3] };
  mapping.findColumns();
  expect([mapping.getRow(0)['price'], mapping.otherUnits()]).toEqual([205_000, told]);
});

// When the price title names no money, the hint may come from the title of the total, from the
// foot of the sheet or from a currency column. A price title that names the mapping's own money
// settles the matter, so the toman at the foot and the euro in the column are then left out. A
// total written out in words ends in 'ten thousand rials', which is part of an amount and not a
// unit of a thousand rials.
it.each([
  ['Price', 'Total (تومان)', 'Sum', ['Total (تومان)']],
  ['Price', 'Total', 'جمع به تومان', ['جمع به تومان']],
  ['Price (ریال)', 'Total', 'جمع به تومان', []],
  ['Price', 'Total', 'دویست و دو میلیون و ده هزار ریال', []],
  ['Price', 'Total', 'Sum', ['US dollars'], 'US dollars'],
  ['Price', 'Total', 'Sum', ['یورو'], 'یورو'],
  ['Price (ریال)', 'Total', 'Sum', [], 'یورو'],
])('looks for the money of “%s” in “%s” and “%s”', (price, total, foot, told, currency: string | null = null) => {
  const mapping = Object.assign(new ExcelMapping(), { currency: 'IRR' });
  mapping.addField('code', 'Code', true);
  mapping.addField('price', 'Price', true, priceInCell);
  mapping.addField('discount', 'Discount', false, amountInCell);
  // 'Euro 4' stands in the code column, where it is a code and no hint of money, so it appears in
  // none of the expected lists.
  const rows = [
    ['A', 205_000, 410_000, 5_000, currency],
    ['Euro 4', 205_000, 410_000, null, currency],
    [null, foot, 410_000, 5_000, null],
  ];
  const columns = ['Code', price, total, 'Discount', 'Currency'];
  mapping.file = { columns, colCount: 5, rowCount: 3, rows, rowNumbers: [2, 3, 4] };
  mapping.findColumns();
  expect(mapping.otherUnits()).toEqual(told);
});

// Small taxes without a percent sign are taken for percentages when they make no sense as amounts.
// Beside a price of 210000 a tax of 10 must be a rate, but 21000 is a real amount, and one such
// value rules out the whole column. One cheap row at 800 changes nothing, whereas 10 on prices of
// 100 may well be money. In dollars such small amounts are ordinary, so nothing is offered.
it.each([
  ['IRR', [10, 5], ['10%', '5%']],
  ['IRR', [10, 21_000], null],
  ['IRR', [10, 10], ['10%', '10%'], 800], // One of many cheap things.
  ['IRR', [10, 10], null, 100, 100],
  ['USD', [10, 5], null],
])('takes taxes in %s such as %j for percentages', (currency, taxes, shares, ...prices: number[]) => {
  const mapping = Object.assign(new ExcelMapping(), { currency });
  mapping.addField('price', 'Unit-Price', true, priceInCell);
  mapping.addField('tax', 'Tax', false, amountInCell);
  // Prices that a case leaves out default to 210000. The last row has a tax but no price, like the
  // sum at the foot of a list, and its large figure must not speak against percentages.
  const rows = [...taxes.map((tax, place) => [prices[place] ?? 210_000, tax]), [null, 21_015]];
  mapping.file = { columns: ['فـی', 'Tax'], colCount: 2, rowCount: 3, rows, rowNumbers: [2, 3, 4] };
  mapping.findColumns();
  const bare = mapping.bareShares();
  // Finding such fields changes nothing by itself. Only after readAsShare() does getRow() give
  // '10%' in place of the bare 10.
  for (const one of bare) mapping.readAsShare(one);
  expect(bare.length ? taxes.map((_, row) => mapping.getRow(row)['tax']) : null).toEqual(shares);
});

// None of the titles in the sheet belongs to a field, so the row has to be recognised by its
// shape, with words across the columns and records below. The row above is tempting in both cases:
// one starts with the known title Discount but holds an amount, the other has just as many words.
it.each([
  ['an amount', ['Discount', 25000, null, null]],
  ['as many words', ['Buyer:', 'Sample shop', 'City:', 'Tehran']],
])('finds the titles that somebody has made up, below %s', (_, above) => {
  const mapping = new ExcelMapping();
  for (const field of ['Code', 'Discount', 'Quantity']) mapping.addField(field, field, true);
  const titles = ['No.', 'Our code', 'Name', 'Pieces'];
  const rows = [above, titles, [1, '000002', 'Tea', 4], ['one', 'A2', 'Cup', 'red']];
  mapping.file = { columns: ['Offer', '', '', ''], colCount: 4, rowCount: 4, rows, rowNumbers: [2, 3, 4, 5] };
  mapping.findColumns();
  expect(mapping.file).toMatchObject({ columns: titles, rowCount: 2, rowNumbers: [4, 5] });
});

// 'Left' holds words too, but they follow a count, as in '12 packs'. 'No.' has four words against
// three numbers, yet they are labels at the foot, in rows with nothing else. That leaves column 2,
// where '7up' passes for a name although it begins with a digit.
it('looks for the names of products where words stand, and not where they count', () => {
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code');
  const rows = [
    [1, '12 packs', 'Green tea', 1],
    [2, '7 packs', '7up', 2],
    [3, '9 packs', 'Cup', 3],
    ...['Sum', 'Discount', 'Freight', 'To pay'].map((label) => [null, null, null, label]),
  ];
  // The titles take row 1 of the sheet, so the first row of data, at place 0, is number 2.
  const rowNumbers = rows.map((_, place) => place + 2);
  mapping.file = { columns: ['Code', 'Left', 'What', 'No.'], colCount: 4, rowCount: 7, rows, rowNumbers };
  mapping.findColumns();
  expect(mapping.textColumns()).toEqual([2]);
});

// A number together with a unit is not enough to tell a quantity from a name. 'Tomato paste 800 g'
// is a name that ends in a size, while '12 packs' and 'carton 6' are quantities. The result has to
// be the same whether the title is a known one or just 'What'.
it.each([['نام کالا'], ['What']])(
  'finds names that end in a size, and not the quantities beside them, below “%s”',
  (title) => {
    const mapping = new ExcelMapping();
    mapping.addField('code', 'Code', true);
    const rows = [
      ['3', 'روغن زیتون ۱ لیتری', '12 packs'],
      ['2', 'Tomato paste 800 g', 'carton 6'],
    ];
    mapping.file = { columns: ['Code', title, 'Left'], colCount: 3, rowCount: 2, rows, rowNumbers: [2, 3] };
    mapping.findColumns();
    expect(mapping.textColumns()).toEqual([1]);
  },
);

// The first row was read as titles although it is data. Once the code column is set by hand,
// getRow(0) gives '000002' from that row, which counts as row 1 of the sheet, so there are three
// rows in all. The codes stay text, or their leading zeros would be lost.
it('keeps the first row of a list that has no titles', () => {
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code', true);
  const rows = [
    ['000003', 'Cup', 'one is cracked'],
    ['000004', 'Pot', 4],
  ];
  mapping.file = { columns: ['000002', 'Tea', '10'], colCount: 3, rowCount: 2, rows, rowNumbers: [2, 3] };
  mapping.findColumns();
  mapping.items[0].columnIndex = 0;
  expect([0, 1, 2].map((row) => mapping.getRow(row)['code'])).toEqual(['000002', '000003', '000004']);
  expect(mapping.file).toMatchObject({ rowCount: 3, rowNumbers: [1, 2, 3] });
});

describe('the options of an invoice’s print', () => {
  // Builds the invoice popup with its inputs and returns it with two logs: the downloads asked for
  // and the files handed to the shell. Set localStorage before calling it, as the tests below do.
  function open(type: InvoiceType, file = new Blob(['%PDF'])) {
    const [sent, saved]: [unknown[][], string[]] = [[], []];
    // of() emits as soon as it is subscribed to, so the tests can check the outcome right after
    // print() without waiting.
    const answering = (answer: unknown) => new HttpRequest(of(answer), (failure) => throwError(() => failure));
    const http = {
      post: () => answering([{ id: 5, name: 'Own' }]),
      downloadPost: (path: string, body: unknown) => (sent.push([path, body]), answering(file)),
    };
    // An async function runs at once up to its first await, and this one has none, so the name and
    // type are logged during the call.
    window.ledgoraShell = { openFile: async (blob: Blob, name: string) => saved.push(`${name} ${blob.type}`) } as any;
    TestBed.configureTestingModule({ providers: [provideKit(), { provide: HttpService, useValue: http }] });
    const fixture = TestBed.createComponent(InvoicePrintSettingComponent);
    const invoices = [
      { id: 1, number: '12', contactTitle: '../a:b' },
      { id: 2, number: '13', contactTitle: '' },
    ].slice(0, type === InvoiceType.Wastage ? 2 : 1);
    const inputs = {
      businessUser: { owner: true, business: { key: 'b' } },
      financialYear: { key: 'by1' },
      printTarget: 'pdf',
      type,
      invoices,
    };
    // The inputs go in before the first detectChanges(), so that ngOnInit and the first rendering
    // find them all set.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
    return { popup: fixture.componentInstance, sent, saved };
  }
  // The shell hangs on window, which TestBed does not reset between tests.
  afterEach(() => delete window.ledgoraShell);

  // Code is switched on for type 2 only, so a sales invoice, type 1, is sent without it. Template
  // 9 is stored, but the server lists only 5, so the built-in call is used and '0' is stored under
  // the key that ends in the business key b. In the file name the slash and the colon of '../a:b'
  // become dashes, which gives '..-a-b'.
  it('are kept for each type, templates for each business; one that is gone counts as none; the file’s name holds no path', () => {
    localStorage.setItem('Invoice-Show-Receipt-1', '1');
    localStorage.setItem('Invoice-Show-Code-2', '1');
    localStorage.setItem('Invoice-Template-1', '9');
    const { popup, sent, saved } = open(InvoiceType.Sales);
    popup.paperSize = popup.paperSizes[4];
    popup.print();
    const body = {
      idList: [1],
      paperSize: '8cm-Thermal-Paper',
      showReceipt: true,
      showSellerInfo: false,
      showCode: false,
      paymentMethod: 0,
    };
    expect(sent).toEqual([['print/saleInvoice', expect.objectContaining(body)]]);
    expect(saved).toEqual(['12 - ..-a-b.pdf application/pdf']);
    expect(['Invoice-Paper-Size-1', 'Invoice-Template-1-b'].map((key) => localStorage.getItem(key))).toEqual([
      '8cm-Thermal-Paper',
      '0',
    ]);
  });

  // A template of the business's own goes to print/template with its id, while 0 leads to the call
  // for the type, here with both wastage invoices. The empty blob must produce no file and must
  // still end the loading state. These types offer four paper sizes, without the thermal paper
  // that sales has at place 4.
  it.each([
    [InvoiceType.Bill, '5', ['print/template', { templateId: 5, idList: [1], labels: false, asksFirst: true }]],
    [InvoiceType.Wastage, '0', ['print/wastageInvoice', expect.objectContaining({ idList: [1, 2], showCode: false })]],
  ])('ask for type %d with template %s by another call, and save no empty answer', (type, template, call) => {
    localStorage.setItem(`Invoice-Template-${type}`, template);
    const { popup, sent, saved } = open(type, new Blob([]));
    popup.print();
    expect([popup.paperSizes.length, sent, saved, popup.loading]).toEqual([4, [call], [], false]);
  });
});

// Without a choice on the device the paper comes from the print settings of the business, which
// the get call answers here. A choice in localStorage goes first.
it.each([
  [null, 'A5-Landscape'],
  ['A4-Landscape', 'A4-Landscape'],
])('a device that has chosen the paper %s prints documents on %s', (chosen, paperSize) => {
  if (chosen) localStorage.setItem('Document-Paper-Size', chosen);
  const answering = (answer: unknown) => new HttpRequest(of(answer), (failure) => throwError(() => failure));
  const http = { post: () => answering([]), get: () => answering({ documentPaperSize: 'A5-Landscape' }) };
  TestBed.configureTestingModule({ providers: [provideKit(), { provide: HttpService, useValue: http }] });
  const fixture = TestBed.createComponent(DocumentPrintSettingComponent);
  fixture.componentRef.setInput('businessUser', { business: { key: 'b' } });
  fixture.componentRef.setInput('financialYear', { key: 'by1' });
  fixture.detectChanges();
  expect(fixture.componentInstance.paperSize).toBe(paperSize);
});
