import { AccountType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { accountOf } from '../kinds/account';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { changesOf, settlements } from './open-money';
import { beforeCorrection, bookAlike, dateOf, readLines, type StoredLine } from './posting';

/*
 * Whoever has paid dollars as agreed has paid all of them, and a sale that is corrected afterwards opens only what it has
 * changed. So before a correction each payment that left nothing open keeps the rates by which it did.
 */
beforeCorrection.push((db, documentId, lines, date) => {
  const home = homeCurrency(db);
  if (!db.get('SELECT 1 FROM journalLine WHERE currency < ?1 OR currency > ?1 LIMIT 1', home)) return;
  const [before, after] = [readLines(db, documentId), lines].map((all) => byContact(db, all));
  const isMoved = date !== dateOf(db, documentId);
  const contactIds = [...new Set([...before.keys(), ...after.keys()])].filter(
    (id) => isMoved || !bookAlike(before.get(id) ?? [], after.get(id) ?? []),
  );
  const { year } = db.get<{ year: number }>('SELECT year FROM document WHERE id = ?', documentId)!;
  for (const [contactId, changes] of changesOf(db, { year, contactIds })) {
    if (!changes.some(({ money }) => money.some(({ currency }) => currency !== home))) continue;
    for (const [paymentId, settlement] of settlements(home, changes)) {
      db.run(
        `INSERT INTO settledPayment (documentId, contactId, settlement) SELECT ?1, ?2, ?3
         WHERE NOT EXISTS (SELECT 1 FROM settledPayment WHERE documentId = ?1 AND contactId = ?2)`,
        paymentId,
        contactId,
        JSON.stringify(settlement),
      );
    }
    const [old, corrected] = [before, after].map((all) => all.get(contactId) ?? []);
    // Another amount makes another payment of it.
    const changed = bookAlike(old, corrected) ? 0 : documentId;
    // Where a sale gets another rate, something else was agreed than what its payment went by.
    const sql = 'SELECT min(documentId) AS id FROM settledPayment WHERE contactId = ? AND documentId > ?';
    const paidBy = isRatedAnew(old, corrected) ? db.get<{ id: number | null }>(sql, contactId, documentId)!.id : 0;
    db.run('DELETE FROM settledPayment WHERE contactId = ? AND documentId IN (?, ?)', contactId, changed, paidBy);
  }
});

/** The lines that make the balances of contacts. */
function byContact(db: Database, lines: StoredLine[]): Map<number, StoredLine[]> {
  const accounts = [accountOf(db, AccountType.AccountsReceivable), accountOf(db, AccountType.AccountsPayable)];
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
