import { TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { shownYear } from '../kinds/balances';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { balanceAccounts, changesOf, payoffs, refunds } from './open-money';
import { beforeWriting, bookAlike, dateOf, readLines, type StoredLine } from './posting';

/*
 * A sale that is corrected opens only what it has changed, whatever it was paid with and at whatever rate. So before a
 * correction it is kept what each payment has closed, and also before a cheque comes back, which takes back a part of it.
 */
beforeWriting.push((db, { documentId, type, lines, date }) => {
  if (!documentId && !refunds.includes(type)) return;
  if (!hasForeignMoney(db)) return;
  const [before, after] = [readLines(db, documentId), lines].map((all) => byContact(db, all));
  const isMoved = documentId && date !== dateOf(db, documentId);
  const contactIds = [...new Set([...before.keys(), ...after.keys()])].filter(
    (id) => isMoved || !bookAlike(before.get(id) ?? [], after.get(id) ?? []),
  );
  keepPayoffs(db, contactIds);
  for (const contactId of contactIds) {
    const [old, corrected] = [before, after].map((all) => all.get(contactId) ?? []);
    // Another amount makes another payment of it.
    if (!bookAlike(old, corrected))
      db.run('DELETE FROM closedByPayment WHERE contactId = ? AND documentId = ?', contactId, documentId);
    // Where a sale gets another rate, something else was agreed than what its payments went by.
    if (isRatedAnew(old, corrected))
      db.run(
        `DELETE FROM closedByPayment WHERE contactId = ? AND EXISTS (
           SELECT 1 FROM json_each(payoff, '$.closed') WHERE value ->> 'documentId' = ?)`,
        contactId,
        documentId,
      );
  }
});

const hasForeignMoney = (db: Database) =>
  db.get('SELECT 1 FROM journalLine WHERE currency < ?1 OR currency > ?1 LIMIT 1', homeCurrency(db));

/**
 * Keeps what the payments of some contacts have closed, if it isn't kept already: in their balances, or on an account by
 * itself.
 */
export function keepPayoffs(db: Database, contactIds: number[], accountId?: number): void {
  const home = homeCurrency(db);
  for (const [contactId, changes] of changesOf(db, { year: shownYear({ db }), contactIds, accountId })) {
    if (!changes.some(({ money }) => money.some(({ currency }) => currency !== home))) continue;
    for (const [paymentId, payoff] of payoffs(home, changes)) {
      db.run(
        `INSERT INTO closedByPayment (documentId, contactId, payoff) SELECT ?1, ?2, ?3
         WHERE NOT EXISTS (SELECT 1 FROM closedByPayment WHERE documentId = ?1 AND contactId = ?2)`,
        paymentId,
        contactId,
        JSON.stringify(payoff),
      );
    }
  }
}

/** Keeps what was paid on an account and on the one into which it is merged, before that takes over its lines. */
export function keepPayoffsOn(db: Database, fromId: number, toId: number): void {
  if (!hasForeignMoney(db)) return;
  const contacts = db.all<{ id: number }>(
    'SELECT DISTINCT detailId AS id FROM journalLine WHERE accountId = ?',
    fromId,
  );
  const contactIds = contacts.map(({ id }) => id);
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
