import { InventoryMethod } from '../../common/enums';
import { round } from '../../common/money';
import { settled } from '../../common/quantities';
import { theBooks } from '../kinds/warehouse';
import { type CalledMove, type Costed, MoveKind, type Standing } from './moves';

/** Some pieces and what they are worth together. */
export interface Goods {
  quantity: number;
  value: number;
}

/** The goods that are left of one move. */
export interface Layer extends Goods {
  id: number;
}

/** Finds the layer that is taken once that of the given move is used up. */
export type Following = (layerId: number) => Layer | undefined;

export const emptyShelf: Standing = {
  quantityAfter: 0,
  valueAfter: 0,
  layerId: 0,
  layerQuantity: 0,
  layerValue: 0,
  lastCost: null,
  saleCost: null,
};
const noLayer: Layer = { id: 0, quantity: 0, value: 0 };

export const layerOf = ({ layerId, layerQuantity, layerValue }: Standing): Layer => ({
  id: layerId,
  quantity: layerQuantity,
  value: layerValue,
});
const withLayer = ({ id, quantity, value }: Layer) => ({ layerId: id, layerQuantity: quantity, layerValue: value });

/** The value of so many of the goods, or of all: the last piece takes what is left of the value. */
function partOf(goods: Goods, quantity: number): Goods {
  if (settled(goods.quantity - quantity) <= 0) return goods;
  return { quantity, value: round((goods.value * quantity) / goods.quantity) };
}

/**
 * Takes pieces from the layers: a part of each that is touched, and how many no layer covers. `exact` is what they are
 * worth before any rounding.
 */
export function take(before: Standing, wanted: number, following: Following) {
  const parts: Goods[] = [];
  let exact = 0;
  let { quantityAfter: quantity, valueAfter: value } = before;
  let layer = layerOf(before);
  while (wanted > 0 && quantity > 0) {
    // The last layer is all that is left, whatever traces the others have dropped.
    if (layer.quantity === 0 || settled(quantity - layer.quantity) <= 0) layer = { id: layer.id, quantity, value };
    const part = partOf(layer, wanted);
    parts.push({ quantity: part.quantity, value: part.value });
    exact += (layer.value * part.quantity) / layer.quantity;
    wanted = settled(wanted - part.quantity);
    quantity = settled(quantity - part.quantity);
    value -= part.value;
    if (part !== layer)
      layer = { id: layer.id, quantity: layer.quantity - part.quantity, value: layer.value - part.value };
    else layer = (quantity > 0 && following(layer.id)) || noLayer;
  }
  return { parts, exact, short: wanted, layer, left: quantity };
}

/** What one piece costs that no layer tells: what came or went for nothing says nothing of it. */
const usualCost = ({ lastCost }: Standing, { purchaseCost }: CalledMove) => lastCost || purchaseCost;

/** What a move costs and how it leaves its shelf. That depends only on the moves before it. */
export function costMove(before: Standing, move: CalledMove, method: InventoryMethod, following: Following): Costed {
  const quantityAfter = settled(before.quantityAfter + move.quantity);
  if (move.warehouseId !== theBooks) return { ...emptyShelf, cost: 0, correction: 0, quantityAfter };
  return move.quantity > 0 ? costIn(before, move, method) : costOut(before, move, following);
}

function costOut(before: Standing, move: CalledMove, following: Following): Costed {
  const { parts, exact, short, layer, left } = take(before, -move.quantity, following);
  const covered = parts.reduce((sum, { value }) => sum + value, 0);
  const uncovered = short * usualCost(before, move);
  const cost = covered + round(uncovered);
  return {
    cost,
    correction: 0,
    quantityAfter: settled(left - short),
    valueAfter: before.valueAfter - cost,
    ...withLayer(layer),
    lastCost: before.lastCost,
    // By the rounded cost of one screw a box of them would come back for a multiple.
    saleCost: move.kind === MoveKind.Sale ? (exact + uncovered) / -move.quantity : before.saleCost,
  };
}

function costIn(before: Standing, move: CalledMove, method: InventoryMethod): Costed {
  const { quantity } = move;
  const isReturn = move.kind === MoveKind.SalesReturn;
  const price = isReturn ? before.saleCost || usualCost(before, move) : move.amount / quantity;
  const cost = isReturn ? round(quantity * price) : move.amount;
  // Goods that come in first make good what left before there was any.
  const hole = { quantity: -before.quantityAfter, value: -before.valueAfter };
  const correction =
    hole.quantity > 0 ? partOf({ quantity, value: cost }, hole.quantity).value - partOf(hole, quantity).value : 0;
  const all = { quantity: settled(before.quantityAfter + quantity), value: before.valueAfter + cost - correction };

  let layer = layerOf(before);
  if (all.quantity <= 0) layer = noLayer;
  else if (before.quantityAfter <= 0 || method === InventoryMethod.Average) layer = { id: move.id, ...all };
  else if (method === InventoryMethod.LIFO) layer = { id: move.id, quantity, value: cost };
  return {
    cost,
    correction,
    quantityAfter: all.quantity,
    valueAfter: all.value,
    ...withLayer(layer),
    lastCost: price,
    saleCost: before.saleCost,
  };
}
