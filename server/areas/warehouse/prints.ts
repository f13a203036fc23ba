/*
 * Turns receipts, stock counts and inventories of the warehouse into printed forms and into tables
 * to print or export. A handler loads its records, takes or reshapes their lines as rows, and
 * describes the columns as small objects that read one row at a time. Receipts and counts share
 * the head facts and the product columns, while both inventories build on one set of columns that
 * converts to the chosen unit. A column that doesn't apply, or that the member has no right to, is
 * replaced by a false or null entry.
 */
import { WarehouseReceiptType } from '../../../common/enums';
import { joinFilters, type Filter, type LoadOptions } from '../../../common/filter';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { givenName, madeText } from '../../../common/localization/message';
import { round } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { disagrees, isLow, shownFactorOf } from '../../../common/quantities';
import { maySeeCosts, mayValueStock } from '../../../common/rights';
import { foundBeyond } from '../../../common/stock-count';
import { warehouseReceiptNames } from '../../../common/warehouse-receipt-types';
import type { YearContext } from '../../http/calls';
import { warehouse } from '../../kinds/warehouse';
import { textOf } from '../../records/faults';
import { defineExport, definePrint, defineTable, gridRows, listRows, periodOf } from '../../print/define-table';
import { facts } from '../../print/form-blocks';
import { defineForm, formPdf, formTable } from '../../print/forms';
import { beside } from '../../print/pieces';
import { type Column, type Columns, type Fact, table } from '../../print/table';
import { referenceValue } from '../../print/values';
import { allBarcodes } from '../products/product-fields';
import { warehouseQuery, withWarehouses } from './calls';
import { allInventory, inventoryAmount, inventoryBetween, inventoryPage, type StockRow } from './inventory';
import { inOwnUnit, ownUnit, type ReceiptLine, type WarehouseReceipt, warehouseReceipt } from './receipt';
import { stockFor, wholeReceipt } from './receipt-calls';
import { type StockTaking, stockTaking } from './stock-taking';

const warehouseTable = withWarehouses(defineTable);
const warehousePrint = withWarehouses(definePrint);
const warehouseExport = withWarehouses(defineExport);
const warehouseForm = withWarehouses(defineForm);

/**
 * The type admits a missing product, yet the columns below read it with `!`, so a row must come
 * with its product loaded.
 */
type OfProduct = { product: StockRow['product'] | null };

/**
 * Meant to be spread first into a larger set. A later key of the same name replaces the column but
 * keeps its place, since an object keeps the position of a key's first insertion; that is how
 * receipt lines swap `Unit` without moving it.
 */
const productColumns = (nameWidth: number): Columns<OfProduct> => ({
  '#': {},
  Code: { code: ({ product }) => product!.code, width: 16 },
  Product: { text: ({ product }) => product!.name, below: ({ product }) => product!.productCode, width: nameWidth },
  Unit: { text: ({ product }) => product!.mainUnit, width: 14 },
});

/** Arranges the facts in the head of a print in two columns. */
function headFacts(entries: Fact[]) {
  // Empty facts go before the halving, so that the two columns stay even: of eight entries with
  // five filled, three stand on the left and two on the right. A fact wrapped in an object, such
  // as `{ message }`, counts as filled whatever it holds.
  const given = entries.filter(([, value]) => value);
  const half = Math.ceil(given.length / 2);
  return beside(
    [
      ['1*', facts(given.slice(0, half))],
      ['1*', facts(given.slice(half))],
    ],
    4,
  );
}

// ------------------------------------------------------------------------------------------------------ Receipts

const invoiceName = ({ language }: YearContext, { invoice }: WarehouseReceipt) =>
  invoice && `${textOf(language, invoiceKinds[invoice.invoiceType].title)} ${invoice.number}`;

const receiptTitle = ({ isReceiving }: WarehouseReceipt) =>
  isReceiving ? 'Warehouse-Input-Receipt' : 'Warehouse-Output-Receipt';

/**
 * Receipts and counts both have these two fields, so one function serves either print.
 */
const numberAndDate = ({ number, dateTime }: WarehouseReceipt | StockTaking): Fact[] => [
  ['Number', { code: number }],
  ['Date', { date: dateTime }],
];

/**
 * Lists facts that may be empty and leaves dropping them to the caller: `headFacts` does so for
 * the form, and the export of one receipt filters by itself. A receipt with an invoice names that
 * invoice in place of its type.
 */
