import { WarehouseReceiptType } from '../../common/enums';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { theBooks } from '../kinds/warehouse';
import { addReference } from '../records/references';
import { bookTables, type BusinessInfo } from '../store/book';
import type { Database } from '../store/database';

/** The reasons for which goods come or go. Their numbers are stored: never renumber them. */
export enum MoveKind {
  Opening = 1,
  Bill,
  Sale,
  SalesReturn,
  PurchaseReturn,
  Wastage,
  /** A stock taking found more than the books show, or with the next one less. */
  Surplus,
  Shortage,
  // Transfers go only between warehouses: the books know nothing of them.
  TransferIn,
  TransferOut,
  Production,
  Consumption,
}

/** The move that a warehouse receipt of each type makes in its own warehouse, and its invoice in the books. */
export const moveKinds: Record<WarehouseReceiptType, MoveKind> = {
  [WarehouseReceiptType.OpeningBalance]: MoveKind.Opening,
  [WarehouseReceiptType.Purchase]: MoveKind.Bill,
  [WarehouseReceiptType.Production]: MoveKind.Production,
  [WarehouseReceiptType.SalesReturn]: MoveKind.SalesReturn,
  [WarehouseReceiptType.Sales]: MoveKind.Sale,
  [WarehouseReceiptType.PurchaseReturn]: MoveKind.PurchaseReturn,
  [WarehouseReceiptType.Wastage]: MoveKind.Wastage,
  [WarehouseReceiptType.Consumption]: MoveKind.Consumption,
  [WarehouseReceiptType.Transfer]: MoveKind.TransferOut,
};

const { Opening, Bill, SalesReturn, Surplus, TransferIn, Production } = MoveKind;
export const comesIn = (kind: MoveKind) => [Opening, Bill, SalesReturn, Surplus, TransferIn, Production].includes(kind);

/** SQL: the moves that tell what a product was bought at, in whatever year. */
const ofPurchases = `warehouseId = ${theBooks} AND kind <= ${MoveKind.Bill}`;

/** SQL: the moves of the pieces that counts have missed. */
export const isMissed = `warehouseId = ${theBooks} AND kind = ${MoveKind.Shortage}`;

/** Values are whole numbers of the smallest unit of the business's currency; costs of one piece are in it too. */
bookTables(`
  CREATE TABLE IF NOT EXISTS stockMove (
    id INTEGER PRIMARY KEY, productId INTEGER NOT NULL, year INTEGER NOT NULL, warehouseId INTEGER NOT NULL,
    date TEXT NOT NULL, rank INTEGER NOT NULL, sourceId INTEGER NOT NULL, line INTEGER NOT NULL,
    kind INTEGER NOT NULL, projectId INTEGER NOT NULL, quantity REAL NOT NULL, amount INTEGER NOT NULL,
    purchaseCost REAL NOT NULL,
    cost INTEGER NOT NULL DEFAULT 0, correction INTEGER NOT NULL DEFAULT 0,
    quantityAfter REAL NOT NULL DEFAULT 0, valueAfter INTEGER NOT NULL DEFAULT 0,
    layerId INTEGER NOT NULL DEFAULT 0, layerQuantity REAL NOT NULL DEFAULT 0, layerValue INTEGER NOT NULL DEFAULT 0,
    lastCost REAL, saleCost REAL
  ) STRICT;
  CREATE UNIQUE INDEX IF NOT EXISTS moveOrder ON stockMove (productId, year, warehouseId, date, rank, sourceId, line);
  CREATE INDEX IF NOT EXISTS moveSource ON stockMove (sourceId, year);
  CREATE INDEX IF NOT EXISTS moveProject ON stockMove (projectId, year) WHERE projectId > 0;
  CREATE INDEX IF NOT EXISTS moveBought ON stockMove (productId, kind, date, sourceId, line) WHERE ${ofPurchases};
  CREATE INDEX IF NOT EXISTS moveMissed ON stockMove (productId, year) WHERE ${isMissed};
`);
addReference({ targets: ['product'], table: 'stockMove', column: 'productId' });

/** One product in one warehouse, or in the books, through one year. Each shelf has a running quantity. */
export interface Shelf {
  productId: number;
  year: number;
  warehouseId: number;
}

/** Where a move stands among those of its shelf. */
export interface Place {
  date: string;
  /** The order within a day: the opening, then bills (in a warehouse all that comes in), then the rest. */
  rank: number;
  /** The record that causes the move; 0 for the opening balance. */
  sourceId: number;
  /** The record's row, counted from 0. */
  line: number;
}

/** How a shelf stands after a move: all that costing needs to go on from there. */
export interface Standing {
  quantityAfter: number;
  valueAfter: number;
  /** The layer that is taken next: its move, and what is left of it. */
  layerId: number;
  layerQuantity: number;
  layerValue: number;
  /** The cost of one piece in the latest move in, and in the latest sale; null before the first. */
  lastCost: number | null;
  saleCost: number | null;
}

