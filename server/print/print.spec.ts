/*
 * Runs the print and export routes against one test server, and calls the parts beneath them
 * directly: line wrapping, PDF painting, labels, barcodes, sums, and amounts and dates in words.
 * The server, its contacts and its two documents are made once before the tests and shared by
 * them, so many expected figures are sums of those bookings. A printed page is judged by its marks
 * and by the texts drawn on it, in their order. Tests that book further documents delete them
 * again, while a saved print setting or an added product stays for the tests that follow.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { isolated } from '../../common/localization/grouped-figures';
import { AccessLimitationType, AccountType, DocumentStatus, TransactionType } from '../../common/enums';
import { Translator } from '../../common/localization/translator';
import { amountInWords, dateInWords } from '../../common/localization/words';
import { Permission } from '../../common/permission';
import { paperMeasures, paperSizes } from '../../common/print/paper';
import { defaultTableSetting } from '../../common/print/table-columns';
import { accountOf } from '../kinds/account';
import { readBusiness } from '../store/business';
import { type TestClient, type TestServer, testServer } from '../testing';
import { barsOf } from './barcodes';
import { labelsPdf } from './labels';
import { flatten, point, type TextMark } from './marks';
import { painter } from './painter';
import { text } from './pieces';
import { Printing } from './printing';
import { Sums } from './table';
import { exported, printed } from './testing';

/**
 * These are filled in beforeAll, after the tables of it.each have been evaluated. Such a table can
 * therefore hold plain values, but nothing that reads the server, the owner or the records.
 */
let server: TestServer;
let owner: TestClient;
/**
 * The places matter: the first contact is the debtor in each booking, the second the creditor, and
 * the third is in no booking at all.
 */
let contacts: { id: number }[];
/**
 * The first document has one pair of lines and lies before the reported period; the second has
 * thirty pairs, thus 60 lines, and lies within it.
 */
let documents: { id: number }[];
/**
 * Together with the second document's 30 × 100 this makes 9,876,543,213,123, the total that
 * several tests look for. It is wide enough to strain narrow columns, yet still an exact integer
 * in a JavaScript number.
 */
const large = 9_876_543_210_123;
/**
 * A function rather than a constant, because the account's id can be looked up only once the
 * server's database is there.
 */
const role = (type: AccountType) => ({ id: accountOf(server.db, type as never) });

/** Books the amounts, each of which the first contact owes to the second. */
const book = (dateTime: string, amounts: number[], description = 'Booked') =>
  owner.post('document/save', {
    id: 0,
    dateTime,
    description,
    status: DocumentStatus.Approved,
    transactions: amounts.flatMap((currencyAmount) => [
      {
        account: role(AccountType.AccountsReceivable),
        contact: contacts[0],
        type: TransactionType.Debit,
        currencyAmount,
      },
      {
        account: role(AccountType.AccountsPayable),
        contact: contacts[1],
        type: TransactionType.Credit,
        currencyAmount,
      },
    ]),
  });

// The order counts: contacts and products need a category to be saved with, and the documents need
// the contacts.
beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  const [category] = await owner.get('category/list/3');
  contacts = [];
  // The contacts are saved one after another, not at once, so that their codes follow this order;
  // a later test expects 000002 for the second. Its name looks like a formula, to see whether an
  // export keeps it as text.
  for (const displayName of ['Ali', '=SUM(A1)', 'Sara'])
    contacts.push(await owner.post('contact/save', { displayName, category, mobile: '0912' }));
  await owner.post('product/save', { name: 'Nails', category: (await owner.get('category/list/1'))[0] });
  // April lies before the start of the period below and June within it, so the large amount
  // becomes a beginning balance and the 3,000 the period's turnover.
  documents = [await book('2026-04-01T00:00:00', [large]), await book('2026-06-01T00:00:00', Array(30).fill(100))];
});
afterAll(() => server.close());

/**
 * The overrides replace whole properties: a test that passes columns gets just these, not the
 * default ones with changes.
 */
const setting = (id: string, more = {}) => ({ ...defaultTableSetting(id)!, ...more });
/**
 * The title falls back to the key, so a test that gives no title finds the key itself in the
 * table's head.
 */
