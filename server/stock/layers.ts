import { InventoryMethod } from '../../common/enums';
import { round } from '../../common/money';
import { theBooks } from '../kinds/warehouse';
import type { BusinessInfo, YearInfo } from '../store/book';
import type { Database } from '../store/database';
import { emptyShelf, type Following, type Goods, layerOf, take } from './costing';
import { moveBefore, nextMoveIn, purchaseCosts, type StockMove, yearEnd } from './moves';

/** Finds layers among the stored moves: for FIFO the next move in, for LIFO the layer that lay on top before. */
export function storedLayers(db: Database, method: InventoryMethod): Following {
  return (layerId) => {
    const move = db.get<StockMove>('SELECT * FROM stockMove WHERE id = ?', layerId)!;
    if (method === InventoryMethod.LIFO) return layerOf(moveBefore(db, move, move) ?? emptyShelf);
    const next = nextMoveIn(db, move);
    return next && { id: next.id, quantity: next.quantity, value: next.cost };
  };
}

function takeNow(db: Database, year: YearInfo, productId: number, quantity: number) {
  const now = moveBefore(db, { productId, year: year.number, warehouseId: theBooks }, yearEnd) ?? emptyShelf;
  return { lastCost: now.lastCost, ...take(now, quantity, storedLayers(db, year.inventoryMethod)) };
}

/** What is left of a product, layer by layer, the oldest first; values in whole units. */
export function layersLeft(db: Database, year: YearInfo, productId: number): Goods[] {
  const { parts } = takeNow(db, year, productId, Infinity);
  return year.inventoryMethod === InventoryMethod.LIFO ? parts.reverse() : parts;
}

interface OpenYear {
  db: Database;
  business: BusinessInfo;
  year: YearInfo;
}

/** What so many pieces of a product would cost if they were sold now, layer by layer, in whole units. */
export function costNow({ db, business, year }: OpenYear, productId: number, quantity: number): Goods[] {
  const { parts, short, lastCost } = takeNow(db, year, productId, quantity);
  if (short <= 0) return parts;
  const cost = lastCost || (purchaseCosts(db, business, [productId]).get(productId) ?? 0);
  return [...parts, { quantity: short, value: round(short * cost) }];
}

/**
 * The quantity and value of every product of a warehouse, or of the books, at the end of a day; by product. With
 * `productIds`, only of those.
 */
export function stockAt(
  db: Database,
  year: number,
  day: string,
  warehouseId = theBooks,
  productIds: number[] | null = null,
): Map<number, Goods> {
  const rows = db.all<Goods & { productId: number }>(
    `SELECT move.productId, quantityAfter AS quantity, valueAfter AS value FROM stockSum AS shelf
     JOIN stockMove AS move ON move.id = (
       SELECT id FROM stockMove WHERE productId = shelf.productId AND year = ?1 AND warehouseId = ?2 AND date <= ?3
       ORDER BY date DESC, rank DESC, sourceId DESC, line DESC LIMIT 1)
     WHERE shelf.year = ?1 AND shelf.warehouseId = ?2
       AND (?4 IS NULL OR shelf.productId IN (SELECT value FROM json_each(?4)))`,
    year,
    warehouseId,
    day,
    productIds && JSON.stringify(productIds),
  );
  return new Map(rows.map(({ productId, quantity, value }) => [productId, { quantity, value }]));
}