/** A move as its record calls for it. */
export interface CalledMove extends Shelf, Place {
  id: number;
  kind: MoveKind;
  projectId: number;
  /** The quantity in the main unit; below zero for goods that leave. */
  quantity: number;
  /** The value that the record gives to the goods that it brings. */
  amount: number;
  /** What the product cost to buy when the move was written. Goods that leave before any came cost as much. */
  purchaseCost: number;
}

/** The figures of a move that costing writes. */
export interface Costed extends Standing {
  /** The value that came or left; never below zero. */
  cost: number;
  /** What pieces that left before they came really cost beyond what was booked for them. */
  correction: number;
}

export type StockMove = CalledMove & Costed;

export const moveOrder = 'date, rank, sourceId, line';
const backwards = 'date DESC, rank DESC, sourceId DESC, line DESC';
const onShelf = 'FROM stockMove WHERE productId = ? AND year = ? AND warehouseId = ?';
const shelfValues = ({ productId, year, warehouseId }: Shelf) => [productId, year, warehouseId];
const placeValues = ({ date, rank, sourceId, line }: Place) => [date, rank, sourceId, line];

export const yearStart: Place = { date: '', rank: 0, sourceId: 0, line: 0 };
export const yearEnd: Place = { ...yearStart, date: '~' };

export function byPlace(a: Place, b: Place): number {
  if (a.date !== b.date) return a.date < b.date ? -1 : 1;
  return a.rank - b.rank || a.sourceId - b.sourceId || a.line - b.line;
}

/** The shelf's moves from a place on, in their order. */
export function movesFrom(db: Database, shelf: Shelf, place: Place): StockMove[] {
  const sql = `SELECT * ${onShelf} AND (${moveOrder}) >= (?, ?, ?, ?) ORDER BY ${moveOrder}`;
  return db.all(sql, ...shelfValues(shelf), ...placeValues(place));
}

export function moveBefore(db: Database, shelf: Shelf, place: Place): StockMove | undefined {
  const sql = `SELECT * ${onShelf} AND (${moveOrder}) < (?, ?, ?, ?) ORDER BY ${backwards} LIMIT 1`;
  return db.get(sql, ...shelfValues(shelf), ...placeValues(place));
}

export function nextMoveIn(db: Database, move: Shelf & Place): StockMove | undefined {
  const sql = `SELECT * ${onShelf} AND (${moveOrder}) > (?, ?, ?, ?) AND quantity > 0 ORDER BY ${moveOrder} LIMIT 1`;
  return db.get(sql, ...shelfValues(move), ...placeValues(move));
}

/**
 * SQL of what a piece of `product` costs to buy, in whole units: as on its latest bill, of whatever year. Without a bill
 * the opening balance tells, and without that the cost that was typed. `?1` is the number of whole units in one of the
 * currency.
 */
export const purchaseCost = `ifnull((
  SELECT amount / quantity FROM stockMove WHERE productId = product.id AND ${ofPurchases} AND amount > 0
  ORDER BY kind DESC, date DESC, sourceId DESC, line DESC LIMIT 1), max(product.purchaseCost, 0) * ?1)`;

export function purchaseCosts(db: Database, business: Pick<BusinessInfo, 'currency'>, productIds: number[]) {
  const rows = db.all<{ id: number; cost: number }>(
    `SELECT id, ${purchaseCost} AS cost FROM product WHERE id IN (SELECT value FROM json_each(?2))`,
    10 ** currencyPrecision(business.currency),
    JSON.stringify(productIds),
  );
  return new Map(rows.map(({ id, cost }) => [id, cost]));
}

/** The moves of a record, in the books and in the warehouses, by its rows. */
export function movesOf(db: Database, year: number, sourceId: number): StockMove[] {
  return db.all('SELECT * FROM stockMove WHERE sourceId = ? AND year = ? ORDER BY line, id', sourceId, year);
}

/** Every shelf on which something moved. */
export function shelvesOf(db: Database, year: number): Shelf[] {
  return db.all('SELECT DISTINCT productId, year, warehouseId FROM stockMove WHERE year = ?', year);
}

export function insertMove(db: Database, move: CalledMove): void {
  const { id, kind, projectId, quantity, amount, purchaseCost } = move;
  db.run(
    `INSERT INTO stockMove (productId, year, warehouseId, ${moveOrder}, id, kind, projectId, quantity, amount, purchaseCost)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ...shelfValues(move),
    ...placeValues(move),
    id,
    kind,
    projectId,
    quantity,
    amount,
    purchaseCost,
  );
}

const costedColumns = [
  ...(['cost', 'correction', 'quantityAfter', 'valueAfter'] as const),
  ...(['layerId', 'layerQuantity', 'layerValue', 'lastCost', 'saleCost'] as const),
];
const writingCosted = `UPDATE stockMove SET ${costedColumns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`;

export const costedAlike = (a: Costed, b: Costed) => costedColumns.every((column) => a[column] === b[column]);

export function writeCosted(db: Database, id: number, costed: Costed): void {
  db.run(writingCosted, ...costedColumns.map((column) => costed[column]), id);
}
