import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { type CurrencyRate, findRate } from '../../common/money';
import type { BalanceIn } from '../../common/reports/contact-card';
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
export function worthAt(rate: number | null, money: Omit<Money, 'accountId'>, home: string): number {
  if (rate === null) return money.units;
  // Rounded like a line's amount, which is never below zero.
  return Math.sign(money.ownUnits) * unitsOf(amountOf(Math.abs(money.ownUnits), money.currency) * rate, home);
}

/** A day, and the rate that was entered for the nearest one; null if nobody had entered any. */
export interface Day {
  day: string;
  rateOf: (currency: string) => KnownRate | null;
}

/** What one document has changed for a contact. */
export interface Change extends Day {
  type: DocumentType;
  documentId: number;
  money: Money[];
}

const payments = [DocumentType.Receipt, DocumentType.Payment];

/**
 * What is open for a contact, document by document. An amount closes what stands against it at the rates of its day: its
 * own currency first, then the oldest; a payment on both accounts of the contact, all else on its own account. Whoever
 * pays what everything is worth that day has paid all. What is closed follows no rate any more: its worth becomes money in
 * the business's own currency, and what the books hold beyond it stays in the foreign one, for the next revaluation.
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

  /** What a record of that day can settle. In the business's own currency that is all of it. */
  balanceIn(currency: string, day: Day): BalanceIn {
    const isOwn = (money: Money) => currency === this.home || money.currency === currency;
    const own = this.balances.filter(isOwn);
    const ownUnits = currency === this.home ? this.worthOn(day, own) : own.reduce((sum, one) => sum + one.ownUnits, 0);
    const others = this.worthOn(
      day,
      this.balances.filter((one) => !isOwn(one)),
    );
    return { own: amountOf(Math.round(ownUnits), currency), others: amountOf(others, this.home) };
  }

  /** What money is worth by the rates of a day, in whole units. */
  private worthOn(day: Day, money: Money[]): number {
    return money.reduce((sum, one) => sum + worthAt(this.rateOn(day, one.currency), one, this.home), 0);
  }

  add(change: Change): void {
    const { type, money } = change;
    if (type === DocumentType.Exchange) {
      // A revaluation changes what money is worth in the books, but pays nothing.
      for (const one of money) this.on(one).units += one.units;
      return;
    }
    const isPayment = payments.includes(type);
    const moved = money.filter(({ ownUnits }) => ownUnits);
    const rates = new Map(moved.map((one) => [one, this.learn(one, change)]));
    const isAll = isPayment && this.isAll(change, moved);
    for (const one of money) {
      if (rates.has(one)) this.close(one, rates.get(one)!, change);
      this.on(one).units += one.units;
    }
    if (isAll) this.settleAll(change);
    // Whoever has brought the balance in the books to zero has paid all, too, at whatever rate.
    if (isPayment) this.settleZero(this.balances);
    for (const { accountId } of money) this.settleZero(this.balances.filter((one) => one.accountId === accountId));
    this.dropFractions();
  }

  private on({ accountId, currency }: Pick<Money, 'accountId' | 'currency'>): Money {
    const key = `${accountId} ${currency}`;
    const held = this.held.get(key) ?? { accountId, currency, units: 0, ownUnits: 0 };
    this.held.set(key, held);
    return held;
  }

  /** What is known of a currency on a day: first what was entered for the nearest one, and there the latest. */
  private knownOn({ day, rateOf }: Day, currency: string): KnownRate[] {
    const known = [rateOf(currency), this.told.get(currency)].filter((one) => one != null);
    const away = (one: KnownRate) => daysBetween(one.day, day);
    return known.sort((one, other) => away(one) - away(other) || other.afterId - one.afterId);
  }

  private rateOn(day: Day, currency: string): number | null {
    return currency === this.home ? 1 : (this.knownOn(day, currency)[0]?.rate ?? null);
  }

  /** The rate of a line, which holds for its day unless an older one was kept. */
  private learn(one: Money, change: Change): number {
    const { type, documentId: afterId, day } = change;
    const { currency, units, ownUnits } = one;
    if (currency === this.home) return 1;
    const known = this.knownOn(change, currency);
    // Rounded amounts tell a rate only nearly, so a known one that leads to them is taken.
    const exact = known.find(({ rate }) => worthAt(rate, one, this.home) === units);
    const booked = amountOf(units, this.home) / amountOf(ownUnits, currency);
    const rate = exact?.rate ?? (booked > 0 ? booked : (known[0]?.rate ?? 0));
    if (atRateOfDay.includes(type) || !this.told.has(currency)) this.told.set(currency, { rate, day, afterId });
    return rate;
  }

  /** What one unit is worth at a rate, in units of the business's own currency. */
  private priceAt(rate: number | null, currency: string): number {
    return (rate || Number.EPSILON) * 10 ** (currencyPrecision(this.home) - currencyPrecision(currency));
  }

  /** Whether a payment leaves less than one unit of its currency open. */
  private isAll(change: Change, paid: Money[]): boolean {
    const left = Math.abs(this.worthOn(change, [...this.balances, ...paid]));
    return paid.some(({ currency }) => left < this.priceAt(this.rateOn(change, currency), currency));
  }

  private close(one: Money, rate: number, change: Change): void {
    const money = this.on(one);
    const price = this.priceAt(rate, one.currency);
    let left = one.ownUnits;
    if (change.type === DocumentType.ContactsBalance && money.currency === this.home) {
      // What one account has paid for the other is set off before anything that is open.
      const paidAcross = money.units - money.ownUnits;
      if (paidAcross * left < 0) left += Math.sign(paidAcross) * Math.min(Math.abs(paidAcross), Math.abs(left));
    }
    for (let part; left && (part = this.against(money, left, change.type));) {
      const { currency } = part.money;
      const partPrice = currency === money.currency ? price : this.priceAt(this.rateOn(change, currency), currency);
      const [owed, paid] = [Math.abs(part.left) * partPrice, Math.abs(left) * price];
      const worth = Math.min(owed, paid);
      this.fix(part.money, Math.sign(part.left) * Math.round(worth));
      this.fix(money, Math.sign(left) * Math.round(worth));
      const open = owed <= paid ? 0 : this.less(part.left, worth, part.money, partPrice);
      left = paid <= owed ? 0 : this.less(left, worth, money, price);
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

  /** The next part that an amount closes. */
  private against({ accountId, currency }: Money, left: number, type: DocumentType) {
    const opposite = this.parts.filter((part) => part.left * left < 0);
    // Money that is paid back may stand on another account than the money that came.
    const reached = payments.includes(type) ? opposite : opposite.filter(({ money }) => money.accountId === accountId);
    const same = reached.filter(({ money }) => money.currency === currency);
    const open = same.length || type === DocumentType.ContactsBalance ? same : reached;
    return open.find(({ money }) => money.accountId === accountId) ?? open.at(0);
  }

  /** Lets a part of what money is worth in the books follow no rate any more. */
  private fix(money: Money, units: number): void {
    money.units -= units;
    this.on({ ...money, currency: this.home }).units += units;
  }

  /** What is left of an amount after a part of this worth. */
  private less(amount: number, worth: number, { currency }: Money, price: number): number {
    return amount - Math.sign(amount) * (currency === this.home ? Math.round(worth) : worth / price);
  }

  private settle(balances: Money[], worthOf: (money: Money) => number): void {
    this.parts = this.parts.filter(({ money }) => !balances.includes(money));
    for (const money of balances) {
      this.fix(money, worthOf(money));
      money.ownUnits = 0;
    }
  }

  private settleAll(day: Day): void {
    this.settle(this.balances, (one) => this.worthOn(day, [one]));
    // What nobody could pay, a fraction of a unit, goes with the difference of the rates.
    const isHome = ({ currency }: Money) => currency === this.home;
    const foreign = this.balances.find((one) => !isHome(one));
    const rest = this.balances.filter(isHome).reduce((sum, { units }) => sum + units, 0);
    if (foreign) this.fix(foreign, -rest);
  }

  private settleZero(balances: Money[]): void {
    const open = balances.map(({ currency, units, ownUnits }) => (currency === this.home ? ownUnits : units));
    if (open.reduce((sum, units) => sum + units, 0) === 0) this.settle(balances, ({ units }) => units);
  }

  /** Nobody can pay a fraction of a unit, so where no more than that is open of a currency, nothing is. */
  private dropFractions(): void {
    for (const { currency, ownUnits } of this.balances) {
      if (Number.isInteger(ownUnits)) continue;
      const open = this.balances.reduce((sum, one) => sum + (one.currency === currency ? one.ownUnits : 0), 0);
      const part = this.parts.find(({ money, left }) => money.currency === currency && left * open > 0);
      if (!part || Math.abs(open) >= 0.5) continue;
      part.left -= open;
      part.money.ownUnits -= open;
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
  /** Only what the year has opened with. */
  opening?: boolean;
  contactIds: number[];
  /** An account by itself, in place of the two that make a contact's balance. */
  accountId?: number;
  /** For a member who is kept to some projects: then only what the year's documents have booked on these counts. */
  projectIds?: number[];
}

/** What is open for each contact at the end of a year or of a day in it, from the lines of all years. */
export function openMoney(
  db: Database,
  { year, day, opening, contactIds, accountId, projectIds }: Wanted,
): Map<number, OpenMoney> {
  const ofBalance = () =>
    ([AccountType.AccountsReceivable, AccountType.AccountsPayable] as const).map((role) => accountOf(db, role));
  const home = homeCurrency(db);
  const entered = enteredRates(db);
  const found = new Map<number, OpenMoney>();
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
       WHERE checkId = 0 AND (year < ?3 OR year = ?3 AND stage <= ?6)
         AND dateTime <= ifnull(?5, dateTime)
         AND (?4 IS NULL OR year = ?3 AND line.projectId IN (SELECT value FROM json_each(?4)))
       ORDER BY year, stage, dateTime, documentId, line.id`,
      JSON.stringify(contactIds.slice(from, from + 500)),
      JSON.stringify(accountId ? [accountId] : ofBalance()),
      year,
      projectIds ? JSON.stringify(projectIds) : null,
      day ?? null,
      opening ? Stage.Opening : Stage.ClosingTemporaryAccounts,
    );
    for (const [contactId, ofContact] of groupBy(lines, ({ detailId }) => detailId)) {
      const open = new OpenMoney(home);
      // Where no foreign money is, the sums tell all, however many lines there are.
      const isForeign = ofContact.some(({ currency }) => currency !== home);
      for (const together of isForeign ? changesIn(ofContact) : [ofContact]) {
        const { type, documentId, day, ownRates, ratesId } = together[0];
        const own = ownRates === null ? null : (JSON.parse(ownRates) as { items: CurrencyRate[] }).items;
        const rateOf = (currency: string) => {
          const rate = own && findRate(currency, home, own);
          return rate ? { rate, day, afterId: documentId } : entered(ratesId, day, currency);
        };
        open.add({ type, documentId, day, money: netOf(together), rateOf });
      }
      found.set(contactId, open);
    }
  }
  return found;
}

/** A day as a payment that is entered now would know it. */
export function dayAsKnown(db: Database, day: string): Day {
  const entered = enteredRates(db);
  const { ratesId } = db.get<{ ratesId: number | null }>('SELECT max(afterId) AS ratesId FROM enteredRates')!;
  return { day, rateOf: (currency) => entered(ratesId, day, currency) };
}

const isTurn = ({ stage }: Line) => stage === Stage.Opening || stage === Stage.ClosingPermanentAccounts;

/**
 * The lines of each document. What a year closes with and the next one opens with are taken together: they change nothing,
 * unless somebody has corrected the opening balance. A revaluation counts all that its year holds, of later days too, so it
 * comes after whatever was there when it was made.
 */
function changesIn(lines: Line[]): Line[][] {
  const changes: Line[][] = [];
  for (const line of lines) {
    const last = changes.at(-1);
    if (last && (last[0].documentId === line.documentId || (isTurn(last[0]) && isTurn(line)))) last.push(line);
    else changes.push([line]);
  }
  for (const revaluation of changes.filter(([{ type }]) => type === DocumentType.Exchange)) {
    changes.splice(changes.indexOf(revaluation), 1);
    const latest = changes.findLastIndex(([{ documentId }]) => documentId < revaluation[0].documentId);
    changes.splice(latest + 1, 0, revaluation);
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
