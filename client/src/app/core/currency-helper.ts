import { currencyPrecision } from '@common/localization/currency-precision';
import { isRate, round } from '@common/money';
import type { Business } from './models/business';
import type { CurrencyConversionTable } from './models/currency-conversion-table';

/** Amounts in the currencies of a business. */
export class CurrencyHelper {
  /** A rate that can't multiply an amount counts as 1. */
  static getRate(table: CurrencyConversionTable, from: string, to: string): number {
    const rate = table.getRate(from, to);
    return isRate(rate) ? rate : 1;
  }

  static readonly round = round;

  /** Rounded to the currency's precision. */
  static fixAmount(value: number, currency: string): number {
    return round(value, currencyPrecision(currency));
  }

  /**
   * By the business's rates where the record has none of its own. Unchanged where the business has one currency or no
   * rates, and from a currency to itself.
   */
  static convert(
    business: Business,
    amount: number,
    from: string,
    to: string,
    table: CurrencyConversionTable | null = null,
  ): number {
    table ??= business.currencyConversionTable;
    if (!business.supportMultiCurrency || !table || from === to) return amount;
    return this.fixAmount(amount * this.getRate(table, from, to), to);
  }

  static getCurrencyRate(
    business: Business,
    from: string,
    to: string,
    table: CurrencyConversionTable | null = null,
  ): number {
    if (!business.supportMultiCurrency || !business.currencyConversionTable) return 1;
    return this.getRate(table ?? business.currencyConversionTable, from, to);
  }
}
