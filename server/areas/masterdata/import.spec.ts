/*
 * Uploads workbooks to the import of products and contacts and checks both the answer for each row
 * and what was stored. Most tests write a small sheet, send it through `upload`, and then read the
 * list back in the order of codes. Some edit the XML inside the workbook, for things that the
 * writer of sheets doesn't offer. With `asksFirst` in the request the import may answer with a
 * question instead of storing anything, and a second request carries the marks of the questions
 * agreed to.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { AccessLimitationType as Limit, CategoryType, ProductType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { marksOfQuestion } from '../../../common/question-marks';
import { exported } from '../../print/testing';
import { type CellValue, readSheet, type SheetCell, writeRows, writeSheets } from '../../print/sheet';
import { questionIn } from '../../records/faults';
import { testServer, type TestServer } from '../../testing';

let server: TestServer;
// A fresh server for every test means empty lists and codes that begin at 000001. Many
// expectations below name codes outright and would fail on a shared server.
beforeEach(async () => {
  server = await testServer();
});
afterEach(() => server.close());

const sampleRows = async (name: string) => (await readSheet(await sample(name))).rows;
/**
 * The sample comes from the server's own template call in English, so tests built on it follow the
 * titles that users really get.
 */
const sample = async (name: string) => (await server.app.inject(`/api/bdata/template/en/${name}-excel`)).rawPayload;

/**
 * `more` is appended to the query as it stands, so it has to begin with an ampersand. `client`
 * lets a member with fewer rights upload in place of the owner.
 */
async function upload(path: string, file: Uint8Array, requestMark = '', more = '', client = server.owner) {
  const body = new FormData();
  body.append('file', new Blob([file as BlobPart]), 'rows.xlsx');
  // The request is never sent. It serves to encode the form, and the boundary in its content type
  // matches only the body read from this same object, so both must come from it.
  const request = new Request('http://localhost', { method: 'POST', body });
  const payload = Buffer.from(await request.arrayBuffer());
  const headers = { ...client.headers, language: 'en', 'content-type': request.headers.get('content-type')! };
  return server.app.inject({
    method: 'POST',
    url: `/api/import/${path}?requestMark=${requestMark}${more}`,
    headers,
    payload,
  });
}

/**
 * Empty cells become empty strings, so that rows read from a sheet can be changed and written
 * again.
 */
const textsOf = (rows: (CellValue | null)[][]) => rows.map((row) => row.map((cell) => String(cell ?? '')));

it('advises no path for a contact whose category is closed to the member', async () => {
  const { Contact_Excel_Import, Contact_Save, Category_Save, Contact_Category_Limit } = Permission;
  const clerk = server.member(Contact_Excel_Import, Contact_Save, Category_Save, Contact_Category_Limit);
  const [top] = await server.owner.get(`category/list/${CategoryType.Contact}`);
  const add = (name: string) => server.owner.post(`category/save/${CategoryType.Contact}`, { name, parentId: top.id });
  const [open, closed] = [await add('Tehran'), await add('Shiraz')];
  // The clerk may create categories, but is limited to the first of the two. Advice to create the
  // second would be wrong, since it exists, and would tell the clerk something about it.
  server.limit(clerk, { [Limit.Category]: [open.path] });
  const file = await writeRows(
    ['Display name', 'Category'],
    [
      ['Ali', open.path],
      ['Ziba', closed.path],
    ],
    false,
  );
  // The answer for the closed category is the plain one for an unknown value. Compare the next
  // test, where an unknown category does come with a suggested path.
  expect((await upload('contacts', file, '', '', clerk)).json()).toEqual([
    { index: 1, success: true },
    { index: 2, success: false, message: `“${closed.path}” is not known in the column “Category”.` },
  ]);
});

it('imports what the sample file holds, row by row, and says why a row failed', async () => {
  const [titles, example] = textsOf(await sampleRows('contacts'));
  // Replaces cells of the sample row by the title of their column and keeps the others, so a test
  // needn't know the order of the columns.
  const change = (changes: Record<string, string>) => example.map((cell, place) => changes[titles[place]] ?? cell);
  // The second row is empty. It gets no answer but still counts, which is why the answers go from
  // index 1 to 3 and users find the row by its place in the sheet.
  const rows = [
    example,
    titles.map(() => ''),
    change({ Mobile: '09120000001', Birthday: '۱۳۷۰/۰۵/۱۲', Customer: 'بلی', Vendor: '*', State: 'استان تهران' }),
    change({ Mobile: '09120000002', Category: 'Nowhere' }),
    titles.map((title) => (title === 'Mobile' ? '0912' : '')),
    change({ Customer: 'perhaps' }),
  ];
  const answer = await upload('contacts', await writeRows(titles, rows, false));
  expect(answer.json()).toEqual([
    { index: 1, success: true },
    { index: 3, success: true },
    { index: 4, success: false, message: expect.stringMatching(/no category “Nowhere”.* “.+ : Nowhere”/) },
    { index: 5, success: false, message: 'Display name is required.' },
    { index: 6, success: false, message: '“perhaps” is not known in the column “Customer”.' },
  ]);
  // The Persian date 1370/05/12 is the day 1991-08-03, and the province is stored as its number,
  // here 8. The second contact has code 000002, as the empty row used none up.
  const { data } = await server.owner.post('contact/list', { sort: [{ selector: 'code' }] });
  expect(data).toMatchObject([
    { code: '000001', displayName: 'Sara Ahmadi', isCustomer: true, isVendor: false, birthDate: '1991-08-03T00:00:00' },
    { code: '000002', isCustomer: true, isVendor: true, birthDate: '1991-08-03T00:00:00', state: '8' },
  ]);
  await upload('products', await sample('products'));
  const products = await server.owner.post('product/list', {});
  expect(products.data).toMatchObject([{ mainUnit: 'Carton', subUnit: 'Pack', conversionFactor: 12 }]);
});

it('makes no record twice of a file that is sent again, though the server ended before it had all rows', async () => {
  const file = await writeRows(['Name'], [['Sara'], ['Reza']], false);
  const names = async () => (await server.owner.post('contact/list', {})).data.map((row: any) => row.displayName);
  await upload('contacts', file, 'first');
  // Without the request's mark the server no longer has the finished answer, as if it had stopped
  // midway. The repeated upload must recognise its rows by other means, and still report both as
  // successful.
  server.db.run("DELETE FROM requestMark WHERE area LIKE 'POST import/%'");
  const again = await upload('contacts', file, 'first');
  expect(again.json()).toEqual([1, 2].map((index) => ({ index, success: true })));
  expect(await names()).toHaveLength(2);
  // Now the same names arrive without the mark of the first upload. Sara is reported as there,
  // with her code, while Reza comes with a code of his own and is therefore a third contact.
  const second = await upload(
    'contacts',
    await writeRows(
      ['Name', 'Accounting code'],
      [
        ['Sara', ''],
        ['Reza', '7'],
      ],
      false,
    ),
  );
  expect(second.json()).toMatchObject([
    { isThere: true, message: expect.stringContaining('under the code 000001') },
    { success: true },
  ]);
  expect(await names()).toHaveLength(3);
});

