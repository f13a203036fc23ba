import { randomInt, randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, truncateSync } from 'node:fs';
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import { BackupType, BusinessUserStatus, UserType } from '../../common/enums';
import { toWireDateTime } from '../../common/wire-date';
import { isBackupFolder, isDiskMissing } from './accounts-backup';
import { logRestore } from './action-log';
import { AttachedFiles, share } from './attached-files';
import { type BusinessInfo, type Given, giveAfter, lastGiven, openBook, workOn } from './book';
import { createBook, emptyBusiness, readBusiness, updateBusiness, type FirstYear, type NewBusiness } from './business';
import { clock } from './clock';
import {
  DamagedFile,
  Database,
  fileFault,
  hasContent,
  isWhole,
  noteIfPossible,
  peek,
  told,
  unfinished,
} from './database';
import { dropOldOutcomes } from './request-marks';

// The letters of keys. "y" isn't among them, for it separates a business's key from the number of its year, and neither
// are letters that are taken for one another.
const alphabet = 'abcdefghjkmnpqrstuvwxz23456789';
export const keyLength = 10;

export interface Backup {
  key: string;
  type: BackupType;
  dateTime: string;
}

/**
 * Reads, of a book that a backup replaces, what outlives that; null stands for one that can't be read. What is answered
 * writes it into the restored book.
 */
type Outlive = (former: Database | null) => (restored: Database) => void;

/** The number of backups that are kept of each type that nobody asks for. */
const kept = { [BackupType.Daily]: 7, [BackupType.BeforeRestore]: 3 };
const day = 24 * 60 * 60 * 1000;
/** The milliseconds of work that nobody notices who waits for an answer. */
const aMoment = 20;

/** A backup's key is its type and the moment at which it was made. */
const timeOf = ({ key }: Backup) => Number(key.split('-')[1]);
const isPast = (backup: Backup) => timeOf(backup) <= clock.time();
/** Who tries one backup after the other finds the way back to the books of today among these. */
const isWayBack = (backup: Backup) =>
  backup.type === BackupType.BeforeRestore && isPast(backup) && timeOf(backup) > clock.time() - 7 * 24 * 60 * 60 * 1000;

/** The ends of the names of an open database's files: its log holds changes that the file itself doesn't. */
const fileEnds = ['', '-wal'];
const remove = (file: string) =>
  [...fileEnds, '-shm', '-journal'].forEach((end) => rmSync(file + end, { force: true }));

/** Tells the terminal of a business that doesn't open. */
const tellUnreadable = (key: string, error: unknown) =>
  console.error(`The file of business ${key} can't be read:`, told(error));

const namesIn = (folder: string) => (existsSync(folder) ? readdirSync(folder) : []);

/** Removes the files that a server was writing when it was killed. */
const removePieces = (folder: string) =>
  namesIn(folder)
    .filter((name) => name.endsWith(unfinished))
    .forEach((name) => remove(join(folder, name)));

/**
 * The businesses' files. Each is opened when it is first needed and stays open. If the accounts are only read, so are
 * the files, and each shows the books of one moment. Everything of a business is in its one file, and in a folder
 * beside it are the files that people attached to its records: so whole businesses are backed up, copied and deleted as
 * files.
 */
export class Businesses {
  private readonly folder: string;
  private readonly backupFolder: string;
  private readonly opened = new Map<string, Database>();
  /** The copies of businesses that are being written, with the key of what each reads. */
  private readonly copies = new Map<Promise<void>, string>();
  /** The keys of those whose last daily backup has failed, as on a full disk or one that isn't connected. */
  private readonly withoutBackup = new Set<string>();
  /** Ends whatever other processes read of a business. */
  endReaders: (key: string) => Promise<void> = async () => {};

