/*
 * Checks the reading of workbooks by round trips: writeSheets makes a real workbook, some tests
 * edit its XML into what other programs may leave there, and readSheet reads the result. The edits
 * are plain text replacements, which change nothing when their pattern is absent, so they depend
 * on the writer's exact markup. Titles take row 1, so the first row of data is row 2 in the XML
 * but index 1 in the rows that are read.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, it } from 'vitest';
import { readSheet, writeSheets } from './sheet';

const rowsIn = async (files: Record<string, Uint8Array>) => (await readSheet(Buffer.from(zipSync(files)))).rows;

it('reads the sheet that was open, with what its cells show where they hold something else', async () => {
  // The quoted percent sign is mere text and doesn't scale: 0.07 with `0%` reads as "7%", but
  // 0.125 stays 0.125 and gets the sign behind it.
  const rows = [
    [
      { value: 0.07, format: '0%' },
      { value: 0.125, format: '0.0"%"' },
    ],
  ];
  const sheets = [
    { titles: ['First'], rows: [] },
    { titles: ['Share', 'Part'], rows },
  ];
  const files = unzipSync(await writeSheets(sheets, true));
  // A string pattern replaces its first match only. The result goes back into `files`, so later
  // changes build on earlier ones.
  const change = (name: string, from: string | RegExp, to: string) =>
    (files[name] = strToU8(strFromU8(files[name]).replace(from, to)));
  // Tabs count from 0, so 1 opens the second sheet.
  change('xl/workbook.xml', '<sheets>', '<bookViews><workbookView activeTab="1"/></bookViews><sheets>');
  // An error reads as its own text. B3 has a formula without a stored result, which must not pass
  // for an empty cell.
  const failed = '<c r="A3" t="e"><f>1/0</f><v>#DIV/0!</v></c><c r="B3"><f>A2*2</f><v></v></c>';
  const empty = '<c r="A4" t="str"><f>""</f><v></v></c><c r="B4"><f>2*2</f><v>4</v></c>';
  // Direction marks go only where a cell has no letter: "0012" loses them and keeps its zeros,
  // "A4" keeps its mark.
  const marked = '<c r="A5" t="str"><v>\u202a0012\u202c</v></c><c r="B5" t="str"><v>\u200eA4</v></c>';
  change(
    'xl/worksheets/sheet2.xml',
    '</sheetData>',
    `<row r="3">${failed}</row><row r="4">${empty}</row><row r="5">${marked}</row></sheetData>`,
  );
  expect(await rowsIn(files)).toEqual([
    ['Share', 'Part'],
    ['7%', '0.125 %'],
    ['#DIV/0!', '#CALC!'],
    [null, 4],
    ['0012', '\u200eA4'],
  ]);
  // With no tab named and the first sheet hidden, the second must still be found.
  change('xl/workbook.xml', 'activeTab="1"', '');
  change('xl/workbook.xml', '<sheet ', '<sheet state="hidden" ');
  expect((await rowsIn(files))[0]).toEqual(['Share', 'Part']);
});

it('reads a sheet whose cells don’t say where they stand, behind a chart that was open', async () => {
  const files = unzipSync(await writeSheets([{ titles: ['Code', 'Name'], rows: [['7', '', 'Tea']] }], false));
  const change = (name: string, from: string | RegExp, to: string) =>
    (files[name] = strToU8(strFromU8(files[name]).replace(from, to)));
  // C2 keeps its address, so "Tea" must land in the third column although the cells before it have
  // none.
  change('xl/worksheets/sheet1.xml', /(?<=<c) r="(?!C)\w+"/g, '');
  change('xl/workbook.xml', '<sheets>', '<sheets><sheet name="Chart" sheetId="9" r:id="chart"/>');
  const chart = '<Relationship Id="chart" Type="chartsheet" Target="chartsheets/sheet1.xml"/>';
  change('xl/_rels/workbook.xml.rels', '</Relationships>', `${chart}</Relationships>`);
  expect(await rowsIn(files)).toEqual([
    ['Code', 'Name', null],
    ['7', null, 'Tea'],
  ]);
});

// With `,,` the stored 2,100,000 is already the full amount, so the word for million is dropped;
// 2.1 needs it. `_%` and `_€` only leave a gap and name no unit.
it.each([
  ['a currency that the format names', 125_000, '#,##0 "تومان"', '125000 تومان'],
  ['the same as programs write it', 150, '[$€-407] #,##0.00', '150 €'],
  ['a multiple', 2.1, '0.0" میلیون"', '2.1 میلیون'],
  ['a multiple for which the digits are left out', 2_100_000, '0.0,," میلیون"', 2_100_000],
  ['a code of so many digits', 7, '"PN-"000', 'PN-007'],
  ['a language, which says nothing', 12, '[$-429]#,##0', 12],
  ['what is counted, which may be another unit', 12, '#,##0 "بسته"', '12 بسته'],
  ['three decimals, which nobody has typed', 2.125, '0.000" kg"', '2.1250 kg'],
  ['a gap as wide as a percent sign', 0.5, '#,##0.00_%_);(#,##0.00)_%', 0.5],
  ['gaps as wide as a currency', 12, '_-* #,##0.00\\ _€_-', 12],
  ['a month', 46_000, 'd" of "mmmm', expect.any(Date)],
])('reads a number with %s', async (_, value, format, read) => {
  const files = unzipSync(await writeSheets([{ titles: ['Price'], rows: [[{ value, format }]] }], false));
  expect((await rowsIn(files))[1]).toEqual([read]);
});

it('repeats what is merged over several rows, and marks a number, which may be that of all together', async () => {
  // Row 4 stays empty although A2:A5 spans it, and "Cubes" in row 6 lies below every merge.
  const rows = [
    ['Kilo', { value: 30 }, '250 pcs'],
    ['', '', '', 'Brown'],
    [],
    ['', '', '', 'White'],
    ['', '', '', 'Cubes'],
  ];
  const files = unzipSync(await writeSheets([{ titles: ['Unit', 'Discount', 'Tax', 'Name'], rows }], false));
  const merged = ['A2:A5', 'B2:B3', 'C2:C3', 'D2:E3'].map((ref) => `<mergeCell ref="${ref}"/>`).join('');
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml']);
  const changed = sheet.replace('</sheetData>', `</sheetData><mergeCells>${merged}</mergeCells>`);
  files['xl/worksheets/sheet1.xml'] = strToU8(changed);
  const read = await readSheet(Buffer.from(zipSync(files)));
  // Only D2:E3 crosses columns. Rows count from 1 and columns from 0, so D is 3.
  expect(read.wide).toEqual([{ row: 2, column: 3, lastColumn: 4, lastRow: 3 }]);
  expect(read.rows.slice(1)).toEqual([
    ['Kilo', 30, '250 pcs', null],
    ['Kilo', '#MERGED!30', '#MERGED!"250 pcs"', 'Brown'],
    [null, null, null, null],
    ['Kilo', null, null, 'White'],
    [null, null, null, 'Cubes'],
  ]);
});

it('tells what is hidden or crossed out, and how many other sheets have something in them', async () => {
  const titles = ['Code', 'Name', 'Note'];
  const sheets = [
    { titles, rows: [['1'], ['2'], ['3'], ['4', 'Tea']] },
    { titles, rows: [] },
    { titles: [], rows: [] },
  ];
  const files = unzipSync(await writeSheets(sheets, false));
  // Row 4 has nothing but its struck code and counts as hidden; row 5 also has "Tea" and doesn't.
  // The hidden columns run to 16384, but are told only as far as the titles go.
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml'])
    .replace('<row r="3"', '<row r="3" hidden="1"')
    .replace(/<c r="A[45]"/g, '$& s="1"')
    .replace(/<cols>.*<\/cols>/, '<cols><col min="1" max="1"/><col min="2" max="16384" width="9" hidden="1"/></cols>');
  files['xl/worksheets/sheet1.xml'] = strToU8(sheet);
  // The titles' font crosses out now; of the last row only the code is struck.
  files['xl/styles.xml'] = strToU8(strFromU8(files['xl/styles.xml']).replace('<b/>', '<strike/>'));
  const read = await readSheet(Buffer.from(zipSync(files)));
  expect(read).toMatchObject({ hidden: [3, 1, 4], hiddenColumns: [1, 2], leftOut: 1 });
});

it('keeps the lines of a text apart that comes from a word processor', async () => {
  // The writer turns line ends into \n before it drops other control characters; otherwise "one"
  // and "two" would run together.
  const note = 'one\vtwo\r\nthree\rfour\u0007';
  const { rows } = await readSheet(await writeSheets([{ titles: ['Note'], rows: [[note]] }], false));
  expect(rows[1]).toEqual(['one\ntwo\nthree\nfour']);
});
