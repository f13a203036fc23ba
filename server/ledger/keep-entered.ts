import { TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { shownYear } from '../kinds/balances';
import { nextId } from '../store/book';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { balanceAccounts, changesOf, paying, refunds } from './contact-changes';
import { isIn, readEntered, sharesOf } from './entered-money';
import { OpenMoney } from './open-money';
import { beforeWriting, bookAlike, dateOf, readLines, type StoredLine } from './posting';

/*
 * A sale that is corrected opens only what it has changed, so before that it is kept when its money was entered. A payment
 * leaves what it would have left had it been right at once.
 */
beforeWriting.push((db, { documentId, type, lines, date }) => {
  // Nothing changes what is there but a correction, and a cheque that comes back.
  if (!(documentId || refunds.includes(type)) || !hasForeignMoney(db)) return;
  const [before, after] = [readLines(db, documentId), lines].map((all) => byContact(db, all));
  const isMoved = documentId > 0 && dateOf(db, documentId) !== date;
  const isForeign = ({ currency }: StoredLine) => currency !== homeCurrency(db);
  const contactIds = [...new Set([...before.keys(), ...after.keys()])].filter(
    (id) =>
      (isMoved || !bookAlike(before.get(id) ?? [], after.get(id) ?? [])) &&
      (after.get(id)?.some(isForeign) || hasForeignMoney(db, id)),
  );
  keepAgreed(db, contactIds);
  if (!documentId) return;
  for (const id of contactIds) {
    if (!paying.includes(type)) keepAdded(db, documentId, id, before.get(id) ?? [], after.get(id) ?? []);
    else
      db.run(
        'UPDATE enteredMoney SET isAsAgreed = 0, day = NULL WHERE documentId = ? AND contactId = ?',
        documentId,
        id,
      );
  }
});

/** Keeps which payments have paid everything at agreed rates. */
function keepAgreed(db: Database, contactIds: number[], accountId?: number): void {
  const home = homeCurrency(db);
  for (const [contactId, changes] of changesOf(db, { year: shownYear({ db }), contactIds, accountId })) {
    const agreed: typeof changes = [];
    new OpenMoney(home, changes, (change, open) => {
      if (open.hasPaidAsAgreed && !change.isAsAgreed) agreed.push(change);
    });
    for (const { documentId, mergedAt = [] } of agreed) {
      keepEntered(db, [contactId], documentId);
      db.run(
        'UPDATE enteredMoney SET isAsAgreed = 1 WHERE documentId = ? AND contactId = ? AND mergedAt = ?',
        documentId,
        contactId,
        JSON.stringify(mergedAt),
      );
    }
  }
}

/** Keeps when the money of some contacts was entered, of one document or of all, where that isn't kept yet. */
function keepEntered(db: Database, contactIds: number[], documentId?: number): void {
  db.run(
    `INSERT INTO enteredMoney (documentId, contactId, accountId, currency, ownUnits, place, day)
     SELECT documentId, detailId, accountId, currency,
       sum(iif(line.type = ${TransactionType.Debit}, currencyAmount, -currencyAmount)) AS own, documentId, dateTime
     FROM journalLine AS line CROSS JOIN document ON document.id = documentId
     WHERE detailId IN (SELECT value FROM json_each(?1)) AND checkId = 0 AND stage <= ${Stage.Ordinary}
       ${documentId ? 'AND documentId = ?2' : ''} AND NOT EXISTS (
         SELECT 1 FROM enteredMoney AS kept WHERE kept.documentId = line.documentId AND contactId = detailId)
     GROUP BY documentId, detailId, accountId, currency HAVING own <> 0`,
    JSON.stringify(contactIds),
    ...(documentId ? [documentId] : []),
  );
}

/**
 * Keeps that what a correction adds to a document is entered only now. What it takes away is kept, too, for a mistake that is
 * put right leaves all as it was.
 */
function keepAdded(
  db: Database,
  documentId: number,
  contactId: number,
  before: StoredLine[],
  after: StoredLine[],
): void {
  const isLast = !db.get('SELECT 1 FROM journalLine WHERE detailId = ? AND documentId > ?', contactId, documentId);
  if (isLast) return;
  keepEntered(db, [contactId], documentId);
  const known = readEntered(db, [contactId])(contactId, documentId);
  const place = nextId(db);
  const ownOf = (lines: StoredLine[]) =>
    lines.reduce(
      (sum, { type, currencyAmount }) => sum + (type === TransactionType.Debit ? 1 : -1) * currencyAmount,
      0,
    );
  for (const [one] of groupBy(after, ({ accountId, currency }) => `${accountId} ${currency}`).values()) {
    const [old, own] = [before, after].map((lines) => ownOf(lines.filter((line) => isIn(one, line))));
    const rows = known.filter((row) => isIn(one, row));
    let sum = 0;
    const isAsOnce = rows.some(({ ownUnits }) => (sum += ownUnits) === own);
    const was = old * own > 0 ? old : 0;
    if (isAsOnce || Math.abs(own) <= Math.abs(was)) continue;
    sharesOf(was, rows).forEach((share, row) => {
      db.run('UPDATE enteredMoney SET ownUnits = ? WHERE rowid = ?', share, rows[row].rowid);
    });
    db.run(
      'INSERT INTO enteredMoney (documentId, contactId, accountId, currency, ownUnits, place) VALUES (?, ?, ?, ?, ?, ?)',
      documentId,
      contactId,
      one.accountId,
      one.currency,
      own - was,
      place,
    );
  }
}

/** Before the first of some contacts takes over what is booked on the others: what each has paid until now stays so. */
export function keepBeforeMerger(db: Database, contactIds: number[]): void {
  if (!contactIds.some((id) => hasForeignMoney(db, id))) return;
  keepAgreed(db, contactIds);
  keepEntered(db, contactIds);
  for (const id of contactIds.slice(1)) noteMerger(db, 'contactId', id);
}

/** The same for an account that takes over the lines of another one. */
export function keepBeforeAccountMerger(db: Database, fromId: number, toId: number): void {
  if (!hasForeignMoney(db)) return;
  const found = db.all<{ id: number }>('SELECT DISTINCT detailId AS id FROM journalLine WHERE accountId = ?', fromId);
  const contactIds = found.map(({ id }) => id).filter((id) => hasForeignMoney(db, id));
  keepAgreed(db, contactIds, balanceAccounts(db).includes(toId) ? undefined : toId);
  keepAgreed(db, contactIds, fromId);
  keepEntered(db, contactIds);
  noteMerger(db, 'accountId', fromId);
}

const noteMerger = (db: Database, column: 'contactId' | 'accountId', id: number) =>
  db.run(`UPDATE enteredMoney SET mergedAt = json_insert(mergedAt, '$[#]', ?) WHERE ${column} = ?`, nextId(db), id);

/** Whether the business has foreign money, or a contact. */
const hasForeignMoney = (db: Database, contactId?: number) =>
  contactId
    ? db.get('SELECT 1 FROM journalLine WHERE detailId = ? AND +currency <> ? LIMIT 1', contactId, homeCurrency(db))
    : db.get('SELECT 1 FROM journalLine WHERE currency < ?1 OR currency > ?1 LIMIT 1', homeCurrency(db));

/** The lines that make the balances of contacts. */
function byContact(db: Database, lines: StoredLine[]): Map<number, StoredLine[]> {
  const accounts = balanceAccounts(db);
  const ofBalance = lines.filter(({ accountId, checkId }) => accounts.includes(accountId) && !checkId);
  return groupBy(ofBalance, ({ detailId }) => detailId);
}