  constructor(
    dataFolder: string,
    private readonly accounts: Database,
  ) {
    this.folder = join(dataFolder, 'businesses');
    this.backupFolder = join(dataFolder, 'backups');
    if (accounts.readOnly) return;
    mkdirSync(this.folder, { recursive: true });
    try {
      [this.folder, this.backupFolder].forEach(removePieces);
      this.sweepUnbegun();
      for (const { key } of accounts.all<{ key: string }>('SELECT key FROM business')) this.sweepBackups(key);
    } catch (error) {
      // It only takes room, which is no reason to serve nobody.
      console.error('What broken-off backups have left could not be removed', error);
    }
  }

  /** Forgets the businesses of which a killed server had made no more than the key. */
  private sweepUnbegun(): void {
    const sql = 'SELECT key FROM business WHERE key NOT IN (SELECT businessKey FROM membership)';
    for (const { key } of this.accounts.all<{ key: string }>(sql)) {
      if (hasContent(this.file(key)) || namesIn(join(this.backupFolder, key)).length) continue;
      remove(this.file(key));
      this.files(key).removeAll();
      this.accounts.run('DELETE FROM business WHERE key = ?', key);
    }
  }

  /** Removes what is left of backups that never came about: their pieces, and attached files without a book. */
  private sweepBackups(key: string): void {
    const folder = join(this.backupFolder, key);
    removePieces(folder);
    const names = namesIn(folder);
    const isAlone = (name: string) => names.filter((one) => one.startsWith(name.replace(/files$/, ''))).length === 1;
    const left = names.filter((name) => name.endsWith('.files') && isAlone(name));
    left.forEach((name) => rmSync(join(folder, name), { recursive: true }));
  }

  /** The business's file; undefined when there is no such business. Throws when the file is damaged or missing. */
  open(key: string): Database | undefined {
    const open = this.opened.get(key);
    if (open) return open;
    // Only a key that the accounts know becomes a path.
    if (!this.accounts.get('SELECT 1 FROM business WHERE key = ?', key)) return undefined;
    const file = this.file(key);
    if (!hasContent(file)) throw new DamagedFile(file);
    return this.openFile(key);
  }

  private openFile(key: string): Database {
    const file = this.file(key);
    const db = this.accounts.readOnly ? new Database(file, true) : this.openOlder(key, file);
    this.opened.set(key, db);
    if (db.readOnly) {
      db.readMapped();
      db.holdStill();
    } else this.bringUpToDate(key, db);
    return db;
  }

  /** Opens a file that may be of an older version, which is kept. Older backups go only once the file is open. */
  private openOlder(key: string, file: string): Database {
    let kept = '';
    try {
      const db = openBook(file, (old) => (kept = this.keepOlder(key, old)));
      if (kept) this.dropOldBackups(key, BackupType.Daily);
      return db;
    } catch (error) {
      // Each further try copies the file again.
      const copy = kept && this.backups(key).find((entry) => entry.key === kept);
      if (copy) this.deleteBackup(key, copy);
      throw error;
    }
  }

  /** Does what an older file still needs between the calls, until the file is closed; a short file is ready at once. */
  private bringUpToDate(key: string, db: Database): void {
    if (this.opened.get(key) !== db) return;
    try {
      if (workOn(db, aMoment)) setTimeout(() => this.bringUpToDate(key, db), aMoment).unref();
    } catch (error) {
      console.error(`The file of business ${key} is not up to date; this goes on when it opens again:`, told(error));
    }
  }

  /**
   * The business as lists show it. When its file can't be opened, its name is looked for there and in its backups. One
   * that is damaged inside can be opened, but gets no more backups.
   */
  describe(key: string): {
    business: BusinessInfo;
    damaged: boolean;
    newer?: boolean;
    damagedInside?: boolean;
    withoutBackup?: boolean;
  } {
    try {
      const business = readBusiness(this.open(key)!, key);
      const [damagedInside, withoutBackup] = [this.isDamagedInside(key), this.withoutBackup.has(key)];
      return { business, damaged: false, damagedInside, withoutBackup };
    } catch (error) {
      tellUnreadable(key, error);
      const newer = fileFault(error) === 'newer';
      return {
        business: { ...emptyBusiness, name: key, tokenCredit: 0, ...this.findName(key), key },
        // A whole file may wait for room on the disk, or belong to another user of the machine.
        damaged: newer || fileFault(error) === 'damaged',
        newer,
      };
    }
  }

