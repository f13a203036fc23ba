import { expect, it } from 'vitest';
import { found, tasks } from '../endurance/tasks';
import { RandomWork } from '../endurance/random-work';
import { faults } from '../ledger/faults';
import { hashPassword } from '../signin/passwords';
import { type TestClient, testServer } from '../testing';
import type { Database } from './database';

/** All that a business's file holds, table by table. */
function contentOf(db: Database): Record<string, unknown[]> {
  const tables = db.all<{ name: string; sql: string }>(
    "SELECT name, sql FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name",
  );
  return Object.fromEntries(tables.map(({ name, sql }) => [name, [sql, ...db.all(`SELECT * FROM "${name}"`)]]));
}

/** A copy has a name of its own, and its customers hear nothing from it. */
function asCopied({ business, smsSetting, ...content }: Record<string, any[]>) {
  const [table, ...rows] = smsSetting;
  const silent = rows.map((row) =>
    Object.fromEntries(Object.entries(row).map(([name, value]) => [name, /Active$|^auto/.test(name) ? 0 : value])),
  );
  return {
    ...content,
    business: business.slice(1).map((row) => ({ ...row, name: '' })),
    smsSetting: [table, ...silent],
  };
}

it('backup, restore and copy carry every table, and the files and pictures beside them', async () => {
  const server = await testServer();
  const { owner, services, app } = server;
  const password = 'secret-1';
  services.accounts.run('UPDATE user SET passwordHash = ?', await hashPassword(password));
  const open = (key = owner.business) => services.businesses.open(key)!;
  const work = new RandomWork(server, tasks, 3);
  await found(work);
  for (let step = 0; step < 100; step++) await work.step();

  const { id } = work.some('contact')!;
  const image = `data:image/jpeg;base64,${Buffer.from('ffd8ffc0000b080001000101011100ffd9', 'hex').toString('base64')}`;
  await owner.post('contact/save', { id, imageKey: image });
  await owner.post('setting/updateSmsSetting2', { autoSendInvoice: true, checkActive: true });
  await owner.post('dashboard/save', [{ id: 1 }]);
  const form = new FormData();
  form.set('type', 'Contact');
  form.set('id', String(id));
  form.set('file', new Blob(['A contract']), 'contract.txt');
  const request = new Request('http://x', { method: 'POST', body: form });
  const headers = { ...owner.headers, 'content-type': request.headers.get('content-type')! };
  const payload = Buffer.from(await request.arrayBuffer());
  const { url } = (await app.inject({ method: 'POST', url: '/api/archive/upload', headers, payload })).json();
  const contract = async (client: TestClient, key = owner.business) =>
    (await client.send('GET', url.replace(owner.business, key), undefined, { 'ledgora-business-key': key })).body;

  const before = contentOf(open());
  await owner.post('business/backup');
  const [{ key: backupKey, type }] = await owner.get('business/backupList');
  await owner.post('business/makeCopy', { name: 'Copy', password, copyUsers: false });
  const copy = (await owner.get('business/list')).at(-1).business.key;
  expect(asCopied(contentOf(open(copy)))).toEqual(asCopied(before));
  expect([await contract(owner), await contract(owner, copy)]).toEqual(['A contract', 'A contract']);

  const [file] = (await owner.post('archive/list', { type: 'Contact', id })).files;
  await owner.post('archive/delete', { type: 'Contact', id, fileId: file.id, idList: [file.id] });
  await owner.post('contact/save', { id, imageKey: '', displayName: 'Changed' });
  expect(await contract(owner)).toBe('File-Not-Found');
  await owner.post('business/restore', { backupKey, type, password });
  expect(contentOf(open())).toEqual(before);
  expect(await contract(owner)).toBe('A contract');
  expect([faults(open()), faults(open(copy))]).toEqual([[], []]);
  await server.close();
});