const column = (key: string, more = {}) => ({ key, title: key, width: 30, visible: true, ...more });
const period = {
  start: '2026-05-01T00:00:00',
  end: '2027-01-01T00:00:00',
  projectId: 0,
  includeOpeningDocument: true,
  includeClosingDocument: true,
  afterClosingTemporaryAccounts: false,
};
/**
 * Gives back the body as it was sent, which for a refused call is the key of the fault. The
 * default client is read at each call, hence after beforeAll has set the owner.
 */
const refusal = async (path: string, body: unknown, client = owner) => (await client.send('POST', path, body)).body;

describe('a table', () => {
  // The amount in the last case belongs to neither document alone: it is 9,876,543,210,123 +
  // 3,000, so it also shows that the list is summed.
  it.each([
    ['contacts', 'contactList', 'Sara'],
    ['products', 'productList', 'Nails'],
    ['documentList', 'documentList', '9,876,543,213,123'],
  ])('%s knows the columns of %s', async (path, id, shown) => {
    expect((await printed(owner, `print/${path}`, { tableSetting: setting(id) })).text).toContain(shown);
  });

  it('has the chosen columns by their keys, and all rows that pass the filter in its order', async () => {
    // The name column is titled "Code" to tell whether the cells are found by key or by title. The
    // hidden column must leave no trace between the two others.
    const columns = [column('Display-Name', { title: 'Code' }), column('Mobile', { visible: false }), column('#')];
    // Skip and take are the screen's paging; if the print obeyed them, one row would be left. The
    // filter drops the second contact, and the descending code puts Sara before Ali.
    const loadOptions = {
      skip: 1,
      take: 1,
      filter: ['displayName', '<>', '=SUM(A1)'],
      sort: [{ selector: 'code', desc: true }],
    };
    const { text } = await printed(owner, 'print/contacts', {
      loadOptions,
      tableSetting: setting('contactList', { columns }),
    });
    // The numbers under "#" follow the printed order, not the codes. "Printed" right behind the
    // second row shows that no third one came.
    expect(text).toContain('Code | # | Sara | 1 | Ali | 2 | Printed');
    // With chosen rows the filter's caption would be untrue, so "Selected rows" takes its place.
    // With allOfTab the caption is printed although ids are given.
    const asked = { idList: [contacts[2].id], loadOptions: { filteredBy: ['City: Yazd'] } };
    const chosen = (await printed(owner, 'print/contacts', asked)).text;
    expect(chosen).toContain('Selected rows');
    expect(chosen).not.toMatch(/Ali|City: Yazd/);
    expect((await printed(owner, 'print/contacts', { ...asked, allOfTab: true })).text).toContain('City: Yazd');
  });

  it('gives narrow columns room for their figures, and breaks a row of barcodes only between them', async () => {
    const barcodes = ['626000000001', '626000000002', '626000000003'];
    const [category] = await owner.get('category/list/1');
    const { id } = await owner.post('product/save', { name: 'Saw', barcode: barcodes.join(';'), category });
    const tableSetting = setting('productList', { paperSize: 'A5-Landscape' });
    const { pages } = await printed(owner, 'print/products', { idList: [id], tableSetting });
    // Picks the product's name and whatever begins like one of its barcodes, in drawing order.
    const lines = flatten(pages[0].marks).filter((mark) => mark.kind === 'text' && /^626|Saw/.test(mark.text));
    const { size } = lines[0] as TextMark;
    // Exactly four marks may be found. A barcode cut in two would not contain its full number, and
    // one shrunk to fit would differ in size from the name.
    expect(lines).toMatchObject(
      ['Saw', ...barcodes].map((text) => ({ text: expect.stringContaining(text), size: expect.closeTo(size) })),
    );
  });

  // The key "constructor" is in no list of columns, but each plain object inherits a property of
  // that name, so a bare lookup by key would find something. The other cases are a paper unfit for
  // tables, no visible column, a width of zero and a key given twice.
  it.each([
    [{ paperSize: '8cm-Thermal-Paper' }, 'Invalid-Paper'],
    [{ columns: [column('Code', { visible: false })] }, 'No-Column-Chosen'],
    [{ columns: [column('constructor')] }, 'Invalid-Table-Setting'],
    [{ columns: [column('Code', { width: 0 })] }, 'Invalid-Table-Setting'],
    [{ columns: [column('Code'), column('Code')] }, 'Invalid-Table-Setting'],
  ])('refuses the setting %j', async (more, fault) => {
    expect(await refusal('print/contacts', { tableSetting: setting('contactList', more) })).toBe(fault);
  });

  it('asks for its right, keeps to the member’s limits, and answers nothing without rows', async () => {
    // The right to print does not include the right to export.
    expect(await refusal('export/contacts', {}, server.member(Permission.Contact_Print))).toBe('Object-Access-Denied');
    const limited = server.member(Permission.Contact_Print, Permission.Contact_Category_Limit);
    // No contact has a category of this code, so the limit leaves the member without a single row.
    const limitations = JSON.stringify([{ type: AccessLimitationType.Category, codes: ['Elsewhere'] }]);
    // The limits are kept with the membership in the accounts' database, apart from the business's
    // own records, and are written there directly.
    server.services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, limited.userId);
    // Nothing to print is no fault: the call succeeds with an empty body instead of a PDF with an
    // empty table.
    expect(await limited.send('POST', 'print/contacts', {})).toMatchObject({ statusCode: 200, body: '' });
  });

  it('is a spreadsheet with numbers as numbers, and codes and formulas as text', async () => {
    // The first row holds the titles; the first contact is skipped to reach the one whose name
    // looks like a formula.
    const [titles, , second] = await exported(owner, 'export/contacts', {});
    // Pairing titles with cells keeps the test independent of the order of columns. The zeros at
    // the front of the code and the mobile number survive only if both are stored as text.
    expect(Object.fromEntries(titles.map((title, place) => [title, second[place]]))).toMatchObject({
      Code: '000002',
      Mobile: '0912',
      'Display name': '=SUM(A1)',
    });
    // The last row holds the sum. toContain compares array items strictly, so the same digits as a
    // text would not pass.
    expect((await exported(owner, 'export/documents', { idList: null })).at(-1)).toContain(large + 3000);
  });
});