it.each([
  ['products', 'Product code', ['S-42', 'S-43', '', 'S-42']],
  ['contacts', 'National ID', ['1111111111', '2222222222', '', '1111111111']],
] as const)('tells new %s from those of the same name by their signs', async (kind, sign, signs) => {
  const titles = ['Name', sign];
  // The first sign goes up in a sheet alone and the other three in a second one. That covers a
  // match with a stored record as well as rows beside each other: S-43 is new, while the empty
  // sign and the repeated S-42 are taken for records that are there.
  const sheets = [[signs[0]], signs.slice(1)].map((some) => some.map((one) => ['Reza', one]));
  const answers = [];
  // The uploads run one after the other, because the second has to find what the first stored.
  for (const rows of sheets) answers.push((await upload(kind, await writeRows(titles, rows, false))).json());
  expect(answers.flat().map(({ success, isThere }) => success || { isThere })).toEqual([
    true,
    true,
    { isThere: true },
    { isThere: true },
  ]);
  // The name of the list call is the kind without its plural s.
  expect((await server.owner.post(`${kind.slice(0, -1)}/list`, {})).data).toHaveLength(2);
});

it('takes in the corrected size of a product, and no new price of one that is there', async () => {
  // All rows share name and unit, so just the price tells the sizes apart.
  const add = async (...prices: (string | number)[]) => {
    const rows = prices.map((price) => ['Screw', 'box', String(price)]);
    const answer = await upload('products', await writeRows(['Name', 'Unit', 'Sales price'], rows, false));
    return answer.json().map(({ success, isThere }: any) => (success ? 'new' : isThere ? 'there' : 'refused'));
  };
  // The word “free” is no price, so the middle row is refused and two products remain.
  expect(await add(100, 'free', 300)).toEqual(['new', 'refused', 'new']);
  // The middle row is corrected to 200 and becomes the third product, while 100 and 300 are found
  // again.
  expect(await add(100, 200, 300)).toEqual(['there', 'new', 'there']);
  // There are three products for three rows now. The changed prices 110 and 330 neither make a
  // fourth nor count as new sizes.
  expect(await add(110, 200, 330)).toEqual(['there', 'there', 'there']);
});

it('leaves the codes that a sheet names to their rows, and each barcode to one product', async () => {
  const [category] = await server.owner.get('category/list/1');
  // Tea holds the code 9, stored as 000009, and the two barcodes 100 and 101, with which rows
  // below collide.
  await server.owner.post('product/save', { name: 'Tea', code: '9', barcode: '100; 101', category });
  // Bolt's cell holds four barcodes, parted by a semicolon, a Persian comma and a line break, so
  // Nut's 9 is taken already. “te a” is still Tea and “To tal:” still a row of sums, but 6-10 and
  // 610 stay two products, since a sign between digits matters.
  const rows = [
    ['Screw', '', ''],
    ['Bolt', '10', '7;8،9\n6'],
    ['Cup', '2', '101'],
    ['Nut', '', '9'],
    ['te a', '', ''],
    ['Tea', '9', '100'],
    ['To tal:', '', ''],
    ['6-10', '', ''],
    ['610', '', ''],
  ];
  const answer = await upload('products', await writeRows(['Name', 'Accounting code', 'Barcode'], rows, false));
  expect(answer.json()).toEqual([
    { index: 1, success: true },
    { index: 2, success: true },
    { index: 3, success: false, message: 'The barcode 101 belongs to “Tea” already.' },
    { index: 4, success: false, message: 'The barcode 9 belongs to “Bolt” already.' },
    { index: 5, success: false, isThere: true, message: expect.stringContaining('under the code 000009') },
    { index: 6, success: false, isThere: true, message: expect.stringContaining('The code 000009 belongs to “Tea”') },
    { index: 7, success: false, message: expect.stringContaining('sums of the columns') },
    { index: 8, success: true },
    { index: 9, success: true },
  ]);
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  // Screw stands first but has no code, and the next one, 10, is named by Bolt further down. It
  // therefore gets 000011, and the last two rows go on from there.
  expect(data.map(({ code, name }: any) => `${code} ${name}`)).toEqual([
    '000009 Tea',
    '000010 Bolt',
    '000011 Screw',
    '000012 6-10',
    '000013 610',
  ]);
});

it('makes no product of a row with the sums of those above, of a signature below them, or of the same row again', async () => {
  // Words alone don't decide. “Total Quartz 7000” and “Sum set” are goods, while 600 is 300 + 300
  // and 1100 is 300 + 300 + 500, sums of the goods above. Lamp stands twice with the same price
  // and is made once.
  const rows = [
    ['Tea', 300, 200],
    ['Total Quartz 7000', 300],
    ['جمع قیمت‌ها', 600, 200],
    ['Sum set', 500],
    ['مجموع کل (ریال)', 1100, 200],
    ['Total of all goods', '۱٬۱۰۰', 200],
    ['Approved by: Amiri'],
    ['Lamp', 90],
    ['Lamp', 90],
  ];
  // The third name means a set of glass and jug. Its price is 5 + 15 = 20, yet it stays a product,
  // as does the dress whose name begins with “Sum”.
  const sets = [['Cup', 5], ['Jug', 15], ['مجموعه لیوان و پارچ', 20], ['Summer dress', 40], ['Tray']];
  // The row without a name holds 5 + 7 = 12, the sum of the two above it.
  const nameless = [['Pan', 5], ['Lid', 7], ['', 12], ['Checked by: Karimi']];
  for (const sheet of [rows, nameless, sets]) {
    // Numbers are written as number cells and the rest as text, so the sum in Persian digits is
    // tested as text.
    const cells = sheet.map((row) => row.map((cell) => (typeof cell === 'number' ? { value: cell } : cell)));
    await upload('products', await writeRows(['Name', 'Sales price', 'Purchase cost'], cells as SheetCell[][], false));
  }
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  expect(data.map(({ name }: { name: string }) => name)).toEqual([
    'Tea',
    'Total Quartz 7000',
    'Sum set',
    'Lamp',
    'Pan',
    'Lid',
    'Cup',
    'Jug',
    'مجموعه لیوان و پارچ',
    'Summer dress',
    'Tray',
  ]);
});

