import { AccountType, CheckStatus, DocumentType } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { spread } from '../../../common/money';
import { settled } from '../../../common/quantities';
import { accountOf } from '../../kinds/account';
import { theBooks } from '../../kinds/warehouse';
import type { Goods } from '../../stock/costing';
import { layersLeft } from '../../stock/layers';
import { MoveKind } from '../../stock/moves';
import { serialsInStock } from '../../stock/serials';
import type { Move } from '../../stock/stock';
import { nextId, type YearInfo } from '../../store/book';
import { amountOf } from '../../store/units';
import { check } from '../treasury/check';
import { type BookScope, sentence } from '../treasury/money-lines';
import { defaultWarehouseId } from '../warehouse/receipt-store';
import { type Balance, linesFor } from './balances';
import { postOpening } from './opening-document';

/** Opens the scope's year with what the one before has left: its balances, its stock and its open cheques. */
export function carryOver(scope: BookScope, before: YearInfo, balances: Balance[]): void {
  const inventory = accountOf(scope.db, AccountType.Inventory);
  const copies = copyChecks(scope, before);
  const lines = linesFor(
    scope,
    balances.filter(({ accountId }) => accountId !== inventory),
  ).map((line) => {
    const copy = copies.get(line.checkId!);
    return copy ? { ...line, checkId: copy.id, description: sentence(scope, 'Check-Named', copy.number) } : line;
  });
  const moves = stockLeft(scope, before);
  if (lines.length > 0 || moves.length > 0) postOpening(scope, { lines, moves });
}

/** Copies the open cheques into the new year, and answers the copies by the ids of the originals. */
function copyChecks(scope: BookScope, before: YearInfo) {
  const { db, year, user } = scope;
  const open = db.all<{ id: number }>(
    'SELECT id FROM "check" WHERE year = ? AND status IN (?, ?) ORDER BY id',
    before.number,
    CheckStatus.Normal,
    CheckStatus.Deposited,
  );
  const rows = check.rows(
    scope,
    open.map(({ id }) => id),
  );
  return new Map(
    open.map(({ id }) => {
      const row = rows.get(id)!;
      const copy = {
        ...row,
        id: nextId(db),
        firstId: row.firstId || id,
        year: year.number,
        sourceType: DocumentType.Opening,
        sourceId: 0,
      };
      check.write(db, copy, user.id);
      return [id, copy];
    }),
  );
}

interface Held {
  warehouseId: number;
  quantity: number;
}

/**
 * The stock that the year before has left: a move for each layer of cost, the oldest first, and each warehouse in which
 * it lies.
 */
function stockLeft({ db, business, year }: BookScope, before: YearInfo): Move[] {
  const shelves = db.all<Held & { productId: number }>(
    `SELECT productId, warehouseId, quantity FROM stockSum
       JOIN product ON product.id = productId LEFT JOIN warehouse ON warehouse.id = warehouseId
     WHERE year = ? AND quantity > 0 ORDER BY product.code, warehouse.code`,
    before.number,
  );
  const serials = groupBy(serialsInStock(db, before.number), ({ productId }) => productId);
  const usual = year.useInventorySystem ? defaultWarehouseId(db) : 0;
  return [...groupBy(shelves, ({ productId }) => productId)].flatMap(([productId, places]) => {
    const held = before.useInventorySystem ? places.filter(({ warehouseId }) => warehouseId !== theBooks) : [];
    return dealOut(layersLeft(db, before, productId), held, usual).map(({ value, ...part }, place) => ({
      ...part,
      kind: MoveKind.Opening,
      productId,
      amount: amountOf(value, business.currency),
      serials: place === 0 ? serials.get(productId)?.map(({ serial }) => serial) : [],
    }));
  });
}

/**
 * Deals the layers out to the warehouses, one after the other, each up to what it holds; the rest lies in the usual
 * one.
 */
function dealOut(layers: Goods[], held: Held[], usual: number): (Goods & Held)[] {
  const room = [...held.map((place) => ({ ...place })), { warehouseId: usual, quantity: Infinity }];
  return layers.flatMap((layer) => {
    const parts = new Map<number, number>();
    for (let left = layer.quantity; left > 0;) {
      const [place] = room;
      const quantity = Math.min(left, place.quantity);
      parts.set(place.warehouseId, quantity + (parts.get(place.warehouseId) ?? 0));
      left = settled(left - quantity);
      if (room.length > 1 && (place.quantity = settled(place.quantity - quantity)) <= 0) room.shift();
    }
    const values = spread(layer.value, [...parts.values()]);
    return [...parts].map(([warehouseId, quantity], place) => ({ warehouseId, quantity, value: values[place] }));
  });
}
