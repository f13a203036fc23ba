/*
 * Draws one discount rule as inline text from its two figures, where a zero or absent figure
 * counts as not given. With percent 10 and amount 50 it shows the percent, the Up-To word and then
 * the amount with its unit; with neither figure it says that there is no discount. It only reads
 * its inputs and reports nothing back.
 */
import { Component, Input } from '@angular/core';
import { currencyUnit } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { LocalCurrencyPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { DiscountItem } from '@core/models/discount-item';

/** Shows the discount of a rule: "10%", an amount, or "10% up to" an amount. */
@Component({
  selector: 'app-discount-amount',
  imports: [LocalCurrencyPipe, LocalNumberPipe, TranslatePipe],
  template: `
    @if (item.percent) {
      <b>{{ 'x-Percent' | translate: (item.percent | localNumber: '#,##0.##') }}</b>
    }
    @if (item.percent && item.amount) {
      <span>{{ 'Up-To' | translate }}</span>
    }
    @if (item.amount) {
      <b>{{ item.amount | localCurrency: { currency } }}</b>
      <span>{{ unit }}</span>
    } @else if (!item.percent) {
      <span>{{ 'No-Discount' | translate }}</span>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      gap: 4px;
      color: var(--lg-ink-2);
    }
    b {
      color: var(--lg-ink);
      font-weight: 600;
    }
  `,
})
export class DiscountAmountComponent {
  @Input({ required: true }) item!: DiscountItem;
  /** The currency of the business. */
  @Input({ required: true }) currency!: string;

  /** An invoice may be in other money. */
  protected get unit(): string {
    // Worked out on each read, so the unit follows when the currency input changes.
    return currencyUnit(translator(), this.currency);
  }
}
