import { afterAll, beforeAll, expect, it } from 'vitest';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { readRows, writeRows } from '../../print/sheet';
import { testServer, type TestServer } from '../../testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

const sample = async (name: string) => (await server.app.inject(`/api/bdata/template/en/${name}-excel`)).rawPayload;

async function upload(path: string, file: Uint8Array) {
  const body = new FormData();
  body.append('file', new Blob([file as BlobPart]), 'rows.xlsx');
  const request = new Request('http://localhost', { method: 'POST', body });
  const payload = Buffer.from(await request.arrayBuffer());
  const headers = { ...server.owner.headers, language: 'en', 'content-type': request.headers.get('content-type')! };
  return server.app.inject({ method: 'POST', url: `/api/import/${path}`, headers, payload });
}

it('imports what the sample file holds, row by row, and says why a row failed', async () => {
  const [titles, example] = (await readRows(await sample('contacts'))) as string[][];
  const empty = titles.map(() => '');
  const solar = example.with(titles.indexOf('Birthday'), '۱۳۷۰/۰۵/۱۲');
  const lost = example.with(titles.indexOf('Category'), 'Nowhere');
  const rows = [example, empty, solar, lost, empty.with(titles.indexOf('Mobile'), '0912')].map((row) =>
    row.map((cell) => String(cell ?? '')),
  );
  const answer = await upload('contacts', await writeRows(titles, rows, false));
  expect(answer.json()).toEqual([
    { index: 0, success: true },
    { index: 2, success: true },
    { index: 3, success: false, message: expect.stringContaining('category') },
    { index: 4, success: false, message: 'Display name is required.' },
  ]);
  const { data } = await server.owner.post('contact/list', { sort: [{ selector: 'code' }] });
  expect(data).toMatchObject([
    { code: '000001', displayName: 'Sara Ahmadi', isCustomer: true, isVendor: false, birthDate: '1991-08-03T00:00:00' },
    { code: '000002', birthDate: '1991-08-03T00:00:00' },
  ]);

  expect((await upload('products', await sample('products'))).json()).toEqual([{ index: 0, success: true }]);
});

/** The sample of contacts with one more row, written as a workbook holds it. */
async function withRow(row: string, change: (files: Record<string, Uint8Array>) => void = () => {}) {
  const files = unzipSync(await sample('contacts'));
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml']);
  files['xl/worksheets/sheet1.xml'] = strToU8(sheet.replace('</sheetData>', `${row}</sheetData>`));
  change(files);
  return zipSync(files);
}

it('refuses a tiny sheet whose last cell stands for billions of empty ones', { timeout: 60_000 }, async () => {
  const answer = await upload('contacts', await withRow('<row r="1048576"><c r="XFD1048576"><v>1</v></c></row>'));
  expect([answer.statusCode, answer.body]).toEqual([400, 'File-Is-Too-Large']);
});

it('refuses the row of a date beyond all calendars', async () => {
  const row = '<row r="3"><c r="B3"><v>7</v></c><c r="Y3" s="0"><v>1e20</v></c></row>';
  const allDates = '<styleSheet><cellXfs><xf numFmtId="14"/></cellXfs></styleSheet>';
  const answer = await upload('contacts', await withRow(row, (files) => (files['xl/styles.xml'] = strToU8(allDates))));
  expect(answer.json()[1]).toEqual({ index: 1, success: false, message: 'Birthday is not a valid date.' });
});

it.each(['1370/13/01', '1370-07-31', '12/05/1370'])('refuses the row of a birthday on %s', async (birthday) => {
  const [titles, example] = (await readRows(await sample('contacts'))) as string[][];
  const row = example.map((cell) => cell ?? '').with(titles.indexOf('Birthday'), birthday);
  const answer = await upload('contacts', await writeRows(titles, [row], false));
  expect(answer.json()).toEqual([{ index: 0, success: false, message: 'Birthday is not a valid date.' }]);
});

it.each([
  ['no workbook', new TextEncoder().encode('code,name'), 'Invalid-Data'],
  [
    'a small file that unpacks to a huge one',
    zipSync({ a: new Uint8Array(51 * 1024 * 1024) }, { level: 1 }),
    'File-Is-Too-Large',
  ],
])('refuses %s', async (_, file, text) => {
  const answer = await upload('products', file);
  expect([answer.statusCode, answer.body]).toEqual([400, text]);
});
