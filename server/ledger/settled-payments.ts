import { TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { shownYear } from '../kinds/balances';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { balanceAccounts, changesOf, payments, payoffs, refunds } from './open-money';
import { beforeWriting, bookAlike, dateOf, readLines, type StoredLine } from './posting';

/*
 * A sale that is corrected opens only what it has changed, whatever it was paid with and at whatever rate, and one that is
 * entered late only itself. So before either it is kept what all documents have closed of each other, and also before a
 * cheque comes back, which takes back a part of it.
 */
beforeWriting.push((db, { documentId, type, lines, date }) => {
  if (!hasForeignMoney(db)) return;
  const [before, after] = [readLines(db, documentId), lines].map((all) => byContact(db, all));
  const isMoved = documentId && date !== dateOf(db, documentId);
  const contactIds = [...new Set([...before.keys(), ...after.keys()])].filter(
    (id) =>
      (documentId || refunds.includes(type) || hasLater(db, id, date)) &&
      (isMoved || !bookAlike(before.get(id) ?? [], after.get(id) ?? [])) &&
      (isForeign(db, after.get(id) ?? []) || hasForeignMoney(db, id)),
  );
  keepPayoffs(db, contactIds);
  if (!documentId) return;
  for (const contactId of contactIds) {
    const [old, corrected] = [before, after].map((all) => all.get(contactId) ?? []);
    const isRated = isRatedAnew(old, corrected);
    // Another amount makes another payment of it. All else goes on closing what it had closed.
    if (isRated || (payments.includes(type) && !bookAlike(old, corrected)))
      db.run('DELETE FROM closedByPayment WHERE contactId = ? AND documentId = ?', contactId, documentId);
    else if (isMoved || placesOf(old) !== placesOf(corrected))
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
  }
});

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
