import type { ProductType } from '../../common/enums';
import '../../common/localization/locale';
import { madeText } from '../../common/localization/message';
import { Translator } from '../../common/localization/translator';
import { settled } from '../../common/quantities';
import { fromWireDate } from '../../common/wire-date';
import { Refusal, refuse } from '../http/refusal';
import { invoiceSetting, warehouseSetting } from '../kinds/settings';
import { isTracked } from '../kinds/tracking';
import { theBooks } from '../kinds/warehouse';
import { type Entry, type EntryLine, post, refuseOutsideYear, unpost } from '../ledger/posting';
import { askFirst, textOf } from '../records/faults';
import { nextId } from '../store/book';
import { unitsOf } from '../store/units';
import { listed } from '../texts';
import './faults';
import { linesOfMove } from './move-lines';
import {
  byPlace,
  type CalledMove,
  comesIn,
  insertMove,
  MoveKind,
  movesOf,
  purchaseCosts,
  shelvesOf,
  yearStart,
} from './moves';
import { followChanges, replay, restateMoves, type StockBooks } from './replay';
import { doubledSerials, knownSpelling, serialsOf, unnamedLosses } from './serials';
import { type Change, sumShelf } from './sums';

/** A move of stock that a row of a record causes. Rows of products that aren't tracked cause none. */
export interface Move {
  kind: MoveKind;
  productId: number;
  /** The quantity in the main unit, not below zero: the kind says whether the goods come or go. */
  quantity: number;
  /** The value of an opening, a bill or a surplus, in the business's currency. */
  amount?: number;
  /** The record's row, counted from 0; the move's place in the list, unless told. */
  row?: number;
  /** The move's project; that of the record, unless told. */
  projectId?: number;
  /** The warehouse of the move. A move of the books only shows it on its lines, as it does the description. */
  warehouseId?: number;
  description?: EntryLine['description'];
  serials?: string[];
}

/** The record whose moves are written. */
interface Source {
  sourceId: number;
  date: string;
  projectId?: number;
}

/**
 * Books a record that can move stock, as `post` does. Its moves replace those that it had, are costed, and add their
 * lines to the entry; later records whose cost changes are restated. The opening balance has no `sourceId`.
 */
export function postWithStock(books: StockBooks, entry: Entry, moves: Move[], documentId = 0): number {
  const { db, business, year } = books;
  const { sourceId = 0 } = entry;
  refuseOutsideYear(books, entry.date);
  return db.transaction(() => {
    const written = replaceMoves(books, { ...entry, sourceId }, moves, true);
    const lines = movesOf(db, year.number, sourceId).flatMap((move) => {
      if (move.warehouseId !== theBooks) return [];
      const { description, warehouseId } = written.get(move.id)!;
      return linesOfMove(db, business, move).map((line) => ({ description, warehouseId, ...line }));
    });
    return post(books, { ...entry, lines: [...entry.lines, ...lines] }, documentId);
  });
}

/** Takes a document out of the books, and its record's moves out of their stock. */
export function unpostWithStock(books: StockBooks, documentId: number): void {
  const { db } = books;
  db.transaction(() => {
    const source = db.get<Source>('SELECT sourceId, dateTime AS date FROM document WHERE id = ?', documentId)!;
    unpost(db, documentId);
    replaceMoves(books, source, [], true);
  });
}

/** Replaces what a record moves in the warehouses; without moves it takes all back. */
export function moveInWarehouses(books: StockBooks, source: Source, moves: (Move & { warehouseId: number })[]): void {
  if (moves.length > 0) refuseOutsideYear(books, source.date);
  books.db.transaction(() => replaceMoves(books, source, books.year.useInventorySystem ? moves : [], false));
}

/** Takes back all that these records move in the warehouses. Only what is left in the end has to suffice. */
export function takeBackInWarehouses(books: StockBooks, sourceIds: number[]): void {
  books.db.transaction(() => replaceMoves(books, { sourceId: 0, date: '' }, [], false, sourceIds));
}

