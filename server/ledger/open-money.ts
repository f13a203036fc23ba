import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { type CurrencyRate, findRate } from '../../common/money';
import { accountOf } from '../kinds/account';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { amountOf, unitsOf } from '../store/units';
import { atRateOfDay, enteredRates, type KnownRate } from './entered-rates';
import { signedAmount } from './faults';
import { daysBetween } from './periods';

/** Money on an account in one currency, in whole units: a debit above zero, a credit below. */
export interface Money {
  accountId: number;
  currency: string;
  /** What it is worth in the books, in the business's own currency. */
  units: number;
  /** The amount in `currency`. */
  ownUnits: number;
}

/** What is open is worth this at a rate, in whole units; without one, what it is worth in the books. */
export const worthAt = (rate: number | null, { currency, units, ownUnits }: Omit<Money, 'accountId'>, home: string) =>
  rate === null ? units : unitsOf(amountOf(ownUnits, currency) * rate, home);

/** What one document has changed for a contact. */
export interface Change {
  type: DocumentType;
  documentId: number;
  day: string;
  money: Money[];
  /** The rate that was entered for the nearest day; null if nobody had entered one. */
  rateOf: (currency: string) => KnownRate | null;
}

const payments = [DocumentType.Receipt, DocumentType.Payment];

/**
 * What is open for a contact, document by document. An amount closes what stands against it: on its own account first in
 * its own currency, then the oldest, at the rates of its day. What is closed follows no rate any more: its worth becomes
 * money in the business's own currency.
 */
export class OpenMoney {
  private readonly held = new Map<string, Money>();
  private parts: { money: Money; left: number }[] = [];
  /** The rate of each currency's latest line, which may have been typed there and nowhere else. */
  private readonly told = new Map<string, KnownRate>();

  constructor(private readonly home: string) {}

  /** By account and currency. What was paid in part in another currency may be open to a fraction of a unit. */
  get balances(): Money[] {
    return [...this.held.values()];
  }

  add(change: Change): void {
    const { type, money } = change;
    for (const one of money) {
      // A revaluation changes what money is worth in the books, but not how much of it is owed.
      if (one.ownUnits && type !== DocumentType.Exchange) this.close(one, change);
      this.on(one).units += one.units;
    }
    // Whoever has brought the balance to zero has paid all, at whatever rate.
    if (payments.includes(type)) this.settle(this.balances);
    for (const { accountId } of money) this.settle(this.balances.filter((one) => one.accountId === accountId));
  }

  private on({ accountId, currency }: Pick<Money, 'accountId' | 'currency'>): Money {
    const key = `${accountId} ${currency}`;
    const held = this.held.get(key) ?? { accountId, currency, units: 0, ownUnits: 0 };
    this.held.set(key, held);
    return held;
  }

  private close(one: Money, change: Change): void {
    const { type, documentId: afterId, day } = change;
    const money = this.on(one);
    const digitsOf = (currency: string) => 10 ** (currencyPrecision(this.home) - currencyPrecision(currency));
    const priceOf = (currency: string) => (this.rateFor(currency, change) || Number.EPSILON) * digitsOf(currency);
    const booked = one.units / one.ownUnits;
    const price = booked > 0 ? booked : priceOf(money.currency);
    if (atRateOfDay.includes(type) || !this.told.has(money.currency)) {
      this.told.set(money.currency, { rate: price / digitsOf(money.currency), day, afterId });
    }

    let left = one.ownUnits;
    if (type === DocumentType.ContactsBalance && money.currency === this.home) {
      // What one account has paid for the other is set off before anything that is open.
      const paidAcross = money.units - money.ownUnits;
      if (paidAcross * left < 0) left += Math.sign(paidAcross) * Math.min(Math.abs(paidAcross), Math.abs(left));
    }
    for (let part; left && (part = this.against(money, left, type));) {
      const partPrice = part.money.currency === money.currency ? price : priceOf(part.money.currency);
      const [owed, paid] = [Math.abs(part.left) * partPrice, Math.abs(left) * price];
      // Nobody can pay a fraction of a unit, so one that is left over is not owed. A whole one, as good as sums get, is.
      const isAll = Math.abs(owed - paid) < 0.99 * price;
      const worth = !isAll ? Math.min(owed, paid) : money.currency === this.home ? paid : owed;
      this.fix(part.money, Math.sign(part.left) * worth);
      this.fix(money, Math.sign(left) * worth);
      const open = isAll || owed < paid ? 0 : this.less(part.left, worth, part.money, partPrice);
      left = isAll || paid < owed ? 0 : this.less(left, worth, money, price);
      part.money.ownUnits += open - part.left;
      part.left = open;
      if (!open) this.parts.splice(this.parts.indexOf(part), 1);
    }
    if (!left) return;
    money.ownUnits += left;
    const last = this.parts.at(-1);
    if (last?.money === money) last.left += left;
    else this.parts.push({ money, left });
  }

  /** The rate of a document's day, from where it was entered for the nearest day, and there the latest. */
  private rateFor(currency: string, { day, rateOf }: Change): number | undefined {
    const known = [this.told.get(currency), rateOf(currency)].filter((one) => one != null);
    const away = (one: KnownRate) => daysBetween(one.day, day);
    return known.sort((one, other) => away(one) - away(other) || other.afterId - one.afterId)[0]?.rate;
  }

