/** What names one of the business's price lists, and a product's price in it. */
export interface PriceListName {
  title: string;
  currency: string;
}

/** A product's price in a list. One that was typed while the list had another currency is none of its prices. */
export const priceIn = <P extends PriceListName>(prices: readonly P[], list: PriceListName): P | undefined =>
  prices.find(({ title, currency }) => title === list.title && currency === list.currency);
