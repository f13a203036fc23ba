/*
 * Turns an error thrown at the start into a sentence that tells the person at the terminal what to
 * do. `fileFault` sorts the errors of files and databases into a few kinds, and the codes of Node
 * tell the rest apart. The checks run from the particular to the general and the first that fits
 * answers, so their order is part of the logic. Damaged accounts need a look at the backups, which
 * `damagedAccounts` takes.
 */
import { join } from 'node:path';
import type { Settings } from './settings';
import { isDiskMissing, wholeAccountsBackup } from './store/accounts-backup';
import { fileFault } from './store/database';

/** What keeps the server from starting, for whoever sits at the terminal; null for a fault of the program itself. */
export function startFault(error: unknown, { host, port, dataFolder }: Settings): string | null {
  const { code, message, syscall, path, dest } = error as NodeJS.ErrnoException & { dest?: string };
  const fault = fileFault(error);
  // Malformed JSON throws a `SyntaxError`; `EISDIR` comes when a folder lies where a file is to be
  // read.
  if (error instanceof SyntaxError || code === 'EISDIR') {
    return `The page's settings can't be read, in ${join(dataFolder, 'settings.json')} or in its index.html: ${message}`;
  }
  if (fault === 'newer') return `The data in ${dataFolder} was last used by a newer version of Ledgora.`;
  if (fault === 'full') return `The disk is full. Ledgora keeps its data in ${dataFolder}.`;
  const lock = join(dataFolder, 'in-use.db');
  // Must come before the general case, which would advise putting back the accounts although they
  // may be whole.
  if (fault === 'damaged' && message.startsWith(lock)) {
    return `${lock} is damaged. There is nothing in it: delete it, and start again.`;
  }
  if (fault === 'damaged') return damagedAccounts(dataFolder);
  if (fault === 'locked') return `Ledgora already runs with the data in ${dataFolder}. End it first.`;
  // A port that may not be used is `closed` as well, but comes from `listen`. It falls through to
  // the advice about the port below.
  if (fault === 'closed' && syscall !== 'listen') {
    // Calls with two paths, such as copying, name their target in `dest`, and that is preferred as
    // the place to be written.
    const closed = dest ?? path ?? `The data folder ${dataFolder}`;
    return `${closed} belongs to somebody else, or can't be written. LEDGORA_DATA names another data folder.`;
  }
  if (code === 'EEXIST' || code === 'ENOTDIR') {
    return `${dataFolder} can't be the data folder: a file lies there. LEDGORA_DATA names another.`;
  }
  // Without a path there is nothing to name, and the checks below go on.
  if (fault === 'missing' && path) return `${path} can't be opened: what it lies in is missing. Is its disk connected?`;
  if (code === 'EADDRINUSE') {
    return `Ledgora already runs at http://${host}:${port}, or another program uses this address. LEDGORA_PORT names another.`;
  }
  // Only `listen` can still bring `closed` here, since the others have returned above.
  if (fault === 'closed' || code === 'ERR_SOCKET_BAD_PORT') {
    return `Ledgora can't use this port. LEDGORA_PORT takes a number from 1024 to 65535.`;
  }
  if (code === 'EADDRNOTAVAIL' || code === 'ENOTFOUND') {
    return `This computer has no address ${host}. LEDGORA_HOST takes one that it has, or 0.0.0.0 for all.`;
  }
  // The caller gets null for what no check knows, and has to report the error itself.
  return null;
}

function damagedAccounts(dataFolder: string): string {
  const file = join(dataFolder, 'accounts.db');
  const backups = join(dataFolder, 'backups');
  // Asked first, because backups on a missing disk would look like none at all, and the advice
  // would then be to begin anew.
  if (isDiskMissing(backups)) {
    return `The accounts in ${file} are damaged or missing. Their backups lie on a disk that isn't there: connect it to ${backups}, and start again.`;
  }
  // The backup named here need not be the latest: when that one is damaged too, an older whole one
  // is named. The advice covers `accounts.db*`, as a log left beside the file could spoil the
  // copy.
  const backup = wholeAccountsBackup(dataFolder);
  return backup
    ? `The accounts in ${file} are damaged or missing. The businesses are not touched. Delete what is left of accounts.db*, ` +
        `copy ${backup} to ${file}, and start again. ` +
        `A business made after that copy is in no list then: the server names it, and the README says how to bring it back.`
    : `The accounts in ${file} are damaged or missing, and there is no whole backup of them in ${backups}. ` +
        `To begin anew, move the folder away.`;
}
