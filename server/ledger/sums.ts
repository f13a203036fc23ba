import { TransactionType } from '../../common/enums';
import { type Account, isOwnBalance } from '../kinds/account';
import { bookTables } from '../store/book';
import type { Database } from '../store/database';
import { formOf } from '../store/form';
import { Stage } from '../store/stage';
import { periodOf } from './periods';

/**
 * Two small summaries of the journal, kept in the transaction that changes it. Trial balance and lists with balances
 * read them, so they cost the same after a million lines as after a thousand.
 */
bookTables(`
  CREATE TABLE IF NOT EXISTS accountSum (
    year INTEGER NOT NULL, accountId INTEGER NOT NULL, projectId INTEGER NOT NULL, period TEXT NOT NULL,
    stage INTEGER NOT NULL, debit INTEGER NOT NULL, credit INTEGER NOT NULL,
    PRIMARY KEY (year, accountId, projectId, period, stage)
  ) STRICT, WITHOUT ROWID;
  -- The row with account 0 is the record's own balance; the others say how it came about, and on what else it is named.
  CREATE TABLE IF NOT EXISTS recordBalance (
    year INTEGER NOT NULL, detailId INTEGER NOT NULL, accountId INTEGER NOT NULL,
    debit INTEGER NOT NULL, credit INTEGER NOT NULL, currencyBalance INTEGER NOT NULL,
    balance INTEGER GENERATED ALWAYS AS (debit - credit),
    PRIMARY KEY (year, detailId, accountId)
  ) STRICT, WITHOUT ROWID;
  -- Who owes the most, and all who owe, without those who don't.
  CREATE INDEX IF NOT EXISTS balanceOrder ON recordBalance (year, balance, debit, credit) WHERE accountId = 0;
`);

const linesByDay = `SELECT document.year, document.dateTime, document.isManual, count(*)
  FROM document JOIN journalLine AS line ON line.documentId = document.id GROUP BY 1, 2, 3`;

/**
 * The number of lines of each day: the journal counts and finds its pages by it. An older file gets the table when it
 * is opened.
 */
bookTables((db) => {
  const has = (table: string) => db.get('SELECT 1 FROM sqlite_schema WHERE name = ?', table);
  if (has('journalDay')) return;
  db.exec(`CREATE TABLE journalDay (
    year INTEGER NOT NULL, dateTime TEXT NOT NULL, isManual INTEGER NOT NULL, lines INTEGER NOT NULL,
    PRIMARY KEY (year, dateTime, isManual)
  ) STRICT, WITHOUT ROWID`);
  if (has('journalLine')) db.exec(`INSERT INTO journalDay ${linesByDay}`);
});

/** Counts the records' own balances anew from what stands on each account: another set of accounts makes them now. */
export const sumOwnBalances = (db: Database) =>
  db.exec(`DELETE FROM recordBalance WHERE accountId = 0;
    INSERT INTO recordBalance (year, detailId, accountId, debit, credit, currencyBalance)
      SELECT year, detailId, 0, sum(debit), sum(credit), sum(currencyBalance)
      FROM recordBalance JOIN account ON account.id = accountId WHERE ${isOwnBalance} GROUP BY year, detailId`);

// Loans and fees that name a bank once counted in what it held.
bookTables((db) => {
  if (formOf(db) > 0 && formOf(db) < 5) sumOwnBalances(db);
});

interface BookedLine {
  year: number;
  date: string;
  stage: Stage;
  projectId: number;
  accountId: number;
  isOwnBalance: number;
  detailId: number;
  type: TransactionType;
  amount: number;
  currencyAmount: number;
}

const inBulk = new WeakSet<Database>();

/**
 * Adds a document's lines to the summaries, or takes them out again; with `moveId`, only the lines of that move of
 * stock.
 */
