import { bookTables } from '../store/book';
import type { Database } from '../store/database';
import { groupBy } from '../../common/group-by';
import { numberedPieces, piecesInUnit } from '../../common/quantities';
import { theBooks } from '../kinds/warehouse';
import { isMissed, MoveKind, moveOrder } from './moves';

/** The serial numbers that come (1) or leave (-1) with a move of the books. They have no part in cost. */
bookTables(`
  CREATE TABLE IF NOT EXISTS stockSerial (
    moveId INTEGER NOT NULL REFERENCES stockMove (id) ON DELETE CASCADE, year INTEGER NOT NULL,
    productId INTEGER NOT NULL, serial TEXT NOT NULL, change INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS serialMove ON stockSerial (moveId);
  CREATE INDEX IF NOT EXISTS serialProduct ON stockSerial (year, productId, serial);
  DROP INDEX IF EXISTS serialText;
  CREATE INDEX IF NOT EXISTS serialSpelling ON stockSerial (serial COLLATE NOCASE, productId);
`);

export interface Serial {
  productId: number;
  serial: string;
}

/**
 * A product's serial number as it is spelled already: FL105 and fl105 are one piece. Where both are stored from before,
 * each stays itself.
 */
export function knownSpelling(db: Database, { productId, serial }: Serial): string {
  const sql = `SELECT productId, serial FROM stockSerial WHERE serial = ? COLLATE NOCASE AND productId = ?
    ORDER BY serial <> ? LIMIT 1`;
  return db.get<Serial>(sql, serial, productId, serial)?.serial ?? serial;
}

/** SQL: the customer or vendor whom the document of a record names first. */
const contactOf = (sourceId: string) => `(
  SELECT contact.id FROM document JOIN journalLine ON documentId = document.id JOIN contact ON contact.id = detailId
  WHERE document.sourceId = ${sourceId} ORDER BY journalLine.id LIMIT 1)`;

/**
 * SQL for the ways of the serial numbers that a condition on `s` picks: each step with the one before and after it. What a
 * count has missed and leaves all the same (`leavesAsFound`) was found meanwhile, as a piece whose number nobody knew. The
 * only bill of a piece that had left before is mostly the bill of that piece, entered late or given a later day, and no
 * step. It is one where whoever had bought the piece sells it back. What is stored after the bill tells as much, too; but
 * nothing that a new record (`isNew`) says itself.
 */
export const serialSteps = (condition: string, isNew = false) => `
  SELECT productId, serial, kind, change, lag(change) OVER way AS before, lead(change) OVER way AS after,
    change < 0 AND lag(kind) OVER way = ${MoveKind.Shortage} AS leavesAsFound FROM (
    SELECT * FROM (
      SELECT s.year, s.productId, serial, kind, change, ${moveOrder}, sourceId AS broughtBy,
        lag(change) OVER way AS last, lead(change) OVER way AS next, sum(kind = ${MoveKind.Bill}) OVER way AS bills,
        first_value(change) OVER way AS first, first_value(iif(kind = ${MoveKind.Sale}, sourceId, 0)) OVER way AS soldBy
      FROM stockSerial AS s JOIN stockMove ON stockMove.id = moveId WHERE ${condition}
      WINDOW way AS (PARTITION BY s.year, s.productId, serial ORDER BY ${moveOrder})
    ) WHERE CASE
      WHEN kind <> ${MoveKind.Bill} OR bills > 1 OR first > 0 THEN 1
      WHEN last > 0 THEN 0
      ${isNew ? '' : 'WHEN next IS NOT NULL THEN next < 0'}
      ELSE ${contactOf('soldBy')} = ${contactOf('broughtBy')} END
  ) WINDOW way AS (PARTITION BY year, productId, serial ORDER BY ${moveOrder})`;

/** The serial numbers that a record brings or takes; those of the opening balance have the source 0. */
export function serialsOf(db: Database, year: number, sourceId: number): Serial[] {
  return db.all(
    `SELECT s.productId, serial FROM stockMove JOIN stockSerial AS s ON moveId = stockMove.id
     WHERE sourceId = ? AND stockMove.year = ? ORDER BY line, s.rowid`,
    sourceId,
    year,
  );
}

/** SQL: the latest year in which a product's serial number has moved. It is sought as the index holds it, in any case. */
const latestYear = (productId: string, serial: string, within: string) => `(
  SELECT max(year) FROM stockSerial AS moved WHERE moved.serial = ${serial} COLLATE NOCASE AND moved.serial = ${serial}
    AND moved.productId = ${productId} AND moved.year ${within})`;