it('names the account of a ledger again, and its sums, where its lines go on on the next page', async () => {
  const accountIds = [AccountType.AccountsReceivable, AccountType.AccountsPayable].map((type) => role(type).id);
  const paper = { tableSetting: setting('ledger2', { paperSize: 'A5-Landscape' }) };
  const { texts } = await printed(owner, 'print/ledger2', { ...period, accountIds, ...paper });
  // Without page breaks in the middle of an account the checks below would prove nothing.
  expect(texts.length).toBeGreaterThan(2);
  const pages = texts.map((page) => page.join(' '));
  // A name stands between the table's head and what follows it.
  expect(pages.filter((page) => /Dr\/Cr (\d|Brought)/.test(page))).toEqual([]);
  // Tells for each page but the last whether it ends within an account. Shifted by one page, the
  // same list must tell which pages begin with "Brought forward".
  const goesOn = pages.slice(0, -1).map((page) => page.includes('Carried forward'));
  // Two lists that hold nothing but false would be equal as well, so one real continuation is
  // required.
  expect(goesOn).toContain(true);
  expect(pages.slice(1).map((page) => page.includes('Brought forward'))).toEqual(goesOn);
});

describe('the ledger', () => {
  // A function, since the account and the contact are known only after beforeAll.
  const ledger = (more = {}) => ({
    ...period,
    accountId: role(AccountType.AccountsReceivable).id,
    detailId: contacts[0].id,
    tableSetting: setting('ledger'),
    ...more,
  });

  it('begins with the balance before its period, and carries its sums over pages of a chosen length', async () => {
    // The beginning balance counts as a row, so there are 31 rows: 11, 11 and 9 on three pages.
    const { texts } = await printed(owner, 'print/ledger', ledger({ rowCount: 11 }));
    const pages = texts.map((page) => page.join(' '));
    expect(pages).toHaveLength(3);
    expect(pages[0]).toContain('Beginning balance 9,876,543,210,123 9,876,543,210,123 Dr');
    // The first page holds the beginning balance and ten lines of 100, thus 9,876,543,210,123 +
    // 1,000. The same words must open the second page, whose first own row is number 12.
    const sums = 'forward 9,876,543,211,123 0 9,876,543,211,123 Dr';
    expect(pages[0]).toContain(`Carried ${sums}`);
    expect(pages[1]).toMatch(new RegExp(`Debit Credit Balance Dr/Cr Brought ${sums} 12 .* Page 2 of 3`));
    // Without the beginning balance the sums start from zero, and 30 × 100 is left.
    expect((await printed(owner, 'print/ledger', ledger({ suppressBeginningBalance: true }))).text).toContain(
      'Sum | 3,000 | 0 | 3,000 | Dr',
    );
  });

  // Runs once for each paper that tables know, so a newly added size is tested without a change
  // here.
  it.each(paperSizes)(
    'stays within the margins of %s, its amounts whole and in the same type as its texts',
    async (paperSize) => {
      const { pages } = await printed(
        owner,
        'print/ledger',
        ledger({ tableSetting: setting('ledger', { paperSize }) }),
        'fa',
      );
      const lines = pages.flatMap(({ marks }) => flatten(marks).filter((mark) => mark.kind === 'text'));
      const [width, height] = paperMeasures[paperSize];
      expect(pages[0]).toMatchObject({ width, height, mirrored: true });
      // Both measures are in millimetres from the top of the page.
      expect(lines.filter(({ y }) => y < 10 || y > height - 10)).toEqual([]);
      // The amount must be one single mark; had it been broken over two lines, no text would equal
      // it.
      expect(lines.map(({ text }) => text)).toContain('۹٬۸۷۶٬۵۴۳٬۲۱۰٬۱۲۳');
      // The second group of a page's marks holds the table. Bold texts, such as heads and sums,
      // are left out by the font.
      const rows = flatten([pages[0].marks[1]]).filter((mark) => mark.kind === 'text' && mark.font === 'regular');
      // A set of the rounded sizes has one member only if no amount was set smaller to fit its
      // column.
      expect(new Set(rows.map((mark) => 'size' in mark && mark.size.toFixed(2))).size).toBe(1);
    },
  );
});

