import { DocumentType } from '../../common/enums';
import { type CurrencyRate, findRate, isFixedPair } from '../../common/money';
import { toDay } from '../../common/wire-date';
import '../kinds/settings'; // has the business's table
import { bookTables, nextId } from '../store/book';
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
  db.exec(`CREATE TABLE enteredRates (
      afterId INTEGER, day TEXT, items TEXT NOT NULL, corrected TEXT, PRIMARY KEY (afterId, day)
    ) STRICT;
    CREATE INDEX enteredRatesDay ON enteredRates (day, afterId)`);
  const isOlder = db.get('SELECT 1 FROM business');
  if (!isOlder) return;
  tellFromLines(db);
  keepEnteredRates(db);
});

bookTables((db) => {
  if (db.addColumns('enteredRates', { corrected: 'TEXT' })) correctSlips(db);
});

interface Table {
  afterId: number;
  day: string;
  items: string;
  /** The same with the right rates in place of slips, if there are any. */
  corrected: string | null;
}

/**
 * Keeps the business's table for the documents that come from now on: call it when the table was changed. Each takes an id
 * of its own, for what was paid before can have gone by any of a day's tables.
 */
export function keepEnteredRates(db: Database): void {
  const sql = 'INSERT INTO enteredRates (afterId, day, items) SELECT ?, ?, items FROM currencyTable';
  db.run(sql, nextId(db), toDay(clock.now()));
  correctSlips(db);
}

/** Keeps the right rates beside those that can only have been slips. */
function correctSlips(db: Database): void {
  const rows = db.all<Table>('SELECT * FROM enteredRates ORDER BY afterId, day');
  // A slip stands between two others; a new business has no rates, nor a currency yet.
  if (rows.length < 3) return;
  const home = homeCurrency(db);
  const tables = rows.map((row) => ({
    ...row,
    items: JSON.parse(row.items) as CurrencyRate[],
    right: [] as CurrencyRate[],
  }));
  for (const currency of new Set(tables.flatMap(({ items }) => items.flatMap(({ from, to }) => [from, to])))) {
    const rates = tables.map(({ items }) => findRate(currency, home, items));
    withoutSlips(rates).forEach((rate, place) => {
      if (rate !== null && rate !== rates[place]) tables[place].right.push({ from: currency, to: home, rate });
    });
  }
  for (const { afterId, day, items, corrected, right } of tables) {
    const text = right.length ? JSON.stringify([...right, ...items]) : null;
    if (text === corrected) continue;
    db.run('UPDATE enteredRates SET corrected = ? WHERE afterId = ? AND day = ?', text, afterId, day);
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
    items = [...items.filter(({ from }) => !isFixedPair(from, currency)), { from: currency, to: home, rate }];
    db.run('INSERT INTO enteredRates (afterId, day, items) VALUES (?, ?, ?)', documentId, day, JSON.stringify(items));
  }
}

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
  return (afterId, day, currency, isWritten = false) => {
    const key = `${afterId} ${day} ${currency} ${isWritten}`;
    let known = met.get(key);
    if (known === undefined) {
      const table = afterId === null ? null : tableFor(afterId, day);
      const items = (!isWritten && table?.corrected) || table?.items;
      known = findRate(currency, home, items ? (JSON.parse(items) as CurrencyRate[]) : null);
      met.set(key, known);
    }
    return known;
  };
}

/** What a currency has been worth from a day on, by each table that has held since, but for slips. */
export function ratesSince(db: Database, day: string, currency: string): (number | null)[] {
  const home = homeCurrency(db);
  const tables = db.all<Table>(
    `SELECT coalesce(corrected, items) AS items FROM enteredRates WHERE day >= ?1 OR (afterId, day) IN (
       SELECT afterId, day FROM enteredRates WHERE day < ?1 ORDER BY afterId DESC, day DESC LIMIT 1)`,
    day,
  );
  const rateIn = ({ items }: Table) => findRate(currency, home, JSON.parse(items) as CurrencyRate[]);
  const slip = firstSlip(db, currency, rateIn);
  return tables.map(rateIn).filter((rate) => rate !== slip);
}

/** The days within which no currency doubles its worth, or loses half of it. */
const steadyDays = 30;

/** The first rate of a currency, if that was put right soon: none came before it that would tell it from a true one. */
function firstSlip(db: Database, currency: string, rateIn: (table: Table) => number | null): number | null {
  const sql = `SELECT day, coalesce(corrected, items) AS items FROM enteredRates WHERE instr(items, ?)
    ORDER BY afterId, day LIMIT 20`;
  const [first, ...later] = db.all<Table>(sql, `"${currency}"`);
  const rate = first && rateIn(first);
  const next = later.find((table) => rateIn(table) !== rate);
  if (!rate || !next || daysBetween(first.day, next.day) > steadyDays) return null;
  const change = rateIn(next)! / rate;
  return change >= 2 || change <= 0.5 ? rate : null;
}

/**
 * Answers all rates of a day: the one with which it began, and those that were entered for it. Whoever has paid by one of
 * them has paid, whenever that was written down.
 */
export function ratesOfDay(db: Database): (day: string) => ((currency: string) => number | null)[] {
  const home = homeCurrency(db);
  return (day) => {
    const tables = db.all<Table>(
      `SELECT * FROM enteredRates WHERE day = ?1 OR rowid = (
         SELECT rowid FROM enteredRates WHERE day < ?1 ORDER BY day DESC, afterId DESC LIMIT 1)`,
      day,
    );
    return tables.map(
      ({ items }) =>
        (currency) =>
          findRate(currency, home, JSON.parse(items) as CurrencyRate[]),
    );
  };
}
