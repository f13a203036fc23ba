import { DocumentStatus, DocumentType, TransactionType } from '../../common/enums';
import type { CurrencyRate } from '../../common/money';
import { Refusal } from '../http/refusal';
import { type BusinessInfo, type YearInfo, bookTables, nextId } from '../store/book';
import type { Database } from '../store/database';
import { Stage, moveBalance, sumDocument } from './sums';
import { unitsOf } from './units';

/** Amounts are whole numbers of the currency's smallest unit; a line without a sub-account or project has 0 there. */
bookTables(`
  CREATE TABLE IF NOT EXISTS document (
    id INTEGER PRIMARY KEY, year INTEGER NOT NULL, number INTEGER NOT NULL, reference INTEGER NOT NULL,
    date TEXT NOT NULL, description TEXT NOT NULL, type INTEGER NOT NULL, stage INTEGER NOT NULL,
    status INTEGER NOT NULL, isManual INTEGER NOT NULL, locked INTEGER NOT NULL DEFAULT 0, projectId INTEGER NOT NULL,
    debit INTEGER NOT NULL, credit INTEGER NOT NULL, sourceId INTEGER NOT NULL, userId INTEGER NOT NULL,
    currencyTable TEXT
  ) STRICT;
  CREATE INDEX IF NOT EXISTS documentNumber ON document (year, number);
  CREATE INDEX IF NOT EXISTS documentReference ON document (year, reference);
  CREATE INDEX IF NOT EXISTS documentDate ON document (year, date);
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
  year: Pick<YearInfo, 'key' | 'startDate' | 'endDate'>;
  user?: { id: number };
}

/** The number of a financial year within its business: what follows the "y" of its key. */
export const yearNumber = (key: string) => Number(key.slice(key.indexOf('y') + 1));

/**
 * Books a record: writes its journal document, or writes the document of the given id anew. Call it in the transaction
 * that saves the record. What does not balance is refused, save for a person's own draft.
 */
export function post(books: Books, entry: Entry, documentId = 0): number {
  const { db, business, year } = books;
  const { type, date, description, projectId = 0, sourceId = 0, status = DocumentStatus.Approved } = entry;
  if (date < year.startDate || date > year.endDate) throw new Refusal('Date-Outside-Fiscal-Year');

  const lines = entry.lines.map((line) => {
    const currency = line.currency || business.currency;
    const amount = unitsOf(line.amount, business.currency);
    const foreign = currency !== business.currency;
    return {
      ...line,
      currency,
      amount,
      currencyAmount: foreign ? unitsOf(line.currencyAmount ?? 0, currency) : amount,
    };
  });
  const sum = (side: TransactionType) =>
    lines.reduce((total, line) => (line.type === side ? total + line.amount : total), 0);
  const [debit, credit] = [sum(TransactionType.Debit), sum(TransactionType.Credit)];
  const mayDiffer = status === DocumentStatus.Draft && sourceId === 0;
  if (debit !== credit && !mayDiffer) throw new Refusal('Document-Not-Balanced');

  return db.transaction(() => {
    const yearId = yearNumber(year.key);
    const stage =
      type === DocumentType.Opening
        ? Stage.Opening
        : type === DocumentType.Closing
          ? (entry.closes ?? Stage.ClosingTemporaryAccounts)
          : Stage.Ordinary;
    const currencyTable = entry.currencyTable ? JSON.stringify(entry.currencyTable) : null;
    let lineId = nextId(db, lines.length + (documentId ? 0 : 1));
    if (documentId) {
      clearLines(db, documentId);
      db.run(
        `UPDATE document SET number = iif(?1 > 0, ?1, number), date = ?2, description = ?3, type = ?4, stage = ?5,
           status = ?6, projectId = ?7, debit = ?8, credit = ?9, currencyTable = ?10 WHERE id = ?11`,
        entry.number ?? 0,
        date,
        description,
        type,
        stage,
        status,
        projectId,
        debit,
        credit,
        currencyTable,
        documentId,
      );
    } else {
      documentId = lineId++;
      db.run(
        `INSERT INTO document (id, year, number, reference, date, description, type, stage, status, isManual, projectId,
           debit, credit, sourceId, userId, currencyTable)
         VALUES (?1, ?2, iif(?3 > 0, ?3, (SELECT ifnull(max(number), 0) + 1 FROM document WHERE year = ?2)),
           (SELECT ifnull(max(reference), 0) + 1 FROM document WHERE year = ?2),
           ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?11, ?12, ?13, ?14, ?15)`,
        documentId,
        yearId,
        entry.number ?? 0,
        date,
        description,
        type,
        stage,
        status,
        sourceId ? 0 : 1,
        projectId,
        debit,
        credit,
        sourceId,
        books.user?.id ?? 0,
        currencyTable,
      );
    }
    for (const line of lines) {
      const lineProject = line.projectId || projectId;
      db.run(
        `INSERT INTO journalLine (documentId, id, accountId, detailId, type, amount, currency, currencyAmount, quantity,
           description, info, projectId, checkId, warehouseId)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        documentId,
        lineId++,
        line.accountId,
        line.detailId ?? 0,
        line.type,
        line.amount,
        line.currency,
        line.currencyAmount,
        line.quantity ?? 0,
        line.description ?? description,
        line.info ?? '',
        lineProject,
        line.checkId ?? 0,
        line.warehouseId ?? 0,
      );
    }
    sumDocument(db, documentId, 1);
    return documentId;
  });
}

/** Takes a journal document out of the books, with the record that it was written for. */
export function unpost(db: Database, documentId: number): void {
  db.transaction(() => {
    clearLines(db, documentId);
    db.run('DELETE FROM document WHERE id = ?', documentId);
  });
}

function clearLines(db: Database, documentId: number): void {
  sumDocument(db, documentId, -1);
  db.run('DELETE FROM journalLine WHERE documentId = ?', documentId);
}

/** The journal documents that were written for a record, in the order in which they were made. */
export function documentsOf(db: Database, sourceId: number): number[] {
  const found = db.all<{ id: number }>(
    'SELECT id FROM document WHERE sourceId = ? AND sourceId > 0 ORDER BY id',
    sourceId,
  );
  return found.map(({ id }) => id);
}

/** Whether a contact, bank, cash desk, petty cash or product is named in any journal document. */
export function isBooked(db: Database, recordId: number): boolean {
  return db.get('SELECT 1 FROM journalLine WHERE detailId = ? LIMIT 1', recordId) !== undefined;
}

/** Books on one record what stands on another of its kind, which can then go. */
export function moveDetail(db: Database, fromId: number, toId: number): void {
  db.transaction(() => {
    db.run('UPDATE journalLine SET detailId = ? WHERE detailId = ?', toId, fromId);
    moveBalance(db, fromId, toId);
  });
}
