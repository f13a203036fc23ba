/*
 * Starts a second process that writes to the book of a test server, kills it without warning and
 * then inspects the file it leaves behind. The writer puts each contact, its document, journal
 * lines and log entry into one transaction, so a kill may lose a whole set but never part of one.
 * The rounds share one file, so each also starts from what an earlier kill left.
 */
import { spawn } from 'node:child_process';
import { expect, it } from 'vitest';
import { rebuildSums } from '../ledger/sums';
import { testServer } from '../testing';
import { openBook } from './book';

/**
 * The program of another process, which saves contacts and books a sale to each, as fast as it can, until it is killed.
 */
const writer = (file: string) => `
  import { openBook } from '${import.meta.dirname}/book.ts';
  import { accountOf } from '${import.meta.dirname}/../kinds/account.ts';
  import { post } from '${import.meta.dirname}/../ledger/posting.ts';
  import { category } from '${import.meta.dirname}/../kinds/category.ts';
  import { contact } from '${import.meta.dirname}/../kinds/contact.ts';
  import { writeLog } from '${import.meta.dirname}/action-log.ts';

  const db = openBook('${file}');
  const user = { id: 1, name: '' };
  const log = (...entry) => writeLog(db, user, ...entry);
  const year = { key: 'y1', number: 1, startDate: '2026-03-21', endDate: '2027-03-20' };
  const scope = { db, business: { currency: 'IRR' }, year, user, language: 'fa', log };
  const [group] = category.all(scope, ['type', '=', 3]);
  for (let saved = 0; ; saved++) {
    db.transaction(() => {
      const { id } = contact.save(scope, { displayName: 'Contact', category: group });
      const lines = [
        { accountId: accountOf(db, 4), detailId: id, type: 0, amount: 100 },
        { accountId: accountOf(db, 39), type: 1, amount: 100 },
      ];
      post(scope, { type: 1, date: '2026-05-01', description: '', lines, status: 1, sourceId: id });
    });
    if (saved === 0) console.log('saving');
  }`;

it('leaves whole records and balanced books when the process is killed in the middle of saving', async () => {
  const server = await testServer();
  const { file } = server.db;
  let contacts = 0;
  for (let round = 0; round < 3; round++) {
    const script = ['--import', 'tsx', '--input-type=module', '--eval', writer(file)];
    const child = spawn(process.execPath, script, { stdio: ['ignore', 'pipe', 'inherit'] });
    // The writer prints only after its first transaction has returned, so each round has at least
    // one new contact. A writer that fails before that leaves this waiting until the test's time
    // is up.
    await new Promise((saving) => child.stdout.once('data', saving));
    // The kill comes 20, 50 and then 80 ms later, to hit different moments of the loop.
    await new Promise((later) => setTimeout(later, 20 + round * 30));
    // Listening starts before the kill, so that the exit can't be missed.
    const ended = new Promise((end) => child.once('exit', end));
    child.kill('SIGKILL');
    await ended;

    const db = openBook(file);
    const count = (sql: string) => db.get<{ count: number }>(`SELECT count(*) AS count FROM ${sql}`)!.count;
    const saved = count('contact');
    expect(saved).toBeGreaterThan(contacts);
    contacts = saved;
    expect(db.all('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }]);
    expect(db.all('PRAGMA foreign_key_check')).toEqual([]);
    // After 7 contacts there must be 7 documents, 14 journal lines and 7 log entries, counted over
    // all rounds so far.
    expect([count('document'), count('journalLine'), count('actionLog WHERE recordId > 0')]).toEqual([
      saved,
      saved * 2,
      saved,
    ]);
    expect(rebuildSums(db)).toBe(0);
    db.close();
  }
  await server.close();
}, 120_000);
