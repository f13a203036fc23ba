import { DocumentType } from '../../common/enums';
import { type CurrencyRate, findRate } from '../../common/money';
import '../kinds/settings'; // has the business's table
import { bookTables } from '../store/book';
import { homeCurrency } from '../store/business';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { amountOf } from '../store/units';

/**
 * The business's exchange rates as they once stood: ids only rise, so each table holds for the documents that were made
 * after the record `afterId`, also when they are edited later.
 */
bookTables((db) => {
  if (db.get("SELECT 1 FROM sqlite_schema WHERE name = 'enteredRates'")) return;
  db.exec('CREATE TABLE enteredRates (afterId INTEGER PRIMARY KEY, items TEXT NOT NULL) STRICT');
  const isOlder = db.get('SELECT 1 FROM business');
  if (!isOlder) return;
  tellFromLines(db);
  keepEnteredRates(db);
});

/** Keeps the business's table for the documents that come from now on: call it when the table was changed. */
export function keepEnteredRates(db: Database): void {
  db.run('INSERT OR REPLACE INTO enteredRates SELECT lastId, items FROM sequence, currencyTable');
}

/** Nobody has kept the rates of older books, but their lines tell what a currency was worth. */
function tellFromLines(db: Database): void {
  const home = homeCurrency(db);
  const lines = db.all<{ documentId: number; currency: string; amount: number; currencyAmount: number }>(
    `SELECT documentId, currency, max(amount) AS amount, currencyAmount
     FROM journalLine CROSS JOIN document ON document.id = documentId
     WHERE currency IN (SELECT DISTINCT currency FROM journalLine WHERE currency <> ?) AND stage = ${Stage.Ordinary}
       AND document.type <> ${DocumentType.ContactsBalance} AND amount > 0 AND currencyAmount > 0
     GROUP BY documentId, currency ORDER BY documentId`,
    home,
  );
  let items: CurrencyRate[] = [];
  for (const { documentId, currency, ...line } of lines) {
    const rate = amountOf(line.amount, home) / amountOf(line.currencyAmount, currency);
    const known = findRate(currency, home, items);
    // Rounded amounts tell a rate only nearly.
    if (known && Math.abs(rate / known - 1) < 0.001) continue;
    items = [...items.filter(({ from }) => from !== currency), { from: currency, to: home, rate }];
    db.run('INSERT INTO enteredRates VALUES (?, ?)', documentId, JSON.stringify(items));
  }
}

/** Answers what a currency was worth in the business's own, by the `afterId` of the table that held; null if unknown. */
export function enteredRates(db: Database): (afterId: number | null, currency: string) => number | null {
  const home = homeCurrency(db);
  const met = new Map<string, number | null>();
  return (afterId, currency) => {
    const key = `${afterId} ${currency}`;
    let rate = met.get(key);
    if (rate === undefined) {
      const table = db.get<{ items: string }>('SELECT items FROM enteredRates WHERE afterId = ?', afterId);
      rate = findRate(currency, home, table && (JSON.parse(table.items) as CurrencyRate[]));
      met.set(key, rate);
    }
    return rate;
  };
}
