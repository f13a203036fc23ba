import type { CogsResult } from '@common/calls/products';
import { CurrencyHelper } from '@core/currency-helper';

/** The average cost of one main unit, in the business's currency; null where the layers hold no quantity or cost. */
export function averageCost({ cogs }: CogsResult, currency: string): number | null {
  const cost = cogs.reduce((total, { price, quantity }) => total + price * quantity, 0);
  const quantity = cogs.reduce((total, layer) => total + layer.quantity, 0);
  return cost > 0 && quantity > 0 ? CurrencyHelper.fixAmount(cost / quantity, currency) : null;
}
