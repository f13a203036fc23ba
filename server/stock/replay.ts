import { groupBy } from '../../common/group-by';
import { settled } from '../../common/quantities';
import { refuse } from '../http/refusal';
import { documentsOf, restate } from '../ledger/posting';
import type { BusinessInfo, YearInfo } from '../store/book';
import type { Database } from '../store/database';
import { costMove, emptyShelf } from './costing';
import { storedLayers } from './layers';
import { linesOfMove } from './move-lines';
import {
  byPlace,
  costedAlike,
  moveBefore,
  movesFrom,
  type Place,
  type Shelf,
  type StockMove,
  writeCosted,
} from './moves';
import { type Change, sumShelf } from './sums';

/** The open year of a business with its methods, as the context of every call has it. */
export interface StockBooks {
  db: Database;
  business: BusinessInfo;
  year: YearInfo;
  user?: { id: number };
  /** The language of the refusals that name products and serial numbers. */
  language?: 'fa' | 'en';
  /** The call's address, which tells whether its user can be asked. */
  query?: Record<string, string | undefined>;
  /** Whether the warehouses may fall short by what is written: they just begin, so nobody could mend what they lack. */
  startsWarehouses?: boolean;
}

/** Costs a shelf's moves anew from a place on. Answers them as they are now, and those whose cost is another. */
export function replay({ db, year }: StockBooks, shelf: Shelf, from: Place) {
  const following = storedLayers(db, year.inventoryMethod);
  const before = moveBefore(db, shelf, from);
  const recosted: StockMove[] = [];
  const moves = movesFrom(db, shelf, from);
  moves.forEach((move, place) => {
    const costed = costMove(moves[place - 1] ?? before ?? emptyShelf, move, year.inventoryMethod, following);
    if (costedAlike(costed, move)) return;
    // Beyond this size no database answers values as numbers. A dear piece is enough, once many are sold before they
    // come.
    const values = [costed.cost, costed.correction, costed.valueAfter];
    refuse(!values.every(Number.isSafeInteger) && 'Amounts-Too-Large');
    if (costed.cost !== move.cost || costed.correction !== move.correction) recosted.push(move);
    // The costs are written at once: later moves find their layers in the table.
    writeCosted(db, move.id, Object.assign(move, costed));
  });
  return { before, moves, recosted };
}

/** Areas enter here what they show of a move's cost elsewhere: it has changed, and its document with it. */
export const moveRestated: ((books: StockBooks, move: StockMove) => void)[] = [];

/** Brings the lines that moves have in their records' documents up to their costs. */
export function restateMoves(books: StockBooks, moves: StockMove[]): void {
  const { db, business, language } = books;
  for (const [sourceId, ofSource] of groupBy(moves, (move) => move.sourceId)) {
    // The opening balance comes first and costs what it says, under every method, so its lines stay.
    if (sourceId === 0) continue;
    const booked = ofSource.map((move) => ({ id: move.id, lines: linesOfMove(db, business, move) }));
    restate(db, documentsOf(db, sourceId)[0], booked, language);
    ofSource.forEach((move) => moveRestated.forEach((listener) => listener(books, move)));
  }
}

/**
 * Follows up what one record changed on a shelf: costs, the documents of later records, and the sums. Answers the first
 * day at whose end it lowered the stock to below zero.
 */
export function followChanges(books: StockBooks, changes: Change[]): string | undefined {
  const [{ move: first }] = changes.sort((a, b) => byPlace(a.move, b.move));
  const { before, moves, recosted } = replay(books, first, first);
  restateMoves(
    books,
    recosted.filter(({ sourceId }) => sourceId !== first.sourceId),
  );
  sumShelf(books.db, first, changes, moves.at(-1) ?? before);

  const dayEnds = new Map(moves.map(({ date, quantityAfter }) => [date, quantityAfter]));
  let quantity = before?.quantityAfter ?? 0;
  let changed = 0;
  let next = 0;
  return [...new Set([...dayEnds.keys(), ...changes.map(({ move }) => move.date)])].sort().find((day) => {
    quantity = dayEnds.get(day) ?? quantity;
    for (; changes[next]?.move.date === day; next++) changed += changes[next].times * changes[next].move.quantity;
    return quantity < 0 && settled(changed) < 0;
  });
}
