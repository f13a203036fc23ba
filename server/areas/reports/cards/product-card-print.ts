/*
 * Turns a product's card into tables, one for each tab, and offers them for print and export.
 * `tablesOf` loads the card once, brings its quantities into the chosen unit and builds all the
 * tables. Printing picks the one that `body.tab` names, while the export takes them all. The
 * grid's filters and order touch only the table of the tab on show, in both cases.
 */
import type { Body } from '../../../../common/calls/described';
import { invoiceKinds, invoiceName } from '../../../../common/invoice-kinds';
import { givenName, madeText } from '../../../../common/localization/message';
import { exact } from '../../../../common/quantities';
import { Permission } from '../../../../common/permission';
import {
  priceOfOne,
  ProductCardEntryType,
  ProductCardPrint,
  runStock,
  tradeByContact,
  warehouseLineTitles,
  warehouseRows,
} from '../../../../common/reports/product-card';
import type { YearContext } from '../../../http/calls';
import { notFound } from '../../../http/refusal';
import { isTracked } from '../../../kinds/tracking';
import { warehouse } from '../../../kinds/warehouse';
import { defineExport, definePrint, gridRows, periodOf } from '../../../print/define-table';
import { translatorOf } from '../../../print/printing';
import { type Columns, type Table, table } from '../../../print/table';
import { scopeOf } from '../report';
import { productCard } from './product-card';

type Quantities = Record<'quantityIn' | 'quantityOut' | 'balance', number>;

