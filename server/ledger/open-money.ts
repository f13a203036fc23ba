import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { groupBy } from '../../common/group-by';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { type CurrencyRate, findRate, isRate } from '../../common/money';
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
  /** Whether it is a payment that had left nothing open, though something from before it was corrected since. */
  hasSettled?: boolean;
}

export interface DatedChange extends Change {
  day: string;
  /** Documents that were made later have a higher one. */
  documentId: number;
}

/** What is open from one document or several. */
interface Part {
  money: Money;
  left: number;
  /**
   * The same in units of the business's own currency, at the document's rate, which may have been agreed for it. That
   * holds until the business's own, as entered for the document's day, is another one.
   */
  agreed: number;
  entered: number | null;
}

const payments = [DocumentType.Receipt, DocumentType.Payment];
const refunds = [DocumentType.RefundReceivedCheck, DocumentType.RefundPaidCheck];
const isPayment = ({ type }: Change) => payments.includes(type);
const nothing = { units: 0, ownUnits: 0 };
const unitsIn = (money: Money[]) => money.reduce((sum, { units }) => sum + units, 0);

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
    else if (isOlder(older.at(-1))) places.set(change, older.find(isOlder)!.place + 0.5);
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
  const behindAll = behindOlder(changes, isPayment);
  if (behindAll === changes) return changes;
  const settling = settlingIn(home, behindAll);
  return behindOlder(changes, (change) => settling.has(change));
}

/** The payments that left nothing open when they were made; all that is younger than a payment comes after it here. */
function settlingIn(home: string, behindAll: DatedChange[]): Set<Change> {
  const open = new OpenMoney(home);
  return new Set(
    behindAll.filter((change) => {
      open.add(change);
      return isPayment(change) && (change.hasSettled || open.isSettled);
    }),
  );
}

interface Settlement {
  /** Whether nothing was open any more when it was made. */
  hasSettled: boolean;
  /** The rates by which it has paid all that was open on its day; none where it hasn't. */
  rates: CurrencyRate[];
}

/** The payments that left nothing open, by their documents. */
export function settlements(home: string, changes: DatedChange[]): Map<number, Settlement> {
  const settling = settlingIn(home, behindOlder(changes, isPayment));
  const open = new OpenMoney(home);
  const found = new Map<number, Settlement>();
  for (const change of inOrder(home, changes)) {
    const before = open.balances.map((one) => ({ ...one }));
    open.add(change);
    const hasSettled = settling.has(change);
    const rates = isPayment(change) && open.isSettled ? ratesFor(home, before, change) : [];
    if (hasSettled || rates.length) found.set(change.documentId, { hasSettled, rates });
  }
  return found;
}

/**
 * The rates by which a payment has paid all of some balances: those of its day, but all of them higher or lower by the same
 * share. What it was made in has its own rate already.
 */
function ratesFor(home: string, balances: Money[], { money, rateOf }: Change): CurrencyRate[] {
  const rateIn = ({ currency, units, ownUnits }: Money) => amountOf(units, home) / amountOf(ownUnits, currency);
  const ownRate = ({ currency }: Money) => {
    const paid = money.find((one) => one.currency === currency && one.ownUnits);
    return currency === home ? 1 : paid && rateIn(paid);
  };
  const others = balances.filter((one) => !ownRate(one));
  const worth = (some: Money[], rate: (one: Money) => number | null | undefined) =>
    some.reduce((sum, one) => sum + worthAt(rate(one) ?? null, one, home), 0);
  const rest = unitsIn(money) + worth(balances, (one) => ownRate(one) ?? 0);
  const share = -rest / worth(others, ({ currency }) => rateOf(currency));
  return others
    .map((one) => ({ from: one.currency, to: home, rate: share * (rateOf(one.currency) ?? rateIn(one)) }))
    .filter(({ rate }) => isRate(rate));
}

/** What a row has closed is worth this, and so much of it stays closed. */
interface Closed {
  worth: number;
  kept: number;
}