// Each case gives the names in the sheet and those that become products. An empty name stands for
// an empty row: a note behind it is left out, but goods such as “Pan 1:4” behind it are kept in
// spite of the colon.
it.each([
  [
    ['Tea', 'Gift', '', 'Prices without tax'],
    ['Tea', 'Gift'],
  ],
  [
    ['Tea', '* For dealers', 'Made by: Amiri'],
    ['Tea', '* For dealers'],
  ],
  [['Tea', '', 'New this year', 'Orders: 021 1234'], ['Tea']],
  [
    ['Tea', '', 'Cup', 'Pan 1:4'],
    ['Tea', 'Cup', 'Pan 1:4'],
  ],
  [
    ['Gift', '', 'Cup'],
    ['Gift', 'Cup'],
  ],
])('takes the names of %j, but neither the titles of the next page nor the notes below', async (names, taken) => {
  const titles = ['Name', 'Sales price'];
  // Tea alone has a price, so the last case, without Tea, has none in the whole sheet.
  const rows = names.map((name) => [name, name === 'Tea' ? '5' : '']);
  // The titles are written once more as the first row, as they would stand at the top of a further
  // page. They mustn't become a product called Name.
  await upload('products', await writeRows(titles, [titles, ...rows], false));
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  expect(data.map(({ name }: { name: string }) => name)).toEqual(taken);
});

it('lets the uploads of a business wait for each other', async () => {
  const rows = Array.from({ length: 120 }, (_, place) => [`Part ${place}`]);
  const file = await writeRows(['Name'], rows, false);
  // Both requests are under way at once. If they ran side by side, each could miss the other's
  // rows and store the same parts twice.
  const answers = await Promise.all([upload('products', file), upload('products', file)]);
  const done = answers.map((answer) => answer.json().filter(({ success }: any) => success).length);
  // Which of the two comes first is left open, so the counts are sorted: one upload makes all 120
  // products and the other finds them there.
  expect(done.sort()).toEqual([0, 120]);
});

it('gives nobody the code of a row that is refused', async () => {
  // Nut is refused for its price but named the code 8. Tea, without a code, must get 9, so that 8
  // is still free when the corrected row is sent again.
  const rows = [
    ['Cup', '7', '5'],
    ['Nut', '8', 'five'],
    ['Tea', '', '5'],
  ];
  await upload('products', await writeRows(['Name', 'Accounting code', 'Sales price'], rows, false));
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  expect(data.map(({ code, name }: any) => `${code} ${name}`)).toEqual(['000007 Cup', '000009 Tea']);
});

it('takes a contact for one that is there, or stands above, unless their numbers differ', async () => {
  const titles = ['Display name', 'Mobile', 'Phone', 'National ID'];
  // These contacts are stored first, with numbers in various forms: a dash for none, a mobile in
  // the column for phones, and two mobiles in one cell, joined by a hyphen or a blank.
  const before = [
    ['Ali', '-'],
    ['Sara', '09120000001'],
    ['Mina', '', '021 7700 1122'],
    ['Omid', '', '0912 000 0006'],
    ['Nima', '', '', '0012345679'],
    ['Zari', '09120000008-0935 000 0009'],
    ['Vida', '+989120000011 +98 935 000 0012'],
  ];
  await upload('contacts', await writeRows(titles, before, false));
  // The flag says whether the row makes a new contact. Ali had no number, so one more contradicts
  // nothing, while Sara's other mobile makes her a second person. For Reza a different mobile
  // outweighs the same landline. Nima, stored earlier with just a national ID, is found by a row
  // with a mobile, but Hadi, who stands above in the same sheet, is not.
  const rows: [isNew: boolean, ...string[]][] = [
    [false, 'Ali', '09120000002'],
    [true, 'Sara', '09120000002'],
    [false, 'Sara', ''],
    [false, 'Sara', '', '+98 912 000 0001'],
    [true, 'Reza', '09120000003', '02133330000'],
    [false, 'Reza', '+98 912 000 0003'],
    [true, 'Reza', '09120000004', '02133330000'],
    [false, 'Mina', '', '02177001122'],
    [false, 'Mina', '021-77001122'],
    [true, 'Mina', '', '051 3840 0000'],
    [true, 'Mina', '09120000005'],
    [false, 'Omid', '09120000006', '02144440000'],
    [false, 'Nima', '09120000007'],
    [false, 'Zari', '09120000008'],
    [false, 'Zari', '', '09350000009'],
    [false, 'Vida', '', '09350000012'],
    [true, 'Hadi', '', '', '0012345687'],
    [true, 'Hadi', '09120000010'],
    [false, 'Hadi'],
  ];
  const cells = rows.map(([, ...row]) => row);
  const answer = await upload('contacts', await writeRows(titles, cells, false));
  // The outcome is put in front of each row's cells, so a failing comparison shows the row that it
  // concerns.
  expect(answer.json().map(({ success }: any, place: number) => [success, ...cells[place]])).toEqual(rows);
});

it('knows what was merged, renamed or has got another code since the sheet was first uploaded', async () => {
  const { owner } = server;
  const titles = ['Accounting code', 'Display name', 'Mobile'];
  const rows = [
    ['', 'Ali Sadri', '09120000001'],
    ['', 'Kazemi Trade', '09120000002'],
    ['', 'Reza Kazemi', '09120000003'],
    ['', 'Reza Kazemi', '09120000004'],
    ['77', 'Kazemi Steel', '09120000005'],
    ['78', 'Mina', ''],
    ['', 'Kazemi Paper', '09120000006'],
    ['', 'Kazemi Foods', '09120000007'],
  ];
  // Gives one word for each row, by the outcome the import reports. It sends no request mark, so a
  // repeated sheet is judged by its rows and not answered from an earlier request.
  const failed = async (sheet: string[][]) => {
    const answer = await upload('contacts', await writeRows(titles, sheet, false));
    return answer.json().map(({ isThere, success }: any) => (success ? 'new' : isThere ? 'there' : 'refused'));
  };
  expect(await failed(rows)).toEqual(rows.map(() => 'new'));
  const { data } = await owner.post('contact/list', {});
  // Finds a contact by its mobile in the list read after the first upload; Mina is the one with an
  // empty mobile.
  const named = (mobile: string) => data.find((one: any) => one.mobile === mobile);
  await owner.post('contact/save', { id: named('09120000001').id, displayName: 'Ali Sadripour' });
  await owner.post('contact/save', { id: named('').id, code: '000500', displayName: 'Mina Amiri' });
  // The numbers are the last digits of the mobiles. The contact with 3 is the main one and takes
  // over five others, in the order 2, 4, 5, 6, 7.
  const [main, ...contactsId] = [3, 2, 4, 5, 6, 7].map((last) => named(`0912000000${last}`).id);
  await owner.post('contact/merge', { mainContactId: main, contactsId });
  // A contact has room for three further numbers.
  expect((await owner.get(`contact/get/${main}`)).note).toBe('09120000006\n09120000007');

  // Knowing the old names and codes mustn't go too far. Another Ali Sadri with his own mobile is
  // new, and so is somebody else under the code 77, which the merge has set free.
  const others = [
    ['', 'Ali Sadri', '09120000009'],
    ['77', 'Somebody else', ''],
  ];
  // The whole first sheet is sent again, though since then one row's contact was renamed, another
  // got a new name and code, and six became one.
  expect(await failed([...rows, ...others])).toEqual([...rows.map(() => 'there'), 'new', 'new']);

  const goods = (...names: string[]) =>
    writeRows(
      ['Name', 'Barcode'],
      names.map((name, place) => [name, place ? '' : '6260000000017']),
      false,
    );
  await upload('products', await goods('Rise', 'Suger'));
  for (const { id, name } of (await owner.post('product/list', {})).data) {
    await owner.post('product/save', { id, name: name === 'Rise' ? 'Rice' : 'Sugar' });
  }
  const again = (await upload('products', await goods('Rise', 'Suger', 'Tea'))).json();
  // Tea is new, and an answer for a new row has no isThere at all.
  expect(again.map(({ isThere }: any) => isThere)).toEqual([true, true, undefined]);
});