/** The tabs of a product's card as tables, their quantities in the chosen unit. */
function tablesOf(context: YearContext, body: Body<'export/productCard'>) {
  /** The grid's filters and order are those of the tab that it shows. */
  const tab = <Row>(place: ProductCardPrint, description: Table<Row>): Table =>
    place === body.tab
      ? table({ ...description, rows: gridRows(description.rows, body.gridOptions) })
      : table({ ...description, filtered: false });
  const t = translatorOf(context);
  const card = productCard(context, body.productId, scopeOf(context, body));
  const { product } = card;
  // Called for what it does to the entries themselves, so it must run before `lineOf` copies their
  // balances into the rows.
  if (isTracked(product)) runStock(card.transactions);
  const inSubUnit = body.showSubUnit && product.subUnit;
  // With a conversion factor of 12, a quantity of 2.5 in the main unit is printed as 30 in the
  // sub-unit. A product without a sub-unit keeps its main unit, whatever the body asks for.
  const [unit, factor] = inSubUnit ? [product.subUnit, product.conversionFactor] : [product.mainUnit, 1];
  const inUnit = (quantity: number) => exact(quantity * factor);
  // Prices are those of the main unit, also where the other one is counted.
  const priceTitle = inSubUnit ? madeText(t.translate('Price-Per-x', product.mainUnit)) : 'Unit-Price';
  const about = [
    `${product.code} - ${product.name}`,
    unit && `${t.translate('Unit')}: ${unit}`,
    ...periodOf(context, body),
  ];

  type Entry = (typeof card.transactions)[number];
  // An entry with an invoice type but no invoice gets the general title of that type. Of the
  // entries without a type, whatever is not an opening is titled as a stock-taking.
  const titleOf = ({ type, invoice, invoiceType, stockTaking }: Entry) => {
    if (invoiceType)
      return invoice ? invoiceName(t, invoice, invoiceType) : t.translate(invoiceKinds[invoiceType].title);
    return type === ProductCardEntryType.Opening
      ? t.translate('Opening-Quantity')
      : `${t.translate('Stock-Taking')} # ${stockTaking?.number}`;
  };
  // Converts just these three fields. Any other quantity in the row, such as `quantity` itself,
  // stays in the main unit.
  const counted = <Row extends Quantities>(row: Row) => ({
    ...row,
    quantityIn: inUnit(row.quantityIn),
    quantityOut: inUnit(row.quantityOut),
    balance: inUnit(row.balance),
  });
  // The price is worked out from the entry's own `quantity`, which `counted` leaves alone: 5 boxes
  // of 12 may be printed as 60 pieces, yet the amount is still set against 5.
  const lineOf = (entry: Entry) => ({
    ...counted(entry),
    title: titleOf(entry),
    unitPrice: priceOfOne(entry.amount, entry.quantity, context.business.currency),
  });
  type Line = ReturnType<typeof lineOf>;
  // Shared by the transactions, the drafts and the warehouses. A balance already carries the lines
  // before it, so it is marked as running and not summed.
  const quantities: Columns<Quantities> = {
    In: { number: (row) => row.quantityIn, sum: true, blankZero: true },
    Out: { number: (row) => row.quantityOut, sum: true, blankZero: true },
    Balance: { number: (row) => row.balance, running: true },
  };
  const lineColumns: Columns<Line> = {
    Date: { date: (row) => row.dateTime },
    Number: { code: (row) => row.document?.number },
    Description: { text: (row) => row.title },
    Contact: { text: ({ contact }) => contact && `${contact.code} - ${contact.displayName}` },
    ...quantities,
    Amount: { amount: (row) => row.amount },
    'Unit-Price': { amount: (row) => row.unitPrice, title: priceTitle },
  };

  // The places count as in the page's select of warehouses.
  const places = context.year.useInventorySystem
    ? warehouse.all(context, ['active', '=', true], [{ selector: 'code' }])
    : [];
  // The order of the keys is the order of the exported tables. A warehouse's tab number is
  // `ProductCardPrint.Warehouse` plus its place among the active ones by code, not its id, so the
  // list above must keep the order that the page uses. Where the year does not use the inventory
  // system there are no such tables.
  return {
    transactions: tab(ProductCardPrint.Transactions, {
      title: 'Product-Card',
      about,
      rows: card.transactions.map(lineOf),
      columns: lineColumns,
      carry: true,
    }),
    contacts: tab(ProductCardPrint.Contacts, {
      title: 'Customers-Vendors',
      about,
      rows: tradeByContact(card.transactions).map((row) => ({
        ...row,
        buyCount: inUnit(row.buyCount),
        sellCount: inUnit(row.sellCount),
      })),
      columns: {
        Code: { code: (row) => row.contact.code },
        Name: { text: (row) => row.contact.displayName },
        'Buy-Count': { number: (row) => row.buyCount, sum: true },
        'Sell-Count': { number: (row) => row.sellCount, sum: true },
        'Buy-Amount': { amount: (row) => row.buyAmount, sum: true },
        'Sell-Amount': { amount: (row) => row.sellAmount, sum: true },
      },
    }),
    drafts: tab(ProductCardPrint.Drafts, {
      title: 'Draft',
      about,
      rows: card.draftInvoices.map(lineOf),
      columns: { ...lineColumns, Number: false, Balance: false, 'Unit-Price': false },
    }),
    warehouses: places.map(({ id, name }, place) =>
      tab(ProductCardPrint.Warehouse + place, {
        title: givenName(name),
        about,
        rows: warehouseRows(card.warehouseItems, id).map(counted),
        columns: {
          Date: { date: (row) => row.dateTime },
          Number: { code: (row) => row.number || null },
          Type: { message: (row) => warehouseLineTitles[row.receiptType] },
          Note: { text: (row) => row.notes },
          ...quantities,
        },
      }),
    ),
    serials: tab(ProductCardPrint.Serials, {
      title: 'Serial-Number',
      about,
      rows: card.serialNumbers.map((row) => ({
        ...row,
        title: row.invoice ? invoiceName(t, row.invoice, row.invoiceType) : t.translate('Opening-Balance'),
      })),
      columns: {
        'Serial-Number': { code: (row) => row.serial },
        Date: { date: ({ invoice }) => invoice?.dateTime },
        Number: { code: ({ invoice }) => invoice?.number },
        Description: { text: (row) => row.title },
        Contact: { text: ({ invoice }) => invoice?.contactTitle },
      },
    }),
  };
}

const right = Permission.Reports_42;

definePrint('print/productCard', right, (context, body) => {
  const { transactions, contacts, drafts, warehouses, serials } = tablesOf(context, body);
  // The tab is an index here, so transactions, contacts and drafts must be 0, 1 and 2 in
  // `ProductCardPrint`, and warehouses must begin at 3. Serials are asked for by name, because the
  // number of warehouses varies: with two of them the list ends at 4.
  const chosen =
    body.tab === ProductCardPrint.Serials ? serials : [transactions, contacts, drafts, ...warehouses][body.tab];
  // Reached when the tab points past the last warehouse, for example after one was made inactive
  // while the page was still open.
  if (!chosen) throw notFound('Warehouse-Not-Found');
  return chosen;
});

// `warehouses` is itself a list, and `flat` puts its tables in line between the drafts and the
// serials.
defineExport('export/productCard', right, (context, body) => Object.values(tablesOf(context, body)).flat());
