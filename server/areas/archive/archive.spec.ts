/*
 * Drives the archive calls over HTTP against a test server and checks uploading, listing, serving,
 * deleting, limits and backups of attached files. Uploads go through a hand-built multipart form,
 * and the id and addresses in the answer are what the later steps fetch or delete. Server and
 * business are shared by the whole run, so used space is compared with a reading taken beforehand,
 * while a new bank before each test keeps the lists of one record apart. Where calls can't bring
 * about a state quickly, a test changes the folder or the database directly.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { AccessLimitationType, BackupType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { testServer, type TestClient, type TestServer } from '../../testing';

let server: TestServer;
let bank: { id: number; code: string };
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());
// The helpers below take this bank's id as their default, and defaults are worked out at the call,
// so `attach()` or `list()` means the running test's own bank, which starts without files.
beforeEach(async () => {
  bank = await server.owner.post('bank/save', { name: 'Melli', currency: 'IRR' });
});

interface Upload {
  type?: string;
  id?: number;
  name?: string;
  filename?: string;
  content?: Buffer | string;
}

/** As browsers send a picked file: the file first, names in UTF-8. */
function upload(
  client: TestClient,
  { type = 'Bank', id = bank.id, name = 'a.txt', filename = '', content = 'x' }: Upload,
) {
  // The part claims text/html whatever the name is, so the types expected further down can only
  // come from the file's name. An empty `filename` field leaves the name of the picked file in
  // force.
  const form = [
    `--b\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\nContent-Type: text/html\r\n\r\n`,
    content,
    ...Object.entries({ type, id, filename }).map(
      ([field, value]) => `\r\n--b\r\nContent-Disposition: form-data; name="${field}"\r\n\r\n${value}`,
    ),
    '\r\n--b--\r\n',
  ];
  // Joined as bytes, not as one string: text becomes UTF-8 and a Buffer is taken as it is, or else
  // a PNG would be spoilt.
  const body = Buffer.concat(form.map((part) => Buffer.from(part)));
  return client.send('POST', 'archive/upload', body, { 'content-type': 'multipart/form-data; boundary=b' });
}
async function attach(options: Upload = {}, client = server.owner) {
  const answer = await upload(client, options);
  expect([answer.statusCode, answer.body]).toEqual([200, expect.any(String)]);
  return JSON.parse(answer.body);
}
const list = (client = server.owner, id = bank.id) => client.post('archive/list', { type: 'Bank', id });
const names = async (id = bank.id) => (await list(server.owner, id)).files.map(({ fileName }: any) => fileName);
/**
 * The files are picked by idList, and `id` names the record they must belong to. An `id` of 0
 * would allow files of several records.
 */
const remove = (idList: number[], id = bank.id) =>
  server.owner.send('POST', 'archive/delete', { type: 'Bank', id, fileId: idList[0], idList });

it('keeps files with their record, shows small pictures of them, and counts the space they take', async () => {
  const canvas = createCanvas(600, 300);
  const content = await canvas.encode('png');
  // Read before the upload, as the sums run over the attachments of the whole business and not of
  // one record.
  const before = await server.owner.get('archive/info');
  const picture = await attach({ name: 'رسید ۱.png', content });
  expect(picture).toMatchObject({ fileName: 'رسید ۱.png', title: 'رسید ۱.png', size: content.length });

  const { files, info } = await list();
  expect(files).toEqual([picture]);
  expect(info).toEqual({
    size: before.size,
    used: before.used + content.length,
    count: before.count + 1,
    free: before.free - content.length,
  });
  expect((await server.owner.send('GET', picture.url)).rawPayload.equals(content)).toBe(true);
  const small = await server.owner.send('GET', picture.thumbUrl);
  expect(small.headers['content-type']).toBe('image/jpeg');
  // The longer side shrinks to 256 and the other in proportion: 600 by 300 becomes 256 by 128.
  expect(await loadImage(small.rawPayload)).toMatchObject({ width: 256, height: 128 });
  expect((await server.owner.send('GET', `${picture.mimeUrl}/16`)).headers['content-type']).toBe('image/svg+xml');

  const folder = await server.owner.post('archive/listAll', { type: 'Bank', type2: '' });
  expect(folder.files.find(({ id }: any) => id === picture.id).title).toBe(`${bank.code} - Melli`);

  expect((await remove([picture.id])).statusCode).toBe(200);
  expect(await server.owner.get('archive/info')).toEqual(before);
  expect((await server.owner.send('GET', picture.url)).body).toBe('File-Not-Found');
});

