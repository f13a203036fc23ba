import { CurrencyHelper } from '@core/currency-helper';
import { CurrencyConversionItem, type CurrencyConversionTable } from '@core/models/currency-conversion-table';
import type { MoneyTransfer } from '@core/models/money-transfer';

/** The rates with which one transfer is worked out. All amounts go by way of the business's own currency. */
export class TransferRates {
  constructor(
    readonly table: CurrencyConversionTable,
    private readonly home: string,
  ) {}

  /** Puts the rates with which a transfer was saved in place of today's. */
  adopt({ fromCurrency, fromCurrencyRate, toCurrency, toCurrencyRate }: MoneyTransfer): void {
    this.set(fromCurrency, fromCurrencyRate);
    this.set(toCurrency, toCurrencyRate);
    this.table.fixRialRate();
  }

  /** Gives both sides their rates, and one side the amount that the other's is worth. */
  apply(transfer: MoneyTransfer, given: 'from' | 'to' = 'from'): void {
    const [from, to] = this.currenciesOf(transfer);
    transfer.fromCurrencyRate = CurrencyHelper.getRate(this.table, from, this.home);
    transfer.toCurrencyRate = CurrencyHelper.getRate(this.table, to, this.home);
    if (given === 'from') transfer.toAmount = this.convert(transfer.fromAmount, from, to);
    else transfer.fromAmount = this.convert(transfer.toAmount, to, from);
  }

  /** Between two foreign currencies the books know no rate. */
  allows(transfer: MoneyTransfer): boolean {
    const [from, to] = this.currenciesOf(transfer);
    return from === to || from === this.home || to === this.home;
  }

  private currenciesOf({ fromCurrency, toCurrency }: MoneyTransfer): [string, string] {
    return [fromCurrency ?? this.home, toCurrency ?? this.home];
  }

  private convert(amount: number, from: string, to: string): number {
    if (from === to) return amount;
    return CurrencyHelper.fixAmount(
      (amount * this.table.getRate(from, this.home)) / this.table.getRate(to, this.home),
      to,
    );
  }

  private set(currency: string | null, rate: number): void {
    if (!currency || currency === this.home) return;
    const pair = [currency, this.home];
    const items = this.table.items.filter(({ from, to }) => from !== to && pair.includes(from) && pair.includes(to));
    for (const item of items) item.rate = item.from === currency ? rate : 1 / rate;
    if (!items.length) this.table.items.push(new CurrencyConversionItem({ from: currency, to: this.home, rate }));
  }
}