/** Costs the year anew by the methods that hold now, and brings the documents up to that. */
export function recostYear(books: StockBooks): void {
  const { db, year } = books;
  db.inTransaction(() => {
    learnPurchaseCosts(books);
    const costed = shelvesOf(db, year.number).flatMap((shelf) => {
      const { moves } = replay(books, shelf, yearStart);
      sumShelf(db, shelf, [], moves.at(-1));
      return shelf.warehouseId === theBooks ? moves : [];
    });
    // In the order of the records' rows, for new lines go to the end of their document.
    restateMoves(books, costed.sort(byPlace));
  });
}

/**
 * Goods of which nobody knew the cost when they moved get the cost that is known now; those that a locked document has
 * moved stay as they are.
 */
function learnPurchaseCosts({ db, business, year }: StockBooks): void {
  const isUnknown = `year = ?1 AND warehouseId = ${theBooks} AND purchaseCost = 0`;
  const products = db.all<{ productId: number }>(
    `SELECT DISTINCT productId FROM stockMove WHERE ${isUnknown} AND productId NOT IN (
       SELECT productId FROM document JOIN stockMove USING (sourceId, year) WHERE locked AND sourceId > 0 AND year = ?1)`,
    year.number,
  );
  const ids = products.map(({ productId }) => productId);
  for (const [productId, cost] of purchaseCosts(db, business, ids)) {
    db.run(
      `UPDATE stockMove SET purchaseCost = ?2 WHERE productId = ?3 AND ${isUnknown}`,
      year.number,
      cost,
      productId,
    );
  }
}

/**
 * Writes what differs from the moves that are stored for the record, or for several whose place it takes; answers, by the
 * id of each stored move, what called for it.
 */
function replaceMoves(
  books: StockBooks,
  source: Source,
  moves: Move[],
  inBooks: boolean,
  replaced = [source.sourceId],
): Map<number, Move> {
  const { db, year } = books;
  const stored = replaced.flatMap((id) => movesOf(db, year.number, id));
  const old = stored.filter((move) => (move.warehouseId === theBooks) === inBooks);
  const called = calledMoves(books, source, moves, inBooks, old);
  const oldSerials = inBooks && old.length > 0 ? serialsOf(db, year.number, source.sourceId) : [];
  // A new record brings its numbers with their pieces, so only what had moved before can leave a number alone.
  const isNumbered = inBooks && old.length > 0 && invoiceSetting.read(books).enableSerialNumber;
  const numbered = isNumbered ? old.map(({ productId }) => productId) : [];
  const losses = unnamedLosses(db, year.number, numbered);

  const gone = new Map(old.map((move) => [essenceOf(move), move]));
  const added: CalledMove[] = [];
  let freeId = nextId(db, called.size);
  for (const [move] of called) {
    const same = gone.get(essenceOf(move));
    move.id = same?.id ?? freeId++;
    if (!same) added.push(move);
    else if (same.projectId !== move.projectId) {
      db.run('UPDATE stockMove SET projectId = ? WHERE id = ?', move.projectId, move.id);
    }
    gone.delete(essenceOf(move));
  }
  gone.forEach(({ id }) => db.run('DELETE FROM stockMove WHERE id = ?', id));
  added.forEach((move) => insertMove(db, move));

  const shelves = new Map<string, Change[]>();
  const note = (move: CalledMove, times: 1 | -1) =>
    shelves.set(shelfOf(move), [...(shelves.get(shelfOf(move)) ?? []), { move, times }]);
  gone.forEach((move) => note(move, -1));
  added.forEach((move) => note(move, 1));
  const short = [...shelves.values()].flatMap((changes) => {
    const day = followChanges(books, changes);
    return day ? { ...changes[0].move, day } : [];
  });
  // With the warehouses switched off nobody can see or mend what they lack, so their stock isn't checked.
  const isWatched = inBooks || (year.useInventorySystem && !books.startsWarehouses);
  const setting = inBooks ? invoiceSetting : warehouseSetting;
  if (short.length > 0 && isWatched && !setting.read(books).allowNegativeQuantity) {
    throw shortage(books, short, [...called.keys()]);
  }
  if (inBooks) replaceSerials(books, called, oldSerials);
  refuseUnnamedLosses(books, losses, numbered);
  return new Map([...called].map(([{ id }, move]) => [id, move]));
}

