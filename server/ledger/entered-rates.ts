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

interface Table {
  afterId: number;
  day: string;
  items: string;
}

const rateIn = ({ items }: Table, currency: string, home: string) =>
  findRate(currency, home, JSON.parse(items) as CurrencyRate[]);

/**
 * Rates in the order in which they were entered, but for slips, such as a zero too many: those take the rate that came
 * next. No true rate is twice as high as the ones before and after it, or half as high.
 */
function withoutSlips(rates: (number | null)[]): (number | null)[] {
  const right = [...rates];
  for (let end = rates.length - 1, start; end > 0; end = start) {
    const [rate, next] = [rates[end - 1], right[end]];
    start = end - 1;
    while (start > 0 && rates[start - 1] === rate) start--;
    const former = rates[start - 1];
    const isSlip = rate && former && next && (rate >= 2 * Math.max(former, next) || 2 * rate <= Math.min(former, next));
    if (isSlip) right.fill(next, start, end);
  }
  return right;
}

/**
 * Answers what was known of a currency for a document of that day: of the tables up to the one of `afterId`, which held
 * when it was made, that of the nearest day. Null if nobody had entered a rate. A slip counts as it was put right, but not
 * for a document that was itself written at that rate.
 */
export function enteredRates(
  db: Database,
): (afterId: number | null, day: string, currency: string, isWritten?: boolean) => number | null {
  const home = homeCurrency(db);
  const met = new Map<string, number | null>();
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
  const corrected = new Map<string, Map<string, number | null>>();
  const correctedIn = (table: Table, currency: string) => {
    const keyOf = ({ afterId, day }: Table) => `${afterId} ${day}`;
    if (!corrected.has(currency)) {
      const tables = db.all<Table>('SELECT * FROM enteredRates ORDER BY afterId, day');
      const rates = withoutSlips(tables.map((one) => rateIn(one, currency, home)));
      corrected.set(currency, new Map(tables.map((one, place) => [keyOf(one), rates[place]])));
    }
    return corrected.get(currency)!.get(keyOf(table))!;
  };
  return (afterId, day, currency, isWritten = false) => {
    if (afterId === null) return null;
    const key = `${afterId} ${day} ${currency} ${isWritten}`;
    if (!met.has(key)) {
      const table = tableFor(afterId, day);
      met.set(key, isWritten ? rateIn(table, currency, home) : correctedIn(table, currency));
    }
    return met.get(key)!;
  };
}

/** Answers the rates that were entered for a document's day once the document was there. */
export function laterRates(db: Database): (documentId: number, day: string) => ((currency: string) => number | null)[] {
  const home = homeCurrency(db);
  return (documentId, day) =>
    db
      .all<Table>('SELECT * FROM enteredRates WHERE day = ? AND afterId >= ?', day, documentId)
      .map((table) => (currency) => rateIn(table, currency, home));
}
