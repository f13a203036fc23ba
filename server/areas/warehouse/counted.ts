import { groupBy } from '../../../common/group-by';
import { settled } from '../../../common/quantities';
import { askFirst, textOf } from '../../records/faults';
import type { ReadScope } from '../../records/fields';
import type { StockBooks } from '../../stock/replay';
import type { Change } from '../../stock/sums';
import { listed } from '../../texts';
import { stockTaking } from './stock-taking';

/** What a finished count has found beyond the stock, or missed of it, on one shelf. */
interface Difference {
  countId: number;
  date: string;
  quantity: number;
  product: string;
  number: number;
  warehouse: string;
}

/**
 * Does what a request asks for, unless its sender wants to look first: papers from before a finished count may bring more
 * of what it has found, or take more of what it has missed. Who counted goods before their paper was entered has booked
 * them already.
 */
export function askOfCounts<C extends StockBooks & ReadScope, R>(
  context: C,
  request: unknown,
  work: (context: C) => R,
): R {
  return context.db.transaction(() => {
    const changes: Change[] = [];
    const done = work({ ...context, changes });
    askFirst(request, () => findCounted(context, changes));
    return done;
  });
}

function findCounted(context: StockBooks & ReadScope, changes: Change[]): string {
  const { db, language = 'fa' } = context;
  const shelves = groupBy(changes, ({ move }) => `${move.productId} ${move.warehouseId}`);
  const doubled = [...shelves.values()].flatMap((own) => {
    const { productId, year, warehouseId } = own[0].move;
    const [first] = own.map(({ move }) => move.date).sort();
    const differences = db.all<Difference>(
      `SELECT count.id AS countId, date, quantity, product.name AS product, number, warehouse.name AS warehouse
       FROM stockMove AS move JOIN stockTaking AS count ON count.id = sourceId
         JOIN warehouse ON warehouse.id = count.warehouseId JOIN product ON product.id = productId
       WHERE productId = ? AND move.year = ? AND move.warehouseId = ? AND date >= ?`,
      productId,
      year,
      warehouseId,
      first,
    );
    return differences.filter(({ date, quantity }) => {
      // What came on the day of the count was mostly there by then; goods leave until the evening.
      const before = own.filter(({ move }) => move.date < date || (move.date === date && move.quantity > 0));
      const changed = before.reduce((sum, { move, times }) => sum + times * move.quantity, 0);
      return settled(changed) * quantity > 0;
    });
  });
  const count = textOf(language, 'Stock-Taking');
  const seen = stockTaking.seen(
    context,
    doubled.map(({ countId }) => countId),
  );
  // Of a count that is closed to the member, nothing but his or her own goods is named.
  const names = doubled.map(({ countId, product, number, warehouse }) =>
    seen.has(countId) ? `${product} (${count} ${number} - ${warehouse})` : product,
  );
  return names.length ? textOf(language, 'Counted-Already', listed(language, [...new Set(names)], 5)) : '';
}
