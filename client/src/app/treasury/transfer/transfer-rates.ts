import { CurrencyHelper } from '@core/currency-helper';
import type { Business } from '@core/models/business';
import { CurrencyConversionItem, CurrencyConversionTable } from '@core/models/currency-conversion-table';
import type { MoneyTransfer } from '@core/models/money-transfer';

/** The rates with which one transfer is worked out. All amounts go by way of the business's own currency. */
export class TransferRates {
  /** The rates of the transfer itself, where they differ from the business's. */
  readonly table = new CurrencyConversionTable();
  /** The amounts with which the transfer was saved, and the currencies and rates to which they belong. */
  private saved: { terms: string; amounts: Pick<MoneyTransfer, 'fromAmount' | 'toAmount'> } | null = null;

  constructor(private readonly business: Business) {}

  /** Puts the rates with which a transfer was saved in place of today's. */
  adopt(transfer: MoneyTransfer): void {
    const { fromCurrency, fromCurrencyRate, fromAmount, toCurrency, toCurrencyRate, toAmount } = transfer;
    const home = this.business.currency;
    const rates = new Map([
      [fromCurrency, fromCurrencyRate],
      [toCurrency, toCurrencyRate],
    ]);
    this.table.items = [...rates].flatMap(([from, rate]) =>
      from && from !== home ? new CurrencyConversionItem({ from, to: home, rate }) : [],
    );
    this.table.fixRialRate();
    this.saved = { terms: this.termsOf(transfer), amounts: { fromAmount, toAmount } };
  }

  /**
   * Gives both sides their rates, and one side the amount that the other's is worth. That of a saved transfer may be
   * another, for a bank reckons by itself, and holds until the terms change.
   */
  apply(transfer: MoneyTransfer, given: 'from' | 'to' = 'from'): void {
    const [from, to] = this.currenciesOf(transfer);
    transfer.fromCurrencyRate = this.rateOf(from);
    transfer.toCurrencyRate = this.rateOf(to);
    const { saved } = this;
    const side = `${given}Amount` as const;
    if (saved?.terms === this.termsOf(transfer) && saved.amounts[side] === transfer[side])
      Object.assign(transfer, saved.amounts);
    else if (given === 'from') transfer.toAmount = this.convert(transfer.fromAmount, from, to);
    else transfer.fromAmount = this.convert(transfer.toAmount, to, from);
  }

  /**
   * Whether rounding tells of an older transfer that the source's amount follows from the target's, for a bank had named
   * what has come in.
   */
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

  private termsOf(transfer: MoneyTransfer): string {
    return JSON.stringify(this.currenciesOf(transfer).map((currency) => [currency, this.rateOf(currency)]));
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
