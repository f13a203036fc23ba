import { CurrencyHelper } from '@core/currency-helper';
import type { Business } from '@core/models/business';
import { CurrencyConversionItem, CurrencyConversionTable } from '@core/models/currency-conversion-table';
import type { MoneyTransfer } from '@core/models/money-transfer';

/** The rates with which one transfer is worked out. All amounts go by way of the business's own currency. */
export class TransferRates {
  /** The rates of the transfer itself, where they differ from the business's. */
  readonly table = new CurrencyConversionTable();

  constructor(private readonly business: Business) {}

  /** Puts the rates with which a transfer was saved in place of today's. */
  adopt({ fromCurrency, fromCurrencyRate, toCurrency, toCurrencyRate }: MoneyTransfer): void {
    const home = this.business.currency;
    const rates = new Map([
      [fromCurrency, fromCurrencyRate],
      [toCurrency, toCurrencyRate],
    ]);
    this.table.items = [...rates].flatMap(([from, rate]) =>
      from && from !== home ? new CurrencyConversionItem({ from, to: home, rate }) : [],
    );
    this.table.fixRialRate();
  }

  /** Gives both sides their rates, and one side the amount that the other's is worth. */
  apply(transfer: MoneyTransfer, given: 'from' | 'to' = 'from'): void {
    const [from, to] = this.currenciesOf(transfer);
    transfer.fromCurrencyRate = this.rateOf(from);
    transfer.toCurrencyRate = this.rateOf(to);
    if (given === 'from') transfer.toAmount = this.convert(transfer.fromAmount, from, to);
    else transfer.fromAmount = this.convert(transfer.toAmount, to, from);
  }

  /** Whether the source's amount follows from the target's and not the other way round, as where a bank named what has come in. */
  followsTarget(transfer: MoneyTransfer): boolean {
    const [from, to] = this.currenciesOf(transfer);
    const { fromAmount, toAmount } = transfer;
    return this.convert(fromAmount, from, to) !== toAmount && this.convert(toAmount, to, from) === fromAmount;
  }

  /** Whether a transfer between these currencies is possible: the books know no rate between two foreign ones. */
  allows(transfer: MoneyTransfer): boolean {
    const [from, to] = this.currenciesOf(transfer);
    return from === to || from === this.business.currency || to === this.business.currency;
  }

  /** The currency of a side whose rate nobody has entered. */
  missing(transfer: MoneyTransfer): string | undefined {
    return this.currenciesOf(transfer).find((currency) => !this.rateOf(currency));
  }

  private currenciesOf({ fromCurrency, toCurrency }: MoneyTransfer): [string, string] {
    const home = this.business.currency;
    return [fromCurrency ?? home, toCurrency ?? home];
  }

  private rateOf(currency: string): number {
    return CurrencyHelper.rateOf(this.business, currency, this.table);
  }

  private convert(amount: number, from: string, to: string): number {
    if (from === to) return amount;
    return CurrencyHelper.fixAmount(CurrencyHelper.fromHome(amount * this.rateOf(from), this.rateOf(to)), to);
  }
}
