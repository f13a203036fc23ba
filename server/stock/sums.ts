import { addReference } from '../records/references';
import { bookTables } from '../store/book';
import type { Database } from '../store/database';
import { type CalledMove, MoveKind, moveOrder, type Shelf, type Standing } from './moves';

/** The present state of each shelf, kept in the transaction that moves its stock. Lists read nothing else. */
bookTables(`
  CREATE TABLE IF NOT EXISTS stockSum (
    year INTEGER NOT NULL, warehouseId INTEGER NOT NULL, productId INTEGER NOT NULL,
    opening REAL NOT NULL, increase REAL NOT NULL, decrease REAL NOT NULL, quantity REAL NOT NULL,
    value INTEGER NOT NULL, PRIMARY KEY (year, warehouseId, productId)
  ) STRICT, WITHOUT ROWID;
`);
addReference({ targets: ['warehouse'], table: 'stockSum', column: 'warehouseId' });

/** A move that was written (1) or taken back (-1). */
export interface Change {
  move: CalledMove;
  times: 1 | -1;
}

const gathered = new WeakMap<Database, Change[]>();

/** Does some work, and adds to `changes` all that it changes in the stock, whichever records do; also when it fails. */
export function gatherChanges<R>(db: Database, changes: Change[], work: () => R): R {
  gathered.set(db, changes);
  try {
    return work();
  } finally {
    gathered.delete(db);
  }
}

/** Brings a shelf's sums up to its changes; `last` is its last move, if it still has one. */
export function sumShelf(db: Database, shelf: Shelf, changes: Change[], last: Standing | undefined): void {
  const key = [shelf.year, shelf.warehouseId, shelf.productId];
  for (const change of changes) gathered.get(db)?.push(change);
  if (!last) {
    db.run('DELETE FROM stockSum WHERE year = ? AND warehouseId = ? AND productId = ?', ...key);
    return;
  }
  const sums = { opening: 0, increase: 0, decrease: 0 };
  for (const { move, times } of changes) {
    const column = move.kind === MoveKind.Opening ? 'opening' : move.quantity > 0 ? 'increase' : 'decrease';
    sums[column] += times * Math.abs(move.quantity);
  }
  db.run(
    `INSERT INTO stockSum VALUES (?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET opening = opening + excluded.opening, increase = increase + excluded.increase,
       decrease = decrease + excluded.decrease, quantity = excluded.quantity, value = excluded.value`,
    ...key,
    sums.opening,
    sums.increase,
    sums.decrease,
    last.quantityAfter,
    last.valueAfter,
  );
}

const counted = `SELECT year, warehouseId, productId, total(quantity) FILTER (WHERE kind = ${MoveKind.Opening}) AS opening,
    total(quantity) FILTER (WHERE kind <> ${MoveKind.Opening} AND quantity > 0) AS increase,
    total(-quantity) FILTER (WHERE quantity < 0) AS decrease,
    total(quantityAfter) FILTER (WHERE isLast) AS quantity, sum(valueAfter) FILTER (WHERE isLast) AS value
  FROM (
    SELECT *, lead(id) OVER (PARTITION BY productId, year, warehouseId ORDER BY ${moveOrder}) IS NULL AS isLast
    FROM stockMove
  ) GROUP BY productId, year, warehouseId`;

/** How many rows of the sums differ from the moves, by more than answers show. */
export function wrongStockSums(db: Database): number {
  const near = ['opening', 'increase', 'decrease', 'quantity', 'value'].map(
    (column) => `abs(stored.${column} - fresh.${column}) < 0.00005`,
  );
  return db.get<{ rows: number }>(
    `SELECT count(*) AS rows FROM (${counted}) AS fresh FULL JOIN stockSum AS stored USING (year, warehouseId, productId)
     WHERE NOT ifnull(${near.join(' AND ')}, 0)`,
  )!.rows;
}

/** Counts the sums anew from the moves and answers how many of their rows were wrong before. */
export function rebuildStockSums(db: Database): number {
  return db.transaction(() => {
    const wrong = wrongStockSums(db);
    db.exec(`DELETE FROM stockSum; INSERT INTO stockSum ${counted}`);
    return wrong;
  });
}
