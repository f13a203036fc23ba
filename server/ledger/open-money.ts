import { DocumentType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { findRate, isFixedPair } from '../../common/money';
import type { BalanceIn } from '../../common/reports/contact-card';
import { amountOf, unitsOf } from '../store/units';
import { atRateOfDay } from './entered-rates';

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

/** What was entered for a currency on the day in question; null if nobody had entered any rate. */
export type RateOf = (currency: string) => number | null;

/** What one document has changed for a contact, and the rates that it could know. */
export interface Change {
  type: DocumentType;
  money: Money[];
  rateOf: RateOf;
  /** The business's rates when it was written, which its editor offered whatever the day; without them, those of `rateOf`. */
  offered?: RateOf;
  /** The business's rates of its day as they were entered, mistyped ones too. */
  enteredThatDay?: RateOf;
  /** The day as "2026-03-21"; without one, after all others. */
  day?: string;
  /** All that a currency was worth on its day, by the tables that held then. */
  ratesThatDay?: RateOf[];
  /** Whether it comes from a time when what the books held was asked for. */
  isByBooks?: boolean;
  /** All that a year opens with, where the change is a correction of it. */
  opening?: Money[];
  /** Whether it is a payment that pays everything at the rates that were agreed for it. */
  isAsAgreed?: boolean;
}

export interface DatedChange extends Change {
  day: string;
  documentId: number;
  /** When it was entered: what comes later has a higher one. Without one, the document's id tells. */
  place?: number;
  /** The places at which it came from other contacts or accounts, as these were merged; the first one first. */
  mergedAt?: number[];
}

/** What is open from one document. */
interface Part {
  day: string;
  money: Money;
  left: number;
  /** The rates of its document. */
  rateOf: RateOf;
  /**
   * The same in units of the business's own currency, at the document's rate, which may have been agreed for it. That
   * holds until the business's own, as entered for the document's day, is another one.
   */
  agreed: number;
  entered: number | null;
}

export const payments = [DocumentType.Receipt, DocumentType.Payment];
const nothing = { units: 0, ownUnits: 0 };
export const unitsIn = (money: Money[]) => money.reduce((sum, { units }) => sum + units, 0);
/** After every day. */
const lastDay = '9999';

/**
 * The rates at which something of a day and a part close each other: the part's if that is of a later day, or was written at
 * what was still offered for the other.
 */
const ratesBetween =
  (part: Part, day: string, rateOf: RateOf, offered: RateOf): RateOf =>
  (currency) => {
    const written = part.rateOf(currency);
    return written !== null && (part.day > day || written === offered(currency)) ? written : rateOf(currency);
  };

/** What a row has closed is worth this, and so much of it stays closed. */
interface ClosedRow {
  worth: number;
  kept: number;
}

/** Where one side of what has closed each other is open again, opens as much of the other side, as far as it is there. */
function openBothSides(rows: ClosedRow[]): void {
  const opened = rows.reduce((sum, { worth, kept }) => sum + worth * (1 - kept), 0);
  const others = rows.filter(({ worth, kept }) => worth * kept * opened < 0);
  const closed = others.reduce((sum, { worth, kept }) => sum + worth * kept, 0);
  for (const row of others) row.kept *= Math.max(0, 1 + opened / closed);
}

/**
 * What is open for a contact. The documents count in the order in which they were entered, so nothing that comes late changes
 * what was paid before. An amount closes what stands against it: its own currency first, then the oldest; a payment on both
 * accounts of the contact, all else on its own account. It does so at the rates of its day, or of the other's if that is a
 * later one, for then it was money in advance. Whoever pays what everything is worth has paid all. What is closed follows no
 * rate any more: its worth becomes money in the business's own currency, and what the books hold beyond it stays in the
 * foreign one, for the next revaluation.
 */
export class OpenMoney {
  private readonly held = new Map<string, Money>();
  /** What one account has paid for the other in the same foreign currency. The books hold it on both, until it is set off. */
  private readonly across = new Map<string, Money>();
  /** The oldest first. */
  private parts: Part[] = [];
  /** The rate of each currency's latest line, for where nobody has entered one. */
  private readonly told = new Map<string, number>();
  /** What is open on others that will be merged, by the place of that. */
  private readonly others = new Map<number, OpenMoney>();
  /** Whether the last change has paid all at the rates that were agreed. */
  hasPaidAsAgreed = false;

  /** The changes come in the order of their places. */
  constructor(
    private readonly home: string,
    changes: DatedChange[] = [],
    tell?: (change: DatedChange, open: OpenMoney) => void,
  ) {
    for (const change of changes) {
      // An opening balance holds all that the contact has had.
      this.mergeUntil(change.opening ? Infinity : (change.place ?? change.documentId));
      const open = this.before(change.mergedAt ?? []);
      open.add(change);
      tell?.(change, open);
    }
    this.mergeUntil(Infinity);
  }

  private before(mergedAt: number[]): OpenMoney {
    const place = mergedAt.at(-1);
    if (place === undefined) return this;
    if (!this.others.has(place)) this.others.set(place, new OpenMoney(this.home));
    return this.others.get(place)!.before(mergedAt.slice(0, -1));
  }

  /** Takes over what was merged by then. What was open on either side stays so until something new settles it. */
  private mergeUntil(until: number): void {
    for (const [place, other] of this.others) {
      other.mergeUntil(until);
      if (place > until) continue;
      this.others.delete(place);
      for (const key of ['held', 'across'] as const)
        for (const { units, ownUnits, ...money } of other[key].values()) {
          const own = this.on(money, this[key]);
          own.units += units;
          own.ownUnits += ownUnits;
        }
      for (const part of other.parts) this.insert({ ...part, money: this.on(part.money) });
      for (const [currency, rate] of other.told) if (!this.told.has(currency)) this.told.set(currency, rate);
    }
  }

  /** By account and currency. What was paid in part in another currency may be open to a fraction of a unit. */
  get balances(): Money[] {
    return [...this.held.values()];
  }

  /** The balances with what one account has paid for the other, in the currency in which it was paid. */
  get balancesToSetOff(): Money[] {
    return this.balances.map((money) => {
      const across = this.paidAcross(money.accountId);
      if (money.currency === this.home) return { ...money, units: money.units - unitsIn(across) };
      const own = across.find(({ currency }) => currency === money.currency) ?? nothing;
      return { ...money, units: money.units + own.units, ownUnits: money.ownUnits + own.ownUnits };
    });
  }

  /** What all of it is worth in the books, in whole units. */
  private get inBooks(): number {
    return unitsIn(this.balances);
  }

  /**
   * What a record of a day can settle at these rates, or at those that are offered for it now. In the business's own currency
   * that is all of it.
   */
  balanceIn(currency: string, rateOf: RateOf, day = lastDay, offered = rateOf): BalanceIn {
    const isOwn = (money: Omit<Money, 'accountId'>) => currency === this.home || isFixedPair(money.currency, currency);
    const own = this.balances.filter(isOwn);
    const inIt = (money: Money) => money.ownUnits * findRate(money.currency, currency)!;
    const ownUnits =
      currency === this.home
        ? this.worthOn(day, currency, rateOf, own, offered)
        : own.reduce((sum, money) => sum + inIt(money), 0);
    const others = this.balances.filter((money) => !isOwn(money));
    return {
      own: amountOf(Math.round(ownUnits), currency),
      others: amountOf(Math.round(this.worthOn(day, currency, rateOf, others, offered)), this.home),
      inBooks: amountOf(this.inBooks, this.home),
    };
  }

  /** What money is worth by the rates of a day, in whole units. */
  private worthAt(rateOf: RateOf, money: Money[]): number {
    return money.reduce((sum, one) => sum + worthAt(this.rateIn(rateOf, one.currency), one, this.home), 0);
  }

  /** The same for a payment of that day in some currency: documents of later days take it at their own rates. */
  private worthOn(day: string, currency: string, rateOf: RateOf, money: Money[], offered: RateOf): number {
    return this.worthAt(rateOf, money) + this.inAdvance(day, currency, rateOf, money, offered);
  }

  /** By how much more, or less, a payment of that day settles what came only later, or was written at what is offered. */
  private inAdvance(day: string, currency: string, rateOf: RateOf, money: Money[], offered: RateOf): number {
    // A contact may have thousands of open sales, but few payments are entered late.
    const isLate = money.some(({ currency }) => offered(currency) !== rateOf(currency));
    return this.parts.slice(isLate ? 0 : this.endOf(day)).reduce((sum, part) => {
      if (!money.includes(part.money)) return sum;
      const rates = ratesBetween(part, day, rateOf, offered);
      const priceThen =
        (this.priceIn(rates, part.money.currency) / this.priceIn(rates, currency)) * this.priceIn(rateOf, currency);
      return sum + part.left * (priceThen - this.priceIn(rateOf, part.money.currency));
    }, 0);
  }

  /** How many parts are of that day or before. */
  private endOf(day: string): number {
    return this.parts.findLastIndex((part) => part.day <= day) + 1;
  }

  add(change: Change): void {
    const { type, isByBooks, opening, ratesThatDay = [], enteredThatDay = change.rateOf, isAsAgreed = false } = change;
    const money = opening ? this.reopen(change.money, opening) : change.money;
    if (type === DocumentType.Exchange) {
      // A revaluation changes what money is worth in the books, whatever was agreed, but pays nothing.
      for (const one of money) this.on(one).units += one.units;
      for (const part of this.parts) {
        if (part.entered !== null) part.agreed = part.left * this.priceAt(part.entered, part.money.currency);
      }
      return;
    }
    const moved = money.filter(({ ownUnits }) => ownUnits);
    const rates = new Map(moved.map((one) => [one, this.learn(one, change)]));
    // A rate that was typed in a document holds for all of it.
    const typed = new Map(atRateOfDay.includes(type) ? moved.map((one) => [one.currency, rates.get(one)!]) : []);
    const withTyped = (entered: RateOf) => (currency: string) => typed.get(currency) ?? entered(currency);
    const rateOf = withTyped(change.rateOf);
    const offered = withTyped(change.offered ?? change.rateOf);
    const book = (enter: (one: Money, rate: number) => void) => {
      for (const one of money) {
        const rate = rates.get(one);
        if (rate !== undefined) enter(one, rate);
        this.on(one).units += one.units;
      }
    };
    // The day's rate may have been entered, or put right, only after the payment.
    const possible = isAsAgreed ? [] : [rateOf, ...ratesThatDay.map(withTyped)];
    const paid = moved.reduce((sum, one) => sum + one.ownUnits * this.priceAt(rates.get(one)!, one.currency), 0);
    const payAll = () => {
      const allAt = possible.find((rates) => this.isAll(rates, moved, change.day, rates === rateOf ? offered : rates));
      this.hasPaidAsAgreed = !allAt && this.isAgreed(isAsAgreed ? [] : [rateOf, offered, enteredThatDay], -paid);
      if (!allAt && !this.hasPaidAsAgreed) return false;
      book((one, rate) => this.open(one, one.ownUnits, rate, change, rateOf));
      if (allAt) this.settle((one) => this.worthAt(allAt, [one]));
      else this.settleAsAgreed();
      return true;
    };
    const isPayment = payments.includes(type);
    this.hasPaidAsAgreed = false;
    // Who has paid all that was open on that day has done so also if it is entered after documents of later days.
    const hasPaidAll = isPayment && moved.length > 0 && (this.onDay(change.day, payAll) || payAll());
    if (!hasPaidAll) book((one, rate) => this.close(one, rate, change, rateOf, offered));
    if (isPayment && isByBooks && this.inBooks === 0) this.settle(({ units }) => units);
    this.dropFractions();
  }

  /** Does something as if nothing of later days were there; not at all if nothing is. */
  private onDay(day = lastDay, act: () => boolean): boolean {
    const later = this.parts.splice(this.endOf(day));
    if (later.length === 0) return false;
    const count = (sign: 1 | -1) => {
      for (const { money, left } of later) {
        money.ownUnits += sign * left;
        if (money.currency === this.home) money.units += sign * left;
      }
    };
    count(-1);
    const isDone = act();
    count(1);
    this.parts.push(...later);
    return isDone;
  }

  /**
   * Begins anew with a corrected opening balance, and answers what is open of it. What had been closed before stays so, as
   * far as the corrected rows still hold both the debt and the money that closed it. The other account is opened only for
   * what its own can't explain.
   */
  private reopen(corrections: Money[], opening: Money[]): Money[] {
    corrections.forEach((one) => this.on(one));
    const rows = this.balances.map((open) => {
      const [change, row] = [corrections, opening].map(
        (list) => list.find((one) => one.accountId === open.accountId && one.currency === open.currency) ?? nothing,
      );
      const carried = row.ownUnits - change.ownUnits;
      const closed = { units: row.units - change.units - open.units, ownUnits: carried - open.ownUnits };
      const held = (ownUnits: number) => Math.min(1, Math.max(0, ownUnits / closed.ownUnits));
      const lost = closed.ownUnits ? Math.max(0, held(carried) - held(row.ownUnits)) : 0;
      const worth = open.currency === this.home ? closed.ownUnits : closed.units;
      return { ...open, units: row.units, ownUnits: row.ownUnits, closed, worth, kept: 1 - lost };
    });
    for (const onAccount of groupBy(rows, ({ accountId }) => accountId).values()) openBothSides(onAccount);
    openBothSides(rows);
    this.held.clear();
    this.across.clear();
    this.parts = [];
    return rows.map(({ closed, worth, kept, ...row }) => {
      if (row.currency !== this.home) this.fix(this.on(row), Math.round(kept * closed.units));
      return { ...row, ownUnits: Math.round(row.ownUnits - kept * closed.ownUnits) };
    });
  }

  private on({ accountId, currency }: Pick<Money, 'accountId' | 'currency'>, places = this.held): Money {
    const key = `${accountId} ${currency}`;
    const held = places.get(key) ?? { accountId, currency, ...nothing };
    places.set(key, held);
    return held;
  }

  private rateIn(rateOf: RateOf, currency: string): number | null {
    return currency === this.home ? 1 : (rateOf(currency) ?? this.told.get(currency) ?? null);
  }

  /** The rate of a line. */
  private learn(one: Money, { type, rateOf, offered = rateOf }: Change): number {
    const { currency, units, ownUnits } = one;
    if (currency === this.home) return 1;
    const known = [rateOf(currency), offered(currency), this.told.get(currency)].filter((rate) => rate != null);
    // Rounded amounts tell a rate only nearly, so a known one that leads to them is taken.
    // What a year opens with may have been carried at any rate, and none was agreed for it.
    const exact = known.find((rate) => type === DocumentType.Opening || worthAt(rate, one, this.home) === units);
    const booked = amountOf(units, this.home) / amountOf(ownUnits, currency);
    const rate = exact ?? (booked > 0 ? booked : (known[0] ?? 0));
    // Some documents keep the rate of an older one.
    if (atRateOfDay.includes(type) || !this.told.has(currency)) this.told.set(currency, rate);
    return rate;
  }

  private priceIn(rateOf: RateOf, currency: string): number {
    return this.priceAt(this.rateIn(rateOf, currency), currency);
  }

  /** What one unit is worth at a rate, in units of the business's own currency. */
  private priceAt(rate: number | null, currency: string): number {
    return (rate || Number.EPSILON) * 10 ** (currencyPrecision(this.home) - currencyPrecision(currency));
  }

  /** Whether a payment leaves less than one unit open, of its currency or of the business's own. */
  private isAll(rateOf: RateOf, paid: Money[], day = lastDay, offered = rateOf): boolean {
    const all = [...this.balances, ...paid];
    // Rounded one by one, the parts may come to a whole unit that nobody owes.
    const unrounded = all.reduce((sum, { currency, units, ownUnits }) => {
      const rate = this.rateIn(rateOf, currency);
      return sum + (rate === null ? units : ownUnits * this.priceAt(rate, currency));
    }, 0);
    const rounded = this.worthAt(rateOf, all);
    return paid.some(({ currency }) => {
      const more = this.inAdvance(day, currency, rateOf, this.balances, offered);
      const left = Math.min(...[rounded, unrounded].map((sum) => Math.abs(sum + more)));
      return left < Math.max(1, this.priceIn(rateOf, currency));
    });
  }

  /** Whether an amount is what all that is open comes to at the rates that were agreed for it. */
  private isAgreed(rates: RateOf[], amount: number): boolean {
    const isEntered = ({ money, entered }: Part) => rates.some((rateOf) => entered === rateOf(money.currency));
    const isValid = !rates.length || this.parts.every(isEntered);
    return isValid && Math.abs(this.parts.reduce((sum, { agreed }) => sum + agreed, -amount)) < 0.5;
  }

  private close(one: Money, rate: number, change: Change, rateOf: RateOf, offered: RateOf): void {
    const { type, day = lastDay, isAsAgreed } = change;
    const money = this.on(one);
    const ownRates: RateOf = (currency) => (currency === one.currency ? rate : rateOf(currency));
    let left = one.ownUnits;
    // What one account has paid for the other is set off before anything that is open.
    if (type === DocumentType.ContactsBalance) left = this.setOffAcross(money, left);
    for (let part; left && (part = this.against(money, left, type, day));) {
      const isSame = part.money.currency === money.currency;
      const rates = ratesBetween(part, day, ownRates, offered);
      const price = this.priceIn(rates, money.currency);
      const partPrice = isAsAgreed && !isSame ? part.agreed / part.left : this.priceIn(rates, part.money.currency);
      const [owed, paid] = [Math.abs(part.left) * partPrice, Math.abs(left) * price];
      const worth = Math.min(owed, paid);
      const sign = Math.sign(part.left);
      const units = sign * Math.round(worth);
      this.fix(part.money, units);
      this.fix(money, -units);
      const open = owed <= paid ? 0 : this.less(part.left, worth, part.money, partPrice);
      this.payAcross(part.money, money, part.left - open, units);
      left = paid <= owed ? 0 : this.less(left, worth, money, price);
      part.agreed = isSame ? (part.agreed * open) / part.left : part.agreed - sign * worth;
      part.money.ownUnits += open - part.left;
      part.left = open;
      if (open) continue;
      this.parts.splice(this.parts.indexOf(part), 1);
      // What was paid for it beyond what was agreed, or less, counts for the next one.
      const next = this.parts.find((one) => one.left * sign > 0);
      if (next) next.agreed += part.agreed;
    }
    if (left) this.open(one, left, rate, change, rateOf);
  }

  private open(one: Money, left: number, rate: number, { day = '', ...change }: Change, rateOf: RateOf): void {
    const money = this.on(one);
    money.ownUnits += left;
    const agreed = left * this.priceAt(rate, one.currency);
    this.insert({ day, money, left, rateOf, agreed, entered: change.rateOf(one.currency) });
  }

  private insert(part: Part): void {
    this.parts.splice(this.endOf(part.day), 0, part);
  }

  /** The next part that an amount closes: the oldest in its own currency and on its own account, if there is one. */
  private against({ accountId, currency }: Money, left: number, type: DocumentType, day: string): Part | undefined {
    let [next, best]: [Part | undefined, number] = [undefined, 0];
    for (const part of this.parts) {
      if (next && part.day > day && part.day > next.day) break;
      if (part.left * left >= 0) continue;
      const [isSame, isOwn] = [part.money.currency === currency, part.money.accountId === accountId];
      // Money that is paid back may stand on another account than the money that came.
      if (!isOwn && !payments.includes(type)) continue;
      if (type === DocumentType.ContactsBalance && !isFixedPair(part.money.currency, currency)) continue;
      const fit = 1 + Number(isOwn) + 2 * Number(isSame);
      if (fit <= best) continue;
      [next, best] = [part, fit];
      // A contact may have thousands of open sales.
      if (isSame && isOwn) break;
    }
    return next;
  }

  /** Notes what money on one account has closed of the same currency on the other. */
  private payAcross(closed: Money, paid: Money, ownUnits: number, units: number): void {
    if (closed.currency !== paid.currency || closed.accountId === paid.accountId || paid.currency === this.home) return;
    const [owed, spent] = [closed, paid].map((money) => this.on(money, this.across));
    owed.units += units;
    owed.ownUnits += ownUnits;
    spent.units -= units;
    spent.ownUnits -= ownUnits;
  }

  /** What an account has in foreign currencies only for the other; nothing once that was set off as home money. */
  private paidAcross(accountId: number): Money[] {
    const across = [...this.across.values()].filter((money) => money.accountId === accountId);
    const { units, ownUnits } = this.on({ accountId, currency: this.home });
    const [settled, paid] = [units - ownUnits, unitsIn(across)];
    return settled * paid > 0 && Math.abs(settled) >= Math.abs(paid) ? across : [];
  }

  /** Answers what is left of an amount that is set off. */
  private setOffAcross(money: Money, amount: number): number {
    const isHome = money.currency === this.home;
    const across = isHome
      ? { units: 0, ownUnits: money.units - money.ownUnits }
      : this.paidAcross(money.accountId).find(({ currency }) => currency === money.currency);
    if (!across || across.ownUnits * amount >= 0) return amount;
    const ownUnits = -Math.sign(amount) * Math.min(Math.abs(amount), Math.abs(across.ownUnits));
    const units = Math.round((across.units * ownUnits) / across.ownUnits);
    this.fix(money, -units);
    across.units -= units;
    across.ownUnits -= ownUnits;
    return amount + ownUnits;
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

  /** Closes all that is open, for what it is worth. */
  private settle(worthOf: (money: Money) => number): void {
    const rows = this.balances.map((money) => ({ money, worth: worthOf(money) }));
    this.parts = [];
    for (const owed of rows.filter(({ money }) => money.ownUnits > 0)) {
      const { currency, ownUnits } = owed.money;
      const paid = rows.find(({ money }) => money.currency === currency && money.ownUnits < 0)?.money;
      const across = Math.min(ownUnits, -(paid?.ownUnits ?? 0));
      if (paid) this.payAcross(owed.money, paid, across, Math.round((owed.worth * across) / ownUnits));
    }
    for (const { money, worth } of rows) {
      this.fix(money, worth);
      money.ownUnits = 0;
    }
    // What nobody could pay, a fraction of a unit, goes with the difference of the rates.
    const isForeign = ({ currency }: Money) => currency !== this.home;
    const foreign = this.balances.find(isForeign);
    if (foreign) this.fix(foreign, -unitsIn(this.balances.filter((one) => !isForeign(one))));
  }

  private settleAsAgreed(): void {
    const agreed = groupBy(this.parts, ({ money }) => money);
    this.settle((one) => Math.round((agreed.get(one) ?? []).reduce((sum, part) => sum + part.agreed, 0)));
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
