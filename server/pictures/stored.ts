import { randomBytes } from 'node:crypto';
import { bookTables } from '../store/book';
import type { Database } from '../store/database';

/** Pictures of contacts and products. They lie in the business's file and go where it goes. */
bookTables('CREATE TABLE IF NOT EXISTS picture (key TEXT PRIMARY KEY, data BLOB NOT NULL) STRICT, WITHOUT ROWID');

/** Stores a picture; its key can't be guessed, for product pictures are shown to people without an account. */
export function addPicture(db: Database, data: Buffer): string {
  const key = randomBytes(18).toString('base64url');
  db.run('INSERT INTO picture (key, data) VALUES (?, ?)', key, data);
  return key;
}

export function findPicture(db: Database, key: string): Buffer | undefined {
  const row = db.get<{ data: Uint8Array }>('SELECT data FROM picture WHERE key = ?', key);
  return row && Buffer.from(row.data);
}

export function removePicture(db: Database, key: string): void {
  db.run('DELETE FROM picture WHERE key = ?', key);
}
