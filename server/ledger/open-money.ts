import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { type CurrencyRate, findRate, isFixedPair, spread } from '../../common/money';
import type { BalanceIn } from '../../common/reports/contact-card';
import { accountOf } from '../kinds/account';
import { addReference } from '../records/references';
import { bookTables } from '../store/book';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { amountOf, unitsOf } from '../store/units';
import { atRateOfDay, enteredRates, laterRates } from './entered-rates';
import { signedAmount } from './faults';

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
  /** The rates that were entered for its day afterwards. */
  laterRates?: RateOf[];
  /** Whether it comes from a time when what the books held was asked for. */
  isByBooks?: boolean;
  /** All that a year opens with, where the change is a correction of it. */
  opening?: Money[];
  /** What it had closed before something else was entered or corrected. */
  closedBefore?: Payoff;
  /** Documents that were made later have a higher one. */
  documentId?: number;
  /** Whether it is a payment for a document that it names. */
  isNamed?: boolean;
}

export interface DatedChange extends Change {
  day: string;
  documentId: number;
}

/** What was closed of one document, and for what worth. */
interface Closed extends Money {
  documentId: number;
}

/** What a document has closed. */
interface Payoff {
  /** An account on which the document is booked. It is left out once the document itself was corrected. */
  accountId?: number;
  /** What all of the document was worth. */
  paid: number;
  /** Whether it left nothing open. */
  hasSettled: boolean;
  /** Together with what it has used of itself, all this is worth nothing. */
  closed: Closed[];
}

/** What is open from one document. */
interface Part {
  documentId: number;
  money: Money;
  left: number;
  /** Whether it was open when it was kept what documents had closed of each other. */
  isKept: boolean;
  /**
   * The same in units of the business's own currency, at the document's rate, which may have been agreed for it. That
   * holds until the business's own, as entered for the document's day, is another one.
   */
  agreed: number;
  entered: number | null;
}

export const payments = [DocumentType.Receipt, DocumentType.Payment];
export const refunds = [DocumentType.RefundReceivedCheck, DocumentType.RefundPaidCheck];
const isPayment = ({ type }: Change) => payments.includes(type);
/** Whether a payment was made for whatever was open. What is entered later changes nothing of what another one has paid. */
const isOnAccount = (change: Change) => isPayment(change) && !change.isNamed;
const nothing = { units: 0, ownUnits: 0 };
/** What is less than this can only be the noise of a division. */
const leastOpen = 0.001;
const unitsIn = (money: Money[]) => money.reduce((sum, { units }) => sum + units, 0);
/** Whether nothing of a document was changed since it was kept what it had closed. */
const isKept = ({ closedBefore, money }: Change) =>
  closedBefore?.accountId !== undefined && closedBefore.paid === unitsIn(money);
/** Whether a cheque of a payment came back since it was kept what the payment had closed. */
const hasReturned = (change: Change) =>
  isPayment(change) && !!change.closedBefore && change.closedBefore.paid !== unitsIn(change.money);
/** How much of a document is new since then, from 0 to 1. */
function newShare({ closedBefore, money }: Change): number {
  if (closedBefore?.accountId === undefined) return 1;
  const units = unitsIn(money);
  return units ? Math.max(0, 1 - closedBefore.paid / units) : 0;
}

/** Moves what was made after one of these payments behind it, whatever its day. */
function behindOlder(changes: DatedChange[], isMeant: (change: DatedChange) => boolean): DatedChange[] {
  const places = new Map<Change, number>();
  // From the last day to the first, each made before the one that was found before it.
  let older: { documentId: number; place: number }[] = [];
  for (let place = changes.length - 1; place >= 0; place--) {
    const change = changes[place];
    const isOlder = (payment?: { documentId: number }) => payment && payment.documentId < change.documentId;
    // A year's opening balance stays before all else.
    if (change.type === DocumentType.Opening) older = [];
    else if (!change.closedBefore?.accountId && isOlder(older.at(-1)))
      places.set(change, older.find(isOlder)!.place + 0.5);
    else if (isMeant(change)) older.push({ documentId: change.documentId, place });
  }
  if (!places.size) return changes;
  const ordered = changes
    .map((change, place) => ({ change, place: places.get(change) ?? place }))
    .toSorted((one, other) => one.place - other.place);
  // Payments that have moved may be older than others that have.
  return behindOlder(
    ordered.map(({ change }) => change),
    isMeant,
  );
}

/**
 * The order in which changes count: that of their days. But a payment that left nothing open has settled what was there when
 * it was made, so what is entered later comes after it.
 */
function inOrder(home: string, changes: DatedChange[]): DatedChange[] {
  const behindAll = behindOlder(changes, isOnAccount);
  if (behindAll === changes) return changes;
  const settling = settlingIn(home, behindAll);
  return behindOlder(changes, (change) => settling.has(change));
}