export function sumDocument(db: Database, documentId: number, times: 1 | -1, moveId = 0): void {
  if (inBulk.has(db)) return;
  const lines = db.all<BookedLine>(
    `SELECT document.year, document.dateTime AS date, document.stage, line.projectId, line.accountId,
       ${isOwnBalance} AS isOwnBalance, line.detailId, line.type, line.amount, line.currencyAmount
     FROM journalLine AS line JOIN document ON document.id = line.documentId JOIN account ON account.id = line.accountId
     WHERE line.documentId = ?1 AND ?2 IN (0, line.moveId)`,
    documentId,
    moveId,
  );
  lines.forEach((line) => addToSums(db, line, times));
  db.run(
    `INSERT INTO journalDay SELECT year, dateTime, isManual, ? FROM document WHERE id = ?
     ON CONFLICT DO UPDATE SET lines = lines + excluded.lines`,
    times * lines.length,
    documentId,
  );
}

function addToSums(db: Database, line: BookedLine, times: 1 | -1): void {
  const { year, accountId, detailId, stage } = line;
  const isDebit = line.type === TransactionType.Debit;
  const debit = isDebit ? times * line.amount : 0;
  const credit = isDebit ? 0 : times * line.amount;
  db.run(
    `INSERT INTO accountSum VALUES (?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit`,
    year,
    accountId,
    line.projectId,
    periodOf(line.date),
    stage,
    debit,
    credit,
  );
  // Closing entries don't count in these balances, so that a closed year still shows what its contacts owed and its
  // banks held.
  if (detailId === 0 || stage === Stage.ClosingPermanentAccounts) return;
  const inCurrency = times * (isDebit ? line.currencyAmount : -line.currencyAmount);
  for (const id of line.isOwnBalance ? [0, accountId] : [accountId]) {
    db.run(
      `INSERT INTO recordBalance (year, detailId, accountId, debit, credit, currencyBalance) VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit,
         currencyBalance = currencyBalance + excluded.currencyBalance`,
      year,
      detailId,
      id,
      debit,
      credit,
      inCurrency,
    );
  }
}

/**
 * Whether the year's turnover, or a record's balance in its own currency, is too large for a number to hold its last
 * unit.
 */
export function sumsTooLarge(db: Database, year: number, detailIds: number[]): boolean {
  if (inBulk.has(db)) return false;
  const most = Number.MAX_SAFE_INTEGER;
  const turnover = `SELECT 1 FROM accountSum WHERE year = ? GROUP BY year HAVING max(total(debit), total(credit)) > ${most}`;
  const balance = `SELECT 1 FROM recordBalance WHERE year = ? AND detailId = ? AND abs(currencyBalance) > ${most}`;
  return !!db.get(turnover, year) || detailIds.some((id) => db.get(balance, year, id));
}

/** Adds one record's balances to another's, whose lines it now has. */
export function moveBalance(db: Database, fromId: number, toId: number): void {
  db.run(
    `INSERT INTO recordBalance (year, detailId, accountId, debit, credit, currencyBalance)
       SELECT year, ?, accountId, debit, credit, currencyBalance FROM recordBalance WHERE detailId = ?
     ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit,
       currencyBalance = currencyBalance + excluded.currencyBalance`,
    toId,
    fromId,
  );
  db.run('DELETE FROM recordBalance WHERE detailId = ?', fromId);
}

/** Adds one account's sums to another's, whose lines it now has. */
export function moveAccountSums(db: Database, from: Account, to: Account): void {
  db.run(
    `INSERT INTO accountSum SELECT year, ?, projectId, period, stage, debit, credit FROM accountSum WHERE accountId = ?
     ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit`,
    to.id,
    from.id,
  );
  db.run('DELETE FROM accountSum WHERE accountId = ?', from.id);
  db.run(
    `INSERT INTO recordBalance (year, detailId, accountId, debit, credit, currencyBalance)
       SELECT year, detailId, ?, debit, credit, currencyBalance FROM recordBalance WHERE accountId = ?
     ON CONFLICT DO UPDATE SET debit = debit + excluded.debit, credit = credit + excluded.credit,
       currencyBalance = currencyBalance + excluded.currencyBalance`,
    to.id,
    from.id,
  );
  db.run('DELETE FROM recordBalance WHERE accountId = ?', from.id);
  // One of the two accounts may count in the records' own balances and the other not.
  sumOwnBalances(db);
}

