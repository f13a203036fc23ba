/*
 * Shows an amount in the format of its currency, with the code in small type before it when that
 * currency is not the business's own.
 */
import { Component, Input } from '@angular/core';
import { LocalCurrencyPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';

/** An amount among others that may be in different currencies: a foreign one is named. */
@Component({
  selector: 'app-money',
  imports: [LocalCurrencyPipe],
  template: `
    @if (currency && currency !== business.currency) {
      <small>{{ currency }}</small>
    }
    <span>{{ amount | localCurrency: { currency: currency || business.currency } }}</span>
  `,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      gap: 4px;
      align-items: baseline;
      direction: ltr;
      font-weight: 600;
    }
    small {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 400;
    }
  `,
})
export class MoneyComponent {
  @Input({ required: true }) amount = 0;
  /**
   * Null or empty counts as the business's own. Where that is IRR, 'USD' is named before the
   * amount, while 'IRR' and null show the amount alone.
   */
  @Input({ required: true }) currency: string | null = '';
  @Input({ required: true }) business!: Business;
}
