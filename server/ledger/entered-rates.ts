import { DocumentType } from '../../common/enums';
import { type CurrencyRate, findRate } from '../../common/money';
import { toDay } from '../../common/wire-date';
import '../kinds/settings'; // has the business's table
import { bookTables } from '../store/book';
import { homeCurrency } from '../store/business';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { amountOf } from '../store/units';
import { daysBetween } from './periods';

/**
 * The business's exchange rates as they once stood: ids only rise, so documents that were made after the record `afterId`
 * could know a table, also when they are edited later. The day tells which of those holds for a document entered late.
 */
bookTables((db) => {
  if (db.get("SELECT 1 FROM sqlite_schema WHERE name = 'enteredRates'")) return;
  db.exec(`CREATE TABLE enteredRates (afterId INTEGER, day TEXT, items TEXT NOT NULL, PRIMARY KEY (afterId, day)) STRICT;
    CREATE INDEX enteredRatesDay ON enteredRates (day, afterId)`);
  const isOlder = db.get('SELECT 1 FROM business');
  if (!isOlder) return;
  tellFromLines(db);
  keepEnteredRates(db);
});

/** Keeps the business's table for the documents that come from now on: call it when the table was changed. */
export function keepEnteredRates(db: Database): void {
  const today = toDay(clock.now());
  db.run('INSERT OR REPLACE INTO enteredRates SELECT lastId, ?, items FROM sequence, currencyTable', today);
  correctSlips(db);
}

/**
 * A rate with a zero too many, put right later, would otherwise hold for ever for whatever was paid in between. No true rate
 * is twice as high as those before and after it, or half as high.
 */
function correctSlips(db: Database): void {
  const rows = db.all<{ afterId: number; day: string; items: string }>(
    'SELECT * FROM enteredRates ORDER BY afterId DESC, day DESC LIMIT 100',
  );
  const [latest, ...older] = rows.map((row) => ({ ...row, items: JSON.parse(row.items) as CurrencyRate[] }));
  for (const { from, to, rate } of latest?.items ?? []) {
    const itemIn = (table?: typeof latest) => table?.items.find((one) => one.from === from && one.to === to);
    const replaced = itemIn(older[0])?.rate;
    if (!replaced) continue;
    const end = older.findIndex((table) => itemIn(table)?.rate !== replaced);
    const alike = end < 0 ? older : older.slice(0, end);
    const before = itemIn(older[alike.length])?.rate;
    if (!before || (replaced < 2 * Math.max(rate, before) && 2 * replaced > Math.min(rate, before))) continue;
    for (const table of alike) {
      itemIn(table)!.rate = rate;
      const { afterId, day, items } = table;
      db.run('UPDATE enteredRates SET items = ? WHERE afterId = ? AND day = ?', JSON.stringify(items), afterId, day);
    }
  }
}

/** The documents that are written at the rate of their day. Returns and the steps of cheques keep an older one. */
export const atRateOfDay = [
  DocumentType.SalesInvoice,
  DocumentType.BillInvoice,
  DocumentType.Receipt,
  DocumentType.Payment,
  DocumentType.Normal,
];

/** Nobody has kept the rates of older books, but their lines tell what a currency was worth. */
function tellFromLines(db: Database): void {
  const home = homeCurrency(db);
  const lines = db.all<{ documentId: number; day: string; currency: string; amount: number; currencyAmount: number }>(
    `SELECT documentId, dateTime AS day, currency, max(amount) AS amount, currencyAmount
     FROM journalLine CROSS JOIN document ON document.id = documentId
     WHERE currency IN (SELECT DISTINCT currency FROM journalLine WHERE currency <> ?) AND stage = ${Stage.Ordinary}
       AND document.type IN (${atRateOfDay.join()}) AND amount > 0 AND currencyAmount > 0
     GROUP BY documentId, currency ORDER BY documentId`,
    home,
  );
  let items: CurrencyRate[] = [];
  for (const { documentId, day, currency, ...line } of lines) {
    const rate = amountOf(line.amount, home) / amountOf(line.currencyAmount, currency);
    const known = findRate(currency, home, items);
    // Rounded amounts tell a rate only nearly.
    if (known && Math.abs(rate / known - 1) < 0.001) continue;
    items = [...items.filter(({ from }) => from !== currency), { from: currency, to: home, rate }];
    db.run('INSERT INTO enteredRates VALUES (?, ?, ?)', documentId, day, JSON.stringify(items));
  }
}

/**
 * Answers what was known of a currency for a document of that day: of the tables up to the one of `afterId`, which held
 * when it was made, that of the nearest day. Null if nobody had entered a rate.
 */
export function enteredRates(db: Database): (afterId: number | null, day: string, currency: string) => number | null {
  const home = homeCurrency(db);
  const met = new Map<string, number | null>();
  type Table = { afterId: number; day: string; items: string };
  const tableFor = (afterId: number, day: string): Table => {
    const latest = db.get<Table>('SELECT * FROM enteredRates WHERE afterId = ? ORDER BY day DESC', afterId)!;
    if (latest.day <= day) return latest;
    const next = (side: 'day <= ?' | 'day > ?', order: 'DESC' | 'ASC') => {
      const sql = `SELECT * FROM enteredRates WHERE ${side} AND afterId <= ? ORDER BY day ${order}, afterId DESC`;
      return db.get<Table>(sql, day, afterId);
    };
    const [earlier, later] = [next('day <= ?', 'DESC'), next('day > ?', 'ASC')!];
    return earlier && daysBetween(earlier.day, day) <= daysBetween(later.day, day) ? earlier : later;
  };
  return (afterId, day, currency) => {
    const key = `${afterId} ${day} ${currency}`;
    let known = met.get(key);
    if (known === undefined) {
      const table = afterId === null ? null : tableFor(afterId, day);
      known = findRate(currency, home, table && (JSON.parse(table.items) as CurrencyRate[]));
      met.set(key, known);
    }
    return known;
  };
}
