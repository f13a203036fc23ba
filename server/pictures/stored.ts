import { randomBytes } from 'node:crypto';
import { bookTables } from '../store/book';
import type { Database } from '../store/database';

/** Pictures of contacts and products. They lie in the business's file and go where it goes. */
bookTables('CREATE TABLE IF NOT EXISTS picture (key TEXT PRIMARY KEY, data BLOB NOT NULL) STRICT, WITHOUT ROWID');

const prefix = 'data:image/jpeg;base64,';
const maxBytes = 4 * 1024 * 1024;

/** The JPEG behind a data URL; null when it is anything else. */
export function jpegOf(dataUrl: string): Buffer | null {
  if (!dataUrl.startsWith(prefix) || dataUrl.length > maxBytes * 1.4) return null;
  const data = Buffer.from(dataUrl.slice(prefix.length), 'base64');
  return isJpeg(data) ? data : null;
}

/** Walks the segments up to the one that holds the picture's size: a browser must not be served anything else. */
export function isJpeg(data: Buffer): boolean {
  if (data.length < 4 || data.readUInt16BE(0) !== 0xffd8) return false;
  for (let at = 2; at + 9 < data.length && data[at] === 0xff; at += 2 + data.readUInt16BE(at + 2)) {
    const marker = data[at + 1];
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) return data.readUInt16BE(at + 5) > 0 && data.readUInt16BE(at + 7) > 0;
  }
  return false;
}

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
