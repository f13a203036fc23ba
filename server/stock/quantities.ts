import { exact, quantityDifference } from '../../common/quantities';
import { stockAt } from './layers';
import { movesOf } from './moves';
import type { StockBooks } from './replay';

/**
 * The quantities in a warehouse now by product, as if the records `apart` weren't there. Products that never came there
 * are missing.
 */
export function quantitiesIn(
  { db, year }: StockBooks,
  warehouseId: number,
  productIds: number[],
  apart: number[] = [],
): Map<number, number> {
  const rows = db.all<{ productId: number; quantity: number }>(
    `SELECT productId, quantity FROM stockSum
     WHERE year = ? AND warehouseId = ? AND productId IN (SELECT value FROM json_each(?))`,
    year.number,
    warehouseId,
    JSON.stringify(productIds),
  );
  const held = new Map(rows.map(({ productId, quantity }) => [productId, quantity]));
  for (const move of apart.flatMap((id) => movesOf(db, year.number, id))) {
    if (move.warehouseId === warehouseId && held.has(move.productId)) {
      held.set(move.productId, held.get(move.productId)! - move.quantity);
    }
  }
  return new Map([...held].map(([productId, quantity]) => [productId, exact(quantity)]));
}

/** The quantities in a warehouse at the end of a day by product: of some products, or of all that were there. */
export function quantitiesOn(
  { db, year }: StockBooks,
  warehouseId: number,
  day: string,
  productIds?: number[],
): Map<number, number> {
  const stock = stockAt(db, year.number, day, warehouseId, productIds);
  return new Map([...stock].map(([productId, { quantity }]) => [productId, exact(quantity)]));
}

/**
 * Takes goods from those that are `held`, and answers how many. Who types the quantity that is shown takes all that is
 * there, though that may be a trace more or less. `factor` is that of the unit in which it was typed.
 */
export function take(held: Map<number, number>, productId: number, typed: number, factor: number): number {
  const all = held.get(productId) ?? 0;
  const quantity = all > 0 && !quantityDifference(typed, all, factor) ? all : typed;
  held.set(productId, all - quantity);
  return quantity;
}