it('prints the trial balance as it stands open, with the sum of its top accounts or of what a filter has found', async () => {
  // The report's own rows supply names, levels and ids, so the test does not depend on how the
  // chart of accounts is named.
  const all = await owner.post('report/getTrialBalance', period);
  const body = { ...period, viewType: 2, level: 0, columns: 4, expanded: [], tableSetting: setting('trialBalance-4') };
  const lines = async (more: object) => (await printed(owner, 'print/trialBalance', { ...body, ...more })).text;
  const { name, level } = all.find((row: any) => row.account.id === role(AccountType.AccountsPayable).id).account;
  const expanded = all.map((row: any) => row.account.id);
  // With nothing expanded, an account below the top level must not appear.
  expect(await lines({})).not.toContain(name);
  // The balance holds what was booked before the period as well.
  const balance = '9,876,543,213,123';
  // The sum equals the top accounts' figures, although their expanded children are printed too;
  // adding each printed row would count the same 3,000 several times. Debit and credit agree, as
  // each booking has both sides.
  expect(await lines({ expanded })).toContain(
    `${name} | 3,000 | ${balance} | Sum | 3,000 | 3,000 | ${balance} | ${balance}`,
  );
  const gridOptions = { filter: [{ field: 'account.name', operation: '=', value: name }] };
  // A level of 10 and more asks for the accounts of one level as a flat list: 10 + level prints
  // "Only level" with that level.
  const flat = await lines({ level: 10 + level, gridOptions: { ...gridOptions, filteredBy: [`Account: ${name}`] } });
  expect(flat).toContain(`Only level ${level}, ${isolated(`Account: ${name}`)}`);
  // Here the sum covers just the account that was found, which has a credit side and no debit, so
  // the two sides differ.
  expect(flat).toContain(`Filtered sum | 0 | 3,000 | 0 | ${balance}`);
  const found = await lines({ expanded, gridOptions });
  expect(found).toContain(name);
  // The first row of the unfiltered report shows that the filter also holds in the expanded view.
  expect(found).not.toContain(all[0].account.name);
});