it('takes barcodes as a scan gives them, and none that has lost its digits', async () => {
  const two = ['6260000000062 / 6260000000079', '62600161/ 62600178'];
  const cells: SheetCell[] = [
    { value: 12345678905, format: '0' },
    '6260 0000 0005 5',
    ...two,
    '978-600-119-123-4',
    'AB 12',
    '6.26E+12',
  ];
  // The names P0 to P6 keep the rows apart, so that nothing but the barcode can have one refused.
  const rows = cells.map((cell, place) => [`P${place}`, cell]);
  await upload('products', await writeRows(['Name', 'Barcode'], rows, false));
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  // Blanks and hyphens between digits go and a slash parts two barcodes, but “AB 12” keeps its
  // blank. Seven rows give six products: 6.26E+12 has lost its last digits and is refused.
  expect(data.map(({ barcode }: any) => barcode)).toEqual([
    '012345678905',
    '6260000000055',
    '6260000000062;6260000000079',
    '62600161;62600178',
    '9786001191234',
    'AB 12',
  ]);
});

it('takes the marks of goods without a code for none', async () => {
  const marks: SheetCell[] = ['ندارد', 'بدون بارکد', 'N/A', '-', { value: 0 }];
  // Every mark stands in two rows and in three columns. If one were taken for a real code or
  // barcode, its second row would collide with the first and be refused.
  const rows = marks.flatMap((mark, place) => [1, 2].map((twin) => [`P${place}-${twin}`, mark, mark, mark]));
  const titles = ['Name', 'Accounting code', 'Product code', 'Barcode'];
  const answer = (await upload('products', await writeRows(titles, rows, false))).json();
  expect(answer.filter(({ success }: any) => !success)).toEqual([]);
  const { data } = await server.owner.post('product/list', {});
  const codes = data.map(({ productCode, barcode }: any) => productCode + barcode);
  expect(codes).toEqual(Array(rows.length).fill(''));
});

it('gives each row the number that several have in one cell', async () => {
  const titles = ['Name', 'Main unit', 'Second unit', 'Conversion factor'];
  // The factor is read as 1000 although other text stands before it in the cell.
  const rows = [['Sugar', 'Ton', 'Kilo', '#MERGED!1000']];
  expect((await upload('products', await writeRows(titles, rows, false))).json()).toEqual([
    { index: 1, success: true },
  ]);
  expect((await server.owner.post('product/list', {})).data).toMatchObject([{ conversionFactor: 1000 }]);
});

it('takes a factor beside which its unit is named, and no other', async () => {
  // A carton holds packs here, so 12 may be followed by the word for pieces or by packs, even if
  // that comes from the cell's format alone. “12 Carton” names the main unit and “12 kg” a unit
  // that the row doesn't have, so both are refused with their text.
  const factors: SheetCell[] = ['12 عدد', { value: 12, format: '0" packs"' }, '12 Carton', '12 kg'];
  const titles = ['Name', 'Main unit', 'Second unit', 'Conversion factor'];
  const rows = factors.map((factor, place) => [`P${place}`, 'Carton', 'Pack', factor]);
  const answer = (await upload('products', await writeRows(titles, rows, false))).json();
  expect(answer.map(({ success, message }: any) => success || message)).toEqual([
    true,
    true,
    expect.stringContaining('12 Carton'),
    expect.stringContaining('12 kg'),
  ]);
  const { data } = await server.owner.post('product/list', {});
  expect(data.map(({ conversionFactor }: any) => conversionFactor)).toEqual([12, 12]);
});

/** A workbook of products with changes in the sheet as it is written. */
async function changed(rows: SheetCell[][], from: string, to: string) {
  const files = unzipSync(await writeRows(['Name', 'Sales price', 'Active'], rows, false));
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml']);
  // A string as `from` replaces just the first match. If it isn't in the sheet, the file stays as
  // it was without an error, so it must be written exactly as in the XML.
  files['xl/worksheets/sheet1.xml'] = strToU8(sheet.replace(from, to));
  return zipSync(files);
}

it('makes no product of a heading across the columns, nor of formulas without anything to count', async () => {
  // Drinks and Gift both stand alone in their rows, and the merged cells set below are what tells
  // the heading from the product. The last row has a zero without a name and gets no answer at
  // all.
  const rows = [['Drinks'], ['Tea', '2,000 rials', 'غیر فعال'], ['Gift'], ['', { value: 0, format: '0' }]];
  // The titles take row 1, so A2:C2 is the row of Drinks. The element goes right behind the
  // sheet's data, where the format expects it.
  const merged = '<mergeCells><mergeCell ref="A2:C2"/></mergeCells>';
  const file = await changed(rows, '</sheetData>', `</sheetData>${merged}`);
  expect((await upload('products', file)).json()).toEqual([
    { index: 1, success: false, message: expect.stringContaining('heading') },
    { index: 2, success: true },
    { index: 3, success: true },
  ]);
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  // The price is read from “2,000 rials”, and the Persian words for not active switch Tea off,
  // while Gift is active by default.
  expect(data).toMatchObject([
    { name: 'Tea', salesPrice: 2000, active: false },
    { name: 'Gift', active: true },
  ]);
});

/**
 * Two goods with prices, shared by the cases below. Rows with prices are what makes a name without
 * one stand out.
 */
const [tea, cups] = [
  ['Tea', '2,000'],
  ['Cups', '500'],
];