  /**
   * The businesses that are in nobody's list: the accounts were lost, and a copy took their place that is older, or the
   * server was killed while it made one. Of some only the backups may be left.
   */
  forgotten(): { key: string; name: string }[] {
    const owned = this.accounts.all<{ key: string }>('SELECT DISTINCT businessKey AS key FROM membership');
    const known = new Set(owned.map(({ key }) => key));
    const files = namesIn(this.folder).filter((name) => name.endsWith('.db'));
    const unknown = files.map((name) => name.slice(0, -'.db'.length)).filter((key) => !known.has(key));
    for (const key of unknown) {
      try {
        // This works the log into the file, so that whoever takes the file alone has all of it.
        new Database(this.file(key)).close();
      } catch (error) {
        tellUnreadable(key, error);
      }
    }
    const backedUp = namesIn(this.backupFolder).filter(
      (name) => isBackupFolder(name) && !known.has(name) && this.readableBackups(name).length > 0,
    );
    return [...new Set([...unknown, ...backedUp])].map((key) => ({ key, name: this.findName(key)?.name ?? '' }));
  }

  /** The backups of a business; none where their folder is closed to the server, as after a start by another user. */
  private readableBackups(key: string): Backup[] {
    try {
      return this.reachableBackups(key);
    } catch (error) {
      tellUnreadable(key, error);
      return [];
    }
  }

  private findName(key: string): Pick<BusinessInfo, 'name' | 'calendar'> | undefined {
    for (const file of [this.file(key), ...this.readableBackups(key).map((backup) => this.backupFile(key, backup))]) {
      try {
        return peek(file, 'SELECT name, calendar FROM business');
      } catch {
        // This one may be damaged as well, so an older one is tried.
      }
    }
    return undefined;
  }

  /** The folder of the files that are attached to the business's records. */
  files(key: string): AttachedFiles {
    return new AttachedFiles(join(this.folder, `${key}.files`));
  }

  /** Makes a business with its first year; the user becomes its owner. Answers its key. */
  create(ownerId: number, business: NewBusiness, year: FirstYear, language: 'fa' | 'en'): string {
    const key = this.takeKey();
    try {
      createBook(this.openFile(key), key, business, year, language);
    } catch (error) {
      this.erase(key);
      throw error;
    }
    this.addOwner(key, ownerId);
    return key;
  }

  /**
   * A business with the same records under another name. Its years have the same numbers. It stands in its owner's list only
   * once `ready` has taken away what is the original's alone.
   */
  async copy(
    key: string,
    name: string,
    ownerId: number,
    ready = (_copy: string, _db: Database) => {},
  ): Promise<string> {
    const copy = this.takeKey();
    const file = this.file(copy);
    // A killed server leaves no book that is in nobody's list.
    const next = file + unfinished;
    try {
      await this.write(key, next, this.files(copy));
      const book = openBook(next);
      updateBusiness(book, { name });
      this.accounts.transaction(() => {
        this.addOwner(copy, ownerId);
        ready(copy, book);
        book.release();
        renameSync(next, file);
      });
    } catch (error) {
      remove(next);
      this.erase(copy);
      throw error;
    }
    return copy;
  }

  /** Waits until nothing else reads a business: its file can't be replaced or deleted meanwhile. */
  private async whenUnread(key: string): Promise<void> {
    const copies = () => [...this.copies].filter(([, source]) => source === key).map(([copy]) => copy);
    do {
      await Promise.allSettled(copies());
      await this.endReaders(key);
    } while (copies().length);
  }

  async delete(key: string): Promise<void> {
    this.refuseWithoutDisk();
    await this.whenUnread(key);
    this.erase(key);
  }

