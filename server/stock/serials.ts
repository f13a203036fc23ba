import { bookTables } from '../store/book';
import type { Database } from '../store/database';
import { moveOrder } from './moves';

/** The serial numbers that come (1) or leave (-1) with a move of the books. They have no part in cost. */
bookTables(`
  CREATE TABLE IF NOT EXISTS stockSerial (
    moveId INTEGER NOT NULL REFERENCES stockMove (id) ON DELETE CASCADE, year INTEGER NOT NULL,
    productId INTEGER NOT NULL, serial TEXT NOT NULL, change INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS serialMove ON stockSerial (moveId);
  CREATE INDEX IF NOT EXISTS serialProduct ON stockSerial (year, productId, serial);
  CREATE INDEX IF NOT EXISTS serialText ON stockSerial (serial);
`);

export interface Serial {
  productId: number;
  serial: string;
}

/** SQL for the ways of the serial numbers that a condition on `s` picks: each step with the one before and after it. */
export const serialSteps = (condition: string) => `
  SELECT s.productId, serial, change, lag(change) OVER way AS before, lead(change) OVER way AS after
  FROM stockSerial AS s JOIN stockMove ON stockMove.id = moveId WHERE ${condition}
  WINDOW way AS (PARTITION BY s.year, s.productId, serial ORDER BY ${moveOrder})`;

/** The serial numbers that a record brings or takes; those of the opening balance have the source 0. */
export function serialsOf(db: Database, year: number, sourceId: number): Serial[] {
  return db.all(
    `SELECT s.productId, serial FROM stockMove JOIN stockSerial AS s ON moveId = stockMove.id
     WHERE sourceId = ? AND stockMove.year = ? ORDER BY line, s.rowid`,
    sourceId,
    year,
  );
}

/** The first of the serial numbers that comes in while it is in stock, or leaves twice. */
export function doubledSerial(db: Database, year: number, serials: Serial[]) {
  const steps = serialSteps('s.year = ? AND s.productId = ? AND serial = ?');
  for (const { productId, serial } of serials) {
    const sql = `SELECT serial, change FROM (${steps}) WHERE change = before`;
    const doubled = db.get<{ serial: string; change: number }>(sql, year, productId, serial);
    if (doubled) return doubled;
  }
  return null;
}

const inStock = (condition: string) =>
  `SELECT productId, serial FROM (${serialSteps(condition)}) WHERE change > 0 AND after IS NULL`;

/** The serial numbers that are in stock: of one product, or of all. */
export function serialsInStock(db: Database, year: number, productId?: number): Serial[] {
  if (productId === undefined) return db.all(inStock('s.year = ?'), year);
  return db.all(inStock('s.year = ? AND s.productId = ?'), year, productId);
}

/** The product that has a serial number in stock, else the latest that had it; 0 for none. */
export function productOfSerial(db: Database, year: number, serial: string): number {
  const found =
    db.get<Serial>(inStock('+s.year = ? AND serial = ?'), year, serial) ??
    db.get<Serial>('SELECT productId FROM stockSerial WHERE serial = ? ORDER BY moveId DESC', serial);
  return found?.productId ?? 0;
}
