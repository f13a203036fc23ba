import { translator } from '@common/localization/translator';
import type { Business } from '@core/models/business';
import { ProductPrice } from '@core/models/product';
import type { ProductSetting } from '@core/models/settings';

/** One of the prices that products have. */
export interface PriceChoice {
  /** The title of the price list; empty for the sales price. */
  value: string;
  text: string;
  currency: string;
}

/** The sales price, followed by the business's price lists. */
export function priceChoices(business: Business, priceLists: ProductSetting['priceList'] = []): PriceChoice[] {
  return [
    { value: '', text: translator().translate('Sales-Price'), currency: business.currency },
    ...priceLists.map(({ title, currency }) => ({ value: title, text: title, currency })),
  ];
}

/**
 * A product's prices in the order of the business's lists, with an entry for each; those of other titles follow.
 * Invoices find a price by its title, wherever the product keeps it.
 */
export function inListOrder(prices: ProductPrice[], priceLists: ProductSetting['priceList']): ProductPrice[] {
  const rest = [...prices];
  const listed = priceLists.map((list) => {
    const place = rest.findIndex(({ title }) => title === list.title);
    return place < 0 ? new ProductPrice(list) : rest.splice(place, 1)[0];
  });
  return [...listed, ...rest];
}