describe('a form', () => {
  it('takes the business’s settings, and the request’s paper over them; each record counts its own pages', async () => {
    // The first margin is the upper one and the last the left one: the first group of marks is
    // expected at y 20 and x 30.
    const stored = {
      documentTitle: 'Voucher',
      documentPaperSize: 'A5-Landscape',
      documentFooter: 'Thanks',
      documentMargins: '20,5,10,30',
    };
    // The empty signature has no text to print; "Boss" is the one looked for on the pages.
    await owner.post('setting/updatePrintSetting', {
      ...stored,
      showDocumentSignatures: true,
      documentSignatures: ['', 'Boss'],
    });
    const idList = documents.map(({ id }) => id);
    // Both documents go into one print, the first with a single page and the second with several.
    const { pages, texts } = await printed(owner, 'print/document', { idList, showDateTime: false });
    expect(pages[0]).toMatchObject({ width: 210, height: 148, marks: [{ x: 30, y: 20 }, {}, {}] });
    // The pattern is tied to the end of the page, so it also shows that no time of printing
    // follows the page number.
    expect(texts[0].join(' ')).toMatch(/Voucher .* Sum: Nine trillion .* Boss Thanks Page 1 of 1$/);
    // The second document starts again at page 1 instead of going on from the first one's count.
    expect(texts[1].join(' ')).toMatch(/Carried forward .* Page 1 of \d/);
    // The signatures never stand on a page without the last row.
    expect(texts.at(-1)!.join(' ')).toMatch(/ 60 .* Three thousand rials .* Boss/);
    // The request's paper wins over the stored A5, so the height is 297 instead of 148, and the
    // time is printed on demand.
    const other = await printed(owner, 'print/document', { idList, paperSize: 'A4-Portrait', showDateTime: true });
    expect([other.pages[0].height, other.text]).toEqual([297, expect.stringContaining('Printed')]);
  });

  it('splits a text that is taller than a page, and loses none of it', async () => {
    // Numbered lines let the test tell a lost line from a repeated or a misplaced one.
    const words = Array.from({ length: 200 }, (_, place) => `line${place}`);
    const { id } = await book('2026-07-01T00:00:00', [1], words.join('\n'));
    const { pages, texts } = await printed(owner, 'print/documentList', {
      idList: [id],
      tableSetting: setting('documentList'),
    });
    // The texts of all pages in a row must equal the 200 words, in their order and without a
    // double at the page breaks.
    expect(texts.flat().filter((line) => line.startsWith('line'))).toEqual(words);
    // Marks other than texts count as 0, so that the borders and fillings of the table do not
    // decide the result.
    const lowest = Math.max(
      ...pages.flatMap(({ marks }) => flatten([marks[1]]).map((mark) => (mark.kind === 'text' ? mark.y : 0))),
    );
    expect(lowest).toBeLessThan(210 - 14);
    // Later tests count on the two shared documents, so the additional one goes again.
    await owner.post('document/delete', [id]);
  });

  it('gives each line of a note its own direction', async () => {
    const { id } = await book('2026-07-01T00:00:00', [1], 'تحویل در انبار.\nDeliver to gate 4.');
    const asked = { idList: [id], tableSetting: setting('documentList') };
    const { pages } = await printed(owner, 'print/documentList', asked);
    const lines = flatten(pages[0].marks).filter((mark) => mark.kind === 'text');
    // Each line is found by a word of its own. A line that was not found gives undefined and
    // fails, as neither true nor false is met.
    const directions = ['انبار', 'gate'].map((word) => lines.find(({ text }) => text.includes(word))?.rtl);
    expect(directions).toEqual([true, false]);
    await owner.post('document/delete', [id]);
  });
});