it.each([
  ['page.html', 'application/octet-stream', true],
  ['drawing.svg', 'image/svg+xml', false],
  ['values.csv', 'text/plain; charset=utf-8', false],
  ['report.pdf', 'application/pdf', false],
])('serves %s so that it runs nothing in the name of the app', async (name, type, kept) => {
  const { url } = await attach({ name, content: '<script>alert(1)</script>' });
  const { headers } = await server.owner.send('GET', url);
  expect(headers['content-type']).toBe(type);
  expect(headers['x-content-type-options']).toBe('nosniff');
  // A download is named in this header, while a file that the browser may show comes without it,
  // hence the fallback to false.
  expect(headers['content-disposition']?.startsWith('attachment') ?? false).toBe(kept);
  if (type !== 'application/pdf') expect(headers['content-security-policy']).toMatch(/default-src 'none';.*; sandbox$/);
});

it('hands out no file that has lost its end', async () => {
  const { id, url } = await attach({ content: 'Ten pieces' });
  const files = server.services.businesses.files(server.owner.business);
  const { file } = server.db.get<{ file: string }>('SELECT file FROM attachment WHERE id = ?', id)!;
  // The row still says 10 bytes and the file now has 3, so it is refused with a message that names
  // it.
  writeFileSync(join(files['folder'], file), 'Ten');
  expect((await server.owner.send('GET', url)).body).toContain('«a.txt»');
});

it('takes nothing but a name from a name', async () => {
  await attach({ name: '../../accounts.db' });
  // The typed name wins over that of the picked file. Its folders go, and so does U+202E, which
  // would turn the writing direction and show fdp.exe as exe.pdf.
  await attach({ name: 'a.txt', filename: 'C:\\folder\\\u202Efdp.exe' });
  expect(await names()).toEqual(['accounts.db', 'fdp.exe']);
});

it('deletes the files that are left where somebody else has deleted one of them', async () => {
  const { id } = await server.owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const [first, second] = [await attach({ id }), await attach({ id, name: 'b.txt' })];
  expect((await remove([first.id], id)).statusCode).toBe(200);
  // Only the second id is still found, and that is enough. With none found, as in the last call of
  // this test, the answer is File-Not-Found.
  expect((await remove([first.id, second.id], id)).statusCode).toBe(200);
  expect(await names(id)).toEqual([]);
  expect((await remove([first.id], id)).body).toBe('File-Not-Found');
});

it('refuses what is too large, and what no longer fits', async () => {
  // One byte more than the 25 megabytes that a single file may have.
  const large = await upload(server.owner, { content: Buffer.alloc(25 * 1024 * 1024 + 1) });
  expect(`${large.statusCode} ${large.body}`).toBe('400 File-Is-Too-Large');
  const { id } = await attach();
  const db = server.services.businesses.open(server.owner.business)!;
  // One row that claims the whole gigabyte leaves nothing free, so even an upload of one byte is
  // refused, and no gigabyte has to be sent.
  db.run('UPDATE attachment SET size = ? WHERE id = ?', 1024 ** 3, id);
  expect((await upload(server.owner, {})).body).toBe('Archive-Is-Full');
  // Without this the shared business would stay full and the uploads of the tests after it would
  // fail.
  await remove([id]);
});

