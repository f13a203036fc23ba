import { settled } from '../../stock/costing';
import type { StockBooks } from '../../stock/replay';

/** Without the noise of sums, yet unrounded: a twelfth of a box must come back as a twelfth. */
export const exact = (quantity: number) => Number(settled(quantity).toPrecision(14));

/** What lies in a warehouse now, by product; those that never came there are missing. */
export function quantitiesIn({ db, year }: StockBooks, warehouseId: number, productIds: number[]): Map<number, number> {
  const rows = db.all<{ productId: number; quantity: number }>(
    `SELECT productId, quantity FROM stockSum
     WHERE year = ? AND warehouseId = ? AND productId IN (SELECT value FROM json_each(?))`,
    year.number,
    warehouseId,
    JSON.stringify(productIds),
  );
  return new Map(rows.map(({ productId, quantity }) => [productId, exact(quantity)]));
}
