import { findRate, isRate, type CurrencyRate } from '@common/money';
import { fill, type Json } from './model';

/** One unit of `from` is worth `rate` units of `to`. */
export class CurrencyConversionItem implements CurrencyRate {
  from = '';
  to = '';
  rate = 1;

  constructor(json?: Json) {
    fill(this, json);
  }
}

export class CurrencyConversionTable {
  items: CurrencyConversionItem[] = [];

  constructor(json?: Json) {
    fill(this, json, { lists: { items: CurrencyConversionItem } });
    this.items ??= [];
  }

  /** Whether there is a rate in exactly this direction. */
  hasItem(from: string, to: string): boolean {
    return this.items.some((item) => item.from === from && item.to === to);
  }

  /** 1 for the same currency and where no usable rate is known. */
  getRate(from: string, to: string): number {
    return findRate(this.items, from, to);
  }

  clone(): CurrencyConversionTable {
    return new CurrencyConversionTable(this);
  }

  /** Turns rates of the rial and toman that are below 1: people read "1 dollar = 900,000 rials". */
  fixRialRate(): void {
    for (const item of this.items) {
      if (['IRR', 'IRT'].includes(item.from) && item.rate < 1 && isRate(1 / item.rate)) {
        [item.from, item.to, item.rate] = [item.to, item.from, 1 / item.rate];
      }
    }
  }
}
