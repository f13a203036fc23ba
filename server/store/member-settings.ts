/*
 * Keeps values as JSON text, one row for each user and key, so that a setting may have any shape
 * JSON can hold.
 */
import { bookTables } from './book';
import type { Database } from './database';

/** The settings that members chose for themselves in this business. */
bookTables(`
  CREATE TABLE IF NOT EXISTS memberSetting (
    userId INTEGER NOT NULL, key TEXT NOT NULL, value TEXT NOT NULL, PRIMARY KEY (userId, key)
  ) STRICT, WITHOUT ROWID;
`);

export function readMemberSetting<T>(db: Database, userId: number, key: string, unset: T): T {
  const row = db.get<{ value: string }>('SELECT value FROM memberSetting WHERE userId = ? AND key = ?', userId, key);
  // The row is tested, not its value: a stored `false` or `null` is returned, not `unset`.
  return row ? (JSON.parse(row.value) as T) : unset;
}

export function writeMemberSetting(db: Database, userId: number, key: string, value: unknown): void {
  db.run('INSERT OR REPLACE INTO memberSetting VALUES (?, ?, ?)', userId, key, JSON.stringify(value));
}
