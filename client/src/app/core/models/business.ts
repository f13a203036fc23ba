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
  /** Decimals of `currency`; like `currencyPrecisions` worked out here, whatever the server sends. */
  currencyPrecision = 0;
  currencyPrecisions: Record<string, number> = {};
  calendar: CalendarName = 'Persian';
  /** Percent. */
  taxRate = 10;
  accountingMethod = AccountingMethod.Periodic;
  supportMultiCurrency = false;
  /** Codes joined by commas. */
  otherCurrencies = '';
  currencyConversionTable: CurrencyConversionTable | null = null;
  apiEnabled = false;
  /** What is left for paid inquiries. */
  tokenCredit = 0;

  constructor(json?: Json) {
    fill(this, json, { links: { currencyConversionTable: CurrencyConversionTable } });
    this.calcCurrencyPrecision();
  }

  /** To be called again when a form changes the currencies. */
  calcCurrencyPrecision(): void {
    this.currencyPrecision = currencyPrecision(this.currency);
    const currencies = [this.currency, ...this.getOtherCurrencies()];
    this.currencyPrecisions = Object.fromEntries(currencies.map((code) => [code, currencyPrecision(code)]));
  }

  /** 0 for a currency that the business doesn't use. */
  getCurrencyPrecision(currency: string): number {
    return this.currencyPrecisions[currency] ?? 0;
  }

  getOtherCurrencies(): string[] {
    return this.supportMultiCurrency && this.otherCurrencies ? this.otherCurrencies.split(',') : [];
  }

  setOtherCurrencies(currencies: string[]): void {
    if (this.supportMultiCurrency) this.otherCurrencies = currencies.join(',').toUpperCase();
  }
}
