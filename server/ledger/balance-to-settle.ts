import { AccountType, DocumentType } from '../../common/enums';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { isRate, round } from '../../common/money';
import type { BalanceIn } from '../../common/reports/contact-card';
import type { YearContext } from '../http/calls';
import { accountOf } from '../kinds/account';
import { maySeeDebts } from '../kinds/balances';
import { seenProjectIds } from '../kinds/project';
import type { ReadScope } from '../records/fields';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { amountOf, unitsOf } from '../store/units';
import { enteredRates } from './entered-rates';
import { changesOf, type DatedChange, OpenMoney, type RateOf, withPayoffs, worthAt } from './open-money';
import { todayIn } from './periods';
import './settled-payments'; // keeps what was settled before something is corrected

type YearScope = ReadScope & { year: { number: number } };

/** What a new record of that day can settle for a contact, as far as the member may know. */
export function balanceToSettle(scope: YearScope, contactId: number, currency: string, day: string): BalanceIn {
  const found = balancesToSettle(scope, [contactId], currency, day);
  return found.get(contactId) ?? { own: 0, others: 0, inBooks: 0 };
}

/** What a contact owes in all, whoever has made the link that asks him for it. */
export function owedInAll(books: YearContext, contactId: number): number {
  const today = todayIn(books.year).slice(0, 10);
  const { own, others } = balanceToSettle({ ...books, member: null }, contactId, books.business.currency, today);
  return own + others;
}

/** What a new record can settle for several contacts; left out are those for whom nothing is booked, and all where the member may see no debts. */
export function balancesToSettle(
  scope: YearScope,
  contactIds: number[],
  currency: string,
  day: string,
): Map<number, BalanceIn> {
  const { db, year } = scope;
  const found = new Map<number, BalanceIn>();
  if (!maySeeDebts(scope)) return found;
  const ratesOn = newRates(db);
  const accounts = {
    receipts: accountOf(db, AccountType.AccountsReceivable),
    payments: accountOf(db, AccountType.AccountsPayable),
  };
  const payment = { day, currency, rateOf: ratesOn(day), accounts };
  const [home, latest] = [homeCurrency(db), ratesOn(lastDay)];
  for (const [id, changes] of changesOf(db, { year: year.number, contactIds, projectIds: seenProjectIds(scope) }))
    found.set(id, settledOn(payment, changes, home, latest));
  return found;
}

/** After every day. */
const lastDay = '9999';

/** The rates of a day as a payment that is entered now would know them. */
export function newRates(db: Database): (day: string) => RateOf {
  const entered = enteredRates(db);
  const { ratesId } = db.get<{ ratesId: number | null }>('SELECT max(afterId) AS ratesId FROM enteredRates')!;
  return (day) => (currency) => entered(ratesId, day, currency);
}

interface Payment extends Pick<DatedChange, 'day' | 'rateOf'> {
  currency: string;
  /** Those on which money that comes in and goes out is booked. */
  accounts: { receipts: number; payments: number };
}

/**
 * What a payment of that day can settle. For documents of later days it is money in advance, which they take at their own
 * rates, and payments of later days then find less to close. No rate tells what all this comes to, so the payment is tried.
 */
export function settledOn(payment: Payment, changes: DatedChange[], home: string, latest: RateOf): BalanceIn {
  const { day, currency, rateOf, accounts } = payment;
  const balance = new OpenMoney(home, changes).balanceIn(currency, rateOf);
  const { own, others } = balance;
  const isHome = currency === home;
  const rate = isHome ? 1 : rateOf(currency);
  let place = changes.findLastIndex((change) => change.type !== DocumentType.Exchange && change.day <= day) + 1;
  while (changes[place]?.type === DocumentType.Exchange) place++;
  // What is open in the payment's own foreign currency is that much at any rate.
  const isFixed = !isHome && own * others >= 0 && own !== 0;
  if (place === changes.length || isFixed || !isRate(rate)) return balance;

  // What is entered late leaves closed what has closed each other before.
  const kept = withPayoffs(home, changes);
  const total = (found: BalanceIn, at: number) => unitsOf(found.own + found.others / at, currency);
  const units = unitsThatSettle(total(balance, rate), (paid) => {
    const [type, accountId] =
      paid > 0 ? [DocumentType.Receipt, accounts.receipts] : [DocumentType.Payment, accounts.payments];
    const money = { accountId, currency, ownUnits: -paid, units: 0 };
    const booked = { ...money, units: worthAt(rate, money, home) };
    const tried = kept.toSpliced(place, 0, { type, day, documentId: Infinity, rateOf, money: [booked] });
    return total(new OpenMoney(home, tried).balanceIn(currency, latest), latest(currency) ?? rate);
  });
  const amount = amountOf(units, currency);
  if (isHome) return { ...balance, own: amount };
  return { ...balance, own: 0, others: round(amount * rate, currencyPrecision(home)) };
}

/** Finds what has to be paid so that nothing is left: each try adds what the last one has left, or halves the range. */
function unitsThatSettle(first: number, leftAfter: (paid: number) => number): number {
  let [low, high] = [-Infinity, Infinity];
  let best = { paid: first, left: Infinity };
  for (let paid = first, tries = 0; high - low > 1 && tries < 60; tries++) {
    const left = leftAfter(paid);
    if (Math.abs(left) < best.left) best = { paid, left: Math.abs(left) };
    if (!left) break;
    if (left > 0) low = paid;
    else high = paid;
    const next = paid + left;
    paid = high - low < Infinity && (tries % 2 || next <= low || next >= high) ? Math.round((low + high) / 2) : next;
  }
  return best.paid;
}
