import { loadOptions } from '../../../common/calls/parts';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import type { LoadOptions, Page } from '../../../common/filter';
import { round, sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { disagrees, exact } from '../../../common/quantities';
import { mayValueStock } from '../../../common/rights';
import { ProductType } from '../../../common/enums';
import type { YearContext } from '../../http/calls';
import { notAllowed, notFound } from '../../http/refusal';
import { product } from '../../kinds/product';
import { theBooks, warehouse } from '../../kinds/warehouse';
import { link, number, type Row } from '../../records/fields';
import { filterSql, sortSql } from '../../records/query';
import { MoveKind, purchaseCost } from '../../stock/moves';
import type { StockBooks } from '../../stock/replay';
import { haveBarcode } from '../products/product-calls';
import { idOf, warehouseQuery, warehouseRead } from './calls';
import { quantitiesIn } from '../../stock/quantities';

const right = Permission.Warehouse_Inventory_List;
const figures = ['opening', 'increase', 'decrease', 'quantity'] as const;
type Product = Row<typeof product.fields>;
type Shelf = Record<(typeof figures)[number], number> & { productId: number };

/** A product in one warehouse. Its id is the product's. */
export interface StockRow extends Omit<Shelf, 'productId'> {
  id: number;
  product: Product;
  warehouse: Row<typeof warehouse.fields>;
}

/** A warehouse's stock of a product as lists filter and sort it. */
const shelf = {
  name: 'stockSum',
  fields: { product: link(product), ...Object.fromEntries(figures.map((name) => [name, number()])) },
};
const read = figures.join(', ');

function stockRows(context: YearContext, place: StockRow['warehouse'], shelves: Shelf[]): StockRow[] {
  const products = product.rows(
    context,
    shelves.map(({ productId }) => productId),
  );
  return shelves.map((shelf) => {
    const sums = Object.fromEntries(figures.map((name) => [name, exact(shelf[name])])) as Omit<Shelf, 'productId'>;
    return { ...sums, id: shelf.productId, product: products.get(shelf.productId)!, warehouse: place };
  });
}

/** A page of the products that were in a warehouse this year; with `toOrder` those at or below their reorder point. */
export function inventoryPage(context: YearContext, id: number, options: LoadOptions, toOrder = false): Page<StockRow> {
  const { db, year } = context;
  const place = warehouse.get(context, id);
  const filter = filterSql(shelf, 't', options.filter, context);
  const sort = options.sort?.length ? options.sort : [{ selector: 'product.code' }];
  const order = sortSql(shelf, 't', sort, context, options.sought);
  const inBooks = product.fields.quantity.figure!;
  const low = `AND round(${inBooks.sql('t.id')}, 4) <= (SELECT reorderPoint FROM product WHERE product.id = t.id)`;
  const from = `FROM (SELECT productId AS id, productId, ${read} FROM stockSum WHERE year = ? AND warehouseId = ?) t
    WHERE ${filter.text} ${toOrder ? low : ''}`;
  const values = [year.number, id, ...filter.values, ...(toOrder ? inBooks.values(context) : [])];
  const shelves = db.all<Shelf>(
    `SELECT productId, ${read} ${from} ORDER BY ${order.text} LIMIT ? OFFSET ?`,
    ...values,
    ...order.values,
    options.take ?? -1,
    options.skip ?? 0,
  );
  const { totalCount } = db.get<{ totalCount: number }>(`SELECT count(*) AS totalCount ${from}`, ...values)!;
  return { data: stockRows(context, place, shelves), totalCount };
}

export const byCode = (a: { product: Product }, b: { product: Product }) => (a.product.code < b.product.code ? -1 : 1);

/** What a warehouse held when a period began, what came and went, and what it held at the end of the last day. */
export function inventoryBetween(context: YearContext, id: number, start: string, end: string): StockRow[] {
  const place = warehouse.get(context, id);
  const before = `(date < ?3 OR kind = ${MoveKind.Opening})`;
  const shelves = context.db.all<Shelf>(
    `SELECT shelf.productId, total(move.quantity) FILTER (WHERE ${before}) AS opening,
       total(move.quantity) FILTER (WHERE NOT ${before} AND move.quantity > 0) AS increase,
       total(-move.quantity) FILTER (WHERE NOT ${before} AND move.quantity < 0) AS decrease,
       total(move.quantity) AS quantity
     FROM stockSum AS shelf CROSS JOIN stockMove AS move USING (productId, year, warehouseId)
     WHERE shelf.year = ?1 AND shelf.warehouseId = ?2 AND date <= ?4 GROUP BY shelf.productId`,
    context.year.number,
    id,
    start.slice(0, 10),
    end.slice(0, 10),
  );
  return stockRows(context, place, shelves).sort(byCode);
}

/**
 * SQL of what one main unit of `product` is worth: by the stock of the books (`books`), and where those hold none, what
 * it costs to buy. `?1` is the number of smallest units in one of the currency.
 */
const unitCost = `iif(books.quantity > 0, books.value / books.quantity, ${purchaseCost}) / ?1`;

/** What the goods of a warehouse are worth. Warehouses carry no value of their own. */
export function inventoryAmount({ db, business, year }: StockBooks, id: number) {
  const precision = currencyPrecision(business.currency);
  const rows = db.all<{ id: number; quantity: number; unitPrice: number }>(
    `SELECT product.id, shelf.quantity, ${unitCost} AS unitPrice
     FROM stockSum AS shelf CROSS JOIN product ON product.id = shelf.productId
       LEFT JOIN stockSum AS books ON books.year = ?2 AND books.warehouseId = ${theBooks} AND books.productId = product.id
     WHERE shelf.year = ?2 AND shelf.warehouseId = ?3`,
    10 ** precision,
    year.number,
    id,
  );
  const amounts = rows.map(({ quantity, unitPrice }) => round(quantity * unitPrice, precision));
  return { amounts: rows.map(({ id, unitPrice }) => ({ id, unitPrice })), sum: sum(amounts, precision) };
}

/**
 * Every product that has stock, with what each of the member's warehouses holds of it. The quantity is that of all
 * warehouses, for the books know no other.
 */
export function allInventory(context: YearContext) {
  const warehouses = warehouse.all(context, null, [{ selector: 'code' }]);
  const own = new Set(warehouses.map(({ id }) => id));
  const held = new Map<number, Record<number, number>>();
  const shelves = context.db.all<{ productId: number; warehouseId: number; quantity: number }>(
    'SELECT productId, warehouseId, quantity FROM stockSum WHERE year = ? AND warehouseId <> ?',
    context.year.number,
    theBooks,
  );
  for (const { productId, warehouseId, quantity } of shelves) {
    held.set(productId, { ...held.get(productId), [warehouseId]: quantity });
  }
  const tracked = [['productType', '=', ProductType.Product], 'and', ['trackQuantity', '=', true]];
  const rows = product.all(context, tracked as LoadOptions['filter'], [{ selector: 'code' }]).map((one) => {
    const places = Object.entries(held.get(one.id) ?? {});
    const all = places.reduce((total, [, quantity]) => total + quantity, 0);
    const shown = places.filter(([id]) => own.has(Number(id)));
    const warehouseQuantity = Object.fromEntries(shown.map(([id, quantity]) => [id, exact(quantity)]));
    return { id: one.id, product: one, quantity: exact(all), warehouseQuantity };
  });
  return { warehouses, rows };
}

/**
 * Refuses members who have nothing to do with warehouses. Receipts pick their products from a warehouse's list, and the
 * list of warehouses prints its labels.
 */
function refuseStrangers({ can }: YearContext): void {
  if (![right, Permission.WarehouseReceipt_Save, Permission.Warehouse_View].some((one) => can(one))) throw notAllowed();
}

warehouseQuery('warehouse/inventoryList/:id', null, loadOptions, (context, body) => {
  refuseStrangers(context);
  return inventoryPage(context, idOf(context), body);
});
warehouseQuery('warehouse/inventoryListROP/:id', right, loadOptions, (context, body) =>
  inventoryPage(context, idOf(context), body, true),
);

/** In which warehouses some products lie, and how many of each. */
warehouseQuery('warehouse/inventoryList', right, (context, ids) =>
  warehouse.all(context, null, [{ selector: 'code' }]).flatMap((place) => {
    const shelves = context.db.all<Shelf>(
      `SELECT productId, ${read} FROM stockSum
       WHERE year = ? AND warehouseId = ? AND productId IN (SELECT value FROM json_each(?))`,
      context.year.number,
      place.id,
      JSON.stringify(ids),
    );
    return stockRows(context, place, shelves).map((row) => ({ ...row, id: `${place.id}-${row.id}` }));
  }),
);

warehouseQuery('warehouse/inventoryList2', right, (context, { warehouseId, start, end }) =>
  inventoryBetween(context, warehouseId, start, end),
);
warehouseRead('warehouse/inventoryAmount/:id', right, (context) => {
  if (!mayValueStock(context.member)) throw notAllowed();
  return inventoryAmount(context, warehouse.get(context, idOf(context)).id);
});
warehouseRead('warehouse/allInventoryList', right, (context) => allInventory(context).rows);
warehouseQuery('warehouse/differenceList', right, (context) => allInventory(context).rows.filter(disagrees));

warehouseQuery('warehouse/findProductByBarcode', null, (context, { warehouseId, barcode }) => {
  refuseStrangers(context);
  const { id } = warehouse.get(context, warehouseId);
  const ids = haveBarcode(context, barcode).map((one) => one.id);
  const quantities = quantitiesIn(context, id, ids);
  const found = ids.find((one) => quantities.has(one));
  if (!found) throw notFound('Product-Is-Not-In-Warehouse');
  return { ...product.get(context, found), quantity: quantities.get(found) };
});