/** Whether a serial number leaves without having come since it left in an earlier year. */
function leavesAgain(db: Database, year: number, { productId, serial }: Serial): boolean {
  const stepsOf = (years: string) => serialSteps(`s.productId = ?1 AND serial = ?2 AND s.year = ${years}`);
  const sql = `SELECT 1 FROM (${stepsOf('?3')}) WHERE change < 0 AND before IS NULL
    AND -1 = (SELECT change FROM (${stepsOf(latestYear('?1', '?2', '< ?3'))}) WHERE after IS NULL)`;
  return !!db.get(sql, productId, serial, year);
}

/**
 * Those of a record's serial numbers that come in while they are in stock, or leave twice; `old` are those it had. One that
 * leaves is in doubt where the piece may have been bought back. One that a count has missed may leave for a piece in stock
 * that has no number.
 */
export function doubledSerials(db: Database, year: number, serials: (Serial & { change: number })[], old: Serial[]) {
  const had = new Set(old.map(({ productId, serial }) => `${productId} ${serial}`));
  const doubled = [...old, ...serials].flatMap(({ productId, serial }) => {
    const find = (isNew: boolean) => {
      const steps = serialSteps('s.year = ? AND s.productId = ? AND serial = ?', isNew);
      const sql = `SELECT productId, serial, change, leavesAsFound, after FROM (${steps})
        WHERE change = before ORDER BY leavesAsFound`;
      type Step = Serial & { change: number; leavesAsFound: 0 | 1; after: number | null };
      return db.get<Step>(sql, year, productId, serial);
    };
    const isNew = !had.has(`${productId} ${serial}`);
    const found = find(isNew);
    // Once it has come back, the piece is known again by its number.
    const isLeaving = isNew && found?.after === null;
    if (found?.leavesAsFound && (!isLeaving || serialsBeyondPieces(db, year, productId) <= 0)) return [];
    return found ? { ...found, isInDoubt: found.change < 0 && !find(false) } : [];
  });
  const again = serials.filter(
    (one) => one.change < 0 && !had.has(`${one.productId} ${one.serial}`) && leavesAgain(db, year, one),
  );
  return [...doubled, ...again.map((one) => ({ ...one, isInDoubt: true }))];
}

const inStock = (condition: string) =>
  `SELECT productId, serial FROM (${serialSteps(condition)}) WHERE change > 0 AND after IS NULL`;

/** The serial numbers that are in stock: of one product, or of all. */
export function serialsInStock(db: Database, year: number, productId?: number): Serial[] {
  if (productId === undefined) return db.all(inStock('s.year = ?'), year);
  return db.all(inStock('s.year = ? AND s.productId = ?'), year, productId);
}

/**
 * The serial numbers that come back with the pieces that a count has found: all that were missed before, once counts have
 * found as many. Which piece is which can't be told before that.
 */
export function foundSerials(
  db: Database,
  year: number,
  { id: productId, ...units }: Parameters<typeof piecesInUnit>[0] & { id: number },
  found: { pieces: number; day: string; countId: number },
): string[] {
  const { pieces, day, countId } = found;
  const missed = missedSerials(db, year, productId, day, countId);
  const steps = serialSteps('s.year = ? AND s.productId = ?');
  const sql = `SELECT count(*) AS known FROM (${steps}) WHERE leavesAsFound`;
  if (missed.length <= pieces - db.get<{ known: number }>(sql, year, productId)!.known) return missed;
  const earlier = db.all<{ quantity: number; numbered: number }>(
    `SELECT quantity, (SELECT count(*) FROM stockSerial WHERE moveId = stockMove.id) AS numbered FROM stockMove
     WHERE year <= ?1 AND productId = ?2 AND warehouseId = ${theBooks} AND kind = ${MoveKind.Surplus}
       AND (date, sourceId) < (?3, ?4) AND (date, sourceId) > (
         SELECT date, sourceId FROM stockSerial AS s JOIN stockMove AS lost ON lost.id = moveId
         WHERE s.year IN (${yearsUntil}) AND s.productId = ?2 AND kind = ${MoveKind.Shortage}
           AND serial IN (SELECT value FROM json_each(?5)) ORDER BY date, sourceId LIMIT 1)`,
    year,
    productId,
    day,
    countId,
    JSON.stringify(missed),
  );
  const unnumbered = earlier.reduce(
    (sum, { quantity, numbered }) => sum + numberedPieces(quantity, piecesInUnit(units)) - numbered,
    0,
  );
  // Pieces that were found without their numbers may have left since.
  const room = pieces + Math.min(unnumbered, -serialsBeyondPieces(db, year, productId));
  return missed.length <= room ? missed : [];
}