/** Books many documents at once: the summaries are counted when all are written. */
export function bookInBulk<T>(db: Database, work: () => T): T {
  return db.transaction(() => {
    inBulk.add(db);
    try {
      const result = work();
      rebuildSums(db);
      return result;
    } finally {
      inBulk.delete(db);
    }
  });
}

const sides = `
  sum(CASE line.type WHEN ${TransactionType.Debit} THEN line.amount ELSE 0 END) AS debit,
  sum(CASE line.type WHEN ${TransactionType.Credit} THEN line.amount ELSE 0 END) AS credit`;
const balances = `${sides},
  sum(CASE line.type WHEN ${TransactionType.Debit} THEN line.currencyAmount ELSE -line.currencyAmount END) AS currencyBalance
  FROM journalLine AS line JOIN document ON document.id = line.documentId JOIN account ON account.id = line.accountId
  WHERE line.detailId > 0 AND document.stage <> ${Stage.ClosingPermanentAccounts}`;

/** What the summaries must hold, counted from the journal's lines. */
const counted = [
  {
    table: 'accountSum',
    columns: 'year, accountId, projectId, period, stage, debit, credit',
    select: `SELECT document.year, line.accountId, line.projectId, temp.period.start, document.stage, ${sides}
      FROM journalLine AS line JOIN document ON document.id = line.documentId
      JOIN temp.period ON temp.period.day = document.dateTime
      GROUP BY 1, 2, 3, 4, 5`,
  },
  {
    table: 'recordBalance',
    columns: 'year, detailId, accountId, debit, credit, currencyBalance',
    select: `SELECT document.year, line.detailId, line.accountId, ${balances} GROUP BY 1, 2, 3
      UNION ALL SELECT document.year, line.detailId, 0, ${balances} AND ${isOwnBalance} GROUP BY 1, 2`,
  },
  { table: 'journalDay', columns: 'year, dateTime, isManual, lines', select: linesByDay, used: 'lines <> 0' },
];

/** Counts the summaries anew from the lines and answers how many of their rows were wrong before. */
export const rebuildSums = (db: Database) => recount(db, true);

/** How many rows of the summaries differ from the lines. */
export const wrongSums = (db: Database) => recount(db, false);

function recount(db: Database, mend: boolean): number {
  return db.transaction(() => {
    db.exec('CREATE TEMP TABLE period (day TEXT PRIMARY KEY, start TEXT NOT NULL) WITHOUT ROWID');
    for (const { date } of db.all<{ date: string }>('SELECT DISTINCT dateTime AS date FROM document')) {
      db.run('INSERT INTO temp.period VALUES (?, ?)', date, periodOf(date));
    }
    let wrong = 0;
    // A sum that came back to zero counts like a missing one.
    for (const { table, columns, select, used = 'debit <> 0 OR credit <> 0' } of counted) {
      db.exec(`CREATE TEMP TABLE fresh AS SELECT * FROM ${table} LIMIT 0; INSERT INTO fresh (${columns}) ${select}`);
      const without = (a: string, b: string) =>
        `SELECT count(*) AS rows FROM (
           SELECT ${columns} FROM ${a} WHERE ${used} EXCEPT SELECT ${columns} FROM ${b} WHERE ${used})`;
      const missing = db.get<{ rows: number }>(without('temp.fresh', table))!.rows;
      const surplus = db.get<{ rows: number }>(without(table, 'temp.fresh'))!.rows;
      wrong += Math.max(missing, surplus);
      if (mend) db.exec(`DELETE FROM ${table}; INSERT INTO ${table} (${columns}) SELECT ${columns} FROM temp.fresh`);
      db.exec('DROP TABLE temp.fresh');
    }
    db.exec('DROP TABLE temp.period');
    return wrong;
  });
}
