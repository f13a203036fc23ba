import { priceIn, type PriceListName } from '../../common/price-list';
import type { Language } from '../http/calls';
import { defineSetting } from '../records/define-setting';
import { textOf } from '../records/faults';
import { list, type ReadScope, text } from '../records/fields';

/** The titles that price lists had before, with those of today; an empty one where the list was deleted. */
const formerPriceLists = defineSetting('formerPriceLists', {
  titles: list({ was: text(100), now: text(100) }, 10_000),
});

type Scope = Pick<ReadScope, 'db' | 'business'>;

/** Keeps what became of titles, for forms that are still open with them. Those that a list has now mean that list. */
export function keepFormerTitles(scope: Scope, changed: Map<string, string>, lists: { title: string }[]): void {
  const { titles } = formerPriceLists.read(scope);
  const now = new Map([...titles.map(({ was, now }) => [was, changed.get(now) ?? now] as const), ...changed]);
  for (const { title } of lists) now.delete(title);
  formerPriceLists.set(scope, { titles: [...now].map(([was, now]) => ({ was, now })) });
}

/** The title of today of a price list that a request names; empty where the list was deleted. */
export const titleNow = (scope: Scope, title: string): string =>
  title && (formerPriceLists.read(scope).titles.find(({ was }) => was === title)?.now ?? title);

/** Calls the price list that a record goes by as it is called today; answers the fault where it was deleted. */
export function followPriceList(row: { priceList: string }, scope: Scope & { language: Language }): Message | null {
  const { priceList } = row;
  row.priceList = titleNow(scope, priceList);
  return priceList && !row.priceList ? textOf(scope.language, 'Price-List-Deleted', priceList) : null;
}

/** Prices under the titles that their lists have today, but for those that have another price already. */
export function underTitlesNow<P extends PriceListName>(scope: Scope, prices: P[]): P[] {
  if (prices.length === 0) return prices;
  const now = new Map(formerPriceLists.read(scope).titles.map(({ was, now }) => [was, now]));
  return prices.map((price) => {
    const renamed = { ...price, title: now.get(price.title) || price.title };
    return priceIn(prices, renamed) ? price : renamed;
  });
}

/** The fault of prices that were typed for a list which somebody has deleted meanwhile. Those that are stored may stay. */
export function deletedListFault<P extends PriceListName & { price: number }>(
  scope: Scope & { language: Language },
  prices: P[],
  stored: P[] = [],
): Message | null {
  const gone = prices.find(
    (price) =>
      price.title && price.price > 0 && priceIn(stored, price)?.price !== price.price && !titleNow(scope, price.title),
  );
  return gone ? textOf(scope.language, 'Price-List-Deleted', gone.title) : null;
}
