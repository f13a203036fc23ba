/*
 * Renders one `CountedTotal`, such as `totalsByCurrency` makes, as a bold amount formatted for its
 * currency, the currency's name and a labelled count. The sum and the count arrive ready made; the
 * component works out nothing but the name.
 */
import { Component, Input } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { LocalCurrencyPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { CountedTotal } from './figures';

/** Shows the sum and the number of the entries that a tile lists. */
@Component({
  selector: 'app-counted-total',
  imports: [LocalCurrencyPipe, LocalNumberPipe, TranslatePipe],
  template: `
    <b>{{ total.sum | localCurrency: { currency: total.currency } }}</b>
    <small>{{ unit }}</small>
    <small class="count">{{ 'Count' | translate }}: {{ total.count | localNumber }}</small>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      gap: 0 6px;
      margin-bottom: 6px;
    }
    b {
      font-size: var(--lg-title);
      font-weight: 600;
    }
    small {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .count {
      margin-inline-start: 12px;
    }
  `,
})
export class CountedTotalComponent {
  @Input({ required: true }) total!: CountedTotal;

  /**
   * As a getter this is read again whenever the template is checked, so it follows a new total
   * without further wiring.
   */
  protected get unit(): string {
    return currencyName(translator(), this.total.currency);
  }
}
