import { currencyPrecision } from '../../common/localization/currency-precision';
import { type CurrencyRate, findRate, moneyOf, round } from '../../common/money';
import { groupBy } from '../../common/group-by';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { amountOf } from '../store/units';

/** An amount in another currency, and what it is worth in the business's own. */
interface Valued {
  currency: string;
  currencyAmount: number;
  amount: number;
}

/**
 * The exchange rates with which a document was written: those that it has kept, and for money without one the rate that
 * its lines tell. Documents were once stored without the rates of the business's table, or with a second rate for rials
 * and tomans, which nothing went by.
 */
export function writtenRates(db: Database, documentId: number): { items: CurrencyRate[] } | null {
  const sql = 'SELECT currencyConversionTable AS kept FROM document WHERE id = ?';
  const stored = db.get<{ kept: string | null }>(sql, documentId)?.kept;
  const all = stored ? (JSON.parse(stored) as { items: CurrencyRate[] }).items : [];
  const kept = all.filter(({ from, to }, place) => findRate(from, to, all.slice(0, place)) === null);
  const home = homeCurrency(db);
  const lines = db.all<Valued>(
    `SELECT currency, currencyAmount, amount FROM journalLine
      WHERE documentId = ? AND currency <> ? AND currencyAmount > 0 AND amount > 0`,
    documentId,
    home,
  );
  const told = [...groupBy(lines, ({ currency }) => moneyOf(currency)).values()]
    .filter(([{ currency }]) => findRate(currency, home, kept) === null)
    .flatMap((own) => {
      const valued = own.map(({ currency, currencyAmount, amount }) => ({
        currency,
        currencyAmount: amountOf(currencyAmount, currency),
        amount: amountOf(amount, home),
      }));
      return rateBehind(home, valued) ?? [];
    });
  return stored || told.length ? { items: [...kept, ...told] } : null;
}

/** The roundest rate that leads to all of these values of one money, as people say it; null where they came by several. */
export function rateBehind(home: string, valued: Valued[]): CurrencyRate | null {
  const { currency, currencyAmount, amount } = valued.reduce((one, other) => (other.amount > one.amount ? other : one));
  const worth = amount / currencyAmount;
  const [from, to, exact] = worth < 1 ? [home, currency, 1 / worth] : [currency, home, worth];
  for (let digits = 1; digits <= 15; digits++) {
    const item = { from, to, rate: Number(exact.toPrecision(digits)) };
    const leads = (line: Valued) =>
      round(line.currencyAmount * findRate(line.currency, home, [item])!, currencyPrecision(home)) === line.amount;
    if (valued.every(leads)) return item;
  }
  return null;
}
