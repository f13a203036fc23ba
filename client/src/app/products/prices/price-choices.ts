import { translator } from '@common/localization/translator';
import type { Business } from '@core/models/business';
import type { ProductSetting } from '@core/models/settings';

/** One of the prices that products have. */
export interface PriceChoice {
  /** Of the price list; empty for the sales price. */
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
