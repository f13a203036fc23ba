/*
 * The tests damage, remove or age the data of a server and check what the terminal would say.
 * `faultAtStart` opens the services on a folder, as a start does, and hands what they throw to
 * `startFault`. Most cases work on a copied folder beside the running server's own data, and each
 * builds on the state that the one before it has left, so their order matters.
 */
import {
  closeSync,
  copyFileSync,
  cpSync,
  mkdirSync,
  openSync,
  rmSync,
  symlinkSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { BackupType } from '../common/enums';
import { closeServices, openServices } from './services';
import { startFault } from './start-fault';
import { accountsBackups, backUpAccounts } from './store/accounts-backup';
import { Database } from './store/database';
import { type TestServer, testServer } from './testing';

let server: TestServer;
beforeEach(async () => (server = await testServer()));
afterEach(() => server.close());

/** What the terminal says when a server starts with this data; null when it does start. */
function faultAtStart(dataFolder: string): string | null {
  // Only the folder differs from the running test server.
  const settings = { ...server.services.settings, dataFolder };
  try {
    // Closed at once, so that the next step can replace the files and open them again.
    closeServices(openServices(settings));
    return null;
  } catch (error) {
    return startFault(error, settings);
  }
}

it('keeps a copy of the accounts for each of seven days, and names it when they are damaged or gone', async () => {
  const { accounts, settings } = server.services;
  const { dataFolder } = settings;
  for (let day = 0; day < 9; day++) {
    // Each round reads the time that the round before has set, so the days add up. Only `Date` is
    // replaced: real timers go on for the asynchronous work of the backup.
    vi.useFakeTimers({ now: Date.now() + 24 * 60 * 60 * 1000, toFake: ['Date'] });
    await backUpAccounts(accounts, dataFolder);
    // A second backup on the same day must neither count as another day nor push out an older one.
    await backUpAccounts(accounts, dataFolder);
  }
  vi.useRealTimers();

  const copy = join(dataFolder, 'copy');
  // `accounts.db` is left out on purpose: the first fault is that of accounts that are gone while
  // businesses and backups remain.
  for (const name of ['businesses', 'backups']) cpSync(join(dataFolder, name), join(copy, name), { recursive: true });
  const [latest, ...older] = accountsBackups(copy);
  // Nine days were backed up and seven copies are kept: the latest and six older ones.
  expect(older).toHaveLength(6);
  const file = join(copy, 'accounts.db');
  expect(faultAtStart(copy)).toContain(`copy ${latest} to ${file}`);
  // Whoever copies a file without its log gets an empty one.
  new Database(file).close();
  expect(faultAtStart(copy)).toContain(`copy ${latest} to ${file}`);
  writeFileSync(file, 'no database '.repeat(1000));
  expect(faultAtStart(copy)).toContain(`copy ${latest} to ${file}`);
  // Does what the message advises, and the server starts.
  copyFileSync(latest, file);
  expect(faultAtStart(copy)).toBe(null);

  // A page in the middle, which nobody may need for days, is damaged.
  for (const end of ['-wal', '-shm']) rmSync(file + end, { force: true });
  copyFileSync(latest, file);
  const accountsFile = openSync(file, 'r+');
  // Overwrites the bytes from 40960 to 45055. The header at the start of the file stays whole, so
  // it still looks like a database, and the damage shows only when the pages are checked.
  writeSync(accountsFile, Buffer.alloc(4096, 7), 0, 4096, 4096 * 10);
  closeSync(accountsFile);
  expect(faultAtStart(copy)).toContain(`copy ${latest} to ${file}`);

  // What damaged them has damaged the latest copy, too.
  writeFileSync(latest, 'no database '.repeat(1000));
  // The damaged copy is passed over for that of the day before.
  expect(faultAtStart(copy)).toContain(`copy ${older[0]} to ${file}`);

  // Backups of businesses alone are no reason to begin anew either.
  const alone = join(dataFolder, 'alone');
  mkdirSync(join(alone, 'backups', server.owner.business), { recursive: true });
  expect(faultAtStart(alone)).toContain('there is no whole backup of them');
  rmSync(join(copy, 'backups'), { recursive: true });
  // A link to nowhere stands for a disk that is not connected. The message must say so, and not
  // that there are no backups.
  symlinkSync(join(copy, 'unplugged'), join(copy, 'backups'));
  rmSync(file);
  expect(faultAtStart(copy)).toContain("on a disk that isn't there");
});

it('does not take the damaged file that only marks the folder as in use for the accounts', () => {
  const { settings } = server.services;
  const file = join(settings.dataFolder, 'in-use.db');
  writeFileSync(file, 'no database '.repeat(1000));
  // The mock keeps what was thrown, so that the same error can go to `startFault`, which knows
  // this file by the path at the start of the message.
  const open = vi.fn(() => new Database(file));
  expect(open).toThrow();
  expect(startFault(open.mock.results[0].value, settings)).toContain(`${file} is damaged. There is nothing in it`);
});

it('refuses data of a newer version, and backs up a business of an older one before it changes the file', () => {
  const { accounts, businesses, settings } = server.services;
  const { business } = server.owner;
  businesses.open(business)!.exec('PRAGMA user_version = 1; CREATE TABLE old (id INTEGER)');
  // The file must be closed first, for it is brought up to date when it is opened.
  businesses.close();
  expect(businesses.open(business)!.get('PRAGMA user_version')).not.toEqual({ user_version: 1 });
  expect(businesses.backups(business)).toMatchObject([{ type: BackupType.Daily }]);

  // The copy goes to a disk that isn't connected.
  const backups = join(settings.dataFolder, 'backups');
  rmSync(backups, { recursive: true });
  symlinkSync(join(settings.dataFolder, 'disk', 'backups'), backups);
  // Accounts of an older version are backed up before they are changed, so the missing disk stops
  // the start.
  accounts.exec('PRAGMA user_version = 1');
  expect(faultAtStart(settings.dataFolder)).toContain(`${backups} can't be opened`);

  // Any number above the program's own would do.
  accounts.exec('PRAGMA user_version = 1000');
  expect(faultAtStart(settings.dataFolder)).toContain('newer version');
});
