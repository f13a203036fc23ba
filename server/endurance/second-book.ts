import { InventoryMethod } from '../../common/enums';
import { theBooks } from '../kinds/warehouse';
import { MoveKind, moveOrder } from '../stock/moves';
import type { YearInfo } from '../store/book';
import type { Database } from '../store/database';

interface Move {
  kind: MoveKind;
  quantity: number;
  amount: number;
  cost: number;
}

/** What the goods that moved so are worth, by heaps that nobody rounds; null while more have left than came. */
function worthOf(moves: Move[], method: InventoryMethod): number | null {
  const heaps: { quantity: number; value: number }[] = [];
  let missing = 0;
  for (const { kind, quantity, amount, cost } of moves) {
    if (quantity > 0) {
      const left = quantity - missing;
      missing = Math.max(-left, 0);
      if (left < 0.000001) continue;
      // Goods that come back cost what some sale did; in a small part of a piece, that was much rounded.
      const value = ((kind === MoveKind.SalesReturn ? cost : amount) * left) / quantity;
      const mixed = method === InventoryMethod.Average ? heaps.pop() : undefined;
      heaps.push({ quantity: left + (mixed?.quantity ?? 0), value: value + (mixed?.value ?? 0) });
      continue;
    }
    let wanted = -quantity;
    while (wanted > 0.000001 && heaps.length > 0) {
      const heap = method === InventoryMethod.FIFO ? heaps[0] : heaps.at(-1)!;
      const part = Math.min(wanted / heap.quantity, 1);
      wanted -= heap.quantity * part;
      heap.value *= 1 - part;
      heap.quantity *= 1 - part;
      if (heap.quantity < 0.000001) heaps.splice(heaps.indexOf(heap), 1);
    }
    if (wanted > 0.000001) missing += wanted;
  }
  return missing > 0 ? null : heaps.reduce((sum, { value }) => sum + value, 0);
}

/** The products whose stock the books hold at another worth than a second reckoning finds. */
export function wrongWorths(db: Database, { number, inventoryMethod }: YearInfo): string[] {
  const stored = db.all<{ productId: number; value: number }>(
    `SELECT productId, value FROM stockSum WHERE year = ? AND warehouseId = ${theBooks}`,
    number,
  );
  return stored.flatMap(({ productId, value }) => {
    const moves = db.all<Move>(
      `SELECT kind, quantity, amount, cost FROM stockMove WHERE year = ? AND warehouseId = ${theBooks} AND productId = ?
       ORDER BY ${moveOrder}`,
      number,
      productId,
    );
    const worth = worthOf(moves, inventoryMethod);
    // Each move may be rounded by a unit.
    const isSame = worth === null || Math.abs(worth - value) <= moves.length + worth / 1e9;
    return isSame ? [] : `the stock of product ${productId} is worth ${worth}, not ${value}`;
  });
}
