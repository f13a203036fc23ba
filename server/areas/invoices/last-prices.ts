import { InvoiceType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { product } from '../../kinds/product';
import type { ReadScope } from '../../records/fields';
import { yearDeleting } from '../../records/year-events';
import type { Invoice } from './invoice';

/** The two prices that a product keeps of its sales, and the two of its bills: the latest, and its own. */
const priceFields: Partial<Record<InvoiceType, { last: string; own: string }>> = {
  [InvoiceType.Sales]: { last: 'lastSalesPrice', own: 'salesPrice' },
  [InvoiceType.Bill]: { last: 'lastPurchaseCost', own: 'purchaseCost' },
};

/** Gives each of the products the price of its latest approved line: for a main unit, in the business's currency. */
export function keepLastPrices({ db, business }: ReadScope, type: InvoiceType, productIds: number[]): void {
  const field = priceFields[type]?.last;
  if (!field) return;
  for (const id of new Set(productIds)) {
    const latest = db.get<{ price: number }>(
      `SELECT unitPrice * unitFactor * currencyRate AS price
       FROM "invoice.items" AS line JOIN invoice ON invoice.id = ownerId
       WHERE productId = ? AND line.invoiceType = ? AND tradedOn IS NOT NULL
       ORDER BY tradedOn DESC, ownerId DESC, line.id DESC LIMIT 1`,
      id,
      type,
    );
    product.update(db, id, { [field]: round(latest?.price ?? 0, currencyPrecision(business.currency)) });
  }
}

// When a year is deleted, the latest prices may come from its lines, so they are looked up anew.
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
});

/** Makes the prices of a sale or bill the products' own prices. Goods that were given away leave theirs as it is. */
export function takeOverPrices({ db, business }: ReadScope, row: Invoice): void {
  for (const { product: traded, unitPrice, unitFactor } of row.items) {
    const price = round(unitPrice * unitFactor * row.currencyRate, currencyPrecision(business.currency));
    if (price > 0) product.update(db, traded!.id, { [priceFields[row.invoiceType]!.own]: price });
  }
}
