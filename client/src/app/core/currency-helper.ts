import { currencyPrecision } from '@common/localization/currency-precision';
import { findRate, isRate, round } from '@common/money';
import type { Business } from './models/business';
import type { CurrencyConversionTable } from './models/currency-conversion-table';

/** Amounts in the currencies of a business. */
export class CurrencyHelper {
  static readonly round = round;

  /** Rounded to the currency's precision. */
  static fixAmount(value: number, currency: string): number {
    return round(value, currencyPrecision(currency));
  }

  /**
   * What one unit is worth in the business's currency, by the record's own rates and else by the business's. 0 while
   * nobody has entered it: it is asked for before anything is booked.
   */
  static rateOf(business: Business, currency: string, own: CurrencyConversionTable | null = null): number {
    const home = business.currency;
    return findRate(currency || home, home, own?.items, business.currencyConversionTable?.items) ?? 0;
  }

  /** An amount in the business's currency; 0 without a rate. */
  static toHome(
    business: Business,
    amount: number,
    currency: string,
    own: CurrencyConversionTable | null = null,
  ): number {
    if (!currency || currency === business.currency) return amount;
    return this.fixAmount(amount * this.rateOf(business, currency, own), business.currency);
  }

  /** The other way round, and not rounded: what an amount of the business's money is in a record with this rate. */
  static fromHome(amount: number, rate: number): number {
    return isRate(rate) ? amount / rate : 0;
  }
}
