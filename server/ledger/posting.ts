import { DocumentStatus, DocumentType, TransactionType } from '../../common/enums';
import { fold } from '../../common/fold';
import { groupBy } from '../../common/group-by';
import type { CurrencyRate } from '../../common/money';
import type { Language } from '../http/calls';
import { Refusal, refuse } from '../http/refusal';
import { type Role, accountOf, detailTypeOf } from '../kinds/account';
import { textOf } from '../records/faults';
import { nextNumber } from '../records/numbers';
import { addReference } from '../records/references';
import { noteChanges } from '../records/unchanged';
import { type BusinessInfo, type YearInfo, bookColumn, bookTables, nextId } from '../store/book';
import { homeCurrency } from '../store/business';
import type { Database, SqlValue } from '../store/database';
import { Stage } from '../store/stage';
import { SumTable } from '../store/sum-table';
import { amountOf, unitsOf } from '../store/units';
import { copyMoves, moveAgain } from './moved-lines';
import { languageOf, type OwnWords, say } from './own-words';
import { detailFault } from './rules';
import { moveBalance, sumDocument, sumsTooLarge } from './sums';

/**
 * A line's amounts are whole numbers of the currency's smallest unit; without a sub-account or project it has 0 there.
 * The document carries its totals as they are shown, for its list to be searched and sorted by them.
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS document (
    id INTEGER PRIMARY KEY, year INTEGER NOT NULL, number INTEGER NOT NULL, reference INTEGER NOT NULL,
    dateTime TEXT NOT NULL, description TEXT NOT NULL, descriptionFolded TEXT NOT NULL, type INTEGER NOT NULL,
    stage INTEGER NOT NULL, status INTEGER NOT NULL, isManual INTEGER NOT NULL, locked INTEGER NOT NULL DEFAULT 0,
    projectId INTEGER, debit REAL NOT NULL, credit REAL NOT NULL, sourceId INTEGER NOT NULL,
    createdBy INTEGER NOT NULL, currencyConversionTable TEXT
  ) STRICT;
  -- The list reads these two alone, whatever columns it is filtered by; only texts are looked up in the table.
  CREATE INDEX IF NOT EXISTS documentNumber
    ON document (year, number, dateTime, status, isManual, locked, debit, projectId);
  CREATE INDEX IF NOT EXISTS documentDate ON document (year, dateTime, number, status, isManual, locked);
  CREATE INDEX IF NOT EXISTS documentReference ON document (year, reference);
  CREATE INDEX IF NOT EXISTS documentSource ON document (sourceId) WHERE sourceId > 0;
  CREATE TABLE IF NOT EXISTS journalLine (
    documentId INTEGER NOT NULL REFERENCES document (id), id INTEGER NOT NULL, accountId INTEGER NOT NULL,
    detailId INTEGER NOT NULL, type INTEGER NOT NULL, amount INTEGER NOT NULL, currency TEXT NOT NULL,
    currencyAmount INTEGER NOT NULL, quantity REAL NOT NULL, description TEXT NOT NULL, info TEXT NOT NULL,
    projectId INTEGER NOT NULL, checkId INTEGER NOT NULL, warehouseId INTEGER NOT NULL,
    PRIMARY KEY (documentId, id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS lineAccount ON journalLine (accountId, detailId);
  CREATE INDEX IF NOT EXISTS lineDetail ON journalLine (detailId);
  CREATE INDEX IF NOT EXISTS lineCheck ON journalLine (checkId) WHERE checkId > 0;
  CREATE INDEX IF NOT EXISTS lineCurrency ON journalLine (currency);
`);
bookColumn('journalLine', 'moveId', 'INTEGER NOT NULL DEFAULT 0');
// Where a document was moved to another day, it can know the exchange rates that were entered up to that day and before
// this id. Back on its first day it counts as never moved.
bookColumn('document', 'movedId', 'INTEGER');
bookColumn('document', 'firstDate', 'TEXT');

noteChanges('journalLine', (row) => `${row}.documentId`);

const ofDocument = (column: string) => `(SELECT ${column} FROM document WHERE id = row.documentId)`;
const onSide = (type: TransactionType) => `iif(row.type = ${type}, row.amount, 0)`;
/** Like `recordBalance`, but for each project: the balances of members who see only the documents of some. */
new SumTable('projectBalance', {
  table: 'journalLine',
  counts: `row.projectId > 0 AND row.detailId > 0 AND ${ofDocument('stage')} <> ${Stage.ClosingPermanentAccounts}`,
  keys: {
    year: ofDocument('year'),
    detailId: 'row.detailId',
    accountId: 'row.accountId',
    projectId: 'row.projectId',
  },
  sums: {
    debit: onSide(TransactionType.Debit),
    credit: onSide(TransactionType.Credit),
    currencyBalance: `iif(row.type = ${TransactionType.Debit}, row.currencyAmount, -row.currencyAmount)`,
  },
});

