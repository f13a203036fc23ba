import { InvoiceType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { product } from '../../kinds/product';
import type { ReadScope } from '../../records/fields';
import { yearDeleting } from '../../records/year-events';
import type { Invoice } from './invoice';

/** What a product keeps of its sales and of its bills. */
const priceFields: Partial<Record<InvoiceType, { last: string; own: string }>> = {
  [InvoiceType.Sales]: { last: 'lastSalesPrice', own: 'salesPrice' },
  [InvoiceType.Bill]: { last: 'lastPurchaseCost', own: 'purchaseCost' },
};

/** Gives each product of the invoices the price of its latest approved line: of a main unit, in the business's currency. */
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

// The lines of a year that goes are the latest no more.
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

/** Makes the prices of a sale or bill its products' own. What was given away has no price to keep. */
export function takeOverPrices({ db, business }: ReadScope, row: Invoice): void {
  for (const { product: traded, unitPrice, unitFactor } of row.items) {
    const price = round(unitPrice * unitFactor * row.currencyRate, currencyPrecision(business.currency));
    if (price > 0) product.update(db, traded!.id, { [priceFields[row.invoiceType]!.own]: price });
  }
}
