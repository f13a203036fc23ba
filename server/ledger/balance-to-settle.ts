import type { BalanceIn } from '../../common/reports/contact-card';
import { maySeeDebts } from '../kinds/balances';
import { seenProjectIds } from '../kinds/project';
import type { ReadScope } from '../records/fields';
import type { Database } from '../store/database';
import { openMoney } from './contact-changes';
import { enteredRates } from './entered-rates';
import type { RateOf } from './open-money';
import './keep-entered'; // keeps when money was entered before something is corrected

type YearScope = ReadScope & { year: { number: number } };

/** What a new record of that day can settle for a contact, as far as the member may know. */
export function balanceToSettle(scope: YearScope, contactId: number, currency: string, day: string): BalanceIn {
  const found = balancesToSettle(scope, [contactId], currency, day);
  return found.get(contactId) ?? { own: 0, others: 0, inBooks: 0 };
}

/**
 * What a new record can settle for several contacts. Those for whom nothing is booked are left out, and all where the
 * member may see no debts.
 */
export function balancesToSettle(
  scope: YearScope,
  contactIds: number[],
  currency: string,
  day: string,
): Map<number, BalanceIn> {
  const { db, year } = scope;
  if (!maySeeDebts(scope)) return new Map();
  const ratesOn = newRates(db);
  const open = openMoney(db, { year: year.number, contactIds, projectIds: seenProjectIds(scope) });
  return new Map([...open].map(([id, one]) => [id, one.balanceIn(currency, ratesOn(day), day, ratesOn(null))]));
}

/** The rates of a day as a payment that is entered now would know them; without a day those that its editor offers. */
export function newRates(db: Database): (day: string | null) => RateOf {
  const entered = enteredRates(db);
  const { ratesId } = db.get<{ ratesId: number | null }>('SELECT max(afterId) AS ratesId FROM enteredRates')!;
  return (day) => (currency) => entered(ratesId, day, currency);
}
