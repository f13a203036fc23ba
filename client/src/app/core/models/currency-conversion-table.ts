import { isRate, turnedRate, type CurrencyRate } from '@common/money';
import { fill, type Json } from './model';

/** A rate: one unit of `from` is worth `rate` units of `to`. */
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

  /** Turns rates of the rial and toman that are below 1: people read "1 dollar = 900,000 rials". */
  fixRialRate(): void {
    for (const item of this.items) {
      if (['IRR', 'IRT'].includes(item.from) && item.rate < 1 && isRate(1 / item.rate)) {
        [item.from, item.to, item.rate] = [item.to, item.from, turnedRate(item.rate)];
      }
    }
  }
}
