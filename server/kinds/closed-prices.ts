import { isDeepStrictEqual } from 'node:util';
import { textOf } from '../records/faults';
import type { SaveScope } from '../records/saving';
import { listed, translators } from '../texts';

interface Prices {
  salesPrice: number;
  purchaseCost: number;
  priceList: { title: string; price: number; currency: string }[];
}

const labels = { salesPrice: 'Sales-Price', priceList: 'Price-List', purchaseCost: 'Purchase-Cost' } as const;
const fields = Object.keys(labels) as (keyof Prices)[];

/**
 * The fault of a save that changes prices of a stored product which are closed to the member: it names them as they were.
 * Those that read as before are kept, whatever a program has made of their decimals or of the order of the lists.
 */
export function closedPriceFault(
  { business, language }: SaveScope,
  row: Prices,
  old: Prices | null,
  closed: string[],
): Message | null {
  if (!old) return null;
  const t = translators[language];
  const read = (prices: Prices, field: keyof Prices) =>
    field === 'priceList'
      ? prices.priceList
          .filter(({ price }) => price > 0)
          .map(({ title, price, currency }) =>
            `${title} ${t.formatCurrency(price, { currency })} ${currency === business.currency ? '' : currency}`.trim(),
          )
          .sort()
      : [t.formatCurrency(prices[field], business)];
  const kept = fields.filter((field) => closed.includes(field));
  const changed = kept.filter((field) => !isDeepStrictEqual(read(row, field), read(old, field)));
  for (const field of kept) Object.assign(row, { [field]: old[field] });
  const former = changed.map(
    (field) => `${textOf(language, labels[field])} (${listed(language, read(old, field)) || 0})`,
  );
  return former.length > 0 ? textOf(language, 'Product-Prices-Not-Allowed', listed(language, former)) : null;
}
