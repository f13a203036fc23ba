import { DocumentType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { shownYear } from '../kinds/balances';
import { addReference } from '../records/references';
import { bookTables } from '../store/book';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { balanceAccounts, changesOf, payments, payoffs, refunds } from './open-money';
import { beforeWriting, bookAlike, dateOf, readLines, type StoredLine } from './posting';

/** What pays for other documents: by money, or by goods that come back. */
const paying = [...payments, DocumentType.SalesReturnInvoice, DocumentType.PurchaseReturnInvoice];

/*
 * A sale that is corrected opens only what it has changed, whatever it was paid with and at whatever rate, and one that is
 * entered late only itself. So before either it is kept what all documents have closed of each other, and also before a
 * cheque comes back, which takes back a part of it.
 */
beforeWriting.push((db, { documentId, type, lines, date }) => {
  if (!hasForeignMoney(db)) return;
  const [before, after] = [readLines(db, documentId), lines].map((all) => byContact(db, all));
  const day = documentId ? dateOf(db, documentId) : date;
  const contactIds = [...new Set([...before.keys(), ...after.keys()])].filter(
    (id) =>
      (documentId || refunds.includes(type) || hasLater(db, id, date)) &&
      (day !== date || !bookAlike(before.get(id) ?? [], after.get(id) ?? [])),
  );
  const correctedFor = (id: number) => ({ day: date, lines: after.get(id) ?? [] });
  const known = new Map(contactIds.map((id) => [id, beforeCorrections(db, documentId, id, correctedFor(id))]));
  const others = contactIds.filter((id) => !known.get(id));
  const inForeign = others.filter((id) => isForeign(db, after.get(id) ?? []) || hasForeignMoney(db, id));
  // Once a payment is corrected or gone, all counts as if it had been right at once, so nothing is kept for it.
  const isPayment = paying.includes(type);
  if (!documentId || !isPayment) keepPayoffs(db, inForeign);
  if (!documentId) return (refunds.includes(type) ? forgetCorrections : followCorrections)(db, [...after.keys()]);
  forgetCorrections(db, others);
  for (const contactId of contactIds) {
    const old = known.get(contactId) ?? { day, lines: before.get(contactId) ?? [] };
    const corrected = correctedFor(contactId);
    const isToTakeBack = inForeign.includes(contactId) ? undefined : 1;
    if (!known.get(contactId)) noteCorrection(db, documentId, contactId, { ...old, isToTakeBack });
    followCorrection(db, { documentId, contactId, isPayment }, old, corrected);
  }
});

/** How a document stands for a contact. */
interface State {
  day: string;
  lines: StoredLine[];
  /** Set where other corrections begin anew: something was entered since, or nothing was kept as all was home money. */
  isToTakeBack?: 1;
}

/** Lets go of what was kept of a document and of those that had closed it, as far as its correction asks for that. */
function followCorrection(
  db: Database,
  { documentId, contactId, isPayment }: { documentId: number; contactId: number; isPayment: boolean },
  old: State,
  corrected: State,
): void {
  const isMoved = old.day !== corrected.day;
  const isAlike = bookAlike(old.lines, corrected.lines);
  const isRated = isRatedAnew(old.lines, corrected.lines);
  // Another amount makes another payment of it, and so does another day with its rates. All else goes on closing what it had
  // closed.
  if (isRated || (isPayment && (isMoved || !isAlike)))
    db.run('DELETE FROM closedByPayment WHERE contactId = ? AND documentId = ?', contactId, documentId);
  else if (isMoved || placesOf(old.lines) !== placesOf(corrected.lines))
    db.run(
      `UPDATE closedByPayment SET payoff = json_remove(payoff, '$.accountId') WHERE contactId = ? AND documentId = ?`,
      contactId,
      documentId,
    );
  // Where a sale gets another rate, something else was agreed than what its payments went by.
  if (isRated)
    db.run(
      `DELETE FROM closedByPayment WHERE contactId = ? AND EXISTS (
         SELECT 1 FROM json_each(payoff, '$.closed') WHERE value ->> 'documentId' = ?)`,
      contactId,
      documentId,
    );
  if (corrected.lines.length && !(isPayment && (isMoved || !isAlike))) return;
  // Only what had settled all, maybe at an agreed rate, keeps what it has closed of other documents. The rest of its money, and
  // all other payments, are free for what is open now.
  const others = `json_each(payoff, '$.closed') WHERE value ->> 'documentId' NOT IN (kept.documentId, ?1)`;
  db.run(
    `UPDATE closedByPayment AS kept SET payoff = json_set(json_remove(payoff, '$.accountId'), '$.closed',
       (SELECT json_group_array(json(value)) FROM ${others}))
     WHERE contactId = ?2 AND documentId IN (SELECT id FROM document WHERE type IN (${paying.join()}))
       AND (SELECT total(value ->> 'units') FROM ${others}) <> -(payoff ->> 'paid')`,
    documentId,
    contactId,
  );
  db.run(
    `DELETE FROM closedByPayment WHERE contactId = ? AND (NOT payoff ->> '$.hasSettled' OR payoff ->> '$.closed' = '[]')`,
    contactId,
  );
}

/**
 * The document of a contact that was corrected last: how it stood before, and what all had closed then. As long as nothing
 * else changes for him, all its corrections count as one, so one that is taken back has changed nothing. That holds also if
 * something new was entered meanwhile.
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS correctedDocument (
    contactId INTEGER PRIMARY KEY, documentId INTEGER NOT NULL REFERENCES document (id) ON DELETE CASCADE,
    state TEXT NOT NULL, payoffs TEXT NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS correctedDocumentId ON correctedDocument (documentId);
`);
addReference({ targets: ['contact'], table: 'correctedDocument', column: 'contactId', along: true });

function noteCorrection(db: Database, documentId: number, contactId: number, state: State): void {
  db.run(
    `INSERT INTO correctedDocument
     SELECT ?1, ?2, ?3, json_group_array(json_array(documentId, payoff)) FROM closedByPayment WHERE contactId = ?1`,
    contactId,
    documentId,
    JSON.stringify(state),
  );
}

/** Brings back what was kept before a document's corrections, and answers how it stood then, if that still counts. */
function beforeCorrections(db: Database, documentId: number, contactId: number, corrected: State): State | null {
  const found = db.get<{ state: string; payoffs: string }>(
    'SELECT state, payoffs FROM correctedDocument WHERE contactId = ? AND documentId = ?',
    contactId,
    documentId,
  );
  if (!found) return null;
  const state = JSON.parse(found.state) as State;
  const isTakenBack = state.day === corrected.day && bookAlike(state.lines, corrected.lines);
  if (state.isToTakeBack && !isTakenBack) return null;
  db.run('DELETE FROM closedByPayment WHERE contactId = ?', contactId);
  db.run(
    `INSERT INTO closedByPayment (documentId, contactId, payoff)
     SELECT document.id, ?, value ->> 1 FROM json_each(?) JOIN document ON document.id = value ->> 0`,
    contactId,
    found.payoffs,
  );
  return state;
}

/** Notes that something new was entered after the corrections. */
function followCorrections(db: Database, contactIds: number[]): void {
  const sql = `UPDATE correctedDocument SET state = json_set(state, '$.isToTakeBack', 1)
    WHERE contactId IN (SELECT value FROM json_each(?))`;
  db.run(sql, JSON.stringify(contactIds));
}

function forgetCorrections(db: Database, contactIds: number[]): void {
  const sql = 'DELETE FROM correctedDocument WHERE contactId IN (SELECT value FROM json_each(?))';
  db.run(sql, JSON.stringify(contactIds));
}

/** Whether something of a later day is booked on a contact. */
const hasLater = (db: Database, contactId: number, date: string) =>
  db.get(
    `SELECT 1 FROM document CROSS JOIN journalLine ON documentId = document.id
     WHERE year = ? AND dateTime > ? AND +detailId = ? LIMIT 1`,
    shownYear({ db }),
    date,
    contactId,
  );

const isForeign = (db: Database, lines: StoredLine[]) => lines.some(({ currency }) => currency !== homeCurrency(db));

/** Whether the business has foreign money, or a contact. */
const hasForeignMoney = (db: Database, contactId?: number) =>
  contactId
    ? db.get('SELECT 1 FROM journalLine WHERE detailId = ? AND +currency <> ? LIMIT 1', contactId, homeCurrency(db))
    : db.get('SELECT 1 FROM journalLine WHERE currency < ?1 OR currency > ?1 LIMIT 1', homeCurrency(db));

/** The accounts and currencies of some lines. */
const placesOf = (lines: StoredLine[]) =>
  [...new Set(lines.map(({ accountId, currency }) => `${accountId} ${currency}`))].sort().join();

/** Keeps what the documents of some contacts have closed: in their balances, or on an account by itself. */
function keepPayoffs(db: Database, contactIds: number[], accountId?: number): void {
  const home = homeCurrency(db);
  for (const [contactId, changes] of changesOf(db, { year: shownYear({ db }), contactIds, accountId, each: true })) {
    const known = new Map(changes.map(({ documentId, closedBefore }) => [documentId, JSON.stringify(closedBefore)]));
    for (const [documentId, payoff] of payoffs(home, changes)) {
      const text = JSON.stringify(payoff);
      if (known.get(documentId) === text) continue;
      db.run(
        `DELETE FROM closedByPayment WHERE documentId = ?1 AND contactId = ?2
           AND ifnull(payoff ->> 'accountId' IN (SELECT value FROM json_each(?3)), true)`,
        documentId,
        contactId,
        JSON.stringify(accountId ? [accountId] : balanceAccounts(db)),
      );
      db.run(
        'INSERT INTO closedByPayment (documentId, contactId, payoff) VALUES (?, ?, ?)',
        documentId,
        contactId,
        text,
      );
    }
  }
}

/** Keeps what some contacts have paid before one of them takes over what is booked on the others. */
export function keepPayoffsOf(db: Database, contactIds: number[]): void {
  forgetCorrections(db, contactIds);
  if (contactIds.some((id) => hasForeignMoney(db, id))) keepPayoffs(db, contactIds);
}

/** Keeps what was paid on an account and on the one into which it is merged, before that takes over its lines. */
export function keepPayoffsOn(db: Database, fromId: number, toId: number): void {
  if (!hasForeignMoney(db)) return;
  const contacts = db.all<{ id: number }>(
    'SELECT DISTINCT detailId AS id FROM journalLine WHERE accountId = ?',
    fromId,
  );
  const contactIds = contacts.map(({ id }) => id).filter((id) => hasForeignMoney(db, id));
  forgetCorrections(db, contactIds);
  keepPayoffs(db, contactIds, balanceAccounts(db).includes(toId) ? undefined : toId);
  keepPayoffs(db, contactIds, fromId);
  db.run(
    'UPDATE closedByPayment SET payoff = replace(payoff, ?1, ?2) WHERE instr(payoff, ?1)',
    `"accountId":${fromId},`,
    `"accountId":${toId},`,
  );
}

/** The lines that make the balances of contacts. */
function byContact(db: Database, lines: StoredLine[]): Map<number, StoredLine[]> {
  const accounts = balanceAccounts(db);
  const ofBalance = lines.filter(({ accountId, checkId }) => accounts.includes(accountId) && !checkId);
  return groupBy(ofBalance, ({ detailId }) => detailId);
}

/** Whether a currency stands at another rate than before, beyond what rounding makes of one. */
function isRatedAnew(before: StoredLine[], after: StoredLine[]): boolean {
  const sumOf = (lines: StoredLine[], member: 'amount' | 'currencyAmount') =>
    lines.reduce((sum, line) => sum + (line.type === TransactionType.Debit ? line[member] : -line[member]), 0);
  return [...groupBy([...before, ...after], ({ currency }) => currency).keys()].some((currency) => {
    const [old, now] = [before, after].map((lines) => lines.filter((line) => line.currency === currency));
    const [oldOwn, nowOwn] = [old, now].map((lines) => sumOf(lines, 'currencyAmount'));
    const difference = sumOf(old, 'amount') * nowOwn - sumOf(now, 'amount') * oldOwn;
    return Math.abs(difference) > Math.abs(oldOwn) + Math.abs(nowOwn);
  });
}