/** One side of what is booked, with amounts as on the wire. An amount below zero goes to the other side. */
export interface EntryLine {
  accountId: number;
  type: TransactionType;
  /** The amount in the business's currency. */
  amount: number;
  /** The contact, bank, cash desk, petty cash or product that the account asks for. */
  detailId?: number;
  /** The line's own currency and the amount in it, when it isn't the business's. */
  currency?: string;
  currencyAmount?: number;
  quantity?: number;
  description?: string | OwnWords;
  info?: string;
  /** The line's project; that of the document, unless told. */
  projectId?: number;
  checkId?: number;
  warehouseId?: number;
  /** The move of stock whose cost the line books. */
  moveId?: number;
  /** Whether the record itself names the account, so that nothing else decides on it. */
  isChosen?: boolean;
}

type LineRest = Omit<EntryLine, 'accountId' | 'type' | 'amount'>;

/** Writes lines on the accounts that play a role: `debit(AccountType.BankFees, fee)`. */
export function roleLines(db: Database) {
  const on =
    (type: TransactionType) =>
    (role: Role, amount: number, rest?: LineRest): EntryLine => ({
      accountId: accountOf(db, role),
      type,
      amount,
      ...rest,
    });
  return { debit: on(TransactionType.Debit), credit: on(TransactionType.Credit) };
}

export const otherSide = (type: TransactionType) =>
  type === TransactionType.Debit ? TransactionType.Credit : TransactionType.Debit;

/** What a record books: the content of one journal document. */
export interface Entry {
  type: DocumentType;
  /** The day as "2026-03-21". */
  date: string;
  description: string | OwnWords;
  lines: EntryLine[];
  projectId?: number;
  /** The record that the document is written for; none when a person wrote the document by hand. */
  sourceId?: number;
  /** The document that this one takes back: a new one keeps to the accounts to which the lines of that were moved. */
  takesBack?: number;
  /** A draft written by hand may still differ on its sides. */
  status?: DocumentStatus;
  /** The accounts that a closing document closes. */
  closes?: Stage.ClosingTemporaryAccounts | Stage.ClosingPermanentAccounts;
  /** The document's number; with 0 or none it gets the next one. */
  number?: number;
  /** The document's own exchange rates. */
  currencyTable?: { items: CurrencyRate[] } | null;
}

/** The open year of a business, as the context of every call has it. */
export interface Books {
  db: Database;
  business: Pick<BusinessInfo, 'currency'>;
  year: Pick<YearInfo, 'number' | 'startDate' | 'endDate'>;
  user?: { id: number };
  language?: Language;
}

interface Writing {
  /** 0 for a new document. */
  documentId: number;
  type: DocumentType;
  /** None for one that is deleted. */
  lines: StoredLine[];
  date: string;
}
/** What has to be kept before a document is written, written anew or deleted. */
export const beforeWriting: ((db: Database, writing: Writing) => void)[] = [];

/**
 * Books a record: writes its journal document, or writes the document of the given id anew. Call it in the transaction
 * that saves the record. What does not balance is refused, save for a person's own draft. A locked document stays as
 * it is; its record is refused if it would book anything else.
 */