// The pattern is for the question, and an empty one means that none is asked. Pot between two
// priced goods is an ordinary product, as are names in a list where few have prices, and a name
// below the sums is passed over without a question.
it.each([
  ['above their goods', [['Drinks'], tea, ['Dishes'], cups, ['Pot', '900']], /Drinks, Dishes\. /],
  ['behind an empty row', [tea, cups, [], ['Dishes'], ['Pot', '900']], /: Dishes\. /],
  ['among others', [tea, ['Pot'], cups], /^$/],
  ['at the end alone', [tea, cups, ['Valid until May'], ['Free delivery']], /: Valid until May, Free delivery\. /],
  ['below the sums', [tea, cups, ['Total', '2,500'], ['Karimi']], /^$/],
  ['of a sum without its figure', [tea, cups, ['Total']], /^$/],
  ['and nothing else', [['Tea'], ['Pot'], ['Cups']], /^$/],
  ['where few have a price', [['Pot'], ['Cups'], tea], /^$/],
])('asks about names alone that may be headings or notes: %s', async (_, rows, question) => {
  const file = await writeRows(['Name', 'Sales price'], rows, false);
  const asked = await upload('products', file, '', '&asksFirst=true');
  expect(questionIn(asked.body) ?? '').toMatch(question);
  // Status 400 means that a question came back, and then no product may have been stored yet.
  if (asked.statusCode === 400) expect((await server.owner.post('product/list', {})).data).toEqual([]);
});

it('makes the groups of a plain list, and rounds prices, once the user has agreed', async () => {
  // The groups differ in how they name a level. “Drinks: cold” goes below Drinks, which the list
  // has as a group too, while “Oil: olive” stays one name, as there is no Oil. Juice, with a small
  // letter, joins Drinks.
  const rows = [
    ['Assam', 'Drinks: cold', 'Product', '6'],
    ['Tea', 'Drinks', 'Product', '2.5'],
    ['Repair', 'At home : Sinks', 'Service', '0.4'],
    ['Cup', 'Goods : Dishes', 'Product', '1000.4'],
    ['Juice', 'drinks', 'Product', '7'],
    ['Virgin', 'Oil: olive', 'Product', '8'],
    ['Ceylon', 'Drinks: hot', 'Product', '9'],
  ];
  const file = await writeRows(['Name', 'Group', 'Type', 'Price'], rows, false);
  const first = questionIn((await upload('products', file, '', '&asksFirst=true')).body)!;
  // The marks of all questions answered so far are joined by hyphens. The third upload has to
  // repeat those of the first question, as each request stands alone.
  const answers = (...texts: string[]) => `&asksFirst=${texts.flatMap(marksOfQuestion).join('-')}`;
  const second = questionIn((await upload('products', file, '', answers(first))).body)!;
  // The first question names the groups to be made and the second the prices that change
  // noticeably by rounding. 1000.4 becomes 1000 without being named.
  expect([first, second]).toEqual([
    expect.stringContaining(': Drinks: cold, Drinks, At home : Sinks, Oil: olive, Drinks: hot. '),
    expect.stringContaining(': 2.5, 0.4. '),
  ]);
  await upload('products', file, '', answers(first, second));
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  // The pattern cuts off the top category, up to the first “ : ”, so the test doesn't depend on
  // its name. Of the prices, 2.5 goes up to 3 and 0.4 down to 0.
  expect(data.map(({ category, salesPrice }: any) => [category.path.replace(/^.*? : /, ''), salesPrice])).toEqual([
    ['Drinks : cold', 6],
    ['Drinks', 3],
    ['At home : Sinks', 0],
    ['Dishes', 1000],
    ['Drinks', 7],
    ['Oil: olive', 8],
    ['Drinks : hot', 9],
  ]);
});

it('asks before it takes hidden rows, and before it leaves out other sheets, if the request wants it', async () => {
  const sheets = ['Tea', 'Ink'].map((name) => ({ titles: ['Name'], rows: [[name], ['Cup']] }));
  const files = unzipSync(await writeSheets(sheets, false));
  // Row 1 holds the titles and row 2 Tea, so row 3 is Cup, which becomes hidden in the first
  // sheet.
  const hidden = strFromU8(files['xl/worksheets/sheet1.xml']).replace('<row r="3"', '<row r="3" hidden="1"');
  const file = zipSync({ ...files, 'xl/worksheets/sheet1.xml': strToU8(hidden) });
  // Expects a question every time: the status is checked here, so a call that went through would
  // fail at once.
  const ask = async (asksFirst: string) => {
    const { statusCode, body } = await upload('products', file, '', `&asksFirst=${asksFirst}`);
    expect(statusCode).toBe(400);
    return questionIn(body)!;
  };
  // “true” agrees to nothing and brings the first question. Its mark alone then leads on to the
  // second, so questions come one at a time.
  const first = await ask('true');
  const second = await ask(marksOfQuestion(first)[0]);
  expect([first, second]).toEqual([
    expect.stringMatching(/^Hidden .*: 1\.$/),
    expect.stringMatching(/other sheet has/),
  ]);
  const answered = `&asksFirst=${[first, second].flatMap(marksOfQuestion).join('-')}`;
  // Two questions have been asked by now, and nothing may be stored before both are answered.
  expect((await server.owner.post('product/list', {})).data).toEqual([]);
  // With both marks the two rows of the open sheet are taken, the hidden one included, and Ink
  // from the other sheet is left out.
  expect((await upload('products', file, '', answered)).json()).toMatchObject([{ success: true }, { success: true }]);
});

// The note says that all amounts are in tomans. It raises a question when the title names no
// currency, but not when the title says rials. Euro 4 is a product and mustn't be mentioned as a
// note on money.
it.each([
  ['Sales price', /: (?!.*Euro).*تومان/],
  ['Sales price (rials)', /^$/],
])('asks about a note on other money below “%s”', async (title, question) => {
  const rows = [
    ['Euro 4', '2,000'],
    ['', 'تمامی مبالغ به تومان است'],
  ];
  const { body } = await upload('products', await writeRows(['Name', title], rows, false), '', '&asksFirst=true');
  expect(questionIn(body) ?? '').toMatch(question);
});

it('leaves out a note on other money, and asks about any other below contacts', async () => {
  // The last row says that the prices are in tomans. Without `asksFirst` nobody can be asked, so
  // it is dropped and the two goods are stored.
  const goods = [['Tea', '5'], ['Cup', '7'], ['قیمت‌ها به تومان است']];
  await upload('products', await writeRows(['Name', 'Sales price'], goods, false));
  expect((await server.owner.post('product/list', {})).data).toHaveLength(2);
  const people = [['Ali', '09120000001'], ['Reza', '09120000002'], ['Made in May']];
  const file = await writeRows(['Name', 'Mobile'], people, false);
  expect(questionIn((await upload('contacts', file, '', '&asksFirst=true')).body)).toContain('Made in May');
  expect((await server.owner.post('contact/list', {})).data).toEqual([]);
});

