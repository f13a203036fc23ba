import { currencyName } from '@common/localization/currency-name';
import { currencyPrecision } from '@common/localization/currency-precision';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { type CurrencyRate, findRate, isRate, round } from '@common/money';
import type { Business } from './models/business';

/** A record's own rates. */
type Rates = { items: readonly CurrencyRate[] } | null;

/** Reckons with amounts in the currencies of a business. */
export class CurrencyHelper {
  static readonly round = round;

  /** The amount rounded to the currency's precision. */
  static fixAmount(value: number, currency: string): number {
    return round(value, currencyPrecision(currency));
  }

  /**
   * The worth of one unit in the business's currency, by the record's own rates and else by the business's. It is 0
   * while nobody has entered it: it is asked for before anything is booked.
   */
  static rateOf(business: Business, currency: string, own: Rates = null): number {
    const home = business.currency;
    return findRate(currency || home, home, own?.items, business.currencyConversionTable?.items) ?? 0;
  }

  /** An amount in the business's currency; 0 without a rate. */
  static toHome(business: Business, amount: number, currency: string, own: Rates = null): number {
    if (!currency || currency === business.currency) return amount;
    return this.fixAmount(amount * this.rateOf(business, currency, own), business.currency);
  }

  /** What an amount is worth in another currency, by the worth of one unit of each. */
  static exchange(amount: number, rate: number, toRate: number, to: string): number {
    return rate === toRate ? amount : this.fixAmount((amount * rate) / toRate, to);
  }

  /** An amount of the business's money in the currency of a record with this rate; it isn't rounded. */
  static fromHome(amount: number, rate: number): number {
    return isRate(rate) ? amount / rate : 0;
  }

  /** An amount among others. A foreign currency is named before it, so that the digits stay in their column. */
  static named(business: Business, amount: number, currency: string | null): string {
    const text = translator().formatCurrency(amount, { currency: currency || business.currency });
    return !currency || currency === business.currency ? text : `${currency} ${text}`;
  }

  /** What an empty list says that offers only what is in one currency. */
  static nothingIn(business: Business, currency: string): Message {
    if (!business.supportMultiCurrency) return 'Nothing-Found';
    return madeText(translator().translate('Nothing-In-Currency', currencyName(translator(), currency)));
  }
}
