import type { CurrencyRate } from '../money';
import type { Translator } from './translator';

/** The format has more decimals than that of amounts, for one rial is a millionth of a dollar. */
export const rateFormat = `#,##0.${'#'.repeat(20)}`;

/** A rate in one line: "1 USD = 1,150,000 IRR". */
export function rateText(t: Translator, { from, to, rate }: CurrencyRate): string {
  const [one, figure] = [1, rate].map((number) => t.formatNumber(number, rateFormat));
  return `${one} ${from} = ${figure} ${to}`;
}