export function post(books: Books, entry: Entry, documentId = 0): number {
  const { db, business, year } = books;
  refuseOutsideYear(books, entry.date);
  const language = languageOf(() => textsOf(db, documentId), [entry, ...entry.lines], books.language);
  const description = say(entry.description, language);
  const own = { ...entry, description, lines: moveAgain(db, documentId || (entry.takesBack ?? 0), entry.lines) };
  const lines = storedLines(db, own, business.currency, language);
  const sum = (side: TransactionType) =>
    lines.reduce((total, { type, amount }) => (type === side ? total + amount : total), 0);
  const [debit, credit] = [sum(TransactionType.Debit), sum(TransactionType.Credit)];
  refuse(![debit, credit].every(Number.isSafeInteger) && 'Amounts-Too-Large');
  const isManual = entry.type === DocumentType.Normal && !entry.sourceId;
  const isDraft = isManual && entry.status === DocumentStatus.Draft;
  if (debit !== credit && !isDraft) throw new Refusal('Document-Not-Balanced');

  const header = {
    dateTime: entry.date,
    description,
    descriptionFolded: fold(description),
    type: entry.type,
    stage: stageOf(entry),
    status: entry.status ?? DocumentStatus.Approved,
    projectId: entry.projectId || null,
    debit: amountOf(debit, business.currency),
    credit: amountOf(credit, business.currency),
    currencyConversionTable: entry.currencyTable ? JSON.stringify(entry.currencyTable) : null,
  };
  if (documentId && !isManual && isLocked(db, documentId)) {
    if (dateOf(db, documentId) === entry.date && bookAlike(lines, readLines(db, documentId))) return documentId;
  }
  return db.transaction(() => {
    const writing = { documentId, type: entry.type, lines, date: entry.date };
    beforeWriting.forEach((keep) => keep(db, writing));
    if (documentId) {
      clearLines(db, documentId);
      if (dateOf(db, documentId) !== entry.date) noteMove(db, documentId, entry.date);
      update(db, documentId, entry.number ? { ...header, number: entry.number } : header);
    } else {
      documentId = nextId(db);
      insert(db, {
        id: documentId,
        year: year.number,
        number: entry.number || nextNumber(db, 'document', 'year = ?', year.number),
        reference: nextReference(db, year.number),
        isManual: Number(isManual),
        sourceId: entry.sourceId ?? 0,
        createdBy: books.user?.id ?? 0,
        ...header,
      });
      if (entry.takesBack) copyMoves(db, entry.takesBack, documentId);
    }
    insertLines(db, documentId, lines);
    sumDocument(db, documentId, 1);
    const inCurrency = lines.flatMap(({ currency, detailId }) => (currency !== business.currency && detailId) || []);
    refuse(sumsTooLarge(db, year.number, inCurrency) && 'Amounts-Too-Large');
    return documentId;
  });
}

function noteMove(db: Database, documentId: number, date: string): void {
  db.run(
    `UPDATE document SET movedId = iif(firstDate = ?, NULL, ?), firstDate = iif(movedId, firstDate, dateTime)
     WHERE id = ?`,
    date,
    nextId(db),
    documentId,
  );
}

/** The descriptions that stand in a document, which may not be there yet. */
const textsOf = (db: Database, documentId: number) =>
  db.all<{ description: string }>(
    `SELECT description FROM document WHERE id = ?1 UNION SELECT description FROM journalLine WHERE documentId = ?1`,
    documentId,
  );

export function refuseOutsideYear({ year }: Pick<Books, 'year'>, date: string): void {
  refuse((date < year.startDate || date > year.endDate) && 'Date-Outside-Fiscal-Year');
}

/** A line as its table holds it. */
export type StoredLine = Required<Omit<EntryLine, 'isChosen' | 'description'>> & { description: string };