// Each line is drawn by itself: a sign at the break stands for the letters beyond it.
it.each([
  ['fa', 'کابل NYAF Copper\u200e', '\u200e3*2.5 مشکی'],
  ['fa', 'شرکت Avand (Iran)\u200e', '\u200eTrade تهران'],
  ['fa', 'شرکت Avand Co.\u200e', '\u200eتهران'],
  ['fa', 'دریل Bosch (230 V\u200e', '\u200eSDS)\u200e آبی'],
  ['en', 'Steel from فولاد (خاص)\u200f', '\u200f۲۰۰۰ تن'],
  ['en', 'Steel 304', '2*3 mm'],
] as const)('keeps in %s the order of a text that breaks after "%s"', (language, ...lines) => {
  const business = readBusiness(server.db, owner.business);
  const print = new Printing({ db: server.db, business, year: null, language });
  // The expected lines, joined by blanks and freed of the direction signs, are the original text;
  // wrap has to put the signs in by itself.
  const whole = lines.join(' ').replace(/[\u200e\u200f]/g, '');
  // The line gets exactly the width of the first expected one, so the next word has no room and
  // the break falls where the case wants it.
  expect(print.wrap(whole, 'regular', 8, print.widthOf(lines[0], 'regular', 8))).toEqual(lines);
});

it('breaks a line before a card number, and inside it only where no line has room for it', () => {
  const print = new Printing({
    db: server.db,
    business: readBusiness(server.db, owner.business),
    year: null,
    language: 'en',
  });
  // The text stays the same, and the sample stands for the width of the line.
  const wrap = (line: string) =>
    print.wrap('Paid to 6037 9911 2233 4455', 'regular', 8, print.widthOf(line, 'regular', 8));
  // The whole number has room on a line of this width, so its blanks do not count as places to
  // break, and it moves down undivided although three of its groups would have fitted behind "Paid
  // to".
  expect(wrap('Paid to 6037 9911 2233')).toEqual(['Paid to', '6037 9911 2233 4455']);
  // A line as wide as "Paid to 6037" cannot hold the number, so its blanks are ordinary ones again
  // and each line takes as many groups as it can.
  expect(wrap('Paid to 6037')).toEqual(['Paid to 6037', '9911 2233', '4455']);
});

it('draws several letters as one sign only where the business wants complex script', async () => {
  const mark = { kind: 'text', x: 1, y: 9, font: 'regular', size: 12, align: 'left', rtl: true } as const;
  const bytes = async (text: string, complexScript: boolean) => {
    const page = { width: 50, height: 20, mirrored: false, marks: [{ ...mark, text }] };
    // The PDF is compared by its length alone. Latin letters give the same length with either
    // setting, while a word whose letters join into one sign does not.
    return ((await painter.pdf('', [page], { complexScript })).content as Buffer).length;
  };
  expect(await bytes('ABC', true)).toBe(await bytes('ABC', false));
  expect(await bytes('الله', true)).not.toBe(await bytes('الله', false));
});

// Three labels of 50 with gaps of 10 take 170 of the 210 mm, and seven of 30 take 270 of the 297
// mm, so an A4 page holds 21 and the 22nd needs a second page. The label roll is as wide as two
// labels and their gap, 110 mm, and one label high, so three labels need two pages.
it.each([
  ['A4-Portrait', 22, 2, [210, 297]],
  ['2Columns-Label', 3, 2, [110, 30]],
])('tiles labels on %s', async (paperKind, count, pageCount, size) => {
  const scope = {
    db: server.db,
    business: readBusiness(server.db, owner.business),
    year: null,
    language: 'en',
  } as const;
  const sheet = { width: 50, height: 30, horizontalSpacing: 10, verticalSpacing: 10, drawBorder: true, paperKind };
  const pdf = String((await labelsPdf(scope, 'Label', sheet, [{ label: text('Nails'), count }])).content);
  // A PDF measures its pages in points: 210 by 297 mm become 595 by 842.
  const box = `/MediaBox [0 0 ${size.map((length) => Math.round(length / point)).join(' ')}]`;
  // Splitting at n occurrences gives n + 1 parts, so this counts the pages of the expected size.
  expect(pdf.split(box)).toHaveLength(pageCount + 1);
});

