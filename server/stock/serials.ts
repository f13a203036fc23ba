import { bookTables } from '../store/book';
import type { Database } from '../store/database';
import { numberedPieces } from '../../common/quantities';
import { theBooks } from '../kinds/warehouse';
import { MoveKind, moveOrder } from './moves';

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

/**
 * SQL for the ways of the serial numbers that a condition on `s` picks: each step with the one before and after it. A
 * piece that was sold before its bill came has gone: that bill makes the sale good, and is no step.
 */
export const serialSteps = (condition: string) => `
  SELECT productId, serial, change, lag(change) OVER way AS before, lead(change) OVER way AS after FROM (
    SELECT s.year, s.productId, serial, change, ${moveOrder},
      kind = ${MoveKind.Bill} AND lag(kind) OVER way = ${MoveKind.Sale} AND row_number() OVER way = 2 AS makesGood
    FROM stockSerial AS s JOIN stockMove ON stockMove.id = moveId WHERE ${condition}
    WINDOW way AS (PARTITION BY s.year, s.productId, serial ORDER BY ${moveOrder})
  ) WHERE NOT makesGood WINDOW way AS (PARTITION BY year, productId, serial ORDER BY ${moveOrder})`;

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

/** By how many a product's serial numbers in stock outnumber its pieces; 0 when they don't. */
export function serialsWithoutPiece(db: Database, year: number, productId: number): number {
  const held = db.get<{ quantity: number; factor: number }>(
    `SELECT quantity, iif(subUnit <> '', conversionFactor, 1) AS factor
     FROM stockSum JOIN product ON product.id = productId WHERE year = ? AND warehouseId = ${theBooks} AND productId = ?`,
    year,
    productId,
  );
  const pieces = held ? numberedPieces(Math.max(held.quantity, 0), held.factor) : 0;
  return Math.max(serialsInStock(db, year, productId).length - pieces, 0);
}

/** The product that has a serial number in stock, else the latest that had it; 0 for none. */
export function productOfSerial(db: Database, year: number, serial: string): number {
  const found =
    db.get<Serial>(inStock('+s.year = ? AND serial = ?'), year, serial) ??
    db.get<Serial>('SELECT productId FROM stockSerial WHERE serial = ? ORDER BY moveId DESC', serial);
  return found?.productId ?? 0;
}
