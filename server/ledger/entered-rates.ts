import { DocumentType } from '../../common/enums';
import { type CurrencyRate, findRate, isFixedPair } from '../../common/money';
import { toDay } from '../../common/wire-date';
import '../kinds/settings'; // has the business's table
import { bookColumn, bookOnce, bookTables, nextId } from '../store/book';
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

bookColumn('enteredRates', 'corrected', 'TEXT');
bookOnce('put mistyped exchange rates right', correctSlips);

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
  // A new business has no rates, nor a currency yet.
  if (rows.length < 2) return;
  const home = homeCurrency(db);
  const tables = rows.map((row) => ({
    ...row,
    items: JSON.parse(row.items) as CurrencyRate[],
    right: [] as CurrencyRate[],
  }));
  for (const currency of new Set(tables.flatMap(({ items }) => items.flatMap(({ from, to }) => [from, to])))) {
    const rates = tables.map(({ day, items }) => ({ day, rate: findRate(currency, home, items) }));
    withoutSlips(rates).forEach((rate, place) => {
      if (rate !== null && rate !== rates[place].rate) tables[place].right.push({ from: currency, to: home, rate });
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

/** The days within which no currency doubles its worth, or loses half of it. */
const steadyDays = 30;

/**
 * Rates in the order in which they were entered, but for slips, such as a zero too many: those take the rate that came
 * next. No true rate is twice as high as the ones before and after it, or half as high. Before the first one there is
 * none, so it is a slip if it was put right soon.
 */
function withoutSlips(entered: { day: string; rate: number | null }[]): (number | null)[] {
  const right = entered.map(({ rate }) => rate);
  for (let end = entered.length - 1, start; end > 0; end = start) {
    const [{ rate }, next] = [entered[end - 1], right[end]];
    start = end - 1;
    while (start > 0 && entered[start - 1].rate === rate) start--;
    const former = entered[start - 1]?.rate;
    if (!rate || !next || (!former && daysBetween(entered[start].day, entered[end].day) > steadyDays)) continue;
    const others = [former || next, next];
    if (rate >= 2 * Math.max(...others) || 2 * rate <= Math.min(...others)) right.fill(next, start, end);
  }
  return right;
}

/**
 * Answers what was known of a currency for a document of that day: of the tables up to the one of `afterId`, which held
 * when it was made, the last one with the currency that was entered by that day, or else the one that held. So it is the same
 * however late the document is entered, once the rates of its time are known. Without a day it is what editors offered then.
 * Null if nobody had entered a rate. A slip counts as it was put right, but not for a document that was itself written at that
 * rate, or that is so much older than the slip that it may be the true rate of its month.
 */
export function enteredRates(
  db: Database,
): (afterId: number | null, day: string | null, currency: string, isWritten?: boolean) => number | null {
  const home = homeCurrency(db);
  const rateIn = (items: string, currency: string) => findRate(currency, home, JSON.parse(items) as CurrencyRate[]);
  /** For each currency the tables that have it, the latest first. */
  const tablesOf = new Map<string, Table[]>();
  const tableFor = (afterId: number, day: string | null, currency: string): Table | undefined => {
    let tables = tablesOf.get(currency);
    if (!tables) {
      const all = db.all<Table>('SELECT * FROM enteredRates ORDER BY afterId DESC, day DESC');
      tablesOf.set(currency, (tables = all.filter(({ items }) => rateIn(items, currency))));
    }
    const held = tables.filter((table) => table.afterId <= afterId);
    const byDay = held.filter((table) => !!day && table.day <= day).sort((a, b) => b.day.localeCompare(a.day));
    return byDay[0] ?? held[0];
  };
  const met = new Map<string, number | null>();
  return (afterId, day, currency, isWritten = false) => {
    const key = `${afterId} ${day} ${currency} ${isWritten}`;
    let known = met.get(key);
    if (known === undefined) {
      const table = afterId === null ? undefined : tableFor(afterId, day, currency);
      const isOfItsTime = !!table && (!day || day >= table.day || daysBetween(day, table.day) <= steadyDays);
      const items = (!isWritten && isOfItsTime && table.corrected) || table?.items;
      known = items ? rateIn(items, currency) : findRate(currency, home);
      met.set(key, known);
    }
    return known;
  };
}

/**
 * The rates that have held from a day on, until another one if that is given, by each table: the one with which the first
 * day began, and those that were entered since. Slips count as they were put right.
 */
export function ratesHeld(db: Database, from: string, until = '9999'): ((currency: string) => number | null)[] {
  const home = homeCurrency(db);
  const tables = db.all<Pick<Table, 'items'>>(
    `SELECT coalesce(corrected, items) AS items FROM enteredRates WHERE day BETWEEN ?1 AND ?2 OR rowid = (
       SELECT rowid FROM enteredRates WHERE day < ?1 ORDER BY day DESC, afterId DESC LIMIT 1)`,
    from,
    until,
  );
  return tables.map(
    ({ items }) =>
      (currency) =>
        findRate(currency, home, JSON.parse(items) as CurrencyRate[]),
  );
}
