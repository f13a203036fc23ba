import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { countedIn } from '../../../common/price-list';
import { product } from '../../kinds/product';
import { invoiceSetting, listedNow } from '../../kinds/settings';
import type { YearContext } from '../../http/calls';
import type { ReadScope } from '../../records/fields';
import { yearDeleting } from '../../records/year-events';
import { bookTables } from '../../store/book';
import type { Database } from '../../store/database';
import type { Invoice, InvoiceLine } from './invoice';

/**
 * The two prices that a product keeps of its sales, and the two of its bills: the latest, and its own. The setting says
 * whether its own follows.
 */
const priceFields = {
  [InvoiceType.Sales]: { last: 'lastSalesPrice', own: 'salesPrice', setting: 'updateSalesPrice' },
  [InvoiceType.Bill]: { last: 'lastPurchaseCost', own: 'purchaseCost', setting: 'updatePurchaseCost' },
} as const;
const fieldsOf = (type: InvoiceType) =>
  type === InvoiceType.Sales || type === InvoiceType.Bill ? priceFields[type] : null;

/** The price that a product had before a bill or a sale brought another: it comes back when that goes or is corrected. */
bookTables(`
  CREATE TABLE IF NOT EXISTS replacedCost (
    id INTEGER PRIMARY KEY, productId INTEGER NOT NULL, invoiceId INTEGER NOT NULL,
    cost REAL NOT NULL, price REAL NOT NULL, UNIQUE (productId, invoiceId)
  ) STRICT;
`);

interface Latest {
  /** The price of a main unit, in the business's currency. */
  price: number;
  /** The invoice that names the price; 0 when no approved one is left. */
  invoiceId: number;
}

const findLatest = (db: Database, type: InvoiceType, productId: number) =>
  db.get<Latest>(
    `SELECT iif(mainPrice > 0, mainPrice, unitPrice * unitFactor) * currencyRate AS price, ownerId AS invoiceId
     FROM "invoice.items" AS line JOIN invoice ON invoice.id = ownerId
     WHERE productId = ? AND line.invoiceType = ? AND tradedOn IS NOT NULL AND unitPrice > 0
     ORDER BY tradedOn DESC, ownerId DESC, line.id DESC LIMIT 1`,
    productId,
    type,
  ) ?? { price: 0, invoiceId: 0 };

/** Gives each of the products the price of its latest approved line that wasn't given away, and answers what it has found. */
export function keepLastPrices({ db, business }: ReadScope, type: InvoiceType, productIds: number[]) {
  const found = new Map<number, Latest>();
  const field = fieldsOf(type)?.last;
  if (!field) return found;
  for (const id of new Set(productIds)) {
    const latest = findLatest(db, type, id);
    const price = round(latest.price, currencyPrecision(business.currency));
    product.update(db, id, { [field]: price });
    found.set(id, { ...latest, price });
  }
  return found;
}

// When a year is deleted, the latest prices may come from its lines, so they are looked up anew, and the costs that its
// bills have brought go.
yearDeleting.listen((context) => {
  const lines = context.db.all<{ productId: number; invoiceType: InvoiceType }>(
    `UPDATE "invoice.items" SET tradedOn = NULL
     WHERE tradedOn IS NOT NULL AND ownerId IN (SELECT id FROM invoice WHERE year = ?) RETURNING productId, invoiceType`,
    context.year.number,
  );
  for (const type of [InvoiceType.Sales, InvoiceType.Bill]) {
    const ofType = lines.filter(({ invoiceType }) => invoiceType === type);
    keepLastPrices(
      context,
      type,
      ofType.map(({ productId }) => productId),
    );
  }
  const replaced = context.db.all<Pick<Invoice, 'id' | 'invoiceType'> & { productId: number }>(
    'SELECT invoice.id, invoiceType, productId FROM replacedCost JOIN invoice ON invoice.id = invoiceId WHERE year = ?',
    context.year.number,
  );
  for (const row of replaced) takePriceBack(context.db, row, row.productId);
});

/** Whether a line has the price that a main unit's price makes for the line's unit. */
const isWorth = ({ unitPrice, unitFactor }: InvoiceLine, mainPrice: number, currency: string): boolean =>
  round(mainPrice / unitFactor, currencyPrecision(currency)) === unitPrice;

/** The price of a main unit by which a line goes. A typed one counts where it makes the price of the line's unit. */
export const mainPriceOf = (line: InvoiceLine, currency: string): number =>
  line.mainPrice > 0 && isWorth(line, line.mainPrice, currency) ? line.mainPrice : line.unitPrice * line.unitFactor;

/** The same as a product keeps it: in the business's currency. */
const priceBy = ({ business }: ReadScope, line: InvoiceLine, { currency, currencyRate }: Invoice): number =>
  round(mainPriceOf(line, currency) * currencyRate, currencyPrecision(business.currency));

/**
 * Whether a line has a price that the editor proposes for its unit: at one of the rates the product's own, or for a
 * customer, unless these are closed to the member, one from a price list.
 */
export function isProposed(
  scope: ReadScope,
  line: InvoiceLine,
  { invoiceType, currency }: Invoice,
  rates: number[],
  withLists = true,
): boolean {
  const { salesPrice, purchaseCost, priceList } = line.product!;
  const { withCustomer } = invoiceKinds[invoiceType];
  const own = withCustomer ? salesPrice : purchaseCost;
  const listed = withCustomer && withLists ? countedIn(listedNow(scope, priceList), currency) : [];
  const prices = [...rates.map((rate) => own / rate), ...listed];
  return prices.some((price) => isWorth(line, price, currency));
}

/**
 * Lets the prices of products follow an approved invoice that was saved, or deleted: then `row` is null. Their own price
 * is taken from a sale or bill that is the latest and has brought a new one, if the member may change prices.
 */
