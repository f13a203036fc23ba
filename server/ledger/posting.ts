import { DocumentStatus, DocumentType, TransactionType } from '../../common/enums';
import { fold } from '../../common/fold';
import type { CurrencyRate } from '../../common/money';
import { Refusal, refuse } from '../http/refusal';
import { addReference } from '../records/references';
import { type BusinessInfo, type YearInfo, bookTables, nextId } from '../store/book';
import type { Database, SqlValue } from '../store/database';
import { Stage, moveBalance, sumDocument, sumsTooLarge } from './sums';
import { amountOf, unitsOf } from './units';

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
`);

/** One side of what is booked; amounts as on the wire. */
export interface EntryLine {
  accountId: number;
  type: TransactionType;
  /** In the business's currency. */
  amount: number;
  /** The contact, bank, cash desk, petty cash or product that the account asks for. */
  detailId?: number;
  /** The line's own currency and the amount in it, when it isn't the business's. */
  currency?: string;
  currencyAmount?: number;
  quantity?: number;
  description?: string;
  info?: string;
  /** The document's project, unless told. */
  projectId?: number;
  checkId?: number;
  warehouseId?: number;
}

/** What a record books: the content of one journal document. */
export interface Entry {
  type: DocumentType;
  /** "2026-03-21" */
  date: string;
  description: string;
  lines: EntryLine[];
  projectId?: number;
  /** The record that the document is written for; none when a person wrote the document by hand. */
  sourceId?: number;
  /** A draft written by hand may still differ on its sides. */
  status?: DocumentStatus;
  /** Which accounts a closing document closes. */
  closes?: Stage.ClosingTemporaryAccounts | Stage.ClosingPermanentAccounts;
  /** 0 or missing: the next one. */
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
}

/**
 * Books a record: writes its journal document, or writes the document of the given id anew. Call it in the transaction
 * that saves the record. What does not balance is refused, save for a person's own draft.
 */
export function post(books: Books, entry: Entry, documentId = 0): number {
  const { db, business, year } = books;
  if (entry.date < year.startDate || entry.date > year.endDate) throw new Refusal('Date-Outside-Fiscal-Year');
  const lines = entry.lines.map((line) => inUnits(line, business.currency));
  const sum = (side: TransactionType) =>
    lines.reduce((total, { type, amount }) => (type === side ? total + amount : total), 0);
  const [debit, credit] = [sum(TransactionType.Debit), sum(TransactionType.Credit)];
  refuse(![debit, credit].every(Number.isSafeInteger) && 'Amounts-Too-Large');
  const isManual = entry.type === DocumentType.Normal && !entry.sourceId;
  const isDraft = isManual && entry.status === DocumentStatus.Draft;
  if (debit !== credit && !isDraft) throw new Refusal('Document-Not-Balanced');

  const header = {
    dateTime: entry.date,
    description: entry.description,
    descriptionFolded: fold(entry.description),
    type: entry.type,
    stage: stageOf(entry),
    status: entry.status ?? DocumentStatus.Approved,
    projectId: entry.projectId || null,
    debit: amountOf(debit, business.currency),
    credit: amountOf(credit, business.currency),
    currencyConversionTable: entry.currencyTable ? JSON.stringify(entry.currencyTable) : null,
  };
  return db.transaction(() => {
    let id = nextId(db, lines.length + 1);
    if (documentId) {
      clearLines(db, documentId);
      update(db, documentId, entry.number ? { ...header, number: entry.number } : header);
    } else {
      documentId = id;
      insert(db, 'document', {
        id: documentId,
        year: year.number,
        number: entry.number || next(db, 'number', year.number),
        reference: next(db, 'reference', year.number),
        isManual: Number(isManual),
        sourceId: entry.sourceId ?? 0,
        createdBy: books.user?.id ?? 0,
        ...header,
      });
    }
    for (const line of lines) {
      insert(db, 'journalLine', {
        documentId,
        id: ++id,
        accountId: line.accountId,
        detailId: line.detailId ?? 0,
        type: line.type,
        amount: line.amount,
        currency: line.currency,
        currencyAmount: line.currencyAmount,
        quantity: line.quantity ?? 0,
        description: line.description ?? entry.description,
        info: line.info ?? '',
        projectId: line.projectId || entry.projectId || 0,
        checkId: line.checkId ?? 0,
        warehouseId: line.warehouseId ?? 0,
      });
    }
    sumDocument(db, documentId, 1);
    const inCurrency = lines.flatMap(({ currency, detailId }) => (currency !== business.currency && detailId) || []);
    refuse(sumsTooLarge(db, year.number, inCurrency) && 'Amounts-Too-Large');
    return documentId;
  });
}

function inUnits(line: EntryLine, home: string) {
  const amount = unitsOf(line.amount, home);
  const currency = line.currency || home;
  const currencyAmount = currency === home ? amount : unitsOf(line.currencyAmount ?? 0, currency);
  // Beyond this a number no longer knows its last unit.
  if (![amount, currencyAmount].every(Number.isSafeInteger)) throw new Refusal('Invalid-Data');
  return { ...line, amount, currency, currencyAmount };
}

function stageOf({ type, closes = Stage.ClosingTemporaryAccounts }: Entry): Stage {
  if (type === DocumentType.Opening) return Stage.Opening;
  return type === DocumentType.Closing ? closes : Stage.Ordinary;
}

/** One more than the highest number, or reference, of the year. */
function next(db: Database, column: 'number' | 'reference', year: number): number {
  return db.get<{ next: number }>(`SELECT ifnull(max(${column}), 0) + 1 AS next FROM document WHERE year = ?`, year)!
    .next;
}

function insert(db: Database, table: string, row: Record<string, SqlValue>): void {
  const columns = Object.keys(row);
  const marks = columns.map(() => '?').join(', ');
  db.run(`INSERT INTO ${table} (${columns.join(', ')}) VALUES (${marks})`, ...Object.values(row));
}

function update(db: Database, documentId: number, row: Record<string, SqlValue>): void {
  const columns = Object.keys(row).map((column) => `${column} = ?`);
  db.run(`UPDATE document SET ${columns.join(', ')} WHERE id = ?`, ...Object.values(row), documentId);
}

/** Takes a journal document out of the books, with the record that it was written for. */
export function unpost(db: Database, documentId: number): void {
  db.transaction(() => {
    clearLines(db, documentId);
    db.run('DELETE FROM document WHERE id = ?', documentId);
  });
}

function clearLines(db: Database, documentId: number): void {
  refuseLocked(db, documentId);
  sumDocument(db, documentId, -1);
  db.run('DELETE FROM journalLine WHERE documentId = ?', documentId);
}

/** Changes lines of a document where they stand, and the sums with them. */
export function rebook(db: Database, documentId: number, change: () => void): void {
  refuseLocked(db, documentId);
  sumDocument(db, documentId, -1);
  change();
  sumDocument(db, documentId, 1);
}

function refuseLocked(db: Database, documentId: number): void {
  const { locked } = db.get<{ locked: number }>('SELECT locked FROM document WHERE id = ?', documentId)!;
  refuse(locked === 1 && 'Document-Is-Locked');
}

/** The journal documents that were written for a record, in the order in which they were made. */
export function documentsOf(db: Database, sourceId: number): number[] {
  const found = db.all<{ id: number }>(
    'SELECT id FROM document WHERE sourceId = ? AND sourceId > 0 ORDER BY id',
    sourceId,
  );
  return found.map(({ id }) => id);
}

// Who is named in the books is in use, and takes its balances along when it is merged into another.
addReference({
  targets: ['contact', 'bank', 'cash', 'pettyCash', 'product'],
  table: 'journalLine',
  column: 'detailId',
  move: (db, fromIds, toId) => {
    for (const fromId of fromIds) {
      db.run('UPDATE journalLine SET detailId = ? WHERE detailId = ?', toId, fromId);
      moveBalance(db, fromId, toId);
    }
  },
});
addReference({ targets: ['account'], table: 'journalLine', column: 'accountId' });
addReference({ targets: ['project'], table: 'journalLine', column: 'projectId' });
addReference({ targets: ['warehouse'], table: 'journalLine', column: 'warehouseId' });
