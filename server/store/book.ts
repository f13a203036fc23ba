import type { AccountingMethod, BusinessType, InventoryMethod } from '../../common/enums';
import { fold } from '../../common/fold';
import { comparedIn, holdsPhone } from '../../common/phone';
import { Database, fileFault } from './database';
import { formOf, isOlder, raiseForm } from './form';

/** A business as it is stored in its own file. */
export interface BusinessInfo {
  key: string;
  name: string;
  legalName: string;
  businessType: BusinessType;
  businessLine: string;
  address: string;
  country: string;
  state: string;
  city: string;
  postalCode: string;
  phone: string;
  fax: string;
  website: string;
  email: string;
  economicCode: string;
  nationalCode: string;
  registrationNumber: string;
  currency: string;
  calendar: 'Persian' | 'Gregorian';
  taxRate: number;
  accountingMethod: AccountingMethod;
  supportMultiCurrency: boolean;
  otherCurrencies: string;
  apiEnabled: boolean;
  /** The tokens that are left to pay inquiries with. */
  tokenCredit: number;
}

/** A financial year; its key is the business's key, "y" and a number. Dates are days: "2026-03-21". */
export interface YearInfo {
  key: string;
  /** The number by which rows name the year: it stays the same in a copy of the business, whose keys are others. */
  number: number;
  name: string;
  startDate: string;
  endDate: string;
  closed: boolean;
  firstYear: boolean;
  allowEditOpeningBalance: boolean;
  useInventorySystem: boolean;
  inventoryMethod: InventoryMethod;
}

type Work = (db: Database) => void;
const tables: Work[] = [];

/** Declares tables of a business's file, beside the code that reads them. Statements say IF NOT EXISTS. */
export function bookTables(make: string | Work): void {
  tables.push(typeof make === 'string' ? (db) => db.exec(make) : make);
}

bookTables('CREATE TABLE IF NOT EXISTS doneOnce (work TEXT PRIMARY KEY) STRICT, WITHOUT ROWID');

/** Declares work that an older file needs once, under the name by which it is noted there. */
export function bookOnce(name: string, work: Work): void {
  bookTables((db) => {
    if (db.get('SELECT 1 FROM doneOnce WHERE work = ?', name)) return;
    work(db);
    db.run('INSERT INTO doneOnce VALUES (?)', name);
  });
}

/** Gives a table that is written by hand a column that it lacks in older files. */
export function bookColumn(table: string, column: string, declaration: string): void {
  bookTables((db) => db.addColumns(table, { [column]: declaration }));
}

// All records of one business draw their ids from one sequence, so an id alone names a record.
bookTables(`
  CREATE TABLE IF NOT EXISTS sequence (lastId INTEGER NOT NULL) STRICT;
  INSERT INTO sequence SELECT 0 WHERE NOT EXISTS (SELECT 1 FROM sequence);
`);

const steps: ((db: Database) => boolean)[] = [];

/**
 * Declares work that older files need and that would keep everybody waiting for long: a little is done at a time, while
 * others are served. Each step answers whether it found something to do.
 */
export function bookSteps(step: (db: Database) => boolean): void {
  steps.push(step);
}

/** Works on a file for a moment, in one transaction; answers whether there is more to do. */
export function workOn(db: Database, milliseconds: number): boolean {
  const end = performance.now() + milliseconds;
  return db.transaction(() => {
    while (steps.some((step) => step(db))) if (performance.now() > end) return true;
    return false;
  });
}

/** Opens a business's file, making the tables that it lacks. One of an older form is handed to `keep` before. */
export function openBook(file: string, keep: (db: Database) => void = () => {}): Database {
  const db = new Database(file);
  try {
    if (isOlder(db)) keep(db);
    bringToForm(db);
    // Without its years, a business has nothing to show.
    db.all('SELECT number FROM financialYear');
  } catch (error) {
    db.close();
    throw error;
  }
  return db;
}

/**
 * Makes what a file lacks, all at once or nothing. What meets a damaged place is left out, so that people go on with the
 * rest.
 */
function bringToForm(db: Database, left = new Set<Work>()): void {
  let current: Work;
  try {
    db.transaction(() => {
      for (current of [...tables, sortByAlphabet, comparePhones]) if (!left.has(current)) current(db);
      raiseForm(db);
    });
  } catch (error) {
    if (fileFault(error) !== 'damaged' || left.has(current!)) throw error;
    // SQLite refuses all else in a transaction that has met such a place.
    bringToForm(db, left.add(current!));
  }
}

/**
 * Mends the folded texts of older files: they have "ء" in the place of "آ", and sort names that begin with "آ" after
 * all with "ا".
 */
function sortByAlphabet(db: Database): void {
  if (formOf(db) > 0) return;
  const [first, last] = ['آ', 'ء'].map(fold);
  for (const { table, column } of foldedColumns(db)) {
    db.run(
      `UPDATE "${table}" SET "${column}" = replace(replace(replace("${column}", ?1, char(1)), ?2, ?1), char(1), ?2)
        WHERE instr("${column}", ?1) OR instr("${column}", ?2)`,
      first,
      last,
    );
  }
}

/** Mends the folded phone numbers of older files, which were found only as they had been typed. */
function comparePhones(db: Database): void {
  if (formOf(db) >= 8) return;
  for (const { table, column } of foldedColumns(db)) {
    const name = column.replace('Folded', '');
    if (!holdsPhone(name)) continue;
    const rows = db.all<{ id: number; text: string }>(
      `SELECT id, "${name}" AS text FROM "${table}" WHERE "${column}" GLOB '*[^0-9]*' OR "${column}" GLOB '[09][08]*'`,
    );
    for (const { id, text } of rows) {
      db.run(`UPDATE "${table}" SET "${column}" = ? WHERE id = ?`, fold(comparedIn(name, text)), id);
    }
  }
}

const foldedColumns = (db: Database) =>
  db.all<{ table: string; column: string }>(
    `SELECT m.name AS "table", c.name AS "column" FROM sqlite_schema AS m, pragma_table_info(m.name) AS c
      WHERE m.type = 'table' AND m.rootpage > 0 AND c.name LIKE '%Folded'`,
  );

/** The last id, year's number and entry of the log that a business has given: links and open tabs may name them. */
export interface Given {
  lastId: number;
  lastYear: number;
  lastEntry: number;
}

export const lastGiven = (db: Database): Given =>
  db.get<Given>(
    `SELECT lastId, ifnull((SELECT seq FROM sqlite_sequence WHERE name = 'financialYear'), 0) AS lastYear,
        (SELECT ifnull(max(id), 0) FROM actionLog) AS lastEntry
      FROM sequence`,
  )!;

/** Lets the business give only ids and numbers that come after the given ones. */
export function giveAfter(db: Database, { lastId, lastYear }: Given): void {
  db.run('UPDATE sequence SET lastId = max(lastId, ?)', lastId);
  db.run("UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = 'financialYear'", lastYear);
}

/** The next free id of the business; with a count, the first of so many in a row. */
export function nextId(db: Database, count = 1): number {
  db.run('UPDATE sequence SET lastId = lastId + ?', count);
  const { lastId } = db.get<{ lastId: number }>('SELECT lastId FROM sequence')!;
  return lastId - count + 1;
}
