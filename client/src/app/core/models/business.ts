import { AccountingMethod, BusinessType } from '@common/enums';
import { currencyPrecision } from '@common/localization/currency-precision';
import type { CalendarName } from '@common/localization/translator';
import { CurrencyConversionTable } from './currency-conversion-table';
import { fill, type Json } from './model';

export class Business {
  key = '';
  name = '';
  legalName = '';
  businessType = BusinessType.Company;
  businessLine = '';
  address = '';
  country = '';
  state = '';
  city = '';
  postalCode = '';
  phone = '';
  fax = '';
  website = '';
  email = '';
  economicCode = '';
  nationalCode = '';
  registrationNumber = '';
  currency = 'IRR';
  /** The decimals of `currency`. They are worked out here like `currencyPrecisions`, whatever the server sends. */
  currencyPrecision = 0;
  currencyPrecisions: Record<string, number> = {};
  calendar: CalendarName = 'Persian';
  /** The tax rate in percent. */
  taxRate = 10;
  accountingMethod = AccountingMethod.Periodic;
  supportMultiCurrency = false;
  /** The codes of the currencies, joined by commas. */
  otherCurrencies = '';
  currencyConversionTable: CurrencyConversionTable | null = null;
  apiEnabled = false;
  /** The tokens that are left for paid inquiries. */
  tokenCredit = 0;

  /** The mark of what was read, which travels back when it is written. */
  stateMark?: string;

  constructor(json?: Json) {
    fill(this, json, { links: { currencyConversionTable: CurrencyConversionTable } });
    this.calcCurrencyPrecision();
  }

  /** Works out the decimals of the currencies; a form that changes the currencies calls it again. */
  calcCurrencyPrecision(): void {
    this.currencyPrecision = currencyPrecision(this.currency);
    const currencies = [this.currency, ...this.getOtherCurrencies()];
    this.currencyPrecisions = Object.fromEntries(currencies.map((code) => [code, currencyPrecision(code)]));
  }

  /** The decimals of a currency; 0 for one that the business doesn't use. */
  getCurrencyPrecision(currency: string): number {
    return this.currencyPrecisions[currency] ?? 0;
  }

  /** Whether a record shows its currency. One that the business has meanwhile given up must be changed. */
  showsCurrency(currency: string): boolean {
    return this.supportMultiCurrency || (!!currency && currency !== this.currency);
  }

  /**
   * The codes among which a record chooses its currency, its own included, in the order in which the business names them.
   * They are one text: an equal one is no change.
   */
  currenciesFor(own: string): string {
    return String([this.currency, ...this.getOtherCurrencies(), own]);
  }

  getOtherCurrencies(): string[] {
    return this.supportMultiCurrency && this.otherCurrencies ? this.otherCurrencies.split(',') : [];
  }

  setOtherCurrencies(currencies: string[]): void {
    if (this.supportMultiCurrency) this.otherCurrencies = currencies.join(',').toUpperCase();
  }
}
