/*
 * Works out how much of each tracked product came, left and remained in a period, and answers with
 * it as packed JSON or as a table. `stocksOf` gathers the figures, `stockRows` joins them to the
 * products and their last sellers, and `inventory` packs the rows with the records they point to.
 * The table unpacks that same answer before it filters it and adds derived figures, so the page
 * and the sheet start from the same numbers. Who may not see values gets an amount of 0 in the
 * rows and no value columns in the table.
 */
import { InvoiceType, ProductType } from '../../../../common/enums';
import { Permission } from '../../../../common/permission';
import { exact } from '../../../../common/quantities';
import { mayValueOwnProjects } from '../../../../common/rights';
import { type PackedRows, packRows, unpackRows } from '../../../../common/reports/packed-rows';
import { inventoryViews, isInInventoryView, stockFigures } from '../../../../common/reports/product-card';
import { yearQuery } from '../../../http/calls';
import { PackedAnswer } from '../../../http/file-answer';
import { contact } from '../../../kinds/contact';
import { product } from '../../../kinds/product';
import { countedProjects } from '../../../kinds/project';
import { theBooks } from '../../../kinds/warehouse';
import { defineTable, gridRows, periodOf } from '../../../print/define-table';
import { table } from '../../../print/table';
import type { Row } from '../../../records/fields';
import { packedJson } from '../../../records/packed-query';
import { allOf } from '../../../records/query';
import { stockAt } from '../../../stock/layers';
import { MoveKind } from '../../../stock/moves';
import { amountOf } from '../../../store/units';
import { invoice } from '../../invoices/invoice';
import { isReported } from '../../invoices/reported-invoices';
import { scopeOf } from '../report';
import type { CardReader, Period } from './card';

/**
 * How much of a product came and left in the period, and its quantity and value at the end; the value in whole units.
 * A member who is kept to some projects is told the whole stock, but the value only of `valuedQuantity`: what belongs to
 * these projects.
 */
type Stock = Record<'productId' | 'increase' | 'decrease' | 'quantity' | 'value', number> & { valuedQuantity?: number };

/**
 * Takes one of three ways: the stored sums for a whole year without a limit on projects, the sum
 * of the moves where projects are limited, and otherwise the moves for what came and left with
 * `stockAt` for what remained.
 */
function stocksOf(reader: CardReader, { start, end, projectId }: Period): Stock[] {
  const { db, year } = reader;
  const projects = countedProjects(reader, projectId);
  const shelves = `shelf.year = ?1 AND shelf.warehouseId = ${theBooks}`;
  // The stored sums cover the whole year, so a period that starts even one day later has to go
  // through the moves below.
  if (projects === null && start <= year.startDate && end >= year.endDate) {
    return db.all(
      `SELECT productId, increase, decrease, quantity, value FROM stockSum AS shelf WHERE ${shelves}`,
      year.number,
    );
  }
  // Outgoing moves have negative quantities, hence `abs`. `total` gives 0 instead of NULL where no
  // move matches. Opening moves are no increase, and the start is tested here because the sum of a
  // project's stock also needs the moves before it.
  const moved = (sign: '>' | '<') =>
    `abs(total(move.quantity) FILTER (WHERE move.quantity ${sign} 0 AND date >= ?2 AND kind <> ${MoveKind.Opening}))`;
  // `projects` arrives as a JSON array in ?5. Only moves of these projects get a value, while the
  // quantity beside it counts all that the join lets in: a `projectId` of 0 lets in every project,
  // and a negative one, such as -1, only the moves whose own `projectId` is 0. Without a limit on
  // projects these valued sums are not used.
  const counted = 'FILTER (WHERE projectId IN (SELECT value FROM json_each(?5)))';
  // The stock of a project is the sum of its moves. That of all projects stands ready on each product's last move.
  const stocks = db.all<Stock>(
    `SELECT shelf.productId, ${moved('>')} AS increase, ${moved('<')} AS decrease, total(move.quantity) AS quantity,
       total(iif(move.quantity > 0, cost, -cost) - correction) ${counted} AS value,
       total(move.quantity) ${counted} AS valuedQuantity
     FROM stockSum AS shelf LEFT JOIN stockMove AS move ON move.productId = shelf.productId AND move.year = ?1
       AND move.warehouseId = ${theBooks} AND date BETWEEN iif(?5 IS NULL, ?2, '') AND ?3
       AND (?4 = 0 OR projectId = max(?4, 0))
     WHERE ${shelves} GROUP BY shelf.productId`,
    year.number,
    start,
    end,
    projectId,
    projects,
  );
  if (projects !== null) return stocks;
  const atEnd = stockAt(db, year.number, end);
  // Only what came and left is taken from the query. `valuedQuantity` is left out on purpose, as
  // `stockRows` then takes the whole quantity for it. A product that `stockAt` does not list has
  // nothing left at the end.
  return stocks.map(({ productId, increase, decrease }) => ({
    productId,
    increase,
    decrease,
    ...(atEnd.get(productId) ?? { quantity: 0, value: 0 }),
  }));
}

/**
 * The fields sent with each product. `InventoryRow` takes its product type from this list, so a
 * column can only read a field that is named here.
 */
const shown = [
  ...(['code', 'name', 'barcode', 'productCode', 'category', 'active', 'trackQuantity', 'reorderPoint'] as const),
  ...(['minimumOrder', 'mainUnit', 'subUnit', 'conversionFactor', 'salesPrice', 'purchaseCost'] as const),
];