  /**
   * Deletes a business, whatever state its file is in. The files go first: on a full disk they make the room that the
   * accounts need.
   */
  private erase(key: string): void {
    const file = this.file(key);
    const db = this.opened.get(key);
    try {
      db?.release();
    } catch (error) {
      if (fileFault(error) === 'locked') throw error;
      db!.close();
    }
    this.opened.delete(key);
    // The files are emptied, for a closed connection keeps their room until its statements are collected.
    for (const end of fileEnds) if (existsSync(file + end)) truncateSync(file + end);
    remove(file);
    this.files(key).removeAll();
    rmSync(join(this.backupFolder, key), { recursive: true, force: true });
    this.accounts.run('DELETE FROM business WHERE key = ?', key);
  }

  /** Tells of a disk with the backups that isn't connected, as reading from it would. */
  private refuseWithoutDisk(): void {
    if (isDiskMissing(this.backupFolder)) readdirSync(this.backupFolder);
  }

  /**
   * The business's backups, the latest first. Those from the future come last: a wrong clock has dated them ahead, and they
   * would stand for years in place of new ones.
   */
  backups(key: string): Backup[] {
    this.refuseWithoutDisk();
    return this.reachableBackups(key);
  }

  private reachableBackups(key: string): Backup[] {
    return namesIn(join(this.backupFolder, key))
      .filter((name) => name.endsWith('.db'))
      .map((name) => {
        const [type, time] = name.slice(0, -'.db'.length).split('-').map(Number);
        return { key: name.slice(0, -'.db'.length), type, dateTime: toWireDateTime(new Date(time)) };
      })
      .sort((a, b) => Number(isPast(b)) - Number(isPast(a)) || timeOf(b) - timeOf(a));
  }

  async backUp(key: string, type: BackupType): Promise<void> {
    const folder = join(this.backupFolder, key);
    mkdirSync(folder, { recursive: true });
    const backupKey = `${type}-${clock.time()}`;
    const file = join(folder, `${backupKey}.db`);
    const files = this.backupFiles(key, backupKey);
    try {
      await this.write(key, file, files);
    } catch (error) {
      files.removeAll();
      throw error;
    }
    this.withoutBackup.delete(key);
    if (type !== BackupType.Manual) this.dropOldBackups(key, type);
  }

  /**
   * Makes a daily backup of a business that an older version has left, before this one changes the form of its file. A
   * damaged one isn't copied: it is opened again and again, and each copy would push out a good one. Answers the backup's
   * key.
   */
  private keepOlder(key: string, old: Database): string {
    if (!old.isWhole()) {
      this.noteDamage(key, true);
      return '';
    }
    const backupKey = `${BackupType.Daily}-${clock.time()}`;
    mkdirSync(join(this.backupFolder, key), { recursive: true });
    try {
      this.files(key).shareWith(this.backupFiles(key, backupKey));
      old.copyTo(this.backupFile(key, { key: backupKey }));
    } catch (error) {
      this.backupFiles(key, backupKey).removeAll();
      throw error;
    }
    return backupKey;
  }

  private dropOldBackups(key: string, type: keyof typeof kept): void {
    const old = this.backups(key)
      .filter((entry) => entry.type === type)
      .slice(kept[type]);
    for (const entry of old) if (!isWayBack(entry)) this.deleteBackup(key, entry);
  }

  deleteBackup(key: string, backupEntry: Backup): void {
    remove(this.backupFile(key, backupEntry));
    this.backupFiles(key, backupEntry.key).removeAll();
  }