it('brings all mobiles of an exported contact back', async () => {
  const [category] = await server.owner.get(`category/list/${CategoryType.Contact}`);
  // The list of phones has an empty entry and a landline between the mobiles. Neither may reach
  // the Mobile column.
  const numbers = { mobile: '09120000001', phoneList: '09130000002,,02188776655,09140000003' };
  const { id } = await server.owner.post('contact/save', { displayName: 'Ali', category, ...numbers });
  await server.owner.post('contact/save', { displayName: 'Reza', category, mobile: '0912', phoneList: '021' });
  const [titles, ...rows] = textsOf(await exported(server.owner, 'export/contacts', {}));
  const place = titles.indexOf('Mobile');
  // Ali's three mobiles share one cell. Reza's 0912 is no full mobile, so it stands alone, as
  // `mobilesOf` leaves such a number without company.
  expect(rows.map((row) => row[place])).toEqual(['09120000001, 09130000002, 09140000003', '0912']);
  // Ali has to go first, or the upload would find him there and bring nothing back.
  await server.owner.post('contact/delete', [id]);
  await upload('contacts', await writeRows(titles, rows.slice(0, 1), false));
  const { data } = await server.owner.post('contact/list', { filter: ['displayName', '=', 'Ali'] });
  // The first number returns to `mobile` and the others to `phoneList`. The landline was never in
  // that cell, so it doesn't come back.
  expect(data).toMatchObject([{ mobile: '09120000001', phoneList: '09130000002,09140000003' }]);
});

it('keeps what somebody types below the example as text', async () => {
  const files = unzipSync(await sample('products'));
  const [sheet, styles] = ['worksheets/sheet1', 'styles'].map((name) => strFromU8(files[`xl/${name}.xml`]));
  const [titles] = await sampleRows('products');
  // A column's style is a place in the list of cell formats, and columns count from 1 in the XML,
  // hence the + 1.
  const column = new RegExp(`<col min="${titles.indexOf('Barcode') + 1}" style="(\\d+)"`).exec(sheet);
  const [, textFormat] = /numFmtId="(\d+)" formatCode="@"/.exec(styles)!;
  // Splitting at cellXfs passes over the similar entries that come before it. The first piece is
  // the rest of the opening tag and is dropped, so the places in the list agree with the style
  // numbers.
  const cellFormats = styles.split('<cellXfs')[1].split('<xf ').slice(1);
  // The format must be the one for text, written “@”. Otherwise a spreadsheet would turn a typed
  // barcode into a number and drop its leading zeros.
  expect(cellFormats[Number(column?.[1])]).toContain(`numFmtId="${textFormat}"`);
});

it('takes the columns by their titles, and begins with a new product as its editor does', async () => {
  // Rows that fail stand between rows that pass: a negative price, “65.000” which may mean 65 or
  // 65000, and dates where a code or a price belongs. An error value in a cell counts as empty, so
  // that row passes.
  const cells: SheetCell[][] = [
    ['میخ', { value: 5000 }, 'خدمات', ''],
    ['پیچ', '۱۲٬۰۰۰٫۵', '', '00777'],
    ['مهره', { value: -5 }, '', ''],
    ['گیره', '۶۵.۰۰۰', '', ''],
    ['واشر', '', '', { value: new Date('2026-03-04'), format: 'yyyy-mm-dd' }],
    ['رزوه', { value: new Date('2026-05-12'), format: 'yyyy-mm-dd' }, '', ''],
    ['فنر', '', '', '#N/A'],
    // Only services have this category.
    ['نصب', '', '', '', 'خدمات'],
    ['دکمه', '', 'خدمات', '', 'کالاها : خرازی'],
  ];
  // The titles mix Persian and English, one has a blank in front and one names the currency. All
  // must still find their columns.
  const titles = ['نام', 'قیمت فروش (ریال)', ' نوع', 'Product code', 'دسته‌بندی'];
  expect((await upload('products', await writeRows(titles, cells, true))).json()).toMatchObject([
    { success: true },
    { success: true },
    { success: false, message: expect.stringContaining('Sales price') },
    { success: false, message: expect.stringContaining('“65.000”') },
    { success: false, message: expect.stringContaining('“Product code” into a date') },
    { success: false, message: expect.stringContaining('“2026-05-12”') },
    { success: true },
    { success: true },
    { success: false, message: expect.stringMatching(/does not fit.*“خدمات”/) },
  ]);
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  // What a new product has when the sheet says nothing of it, expected of every row that passed.
  const begun = { mainUnit: 'pcs', salesTaxable: true, salesTax: 10, purchaseTaxable: true, purchaseTax: 10 };
  expect(data).toMatchObject([
    { ...begun, name: 'میخ', salesPrice: 5000, productType: ProductType.Service, category: { name: 'خدمات' } },
    { ...begun, name: 'پیچ', salesPrice: 12001, productType: ProductType.Product, productCode: '00777' },
    { ...begun, name: 'فنر', productCode: '' },
    { ...begun, name: 'نصب', productType: ProductType.Service },
  ]);
});

it('takes the tax of products as percentages, and back from the list that it goes out with', async () => {
  // A zero means untaxed, an empty cell leaves the default of 10, and 0.03 shown as a percentage
  // is 3. The last row answers with the Persian words for has and has not. 1250 can't be a
  // percentage and is refused.
  const rows = [
    ['نان', { value: 0 }, ''],
    ['کتاب', '۹٪', { value: 0.03, format: '0%' }],
    ['چای', { value: 1250 }, ''],
    ['شیر', 'دارد', 'ندارد'],
  ];
  const titles = ['Name', 'Sales tax', 'مالیات خرید'];
  expect((await upload('products', await writeRows(titles, rows, true))).json()).toMatchObject([
    { success: true },
    { success: true },
    { success: false, message: expect.stringContaining('“1250”') },
    { success: true },
  ]);
  const { data } = await server.owner.post('product/list', { sort: [{ selector: 'code' }] });
  expect(data).toMatchObject([
    { salesTaxable: false, purchaseTaxable: true, purchaseTax: 10 },
    { salesTaxable: true, salesTax: 9, purchaseTax: 3 },
    { salesTaxable: true, salesTax: 10, purchaseTaxable: false },
  ]);
  // The book is set to untaxed while its rate of 9 is sent along. The export has to show 0 for it,
  // or reading that list back would make it taxable again.
  await server.owner.post('product/save', { ...data[1], salesTaxable: false });
  const [heads, ...listed] = await exported(server.owner, 'export/products', {});
  const tax = heads.indexOf('Sales tax');
  expect(listed.map((row) => row[tax])).toEqual([0, 0, 10]);
});

