import { fromUnits, toUnits } from '../../common/money';

const precisions = new Map<string, number>();

/** How many decimal places a currency has; the toman, which no standard lists, has none. */
export function precisionOf(currency: string): number {
  let precision = precisions.get(currency);
  if (precision === undefined) {
    const named = /^[A-Z]{3}$/.test(currency) && currency !== 'IRT';
    precision = named
      ? new Intl.NumberFormat('en', { style: 'currency', currency }).resolvedOptions().maximumFractionDigits!
      : 0;
    precisions.set(currency, precision);
  }
  return precision;
}

/** An amount of the wire as the whole number that the books add, and back. */
export const unitsOf = (amount: number, currency: string) => toUnits(amount, precisionOf(currency));
export const amountOf = (units: number, currency: string) => fromUnits(units, precisionOf(currency));
