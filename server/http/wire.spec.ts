/*
 * Sends requests through the complete HTTP layer to one test server and checks what a client gets
 * back: status, content type, text and packing. The first tests provoke refusals, from a right
 * lost halfway to bodies that handlers can't digest and a full disk; the last ones check a sorted
 * list and packed answers. The tests share the server and its database, so one that restricts
 * either must lift that again before it ends.
 */
import { PassThrough } from 'node:stream';
import { brotliDecompressSync, gunzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { Permission } from '../../common/permission';
import { emptyBusiness } from '../store/business';
import { testServer, testYear, type TestServer } from '../testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

const multipart = 'multipart/form-data; boundary=b';
/**
 * The closing boundary is left out on purpose: a test that needs a complete upload adds it, and
 * the others send a body that breaks off.
 */
const filePart = '--b\r\nContent-Disposition: form-data; name="file"; filename="a.xlsx"\r\n\r\nabc';

it.each([
  ['bank/save', Permission.Bank_Save, 'application/json', '{"name": "Late", "currency": "IRR"}'],
  ['import/contacts', Permission.Contact_Excel_Import, multipart, `${filePart}\r\n--b--\r\n`],
])('refuses %s of a member who was removed while the body was on its way', async (path, right, type, body) => {
  const { headers, userId } = server.member(right);
  // The body is still open, so this call can only come from the check in `preParsing`. Without
  // waiting for it, the membership could be gone before the first check, and the second one in the
  // handler would go untested.
  const entered = vi.spyOn(server.services.businesses, 'open');
  const payload = new PassThrough();
  const request = { method: 'POST', url: `/api/${path}`, headers: { ...headers, 'content-type': type } } as const;
  // Not awaited yet: the answer can't come before `payload.end`.
  const answer = Promise.resolve(server.app.inject({ ...request, payload }));
  await vi.waitFor(() => expect(entered).toHaveBeenCalled());
  entered.mockRestore();
  server.services.accounts.run('DELETE FROM membership WHERE userId = ?', userId);
  payload.end(body);
  expect(await answer).toMatchObject({ statusCode: 401, body: 'Object-Access-Denied' });
});

it('says of a record that is too large nothing about a file', async () => {
  const { headers } = server.owner;
  // 20 MB exceeds the 8 MB that a call without upload may take at most. Fastify's 413 becomes a
  // 400, and the text depends on the content type, here JSON.
  const payload = { name: 'x'.repeat(20 * 1024 * 1024) };
  const answer = await server.app.inject({ method: 'POST', url: '/api/bank/save', headers, payload });
  expect([answer.statusCode, answer.body]).toEqual([400, 'Data-Too-Large']);
});

/** An object that can't be turned into a text or number. */
const object = { toString: 1, valueOf: 1 };
/**
 * `isTrap` has to go down to level 3 for this one: body 0, `items` 1, the item 2, `type` 3.
 */
const opened = { itemType: 1, items: [{ balance: 1, currencyRate: 1, type: object }] };
/** A list nested too deep for recursive functions. */
const pit = JSON.parse(`${'['.repeat(300)}${']'.repeat(300)}`);
const document = { id: 0, dateTime: '2026-05-01T00:00:00', transactions: [] };
const lastDay = { ...testYear, endDate: '9999-12-31T00:00:00', allowEditOpeningBalance: true };

// A fault without a status of its own would end as 500, so 400 shows that each was foreseen.
// `constructor` exists on every plain object, 1e19 is beyond a 64-bit integer, and `pit` passes
// the 200 levels allowed. The multipart cases lack the closing boundary or the boundary parameter,
// and `%` alone is no valid escape.
it.each<[string, unknown, string?]>([
  ['product/find', { field: 'constructor', value: '1' }],
  ['document/save', { ...document, number: 0.5 }],
  ['document/save', { ...document, number: 1e-320 }],
  ['document/save', { ...document, status: 0.5 }],
  ['document/save', { ...document, currencyConversionTable: { items: [{ from: object, to: 'IRR', rate: 2 }] } }],
  ['contact/list', { skip: 1e19 }],
  ['contact/list', { filter: ['code', '=', object] }],
  ['setting/getTaxCities', { filter: ['name', 'between', [object, 'z']] }],
  ['setting/getTaxCities2', { provinceCode: object, loadOptions: {} }],
  ['bank/save', { id: object, name: 'Bank', currency: 'IRR' }],
  ['openingBalance/update', opened],
  ['dashboard/save', [{ id: pit }]],
  ['financialYear/updateSetting', lastDay],
  [
    'business/create',
    { business: { ...emptyBusiness, name: 'N', legalName: 'N' }, financialYear: lastDay, defaultLanguage: 'fa' },
  ],
  ['import/contacts', filePart, multipart],
  ['import/contacts', filePart, 'multipart/form-data'],
  ['bank/%', {}],
])('answers a plain 400 to %s with %j', async (path, body, type = 'application/json') => {
  const { statusCode, headers } = await server.owner.send('POST', path, body, { 'content-type': type });
  expect([statusCode, headers['content-type']]).toEqual([400, 'text/plain; charset=utf-8']);
});

it('says that the disk is full, and goes on when it has room again', async () => {
  const { db, owner } = server;
  const save = () => owner.send('POST', 'bank/save', { name: 'Bank', currency: 'IRR', note: 'x'.repeat(200) });
  // SQLite doesn't go below the present size, so 1 means that the file can't grow. Saves may still
  // succeed while its pages have room, hence the loop.
  db.exec('PRAGMA max_page_count = 1');
  let answer = await save();
  for (let saved = 0; saved < 500 && answer.statusCode === 200; saved++) answer = await save();
  expect(answer).toMatchObject({ statusCode: 400, body: 'Disk-Is-Full' });
  // Later tests write to the same database, so the limit has to go.
  db.exec('PRAGMA max_page_count = 4294967294');
  expect((await save()).statusCode).toBe(200);
});

it('tells whoever presses a button on one of its own pages on a page what went wrong', async () => {
  const press = (accept: string) =>
    server.app.inject({ method: 'POST', url: '/api/payment/none/paid?language=en', headers: { accept } });
  expect(await press('*/*')).toMatchObject({ statusCode: 404, body: 'Invalid-Key' });
  const { statusCode, headers, body } = await press('text/html,application/xhtml+xml,application/xml;q=0.9');
  expect([statusCode, headers['content-type']]).toEqual([404, 'text/html; charset=utf-8']);
  expect(body).toContain('This link is no longer valid. Ask for a new one.');
  // The address loses its last segment and keeps its query: `/api/payment/none/paid?language=en`
  // leads back to `/api/payment/none?language=en`.
  expect(body).toContain('href="/api/payment/none?language=en"');
});

it('sorts products by their quantity', async () => {
  // Holds only as long as no earlier test has saved a product.
  expect(await server.owner.post('product/list', { sort: [{ selector: 'quantity' }] })).toEqual({ data: [] });
});

const wholeYear = { start: testYear.startDate, end: testYear.endDate, projectId: 0 };
const documents = { includeOpeningDocument: true, includeClosingDocument: true, afterClosingTemporaryAccounts: false };

// Where both are accepted, `br` goes before `gzip`. Answers under 10,000 bytes are never packed,
// so these calls must have long ones.
it.each([
  ['GET', 'account/list', undefined, 'gzip, deflate', 'gzip', gunzipSync],
  ['POST', 'report/getTrialBalance', { ...wholeYear, ...documents }, 'gzip, deflate, br', 'br', brotliDecompressSync],
] as const)('packs the long answer of %s %s', async (method, path, body, accepted, encoding, unpack) => {
  const plain = await server.owner.send(method, path, body);
  const packed = await server.owner.send(method, path, body, { 'accept-encoding': accepted });
  expect(packed.headers['content-encoding']).toBe(encoding);
  expect(packed.rawPayload.length).toBeLessThan(plain.rawPayload.length / 3);
  expect(String(unpack(packed.rawPayload))).toBe(plain.body);
});