/** The payments that left nothing open when they were made; all that is younger than a payment comes after it here. */
function settlingIn(home: string, behindAll: DatedChange[]): Set<Change> {
  const settling = new Set<Change>();
  new OpenMoney(home).addAll(behindAll, (change, open) => {
    if (isOnAccount(change) && open.isSettled) settling.add(change);
  });
  return settling;
}

/** What each document has closed, by its id. */
export function payoffs(home: string, changes: DatedChange[]): Map<number, Payoff> {
  const found = new Map<number, Payoff>();
  // Payments of which a cheque came back keep what they had closed with it, and so does what had closed money of theirs.
  const returned = new Set(changes.filter(hasReturned).map(({ documentId }) => documentId));
  new OpenMoney(home).addAll(inOrder(home, changes), (change, open) => {
    const { documentId, type, money, closedBefore } = change;
    if (returned.has(documentId) || closedBefore?.closed.some((row) => returned.has(row.documentId))) return;
    const paid = unitsIn(money);
    if (type === DocumentType.ContactsBalance || !money.some(({ ownUnits }) => ownUnits)) return;
    const hasSettled = isKept(change) ? closedBefore!.hasSettled : open.isSettled;
    const isOwn = (row: Closed) => Number(row.documentId === documentId);
    // The same rows come in the same order when they are kept again, and so aren't written anew.
    const closed = joined(open.justClosed).toSorted((one, other) => isOwn(one) - isOwn(other));
    found.set(documentId, { accountId: money[0].accountId, paid, hasSettled, closed });
  });
  return found;
}

/** The changes as they count once it is kept what each of them has closed; `all` are those of later days, too. */
export function withPayoffs(home: string, changes: DatedChange[], all = changes): DatedChange[] {
  const found = payoffs(home, all);
  return changes.map((change) => ({ ...change, closedBefore: found.get(change.documentId) ?? change.closedBefore }));
}

/** One row for all that was closed of a document's money, for a fraction may by itself be worth nothing. */
const joined = (closed: Closed[]): Closed[] =>
  [...groupBy(closed, placeOf).values()]
    .map((same) => ({
      ...same[0],
      units: unitsIn(same),
      ownUnits: same.reduce((sum, { ownUnits }) => sum + ownUnits, 0),
    }))
    .filter(({ ownUnits }) => ownUnits);

const placeOf = ({ documentId, accountId, currency, ownUnits }: Omit<Closed, 'units'>) =>
  `${documentId} ${accountId} ${currency} ${ownUnits > 0}`;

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
 * What is open for a contact, document by document. An amount closes what stands against it at the rates of its day: its
 * own currency first, then the oldest; a payment on both accounts of the contact, all else on its own account. Whoever
 * pays what everything is worth that day has paid all. What is closed follows no rate any more: its worth becomes money in
 * the business's own currency, and what the books hold beyond it stays in the foreign one, for the next revaluation.
 */
export class OpenMoney {
  private readonly held = new Map<string, Money>();
  /** What one account has paid for the other in the same foreign currency. The books hold it on both, until it is set off. */
  private readonly across = new Map<string, Money>();
  private parts: Part[] = [];
  /** What the last change has closed of each document, itself included. */
  justClosed: Closed[] = [];
  /** What changes that are still to come had closed of each document: nothing else closes it before them. */
  private readonly awaited = new Map<string, number>();
  /** The order of the documents, and those with which a year has opened. */
  private readonly places = new Map<number, number>();
  private readonly openings = new Set<number>();
  /** The documents of which nothing is kept, or that were corrected since. */
  private readonly changed = new Set<number>();
  /** The rate of each currency's latest line, for where nobody has entered one. */
  private readonly told = new Map<string, number>();

  constructor(
    private readonly home: string,
    changes: DatedChange[] = [],
  ) {
    this.addAll(inOrder(home, changes));
  }

  addAll(changes: DatedChange[], tell?: (change: DatedChange, open: this) => void): void {
    changes.forEach((change) => this.expect(change, 1));
    for (const change of changes) {
      this.expect(change, -1);
      this.add(change);
      tell?.(change, this);
    }
  }

  private expect({ documentId, closedBefore }: Change, sign: 1 | -1): void {
    for (const row of closedBefore?.closed ?? []) {
      if (row.documentId === documentId) continue;
      const place = placeOf(row);
      const awaited = (this.awaited.get(place) ?? 0) + sign * row.ownUnits;
      if (Math.abs(awaited) < leastOpen) this.awaited.delete(place);
      else this.awaited.set(place, awaited);
    }
  }

  /** By account and currency. What was paid in part in another currency may be open to a fraction of a unit. */
  get balances(): Money[] {
    return [...this.held.values()];
  }

