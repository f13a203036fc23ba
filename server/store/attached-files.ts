import { randomBytes } from 'node:crypto';
import {
  copyFileSync,
  createReadStream,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  rmSync,
  statSync,
} from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { bookTables } from './book';
import type { Database } from './database';

/** The files that are attached to records; `file` is the name in the business's folder. */
bookTables(`
  CREATE TABLE IF NOT EXISTS attachment (
    id INTEGER PRIMARY KEY,
    recordId INTEGER NOT NULL,
    type TEXT NOT NULL,
    type2 TEXT NOT NULL,
    fileName TEXT NOT NULL,
    size INTEGER NOT NULL,
    file TEXT NOT NULL,
    thumbnail TEXT NOT NULL,
    createDateTime TEXT NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS attachmentByRecord ON attachment (recordId);
  CREATE INDEX IF NOT EXISTS attachmentByType ON attachment (type, type2);
`);

/** Gives a file a second name, under which it stays when the first gets another content or none. */
export function share(from: string, to: string): void {
  try {
    linkSync(from, to);
  } catch {
    // Some disks know no links, so the file is copied there.
    copyFileSync(from, to);
  }
}

/**
 * The files that people attach, in a folder beside the business's database. Their names are made here, and a file never
 * changes once it is written: backups and copies of the business share it and take no room of their own.
 */
export class AttachedFiles {
  constructor(private readonly folder: string) {}

  /** Adds a file and answers the name under which its content is found again. */
  async add(content: Buffer): Promise<string> {
    const name = randomBytes(16).toString('hex');
    mkdirSync(this.folder, { recursive: true });
    try {
      await writeFile(join(this.folder, name), content, { flag: 'wx' });
    } catch (error) {
      // On a full disk the piece would take the room that is left.
      this.remove(name);
      throw error;
    }
    return name;
  }

  /** How much of a file lies there: a power cut, or a copy of the folder that broke off, may have taken its end. */
  sizeOf(name: string): number {
    return statSync(join(this.folder, name)).size;
  }

  read(name: string) {
    return createReadStream(join(this.folder, name));
  }

  remove(name: string): void {
    rmSync(join(this.folder, name), { force: true });
  }

  /** Gives all files to another folder too; those that it has already stay, unless they have lost their end. */
  shareWith(other: AttachedFiles): void {
    const names = this.names();
    if (names.length > 0) mkdirSync(other.folder, { recursive: true });
    const known = new Set(other.names());
    for (const name of names.filter((one) => !known.has(one) || other.sizeOf(one) < this.sizeOf(one))) {
      other.remove(name);
      share(join(this.folder, name), join(other.folder, name));
    }
  }

  /**
   * Deletes the files that the business no longer knows, such as those that were added after the backup it went back
   * to.
   */
  sweep(db: Database): void {
    const known = new Set(db.all<{ file: string }>('SELECT file FROM attachment').map(({ file }) => file));
    this.names()
      .filter((name) => !known.has(name))
      .forEach((name) => this.remove(name));
  }

  removeAll(): void {
    rmSync(this.folder, { recursive: true, force: true });
  }

  private names(): string[] {
    return existsSync(this.folder) ? readdirSync(this.folder) : [];
  }
}