// Persian digits are encoded as Latin ones. Code 39 has no small letters and Code 128 no Persian
// ones, so there is no barcode for these, while a QR code takes the word as it is.
it.each([
  ['۱۲۳', 'Code 128C', '123'],
  ['abc', 'Code 39', undefined],
  ['میخ', 'Code 128B', undefined],
  ['میخ', 'QR Barcode', 'میخ'],
])('encodes %s in %s as %s', (value, symbology, encoded) => {
  expect(barsOf(value, symbology, 40, 10)?.text).toBe(encoded);
});

it.each([
  ['fa', 703_324_500, 'IRR', 'هفتصد و سه میلیون و سیصد و بیست و چهار هزار و پانصد ریال'],
  ['fa', -12.05, 'USD', 'منفی دوازده ممیز پنج صدم دلار آمریکا'],
  ['fa', 4_000_118_000_960, 'IRR', 'چهار تریلیون و صد و هجده میلیون و نهصد و شصت ریال'],
  ['fa', 0, 'IRT', 'صفر تومان'],
  ['en', 2_000_000_041_015, 'IRR', 'Two trillion forty-one thousand fifteen rials'],
  ['en', 99.999, 'EUR', 'One hundred euros'],
  ['en', 1, 'USD', 'One US dollar'],
  ['en', 12.5, 'USD', 'Twelve and 50/100 US dollars'],
  ['en', 12.05, 'USD', 'Twelve and 05/100 US dollars'],
] as const)('spells in %s %d %s', (language, amount, currency, words) => {
  expect(amountInWords(new Translator(language), amount, currency)).toBe(words);
});

// Months count from 0 as in Date, so 3 is April; 12 April 2026 is 23 Farvardin 1405.
it.each([
  ['fa', 'Persian', [2026, 3, 12], 'بیست و سوم فروردین یک هزار و چهارصد و پنج'],
  ['fa', 'Persian', [2026, 3, 19], 'سی‌ام فروردین یک هزار و چهارصد و پنج'],
  ['en', 'Gregorian', [2026, 3, 20], 'Twentieth of April, two thousand twenty-six'],
] as const)('spells a date in %s, %s', (language, calendar, [year, month, day], words) => {
  expect(dateInWords(new Translator(language, calendar), new Date(year, month, day))).toBe(words);
});

it('rounds the sum of fractions once, as the screen does', () => {
  // The pieces add up to 3,411, and 3,411 / 96 is exactly 35.53125. Most of the single quotients
  // have no finite decimals, so rounding each of them first could shift the sum, and toEqual
  // forgives no remainder.
  const sums = new Sums<number>([{ number: (pieces) => pieces / 96, sum: true }], 'IRR');
  for (const pieces of [741, 19, 886, 524, 463, 65, 713]) sums.add(pieces);
  expect(sums.values()).toEqual([{ number: 35.53125 }]);
});

it('reads the spreadsheet that it has made of a screen’s rows', async () => {
  // The second column gives a number as text, to be made a number by its format "N", while "007"
  // has no format and must keep its zeros. The empty row tests the numbering of the rows behind
  // it.
  const rows = [['007', '2.5', 1500], [], ['@x', null, 0]];
  const made = await owner.send('POST', 'export/createExcelFile', {
    titles: ['Code', 'Quantity', 'Price'],
    rows,
    formats: ['', 'N', 'C'],
    currency: 'IRT',
  });
  // The file goes back as an upload, the way in which a user's own workbook arrives.
  const form = new FormData();
  form.append('file', new Blob([new Uint8Array(made.rawPayload)]), 'rows.xlsx');
  const read = await owner.post('export/readExcelFile', form);
  // The price's title has gained the name of its currency. The empty row is dropped, but
  // rowNumbers still names the places in the sheet: the titles are row 1, so the data stand in
  // rows 2 and 4.
  expect(read).toEqual({
    columns: ['Code', 'Quantity', 'Price (تومان)'],
    hiddenColumns: [],
    colCount: 3,
    rowCount: 2,
    rows: [
      ['007', 2.5, 1500],
      ['@x', null, 0],
    ],
    rowNumbers: [2, 4],
  });
});