const shelfOf = ({ productId, warehouseId }: CalledMove) => `${productId} ${warehouseId}`;

/** The members of a move on which costs depend. */
const essenceOf = (move: CalledMove) =>
  [shelfOf(move), move.date, move.line, move.kind, move.quantity, move.amount].join();

function calledMoves(books: StockBooks, source: Source, moves: Move[], inBooks: boolean, old: CalledMove[]) {
  const { db, business, year } = books;
  const products = db.all<{ id: number; productType: ProductType; trackQuantity: number }>(
    'SELECT id, productType, trackQuantity FROM product WHERE id IN (SELECT value FROM json_each(?))',
    JSON.stringify(moves.map(({ productId }) => productId)),
  );
  const tracked = products.filter(isTracked).map(({ id }) => id);
  const costs = purchaseCosts(db, business, tracked);
  // A price that the product got since then changes no stored cost.
  for (const { productId, purchaseCost } of old) if (costs.has(productId)) costs.set(productId, purchaseCost);

  const called = new Map<CalledMove, Move>();
  moves.forEach((move, place) => {
    const { kind, productId } = move;
    const quantity = settled(move.quantity);
    const amount = unitsOf(move.amount ?? 0, business.currency);
    // This is written so that what is no number fails as well.
    refuse(!(quantity >= 0 && quantity < 1e12 && amount >= 0 && Number.isSafeInteger(amount)) && 'Invalid-Data');
    if (!costs.has(productId) || quantity === 0) return;
    const comesFirst = inBooks ? kind === MoveKind.Bill : comesIn(kind);
    const stored = {
      id: 0,
      productId,
      year: year.number,
      warehouseId: inBooks ? theBooks : move.warehouseId!,
      date: source.date,
      rank: kind === MoveKind.Opening ? 0 : comesFirst ? 1 : 2,
      sourceId: source.sourceId,
      line: move.row ?? place,
      kind,
      projectId: move.projectId || source.projectId || 0,
      quantity: comesIn(kind) ? quantity : -quantity,
      amount,
      purchaseCost: costs.get(productId)!,
    };
    called.set(stored, move);
  });
  return called;
}

/** A move on a shelf that lacks goods, with the first day on which it does. */
type Short = CalledMove & { day: string };

/** Says that goods can't leave, because they aren't there or have left before. A count may have missed them. */
export class GoodsLacking extends Refusal {
  constructor(
    text: Message,
    /** The shelves that lack goods; null where a serial number does. */
    readonly short: Short[] | null = null,
  ) {
    super(text);
  }
}

/**
 * Editors of invoices and warehouse receipts read the rows from the refusal; all others get the products' names, with the
 * place and the day. So does who lowers a transfer, for the goods lack where they were to arrive, and who moves what has
 * come in to a later day, for they lack before that.
 */