/** The lines in whole units, each on its right side; those that book nothing are left out. */
export function storedLines(
  db: Database,
  entry: Pick<Entry, 'lines' | 'description' | 'projectId'>,
  home: string,
  language: Language = 'fa',
): StoredLine[] {
  return entry.lines.flatMap((line, row) => {
    const { accountId, detailId = 0, quantity = 0 } = line;
    const amount = unitsOf(line.amount, home);
    const currency = line.currency || home;
    const currencyAmount = currency === home ? amount : unitsOf(line.currencyAmount ?? 0, currency);
    // Beyond this size a number no longer holds its last unit.
    refuse(![amount, currencyAmount].every(Number.isSafeInteger) && 'Amounts-Too-Large');
    if (!amount && !currencyAmount && !quantity) return [];
    refuse(detailFault(detailTypeOf(db, accountId), detailId, row));
    const turns = (amount || currencyAmount) < 0;
    return {
      accountId,
      detailId,
      type: turns ? otherSide(line.type) : line.type,
      amount: Math.abs(amount),
      currency,
      currencyAmount: turns ? 0 - currencyAmount : currencyAmount,
      quantity,
      description: say(line.description ?? entry.description, language),
      info: line.info ?? '',
      projectId: line.projectId || entry.projectId || 0,
      checkId: line.checkId ?? 0,
      warehouseId: line.warehouseId ?? 0,
      moveId: line.moveId ?? 0,
    };
  });
}

/**
 * One statement writes all lines. To be able to undo a statement, SQLite goes through whatever the transaction around it
 * has changed: with one for each line, a document of 20,000 takes half a minute.
 */
function insertLines(db: Database, documentId: number, lines: StoredLine[]): void {
  if (lines.length === 0) return;
  const columns = Object.keys(lines[0]).filter((column) => !['id', 'documentId'].includes(column));
  const values = columns.map((column) => `value ->> '${column}'`);
  db.run(
    `INSERT INTO journalLine (documentId, id, ${columns.join(', ')}) SELECT ?, ? + key, ${values.join(', ')} FROM json_each(?)`,
    documentId,
    nextId(db, lines.length),
    JSON.stringify(lines),
  );
}

/** The lines of a document in their order; with `moveId`, only those of that move of stock. */
export function readLines(db: Database, documentId: number, moveId = 0): StoredLine[] {
  return db.all(
    'SELECT * FROM journalLine WHERE documentId = ?1 AND ?2 IN (0, moveId) ORDER BY id',
    documentId,
    moveId,
  );
}

const figures = ['accountId', 'detailId', 'type', 'amount', 'currency', 'currencyAmount', 'quantity'] as const;
const links = ['projectId', 'checkId', 'moveId'] as const;

/** Whether both book the same, in whatever order and words. */
export function bookAlike(some: StoredLine[], others: StoredLine[]): boolean {
  const told = (lines: StoredLine[]) =>
    lines
      .map((line) => [...figures, ...links].map((column) => line[column]).join(' '))
      .sort()
      .join();
  return told(some) === told(others);
}

function stageOf({ type, closes = Stage.ClosingTemporaryAccounts }: Entry): Stage {
  if (type === DocumentType.Opening) return Stage.Opening;
  return type === DocumentType.Closing ? closes : Stage.Ordinary;
}

function nextReference(db: Database, year: number): number {
  return db.get<{ next: number }>('SELECT ifnull(max(reference), 0) + 1 AS next FROM document WHERE year = ?', year)!
    .next;
}

/**
 * Numbers the year's documents by date. Their references stay, so that printed documents are still found. A locked
 * document keeps its number too, and the gap before it; if that can't be, nothing is sorted.
 */