  /** The next part that an amount closes. */
  private against({ accountId, currency }: Money, left: number, type: DocumentType) {
    const isSetOff = type === DocumentType.ContactsBalance;
    const against = this.parts.filter(
      (part) => part.left * left < 0 && (!isSetOff || part.money.currency === currency),
    );
    const onAccount = against.filter(({ money }) => money.accountId === accountId);
    // Money that is paid back may stand on another account than the money that came.
    const open = onAccount.length || !(isSetOff || payments.includes(type)) ? onAccount : against;
    return open.find(({ money }) => money.currency === currency) ?? open.at(0);
  }

  /** Lets a part of what money is worth in the books follow no rate any more. */
  private fix(money: Money, worth: number): void {
    const units = Math.round(worth);
    money.units -= units;
    this.on({ ...money, currency: this.home }).units += units;
  }

  /** What is left of an amount after a part of this worth. */
  private less(amount: number, worth: number, { currency }: Money, price: number): number {
    return amount - Math.sign(amount) * (currency === this.home ? Math.round(worth) : worth / price);
  }

  private settle(balances: Money[]): void {
    const open = balances.map(({ currency, units, ownUnits }) => (currency === this.home ? ownUnits : units));
    if (open.reduce((sum, units) => sum + units, 0) !== 0) return;
    this.parts = this.parts.filter(({ money }) => !balances.includes(money));
    for (const money of balances) {
      money.ownUnits = 0;
      this.fix(money, money.units);
    }
  }
}

interface Line extends Money {
  detailId: number;
  documentId: number;
  day: string;
  type: DocumentType;
  stage: Stage;
  /** The document's own rates, and the number of those that the business had then. */
  ownRates: string | null;
  ratesId: number | null;
}

interface Wanted {
  year: number;
  /** The last day that counts, if it isn't the year's last. */
  day?: string;
  contactIds: number[];
  /** An account by itself, in place of the two that make a contact's balance. */
  accountId?: number;
  /** For a member who is kept to some projects: then only what the year's documents have booked on these counts. */
  projectIds?: number[];
}

/** What is open for each contact at the end of a year or of a day in it, from the lines of all years. */
export function openMoney(
  db: Database,
  { year, day, contactIds, accountId, projectIds }: Wanted,
): Map<number, Money[]> {
  const ofBalance = () =>
    ([AccountType.AccountsReceivable, AccountType.AccountsPayable] as const).map((role) => accountOf(db, role));
  const home = homeCurrency(db);
  const entered = enteredRates(db);
  const found = new Map<number, Money[]>();
  // A few contacts at a time, for their lines may be those of the whole book.
  for (let from = 0; from < contactIds.length; from += 500) {
    const lines = db.all<Line>(
      `SELECT detailId, accountId, currency, ${signedAmount} AS units,
         iif(line.type = ${TransactionType.Debit}, currencyAmount, -currencyAmount) AS ownUnits,
         documentId, dateTime AS day, document.type, stage, currencyConversionTable AS ownRates,
         (SELECT max(afterId) FROM enteredRates WHERE afterId < documentId) AS ratesId
       FROM json_each(?1) AS contact CROSS JOIN json_each(?2) AS account
         CROSS JOIN journalLine AS line INDEXED BY lineAccount ON accountId = account.value AND detailId = contact.value
         CROSS JOIN document ON document.id = documentId
       WHERE checkId = 0 AND year <= ?3 AND NOT (year = ?3 AND stage = ${Stage.ClosingPermanentAccounts})
         AND dateTime <= ifnull(?5, dateTime)
         AND (?4 IS NULL OR year = ?3 AND line.projectId IN (SELECT value FROM json_each(?4)))
       ORDER BY year, stage, dateTime, documentId, line.id`,
      JSON.stringify(contactIds.slice(from, from + 500)),
      JSON.stringify(accountId ? [accountId] : ofBalance()),
      year,
      projectIds ? JSON.stringify(projectIds) : null,
      day ?? null,
    );
    for (const [contactId, ofContact] of groupBy(lines, ({ detailId }) => detailId)) {
      const open = new OpenMoney(home);
      for (const together of changesIn(ofContact)) {
        const { type, documentId, day, ownRates, ratesId } = together[0];
        const own = ownRates === null ? null : (JSON.parse(ownRates) as { items: CurrencyRate[] }).items;
        const rateOf = (currency: string) => {
          const rate = own && findRate(currency, home, own);
          return rate ? { rate, day, afterId: documentId } : entered(ratesId, day, currency);
        };
        open.add({ type, documentId, day, money: netOf(together), rateOf });
      }
      found.set(contactId, open.balances);
    }
  }
  return found;
}

const isTurn = ({ stage }: Line) => stage === Stage.Opening || stage === Stage.ClosingPermanentAccounts;

/**
 * The lines of each document. What a year closes with and the next one opens with are taken together: they change nothing,
 * unless somebody has corrected the opening balance.
 */
function changesIn(lines: Line[]): Line[][] {
  const changes: Line[][] = [];
  for (const line of lines) {
    const last = changes.at(-1);
    if (last && (last[0].documentId === line.documentId || (isTurn(last[0]) && isTurn(line)))) last.push(line);
    else changes.push([line]);
  }
  return changes;
}

const netOf = (lines: Line[]): Money[] =>
  lines.length === 1
    ? lines
    : [...groupBy(lines, ({ accountId, currency }) => `${accountId} ${currency}`).values()].map((same) => ({
        accountId: same[0].accountId,
        currency: same[0].currency,
        units: same.reduce((sum, { units }) => sum + units, 0),
        ownUnits: same.reduce((sum, { ownUnits }) => sum + ownUnits, 0),
      }));
