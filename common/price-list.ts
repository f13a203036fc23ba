import { fold } from './fold';
import { findRate, isFixedPair } from './money';

/** What names one of the business's price lists, and a product's price in it. */
export interface PriceListName {
  title: string;
  currency: string;
}

/**
 * A product's price in a list, whose title people write with one yeh or another, and with or without a half-space. One that
 * was typed while the list had another currency is none of its prices.
 */
export function priceIn<P extends PriceListName>(prices: readonly P[], list: PriceListName): P | undefined {
  const inCurrency = prices.filter(({ currency }) => currency === list.currency);
  const plain = (title: string) => fold(title.trim());
  return (
    inCurrency.find(({ title }) => title === list.title) ??
    inCurrency.find(({ title }) => plain(title) === plain(list.title))
  );
}

/** What prices from lists come to in a currency, for those that it can count: a list in rials holds in tomans too. */
export const countedIn = (prices: readonly { price: number; currency: string }[], currency: string): number[] =>
  prices
    .filter((listed) => isFixedPair(listed.currency, currency))
    .map((listed) => listed.price * findRate(listed.currency, currency)!);
