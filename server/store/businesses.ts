import { randomInt } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import { BusinessUserStatus, UserType } from '../../common/enums';
import { toWireDateTime } from '../../common/wire-date';
import { AttachedFiles } from './attached-files';
import { openBook } from './book';
import { createBook, updateBusiness, type FirstYear, type NewBusiness } from './business';
import { Database } from './database';

// No "y": it separates a business's key from the number of its year. No letters that are taken for one another.
const alphabet = 'abcdefghjkmnpqrstuvwxz23456789';
export const keyLength = 10;

export enum BackupType {
  Manual = 1,
  Daily,
  BeforeRestore,
}

export interface Backup {
  key: string;
  type: BackupType;
  dateTime: string;
}

/** How many of the backups that nobody asked for are kept. */
const kept = { [BackupType.Daily]: 7, [BackupType.BeforeRestore]: 3 };
const day = 24 * 60 * 60 * 1000;

/**
 * The businesses' files. Each is opened when it is first needed and stays open. Everything of a business is in its one
 * file, and what people attached to its records in a folder beside it: so whole businesses are backed up, copied and
 * deleted as files.
 */
export class Businesses {
  private readonly folder: string;
  private readonly backupFolder: string;
  private readonly opened = new Map<string, Database>();

  constructor(
    dataFolder: string,
    private readonly accounts: Database,
  ) {
    this.folder = join(dataFolder, 'businesses');
    this.backupFolder = join(dataFolder, 'backups');
    mkdirSync(this.folder, { recursive: true });
  }

  /** The business's file; undefined when there is no such business. */
  open(key: string): Database | undefined {
    const open = this.opened.get(key);
    if (open) return open;
    // Only a key that the accounts know becomes a path.
    if (!this.accounts.get('SELECT 1 FROM business WHERE key = ?', key)) return undefined;
    const db = openBook(this.file(key));
    this.opened.set(key, db);
    return db;
  }

  /** What is attached to the business's records. */
  files(key: string): AttachedFiles {
    return new AttachedFiles(join(this.folder, `${key}.files`));
  }

  /** Makes a business with its first year; the user becomes its owner. Answers its key. */
  create(ownerId: number, business: NewBusiness, year: FirstYear, language: 'fa' | 'en'): string {
    const key = this.takeKey();
    try {
      createBook(this.open(key)!, key, business, year, language);
    } catch (error) {
      this.delete(key);
      throw error;
    }
    this.addOwner(key, ownerId);
    return key;
  }

  /** A business with the same records under another name. Its years have the same numbers. */
  async copy(key: string, name: string, ownerId: number): Promise<string> {
    const copy = this.takeKey();
    try {
      await this.write(key, this.file(copy), this.files(copy));
      updateBusiness(this.open(copy)!, { name });
    } catch (error) {
      this.delete(copy);
      throw error;
    }
    this.addOwner(copy, ownerId);
    return copy;
  }

  delete(key: string): void {
    this.release(key);
    this.accounts.run('DELETE FROM business WHERE key = ?', key);
    rmSync(this.file(key), { force: true });
    this.files(key).removeAll();
    rmSync(join(this.backupFolder, key), { recursive: true, force: true });
  }

  /** The latest first. */
  backups(key: string): Backup[] {
    const folder = join(this.backupFolder, key);
    if (!existsSync(folder)) return [];
    const names = readdirSync(folder).filter((name) => name.endsWith('.db'));
    return names
      .map((name) => {
        const [type, time] = name.slice(0, -'.db'.length).split('-').map(Number);
        return { key: name.slice(0, -'.db'.length), type, time, dateTime: toWireDateTime(new Date(time)) };
      })
      .sort((a, b) => b.time - a.time)
      .map(({ time: _, ...entry }) => entry);
  }

  async backUp(key: string, type: BackupType): Promise<void> {
    const folder = join(this.backupFolder, key);
    mkdirSync(folder, { recursive: true });
    const backupKey = `${type}-${Date.now()}`;
    const file = join(folder, `${backupKey}.db`);
    // Under its name only when it is whole.
    await this.write(key, `${file}.part`, this.backupFiles(key, backupKey));
    renameSync(`${file}.part`, file);
    if (type === BackupType.Manual) return;
    const old = this.backups(key).filter((entry) => entry.type === type);
    for (const entry of old.slice(kept[type])) this.deleteBackup(key, entry);
  }

  deleteBackup(key: string, backupEntry: Backup): void {
    rmSync(this.backupFile(key, backupEntry), { force: true });
    this.backupFiles(key, backupEntry.key).removeAll();
  }

  /** Puts back what the backup holds. What was there before is kept as a backup of its own. */
  async restore(key: string, backupEntry: Backup): Promise<void> {
    const file = this.file(key);
    await copyFile(this.backupFile(key, backupEntry), `${file}.part`);
    await this.backUp(key, BackupType.BeforeRestore);
    this.backupFiles(key, backupEntry.key).shareWith(this.files(key));
    // Nobody opens it in between, for nothing here waits.
    this.release(key);
    renameSync(`${file}.part`, file);
    this.files(key).sweep(this.open(key)!);
  }

  /** Backs up each business that was worked in since its last daily backup. */
  async backUpDaily(): Promise<void> {
    for (const { key } of this.accounts.all<{ key: string }>('SELECT key FROM business')) {
      const last = this.backups(key).find(({ type }) => type === BackupType.Daily);
      const lastTime = Number(last?.key.split('-')[1] ?? 0);
      const changed = Math.max(
        ...[this.file(key), `${this.file(key)}-wal`].map(
          (file) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0,
        ),
      );
      if (changed > lastTime && Date.now() - lastTime > day) await this.backUp(key, BackupType.Daily);
    }
  }

  close(): void {
    this.opened.forEach((db) => db.close());
    this.opened.clear();
  }

  private addOwner(key: string, userId: number): void {
    this.accounts.run(
      `INSERT INTO membership (businessKey, userId, address, status, owner, userType)
        SELECT ?, id, coalesce(email, phone), ?, 1, ? FROM user WHERE id = ?`,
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
      if (this.accounts.run(sql, key, new Date().toISOString()) === 1) return key;
    }
  }

  /** Writes the business as it is now to another place, while work in it goes on. */
  private async write(key: string, file: string, files: AttachedFiles): Promise<void> {
    // Before and after: of files that come or go meanwhile, none is missing that the written book names.
    this.files(key).shareWith(files);
    const source = new Database(this.file(key));
    try {
      await source.backUp(file);
    } finally {
      source.close();
    }
    this.files(key).shareWith(files);
  }

  /** Opened first, so that what its log still holds is in the file and the log is gone. */
  private release(key: string): void {
    this.open(key)?.release();
    this.opened.delete(key);
  }

  private file(key: string): string {
    return join(this.folder, `${key}.db`);
  }

  private backupFiles(key: string, backupKey: string): AttachedFiles {
    return new AttachedFiles(join(this.backupFolder, key, `${backupKey}.files`));
  }

  private backupFile(key: string, { key: backupKey }: Backup): string {
    return join(this.backupFolder, key, `${backupKey}.db`);
  }
}
