import { existsSync, lstatSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { clock } from './clock';
import { DamagedFile, type Database, hasContent, peek, unfinished } from './database';

const kept = 7;
const day = 24 * 60 * 60 * 1000;

/** A backup's name holds the moment at which it was made. */
const timeOf = (file: string) => Number(/accounts-(\d+)\.db$/.exec(file)?.[1]);
const isPast = (file: string) => timeOf(file) <= clock.time();

/** Whether backups lie on another disk, to which a link leads, and that isn't connected. They are not gone then. */
export const isDiskMissing = (folder: string) => !existsSync(folder) && !!lstatSync(folder, { throwIfNoEntry: false });

/** The backups of the accounts, the latest first; those that a wrong clock has dated ahead come last. */
export function accountsBackups(dataFolder: string): string[] {
  const folder = join(dataFolder, 'backups');
  if (!existsSync(folder)) return [];
  const files = readdirSync(folder).filter((name) => timeOf(name));
  const sorted = files.map((name) => join(folder, name)).sort((a, b) => timeOf(b) - timeOf(a));
  return [...sorted.filter(isPast), ...sorted.filter((file) => !isPast(file))];
}

/** The latest backup of the accounts that can be read to its end: the disk that damaged them may have damaged others, too. */
export const wholeAccountsBackup = (dataFolder: string): string | undefined =>
  accountsBackups(dataFolder).find((file) => {
    try {
      return hasContent(file) && peek<{ quick_check: string }>(file, 'PRAGMA quick_check(1)')?.quick_check === 'ok';
    } catch {
      return false; // It is no database any more.
    }
  });

/** The file of the next backup, in a folder that is there. */
export function nextAccountsBackup(dataFolder: string): string {
  const folder = join(dataFolder, 'backups');
  mkdirSync(folder, { recursive: true });
  return join(folder, `accounts-${clock.time()}.db`);
}

/** Backs the accounts up once a day: without them nobody reaches a business, however whole its file is. */
export async function backUpAccounts(accounts: Database, dataFolder: string): Promise<void> {
  const [last] = accountsBackups(dataFolder);
  if (last && isPast(last) && clock.time() - timeOf(last) < day) return;
  const file = nextAccountsBackup(dataFolder);
  try {
    await accounts.backUp(file + unfinished);
    renameSync(file + unfinished, file);
  } finally {
    for (const end of ['', '-journal']) rmSync(file + unfinished + end, { force: true });
  }
  for (const old of accountsBackups(dataFolder).slice(kept)) rmSync(old);
}

/** The backups of a business lie in a folder that has its key for a name. */
export const isBackupFolder = (name: string) => /^\w{10}$/.test(name);

/** Refuses to begin with new accounts beside old businesses: nobody would be a member of them. */
export function refuseToForget(dataFolder: string, accountsFile: string): void {
  const names = ['businesses', 'backups'].flatMap((name) => {
    const folder = join(dataFolder, name);
    return existsSync(folder) ? readdirSync(folder) : [];
  });
  const hasBooks = names.some((name) => name.endsWith('.db') || isBackupFolder(name));
  if (hasBooks && !hasContent(accountsFile)) throw new DamagedFile(accountsFile);
}
