import { rateText } from '@common/localization/rate-text';
import { translator } from '@common/localization/translator';
import { type CurrencyRate, findRate, isFixedPair, isRate, isSameRate, readableRate, turnedRate } from '@common/money';
import { LocalizationManager } from '@core/localization/localization-manager';
import type { Business } from '@core/models/business';
import { CurrencyConversionItem } from '@core/models/currency-conversion-table';

const title = (code: string) =>
  LocalizationManager.currencies.find(({ symbol }) => symbol === code)?.displayName ?? code;

/**
 * A rate as the user reads it: one unit of `from` is worth `rate` units of `to`. The rate is 0 while nobody has entered
 * it.
 */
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

  get text(): string {
    return rateText(translator(), this);
  }

  get isUsable(): boolean {
    return isRate(this.rate) && isRate(1 / this.rate);
  }

  /**
   * Whether the rate is fixed, as that of the toman is, which is ten rials. A record from before that was so may still
   * be put right.
   */
  get isFixed(): boolean {
    return isFixedPair(this.from, this.to) && this.rate === findRate(this.from, this.to);
  }

  /** Turns the row round. A rate that has no inverse stays as it is. */
  switch(): void {
    if (this.isUsable) [this.from, this.to, this.rate] = [this.to, this.from, turnedRate(this.rate)];
  }
}

/**
 * The direction in which a rate is asked for that nobody has entered: people say what other money is worth in rials or
 * tomans.
 */
function readable(home: string, currency: string): [from: string, to: string] {
  const [small, ...others] = ['IRR', 'IRT', home, currency].filter((one) => one === home || one === currency);
  return [others.find((one) => one !== small)!, small];
}

/** The row for the one rate of a document in `currency`, turned as people read it. */
export function documentRow(business: Business, currency: string, rate: number): CurrencyRow {
  if (!isRate(rate)) return new CurrencyRow(...readable(business.currency, currency), 0);
  const read = readableRate({ from: currency, to: business.currency, rate }, business.currencyConversionTable?.items);
  return new CurrencyRow(read.from, read.to, read.rate);
}

/**
 * The rows of a table: one for each other currency of the business, in the direction in which the first table holds it.
 * Rials and tomans have one rate, so the second of them only tells how many of the one make the other.
 */
export function tableRows(business: Business, ...tables: (readonly CurrencyRate[] | undefined)[]): CurrencyRow[] {
  return business.getOtherCurrencies().map((currency, place, all) => {
    const against = all.slice(0, place).find((one) => isFixedPair(one, currency)) ?? business.currency;
    const pair = [currency, against];
    const known = tables
      .flatMap((items) => items ?? [])
      .find(({ from, to }) => pair.includes(from) && pair.includes(to));
    const [from, to] =
      known && !isFixedPair(known.from, known.to) ? [known.from, known.to] : readable(against, currency);
    return new CurrencyRow(from, to, findRate(from, to, ...tables) ?? 0);
  });
}

/** The rates to keep: those that somebody has entered, and that `others` doesn't say already. */
export function toItems(rows: CurrencyRow[], others: readonly CurrencyRate[] = []): CurrencyConversionItem[] {
  const isSaid = ({ from, to, rate }: CurrencyRow) => isSameRate(rate, findRate(from, to, others));
  return rows
    .filter((row) => row.isUsable && !isFixedPair(row.from, row.to) && !isSaid(row))
    .map(({ from, to, rate }) => new CurrencyConversionItem({ from, to, rate }));
}