const receiptFacts = (context: YearContext, receipt: WarehouseReceipt): Fact[] => [
  ['Warehouse', receipt.warehouse!.name],
  ['Destination-Warehouse', receipt.destinationWarehouse?.name],
  receipt.invoice
    ? ['Invoice', invoiceName(context, receipt)]
    : ['Type', { message: warehouseReceiptNames[receipt.receiptType] }],
  [receipt.isReceiving ? 'Vendor' : 'Buyer', receipt.invoice?.contactTitle],
  ['Carrier', receipt.freight],
  ['Delivery', receipt.delivery],
  ['Project', receipt.project?.title],
  ['Note', receipt.notes],
];

/**
 * Quantities are converted from the stored unit to the line's own by `inOwnUnit`, the stock
 * included, so that both figures of a line can be compared. Null for `stock` gives no inventory
 * column, while a product that the map lacks counts as 0.
 */
const lineColumns = (stock: Map<number, number> | null): Columns<ReceiptLine> => ({
  ...productColumns(60),
  Unit: { text: ownUnit, width: 14 },
  Quantity: { number: (line) => inOwnUnit(line, line.quantity), sum: true, width: 20 },
  Inventory: stock && { number: (line) => inOwnUnit(line, stock.get(line.product!.id) ?? 0), width: 20 },
  Reference: { text: (line) => referenceValue(line.reference), width: 22 },
  Note: { text: (line) => line.notes, width: 40 },
});

warehouseForm('print/warehouseReceipt', Permission.WarehouseReceipt_Print, (context, id, { showInventory }) => {
  const receipt = wholeReceipt(context, id);
  // Null has two sources here: the inventory wasn't asked for, or `stockFor` withholds it from
  // this member. Either way the form loses the column. No receipts are set apart, so the stock
  // shown includes what this receipt itself has moved.
  const stock = showInventory ? stockFor(context, receipt) : null;
  return {
    settings: receipt.isReceiving ? 'warehouseReceiptIn' : 'warehouseReceiptOut',
    title: receiptTitle(receipt),
    facts: numberAndDate(receipt),
    body: [headFacts(receiptFacts(context, receipt)), formTable({ rows: receipt.items, columns: lineColumns(stock) })],
    signatures: ['Warehouse-Keeper', receipt.isReceiving ? 'Delivered-By' : 'Delivery'],
  };
});

warehouseExport('export/warehouseReceiptSingle', Permission.WarehouseReceipt_View, (context, { id }) => {
  const receipt = wholeReceipt(context, id);
  // Takes the columns of the printed form apart to put name and product code into cells of their
  // own, where the form sets one below the other. Without stock there is no inventory column to
  // take over.
  const { Code, Unit, Quantity, Reference, Note } = lineColumns(null);
  return table<ReceiptLine>({
    title: receiptTitle(receipt),
    facts: [...numberAndDate(receipt), ...receiptFacts(context, receipt).filter(([, value]) => value)],
    rows: receipt.items,
    columns: {
      Code,
      Product: { text: (line) => line.product!.name },
      'Product-Code': { code: (line) => line.product!.productCode },
      Unit,
      Quantity,
      Reference,
      Note,
    },
  });
});

warehouseTable(
  ['print/warehouseReceiptList', 'export/warehouseReceiptList'],
  { print: Permission.WarehouseReceipt_Print, export: Permission.WarehouseReceipt_View },
  (context, { title, loadOptions, idList }) =>
    table({
      title: 'Warehouses-Receipts',
      about: [title ? { message: madeText(title) } : null],
      paperSize: 'A4-Landscape',
      rows: listRows(warehouseReceipt, context, { loadOptions, idList }),
      columns: {
        Number: { code: (row) => row.number },
        Date: { date: (row) => row.dateTime },
        Type: { message: (row) => warehouseReceiptNames[row.receiptType] },
        Warehouse: { text: (row) => row.warehouse!.name },
        'Destination-Warehouse': {
          // The destination is read with `!` only after the type has proved to be a transfer;
          // other types get a blank cell.
          text: (row) => (row.receiptType === WarehouseReceiptType.Transfer ? row.destinationWarehouse!.name : ''),
        },
        Invoice: { code: (row) => row.invoice?.number },
        Contact: { text: (row) => row.invoice?.contactTitle },
        Note: { text: (row) => row.notes },
        Project: { text: (row) => row.project?.title },
      },
    }),
);

// ------------------------------------------------------------------------------------------------------ Counts

const statusOf = ({ finished }: StockTaking) => (finished ? 'Finished' : 'In-Progress');

