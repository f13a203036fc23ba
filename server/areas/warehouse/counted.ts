import { groupBy } from '../../../common/group-by';
import { settled, smallestDifference } from '../../../common/quantities';
import { madeText } from '../../../common/localization/message';
import { aroundChanges, type BusinessContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { theBooks } from '../../kinds/warehouse';
import { askFirst, textOf } from '../../records/faults';
import { MoveKind } from '../../stock/moves';
import { GoodsLacking } from '../../stock/stock';
import { type Change, gatherChanges } from '../../stock/sums';
import { listed } from '../../texts';
import { stockTaking } from './stock-taking';

/** Goods that a finished count has on one shelf. */
interface Counted {
  countId: number;
  product: string;
  number: number;
  warehouse: string;
}

const counted = `count.id AS countId, count.number, product.name AS product, warehouse.name AS warehouse`;

// Whoever changes the stock of days before a finished count may want to look first. That holds for all ways in which it
// changes, so no call puts these questions itself.
aroundChanges.push((context, body, work) => {
  const asksFirst = (Object(body) as { asksFirst?: unknown }).asksFirst || context.query['asksFirst'];
  // With the warehouses switched off, nobody can open a count.
  if (!asksFirst || !context.year?.useInventorySystem) return work();
  return context.db.inTransaction(() => {
    const changes: Change[] = [];
    const done = pointingToCounts(context, changes, () => gatherChanges(context.db, changes, work));
    const [counts, papers] = [changes.filter(isOfCount), changes.filter((change) => !isOfCount(change))];
    askFirst({ asksFirst }, () => textAbout(context, 'Counted-Already', doubledBy(context, papers)));
    askFirst({ asksFirst }, () => textAbout(context, 'Counted-Again-Later', contradictedBy(context, counts)));
    return done;
  });
});

/** Does some work, and names the counts that may have missed the goods that it finds lacking: none of a later day. */
function pointingToCounts<R>(context: BusinessContext, changes: Change[], work: () => R): R {
  try {
    return work();
  } catch (failure) {
    if (!(failure instanceof GoodsLacking)) throw failure;
    const { short } = failure;
    const lackingFrom = (shelf: string) => short!.find((move) => shelfOf(move) === shelf)?.day ?? '';
    const counts = doubledBy(context, changes, short ? lackingFrom : undefined);
    const hint = textAbout(context, 'Counted-As-Missing', counts);
    throw hint ? new Refusal(madeText(`${failure.text}\n${hint}`)) : failure;
  }
}

const isOfCount = ({ move }: Change) => [MoveKind.Surplus, MoveKind.Shortage].includes(move.kind);

const shelfOf = ({ productId, year, warehouseId }: Change['move']) => `${productId} ${year} ${warehouseId}`;
const shelvesOf = (changes: Change[]) => [...groupBy(changes, ({ move }) => shelfOf(move)).values()];

const totalOf = (changes: Change[]) =>
  settled(changes.reduce((sum, { move, times }) => sum + times * move.quantity, 0));

/**
 * Papers from before a finished count may bring more of what it has found, or take more of what it has missed. Who counted
 * goods before their paper was entered has booked them already. `lastDay` bounds the counts of a shelf.
 */
function doubledBy({ db }: BusinessContext, papers: Change[], lastDay = (_shelf: string) => '9999'): Counted[] {
  // Opening stock that names its warehouse concerns the counts there. In the books, those of all warehouses stand together.
  const opened = papers.filter(({ move }) => move.kind === MoveKind.Opening);
  const placed = opened.filter(({ move }) => move.warehouseId !== theBooks).map(({ move }) => move.productId);
  const meant = papers.filter(
    (one) => !opened.includes(one) || one.move.warehouseId !== theBooks || !placed.includes(one.move.productId),
  );
  return shelvesOf(meant).flatMap((own) => {
    const { productId, year, warehouseId } = own[0].move;
    const [first] = own.map(({ move }) => move.date).sort();
    const differences = db.all<Counted & { date: string; quantity: number }>(
      `SELECT ${counted}, date, quantity
       FROM stockMove AS move JOIN stockTaking AS count ON count.id = sourceId
         JOIN warehouse ON warehouse.id = count.warehouseId JOIN product ON product.id = productId
       WHERE productId = ? AND move.year = ? AND move.warehouseId = ? AND date BETWEEN ? AND ?`,
      productId,
      year,
      warehouseId,
      first,
      lastDay(shelfOf(own[0].move)),
    );
    return differences.filter(({ date, quantity }) => {
      // What came on the day of the count was mostly there by then; goods leave until the evening.
      const before = own.filter(({ move }) => move.date < date || (move.date === date && move.quantity > 0));
      return totalOf(before) * quantity > 0;
    });
  });
}

/**
 * What a count books is true until the next one, which has started from it. That one finds goods of which its warehouse,
 * with the earlier count changed, held another quantity before it. In the books a count stands as in its warehouse.
 */
function contradictedBy({ db }: BusinessContext, counts: Change[]): Counted[] {
  const changed = shelvesOf(counts.filter(({ move }) => move.warehouseId !== theBooks)).filter(totalOf);
  // All that a count books is of one day and warehouse.
  return [...groupBy(changed, ([{ move }]) => move.sourceId).values()].flatMap((own) => {
    const { sourceId, date, year, warehouseId } = own[0][0].move;
    return db.all<Counted>(
      `SELECT ${counted}
       FROM stockTaking AS count CROSS JOIN "stockTaking.items" AS line ON line.ownerId = count.id
         JOIN product ON product.id = productId JOIN warehouse ON warehouse.id = count.warehouseId
       WHERE count.year = ?1 AND count.warehouseId = ?2 AND finished AND finalQuantity >= 0
         AND (substr(dateTime, 1, 10), count.id) > (?3, ?4) AND productId IN (SELECT value FROM json_each(?5))
         AND abs(initialQuantity - (
           SELECT total(quantity) FROM stockMove AS move
           WHERE move.productId = line.productId AND move.year = ?1 AND move.warehouseId = ?2
             AND (date, sourceId) < (substr(dateTime, 1, 10), count.id))) >= ${smallestDifference}`,
      year,
      warehouseId,
      date,
      sourceId,
      JSON.stringify(own.map(([{ move }]) => move.productId)),
    );
  });
}

function textAbout(context: BusinessContext, key: MessageKey, found: Counted[]): string {
  if (found.length === 0) return '';
  const { language } = context;
  const count = textOf(language, 'Stock-Taking');
  const seen = stockTaking.seen(
    { ...context, year: null },
    found.map(({ countId }) => countId),
  );
  // Of a count that is closed to the member, nothing but his or her own goods is named.
  const names = found.map(({ countId, product, number, warehouse }) =>
    seen.has(countId) ? `${product} (${count} ${number} - ${warehouse})` : product,
  );
  return textOf(language, key, listed(language, [...new Set(names)], 5));
}
