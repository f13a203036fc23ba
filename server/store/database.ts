import { backup, DatabaseSync, type StatementSyncInstance } from '@photostructure/sqlite';
import { execFile } from 'node:child_process';
import { accessSync, constants, copyFileSync, existsSync, renameSync, rmSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { fold } from '../../common/fold';
import { isFixedPair, rateBetween } from '../../common/money';

export type SqlValue = string | number | bigint | null | Uint8Array;

/** The driver takes what lies a trace above a whole number for an integer and cuts it towards zero: 0 for nearly -1. */
const bindable = (value: SqlValue): SqlValue =>
  typeof value === 'number' && value - Math.floor(value) < Number.EPSILON ? Math.floor(value) : value;

type SqliteError = Error & { code?: string; errcode?: number };

/**
 * What can be wrong with a file or its disk. A closed one belongs to another user of the machine, or can't be written; a
 * locked one is in use; of a missing one the folder isn't there, as when its disk is unplugged. A newer one is whole, but
 * only newer versions know its form.
 */
type FileFault = 'damaged' | 'newer' | 'full' | 'closed' | 'locked' | 'missing';

/**
 * The faults by SQLite's numbers, by its words, which are all that some errors of the driver carry, and by the system's
 * codes.
 */
const faults: Record<string | number, FileFault> = {
  11: 'damaged',
  'database disk image is malformed': 'damaged',
  26: 'damaged',
  // A part of the disk can't be read.
  8458: 'damaged',
  'file is not a database': 'damaged',
  13: 'full',
  'database or disk is full': 'full',
  ENOSPC: 'full',
  // On a full disk, a file that nobody has open can't even be read.
  4874: 'full',
  14: 'closed',
  'unable to open database file': 'closed',
  EACCES: 'closed',
  EPERM: 'closed',
  EROFS: 'closed',
  // The system has made the disk read-only after a fault.
  778: 'closed',
  5: 'locked',
  'database is locked': 'locked',
  ENOENT: 'missing',
};

/** Tells a fault of the file or its disk from a failure of the work itself: null for the latter. */
export function fileFault(error: unknown): FileFault | null {
  const { code = '', errcode = 0, message } = error as SqliteError;
  // A damaged search index is told in many words.
  if (error instanceof DamagedFile || /^fts5: corrupt/.test(message)) return 'damaged';
  if (error instanceof NewerForm) return 'newer';
  // The lower byte is the kind of fault, the others only say more of it.
  return faults[errcode] ?? faults[errcode & 255] ?? faults[code] ?? faults[message] ?? null;
}

/** Notes what can be done without: where nothing can be written any more, the books can still be read. */
export function noteIfPossible(note: () => void): void {
  try {
    note();
  } catch (error) {
    if (!['full', 'closed'].includes(fileFault(error)!)) throw error;
  }
}

/** What the terminal is told of an error. Only a fault of the program needs the place where it came up. */
export const told = (error: unknown) => (fileFault(error) ? (error as Error).message : error);

/** The end of the name of a file that is still being written. */
export const unfinished = '.part';

/** Thrown for a file with damaged content, and in place of making a new, empty one where one with content should lie. */
export class DamagedFile extends Error {}

/** Thrown for a file that a newer version has written. */
export class NewerForm extends Error {}

/** The address of a file that nobody writes to: reading it leaves no trace beside it. */
const still = (file: string) => `${pathToFileURL(file).href}?immutable=1`;

/** Reads one row of a file that nobody writes to. */
export function peek<T>(file: string, sql: string): T | undefined {
  let connection: InstanceType<typeof DatabaseSync> | undefined;
  try {
    connection = new DatabaseSync(new URL(still(file)), { readOnly: true });
    return connection.prepare(sql).get() as T | undefined;
  } catch (error) {
    throw Object.assign(error as Error, { path: file });
  } finally {
    connection?.close();
  }
}

/** Whether a file holds anything. One that was copied without its log can be there and empty. */
export function hasContent(file: string): boolean {
  const [size, logged] = [file, `${file}-wal`].map((name) => statSync(name, { throwIfNoEntry: false })?.size ?? 0);
  return size > 0 && (logged > 0 || !!peek(file, 'SELECT 1 FROM sqlite_schema'));
}

const check = `
  const { DatabaseSync } = require(process.argv[1]);
  const file = new DatabaseSync(new URL(process.argv[2]), { readOnly: true });
  try { console.log(file.prepare('PRAGMA quick_check(1)').get().quick_check) } catch {}`;

/** Reads a file to its end, in a process of its own: a long book takes seconds, in which nobody else could work. */
export async function isWhole(file: string): Promise<boolean> {
  const library = createRequire(import.meta.url).resolve('@photostructure/sqlite');
  const { stdout } = await promisify(execFile)(process.execPath, ['--eval', check, library, still(file)]);
  return stdout.trim() === 'ok';
}

const outerSteps = ['BEGIN IMMEDIATE', 'COMMIT', 'ROLLBACK'];
const innerSteps = ['SAVEPOINT inside', 'RELEASE inside', 'ROLLBACK TO inside; RELEASE inside'];

type Statement = StatementSyncInstance & { names?: string[] };

/** The driver hands over lists of values three times as fast as rows with names, which are also slow to read. */
function named(statement: Statement, rows: SqlValue[][]): Record<string, SqlValue>[] {
  if (rows.length === 0) return [];
  // The table may have got more columns since, which "*" reads too.
  if (statement.names?.length !== rows[0].length) statement.names = statement.columns().map(({ name }) => name);
  const { names } = statement;
  return rows.map((values) => {
    const row: Record<string, SqlValue> = {};
    for (let place = 0; place < names.length; place++) row[names[place]] = values[place];
    return row;
  });
}

/** Functions for statements that need to know more of the same file than a statement can tell. */
export const fileFunctions = new Map<string, (db: Database, id: number) => string>();

/** One SQLite file. Values reach it as parameters only; statements are prepared once and kept. */
export class Database {
  private readonly connection: InstanceType<typeof DatabaseSync>;
  private readonly statements = new Map<string, Statement>();
  private depth = 0;
  private readonly later: (() => void)[] = [];
  private readonly undoing: (() => void)[] = [];

  /**
   * `file` may be ":memory:", for a database that lives as long as the object. One that is open to be read only refuses
   * every change.
   */
  constructor(
    readonly file: string,
    readonly readOnly = false,
  ) {
    // A file that may not be written would be opened to be read only, and fail later.
    if (!readOnly && existsSync(file)) accessSync(file, constants.W_OK);
    this.connection = new DatabaseSync(file, { readOnly });
    try {
      this.setUp();
    } catch (error) {
      this.connection.close();
      const { message, errcode } = error as SqliteError;
      // The file is named here, since SQLite's message doesn't say which it means.
      throw Object.assign(new Error(`${file}: ${message}`, { cause: error }), { errcode });
    }
  }

  private setUp(): void {
    // A book survives a killed process whole; only the last moments before a power cut may be missing.
    this.connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;');
    // The log may grow to 32 MB before it is worked into the file: doing so waits for the disk.
    this.connection.exec('PRAGMA wal_autocheckpoint = 8000');
    this.connection.exec('PRAGMA temp_store = MEMORY');
    // In kilobytes: the pages that the next calls read again, rather than copying them anew.
    this.connection.exec('PRAGMA cache_size = -32768');
    // The first function is for the few texts that are searched without being stored folded: what people wrote on a
    // journal's lines.
    this.connection.function('fold', { deterministic: true }, fold);
    this.connection.function('rateBetween', { deterministic: true }, rateBetween);
    this.connection.function('isFixedPair', { deterministic: true }, (one: string, other: string) =>
      Number(isFixedPair(one, other)),
    );
    for (const [name, answer] of fileFunctions) this.connection.function(name, (id: number) => answer(this, id));
  }

  get<T>(sql: string, ...values: SqlValue[]): T | undefined {
    const statement = this.prepare(sql);
    const row = statement.get(...values.map(bindable)) as unknown as SqlValue[] | undefined;
    return row && (named(statement, [row])[0] as T);
  }

  all<T>(sql: string, ...values: SqlValue[]): T[] {
    const statement = this.prepare(sql);
    return named(statement, statement.all(...values.map(bindable)) as unknown as SqlValue[][]) as T[];
  }

  /** Runs a changing statement; the answer is the number of rows it touched. */
  run(sql: string, ...values: SqlValue[]): number {
    return Number(this.prepare(sql).run(...values.map(bindable)).changes);
  }

  /** Runs several statements at once, for tables and pragmas. Never give it anything of a request. */
  exec(sql: string): void {
    this.connection.exec(sql);
  }

  /** Gives a table the columns that it lacks in older files; answers whether there were any. */
  addColumns(table: string, columns: Record<string, string>): boolean {
    const present = this.all<{ name: string }>('SELECT name FROM pragma_table_info(?)', table).map(({ name }) => name);
    const missing = Object.entries(columns).filter(([name]) => !present.includes(name));
    if (missing.length === 0) return false;
    const change = missing.map(([name, declaration]) => `ALTER TABLE "${table}" ADD COLUMN "${name}" ${declaration};`);
    // SQLite reads a strict table to its end for this, and after a damaged place refuses the whole transaction.
    const isDamaged = this.get("SELECT 1 FROM pragma_quick_check(?) WHERE quick_check <> 'ok'", table);
    if (isDamaged) this.describeAnew(table, change.join(''));
    else this.exec(change.join(''));
    return true;
  }

  /** Changes a table only in the text by which the file describes it, without reading a row. */
  private describeAnew(table: string, change: string): void {
    const description = (db: Database) =>
      db.get<{ sql: string }>("SELECT sql FROM sqlite_schema WHERE type = 'table' AND name = ?", table)!.sql;
    const empty = new Database(':memory:');
    empty.exec(`${description(this)}; ${change}`);
    this.connection.enableDefensive(false);
    this.exec('PRAGMA writable_schema = ON');
    this.run("UPDATE sqlite_schema SET sql = ? WHERE type = 'table' AND name = ?", description(empty), table);
    empty.close();
    // With another number, whoever else has the file open reads the descriptions anew as well.
    const { number } = this.get<{ number: number }>('SELECT schema_version AS number FROM pragma_schema_version')!;
    this.exec(`PRAGMA schema_version = ${number + 1}; PRAGMA writable_schema = RESET`);
    this.connection.enableDefensive(true);
  }

  /** Runs the work wholly or not at all. What a transaction within one has done is stored with the outer one. */
  transaction<T>(work: () => T): T {
    const [begin, end, undo] = this.depth > 0 ? innerSteps : outerSteps;
    const [later, undoing] = [this.later.length, this.undoing.length];
    this.connection.exec(begin);
    this.depth++;
    let result: T;
    try {
      result = work();
      this.connection.exec(end);
    } catch (error) {
      this.later.length = later;
      try {
        // A full disk has already ended the transaction.
        if (this.connection.isTransaction) this.connection.exec(undo);
      } catch {
        // So has a damaged index with an inner one. What went wrong is told, and undoes the outer one.
      }
      for (const work of this.undoing.splice(undoing)) work();
      throw error;
    } finally {
      this.depth--;
    }
    if (this.depth > 0) return result;
    this.undoing.length = 0;
    for (const work of this.later.splice(0)) work();
    return result;
  }

  /**
   * Runs the work in the transaction around it, or in one of its own. For work whose failure nobody catches to go on: within
   * a transaction of its own inside another, SQLite takes longer for each statement the more the work has changed.
   */
  inTransaction<T>(work: () => T): T {
    return this.depth > 0 ? work() : this.transaction(work);
  }

  /** Does what can't be undone, such as removing a file, when the changes are stored that call for it. */
  afterwards(work: () => void): void {
    if (this.depth > 0) this.later.push(work);
    else work();
  }

  /** Does what undoes another trace of the changes, such as a file that was added, if they are not stored after all. */
  ifUndone(work: () => void): void {
    this.undoing.push(work);
  }

  /**
   * Reads the file in the system's own memory of it, up to the most that SQLite allows: long tables come in half the time.
   * Where the disk can't give a page, the whole process ends, so this is only for one that serves nobody else.
   */
  readMapped(): void {
    this.connection.exec(`PRAGMA mmap_size = ${2 ** 31}`);
  }

  /**
   * Lets the connection show, from its next read on, the file as it is at that moment, whoever writes to it, until this
   * is called again.
   */
  holdStill(): void {
    // After a damaged place was read, nothing but this ends a transaction.
    if (this.connection.isTransaction) this.connection.exec('ROLLBACK');
    this.connection.exec('BEGIN');
    this.depth = 1;
  }

  /**
   * What differs as soon as anybody has changed the file; null within a transaction that changes it, which may be undone.
   */
  state(): string | null {
    if (this.depth > 0 && !this.readOnly) return null;
    const { others, own } = this.get<{ others: number; own: number }>(
      'SELECT data_version AS others, total_changes() AS own FROM pragma_data_version',
    )!;
    return `${others} ${own}`;
  }

  /**
   * Writes the whole database, as it is at this moment, to another file; others may go on writing to this one. Refuses a
   * damaged one, whose backups would push out the good ones.
   */
  async backUp(file: string): Promise<void> {
    // The backup is made in one step: between several, a change would make it begin again.
    await backup(this.connection, file, { rate: 2 ** 30 });
    if (!(await isWhole(file))) throw new DamagedFile(this.file);
  }

  /** Reads the file to its end; everybody waits meanwhile. */
  isWhole(): boolean {
    try {
      return this.get<{ quick_check: string }>('PRAGMA quick_check(1)')!.quick_check === 'ok';
    } catch (error) {
      // Some damaged places break off the reading itself.
      if (fileFault(error) !== 'damaged') throw error;
      return false;
    }
  }

  /** Copies a database that nobody else has open yet; everybody waits meanwhile. */
  copyTo(file: string): void {
    // The log is worked into the file first, for the file alone is copied.
    this.connection.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    try {
      copyFileSync(this.file, file + unfinished);
      renameSync(file + unfinished, file);
    } finally {
      rmSync(file + unfinished, { force: true });
    }
  }

  /**
   * Closes a file that is about to be replaced or deleted. The connection lives on until its statements are collected,
   * and would then remove the log of whatever lies under its name: so it gives up its log first. Refuses while another
   * connection still reads.
   */
  release(): void {
    this.connection.exec('PRAGMA journal_mode = DELETE');
    this.close();
  }

  /** Works the log into the file first, which is whole by itself then, also for whoever copies it alone. */
  close(): void {
    try {
      if (!this.readOnly) this.connection.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } catch {
      // On a full disk, or beside somebody who works with the file, the log stays and nothing is lost.
    }
    this.statements.clear();
    this.connection.close();
  }

  private prepare(sql: string): Statement {
    const statement: Statement = this.statements.get(sql) ?? this.connection.prepare(sql);
    if (!statement.names) statement.setReturnArrays(true);
    // A statement moves to the end at each use. Lists make a text for each shape of filter, and the longest unused one
    // goes.
    this.statements.delete(sql);
    this.statements.set(sql, statement);
    if (this.statements.size > 500) this.statements.delete(this.statements.keys().next().value!);
    return statement;
  }
}

/** Does work whose traces may lie in a business's file and in the accounts: both are written or neither. */
export const atOnce = <T>({ db, accounts }: Record<'db' | 'accounts', Database>, work: () => T): T =>
  db.transaction(() => accounts.transaction(work));
