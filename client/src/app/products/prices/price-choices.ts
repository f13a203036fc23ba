import { translator } from '@common/localization/translator';
import { priceIn } from '@common/price-list';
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
 * A product's prices in the order of the business's lists, with an entry for each; those that belong to none follow.
 */
export function inListOrder(prices: ProductPrice[], priceLists: ProductSetting['priceList']): ProductPrice[] {
  const listed = priceLists.map((list) => priceIn(prices, list) ?? new ProductPrice(list));
  return [...listed, ...prices.filter((price) => !listed.includes(price))];
}
