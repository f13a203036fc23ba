/*
 * Checks how businesses are backed up, restored, copied, deleted and found again, on real files in
 * a server's data folder. Each test starts a server of its own and closes it at the end. Requests
 * go through a client as a user's would, while `services` gives direct access to the books, the
 * accounts and the folders. Files are overwritten, removed, renamed or linked to a place that
 * doesn't exist, to stand for damage, a killed server or a disk that isn't connected. A business's
 * file stays open once it is used, so several tests call `businesses.close()` before they touch
 * it, and the next request opens it anew.
 */
import { cpSync, mkdirSync, readdirSync, renameSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { open as openFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { BackupType } from '../../common/enums';
import { found, tasks } from '../endurance/tasks';
import { RandomWork } from '../endurance/random-work';
import type { Services } from '../http/services';
import { faults } from '../ledger/faults';
import { hashPassword } from '../signin/passwords';
import { type TestClient, testServer, testYear } from '../testing';
import { logged } from './action-log';
import { insertYear } from './business';
import { Businesses } from './businesses';
import { Database } from './database';

const password = 'secret-1';

/** Starts a server whose users have the password; `restore` goes back to the latest backup. */
async function serverWithPassword() {
  const server = await testServer();
  const { owner, services } = server;
  // There is no WHERE, so the owner and the stranger alike can confirm a restore or a deletion
  // with this password.
  services.accounts.run('UPDATE user SET passwordHash = ?', await hashPassword(password));
  const restore = async (client = owner, place = 0) => {
    // The list has the latest backup first, so place 0 is the latest. A negative place counts from
    // the end: -1 is the oldest, as long as none is dated in the future.
    const { key: backupKey, type } = (await client.get('business/backupList')).at(place);
    await client.post('business/restore?', { backupKey, type, password });
  };
  return { ...server, restore };
}

/** The content of a business's file, table by table, without the tables of which an index consists. */
function contentOf(db: Database): Record<string, unknown[]> {
  // SQLite lists virtual tables and the shadow tables that hold their data under types of their
  // own, so `type = 'table'` leaves both out.
  const tables = db.all<{ name: string; sql: string }>(
    `SELECT name, sql FROM sqlite_schema JOIN pragma_table_list AS list USING (name)
     WHERE list.type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name`,
  );
  // The first element of each list is the table's CREATE statement and the rows follow it. So a
  // comparison also notices a table whose form has changed, and whoever wants the rows alone must
  // skip one element.
  return Object.fromEntries(tables.map(({ name, sql }) => [name, [sql, ...db.all(`SELECT * FROM "${name}"`)]]));
}

/**
 * The content that a copy should have: it has a name of its own and no tokens, and its customers hear nothing from it.
 */
function asCopied({ business, smsSetting, requestMark, ...content }: Record<string, any[]>) {
  const [table, ...rows] = smsSetting;
  // Columns that end in "Active" or begin with "auto" become 0. The test below sets `checkActive`
  // and `autoSendInvoice` to true first, so that there is something to silence.
  const silent = rows.map((row) =>
    Object.fromEntries(Object.entries(row).map(([name, value]) => [name, /Active$|^auto/.test(name) ? 0 : value])),
  );
  return {
    ...content,
    // The backup that was made between has its own.
    requestMark: requestMark[0],
    business: business.slice(1).map((row) => ({ ...row, name: '', tokenCredit: 0 })),
    smsSetting: [table, ...silent],
  };
}

it('backup, restore and copy carry every table, and the files and pictures beside them', async () => {
  const server = await serverWithPassword();
  const { owner, services, app, restore } = server;
  // The book is asked for anew at each use, because a restore closes the opened one and puts
  // another in its place; a Database kept from before would be of no use.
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
  // The request is never sent. It only encodes the form as multipart, so that `inject` can be
  // given the bytes together with the content type that names their boundary.
  const request = new Request('http://x', { method: 'POST', body: form });
  const headers = { ...owner.headers, 'content-type': request.headers.get('content-type')! };
  const payload = Buffer.from(await request.arrayBuffer());
  const { url } = (await app.inject({ method: 'POST', url: '/api/archive/upload', headers, payload })).json();
  // The link holds the key of the business, so with the copy's key in its place, and in the
  // header, it leads to the same attachment in the copy's own folder.
  const contract = async (client: TestClient, key = owner.business) =>
    (await client.send('GET', url.replace(owner.business, key), undefined, { 'ledgora-business-key': key })).body;

  // Taken before the backup is asked for, this is the measure for both the copy and the restored
  // book.
  const before = contentOf(open());
  await owner.post('business/backup');
  await owner.post('business/makeCopy', { name: 'Copy', password, copyUsers: false });
  const copy = (await owner.get('business/list')).at(-1).business.key;
  expect(asCopied(contentOf(open(copy)))).toEqual(asCopied(before));
  expect([await contract(owner), await contract(owner, copy)]).toEqual(['A contract', 'A contract']);

  // The attachment, the picture and the name are all changed after the backup. That the contract
  // can't be found any more shows that the restore has to bring it back from the backup's folder.
  const [file] = (await owner.post('archive/list', { type: 'Contact', id })).files;
  await owner.post('archive/delete', { type: 'Contact', id, fileId: file.id, idList: [file.id] });
  await owner.post('contact/save', { id, imageKey: '', displayName: 'Changed' });
  expect(await contract(owner)).toBe('File-Not-Found');
  await restore();
  // The log alone knows that this was done.
  open().run('DELETE FROM actionLog WHERE recordId = ?', logged.everything);
  expect(contentOf(open())).toEqual(before);
  expect(await contract(owner)).toBe('A contract');
  expect([faults(open()), faults(open(copy))]).toEqual([[], []]);
  await server.close();
});

async function save(client: TestClient, displayName: string, path = 'contact/save'): Promise<number> {
  const [category] = await client.get('category/list/3');
  return (await client.post(path, { displayName, category })).id;
}
const contacts = async (client: TestClient): Promise<string[]> =>
  (await client.post('contact/list', {})).data.map(({ displayName }: { displayName: string }) => displayName);

// A restore reads the last numbers given in the book that it replaces and makes the restored one
// go on after them. Otherwise "New" would get the number of "Old", which the backup doesn't know,
// and the card link made for the one could show the other.
it('gives no id and no year a second time after a restore: links and open tabs still name the old ones', async () => {
  const { owner, services, restore, close } = await serverWithPassword();
  const addYear = () => {
    const year = { ...testYear, firstYear: false, allowEditOpeningBalance: false };
    return insertYear(services.businesses.open(owner.business)!, year);
  };
  await owner.post('business/backup');
  const contact = await save(owner, 'Old');
  const { key } = await owner.post('contact/getContactCardKey', {
    contactId: contact,
    days: 1,
    showOtherAccounts: true,
  });
  const year = addYear();
  await restore();
  expect(await save(owner, 'New')).toBeGreaterThan(contact);
  expect(await owner.send('GET', `public/contact/${key}`)).toMatchObject({ statusCode: 404, body: 'Invalid-Key' });
  expect(addYear()).toBeGreaterThan(year);
  await close();
});

it('what was open before a backup was restored is not written back unasked', async () => {
  const { owner, restore, close } = await serverWithPassword();
  const id = await save(owner, 'Before');
  await owner.post('business/backup');
  await owner.post('contact/save', { id, displayName: 'After' });
  // The record is read after the second save, so its `stateMark` belongs to a state that the
  // backup doesn't have.
  const open = await owner.get(`contact/get/${id}`);
  await restore();
  // The restored log grows again, past the entry up to which the open record knows it.
  for (let count = 0; count < 3; count++) await save(owner, 'New');
  const answer = await owner.send('POST', 'contact/save', { ...open, note: 'Typed' });
  expect(answer.body).toBe('Saved-Meanwhile-owner');
  // Without the mark the same record is saved without the question whether it has changed
  // meanwhile. It was read when the name was "After", so that name comes back with it.
  const { stateMark, ...anyway } = open;
  expect(await owner.post('contact/save', { ...anyway, note: 'Typed' })).toMatchObject({ displayName: 'After' });
  await close();
});

// Only 3 backups of this type are kept as a rule, but those of the last seven days are spared. Of
// the 5 made here the 2 oldest are beyond the limit, yet too young to be deleted. Each try after
// the first goes back to the book that the try before it has put aside.
it('keeps the way back to the books of today, however many backups are tried', async () => {
  const { owner, restore, close } = await serverWithPassword();
  await owner.post('business/backup');
  for (let tries = 0; tries < 5; tries++) await restore();
  const backups: { type: BackupType }[] = await owner.get('business/backupList');
  expect(backups.filter(({ type }) => type === BackupType.BeforeRestore).length).toBe(5);
  await close();
});

it('loses nothing that is saved while a restore begins', async () => {
  const { owner, restore, close } = await serverWithPassword();
  await owner.post('business/backup');
  // The flag falls when the restore ends, whether it succeeds or fails, so the loop below can't
  // run on for ever after an error.
  let restoring = true;
  const restored = restore().finally(() => (restoring = false));
  const saved: string[] = [];
  while (restoring) {
    const name = `Contact ${saved.length}`;
    await save(owner, name, 'contact/save?');
    saved.push(name);
  }
  await restored;
  // The backup was made before there were contacts, so what is listed now was saved after the
  // books were exchanged. The second restore brings back the book that was put aside, with what
  // was saved before that. If 5 names went into the old book and 2 into the new one, the two lists
  // together must have just these 7, none missing and none twice.
  const after = await contacts(owner);
  await restore();
  expect([...(await contacts(owner)), ...after].sort()).toEqual(saved.sort());
  await close();
});

/** Overwrites the first page of a table. */
async function damageTable(book: Database, table: string) {
  const sql = "SELECT pageno AS page FROM dbstat WHERE name = ? AND pagetype = 'leaf' ORDER BY path";
  const pages = book.all<{ page: number }>(sql, table);
  // This takes the leaf in the middle: with 5 leaves the one at index 2, with a single leaf that
  // one. A table without a page would leave nothing to destructure, but even an empty table has
  // one leaf.
  const { page } = pages[pages.length >> 1];
  // The log is emptied, or it would mend the file.
  book.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  // SQLite counts pages from 1, so page 3 begins at byte 8192. The sum holds for books with pages
  // of 4096 bytes.
  await (await openFile(book.file, 'r+')).write(Buffer.alloc(4096, 7), 0, null, (page - 1) * 4096);
}

/**
 * Only the version number changes and the content stays whole. That is why such a book is expected
 * to be told of as newer, and to be put among the backups as one that can be restored.
 */
function raiseVersion(file: string) {
  const book = new Database(file);
  book.exec('PRAGMA user_version = 1000');
  book.close();
}

it.each([
  ['overwritten', async (file: string) => (await openFile(file, 'r+')).write(Buffer.alloc(100, 7)) as Promise<unknown>],
  ['emptied', (file: string) => truncateSync(file)],
  ['missing', (file: string) => rmSync(file)],
  ['damaged where its years lie', (file: string) => damageTable(new Database(file), 'financialYear')],
  ['of a newer version', raiseVersion],
])('tells of a business whose file is %s, beside the others, and restores it', async (what, damage) => {
  // A newer file runs through the same steps as a damaged one; only the error that a request gets,
  // the `newer` mark and what is kept of the file differ.
  const isNewer = what === 'of a newer version';
  const { owner, services, stranger, app, restore, close } = await serverWithPassword();
  const { businesses, accounts } = services;
  // The owner gets the stranger's business as well, so that one list shows the harmed business
  // beside one that is whole.
  accounts.run('UPDATE membership SET userId = ?', owner.userId);
  // An entry ends in "true" only if the business is told of as damaged and for the expected
  // reason. `newer` is absent for a business that opens, hence its default.
  const list = async () =>
    (await owner.get('business/list')).map(
      ({ business, damaged, newer = false }: any) => `${business.name} ${damaged && newer === isNewer}`,
    );
  const contact = await save(owner, 'Known');
  await owner.post('business/backup');
  // The number of this contact is in no backup, and after the damage it can't be read from the
  // book either.
  const late = await save(owner, 'Late');
  const lateFile = await businesses.files(owner.business).add(Buffer.from('A contract'));
  const book = businesses.open(owner.business)!;
  // The log is emptied, or it would mend the file.
  book.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  const { file } = book;
  // The book is closed first, so that the harm comes to a file at rest and the next request has to
  // open it again.
  businesses.close();
  await damage(file);

  // The name is still known although the file may be empty or gone, for it is then looked up in
  // the backups.
  expect(await list()).toEqual(['First true', 'Second false']);
  const entered = await app.inject({ url: '/api/bank/list', headers: owner.headers });
  expect(entered).toMatchObject({ statusCode: 400, body: isNewer ? 'Business-Is-Newer' : 'Business-Is-Damaged' });
  await businesses.backUpDaily();
  const kinds = (key: string) => businesses.backups(key).map(({ type }) => type);
  // The failed daily backup leaves nothing in the list of the first business, and doesn't keep the
  // second from getting its own.
  expect([kinds(owner.business), kinds(stranger.business)]).toEqual([[BackupType.Manual], [BackupType.Daily]]);

  await restore();
  expect(await list()).toEqual(['First false', 'Second false']);
  expect(await contacts(owner)).toEqual(['Known']);
  const next = await save(owner, 'New');
  // With no last number to read, the restore goes far beyond those of the backup: by 1e8 when
  // `timesDamaged` has become 1, and by 2e8 when it is 2. So even a contact that nobody can read
  // any more keeps its number to itself.
  expect(next).toBeGreaterThan(Math.max(contact, late));
  // What was attached since the backup stays beside the damaged file.
  new Businesses(services.settings.dataFolder, accounts);
  // The constructor has just removed folders of attached files that lie beside no book, so the
  // search comes after it. It goes into subfolders, since the files lie one level below the
  // backups.
  const kept = readdirSync(join(services.settings.dataFolder, 'backups', owner.business), { recursive: true });
  expect(kept.map(String).filter((name) => name.endsWith(lateFile))).toHaveLength(1);
  // What a newer version wrote waits for it among the backups.
  expect(kinds(owner.business)).toEqual([...(isNewer ? [BackupType.BeforeRestore] : []), BackupType.Manual]);

  // The same old backup is needed a second time. Place -1 finds it at the end of the list, where
  // place 0 could be the newer book that was put aside. Since the distance doubles with each
  // damage, numbers given after the first restore aren't given again either.
  businesses.close();
  await damage(file);
  await restore(owner, -1);
  expect(await save(owner, 'Newer')).toBeGreaterThan(next);

  // Deleting has to work as well when the file can't be opened.
  businesses.close();
  await damage(file);
  await owner.post('business/delete', { password });
  expect(await list()).toEqual(['Second false']);
  await close();
});

it('lets a backup that is being written end before the business is restored or deleted', async () => {
  const { owner, services, restore, close } = await serverWithPassword();
  const { businesses } = services;
  await owner.post('business/backup');
  const { backUp } = Database.prototype;
  // The real method writes the whole copy, then the promise stays open for another 300 ms. This
  // gives the restore and the deletion time to run into a backup that hasn't ended.
  const slowly = vi.spyOn(Database.prototype, 'backUp').mockImplementation(async function (this: Database, file) {
    await backUp.call(this, file);
    await new Promise((done) => setTimeout(done, 300));
  });
  const written = () => businesses.backups(owner.business).filter(({ type }) => type === BackupType.Daily).length;
  for (const [count, change] of [restore, () => businesses.delete(owner.business)].entries()) {
    // It isn't awaited here, but `backUp` enters the copy among those being written before it
    // first waits, so the change that follows is sure to find it.
    const backup = businesses.backUp(owner.business, BackupType.Daily);
    await change();
    // `entries` counts the changes from 0. After the restore the daily backup is there, whole;
    // after the deletion it has gone with the others.
    expect(written()).toBe(count ? 0 : 1);
    await backup;
  }
  slowly.mockRestore();
  await close();
});

it('tells a damaged backup from a damaged business, which stays as it was', async () => {
  const { owner, services, restore, close } = await serverWithPassword();
  await owner.post('business/backup');
  await save(owner, 'Late');
  const [backup] = services.businesses.backups(owner.business);
  // `backupFile` is private, and TypeScript lets a test reach it only in brackets. The restore
  // checks its own copy of the backup before it touches the book, which is why "Late" is still
  // there afterwards.
  await (await openFile(services.businesses['backupFile'](owner.business, backup), 'r+')).write(Buffer.alloc(100, 7));
  await expect(restore()).rejects.toThrow('Backup-Is-Damaged');
  expect(await contacts(owner)).toEqual(['Late']);
  await close();
});

/** Damages a business where nobody reads it when it is opened. */
const damageInside = ({ businesses }: Services, key: string) => damageTable(businesses.open(key)!, 'moneyTransfer');

it('tells of a business that is damaged inside, until a backup is restored', async () => {
  const { owner, services, restore, close } = await serverWithPassword();
  await owner.post('business/backup');
  await damageInside(services, owner.business);
  // Opening the book doesn't reach the damaged table. The backup reads the file to its end, meets
  // the damage and notes it in the accounts, from where the list takes `damagedInside`.
  await services.businesses.backUpDaily();
  const state = async () => (await owner.get('business/list'))[0];
  expect(await state()).toMatchObject({ damaged: false, damagedInside: true });
  await restore();
  expect(await state()).toMatchObject({ damaged: false, damagedInside: false });
  await close();
});

it.each(['contact/list', 'contact/save'])('tells at once of the damage that %s has met', async (path) => {
  const { owner, services, close } = await serverWithPassword();
  await save(owner, 'Late');
  const { id } = (await owner.post('contact/list', {})).data[0];
  await damageTable(services.businesses.open(owner.business)!, 'contact');
  // The file is opened again for the next request, so the page comes from the disk and not from
  // what the connection still remembers. No backup runs here: the note in the list can only come
  // from the request itself.
  services.businesses.close();
  await expect(owner.post(path, { id, displayName: 'Later' })).rejects.toThrow('Business-Is-Damaged');
  expect((await owner.get('business/list'))[0]).toMatchObject({ damagedInside: true });
  await close();
});

it.each(['contact', 'actionLog', 'searchText_config'])('opens an older file with a damaged %s', async (table) => {
  const { owner, services, close } = await serverWithPassword();
  await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  const book = services.businesses.open(owner.business)!;
  // SQLite keeps no SQL for the indexes that it makes itself for UNIQUE and PRIMARY KEY, and
  // refuses to drop them. Their `sql` is NULL, so the comparison leaves them out.
  const indexes = book.all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'index' AND sql <> ''");
  book.exec(indexes.map(({ name }) => `DROP INDEX "${name}";`).join(''));
  book.exec('ALTER TABLE actionLog DROP COLUMN userFolded; DELETE FROM doneOnce; PRAGMA user_version = 1');
  // These are 1001 entries, numbered from 1000 to 2000, so that there is a longer log to bring up
  // to date. The INSERT names no columns and needs a value for each, so it has to come after
  // `userFolded` is dropped.
  book.exec(`WITH RECURSIVE number (id) AS (SELECT 1000 UNION ALL SELECT id + 1 FROM number WHERE id < 2000)
    INSERT INTO actionLog SELECT id, 0, 0, 0, 'Nilufar', 'Backup', '', '', '', '' FROM number`);
  await damageTable(book, table);
  services.businesses.close();
  expect(await owner.get('bank/list')).toHaveLength(1);
  await close();
});

it('lets no copy of a file that is damaged inside push out the good backups', async () => {
  const { owner, services, close } = await serverWithPassword();
  const { businesses, settings } = services;
  await owner.post('business/backup');
  await damageInside(services, owner.business);
  // With a file attached, a failed backup that left its folder of files behind would show in the
  // count at the end.
  await businesses.files(owner.business).add(Buffer.from('A contract'));
  await expect(owner.post('business/backup')).rejects.toThrow('Business-Is-Damaged');
  // An update copies a file before it changes its form.
  businesses.open(owner.business)!.exec('PRAGMA user_version = 1');
  businesses.close();
  // Opening a file of version 1 would first keep a copy of it as a daily backup. The check before
  // that finds the damage, so the manual backup stays the only entry.
  businesses.open(owner.business);
  expect(readdirSync(join(settings.dataFolder, 'backups', owner.business))).toHaveLength(1);
  await close();
});

it('says that a disk is missing where one connects the backups', async () => {
  const { owner, services, close } = await serverWithPassword();
  const { dataFolder } = services.settings;
  const backups = join(dataFolder, 'backups');
  rmSync(backups, { recursive: true, force: true });
  // A link that leads nowhere stands for a disk that isn't connected: the name `backups` is there,
  // but its content can't be reached.
  symlinkSync(join(dataFolder, 'unplugged'), backups);
  // The backups are neither none nor gone: they would outlive a business that is deleted now.
  await expect(owner.post('business/backup')).rejects.toThrow('File-Is-Missing');
  await expect(owner.get('business/backupList')).rejects.toThrow('File-Is-Missing');
  await expect(owner.post('business/delete', { password })).rejects.toThrow('File-Is-Missing');
  // The refused deletion has taken nothing away, and work in the business goes on without the
  // disk.
  expect(await owner.get('bank/list')).toEqual([]);
  await close();
});

it('removes what a server has left that was killed during a backup', async () => {
  const { owner, services, close } = await serverWithPassword();
  const { accounts, businesses, settings } = services;
  // Because of this file the backup consists of two entries, the book and its folder of files,
  // which are the 2 expected at the end.
  await businesses.files(owner.business).add(Buffer.from('A contract'));
  await owner.post('business/backup');
  const folder = join(settings.dataFolder, 'backups', owner.business);
  const made = readdirSync(folder);
  // These are the two kinds of remains: files without a book, and a book only partly written. The
  // piece has to go first, for as long as it is there the folder `2-1.files` seems to have a
  // partner.
  mkdirSync(join(folder, '2-1.files'));
  writeFileSync(join(folder, '2-1.db.part'), 'Half a book');
  new Businesses(settings.dataFolder, accounts);
  expect(readdirSync(folder)).toEqual(made);
  expect(made).toHaveLength(2);
  await close();
});

it('copies a file of an older version once, and not at each try to open it in vain', async () => {
  const { owner, services, close } = await serverWithPassword();
  const { businesses } = services;
  businesses.open(owner.business)!.exec('PRAGMA user_version = 1');
  businesses.close();
  // Every transaction fails, so the file can't be brought to the new form. `openOlder` then
  // deletes the copy that it kept for this try; otherwise each further try would add one.
  const full = vi.spyOn(Database.prototype, 'transaction').mockImplementation(() => {
    throw new Error('disk is full');
  });
  for (let time = 0; time < 2; time++) expect(() => businesses.open(owner.business)).toThrow('full');
  full.mockRestore();
  expect(businesses.backups(owner.business)).toEqual([]);
  businesses.open(owner.business);
  expect(businesses.backups(owner.business)).toMatchObject([{ type: BackupType.Daily }]);
  await close();
});

it('tells of a business whose daily backup fails, until one works', async () => {
  const { owner, services, close } = await serverWithPassword();
  const { businesses, settings } = services;
  const [disk, unplugged] = ['disk', 'unplugged'].map((name) => join(settings.dataFolder, name));
  // The link exists before its target does, so `backups` is a disk that isn't connected until
  // `disk` is made.
  symlinkSync(disk, join(settings.dataFolder, 'backups'));
  const isTold = async () => (await owner.get('business/list'))[0].withoutBackup;
  await businesses.backUpDaily();
  expect(await isTold()).toBe(true);
  mkdirSync(disk);
  await owner.post('business/backup');
  expect(await isTold()).toBe(false);

  // The disk comes back with a backup that is new enough.
  await businesses.backUpDaily();
  // Renaming the target breaks the link, and renaming it back mends it. The last round makes no
  // new backup, since the one from before is less than a day old, but it must take the mark away
  // all the same.
  renameSync(disk, unplugged);
  await businesses.backUpDaily();
  expect(await isTold()).toBe(true);
  renameSync(unplugged, disk);
  await businesses.backUpDaily();
  expect(await isTold()).toBe(false);
  await close();
});

it('names a business that the accounts don’t know, and opens it under the key of a new one', async () => {
  const { owner, stranger, services, close } = await serverWithPassword();
  const { accounts, businesses, settings } = services;
  await save(owner, 'Known');
  expect(businesses.forgotten()).toEqual([]);
  accounts.run('DELETE FROM business WHERE key = ?', owner.business);
  expect(businesses.forgotten()).toEqual([{ key: owner.business, name: 'First' }]);

  // Closing works the log into the file, so that the file can be moved alone, and makes the server
  // forget the books it has open under both keys.
  businesses.close();
  const file = (key: string) => join(settings.dataFolder, 'businesses', `${key}.db`);
  // The log goes too: one left under this name would be read together with the book that is moved
  // here.
  for (const end of ['', '-wal', '-shm']) rmSync(file(stranger.business) + end, { force: true });
  renameSync(file(owner.business), file(stranger.business));
  expect(await contacts(stranger)).toEqual(['Known']);
  expect(businesses.forgotten()).toEqual([]);
  await close();
});

it('forgets a business of which a killed server had made no more than the key', async () => {
  const { services, close } = await testServer();
  const { accounts, settings } = services;
  const keys = () => accounts.all<{ key: string }>('SELECT key FROM business ORDER BY key').map(({ key }) => key);
  const whole = keys();
  accounts.run("INSERT INTO business (key, createdAt) VALUES ('begun', '')");
  // An empty file, no member and no backup: only when all three hold is the key removed from the
  // accounts, so the other businesses stay.
  writeFileSync(join(settings.dataFolder, 'businesses', 'begun.db'), '');
  new Businesses(settings.dataFolder, accounts);
  expect(keys()).toEqual(whole);
  await close();
});

it('leaves nothing of a copy in the middle of which the server is killed', async () => {
  const { owner, services, close } = await testServer();
  const { accounts, businesses, settings } = services;
  const left = join(settings.dataFolder, 'left');
  // The callback runs inside the transaction on the accounts, after the owner is entered and
  // before the new book gets its name. What is copied to `left` at this point is what a server
  // killed there would leave on the disk.
  await businesses.copy(owner.business, 'Copy', owner.userId, () => {
    for (const name of ['accounts.db', 'accounts.db-wal', 'businesses']) {
      cpSync(join(settings.dataFolder, name), join(left, name), { recursive: true });
    }
  });
  const leftAccounts = new Database(join(left, 'accounts.db'));
  expect(new Businesses(left, leftAccounts).forgotten()).toEqual([]);
  const keys = (db: Database) => db.all<{ key: string }>('SELECT key FROM business ORDER BY key').map(({ key }) => key);
  const names = readdirSync(join(left, 'businesses')).filter((name) => name.endsWith('.db'));
  // The key of the copy was entered before that transaction, so it is in the accounts left behind.
  // Starting on them removes it along with the unfinished book, and keys and books match again.
  expect(names.sort()).toEqual(keys(leftAccounts).map((key) => `${key}.db`));
  // The running server has finished its copy meanwhile and so knows one business more.
  expect(keys(accounts)).toHaveLength(names.length + 1);
  leftAccounts.close();
  await close();
});

it('names one of which only backups are left, and restores it under the key of a new one', async () => {
  const { owner, stranger, services, restore, close } = await serverWithPassword();
  const { accounts, businesses, settings } = services;
  await save(owner, 'Known');
  await businesses.backUp(owner.business, BackupType.Daily);
  businesses.close();
  const at = (...names: string[]) => join(settings.dataFolder, ...names);
  for (const { business } of [owner, stranger]) {
    for (const end of ['', '-wal', '-shm']) rmSync(at('businesses', `${business}.db${end}`), { force: true });
  }
  accounts.run('DELETE FROM business WHERE key = ?', owner.business);
  expect(businesses.forgotten()).toEqual([{ key: owner.business, name: 'First' }]);
  // Backups are found by the folder that bears the business's key, so renaming the folder hands
  // them to the new business. Its own book is missing, which a restore treats like a damaged one.
  renameSync(at('backups', owner.business), at('backups', stranger.business));
  await restore(stranger);
  expect(await contacts(stranger)).toEqual(['Known']);
  expect(businesses.forgotten()).toEqual([]);
  await close();
});

it('makes daily backups again when a clock that went ahead is right', async () => {
  const { owner, services, close } = await serverWithPassword();
  const { businesses } = services;
  for (let day = 365; day < 372; day++) {
    // Only `Date` is faked, so that the timers which a backup may wait for still run. The real
    // clock is put back at the end of each round, or the days would add up from one round to the
    // next.
    vi.useFakeTimers({ now: Date.now() + day * 24 * 60 * 60 * 1000, toFake: ['Date'] });
    await businesses.backUp(owner.business, BackupType.Daily);
    vi.useRealTimers();
  }
  await businesses.backUpDaily();
  const made = businesses.backups(owner.business).map(({ key }) => Number(key.split('-')[1]));
  // The seven backups from the future already fill the limit of 7. They don't count as the last
  // daily backup, so a new one is made; it comes first in the list, and the one dated 365 days
  // ahead, now the eighth, is dropped. One from the past and six from the future remain.
  expect(made.map((time) => time <= Date.now())).toEqual([true, ...Array<boolean>(6).fill(false)]);
  await close();
});
