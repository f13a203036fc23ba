import { randomInt } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { BusinessUserStatus, UserType } from '../../common/enums';
import { openBook } from './book';
import { createBook, type FirstYear, type NewBusiness } from './business';
import type { Database } from './database';

// No "y": it separates a business's key from the number of its year. No letters that are taken for one another.
const alphabet = 'abcdefghjkmnpqrstuvwxz23456789';
const keyLength = 10;

/** The businesses' files. Each is opened when it is first needed and stays open. */
export class Businesses {
  private readonly folder: string;
  private readonly opened = new Map<string, Database>();

  constructor(
    dataFolder: string,
    private readonly accounts: Database,
  ) {
    this.folder = join(dataFolder, 'businesses');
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

  /** Makes a business with its first year; the user becomes its owner. Answers its key. */
  create(ownerId: number, business: NewBusiness, year: FirstYear, language: 'fa' | 'en'): string {
    const key = this.takeKey();
    createBook(this.open(key)!, key, business, year, language);
    this.accounts.run(
      `INSERT INTO membership (businessKey, userId, address, status, owner, userType)
        SELECT ?, id, coalesce(email, phone), ?, 1, ? FROM user WHERE id = ?`,
      key,
      BusinessUserStatus.Accepted,
      UserType.Admin,
      ownerId,
    );
    return key;
  }

  private takeKey(): string {
    for (;;) {
      const key = Array.from({ length: keyLength }, () => alphabet[randomInt(alphabet.length)]).join('');
      const sql = 'INSERT OR IGNORE INTO business (key, createdAt) VALUES (?, ?)';
      if (this.accounts.run(sql, key, new Date().toISOString()) === 1) return key;
    }
  }

  close(): void {
    this.opened.forEach((db) => db.close());
    this.opened.clear();
  }

  private file(key: string): string {
    return join(this.folder, `${key}.db`);
  }
}