warehouseQuery('print/stockTaking', Permission.StockTaking_Print, (context, body) => {
  const row = stockTaking.get(context, body.id);
  type Line = StockTaking['items'][number];
  // Quantities that were not counted yet stay blank, to be filled in by hand.
  const counted = (field: `quantity${1 | 2 | 3}` | 'finalQuantity'): Column<Line> => ({
    // A negative quantity marks a count that hasn't been made. A count of 0 is a real result and
    // is printed as 0, so the test must stay `< 0` and not become a test for a falsy value.
    number: (line) => (line[field] < 0 ? null : line[field]),
    width: 16,
  });
  const columns: Columns<Line> = {
    ...productColumns(52),
    'Initial-Quantity': { number: (line) => line.initialQuantity, width: 16 },
    'First-Count': counted('quantity1'),
    'Second-Count': counted('quantity2'),
    'Third-Count': counted('quantity3'),
    'Final-Quantity': counted('finalQuantity'),
    Difference: { number: foundBeyond, blankZero: true, width: 18 },
  };
  const head = headFacts([
    ['Warehouse', row.warehouse!.name],
    ['Status', { message: statusOf(row) }],
    ['Person', row.person],
    ['Project', row.project?.title],
    ['Note', row.notes],
  ]);
  // `formPdf` takes a list of forms, so the single count goes in as a list of one. The permission
  // was already asked for when the query was registered.
  return formPdf(context, [
    {
      settings: 'stockTaking',
      title: 'Stock-Taking',
      facts: numberAndDate(row),
      body: [head, formTable({ rows: row.items, columns })],
      signatures: ['Person', 'Warehouse-Keeper', 'Approved-By'],
    },
  ]);
});

warehousePrint('print/stockTakingList', Permission.StockTaking_Print, (context, body) =>
  table({
    title: 'Stock-Taking',
    rows: listRows(stockTaking, context, body),
    columns: {
      Number: { code: (row) => row.number },
      Date: { date: (row) => row.dateTime },
      Warehouse: { text: (row) => row.warehouse!.name },
      Description: { text: (row) => row.notes },
      Status: { message: statusOf },
    },
  }),
);

// ------------------------------------------------------------------------------------------------------ Inventories

const inventoryTabs: Message[] = ['', 'ROP-Control', 'Negative-Quantity', 'Quantity-Difference'];
/**
 * The index follows the order of `inventoryTabs`, which must match the tab numbers that the two
 * inventory handlers test. A missing or unknown tab gives null, and thus no line about it.
 */
const tabName = (tab: number) => (inventoryTabs[tab] ? { message: inventoryTabs[tab] } : null);
const isToOrder = ({ product }: OfProduct) => isLow(product!);

/**
 * The columns with which both lists of the inventory begin, and a maker of columns with quantities in the chosen unit.
 */
function inventoryColumns<Row extends OfProduct>(showSubUnit?: boolean | null) {
  // The number of shown units in one main unit, or 1 when main units are wanted. Quantities are
  // multiplied by it and prices divided: with a factor of 12, a quantity of 2.5 shows as 30 and a
  // price of 120 as 10.
  const factorOf = ({ product }: Row) => (showSubUnit ? shownFactorOf(product!) : 1);
  // Rounds after converting, not before, so that an error of rounding isn't multiplied by the
  // factor.
  const quantity = (read: (row: Row) => number): Column<Row> => ({
    number: (row) => round(read(row) * factorOf(row), 4),
    width: 18,
  });
  // A product without a sub-unit falls back to its main unit here, even when sub-units were asked
  // for.
  const first: Columns<Row> = {
    Code: { code: ({ product }) => product!.code, width: 15 },
    'Product-Code': { code: ({ product }) => product!.productCode, width: 18 },
    Barcode: { code: ({ product }) => allBarcodes(product!), onlySheet: true },
    Category: { text: ({ product }) => product!.category?.path, width: 26 },
    Name: { text: ({ product }) => product!.name, width: 55 },
    Unit: { text: ({ product }) => (showSubUnit && product!.subUnit) || product!.mainUnit, width: 14 },
    'Reorder-Point': quantity(({ product }) => product!.reorderPoint),
    'Accounting-Quantity': quantity(({ product }) => product!.quantity),
  };
  // The factor goes out too, because prices need it as a divisor and can't use `quantity`.
  return { first, quantity, factorOf };
}

