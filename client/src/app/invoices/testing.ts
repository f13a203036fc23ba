/*
 * Provides sample data for tests: a business, two products and a helper that opens an invoice as
 * lines. The first import is there for its side effects alone, so it must stay although no name is
 * taken from it.
 */
import '@common/localization/locale';
import { InvoiceType } from '@common/enums';
import { Business } from '@core/models/business';
import { Invoice } from '@core/models/invoice';
import type { Json } from '@core/models/model';
import { Product } from '@core/models/product';
import { InvoiceLines } from './lines/invoice-lines';

export const business = new Business({ currency: 'IRR' });

/** Tea is sold by the box of twelve, and taxed at 10 % when sold and at 5 % when bought. */
export const tea = new Product({
  id: 1,
  code: '000012',
  name: 'Tea',
  barcode: '0123;456',
  mainUnit: 'box',
  subUnit: 'piece',
  conversionFactor: 12,
  salesPrice: 1000,
  purchaseCost: 600,
  salesTax: 10,
  purchaseTax: 5,
  priceList: [
    { title: 'trade', price: 900, currency: 'IRR' },
    { title: 'export', price: 2.5, currency: 'USD' },
  ],
});
export const cup = new Product({ id: 2, code: '000013', name: 'Cup X12', mainUnit: 'piece', salesPrice: 70 });

export function linesOf(invoice: Json = {}, type = InvoiceType.Sales): InvoiceLines {
  const lines = new InvoiceLines(business, type);
  // The given fields are spread last and win over the default: `linesOf({ currency: 'USD' })`
  // opens in USD, `linesOf()` in IRR, the currency of the business.
  lines.open(new Invoice({ currency: 'IRR', ...invoice }));
  return lines;
}