  /**
   * Puts back what the backup holds. What was there before is kept as a backup of its own, and hands on what outlives a
   * restore.
   */
  async restore(
    key: string,
    backupEntry: Backup,
    user = { id: 0, name: '' },
    title = '',
    outlive: Outlive = () => () => {},
  ): Promise<void> {
    const file = this.file(key);
    const next = `${file}.${randomUUID()}${unfinished}`;
    try {
      await copyFile(this.backupFile(key, backupEntry), next);
      if (!(await isWhole(next))) throw new DamagedFile(next);
      await this.whenUnread(key);
      const book = openBook(next);
      // From here on nothing waits, so whatever was saved is in the book that is put aside.
      this.accounts.transaction(() => {
        const { found, isDamaged } = this.release(key, (former) => ({
          given: lastGiven(former),
          handOn: outlive(former),
        }));
        const { given, handOn } = found ?? { given: this.farAfter(key, lastGiven(book)), handOn: outlive(null) };
        giveAfter(book, given);
        logRestore(book, user, title, given.lastEntry);
        handOn(book);
        book.release();
        // What the chosen backup lacks may lie with another one.
        for (const one of [backupEntry, ...this.backups(key)])
          this.backupFiles(key, one.key).shareWith(this.files(key));
        this.putAside(key, isDamaged);
        renameSync(next, file);
        this.noteDamage(key, false);
        // The damaged file could not be copied.
        this.withoutBackup.delete(key);
      });
    } finally {
      remove(next);
    }
    this.files(key).sweep(this.open(key)!);
    this.dropOldBackups(key, BackupType.BeforeRestore);
  }

  /**
   * Numbers further on than anybody gets from a backup to the day on which the book is damaged. They are twice as far
   * each time, for the same old backup may be needed again.
   */
  private farAfter(key: string, { lastId, lastYear, lastEntry }: Given): Given {
    const sql = 'UPDATE business SET timesDamaged = timesDamaged + 1 WHERE key = ? RETURNING timesDamaged AS times';
    const steps = 2 ** (this.accounts.get<{ times: number }>(sql, key)!.times - 1);
    return { lastId: lastId + steps * 1e8, lastYear: lastYear + steps * 100, lastEntry: lastEntry + steps * 1e8 };
  }

  /** Makes a backup of a book that was closed, just before another takes its place. */
  private putAside(key: string, isDamaged: boolean): void {
    const file = this.file(key);
    const backupKey = `${BackupType.BeforeRestore}-${clock.time()}`;
    this.files(key).shareWith(this.backupFiles(key, backupKey));
    // A damaged book can't be restored, but perhaps somebody can save something of it.
    const backup = this.backupFile(key, { key: backupKey }).replace(/db$/, isDamaged ? 'damaged' : 'db');
    // The backups may lie on another disk, to which nothing can be moved.
    for (const end of fileEnds) if (existsSync(file + end)) share(file + end, backup + end);
    // The book that takes the place would be read with this log.
    rmSync(`${file}-wal`, { force: true });
  }

  /** Backs up each business that was worked in since its last daily backup. One that fails stops no other. */
  async backUpDaily(): Promise<void> {
    dropOldOutcomes(this.accounts);
    for (const { key } of this.accounts.all<{ key: string }>('SELECT key FROM business')) {
      try {
        if (this.isBackupDue(key)) {
          dropOldOutcomes(this.open(key)!);
          // A newer version keeps the file as it was before it opens it, which is the day's backup.
          if (this.isBackupDue(key)) await this.backUp(key, BackupType.Daily);
        }
        // The disk may have come back with a backup that is new enough.
        this.withoutBackup.delete(key);
      } catch (error) {
        this.withoutBackup.add(key);
        console.error(`The daily backup of business ${key} failed`, error);
      }
    }
  }

  private isDamagedInside(key: string): boolean {
    return !!this.accounts.get('SELECT 1 FROM business WHERE key = ? AND damagedInside', key);
  }

  private isBackupDue(key: string): boolean {
    // The mark may be older than the file, where the accounts were put back. A backup reads it to its end.
    if (this.isDamagedInside(key)) return true;
    const last = this.backups(key).find((entry) => entry.type === BackupType.Daily && isPast(entry));
    const lastTime = last ? timeOf(last) : 0;
    const changed = fileEnds.map((end) => statSync(this.file(key) + end, { throwIfNoEntry: false })?.mtimeMs ?? 0);
    return Math.max(...changed) > lastTime && clock.time() - lastTime > day;
  }