it('asks for the right, and for a record that the member may see', async () => {
  const other = await server.owner.post('bank/save', { name: 'Saderat', currency: 'IRR' });
  const file = await attach({ id: other.id });
  const own = await attach();
  const all = [Permission.Archive_Upload, Permission.Archive_Download, Permission.Archive_Delete];
  const limited = server.member(...all, Permission.Bank_View, Permission.Bank_Limit);
  // The member may see banks, but only the one with this code, so files of the other bank must be
  // out of reach by every route tried below.
  server.services.accounts.run(
    'UPDATE membership SET limitations = ? WHERE userId = ?',
    JSON.stringify([{ type: AccessLimitationType.Bank, codes: [bank.code] }]),
    limited.userId,
  );
  const folder = await limited.post('archive/listAll', { type: 'Bank', type2: '' });
  expect(folder.files.map(({ id }: any) => id)).toEqual([own.id]);
  expect((await limited.send('GET', file.url)).statusCode).toBe(404);
  expect((await upload(limited, { id: other.id })).statusCode).toBe(404);
  // With `id` 0 the files may belong to different records, but one that the member can't see
  // refuses the whole batch, the member's own file included.
  const batch = { type: 'Bank', id: 0, fileId: 0, idList: [own.id, file.id] };
  expect((await limited.send('POST', 'archive/delete', batch)).statusCode).toBe(404);
  // A file of one record is not deleted through another.
  expect((await remove([file.id])).statusCode).toBe(404);
  expect(await names(other.id)).toEqual(['a.txt']);

  // Who may not open files sees that they are there.
  const [seen] = (await list(server.member(Permission.Bank_View))).files;
  // Without the right to download, the file is listed with an empty address and the icon of its
  // type in place of a picture.
  expect(seen).toMatchObject({ fileName: 'a.txt', url: '', thumbUrl: 'bdata/other/file-text' });
});

it('takes attachments along when a business is backed up, restored, copied and deleted', async () => {
  const { owner, services } = server;
  const { businesses } = services;
  const first = await attach({ content: 'first' });
  await businesses.backUp(owner.business, BackupType.Manual);
  const [backup] = businesses.backups(owner.business);
  await remove([first.id]);
  const second = await attach({ content: 'second' });
  const read = async ({ url }: { url: string }) => (await owner.send('GET', url)).body;

  // A restore first backs up what it replaces. That is why the newest entry afterwards, `undo`,
  // holds the second file and can bring it back.
  await businesses.restore(owner.business, backup);
  expect([await read(first), await read(second)]).toEqual(['first', 'File-Not-Found']);
  const [undo] = businesses.backups(owner.business);
  await businesses.restore(owner.business, undo);
  expect([await read(first), await read(second)]).toEqual(['File-Not-Found', 'second']);
  // What the latest backup has lost lies with an earlier one.
  businesses.files(owner.business).removeAll();
  await businesses.backUp(owner.business, BackupType.Manual);
  await businesses.restore(owner.business, businesses.backups(owner.business)[0]);
  expect(await read(second)).toBe('second');

  const copy = await businesses.copy(owner.business, 'Copy', owner.userId);
  // The address names the business, and the copied attachment keeps its id, so exchanging the key
  // is enough to reach the file in the copy.
  const inCopy = { url: second.url.replace(owner.business, copy) };
  expect(await read(inCopy)).toBe('second');
  await businesses.delete(copy);
  expect(await read(second)).toBe('second');

  // One that could not be made ready stands in nobody's list.
  const listed = async () => (await owner.get('business/list')).length;
  const before = await listed();
  // The callback throws while the copy is being made. The error has to reach the caller, and the
  // half-made business must not show up in the owner's list.
  const failing = businesses.copy(owner.business, 'Half', owner.userId, () => {
    throw new Error('full');
  });
  await expect(failing).rejects.toThrow('full');
  expect(await listed()).toBe(before);
});