warehouseTable(
  ['print/warehouseInventory', 'export/warehouseInventory'],
  Permission.Warehouse_Inventory_List,
  (context, { warehouseId, tab, showSubUnit, ...body }) => {
    const { year, business } = context;
    // A missing bound falls back to that of the year, and whatever follows the tenth character,
    // such as a time, is cut off.
    const [start, end] = [body.start ?? year.startDate, body.end ?? year.endDate].map((day) => day.slice(0, 10));
    // Decides two things below: where the rows come from, and whether they may be valued.
    const isYear = start === year.startDate && end === year.endDate;
    const negative: Filter = [['product.quantity', '<', 0], 'or', ['quantity', '<', 0]];
    // Passes on just the filter and the sorting, so paging among the load options has no effect on
    // the print. The negative tab becomes part of the filter, while the reorder tab travels as a
    // flag of its own.
    const ofYear = ({ filter, sort }: LoadOptions) =>
      inventoryPage(
        context,
        warehouseId,
        { filter: joinFilters(filter, tab === 2 ? negative : null), sort },
        tab === 1,
      );
    // The same conditions for rows that are already in memory: tab 1 asks for products to order,
    // tab 2 for a negative quantity in this warehouse or in the accounts.
    const inTab = (row: StockRow) =>
      tab === 1 ? isToOrder(row) : tab !== 2 || row.quantity < 0 || row.product.quantity < 0;
    // The whole year is filtered and sorted by `inventoryPage` from the load options. Any other
    // period is computed in full, narrowed to the tab, and then arranged by `gridRows` from the
    // grid's options.
    const rows = isYear
      ? ofYear(body.loadOptions ?? {}).data
      : gridRows(inventoryBetween(context, warehouseId, start, end).filter(inTab), body.gridOptions);
    // Keyed by the id of the inventory row, by which the amount column looks them up. The call
    // takes no period, which is why the amount is shown for the whole year alone.
    const prices = new Map(inventoryAmount(context, warehouseId).amounts.map(({ id, unitPrice }) => [id, unitPrice]));
    const { first, quantity, factorOf } = inventoryColumns<StockRow>(showSubUnit);
    const precision = currencyPrecision(business.currency);
    // Divides where quantities multiply, so that price times quantity stays the same in either
    // unit, apart from rounding. The result is rounded to the precision of the business's
    // currency.
    const price = (read: (product: StockRow['product']) => number): Column<StockRow> => ({
      amount: (row) => round(read(row.product) / factorOf(row), precision),
      onlySheet: true,
    });
    return table<StockRow>({
      title: 'Inventory',
      about: [warehouse.get(context, warehouseId).name, ...periodOf(context, { start, end }), tabName(tab)],
      paperSize: 'A4-Landscape',
      rows,
      columns: {
        ...first,
        'Sales-Price': price(({ salesPrice }) => salesPrice),
        'Purchase-Cost': maySeeCosts(context.member) && price(({ purchaseCost }) => purchaseCost),
        'Opening-Quantity': quantity((row) => row.opening),
        Increase: quantity((row) => row.increase),
        Decrease: quantity((row) => row.decrease),
        'Warehouse-Quantity': quantity((row) => row.quantity),
        Amount: isYear &&
          mayValueStock(context.member) && {
            // Both factors are in the main unit, so the amount doesn't change with the unit shown:
            // 3 boxes at 40 make 120, also when the quantity reads 36 pieces. Each row needs an
            // entry in `prices`, as the lookup is asserted.
            amount: (row) => round(row.quantity * prices.get(row.id)!, precision),
            sum: true,
            width: 28,
          },
      },
    });
  },
);

warehouseTable(['print/allInventory', 'export/allInventory'], Permission.Warehouse_Inventory_List, (context, body) => {
  const { warehouses, rows } = allInventory(context);
  type Row = (typeof rows)[number];
  // Picked by tab number, in the order of `inventoryTabs`; an unknown or missing number shows all
  // rows. The negative tab looks into each warehouse as well, since a total can hide a lack: 5 in
  // one and -2 in another still add up to 3.
  const tabs: ((row: Row) => boolean)[] = [
    () => true,
    isToOrder,
    (row) => [row.product.quantity, row.quantity, ...Object.values(row.warehouseQuantity)].some((one) => one < 0),
    disagrees,
  ];
  // The grid has a field for each warehouse, and its filters name them.
  const asInGrid = rows.filter(tabs[body.tab] ?? tabs[0]).map((row) => ({
    ...row,
    ...Object.fromEntries(warehouses.map(({ id }) => [`w_${id}`, row.warehouseQuantity[id] ?? 0])),
  }));
  const { first, quantity } = inventoryColumns<Row>(body.showSubUnit);
  // The key is made from the id and the name is just the title, so two warehouses of the same name
  // keep separate columns. A product that never came to a warehouse shows 0 there.
  const held = warehouses.map(({ id, name }) => [
    `w_${id}`,
    { ...quantity((row) => row.warehouseQuantity[id] ?? 0), title: givenName(name) },
  ]);
  // The rows go in with their `w_` fields, so that the grid's filters and sorting find the same
  // names as on the screen.
  return table<Row>({
    title: 'All-Inventory',
    about: [tabName(body.tab)],
    paperSize: 'A4-Landscape',
    rows: gridRows(asInGrid, body.gridOptions),
    columns: { ...first, ...Object.fromEntries(held), 'All-Warehouses': quantity((row) => row.quantity) },
  });
});
