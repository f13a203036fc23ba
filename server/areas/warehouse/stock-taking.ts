import { loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { ActionType, DocumentType, InvoiceType, ProductType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { Translator } from '../../../common/localization/translator';
import { Permission } from '../../../common/permission';
import { numberedPieces, piecesInUnit, quantityDifference, typingDifference } from '../../../common/quantities';
import { mayUseCosts, seesAllInvoices } from '../../../common/rights';
import { foundBeyond, isUncounted, joinLine, notCounted, oneLineEach, partsOf } from '../../../common/stock-count';
import { fromWireDate } from '../../../common/wire-date';
import type { YearContext } from '../../http/calls';
import { notFound, refuse, rowFault } from '../../http/refusal';
import { product } from '../../kinds/product';
import { project } from '../../kinds/project';
import { invoiceSetting } from '../../kinds/settings';
import { isTracked } from '../../kinds/tracking';
import { theBooks, warehouse } from '../../kinds/warehouse';
import { addBookedRecords, addInvariant, breaches } from '../../ledger/faults';
import { todayIn } from '../../ledger/periods';
import { refuseOutsideYear } from '../../ledger/posting';
import { attachable } from '../../records/attachable';
import { anyRecord } from '../../records/define-record';
import { askFirst, textOf } from '../../records/faults';
import { day, flag, lines, link, linkTo, number, type Row, text, texts } from '../../records/fields';
import { readFields } from '../../records/read-fields';
import { RecordKind } from '../../records/record-kind';
import { costNow } from '../../stock/layers';
import { MoveKind, purchaseCost } from '../../stock/moves';
import type { StockBooks } from '../../stock/replay';
import { foundSerials, serialsBeyondPieces, serialsInStock, unnamedLosses } from '../../stock/serials';
import { moveInWarehouses, postWithStock, unpostWithStock } from '../../stock/stock';
import { nextId } from '../../store/book';
import { addOrigin, document } from '../documents/document';
import { idOf, warehouseAction, warehouseQuery, warehouseRead, warehouseRemove } from './calls';
import { awaitedQuantities } from './invoice-goods';
import { numberIn } from './numbers';
import { quantitiesIn, quantitiesOn } from '../../stock/quantities';
import { listed } from '../../texts';

const count = (label: MessageKey) => number(notCounted, { range: [-1e11, 1e11], label });

/** The values of a line on which nothing was expected or counted. */
const idle = {
  initialQuantity: 0,
  quantity1: notCounted,
  quantity2: notCounted,
  quantity3: notCounted,
  finalQuantity: notCounted,
};

const lineFields = {
  // A count lists all products, also those that were only made by mistake.
  product: link(product, { required: true, along: idle }),
  initialQuantity: number(0, { range: [-1e11, 1e11] }),
  quantity1: count('First-Count'),
  quantity2: count('Second-Count'),
  quantity3: count('Third-Count'),
  finalQuantity: count('Final-Quantity'),
  /** Nobody counted the line: its final quantity is the 0 with which the finished count books the goods as gone. */
  gone: flag(false),
  /** The price at which goods are booked that were found beyond the expected quantity. */
  unitPrice: number(0, { range: [0, 1e15] }),
  /** The serial numbers of the pieces that are missing. */
  serialNumbers: texts(10_000, 200),
};

const fields = {
  year: number(0, { own: true }),
  number: number(0, { own: true }),
  dateTime: day({ required: true, label: 'Date' }),
  person: text(200),
  notes: text(1000, { label: 'Note' }),
  finished: flag(false, { own: true }),
  warehouse: link(warehouse, { own: true }),
  /** The count begins without one, so it is there for members who see only the documents of their projects. */
  project: link(project, { closes: false }),
  document: link(document, { own: true, loose: true }),
  // There is room for a line for each product of the business.
  items: { ...lines(lineFields), max: 100_000 },
};

export type StockTaking = Row<typeof fields>;
type Line = StockTaking['items'][number];

/**
 * The parts of a count that a save has touched, as the device knows them; null where it doesn't tell them. A sheet leaves
 * out the lines that it lacks while nobody has counted them. What somebody else has counted meanwhile is none of those.
 */
function touchedIn({ touched, items }: Record<string, unknown>, old: StockTaking): Map<number, unknown[]> | null {
  if (typeof touched !== 'object' || !touched) return null;
  const [stored, sent] = [partsOf(old), new Set([items].flat().map((line: any) => line?.product?.id))];
  const isOthers = ([id, known]: [number, unknown[]]) =>
    id > 0 && !sent.has(id) && known.every(isUncounted) && !isUncounted(stored.get(id) ?? '');
  const parts = Object.entries(touched).map(([id, known]): [number, unknown[]] => [Number(id), [known].flat()]);
  return new Map(parts.filter((part) => !isOthers(part)));
}

/** What a save would overwrite that others have counted since the count was read: the goods, with the figures. */
function overwrittenBy(body: Record<string, unknown>, old: StockTaking): string[] | null {
  const touched = touchedIn(body, old);
  if (!touched) return null;
  const [parts, stored] = [partsOf(old), byProduct(old.items)];
  const sent = byProduct([body['items'] ?? []].flat() as Partial<Line>[]);
  return [...touched].flatMap(([id, known]) => {
    const [line, sentLine] = [stored.get(id), sent.get(id)];
    const name = line?.product!.name ?? '';
    if (line && sentLine) {
      const { overwritten } = joinLine(
        { ...idle, unitPrice: 0, serialNumbers: [], product: null, ...sentLine },
        line,
        known,
      );
      const counted = overwritten.filter((value) => typeof value === 'number' && value >= 0).join('/');
      return overwritten.length ? (counted ? `${name} (${counted})` : name) : [];
    }
    // Somebody else's sheet may have left out the line that was counted here.
    const isKnown = parts.has(id) ? known.includes(parts.get(id)) : known.includes('') || known.every(isUncounted);
    return isKnown ? [] : name;
  });
}

const byProduct = <L extends Partial<Line>>(items: L[]) =>
  new Map(items.flatMap((line): [number, L][] => (line?.product ? [[line.product.id, line]] : [])));

/** The count as it is sent, with the parts that the save has not touched as they are stored. */
function besideOthers(sent: StockTaking, old: StockTaking, touched: Map<number, unknown[]>): StockTaking {
  const { dateTime, person, notes, project } = touched.has(0) ? sent : old;
  const stored = new Map(old.items.map((line) => [line.product!.id, { ...line, id: 0 }]));
  const items = sent.items.flatMap((line) => {
    const { id } = line.product!;
    const [known, other] = [touched.get(id), stored.get(id)];
    // Where a product has several lines, the first one takes over what others have counted.
    stored.delete(id);
    if (!known) return other ?? [];
    return other ? joinLine(line, other, known).line : line;
  });
  const added = [...stored].flatMap(([id, line]) => (touched.has(id) ? [] : line));
  return { ...sent, dateTime, person, notes, project, items: [...items, ...added] };
}

const [view, save] = [Permission.StockTaking_View, Permission.StockTaking_Save];

/** The count of one warehouse. Once finished, its differences stand in that warehouse and in the books. */
export const stockTaking = new RecordKind('stockTaking', {
  rights: { view, save, delete: Permission.StockTaking_Delete },
  notFound: 'Stock-Taking-Not-Found',
  fields,
  yearly: true,
  indexes: [['year', 'number']],
  overwritten: overwrittenBy,
  log: ({ id, number, finished }, scope, verb) =>
    scope.log(ActionType[`StockTaking${finished && verb === 'Edit' ? 'Finish' : verb}`], id, String(number)),
});
attachable(stockTaking, { type: 'StockTaking', noteKey: 'stock-taking-', by: 'id' });
addBookedRecords('stockTaking', [DocumentType.StockTaking], 'finished');
addOrigin(DocumentType.StockTaking, stockTaking, ({ can, year }, id) =>
  year.useInventorySystem && can(view) ? { type: 'stockTaking', id } : null,
);

const dayOf = ({ dateTime }: Pick<StockTaking, 'dateTime'>) => dateTime!.slice(0, 10);

/**
 * SQL of what the next piece of `product` would cost to take out of stock, and where the books hold none or a gift, what it
 * costs to buy. What one warehouse lacks and another has too many of then makes no profit. It is below 0 where less
 * than a piece is left of those that came together: its rounded value doesn't tell.
 */
const nextCost = `ifnull((
  SELECT iif(layerQuantity < 1, -1, nullif(layerValue / layerQuantity, 0)) FROM stockMove AS move
  WHERE books.quantity > 0 AND move.productId = product.id AND move.year = books.year
    AND move.warehouseId = ${theBooks}
  ORDER BY date DESC, rank DESC, sourceId DESC, line DESC LIMIT 1), ${purchaseCost}) / ?1`;

/**
 * A count, not yet stored, of all products that have stock, but those out of use of which the warehouse held none on
 * that day. To whom bills are closed, it names the usual prices in place of theirs.
 */
export function newStockTaking(
  books: StockBooks,
  place: { id: number; name: string },
  dateTime: string,
  seesBills = true,
): StockTaking {
  const { db, business, year } = books;
  const precision = currencyPrecision(business.currency);
  const held = quantitiesOn(books, place.id, dayOf({ dateTime }));
  const products = db.all<{ id: number; active: number; cost: number }>(
    `SELECT product.id, active, ${seesBills ? nextCost : 'product.purchaseCost'} AS cost
     FROM product LEFT JOIN stockSum AS books
       ON books.year = ?2 AND books.warehouseId = ${theBooks} AND books.productId = product.id
     WHERE productType = ${ProductType.Product} AND trackQuantity ORDER BY code`,
    10 ** precision,
    year.number,
  );
  const nextPiece = (id: number) =>
    costNow(books, id, 1).reduce((cost, { value }) => cost + value, 0) / 10 ** precision;
  const items = products
    .filter(({ id, active }) => active || held.get(id))
    .map(({ id, cost }) => ({
      id: 0,
      product: linkTo<Line['product']>({ id }),
      initialQuantity: held.get(id) ?? 0,
      unitPrice: round(cost < 0 ? nextPiece(id) : cost, precision),
      serialNumbers: [],
      quantity1: notCounted,
      quantity2: notCounted,
      quantity3: notCounted,
      finalQuantity: notCounted,
      gone: false,
    }));
  return {
    id: nextId(db),
    year: year.number,
    number: numberIn(books, 'stockTaking', { id: 0, number: 0 }),
    dateTime,
    person: '',
    notes: '',
    finished: false,
    project: null,
    document: null,
    items,
    warehouse: linkTo(place),
  };
}

/** The serial numbers of the pieces that a line has found missing. One that was sold meanwhile is asked about anew. */
function missingSerials({ db, year }: StockBooks, { product, serialNumbers }: Line, place: number): string[] {
  const named = new Set(serialNumbers.map((serial) => serial.trim().toLowerCase()).filter(Boolean));
  if (!named.size) return [];
  const held = serialsInStock(db, year.number, product!.id).map(({ serial }) => serial);
  const missing = held.filter((serial) => named.has(serial.toLowerCase()));
  refuse(missing.length < named.size && rowFault('StockTakingItem--Name-Serial-Numbers', place));
  return missing;
}

/** Names all goods at once that were found beyond the expected quantity and can't be booked without a price. */
function refuseUnpriced({ language }: YearContext, { items }: StockTaking): void {
  const unpriced = items.filter((line) => foundBeyond(line)! > 0 && line.unitPrice <= 0);
  const names = unpriced.map(({ product }) => product!.name);
  refuse(names.length > 0 && textOf(language, 'Surplus-Needs-Price', listed(language, names)));
}

/** Stores a count as finished, and books what it found. */
export function finishStockTaking(books: StockBooks, row: StockTaking): void {
  const { db, business, language = 'fa' } = books;
  const moves = row.items.flatMap((line, place) => {
    const difference = foundBeyond(line);
    if (!difference) return [];
    const isSurplus = difference > 0;
    const pieces = numberedPieces(Math.abs(difference), piecesInUnit(line.product!));
    const found = { pieces, day: dayOf(row), countId: row.id };
    const serials = isSurplus
      ? foundSerials(db, books.year.number, line.product!, found)
      : missingSerials(books, line, place);
    refuse(!isSurplus && serials.length > pieces && rowFault('InvoiceItem--Too-Many-Serial-Numbers', place));
    return {
      kind: isSurplus ? MoveKind.Surplus : MoveKind.Shortage,
      productId: line.product!.id,
      quantity: Math.abs(difference),
      amount: isSurplus ? round(difference * line.unitPrice, currencyPrecision(business.currency)) : 0,
      warehouseId: row.warehouse!.id,
      row: place,
      serials,
    };
  });
  const numbered = invoiceSetting.read(books).enableSerialNumber ? moves : [];
  const withoutPiece = () =>
    numbered.map(({ productId }) => {
      const lost = unnamedLosses(db, books.year.number, [productId]).get(productId)?.numbers ?? 0;
      return lost + Math.max(serialsBeyondPieces(db, books.year.number, productId), 0);
    });
  const before = withoutPiece();
  const source = { sourceId: row.id, date: dayOf(row), projectId: row.project?.id };
  const description = `${textOf(language, 'Stock-Taking')} ${row.number} - ${row.warehouse!.name}`;
  const id = postWithStock(books, { ...source, type: DocumentType.StockTaking, description, lines: [] }, moves);
  const unnamed = withoutPiece().findIndex((count, place) => count > before[place]);
  refuse(unnamed >= 0 && rowFault('StockTakingItem--Name-Serial-Numbers', numbered[unnamed].row));
  const unvalued = moves.map((move) => ({ ...move, amount: 0 }));
  moveInWarehouses(books, source, unvalued);
  stockTaking.write(db, { ...row, finished: true, document: linkTo({ id }) });
}

/**
 * The question about counted goods whose difference may be another: they were sold or bought and lack their warehouse
 * receipt, or the warehouse has moved them since the count began or after its day. Who counted them after that would book
 * the change twice or, where the figure happens to be the expected one, not see what is missing.
 */
function findKnownDifferences(books: StockBooks, row: StockTaking): string {
  const { business, language = 'fa' } = books;
  const counted = row.items.filter(({ finalQuantity }) => finalQuantity >= 0);
  const ids = counted.map(({ product }) => product!.id);
  const awaited = awaitedQuantities(books, ids);
  const onItsDay = quantitiesOn(books, row.warehouse!.id, dayOf(row), ids);
  const now = quantitiesIn(books, row.warehouse!.id, ids);
  const differs = (stock: Map<number, number>, { product, initialQuantity }: Line) =>
    quantityDifference(stock.get(product!.id) ?? 0, initialQuantity, piecesInUnit(product!)) !== 0;
  const sentence = (key: MessageKey, isKnown: (line: Line) => boolean) => {
    const names = counted.filter(isKnown).map(({ product }) => product!.name);
    return names.length ? [textOf(language, key, listed(language, names, 5))] : [];
  };
  const day = dayOf(row);
  const shownDay = new Translator(language, business.calendar).formatDate(fromWireDate(day));
  return [
    // What moves until then would pass for earlier than the count.
    ...(day > todayIn(books.year) ? [textOf(language, 'Counted-In-Days-To-Come', shownDay)] : []),
    ...sentence('Counted-Without-Receipts', (line) =>
      (awaited.get(line.product!.id) ?? []).some((quantity) => quantity * foundBeyond(line)! > 0),
    ),
    // Whichever way the stock went on the whole: one may be sold and ten come in while somebody counts.
    // What was found as expected on the count's day may well have moved after it.
    ...sentence(
      'Moved-Since-Count-Began',
      (line) => differs(onItsDay, line) || (!!foundBeyond(line) && differs(now, line)),
    ),
  ].join('\n');
}

/** The year's counts that nobody has finished. */
export const openCounts = ({ db, year }: StockBooks) =>
  year.useInventorySystem
    ? db.all<{ id: number; number: number }>(
        'SELECT id, number FROM stockTaking WHERE year = ? AND NOT finished ORDER BY number',
        year.number,
      )
    : [];

/**
 * Takes back what a count has booked. What was only taken to be gone is uncounted again, and the missing pieces have no
 * numbers, so that finishing asks anew.
 */
function reopen(books: StockBooks, row: StockTaking): void {
  unpostWithStock(books, row.document!.id);
  moveInWarehouses(books, { sourceId: row.id, date: '' }, []);
  const items = row.items.map((line) => {
    const finalQuantity = line.gone ? notCounted : line.finalQuantity;
    return { ...line, finalQuantity, gone: false, serialNumbers: [] };
  });
  stockTaking.write(books.db, { ...row, finished: false, document: null, items });
}

/** Saves an open count as its editor sends it; `store` writes it. */
function saveCount(context: YearContext, request: object, store: (row: StockTaking) => StockTaking): StockTaking {
  const id = stockTaking.saveBy(context, request, (body, old) => ({ row: store(readOpen(context, body, old)) }));
  return stockTaking.get(context, id);
}

function readOpen(context: YearContext, body: Record<string, unknown>, old: StockTaking | null): StockTaking {
  if (!old) throw notFound(stockTaking.description.notFound);
  refuse(old.finished && 'Stock-Taking-Is-Finished');
  const [read] = readFields(fields, [body], context, old);
  const touched = touchedIn(body, old);
  const sent = touched ? besideOthers({ ...old, ...read }, old, touched) : read;
  const productIds = sent.items.map((line) => line.product!.id);
  const held = quantitiesOn(context, old.warehouse!.id, dayOf(sent), productIds);
  const row = { ...sent, id: old.id, items: oneLineEach(sent.items, held) };
  refuseOutsideYear(context, dayOf(row));
  const stray = row.items.find((line) => foundBeyond(line) && !isTracked(line.product!));
  refuse(stray && textOf(context.language, 'Product-Has-No-Stock', stray.product!.name));
  return row;
}

/** A stored count as the member may see it: whoever only reads may not learn from it what the goods cost. */
function shown(context: YearContext, id: number): StockTaking {
  const row = stockTaking.get(context, id);
  return mayUseCosts(context.member) ? row : { ...row, items: row.items.map((line) => ({ ...line, unitPrice: 0 })) };
}

warehouseRead('stockTaking/get/:id', view, (context) => shown(context, idOf(context)));
warehouseRead('stockTaking/history/:id', view, (context) => stockTaking.history(context, idOf(context)));
warehouseQuery('stockTaking/list', view, loadOptions, (context, body) => stockTaking.page(context, body));
warehouseQuery('stockTaking/findByNumber', view, Type.Object({ number: Type.Number() }), (context, { number }) => {
  const [found] = stockTaking.all(context, ['number', '=', number]);
  if (!found) throw notFound(stockTaking.description.notFound);
  return shown(context, found.id);
});

warehouseQuery('stockTaking/getInitialQuantity', save, (context, { warehouseId, productIds, dateTime }) => {
  const { id } = warehouse.get(context, warehouseId);
  const stock = dateTime
    ? quantitiesOn(context, id, dateTime.slice(0, 10), productIds)
    : quantitiesIn(context, id, productIds);
  return [...new Set(productIds)].map((productId) => ({ productId, quantity: stock.get(productId) ?? 0 }));
});

warehouseAction('stockTaking/create', save, (context, body) => {
  const id = stockTaking.saveBy(context, body, () => {
    const row = newStockTaking(
      context,
      warehouse.get(context, body.warehouseId),
      todayIn(context.year),
      seesAllInvoices(context.member, InvoiceType.Bill),
    );
    stockTaking.write(context.db, row, context.user.id);
    return { row };
  });
  return stockTaking.get(context, id);
});
warehouseAction('stockTaking/save', save, anyRecord, (context, body) =>
  saveCount(context, body, (row) => {
    stockTaking.write(context.db, row);
    return row;
  }),
);
warehouseAction('stockTaking/finish', save, (context, body) =>
  // The mark tells the request from one that only saved the same lines: that one hasn't finished the count.
  saveCount(context, { ...body, finished: true }, (row) => {
    refuseUnpriced(context, row);
    askFirst(body, () => findKnownDifferences(context, row));
    finishStockTaking(context, row);
    return { ...row, finished: true };
  }),
);
warehouseAction('stockTaking/start/:id', save, null, (context) => {
  const row = stockTaking.get(context, idOf(context));
  if (!row.finished) return row;
  context.db.transaction(() => {
    reopen(context, row);
    context.log(ActionType.StockTakingStart, row.id, String(row.number));
  });
  return stockTaking.get(context, row.id);
});
warehouseRemove('stockTaking/delete/:id', Permission.StockTaking_Delete, (context) =>
  context.db.transaction(() => {
    const row = stockTaking.get(context, idOf(context));
    if (row.finished) reopen(context, row);
    stockTaking.remove(context, [row.id]);
  }),
);

addInvariant(({ db }) => [
  ...breaches(
    db,
    'stock taking and its moves differ',
    `WITH line AS (
       SELECT counted.id, warehouseId, productId, finalQuantity - initialQuantity AS quantity FROM stockTaking AS counted
       JOIN "stockTaking.items" ON ownerId = counted.id
        WHERE finished AND finalQuantity >= 0)
     SELECT id, warehouseId, productId FROM (
       SELECT * FROM line UNION ALL SELECT id, ${theBooks}, productId, quantity FROM line
       UNION ALL SELECT sourceId, warehouseId, productId, -quantity FROM stockMove WHERE sourceId IN (SELECT id FROM stockTaking)
     ) GROUP BY id, warehouseId, productId HAVING abs(total(quantity)) > ${typingDifference}`,
  ),
]);