export function numberByDate(db: Database, year: number): void {
  db.transaction(() => {
    const renumbered = db.all<{ locked: number }>(
      `WITH placed AS (
         SELECT id, number, locked, row_number() OVER (ORDER BY number, id) AS before,
           row_number() OVER (ORDER BY dateTime, stage, number, id) AS place
         FROM document WHERE year = ?
       ), sorted AS (
         SELECT id AS sortedId, place + max(iif(locked AND before <= place, number - place, 0)) OVER (ORDER BY place) AS next
         FROM placed
       )
       UPDATE document SET number = next FROM sorted WHERE id = sortedId AND number <> next RETURNING locked`,
      year,
    );
    refuse(renumbered.some(({ locked }) => locked) && 'Sorting-Renumbers-Locked');
  });
}

function insert(db: Database, row: Record<string, SqlValue>): void {
  const columns = Object.keys(row);
  const marks = columns.map(() => '?').join(', ');
  db.run(`INSERT INTO document (${columns.join(', ')}) VALUES (${marks})`, ...Object.values(row));
}

function update(db: Database, documentId: number, row: Record<string, SqlValue>): void {
  const columns = Object.keys(row).map((column) => `${column} = ?`);
  db.run(`UPDATE document SET ${columns.join(', ')} WHERE id = ?`, ...Object.values(row), documentId);
}

/** Takes a journal document out of the books, with the record that it was written for. */
export function unpost(db: Database, documentId: number): void {
  db.transaction(() => {
    keepBefore(db, documentId, []);
    clearLines(db, documentId);
    db.run('DELETE FROM document WHERE id = ?', documentId);
  });
}

function keepBefore(db: Database, documentId: number, lines: StoredLine[]): void {
  const sql = 'SELECT type, dateTime AS date FROM document WHERE id = ?';
  const written = db.get<Pick<Writing, 'type' | 'date'>>(sql, documentId)!;
  beforeWriting.forEach((keep) => keep(db, { ...written, documentId, lines }));
}

/** Corrects the lines of a document by themselves. */
export function rewriteLines(db: Database, documentId: number, lines: StoredLine[]): void {
  keepBefore(db, documentId, lines);
  rebook(db, documentId, () => {
    db.run('DELETE FROM journalLine WHERE documentId = ?', documentId);
    insertLines(db, documentId, lines);
  });
}

function clearLines(db: Database, documentId: number): void {
  refuseLocked(db, documentId);
  sumDocument(db, documentId, -1);
  db.run('DELETE FROM journalLine WHERE documentId = ?', documentId);
}

/**
 * Changes a document or its lines where they stand, and the sums with them; with `moveId`, only the lines of that move
 * of stock.
 */
export function rebook(db: Database, documentId: number, change: () => void, moveId = 0): void {
  refuseLocked(db, documentId);
  sumDocument(db, documentId, -1, moveId);
  change();
  sumDocument(db, documentId, 1, moveId);
  const { debit, credit } = db.get<{ debit: number; credit: number }>(
    `SELECT total(amount) FILTER (WHERE type = ${TransactionType.Debit}) AS debit,
       total(amount) FILTER (WHERE type = ${TransactionType.Credit}) AS credit
     FROM journalLine WHERE documentId = ?`,
    documentId,
  )!;
  refuse(![debit, credit].every(Number.isSafeInteger) && 'Amounts-Too-Large');
  const home = homeCurrency(db);
  update(db, documentId, { debit: amountOf(debit, home), credit: amountOf(credit, home) });
}

/**
 * Replaces the lines that moves of stock have in a document, unless they book the same already. Their descriptions and
 * warehouses stay; a move that had no lines yet is described by the record's own lines for the goods, one for each move.
 * The refusal tells the number of a locked document: it isn't that of the record that is being saved, and its words may be
 * closed to who saves that.
 */