export function followPrices(context: YearContext, row: Invoice | null, old: Invoice | null): void {
  const { invoiceType } = (row ?? old)!;
  const lines = [...(row?.items ?? []), ...(old?.items ?? [])];
  const latest = keepLastPrices(
    context,
    invoiceType,
    lines.map((line) => line.product!.id),
  );
  const fields = fieldsOf(invoiceType);
  if (!fields) return;

  const follows = invoiceSetting.read(context)[fields.setting];
  const mayChange = context.can(invoiceKinds[invoiceType].rights.changePrice);
  const broughtBy = 'SELECT 1 FROM replacedCost WHERE productId = ? AND invoiceId = ? AND price = ?';
  for (const line of (mayChange && row?.items) || []) {
    const { product: traded } = line;
    // Also once the setting was turned off, a price that this invoice has brought is corrected with it.
    if (!follows && !context.db.get(broughtBy, traded!.id, row!.id, traded![fields.own])) continue;
    if (latest.get(traded!.id)!.invoiceId !== row!.id || !isNewPrice(context, line, row!, old)) continue;
    const price = priceBy(context, line, row!);
    product.update(context.db, traded!.id, { [fields.own]: price });
    context.db.run(
      `INSERT INTO replacedCost (productId, invoiceId, cost, price) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET price = excluded.price`,
      traded!.id,
      row!.id,
      traded![fields.own],
      price,
    );
  }
  const priced = (row?.items ?? []).map((line) => ({ id: line.product!.id, price: priceBy(context, line, row!) }));
  const pricesNow = groupBy(priced, ({ id }) => id);
  // What it has brought goes with it, also when the setting was turned off meanwhile.
  for (const line of old?.items ?? []) {
    const { id } = line.product!;
    const before = priceBy(context, line, old!);
    const now = (pricesNow.get(id) ?? []).map(({ price }) => price);
    const isGone = !now.length || (!now.includes(before) && context.db.get(broughtBy, id, old!.id, before));
    // One that others have followed says from now on what the product costs once those go, if the member may set that.
    const isFollowed = latest.get(id)!.invoiceId !== old!.id;
    const corrected = isFollowed && mayChange ? now.find((price) => price > 0) : undefined;
    if (isGone) takePriceBack(context.db, old!, id, corrected);
  }
}

/**
 * Gives a product the price that it had before an invoice that no longer says its own. It keeps a price that others have
 * brought since, and one at which it was traded last: from now on that invoice has brought it. With a `corrected` price
 * the invoice goes on counting, by that.
 */
function takePriceBack(
  db: Database,
  source: Pick<Invoice, 'id' | 'invoiceType'>,
  productId: number,
  corrected?: number,
): void {
  const { own, last } = fieldsOf(source.invoiceType)!;
  const replaced = db.get<{ id: number; cost: number; price: number }>(
    'SELECT id, cost, price FROM replacedCost WHERE productId = ? AND invoiceId = ?',
    productId,
    source.id,
  );
  if (!replaced) return;
  const { id, cost, price } = replaced;
  const prices = db.get<{ own: number; last: number }>(
    `SELECT ${own} AS own, ${last} AS last FROM product WHERE id = ?`,
    productId,
  )!;
  const former = corrected ?? cost;
  const later = `productId = ? AND id > ? AND invoiceId IN (SELECT id FROM invoice WHERE invoiceType = ${source.invoiceType})`;
  const isLaterToo = db.get(`SELECT 1 FROM replacedCost WHERE ${later} AND price = ?`, productId, id, price);
  if (corrected === undefined) db.run('DELETE FROM replacedCost WHERE id = ?', id);
  else db.run('UPDATE replacedCost SET price = ? WHERE id = ?', corrected, id);
  // What a later invoice of the type has replaced is now what this one leaves behind.
  db.run(`UPDATE replacedCost SET cost = ? WHERE ${later} AND cost = ?`, former, productId, id, price);
  if (prices.own !== price || isLaterToo) return;
  // One that had no price before has that of the latest invoice that is left.
  const next = prices.last === price ? price : former || prices.last;
  product.update(db, productId, { [own]: next });
  if (next === former) return;
  db.run(
    'INSERT OR IGNORE INTO replacedCost (productId, invoiceId, cost, price) VALUES (?, ?, ?, ?)',
    productId,
    findLatest(db, source.invoiceType, productId).invoiceId,
    former,
    next,
  );
}

/** Whether the customer buys the product by a price list of his own: what is agreed with him holds for nobody else. */
function hasOwnPrice(scope: ReadScope, { product: traded }: InvoiceLine, { invoiceType, contact }: Invoice): boolean {
  const title = invoiceKinds[invoiceType].withCustomer && contact!.priceList;
  return !!title && listedNow(scope, traded!.priceList).some((entry) => entry.title === title);
}

/**
 * Whether a line says what its product costs from now on: somebody has typed its price, which is neither proposed nor
 * stood in the invoice as that was approved before. What was given away says nothing of it.
 */
function isNewPrice(scope: ReadScope, line: InvoiceLine, row: Invoice, old: Invoice | null): boolean {
  if (!line.priceTyped || line.unitPrice <= 0 || isProposed(scope, line, row, [row.currencyRate])) return false;
  if (hasOwnPrice(scope, line, row)) return false;
  const before = old?.status === InvoiceStatus.Approved ? old.items : [];
  const price = priceBy(scope, line, row);
  return !before.some((former) => {
    if (former.product!.id !== line.product!.id) return false;
    // Prices of other programs may be finer than the currency.
    if (priceBy(scope, former, old!) === price) return true;
    const counted = (former.unitPrice * former.unitFactor * old!.currencyRate) / row.currencyRate;
    return isWorth(line, counted, row.currency);
  });
}