/** Where one side of what has closed each other is open again, opens as much of the other side, as far as it is there. */
function openBothSides(rows: Closed[]): void {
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
  /** The rate of each currency's latest line, for where nobody has entered one. */
  private readonly told = new Map<string, number>();

  constructor(
    private readonly home: string,
    changes: DatedChange[] = [],
  ) {
    for (const change of inOrder(home, changes)) this.add(change);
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
    const isOwn = (money: Money) => currency === this.home || money.currency === currency;
    const own = this.balances.filter(isOwn);
    const ownUnits =
      currency === this.home ? this.worthAt(rateOf, own) : own.reduce((sum, { ownUnits }) => sum + ownUnits, 0);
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
    const { type, isByBooks, opening, laterRates = [] } = change;
    const money = opening ? this.reopen(change.money, opening) : change.money;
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
    const rates = new Map(moved.map((one) => [one, this.learn(one, change)]));
    // A rate that was typed in a document holds for all of it.
    const typed = new Map(atRateOfDay.includes(type) ? moved.map((one) => [one.currency, rates.get(one)!]) : []);
    const withTyped = (entered: RateOf) => (currency: string) => typed.get(currency) ?? entered(currency);
    const rateOf = withTyped(change.rateOf);
    // The day's rate may have been entered, or put right, only after the payment.
    const possible = isPayment ? [rateOf, ...laterRates.map(withTyped)] : [];
    const allAt = possible.find((rates) => this.isAll(rates, moved));
    const paid = moved.reduce((sum, one) => sum + one.ownUnits * this.priceAt(rates.get(one)!, one.currency), 0);
    const isAllAsAgreed = isPayment && !allAt && this.isAgreed(rateOf, -paid);
    for (const one of money) {
      if (isAllAsAgreed && rates.has(one)) this.open(one, one.ownUnits, rates.get(one)!, change);
      else if (rates.has(one)) this.close(one, rates.get(one)!, change, rateOf);
      this.on(one).units += one.units;
    }
    if (allAt) this.settleAll(allAt);
    if (isAllAsAgreed) this.settleAsAgreed();
    if (isPayment && isByBooks && this.inBooks === 0) this.settle(this.balances, ({ units }) => units);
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

  /** Whether a payment leaves less than one unit of its currency open. */
  private isAll(rateOf: RateOf, paid: Money[]): boolean {
    const left = Math.abs(this.worthAt(rateOf, [...this.balances, ...paid]));
    return paid.some(({ currency }) => left < this.priceAt(this.rateIn(rateOf, currency), currency));
  }

  /** Whether an amount is what all that is open comes to at the rates that were agreed for it. */
  private isAgreed(rateOf: RateOf, amount: number): boolean {
    const isValid = this.parts.every(({ money, entered }) => entered === rateOf(money.currency));
    return isValid && Math.abs(this.parts.reduce((sum, { agreed }) => sum + agreed, -amount)) < 0.5;
  }

  private close(one: Money, rate: number, change: Change, rateOf: RateOf): void {
    const { type } = change;
    const money = this.on(one);
    const price = this.priceAt(rate, one.currency);
    let left = one.ownUnits;
    // What one account has paid for the other is set off before anything that is open.
    if (type === DocumentType.ContactsBalance) left = this.setOffAcross(money, left);
    for (let part; left && (part = this.against(money, left, type));) {
      const { currency } = part.money;
      const partPrice = currency === money.currency ? price : this.priceAt(this.rateIn(rateOf, currency), currency);
      const [owed, paid] = [Math.abs(part.left) * partPrice, Math.abs(left) * price];
      const worth = Math.min(owed, paid);
      const sign = Math.sign(part.left);
      this.fix(part.money, sign * Math.round(worth));
      this.fix(money, -sign * Math.round(worth));
      const open = owed <= paid ? 0 : this.less(part.left, worth, part.money, partPrice);
      left = paid <= owed ? 0 : this.less(left, worth, money, price);
      this.payAcross(part.money, money, part.left - open, sign * Math.round(worth));
      part.agreed = currency === money.currency ? (part.agreed * open) / part.left : part.agreed - sign * worth;
      part.money.ownUnits += open - part.left;
      part.left = open;
      if (open) continue;
      this.parts.splice(this.parts.indexOf(part), 1);
      // What was paid for it beyond what was agreed, or less, counts for the next one.
      const next = this.parts.find((one) => one.left * sign > 0);
      if (next) next.agreed += part.agreed;
    }
    if (left) this.open(one, left, rate, change);
  }

  private open(one: Money, left: number, rate: number, { rateOf }: Change): void {
    const money = this.on(one);
    money.ownUnits += left;
    const price = this.priceAt(rate, one.currency);
    const entered = rateOf(one.currency);
    const last = this.parts.at(-1);
    if (last?.money === money && last.agreed === last.left * price && last.entered === entered) {
      last.left += left;
      last.agreed = last.left * price;
    } else this.parts.push({ money, left, agreed: left * price, entered });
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

  private settle(balances: Money[], worthOf: (money: Money) => number): void {
    this.parts = this.parts.filter(({ money }) => !balances.includes(money));
    for (const owed of balances.filter(({ ownUnits }) => ownUnits > 0)) {
      const paid = balances.find(({ currency, ownUnits }) => currency === owed.currency && ownUnits < 0);
      const ownUnits = Math.min(owed.ownUnits, -(paid?.ownUnits ?? 0));
      if (paid) this.payAcross(owed, paid, ownUnits, Math.round((worthOf(owed) * ownUnits) / owed.ownUnits));
    }
    for (const money of balances) {
      this.fix(money, worthOf(money));
      money.ownUnits = 0;
    }
  }

  private settleAsAgreed(): void {
    const agreed = groupBy(this.parts, ({ money }) => money);
    this.settle(this.balances, (one) =>
      Math.round((agreed.get(one) ?? []).reduce((sum, part) => sum + part.agreed, 0)),
    );
  }

  private settleAll(rateOf: RateOf): void {
    this.settle(this.balances, (one) => this.worthAt(rateOf, [one]));
    // What nobody could pay, a fraction of a unit, goes with the difference of the rates.
    const isHome = ({ currency }: Money) => currency === this.home;
    const foreign = this.balances.find((one) => !isHome(one));
    const rest = this.balances.filter(isHome).reduce((sum, { units }) => sum + units, 0);
    if (foreign) this.fix(foreign, -rest);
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
 * The payments that left nothing open, with the rates by which they did. The books tell these as long as nothing from before
 * is corrected, so they are kept here just before (`settled-payments.ts`).
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS settledPayment (
    documentId INTEGER NOT NULL REFERENCES document (id) ON DELETE CASCADE, contactId INTEGER NOT NULL,
    settlement TEXT NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS settledPaymentDocument ON settledPayment (documentId, contactId);
`);
addReference({ targets: ['contact'], table: 'settledPayment', column: 'contactId', along: true });

interface Line extends Money {
  detailId: number;
  documentId: number;
  day: string;
  type: DocumentType;
  stage: Stage;
  /** The document's own rates, and the number of those that the business had then. */
  ownRates: string | null;
  ratesId: number | null;
  /** What was kept of a payment that had settled all. */
  settlement: string | null;
  /** The receipt or payment of the contact whose cheque came back with this document. */
  undoes: number | null;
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
  /** For a member who is kept to some projects: then only what the year's documents have booked on these counts. */
  projectIds?: number[];
}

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
  { year, day, lastDocument, besides, opening, contactIds, accountId, projectIds }: Wanted,
): Generator<[contactId: number, changes: DatedChange[]]> {
  const ofBalance = () =>
    ([AccountType.AccountsReceivable, AccountType.AccountsPayable] as const).map((role) => accountOf(db, role));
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
         (SELECT max(afterId) FROM enteredRates WHERE afterId < documentId) AS ratesId,
         iif(document.type IN (${payments.join()}), (SELECT settlement FROM settledPayment AS settled
           WHERE settled.documentId = line.documentId AND contactId = detailId), NULL) AS settlement,
         iif(document.type IN (${refunds.join()}), (SELECT payment.documentId FROM "check" AS own
           JOIN "receipt.transactions" AS money ON money.checkId IN (own.id, own.firstId) AND money.checkId > 0
           JOIN document AS paid ON paid.sourceId = money.ownerId
           JOIN journalLine AS payment ON payment.documentId = paid.id AND payment.detailId = line.detailId
             AND payment.accountId IN (SELECT value FROM json_each(?2)) AND payment.checkId = 0
           WHERE own.id = document.sourceId), NULL) AS undoes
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
      JSON.stringify(accountId ? [accountId] : ofBalance()),
      year,
      projectIds ? JSON.stringify(projectIds) : null,
      day ?? null,
      opening ? Stage.Opening : Stage.ClosingTemporaryAccounts,
      lastDocument ?? null,
      JSON.stringify(besides ?? []),
    );
    for (const [contactId, ofContact] of groupBy(lines, ({ detailId }) => detailId)) {
      // Where no foreign money is, the sums tell all, however many lines there are.
      const isForeign = ofContact.some(({ currency }) => currency !== home);
      const changes = (isForeign ? changesIn(ofContact) : [ofContact]).map((together) => {
        const opening = isForeign && isTurn(together[0]) ? openingIn(together) : null;
        const { type, documentId, day, ownRates, ratesId, settlement } = opening?.at(0) ?? together[0];
        const { hasSettled = false, rates = [] } = settlement ? (JSON.parse(settlement) as Settlement) : {};
        const own = ownRates === null ? rates : (JSON.parse(ownRates) as { items: CurrencyRate[] }).items;
        const isWritten = (currency: string) => together.some((line) => line.currency === currency);
        const rateOf: RateOf = (currency) =>
          findRate(currency, home, own) ?? entered(ratesId, day, currency, isWritten(currency));
        const money = netOf(together);
        const isCorrected = opening && money.some(({ ownUnits }) => ownUnits);
        const laterRates = payments.includes(type) && !rates.length ? enteredLater(documentId, day) : [];
        const isByBooks = documentId <= lastId;
        const change = { type, money, rateOf, laterRates, day, documentId, isByBooks, hasSettled };
        return isCorrected ? { ...change, opening: netOf(opening) } : change;
      });
      yield [contactId, changes];
    }
  }
}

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