/** SQL: the numbers of the years up to a given one. */
const yearsUntil = 'SELECT number FROM financialYear WHERE number <= ?1';

/**
 * The serial numbers of a product that were missed in counts before the given one, also in earlier years, and have not come
 * back since.
 */
function missedSerials(db: Database, year: number, productId: number, day: string, countId: number): string[] {
  const missed = (steps: string) => `SELECT serial FROM (${steps}) WHERE kind = ${MoveKind.Shortage} AND after IS NULL`;
  const ofProduct = `s.year IN (${yearsUntil}) AND s.productId = ?2 AND s.year = ${latestYear('?2', 's.serial', '<= ?1')}`;
  const before = serialSteps(`${ofProduct} AND (date, sourceId) < (?3, ?4)`);
  const sql = `${missed(serialSteps(ofProduct))} INTERSECT ${missed(before)}`;
  return db.all<Serial>(sql, year, productId, day, countId).map(({ serial }) => serial);
}

/** By how many a product's serial numbers in stock outnumber its pieces; below zero where pieces have none. */
export function serialsBeyondPieces(db: Database, year: number, productId: number): number {
  const held = db.get<{ quantity: number; factor: number }>(
    `SELECT quantity, iif(subUnit <> '', conversionFactor, 1) AS factor
     FROM stockSum JOIN product ON product.id = productId WHERE year = ? AND warehouseId = ${theBooks} AND productId = ?`,
    year,
    productId,
  );
  const pieces = held ? numberedPieces(Math.max(held.quantity, 0), held.factor) : 0;
  return serialsInStock(db, year, productId).length - pieces;
}

/**
 * How many serial numbers of each product stay in stock although counts have missed their pieces, and the latest count
 * that named none. It may do so while there are pieces without numbers; if those never came, what it missed had a number.
 */
export function unnamedLosses(db: Database, year: number, productIds: number[]) {
  const missed = db.all<{ productId: number; countId: number; quantity: number; factor: number; named: number }>(
    `SELECT productId, sourceId AS countId, quantity, iif(subUnit <> '', conversionFactor, 1) AS factor,
       (SELECT count(*) FROM stockSerial WHERE moveId = stockMove.id) AS named
     FROM stockMove INDEXED BY moveMissed JOIN product ON product.id = productId
     WHERE productId IN (SELECT value FROM json_each(?)) AND year = ? AND ${isMissed} ORDER BY ${moveOrder}`,
    JSON.stringify(productIds),
    year,
  );
  const losses = new Map<number, { numbers: number; countId: number }>();
  for (const [productId, moves] of groupBy(missed, (move) => move.productId)) {
    const [{ factor }] = moves;
    const piecesOf = (rows: { quantity: number }[]) =>
      rows.reduce((sum, { quantity }) => sum + numberedPieces(quantity, factor), 0);
    const unnamed = moves.findLast((move) => piecesOf([move]) + move.named < 0);
    if (!unnamed) continue;
    const came = db.all<{ quantity: number }>(
      `SELECT quantity FROM stockMove WHERE productId = ? AND year = ? AND warehouseId = ${theBooks} AND quantity > 0`,
      productId,
      year,
    );
    const { length } = serialsInStock(db, year, productId);
    const numbers = length - Math.max(piecesOf([...came, ...moves]), 0);
    if (numbers > 0) losses.set(productId, { numbers, countId: unnamed.countId });
  }
  return losses;
}

/** The product that has a serial number in stock, else the latest that had it; 0 for none. */
export function productOfSerial(db: Database, year: number, serial: string): number {
  const isMeant = 'serial = ? COLLATE NOCASE';
  const inStockNow = `${inStock(`+s.year = ? AND ${isMeant}`)} ORDER BY serial <> ?`;
  const everHeld = `SELECT productId FROM stockSerial WHERE ${isMeant} ORDER BY serial <> ?, moveId DESC`;
  const found = db.get<Serial>(inStockNow, year, serial, serial) ?? db.get<Serial>(everHeld, serial, serial);
  return found?.productId ?? 0;
}
