import { isRate } from '@common/money';
import { LocalizationManager } from '@core/localization/localization-manager';
import type { Business } from '@core/models/business';
import { CurrencyConversionItem, CurrencyConversionTable } from '@core/models/currency-conversion-table';

const title = (code: string) =>
  LocalizationManager.currencies.find(({ symbol }) => symbol === code)?.displayName ?? code;

/** A rate as the user reads it: one unit of `from` is worth `rate` units of `to`. */
export class CurrencyRow {
  constructor(
    public from: string,
    public to: string,
    public rate: number,
  ) {}

  get fromTitle(): string {
    return title(this.from);
  }

  get toTitle(): string {
    return title(this.to);
  }

  get isUsable(): boolean {
    return isRate(this.rate) && isRate(1 / this.rate);
  }

  /** Turns the row round. A rate that has no inverse stays as it is. */
  switch(): void {
    if (this.isUsable) [this.from, this.to, this.rate] = [this.to, this.from, 1 / this.rate];
  }
}

/** The one rate of a document in `currency`; read so that the figure is not below 1. */
export function documentRow(business: Business, currency: string, rate: number): CurrencyRow {
  const row = new CurrencyRow(currency, business.currency, isRate(rate) ? rate : 1);
  if (row.rate <= 1) row.switch();
  return row;
}

/** A row for each other currency of the business, in the direction in which the table holds it. */
export function tableRows(business: Business, table: CurrencyConversionTable): CurrencyRow[] {
  return business.getOtherCurrencies().map((currency) => {
    const isReversed = !table.hasItem(business.currency, currency) && table.hasItem(currency, business.currency);
    const [from, to] = isReversed ? [currency, business.currency] : [business.currency, currency];
    return new CurrencyRow(from, to, table.getRate(from, to));
  });
}

/** What is kept of the rows; a pair without a rate counts as 1 to 1. */
export function toItems(rows: CurrencyRow[]): CurrencyConversionItem[] {
  return rows
    .filter(({ isUsable }) => isUsable)
    .map(({ from, to, rate }) => new CurrencyConversionItem({ from, to, rate }));
}
