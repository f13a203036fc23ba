import { isolated } from '../../../common/localization/grouped-figures';
import { rateText } from '../../../common/localization/rate-text';
import { type CurrencyRate, findRate, readableRate } from '../../../common/money';
import { refuse } from '../../http/refusal';
import { currencyTable } from '../../kinds/settings';
import { ratesHeld } from '../../ledger/entered-rates';
import { textOf } from '../../records/faults';
import type { SaveScope } from '../../records/saving';
import { translators } from '../../texts';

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

interface Rated {
  currency: string;
  currencyRate: number;
  dateTime: string | null;
}

/**
 * The business's own rates for a record: the table may have changed since its editor was opened, or a draft was written.
 * The record's rate stands in where nobody has entered one.
 */
export function ratesFor(scope: SaveScope, { currency, currencyRate, dateTime }: Rated): number[] {
  const entered = ratesHeld(scope.db, dateTime!.slice(0, 10)).map((rateOf) => rateOf(currency));
  return [knownRate(scope, currency) ?? currencyRate, ...entered].filter((rate) => rate !== null);
}

/** The first of them as a refusal names it. */
export function ownRateText(scope: SaveScope, row: Rated): string {
  const [rate] = ratesFor(scope, row);
  const read = readableRate({ from: row.currency, to: scope.business.currency, rate }, currencyTable.read(scope).items);
  return isolated(rateText(translators[scope.language], read));
}