it('takes the titles that people write, and a name that stands in two columns', async () => {
  // A dash as the sales price gives 0, and the word for exempt in the tax column gives a tax of 0.
  const goods = await writeRows(
    ['ردیف', 'شرح کالا', 'واحد اندازه‌گیری', 'قیمت خرید', 'قیمت فروش', 'مالیات فروش', 'توضیحات'],
    [['۱', 'پیچ', 'بسته', '۱۲۰۰', '-', 'معاف', 'گالوانیزه']],
    true,
  );
  // First and last name together make the display name. The second row repeats the first without
  // its national ID and so counts as there, and the third has just a company, which then serves as
  // the name.
  const people = [
    ['سارا', 'احمدی', '', '0012345679'],
    ['سارا', 'احمدی', '', ''],
    ['', '', 'فولاد پارس', ''],
  ];
  const contacts = await writeRows(['نام', 'نام خانوادگی', 'شرکت', 'کد ملی'], people, true);
  const done = [await upload('products', goods), await upload('contacts', contacts)].map((answer) =>
    answer.json().map(({ success }: any) => success),
  );
  expect(done).toEqual([[true], [true, false, true]]);
  // Sorted downwards by code, the newest comes first: the company stands before Sara.
  const sort = [{ selector: 'code', desc: true }];
  const [product, contact] = await Promise.all(
    ['product', 'contact'].map(async (kind) => (await server.owner.post(`${kind}/list`, { sort })).data),
  );
  expect(product[0]).toMatchObject({
    name: 'پیچ',
    mainUnit: 'بسته',
    purchaseCost: 1200,
    salesPrice: 0,
    salesTax: 0,
    description: 'گالوانیزه',
  });
  expect(contact).toMatchObject([
    { displayName: 'فولاد پارس' },
    { displayName: 'سارا احمدی', nationalCode: '0012345679' },
  ]);
});

it('takes the short titles of a list, and passes over its stock and the numbers of its columns', async () => {
  const goods = await writeRows(
    ['Name', 'Price', 'Cost', 'موجودی', 'Item no.', 'Description', 'Reorder level'],
    [[...'1234567'], ['Tea', '5', '4', '12', 'T-1', 'Hot', '3']],
    false,
  );
  const people = await writeRows(
    ['نام و نام خانوادگی', 'Date of birth', 'سقف اعتبار'],
    [['سارا احمدی', '1370.05.12 00:00:00', '900']],
    true,
  );
  await upload('products', goods);
  await upload('contacts', people);
  expect((await server.owner.post('product/list', {})).data).toMatchObject([
    { name: 'Tea', salesPrice: 5, purchaseCost: 4, productCode: 'T-1', description: 'Hot', reorderPoint: 3 },
  ]);
  const [sara] = (await server.owner.post('contact/list', {})).data;
  expect(sara).toMatchObject({ displayName: 'سارا احمدی', birthDate: '1991-08-03T00:00:00', contactCredit: 900 });
});

// The same three values and an empty group go under various titles, and the record shows where
// they landed. A contact's code is the accounting code, filled up to 000007, but a product's code
// goes to `productCode` and stays 7.
it.each([
  ['contact', 'نام مشتری | کد مشتری | شماره تلفن | گروه مشتری', { displayName: 'Mina', code: '000007', phone: '021' }],
  ['contact', 'Customer name | Customer code | Phone number | Customer group', { displayName: 'Mina', code: '000007' }],
  ['contact', 'Name | Zip code | شماره تماس | Group', { displayName: 'Mina', postalCode: '7', phone: '021' }],
  ['product', 'نام محصول | کد محصول | توضیحات | گروه محصول', { name: 'Mina', productCode: '7' }],
  ['product', 'Product name | Product code | Description | Product group', { name: 'Mina', productCode: '7' }],
])('knows a %s’s columns %s', async (kind, titles, record) => {
  await upload(`${kind}s`, await writeRows(titles.split(' | '), [['Mina', '7', '021', '']], false));
  expect((await server.owner.post(`${kind}/list`, {})).data).toMatchObject([record]);
});

it('tells of a national code that another contact has, unless the row has a code of its own', async () => {
  // Ali's ID is written as a number and so lacks its two leading zeros; 84575948 has to be
  // recognised as 0084575948.
  const rows = [
    ['Ali Karimi', '84575948', '11'],
    ['Karimi, Ali', '0084575948', ''],
    ['Steel, branch 2', '0084575948', '12'],
    ['Sara', '0000000000', ''],
    ['Reza', '0000000000', ''],
  ].map(([name, id, code]) => [name, name === 'Ali Karimi' ? { value: Number(id), format: '0' } : id, code]);
  const file = await writeRows(['Name', 'National ID', 'Accounting code'], rows, false);
  const answer: { success: boolean; message?: string }[] = (await upload('contacts', file)).json();
  const told = expect.stringContaining('0084575948 belongs to “');
  // Just the second row is stopped, having the same ID and no code. The branch has the ID too, but
  // its code 12 says that a separate contact is meant.
  expect(answer.map(({ message }) => message)).toEqual([undefined, told, undefined, undefined, undefined]);
});

it('restores the zeros of numbers whose length is known', async () => {
  // As numbers these have lost their zeros. A mobile and a landline have eleven digits and a
  // national ID ten, so one or two zeros are put back. A fax number of four digits fits no known
  // length and stays 1234.
  const row = [{ value: 9121112233 }, { value: 12345679 }, { value: 2144556677 }, { value: 1234 }].map((cell) => ({
    ...cell,
    format: '0',
  }));
  const file = await writeRows(['Display name', 'Mobile', 'National ID', 'Phone', 'Fax'], [['Zeros', ...row]], false);
  expect((await upload('contacts', file)).json()).toEqual([{ index: 1, success: true }]);
  const { data } = await server.owner.post('contact/list', { filter: ['displayName', '=', 'Zeros'] });
  expect(data).toMatchObject([
    { mobile: '09121112233', nationalCode: '0012345679', phone: '02144556677', fax: '1234' },
  ]);
});

