import { AccountType } from '../../common/enums';
import { isFixedPair } from '../../common/money';
import { mayTellDebts } from '../../common/rights';
import { accountOf } from '../kinds/account';
import { shownYear } from '../kinds/balances';
import { contact } from '../kinds/contact';
import type { ReadScope } from '../records/fields';
import { homeCurrency, readYears } from '../store/business';
import type { Database } from '../store/database';
import { amountOf, unitsOf } from '../store/units';
import { balancesToSettle, newRates } from './balance-to-settle';
import { balanceAccounts, openMoney } from './contact-changes';
import { todayIn } from './periods';

/*
 * What contacts owe, in the business's own currency; below zero what they are owed. Foreign money counts at the day's
 * rates: until the next revaluation the books hold it at old ones, but that difference is the business's, not a debt.
 */

export type OwedScope = ReadScope & { year: { number: number; startDate: string; endDate: string } };

/** The contacts who trade in foreign money. What all others owe is what the books hold. */
export function foreignTraders(db: Database): number[] {
  // The signs keep the search to the few lines in foreign currencies.
  const sql = `SELECT DISTINCT +detailId AS id FROM journalLine
    WHERE (currency < ?1 OR currency > ?1) AND +accountId IN (?2, ?3) AND +detailId > 0`;
  return db.all<{ id: number }>(sql, homeCurrency(db), ...balanceAccounts(db)).map(({ id }) => id);
}

function isForeignTrader(db: Database, id: number): boolean {
  const home = homeCurrency(db);
  // Most businesses have no foreign money at all, and some contacts have very many lines.
  if (!db.get('SELECT 1 FROM journalLine WHERE currency < ?1 OR currency > ?1 LIMIT 1', home)) return false;
  const sql = `SELECT 1 FROM journalLine INDEXED BY lineAccount
    WHERE accountId IN (?, ?) AND detailId = ? AND currency <> ? LIMIT 1`;
  return !!db.get(sql, ...balanceAccounts(db), id, home);
}

/** What an invoice asks for by itself. */
export interface Asked {
  documentId: number;
  currency: string;
  /** 1 where its contact owes us, -1 where we owe him. */
  side: number;
  /** 1 where he does as a vendor. */
  isBought: number;
  amount: number;
}

/**
 * What a contact owes in each money, as a customer and as a vendor, beside what some invoices ask for; foreign money as it is,
 * and rials where the business counts in tomans, or the other way round, in its own currency.
 */
export function openByAccount(
  db: Database,
  id: number,
  invoices: Asked[],
): { currency: string; isBought: number; amount: number }[] {
  const home = homeCurrency(db);
  const [year, vendors] = [shownYear({ db }), accountOf(db, AccountType.AccountsPayable)];
  if (!isForeignTrader(db, id)) {
    const sql =
      'SELECT accountId = ? AS isBought, balance FROM recordBalance WHERE year = ? AND detailId = ? AND accountId IN (?, ?)';
    const booked = db.all<{ isBought: number; balance: number }>(sql, vendors, year, id, ...balanceAccounts(db));
    return [
      ...booked.map(({ isBought, balance }) => ({ currency: home, isBought, amount: amountOf(balance, home) })),
      ...invoices.map(({ currency, side, isBought, amount }) => ({ currency, isBought, amount: -side * amount })),
    ];
  }
  const asked = new Map(invoices.map((one) => [one.documentId, one.side * unitsOf(one.amount, one.currency)]));
  const open = openMoney(db, { year, contactIds: [id], asked }).get(id)?.balances ?? [];
  return open.map((money) => {
    const isOther = money.currency !== home && isFixedPair(money.currency, home);
    const [currency, units] = isOther ? [home, money.units] : [money.currency, Math.round(money.ownUnits)];
    return { currency, isBought: Number(money.accountId === vendors), amount: amountOf(units, currency) };
  });
}

/** What some foreign traders owe today in truth, whoever asks. */
export function owedByTraders(scope: OwedScope, ids: number[]): Map<number, number> {
  const day = todayIn(scope.year).slice(0, 10);
  const found = balancesToSettle({ ...scope, member: null }, ids, homeCurrency(scope.db), day);
  return new Map([...found].map(([id, { own }]) => [id, own]));
}

/**
 * What a contact owes today in truth, whoever asks: for what decides, such as a credit limit. The contact's field
 * `balance` holds what the books show the member of it.
 */
export function owedBy(scope: OwedScope, id: number): number {
  if (isForeignTrader(scope.db, id)) return owedByTraders(scope, [id]).get(id) ?? 0;
  const { db, business, year } = scope;
  return contact.briefs({ db, business, year, member: null }, [id], ['balance']).get(id)?.balance ?? 0;
}

/** The part of it that the contact owes as a vendor: below 0 what we owe for purchases. */
export function owedByVendor({ db, business, year }: OwedScope, id: number): number {
  const accountId = accountOf(db, AccountType.AccountsPayable);
  if (isForeignTrader(db, id)) {
    const day = todayIn(year).slice(0, 10);
    const found = openMoney(db, { year: year.number, contactIds: [id], accountId });
    return found.get(id)?.balanceIn(business.currency, newRates(db)(day), day).own ?? 0;
  }
  const sql = 'SELECT balance FROM recordBalance WHERE year = ? AND detailId = ? AND accountId = ?';
  return amountOf(db.get<{ balance: number }>(sql, year.number, id, accountId)?.balance ?? 0, business.currency);
}

/**
 * SQL: the items of a contact's receipts, or of payments to him, that name neither an invoice nor an instalment. `isPayment` is
 * 1 or 0.
 */
export const paidOnAccount = (contactId: string, isPayment: string) => `"receipt.items" AS item
  JOIN receipt ON receipt.id = item.ownerId WHERE item.contactId = ${contactId} AND isPayment = ${isPayment}
    AND invoiceId IS NULL AND receipt.id NOT IN (SELECT receiptId FROM installmentReceipt)`;

/** The id of the latest receipt from a contact, or payment to him, that names neither an invoice nor an instalment; 0 for none. */
export const lastOnAccount = ({ db }: Pick<ReadScope, 'db'>, contactId: number, isPayment: boolean): number =>
  db.get<{ id: number }>(
    `SELECT ifnull(max(receipt.id), 0) AS id FROM ${paidOnAccount('?', '?')}`,
    contactId,
    Number(isPayment),
  )!.id;

/** A scope with the newest year: what a closed one has left open may be paid since. */
export const inNewestYear = <S extends ReadScope>(scope: S) => ({
  ...scope,
  year: readYears(scope.db, scope.business.key)[0],
});

/**
 * What a contact owes as he is told on a paper, in a message or by a link, whatever year is open on the screen; null where
 * the member doesn't see it, or only a part, which would be a wrong debt.
 */
export const toldBalance = (scope: ReadScope, id: number): number | null =>
  mayTellDebts(scope.member) ? owedBy(inNewestYear(scope), id) : null;

/** What the contact owed once a document was booked, at the rates of its day; some documents may be left out. */
export function toldAfter(
  { db, member }: ReadScope,
  contactId: number,
  documentId: number,
  besides: number[] = [],
): number | null {
  if (!mayTellDebts(member)) return null;
  const { year, day } = db.get<{ year: number; day: string }>(
    'SELECT year, dateTime AS day FROM document WHERE id = ?',
    documentId,
  )!;
  const found = openMoney(db, { year, contactIds: [contactId], lastDocument: documentId, besides });
  return found.get(contactId)?.balanceIn(homeCurrency(db), newRates(db)(day)).own ?? 0;
}
