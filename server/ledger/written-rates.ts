import { currencyPrecision } from '../../common/localization/currency-precision';
import { type CurrencyRate, findRate, round } from '../../common/money';
import { groupBy } from '../../common/group-by';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { amountOf } from '../store/units';

/** An amount in another currency, and what it is worth in the business's own. */
interface Valued {
  currencyAmount: number;
  amount: number;
}

/**
 * The exchange rates with which a document was written: those that it has kept, and for currencies without one the rate
 * that its lines tell. Documents were once stored without the rates of the business's table.
 */
export function writtenRates(db: Database, documentId: number): { items: CurrencyRate[] } | null {
  const sql = 'SELECT currencyConversionTable AS kept FROM document WHERE id = ?';
  const kept = db.get<{ kept: string | null }>(sql, documentId)?.kept;
  const table = kept ? (JSON.parse(kept) as { items: CurrencyRate[] }) : null;
  const home = homeCurrency(db);
  const lines = db.all<Valued & { currency: string }>(
    `SELECT currency, currencyAmount, amount FROM journalLine
      WHERE documentId = ? AND currency <> ? AND currencyAmount > 0 AND amount > 0`,
    documentId,
    home,
  );
  const told = [...groupBy(lines, ({ currency }) => currency)]
    .filter(([currency]) => findRate(currency, home, table?.items) === null)
    .flatMap(([currency, own]) => {
      const valued = own.map(({ currencyAmount, amount }) => ({
        currencyAmount: amountOf(currencyAmount, currency),
        amount: amountOf(amount, home),
      }));
      return rateBehind(home, currency, valued) ?? [];
    });
  return told.length ? { items: [...(table?.items ?? []), ...told] } : table;
}

/** The roundest rate that leads to all of these values, as people say it; null where they came by several. */
export function rateBehind(home: string, currency: string, valued: Valued[]): CurrencyRate | null {
  const largest = valued.reduce((one, other) => (other.amount > one.amount ? other : one));
  const worth = largest.amount / largest.currencyAmount;
  const [from, to, exact] = worth < 1 ? [home, currency, 1 / worth] : [currency, home, worth];
  for (let digits = 1; digits <= 15; digits++) {
    const item = { from, to, rate: Number(exact.toPrecision(digits)) };
    const rate = findRate(currency, home, [item])!;
    const leads = ({ currencyAmount, amount }: Valued) =>
      round(currencyAmount * rate, currencyPrecision(home)) === amount;
    if (valued.every(leads)) return item;
  }
  return null;
}