it.each([
  ['products', { name: 'Drill', barcode: '1;2', taxId: '0042', active: false, salesPrice: 7, description: 'Loud' }],
  [
    'contacts',
    {
      displayName: 'Round',
      isVendor: true,
      mobile: '0912',
      state: '8',
      birthDate: '1991-08-03T00:00:00',
      membershipDate: null,
    },
  ],
])('reads exported %s in another business, with their categories', async (path, record) => {
  const kind = path.slice(0, -1);
  const type = kind === 'product' ? CategoryType.Product : CategoryType.Contact;
  const [top] = await server.owner.get(`category/list/${type}`);
  // The colon in this name has no blank before it, so it mustn't be read as the mark of a level
  // when the path comes back from the file.
  const category = await server.owner.post(`category/save/${type}`, { name: 'Tools: by hand', parentId: top.id });
  const { id, code } = await server.owner.post(`${kind}/save`, { ...record, category });
  const file = await server.owner.send('POST', `export/${path}`, { idList: [id] });
  // The other business, made in English, has neither the record nor its category.
  await server.owner.send('DELETE', `${kind}/delete/${id}`);
  // The category can be deleted only after the record that uses it, so the order of the two
  // deletions matters.
  await server.owner.send('DELETE', `category/delete/${type}/${category.id}`);
  const name = kind === 'product' ? 'Products' : 'Contacts';
  // The file still has the Persian name of the top category in its path. After this change the
  // import must see that the English one is meant, and make just the category below it.
  await server.owner.post(`category/save/${type}`, { ...top, name });
  expect((await upload(path, file.rawPayload)).json()).toEqual([{ index: 1, success: true }]);
  const { data } = await server.owner.post(`${kind}/list`, { filter: ['code', '=', code] });
  // The whole record has to come back as it was, with its old code, under which it is looked up,
  // and its category made anew.
  expect(data).toMatchObject([{ ...record, category: { path: `${name} : Tools: by hand` } }]);
});

// Here the whole file is refused with status 400, not single rows. The cases on money show that
// just plain rials pass: tomans, thousands and the rial of Oman would each store wrong amounts
// without anybody noticing.
it.each([
  ['without titles', ['Hammer', '5000'], [['Nail', '10']], '«Hammer» «5000»'],
  ['with a title twice', ['Name', 'Product name'], [['Nail', 'Hammer']], '«Product name»'],
  ['without rows', ['Name'], [], 'Import-Without-Rows'],
  ['in tomans', ['Name', 'Sales price (tomans)'], [['Nail', '10']], 'not in rials'],
  ['in rials of another land', ['Name', 'قیمت فروش (ریال عمان)'], [['Nail', '10']], 'not in rials'],
  ['in thousands', ['Name', 'Purchase cost (هزار ریال)'], [['Nail', '10']], 'not in rials'],
])('refuses a sheet %s', async (_, titles, rows, text) => {
  const answer = await upload('products', await writeRows(titles, rows, false));
  expect([answer.statusCode, answer.body]).toEqual([400, expect.stringContaining(text)]);
});

// The open sheet is either wholly empty or has its title alone. In both cases the answer points to
// the second sheet, which has a row, instead of just saying that there is nothing to import.
it.each([[[]], [['Name']]])(
  'tells of other sheets where the open one has no rows below the titles %j',
  async (titles) => {
    const sheets = [
      { titles, rows: [] },
      { titles: ['Name'], rows: [['Ink']] },
    ];
    const answer = await upload('products', await writeSheets(sheets, false));
    expect([answer.statusCode, answer.body]).toEqual([400, expect.stringContaining('1 other sheet has data')]);
  },
);

/** The sample of contacts with one more row, written as a workbook holds it. */
async function withRow(row: string, change: (files: Record<string, Uint8Array>) => void = () => {}) {
  const files = unzipSync(await sample('contacts'));
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml']);
  // The row goes in as the last one of the sheet, so its number has to be above those of the
  // titles and the example, that is 3 or more. `change` can then alter other parts before the
  // workbook is packed again.
  files['xl/worksheets/sheet1.xml'] = strToU8(sheet.replace('</sheetData>', `${row}</sheetData>`));
  change(files);
  return zipSync(files);
}

it('refuses a tiny sheet whose last cell stands for billions of empty ones', { timeout: 60_000 }, async () => {
  // XFD1048576 is the last cell that a sheet can have. Filling up to it would make 16,384 columns
  // by 1,048,576 rows, about 17 billion cells, so the size must be judged before empty cells are
  // built.
  const answer = await upload('contacts', await withRow('<row r="1048576"><c r="XFD1048576"><v>1</v></c></row>'));
  expect([answer.statusCode, answer.body]).toEqual([400, 'File-Is-Too-Large']);
});

it.each([
  ['1e20', { success: false, message: 'Birthday is not a valid date.' }],
  ['-193500', { success: true }, '1991-06-08T00:00:00'], // 1370-03-18, as programs write a solar date.
])('reads the date cell %s of a birthday', async (value, done, birthDate?: string) => {
  const [titles] = await sampleRows('contacts');
  const place = titles.indexOf('Birthday');
  // Turns the place of a column into its letters, for up to 52 columns: 3 gives D, and 27 gives
  // AB.
  const column = (place < 26 ? '' : 'A') + String.fromCharCode(65 + (place % 26));
  const row = `<row r="3"><c r="B3"><v>7</v></c><c r="${column}3" s="0"><v>${value}</v></c></row>`;
  // The workbook's styles are replaced by a single one with the date format 14. The cell with
  // style 0 is thus read as a date, though it holds a bare number.
  const allDates = '<styleSheet><cellXfs><xf numFmtId="14"/></cellXfs></styleSheet>';
  const answer = await upload('contacts', await withRow(row, (files) => (files['xl/styles.xml'] = strToU8(allDates))));
  // The first answer is for the sample's own row, so the added row is the second.
  expect(answer.json()[1]).toEqual({ index: 2, ...done });
  const { data } = await server.owner.post('contact/list', { filter: ['displayName', '=', '7'] });
  // The refused row may leave no contact behind, so the list is empty where no birthday is
  // expected.
  expect(data.map((one: any) => one.birthDate)).toEqual(birthDate ? [birthDate] : []);
});

// A solar year has no thirteenth month and its seventh month has 30 days, so two of these days
// don't exist. The third has its year last, an order that isn't accepted.
it.each(['1370/13/01', '1370-07-31', '12/05/1370'])('refuses the row of a birthday on %s', async (birthday) => {
  const [titles, example] = (await sampleRows('contacts')) as string[][];
  const row = example.map((cell) => cell ?? '').with(titles.indexOf('Birthday'), birthday);
  const answer = await upload('contacts', await writeRows(titles, [row], false));
  // The message has to name the column and show a date in a form that would be taken.
  const message = expect.stringMatching(/is no date .*“Birthday”.* 1991-08-03/);
  expect(answer.json()).toEqual([{ index: 1, success: false, message }]);
});

it.each([
  ['no workbook', new TextEncoder().encode('code,name'), 'Not-A-Spreadsheet'],
  [
    'a small file that unpacks to a huge one',
    zipSync({ a: new Uint8Array(51 * 1024 * 1024) }, { level: 1 }),
    'File-Is-Too-Large',
  ],
])('refuses %s', async (_, file, text) => {
  const answer = await upload('products', file);
  expect([answer.statusCode, answer.body]).toEqual([400, text]);
});
