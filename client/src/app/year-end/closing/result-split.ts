import { currencyPrecision } from '@common/localization/currency-precision';
import { spread } from '@common/money';
import { CurrencyHelper } from '@core/currency-helper';
import type { ShareHolder } from '@core/models/share-holder';

const within = (value: number, most: number) => Math.min(Math.max(value, 0), most);
const percentOf = (part: number, whole: number) => (whole ? (part / whole) * 100 : 0);

/** A year's result, its tax and the part that is divided. Each is typed as a percent or as an amount; none has a sign. */
export class ResultSplit {
  readonly isLoss: boolean;
  readonly profit: number;
  taxPercent = 0;
  tax = 0;
  /** Whether the tax was typed as an amount, which then stays as it is. */
  private hasTaxAmount = false;
  divisionPercent = 100;
  division = 0;
  /** These parts are only shown. The server divides alike when it books them. */
  shareHoldersData: { name: string; percent: number; amount: number }[] = [];

  constructor(
    result: number,
    private readonly shareHolders: ShareHolder[],
    private readonly currency: string,
    /** What was typed for an earlier result is taken over. */
    typed: ResultSplit | null = null,
  ) {
    this.isLoss = result < 0;
    this.profit = Math.abs(result);
    this.divisionPercent = typed?.divisionPercent ?? 100;
    if (typed?.hasTaxAmount) this.taxChanged(typed.tax);
    else this.taxPercentChanged(typed?.taxPercent ?? 0);
  }

  get profitAfterTax(): number {
    return this.round(this.profit - this.tax);
  }

  taxPercentChanged(percent: number): void {
    this.hasTaxAmount = false;
    this.taxPercent = within(percent, 100);
    this.tax = this.round((this.profit * this.taxPercent) / 100);
    this.divisionPercentChanged(this.divisionPercent);
  }

  taxChanged(tax: number): void {
    this.hasTaxAmount = true;
    this.tax = within(tax, this.profit);
    this.taxPercent = percentOf(this.tax, this.profit);
    this.divisionPercentChanged(this.divisionPercent);
  }

  divisionPercentChanged(percent: number): void {
    this.divisionPercent = within(percent, 100);
    this.divide(this.round((this.profitAfterTax * this.divisionPercent) / 100));
  }

  divisionChanged(division: number): void {
    this.divide(within(division, this.profitAfterTax));
    this.divisionPercent = percentOf(this.division, this.profitAfterTax);
  }

  private divide(division: number): void {
    this.division = division;
    const percents = this.shareHolders.map(({ sharePercent }) => sharePercent);
    // The shares that are closed to the member have their part, too.
    const closed = 100 - percents.reduce((sum, percent) => sum + percent, 0);
    // Halves go up, so a loss is divided as one.
    const signed = this.isLoss ? -division : division;
    const amounts = spread(signed, [...percents, closed], currencyPrecision(this.currency));
    this.shareHoldersData = this.shareHolders.map(({ contact }, place) => ({
      name: contact!.getDisplayName(),
      percent: percents[place],
      amount: Math.abs(amounts[place]),
    }));
  }

  private round(amount: number): number {
    return CurrencyHelper.fixAmount(amount, this.currency);
  }
}