function shortage(books: StockBooks, short: Short[], called: CalledMove[]): Refusal {
  const { db, business, language = 'fa' } = books;
  const shelves = new Set(short.map(shelfOf));
  const atFault = called.filter((move) => shelves.has(shelfOf(move)));
  const named = [MoveKind.Opening, MoveKind.Surplus, MoveKind.Shortage, MoveKind.TransferIn];
  if (!atFault.every(({ kind, date }) => named.includes(kind) || short.some(({ day }) => day < date))) {
    const items = atFault[0].warehouseId === theBooks ? 'Invoice' : 'Warehouse';
    const lines = [...new Set(atFault.map(({ line }) => line))].join('-');
    return new GoodsLacking(madeText(`Not-Enough-Quantity-${items}-Items-${lines}`), short);
  }
  const nameOf = (table: 'product' | 'warehouse', id: number) =>
    db.get<{ name: string }>(`SELECT name FROM ${table} WHERE id = ?`, id)!.name;
  const t = new Translator(language, business.calendar);
  const names = short.map(({ productId, warehouseId, day }) => {
    const place = warehouseId === theBooks ? t.translate('Accounting-Quantity') : nameOf('warehouse', warehouseId);
    return `${nameOf('product', productId)} (${place} - ${t.formatDate(fromWireDate(day))})`;
  });
  const isCountUndone = called.length === 0 && short[0].kind === MoveKind.Surplus;
  const key = isCountUndone ? 'Found-Goods-Have-Left' : 'Stock-Would-Fall-Short';
  const text = textOf(language, key, listed(language, names, 5));
  return atFault[0]?.kind === MoveKind.TransferIn ? new GoodsLacking(text, short) : new Refusal(text);
}

/** Refuses a change after which a count has missed more numbered pieces without naming them than before. */
function refuseUnnamedLosses(
  { db, year, language = 'fa' }: StockBooks,
  before: ReturnType<typeof unnamedLosses>,
  ids: number[],
) {
  for (const [productId, { numbers, countId }] of unnamedLosses(db, year.number, ids)) {
    if (numbers <= (before.get(productId)?.numbers ?? 0)) continue;
    const { name, number, description } = db.get<{ name: string; number: number; description: string }>(
      'SELECT name, number, document.description FROM product JOIN document ON sourceId = ? WHERE product.id = ?',
      countId,
      productId,
    )!;
    throw new Refusal(textOf(language, 'Count-Without-Serial-Numbers', name, number, description));
  }
}

function replaceSerials(books: StockBooks, called: Map<CalledMove, Move>, old: ReturnType<typeof serialsOf>): void {
  const { db, year, language = 'fa', query = {} } = books;
  const named: Parameters<typeof doubledSerials>[2] = [];
  for (const [{ id, productId, quantity }, { serials = [] }] of called) {
    if (old.length > 0) db.run('DELETE FROM stockSerial WHERE moveId = ?', id);
    for (const typed of serials) {
      const serial = knownSpelling(db, { productId, serial: typed });
      const change = Math.sign(quantity);
      db.run('INSERT INTO stockSerial VALUES (?, ?, ?, ?, ?)', id, year.number, productId, serial, change);
      named.push({ productId, serial, change });
    }
  }
  const found = doubledSerials(db, year.number, named, old);
  const doubled = found.find(({ isInDoubt }) => !isInDoubt || !query['asksFirst']);
  if (!doubled) {
    const numbers = listed(language, [...new Set(found.map(({ serial }) => serial))]);
    return askFirst(query, () => numbers && textOf(language, 'Serial-Numbers-Maybe-Back', numbers));
  }
  // Within a day, what is bought comes before what is sold.
  const soldSince = db.get(
    `SELECT 1 FROM stockSerial AS s JOIN stockMove ON stockMove.id = moveId
     WHERE s.year = ? AND s.productId = ? AND serial = ? AND kind = ${MoveKind.Sale}
       AND date IN (SELECT value FROM json_each(?))`,
    year.number,
    doubled.productId,
    doubled.serial,
    JSON.stringify([...called.keys()].flatMap(({ kind, date }) => (kind === MoveKind.Bill ? date : []))),
  );
  const isIn = soldSince ? 'Serial-Number-Was-Sold-That-Day' : 'Serial-Number-Is-In-Stock';
  const broken = doubled.change > 0 ? isIn : 'Serial-Number-Has-Left';
  // Nothing but a later record of the goods stands against taking a record out.
  const key = called.size > 0 ? broken : 'Serial-Number-Moved-Later';
  const text = textOf(language, key, doubled.serial);
  throw key === 'Serial-Number-Has-Left' ? new GoodsLacking(text) : new Refusal(text);
}