  /** Lets the files that are open to be read only show the books as they are from now on. */
  holdStill(): void {
    this.opened.forEach((db) => db.holdStill());
  }

  close(): void {
    this.opened.forEach((db) => db.close());
    this.opened.clear();
  }

  private addOwner(key: string, userId: number): void {
    this.accounts.run(
      `INSERT INTO membership (businessKey, userId, address, status, owner, userType)
        SELECT ?, id, coalesce(confirmedEmail, confirmedPhone, email, phone), ?, 1, ? FROM user WHERE id = ?`,
      key,
      BusinessUserStatus.Accepted,
      UserType.Admin,
      userId,
    );
  }

  private takeKey(): string {
    for (;;) {
      const key = Array.from({ length: keyLength }, () => alphabet[randomInt(alphabet.length)]).join('');
      const sql = 'INSERT OR IGNORE INTO business (key, createdAt) VALUES (?, ?)';
      if (this.accounts.run(sql, key, clock.now().toISOString()) === 1) return key;
    }
  }

  /** Writes the business as it is now to another place, while work in it goes on. */
  private async write(key: string, file: string, files: AttachedFiles): Promise<void> {
    const copy = this.writeCopy(key, file, files);
    this.copies.set(copy, key);
    try {
      await copy;
    } finally {
      this.copies.delete(copy);
    }
  }

  private async writeCopy(key: string, file: string, files: AttachedFiles): Promise<void> {
    // Files are shared before and after the book is written: of those that come or go meanwhile, none is missing that
    // the written book names.
    this.files(key).shareWith(files);
    // The business is opened to check its file: the copy of an emptied one would look like a whole one, and push out
    // good backups.
    this.open(key);
    const source = new Database(this.file(key), true);
    try {
      await source.backUp(file + unfinished);
      this.noteDamage(key, false);
      this.files(key).shareWith(files);
      // The copy gets its name only when it is whole.
      renameSync(file + unfinished, file);
    } catch (error) {
      if (fileFault(error) === 'damaged') this.noteDamage(key, true);
      // The piece is removed: on a full disk each attempt would leave another.
      remove(file + unfinished);
      throw error;
    } finally {
      source.close();
    }
  }

  /** Keeps for the list whether a file is damaged that can be opened: only a backup reads it to its end. */
  noteDamage(key: string, isDamaged: boolean): void {
    const sql = 'UPDATE business SET damagedInside = ?1 WHERE key = ?2 AND damagedInside <> ?1';
    noteIfPossible(() => this.accounts.run(sql, +isDamaged, key));
  }

  /** Closes a file that is to be replaced. What is found is read of it before; null when that can't be read. */
  private release<T>(key: string, read: (db: Database) => T): { found: T | null; isDamaged: boolean } {
    let found: T | null = null;
    let isDamaged = false;
    try {
      // The file is opened first, so that what its log still holds is in the file and the log is gone.
      const db = this.open(key)!;
      found = read(db);
      db.release();
    } catch (error) {
      // With room, rights or patience, these files can be opened after all.
      if (['full', 'closed', 'locked'].includes(fileFault(error)!)) throw error;
      found = null;
      this.opened.get(key)?.close();
      // A newer one is whole, and its own version will restore it.
      isDamaged = fileFault(error) !== 'newer';
    }
    this.opened.delete(key);
    return { found, isDamaged };
  }

  private file(key: string): string {
    return join(this.folder, `${key}.db`);
  }

  private backupFiles(key: string, backupKey: string): AttachedFiles {
    return new AttachedFiles(join(this.backupFolder, key, `${backupKey}.files`));
  }

  private backupFile(key: string, { key: backupKey }: Pick<Backup, 'key'>): string {
    return join(this.backupFolder, key, `${backupKey}.db`);
  }
}
