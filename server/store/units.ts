import { currencyPrecision } from '../../common/localization/currency-precision';
import { fromUnits, toUnits } from '../../common/money';

/** Turns an amount of the wire into the whole number that the books add, and back. */
export const unitsOf = (amount: number, currency: string) => toUnits(amount, currencyPrecision(currency));
export const amountOf = (units: number, currency: string) => fromUnits(units, currencyPrecision(currency));