export function restate(
  db: Database,
  documentId: number,
  moves: { id: number; lines: EntryLine[] }[],
  language: Language = 'fa',
): void {
  const written = groupBy(readLines(db, documentId), ({ moveId }) => moveId);
  const ownLines = groupBy(written.get(0) ?? [], ({ detailId }) => detailId);
  const { description, number, locked } = db.get<{ description: string; number: number; locked: number }>(
    'SELECT description, number, locked FROM document WHERE id = ?',
    documentId,
  )!;
  const changed = moves.flatMap(({ id: moveId, lines }) => {
    const old = written.get(moveId) ?? [];
    const told = old[0] ?? ownLines.get(lines[0]?.detailId ?? 0)?.shift() ?? { description };
    const entry = {
      lines: lines.map((line) => ({ warehouseId: old[0]?.warehouseId, ...line, moveId })),
      description: told.description,
    };
    const stored = storedLines(
      db,
      entry,
      homeCurrency(db),
      languageOf(() => old, lines, language),
    );
    return bookAlike(stored, old) ? [] : { moveId, stored };
  });
  if (changed.length === 0) return;
  refuse(locked && textOf(language, 'Cost-In-Locked-Document', number));
  const ids = changed.map(({ moveId }) => moveId);
  const replace = () => {
    const sql = 'DELETE FROM journalLine WHERE documentId = ? AND moveId IN (SELECT value FROM json_each(?))';
    db.run(sql, documentId, JSON.stringify(ids));
    insertLines(
      db,
      documentId,
      changed.flatMap(({ stored }) => stored),
    );
  };
  rebook(db, documentId, replace, ids.length === 1 ? ids[0] : 0);
}

/**
 * Lets what a document books for a cheque go over from one contact to another, and the cheque's title in its words as well,
 * which may be any of those that it has had.
 */
export function renameCheck(
  db: Database,
  documentId: number,
  checkId: number,
  from: { id: number; titles: string[] },
  to: { id: number; title: string },
): void {
  const written = textsOf(db, documentId).map(({ description }) => description);
  // The longest, for one name may begin like another.
  const [title = to.title] = from.titles
    .filter((one) => written.some((text) => text.includes(one)))
    .sort((a, b) => b.length - a.length);
  rebook(db, documentId, () => {
    db.run(
      `UPDATE journalLine SET detailId = iif(checkId = ?2 AND detailId = ?3, ?4, detailId),
         description = replace(description, ?5, ?6) WHERE documentId = ?1`,
      documentId,
      checkId,
      from.id,
      to.id,
      title,
      to.title,
    );
    const stored = db.get<{ description: string }>('SELECT description FROM document WHERE id = ?', documentId)!;
    const description = stored.description.replaceAll(title, to.title);
    update(db, documentId, { description, descriptionFolded: fold(description) });
  });
}

export const dateOf = (db: Database, documentId: number): string =>
  db.get<{ dateTime: string }>('SELECT dateTime FROM document WHERE id = ?', documentId)!.dateTime;

const isLocked = (db: Database, documentId: number) =>
  db.get<{ locked: number }>('SELECT locked FROM document WHERE id = ?', documentId)!.locked === 1;

function refuseLocked(db: Database, documentId: number): void {
  refuse(isLocked(db, documentId) && 'Document-Is-Locked');
}

/** The journal documents that were written for a record, in the order in which they were made. */
export function documentsOf(db: Database, sourceId: number): number[] {
  const found = db.all<{ id: number }>(
    'SELECT id FROM document WHERE sourceId = ? AND sourceId > 0 ORDER BY id',
    sourceId,
  );
  return found.map(({ id }) => id);
}

// A contact, bank or product that the books name is in use, and takes its balances along when it is merged into
// another.
addReference({
  targets: ['contact', 'bank', 'cash', 'pettyCash', 'product'],
  table: 'journalLine',
  column: 'detailId',
  owner: 'documentId',
  move: (db, fromIds, toId) => {
    for (const fromId of fromIds) {
      db.run('UPDATE journalLine SET detailId = ? WHERE detailId = ?', toId, fromId);
      moveBalance(db, fromId, toId);
    }
  },
});
addReference({ targets: ['check'], table: 'journalLine', column: 'checkId', owner: 'documentId', loose: true });
addReference({ targets: ['account'], table: 'journalLine', column: 'accountId' });
addReference({ targets: ['project'], table: 'journalLine', column: 'projectId' });
addReference({ targets: ['warehouse'], table: 'journalLine', column: 'warehouseId' });
