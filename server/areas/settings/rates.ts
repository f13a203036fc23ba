import { type CurrencyRate, findRate } from '../../../common/money';
import { refuse } from '../../http/refusal';
import { currencyTable } from '../../kinds/settings';
import { textOf } from '../../records/faults';
import type { SaveScope } from '../../records/saving';

/** What one unit of a currency is worth in the business's own; null where nobody has entered it. */
export function knownRate(scope: SaveScope, currency: string, own: readonly CurrencyRate[] = []): number | null {
  return findRate(currency, scope.business.currency, own, currencyTable.read(scope).items);
}

/** The rate for something that is going to be booked. If none is known, the request is refused and asks for it. */
export function rateOf(scope: SaveScope, currency: string, own?: readonly CurrencyRate[]): number {
  const rate = knownRate(scope, currency, own);
  refuse(rate === null && textOf(scope.language, 'Exchange-Rate-Is-Missing', currency));
  return rate!;
}