  get isSettled(): boolean {
    return this.balances.every(({ ownUnits }) => !ownUnits);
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

  /** What a record can settle at these rates. In the business's own currency that is all of it. */
  balanceIn(currency: string, rateOf: RateOf): BalanceIn {
    const isOwn = (money: Money) => currency === this.home || isFixedPair(money.currency, currency);
    const own = this.balances.filter(isOwn);
    const inIt = (money: Money) => money.ownUnits * findRate(money.currency, currency)!;
    const ownUnits =
      currency === this.home ? this.worthAt(rateOf, own) : own.reduce((sum, money) => sum + inIt(money), 0);
    const others = this.balances.filter((money) => !isOwn(money));
    return {
      own: amountOf(Math.round(ownUnits), currency),
      others: amountOf(this.worthAt(rateOf, others), this.home),
      inBooks: amountOf(this.inBooks, this.home),
    };
  }

  /** What money is worth by the rates of a day, in whole units. */
  private worthAt(rateOf: RateOf, money: Money[]): number {
    return money.reduce((sum, one) => sum + worthAt(this.rateIn(rateOf, one.currency), one, this.home), 0);
  }

  add(change: Change): void {
    const { type, isByBooks, opening, laterRates = [], closedBefore, documentId = 0 } = change;
    this.justClosed = [];
    const money = opening ? this.reopen(change.money, opening) : change.money;
    this.places.set(documentId, this.places.size);
    if (type === DocumentType.Opening) this.openings.add(documentId);
    if (type === DocumentType.Exchange) {
      // A revaluation changes what money is worth in the books, whatever was agreed, but pays nothing.
      for (const one of money) this.on(one).units += one.units;
      for (const part of this.parts) {
        if (part.entered !== null) part.agreed = part.left * this.priceAt(part.entered, part.money.currency);
      }
      return;
    }
    const isPayment = payments.includes(type);
    const moved = money.filter(({ ownUnits }) => ownUnits);
    if (moved.length && !isKept(change)) this.changed.add(documentId);
    const rates = new Map(moved.map((one) => [one, this.learn(one, change)]));
    // A rate that was typed in a document holds for all of it.
    const typed = new Map(atRateOfDay.includes(type) ? moved.map((one) => [one.currency, rates.get(one)!]) : []);
    const withTyped = (entered: RateOf) => (currency: string) => typed.get(currency) ?? entered(currency);
    const rateOf = withTyped(change.rateOf);
    // The day's rate may have been entered, or put right, only after the payment.
    const isOpen = !closedBefore || (!closedBefore.hasSettled && this.isChanged(closedBefore));
    const possible = isPayment && isOpen && moved.length ? [rateOf, ...laterRates.map(withTyped)] : [];
    const allAt = possible.find((rates) => this.isAll(rates, moved));
    const paid = moved.reduce((sum, one) => sum + one.ownUnits * this.priceAt(rates.get(one)!, one.currency), 0);
    const isAllAsAgreed = possible.length > 0 && !allAt && this.isAgreed(rateOf, -paid);
    const left = closedBefore && !allAt && !isAllAsAgreed ? this.closeAgain(moved, closedBefore, change) : null;
    for (const one of money) {
      const rate = rates.get(one);
      const ownUnits = left?.get(one) ?? one.ownUnits;
      if (isAllAsAgreed && rate !== undefined) this.open(one, ownUnits, rate, change);
      else if (rate !== undefined) {
        const free = this.free({ documentId, money: this.on(one), left: ownUnits }, true);
        const added = Math.sign(free) * Math.min(Math.abs(free), Math.abs(one.ownUnits) * newShare(change));
        // Later changes close again the first that they find of it.
        if (ownUnits !== free) this.open(one, ownUnits - free, rate, change, true);
        this.close({ ...one, ownUnits: free - added }, rate, change, rateOf, true);
        this.close({ ...one, ownUnits: added }, rate, change, rateOf);
      }
      this.on(one).units += one.units;
    }
    if (allAt) this.settle((one) => this.worthAt(allAt, [one]));
    if (isAllAsAgreed) this.settleAsAgreed();
    if (isPayment && isByBooks && this.inBooks === 0) this.settle(({ units }) => units);
    this.dropFractions();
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
  private learn(one: Money, { type, rateOf }: Change): number {
    const { currency, units, ownUnits } = one;
    if (currency === this.home) return 1;
    const known = [rateOf(currency), this.told.get(currency)].filter((rate) => rate != null);
    // Rounded amounts tell a rate only nearly, so a known one that leads to them is taken.
    // What a year opens with may have been carried at any rate, and none was agreed for it.
    const exact = known.find((rate) => type === DocumentType.Opening || worthAt(rate, one, this.home) === units);
    const booked = amountOf(units, this.home) / amountOf(ownUnits, currency);
    const rate = exact ?? (booked > 0 ? booked : (known[0] ?? 0));
    // Some documents keep the rate of an older one.
    if (atRateOfDay.includes(type) || !this.told.has(currency)) this.told.set(currency, rate);
    return rate;
  }

  /** What one unit is worth at a rate, in units of the business's own currency. */
  private priceAt(rate: number | null, currency: string): number {
    return (rate || Number.EPSILON) * 10 ** (currencyPrecision(this.home) - currencyPrecision(currency));
  }

  private isChanged({ closed }: Payoff): boolean {
    return closed.some(({ documentId }) => this.changed.has(documentId));
  }

  /** Whether a payment leaves less than one unit open, of its currency or of the business's own. */
  private isAll(rateOf: RateOf, paid: Money[]): boolean {
    const all = [...this.balances, ...paid];
    // Rounded one by one, the parts may come to a whole unit that nobody owes.
    const unrounded = all.reduce((sum, { currency, units, ownUnits }) => {
      const rate = this.rateIn(rateOf, currency);
      return sum + (rate === null ? units : ownUnits * this.priceAt(rate, currency));
    }, 0);
    const left = Math.min(Math.abs(this.worthAt(rateOf, all)), Math.abs(unrounded));
    return paid.some(({ currency }) => left < Math.max(1, this.priceAt(this.rateIn(rateOf, currency), currency)));
  }

  /** Whether an amount is what all that is open comes to at the rates that were agreed for it. */
  private isAgreed(rateOf: RateOf, amount: number): boolean {
    const isValid = this.parts.every(({ money, entered }) => entered === rateOf(money.currency));
    return isValid && Math.abs(this.parts.reduce((sum, { agreed }) => sum + agreed, -amount)) < 0.5;
  }

  private close(one: Money, rate: number, change: Change, rateOf: RateOf, isKept = false): void {
    const { type, documentId = 0 } = change;
    const money = this.on(one);
    const price = this.priceAt(rate, one.currency);
    let left = one.ownUnits;
    // What one account has paid for the other is set off before anything that is open.
    if (type === DocumentType.ContactsBalance) left = this.setOffAcross(money, left);
    for (let part; left && (part = this.against(money, left, type, isKept));) {
      const { currency } = part.money;
      const partPrice = currency === money.currency ? price : this.priceAt(this.rateIn(rateOf, currency), currency);
      const free = this.free(part);
      const [owed, paid] = [Math.abs(free) * partPrice, Math.abs(left) * price];
      const worth = Math.min(owed, paid);
      const sign = Math.sign(part.left);
      const units = sign * Math.round(worth);
      this.fix(part.money, units);
      this.fix(money, -units);
      const open = part.left - free + (owed <= paid ? 0 : this.less(free, worth, part.money, partPrice));
      const rest = paid <= owed ? 0 : this.less(left, worth, money, price);
      this.payAcross(part.money, money, part.left - open, units);
      this.note(part, part.left - open, units);
      this.note({ documentId, money }, left - rest, -units);
      left = rest;
      part.agreed = currency === money.currency ? (part.agreed * open) / part.left : part.agreed - sign * worth;
      part.money.ownUnits += open - part.left;
      part.left = open;
      if (open) continue;
      this.parts.splice(this.parts.indexOf(part), 1);
      // What was paid for it beyond what was agreed, or less, counts for the next one.
      const next = this.parts.find((one) => one.left * sign > 0);
      if (next) next.agreed += part.agreed;
    }
    if (left) this.open(one, left, rate, change, isKept);
  }

  /** How much of what is or becomes open no change that is still to come had closed. */
  private free({ documentId, money, left }: Pick<Part, 'documentId' | 'money' | 'left'>, isAdded = false): number {
    const awaited =
      this.awaited.size && Math.abs(this.awaited.get(placeOf({ ...money, documentId, ownUnits: left })) ?? 0);
    if (!awaited) return left;
    const isMeant = (part: Part) => part.documentId === documentId && part.money === money && part.left * left > 0;
    const open = isAdded ? left : this.parts.reduce((sum, part) => (isMeant(part) ? sum + part.left : sum), 0);
    const free = Math.min(Math.abs(left), Math.abs(open) - awaited);
    return free < leastOpen ? 0 : Math.sign(left) * free;
  }

  private open(one: Money, left: number, rate: number, { rateOf, documentId = 0 }: Change, isKept = false): void {
    const money = this.on(one);
    money.ownUnits += left;
    const price = this.priceAt(rate, one.currency);
    const entered = rateOf(one.currency);
    const last = this.parts.at(-1);
    const isSame = last?.money === money && last.documentId === documentId && last.isKept === isKept;
    if (isSame && last.agreed === last.left * price && last.entered === entered) {
      last.left += left;
      last.agreed = last.left * price;
    } else this.parts.push({ documentId, money, left, isKept, agreed: left * price, entered });
  }

  /** The next part that an amount closes: the oldest in its own currency and on its own account, if there is one. */
  private against({ accountId, currency }: Money, left: number, type: DocumentType, isKept: boolean): Part | undefined {
    let [next, best]: [Part | undefined, number] = [undefined, 0];
    for (const part of this.parts) {
      if (part.left * left >= 0) continue;
      const [isSame, isOwn] = [part.money.currency === currency, part.money.accountId === accountId];
      // Money that is paid back may stand on another account than the money that came.
      if (!isOwn && !payments.includes(type)) continue;
      if (type === DocumentType.ContactsBalance && !isFixedPair(part.money.currency, currency)) continue;
      // What had not closed each other when it was kept stays open, and follows its rate.
      if (isKept && part.isKept && !isSame) continue;
      const fit = 1 + Number(isOwn) + 2 * Number(isSame);
      if (fit <= best || !this.free(part)) continue;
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

  /** Notes how much of a document the present change has closed. */
  private note(
    { documentId, money: { accountId, currency } }: Pick<Part, 'documentId' | 'money'>,
    ownUnits: number,
    units: number,
  ): void {
    this.justClosed.push({ documentId, accountId, currency, ownUnits, units });
  }

  /**
   * Closes what a document had closed before, as far as it is still there: a correction opens only what it has changed.
   * Answers what is left of the document. Where one of its cheques came back, the rest closes its own currency first, then
   * the oldest.
   */
  private closeAgain(own: Money[], { paid, closed }: Payoff, change: Change): Map<Money, number> {
    const { documentId = 0 } = change;
    const isOwn = (row: Closed) => row.documentId === documentId;
    const others = closed.filter((row) => !isOwn(row));
    const isSame = unitsIn(own) === paid;
    let rest = isSame ? unitsIn(others) : -unitsIn(own);
    const sign = Math.sign(rest);
    // What stood on the document's own side, such as money in advance, was used up together with it.
    const isNext = ({ currency }: Closed) => !isPayment(change) || currency === own[0]?.currency;
    const rank = (row: Closed) => (row.units * sign < 0 ? 0 : isNext(row) ? 1 : 2);
    const rows = others
      .toSorted((one, other) => rank(one) - rank(other))
      .map((row) => {
        const share = rank(row) && row.units ? Math.min(1, Math.max(0, rest / row.units)) : 1;
        const ownUnits = this.take(
          row,
          row.currency === this.home ? Math.round(row.units * share) : row.ownUnits * share,
        );
        const worth = Math.round(row.units * (ownUnits / row.ownUnits));
        rest -= worth;
        return { money: this.on(row), ownUnits, worth, isWhole: Math.abs(ownUnits - row.ownUnits) < leastOpen };
      });
    const isWhole = isSame && closed.some(isOwn) && rows.every((row) => row.isWhole);
    const used = isWhole ? closed.filter(isOwn) : this.usedFor(rows, own);
    const usedOf = (money: Money) => used.filter((row) => this.on(row) === money);
    const left = new Map<Money, number>();
    for (const one of own) {
      const money = this.on(one);
      const units = unitsIn(usedOf(money));
      const ownUnits = usedOf(money).reduce((sum, row) => sum + row.ownUnits, 0);
      left.set(one, one.ownUnits - ownUnits);
      money.ownUnits += ownUnits;
      rows.push({ money, ownUnits, worth: units, isWhole });
      if (ownUnits) this.note({ documentId, money }, ownUnits, units);
    }
    this.settleRows(rows);
    return left;
  }

  /** What closing some rows has used of the money of a document: as much in its own currency, else what they are worth. */
  private usedFor(rows: { money: Money; ownUnits: number; worth: number }[], own: Money[]): Money[] {
    const worthOf = (some: typeof rows) => some.reduce((sum, { worth }) => sum + worth, 0);
    const usedOf = spread(
      -worthOf(rows),
      own.map(({ units }) => units),
    );
    return own.map((one, place) => {
      const units = usedOf[place];
      if (one.currency === this.home) return { ...one, units, ownUnits: units };
      const alike = rows.filter(({ money }) => money.currency === one.currency);
      const share = unitsIn(own) ? one.units / unitsIn(own) : 1 / own.length;
      const inKind = share * alike.reduce((sum, { ownUnits }) => sum + ownUnits, 0);
      const ownUnits = (one.ownUnits * (units + share * worthOf(alike))) / (one.units || 1) - inKind;
      return { ...one, units, ownUnits };
    });
  }

  /** Whether a year has opened with what was open of a document. Once it was corrected, only the opening balance tells. */
  private isCarried(documentId: number, opening: number): boolean {
    return this.openings.has(opening) && this.places.get(documentId)! < this.places.get(opening)!;
  }

  /** Takes an amount from what is open of a document, and answers how much of it was there. */
  private take({ documentId, accountId, currency, ...row }: Closed, wanted: number): number {
    const money = this.on({ accountId, currency });
    const worthOf = (ownUnits: number) => Math.round((row.units * ownUnits) / row.ownUnits);
    let taken = 0;
    for (const part of this.parts) {
      const isMeant =
        part.documentId === documentId ||
        this.isCarried(documentId, part.documentId) ||
        this.isCarried(part.documentId, documentId);
      const left = wanted - taken;
      if (!isMeant || part.money !== money || part.left * left <= 0) continue;
      const ownUnits = Math.abs(part.left) < Math.abs(left) ? part.left : left;
      this.note(part, ownUnits, worthOf(taken + ownUnits) - worthOf(taken));
      part.agreed -= (part.agreed * ownUnits) / part.left;
      part.left -= ownUnits;
      taken += ownUnits;
    }
    this.parts = this.parts.filter((part) => part.left);
    return taken;
  }

  /** Takes what has closed each other out of the balances. Together it is worth nothing. */
  private settleRows(rows: { money: Money; ownUnits: number; worth: number }[]): void {
    const closed = [...groupBy(rows, ({ money }) => money)].map(([money, same]) => ({
      money,
      ownUnits: same.reduce((sum, { ownUnits }) => sum + ownUnits, 0),
      worth: same.reduce((sum, { worth }) => sum + worth, 0),
    }));
    for (const owed of closed.filter(({ ownUnits }) => ownUnits > 0)) {
      const paid = closed.find(({ money, ownUnits }) => money.currency === owed.money.currency && ownUnits < 0);
      const ownUnits = Math.min(owed.ownUnits, -(paid?.ownUnits ?? 0));
      if (paid) this.payAcross(owed.money, paid.money, ownUnits, Math.round((owed.worth * ownUnits) / owed.ownUnits));
    }
    for (const { money, ownUnits, worth } of closed) {
      this.fix(money, worth);
      money.ownUnits -= ownUnits;
    }
  }

  /** Closes all that is open. What it is worth counts for its documents by their amounts, if nothing else was agreed. */
  private settle(worthOf: (money: Money) => number, weightOf = ({ left }: Part) => left): void {
    for (const [money, parts] of groupBy(this.parts, ({ money }) => money)) {
      // The books' own money is worth what it is, also where what is owed and what was paid make nothing together.
      const isHome = money.currency === this.home;
      const shares = isHome ? parts.map(({ left }) => left) : spread(worthOf(money), parts.map(weightOf));
      parts.forEach((part, place) => this.note(part, part.left, shares[place]));
    }
    this.parts = [];
    this.settleRows(this.balances.map((money) => ({ money, ownUnits: money.ownUnits, worth: worthOf(money) })));
    // What nobody could pay, a fraction of a unit, goes with the difference of the rates.
    const isForeign = ({ currency }: Money) => currency !== this.home;
    const rest = unitsIn(this.balances.filter((one) => !isForeign(one)));
    const foreign = this.balances.find(isForeign);
    if (foreign) this.fix(foreign, -rest);
    const noted = this.justClosed.find(isForeign);
    if (noted) noted.units -= rest;
  }

  private settleAsAgreed(): void {
    const agreed = groupBy(this.parts, ({ money }) => money);
    const worthOf = (one: Money) => Math.round((agreed.get(one) ?? []).reduce((sum, part) => sum + part.agreed, 0));
    this.settle(worthOf, (part) => part.agreed);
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

// The last record from when the books told what to ask for: what was settled so stays settled.
bookTables((db) => {
  if (db.get("SELECT 1 FROM sqlite_schema WHERE name = 'paidByBooks'")) return;
  db.exec(
    'CREATE TABLE paidByBooks (lastId INTEGER NOT NULL) STRICT; INSERT INTO paidByBooks SELECT lastId FROM sequence',
  );
});

/**
 * What documents have closed of each other. The books tell it as long as nothing from before is entered or corrected, so it
 * is kept here just before (`settled-payments.ts`).
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS closedByPayment (
    documentId INTEGER NOT NULL REFERENCES document (id) ON DELETE CASCADE, contactId INTEGER NOT NULL,
    payoff TEXT NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS closedByPaymentDocument ON closedByPayment (documentId, contactId);
`);
addReference({ targets: ['contact'], table: 'closedByPayment', column: 'contactId', along: true });

interface Line extends Money {
  detailId: number;
  documentId: number;
  day: string;
  type: DocumentType;
  stage: Stage;
  /** The document's own rates, and the number of those that the business had then. */
  ownRates: string | null;
  ratesId: number | null;
  /** What was entered later than the document, or than it was moved to its day, has a higher id. */
  datedId: number;
  /** What was kept of what the document had closed. */
  payoff: string | null;
  /** The receipt or payment of the contact whose cheque came back with this document. */
  undoes: number | null;
  /** The document of the invoice that a receipt or payment names. */
  pays: number | null;
}

interface Wanted {
  year: number;
  /** The last day that counts, if it isn't the year's last. */
  day?: string;
  /** The last document of the year that counts. */
  lastDocument?: number;
  /** Documents that don't count. */
  besides?: number[];
  /** Only what the year has opened with. */
  opening?: boolean;
  contactIds: number[];
  /** An account by itself, in place of the two that make a contact's balance. */
  accountId?: number;
  /** Whether documents are told apart also where no foreign money is. */
  each?: boolean;
  /** For a member who is kept to some projects: then only what the year's documents have booked on these counts. */
  projectIds?: number[];
}

/** The two accounts that make the balance of a contact. */
export const balanceAccounts = (db: Database): number[] =>
  ([AccountType.AccountsReceivable, AccountType.AccountsPayable] as const).map((role) => accountOf(db, role));

/** What is open for each contact at the end of a year or of a day in it, from the lines of all years. */
export function openMoney(db: Database, wanted: Wanted): Map<number, OpenMoney> {
  const home = homeCurrency(db);
  const found = new Map<number, OpenMoney>();
  for (const [contactId, changes] of changesOf(db, wanted)) found.set(contactId, new OpenMoney(home, changes));
  return found;
}

/** What the documents have changed for each contact, in their order. */
export function* changesOf(
  db: Database,
  { year, day, lastDocument, besides, opening, contactIds, accountId, each = false, projectIds }: Wanted,
): Generator<[contactId: number, changes: DatedChange[]]> {
  const home = homeCurrency(db);
  const entered = enteredRates(db);
  const enteredLater = laterRates(db);
  const { lastId } = db.get<{ lastId: number }>('SELECT lastId FROM paidByBooks')!;
  // A few contacts at a time, for their lines may be those of the whole book.
  for (let from = 0; from < contactIds.length; from += 500) {
    const lines = db.all<Line>(
      `SELECT detailId, accountId, currency, ${signedAmount} AS units,
         iif(line.type = ${TransactionType.Debit}, currencyAmount, -currencyAmount) AS ownUnits,
         documentId, dateTime AS day, document.type, stage, currencyConversionTable AS ownRates,
         ifnull(movedId, documentId) AS datedId,
         (SELECT max(afterId) FROM enteredRates WHERE afterId < ifnull(movedId, documentId)) AS ratesId,
         (SELECT json_group_array(json(payoff)) FROM closedByPayment AS kept
           WHERE kept.documentId = line.documentId AND contactId = detailId
             AND ifnull(payoff ->> 'accountId' IN (SELECT value FROM json_each(?2)), true)) AS payoff,
         iif(document.type IN (${refunds.join()}), (SELECT payment.documentId FROM "check" AS own
           JOIN "receipt.transactions" AS money ON money.checkId IN (own.id, own.firstId) AND money.checkId > 0
           JOIN document AS paid ON paid.sourceId = money.ownerId
           JOIN journalLine AS payment ON payment.documentId = paid.id AND payment.detailId = line.detailId
             AND payment.accountId IN (SELECT value FROM json_each(?2)) AND payment.checkId = 0
           WHERE own.id = document.sourceId), NULL) AS undoes,
         iif(document.type IN (${payments.join()}), (SELECT invoice.documentId FROM receipt
           JOIN invoice ON invoice.id = invoiceId WHERE receipt.id = document.sourceId), NULL) AS pays
       FROM json_each(?1) AS contact CROSS JOIN json_each(?2) AS account
         CROSS JOIN journalLine AS line INDEXED BY lineAccount ON accountId = account.value AND detailId = contact.value
         CROSS JOIN document ON document.id = documentId
       WHERE checkId = 0 AND (year < ?3 OR year = ?3 AND stage <= ?6)
         AND dateTime <= ifnull(?5, dateTime)
         AND (?7 IS NULL OR year < ?3 OR stage = ${Stage.Opening}
           OR (dateTime, number) <= (SELECT dateTime, number FROM document WHERE id = ?7))
         AND documentId NOT IN (SELECT value FROM json_each(?8))
         AND (?4 IS NULL OR year = ?3 AND line.projectId IN (SELECT value FROM json_each(?4)))
       ORDER BY year, stage, dateTime, documentId, line.id`,
      JSON.stringify(contactIds.slice(from, from + 500)),
      JSON.stringify(accountId ? [accountId] : balanceAccounts(db)),
      year,
      projectIds ? JSON.stringify(projectIds) : null,
      day ?? null,
      opening ? Stage.Opening : Stage.ClosingTemporaryAccounts,
      lastDocument ?? null,
      JSON.stringify(besides ?? []),
    );
    for (const [contactId, ofContact] of groupBy(lines, ({ detailId }) => detailId)) {
      // Where no foreign money is, the sums tell all, however many lines there are.
      const isForeign = each || ofContact.some(({ currency }) => currency !== home);
      const groups = isForeign ? changesIn(ofContact) : [ofContact];
      const changes = groups.map((together, place) => {
        const opening = isForeign && isTurn(together[0]) ? openingIn(together) : null;
        const { type, documentId, datedId, day, ownRates, ratesId, payoff } = opening?.at(0) ?? together[0];
        const own = ownRates === null ? null : (JSON.parse(ownRates) as { items: CurrencyRate[] }).items;
        const isWritten = (currency: string) => together.some((line) => line.currency === currency);
        const rateOf: RateOf = (currency) =>
          findRate(currency, home, own) ?? entered(ratesId, day, currency, isWritten(currency));
        const money = netOf(together);
        const isCorrected = opening && money.some(({ ownUnits }) => ownUnits);
        const laterRates = payments.includes(type) ? enteredLater(datedId, day) : [];
        const isByBooks = documentId <= lastId;
        const closedBefore = isForeign && payoff ? asOne(home, JSON.parse(payoff) as Payoff[]) : undefined;
        const change = { type, money, rateOf, laterRates, day, documentId, isByBooks, closedBefore };
        if (!isCorrected) return change;
        // A cheque that came back since has paid nothing before either, though the opening balance holds its money.
        const before = new Set(groups.slice(0, place).flat());
        const returned = ofContact.slice(ofContact.indexOf(together.at(-1)!)).filter((line) => before.has(line));
        return { ...change, opening: netOf([...opening, ...returned]) };
      });
      const named = new Map(ofContact.flatMap(({ documentId, pays }) => (pays ? [[documentId, pays]] : [])));
      yield [contactId, withoutNamed(changes, named)];
    }
  }
}

/** What a document has closed for one contact; several where contacts for whom it was booked were merged. */
const asOne = (home: string, payoffs: Payoff[]): Payoff | undefined =>
  payoffs.length > 0
    ? {
        accountId: payoffs.every(({ accountId }) => accountId) ? payoffs[0].accountId : undefined,
        paid: payoffs.reduce((sum, { paid }) => sum + paid, 0),
        hasSettled: payoffs.every(({ hasSettled }) => hasSettled),
        // Older versions have kept another worth of the books' own money.
        closed: joined(payoffs.flatMap(({ closed }) => closed)).map((row) =>
          row.currency === home ? { ...row, units: row.ownUnits } : row,
        ),
      }
    : undefined;

/**
 * The changes without what payments have paid of the documents that they name. That is paid whatever else is open, and at
 * no rate, for both are in one currency; only what is left of either counts for others. The books go on holding what the
 * rates have changed meanwhile.
 */
function withoutNamed(changes: DatedChange[], named: Map<number, number>): DatedChange[] {
  if (!named.size) return changes;
  const left = new Map(changes.map((change) => [change.documentId, change]));
  for (const { documentId } of changes) {
    const [payment, invoice] = [documentId, named.get(documentId)!].map((id) => left.get(id));
    const [money] = payment?.money ?? [];
    const owed = invoice?.money.find(
      ({ accountId, currency, ownUnits }) =>
        accountId === money?.accountId && currency === money.currency && ownUnits * money.ownUnits < 0,
    );
    if (!payment || !invoice || !owed) continue;
    const paid = Math.sign(owed.ownUnits) * Math.min(Math.abs(owed.ownUnits), Math.abs(money.ownUnits));
    const [unpaid, rest] = [lessOf(owed, paid), lessOf(money, -paid)];
    const difference = { ...money, units: unitsIn([owed, money]) - unitsIn([unpaid, rest]), ownUnits: 0 };
    left.set(invoice.documentId, { ...invoice, money: invoice.money.map((one) => (one === owed ? unpaid : one)) });
    left.set(documentId, {
      ...payment,
      isNamed: true,
      closedBefore: undefined,
      money: [rest, difference, ...payment.money.slice(1)],
    });
  }
  return changes.map(({ documentId }) => left.get(documentId)!);
}

/** What is left of money once some of it is taken away. */
const lessOf = (money: Money, ownUnits: number): Money => ({
  ...money,
  units: Math.round(money.units * (1 - ownUnits / money.ownUnits)),
  ownUnits: money.ownUnits - ownUnits,
});

const isTurn = ({ stage }: Line) => stage === Stage.Opening || stage === Stage.ClosingPermanentAccounts;

/**
 * The lines of each document. What a year closes with and the next one opens with are taken together: they change nothing,
 * unless somebody has corrected the opening balance. A revaluation counts all that its year holds, of later days too, so it
 * comes after whatever was there when it was made. A cheque that came back has paid nothing: what it had closed is open again,
 * in its own currency.
 */
function changesIn(lines: Line[]): Line[][] {
  const changes: Line[][] = [];
  for (const line of lines) {
    const last = changes.at(-1);
    if (last && (last[0].documentId === line.documentId || (isTurn(last[0]) && isTurn(line)))) last.push(line);
    else changes.push([line]);
  }
  for (const refund of changes.filter(([{ undoes }]) => undoes)) {
    const payment = changes.find(([{ documentId }]) => documentId === refund[0].undoes);
    if (payment) payment.push(...changes.splice(changes.indexOf(refund), 1)[0]);
  }
  for (const revaluation of changes.filter(([{ type }]) => type === DocumentType.Exchange)) {
    changes.splice(changes.indexOf(revaluation), 1);
    const latest = changes.findLastIndex(([{ documentId }]) => documentId < revaluation[0].documentId);
    changes.splice(latest + 1, 0, revaluation);
  }
  return changes;
}

/** What the last year of those that turn together opens with; nothing where its opening balance leaves the contact out. */
function openingIn(turn: Line[]): Line[] {
  const { documentId, stage } = turn.at(-1)!;
  return stage === Stage.Opening ? turn.filter((line) => line.documentId === documentId) : [];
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