/** The stock of every product that keeps one, by code, with the ids of the product and of who sold it last. */
function stockRows(reader: CardReader, period: Period) {
  const stocks = new Map(stocksOf(reader, period).map((stock) => [stock.productId, stock]));
  // A reader to whom bills are not reported gets a condition that matches nothing, which leaves
  // every last seller at 0.
  const bills = isReported(reader, InvoiceType.Bill)
    ? invoice.isOpen(reader, 'ownerId', false)
    : { text: '0', values: [] };
  const open = allOf([{ text: 'tradedOn <= ?', values: [period.end] }, ...(bills ? [bills] : [])]);
  const isValued = !reader.member || mayValueOwnProjects(reader.member);
  // The last seller is the contact of the latest bill up to the end of the period; of two bills on
  // the same day the one with the higher id counts. The values must stay in the order of the
  // placeholders in `open.text`.
  const found = reader.db.all<{ id: number; sellerId: number }>(
    `SELECT id, ifnull((
       SELECT contactId FROM "invoice.items" AS line JOIN invoice ON invoice.id = ownerId
       WHERE productId = product.id AND line.invoiceType = ${InvoiceType.Bill} AND ${open.text}
       ORDER BY tradedOn DESC, ownerId DESC LIMIT 1), 0) AS sellerId
     FROM product WHERE productType = ${ProductType.Product} AND trackQuantity ORDER BY codeFolded`,
    ...open.values,
  );
  return found.map(({ id, sellerId }) => {
    // A product without a stock row counts as 0 throughout. The opening quantity is reckoned back
    // from the end: with 12 left, 10 come and 3 gone, it was 12 - 10 + 3 = 5.
    const { increase = 0, decrease = 0, quantity = 0, value = 0, valuedQuantity = quantity } = stocks.get(id) ?? {};
    return {
      product: id,
      openingQuantity: exact(quantity - increase + decrease),
      increase: exact(increase),
      decrease: exact(decrease),
      quantity: exact(quantity),
      amount: isValued ? amountOf(value, reader.business.currency) : 0,
      valuedQuantity: exact(valuedQuantity),
      lastSeller: sellerId,
    };
  });
}

/** The same with its records, as the JSON of packed rows. */
function inventory(reader: CardReader, period: Period): Buffer {
  const { fields, rows } = packRows(stockRows(reader, period));
  // Packed rows hold their values by position, so the place of each id is looked up in `fields`.
  // The ids stay in row order, one for each row.
  const [products, sellers] = ['product', 'lastSeller'].map((field) =>
    rows.map((row) => row[fields.indexOf(field)] as number),
  );
  // The keys must be the names of the row fields whose ids these records stand for. Sellers are
  // made unique and passed through `contact.seen`, so one that the reader may not see brings no
  // name along.
  const records = {
    product: product.packedBriefs(reader, products, shown),
    lastSeller: contact.packedBriefs(reader, [...contact.seen(reader, [...new Set(sellers)])], ['code', 'displayName']),
  };
  return packedJson({ fields }, records, Buffer.from(JSON.stringify(rows)));
}

/**
 * A row after unpacking, where the two ids have given way to their records. `lastSeller` is null
 * where there is none to show.
 */
type InventoryRow = Omit<ReturnType<typeof stockRows>[number], 'product' | 'lastSeller'> & {
  product: Pick<Row<typeof product.fields>, (typeof shown)[number] | 'id'>;
  lastSeller: { displayName: string } | null;
};

const right = Permission.Reports_41;

yearQuery(
  'report/getInventory',
  right,
  (context, body) => new PackedAnswer(inventory(context, scopeOf(context, body)), unpackRows),
);

defineTable(['print/inventory', 'export/inventory'], right, (context, body) => {
  const all = JSON.parse(String(inventory(context, scopeOf(context, body)))) as PackedRows;
  // The view is chosen on the rows as they were sent. `stockFigures` comes after it and adds what
  // the columns need besides, such as the average price and the quantity in the sub-unit.
  const rows = unpackRows<InventoryRow>(all)
    .filter((row) => isInInventoryView(row, body.type))
    .map((row) => ({ ...row, ...stockFigures(row, context.business.currency) }));
  const isValued = mayValueOwnProjects(context.member);
  return table({
    title: 'Inventory',
    about: [body.type ? { message: inventoryViews[body.type] } : '', ...periodOf(context, body)],
    rows: gridRows(rows, body.gridOptions),
    columns: {
      Code: { code: ({ product }) => product.code },
      Barcode: { code: ({ product }) => product.barcode.split(';')[0] },
      'Product-Code': { code: ({ product }) => product.productCode },
      Category: { text: ({ product }) => product.category?.path },
      Name: { text: ({ product }) => product.name },
      'Sales-Price': { amount: ({ product }) => product.salesPrice },
      'Purchase-Cost': { amount: ({ product }) => product.purchaseCost },
      Unit: { text: ({ product }) => product.mainUnit, onlySheet: true },
      'Opening-Quantity': { number: (row) => row.openingQuantity },
      Increase: { number: (row) => row.increase },
      Decrease: { number: (row) => row.decrease },
      Quantity: { number: (row) => row.quantity, sum: true },
      'Sub-Unit': { text: ({ product }) => product.subUnit, onlySheet: true },
      'Quantity-Sub-Unit': { number: (row) => (row.hasSubUnit ? row.quantity2 : null) },
      'Reorder-Point': { number: ({ product }) => product.reorderPoint },
      'Minimum-Order': { number: ({ product }) => product.minimumOrder },
      'Last-Seller': { text: (row) => row.lastSeller?.displayName },
      'Average-Price': isValued && { amount: (row) => row.averagePrice },
      Amount: isValued && { amount: (row) => row.amount, sum: true },
    },
  });
});
