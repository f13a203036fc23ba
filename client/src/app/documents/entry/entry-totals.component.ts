/*
 * Compares the debit and credit sums that the parent passes in and paints the result green when
 * they agree, red when they don't. On a phone both sums are always shown; elsewhere a box appears
 * only when there is a difference, and it names the larger side. The single getter `difference`
 * drives both the host's `unequal` class and the template, so the colour and the figure can't
 * disagree.
 */
import { Component, inject, Input } from '@angular/core';
import { CurrencyHelper } from '@core/currency-helper';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import { UiHelperService } from '@core/ui-helper.service';

/**
 * Shows how a document's two sides differ. Phones have no columns under which the sums could stand, so they have them
 * here. The component's content comes first.
 */
@Component({
  selector: 'app-entry-totals',
  host: { '[class.unequal]': 'difference !== 0' },
  imports: [LocalCurrencyPipe, TranslatePipe],
  template: `
    <ng-content />
    @if (mobile) {
      <dl>
        <div class="debit">
          <dt>{{ 'Debit' | translate }}</dt>
          <dd class="lg-num">{{ debit | localCurrency: { currency } }}</dd>
        </div>
        <div class="credit">
          <dt>{{ 'Credit' | translate }}</dt>
          <dd class="lg-num">{{ credit | localCurrency: { currency } }}</dd>
        </div>
      </dl>
    } @else if (difference) {
      <dl>
        <div class="difference">
          <dt>{{ 'Difference' | translate }} ({{ (debit > credit ? 'Debit-Short' : 'Credit-Short') | translate }})</dt>
          <dd class="lg-num">{{ difference | localCurrency: { currency } }}</dd>
        </div>
      </dl>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      gap: var(--lg-gap);
      padding: var(--lg-gap) var(--lg-pad);
    }
    dl {
      margin: 0;
      padding: 4px 12px;
      border-radius: var(--lg-radius);
      background: var(--lg-green-tint);
    }
    :host(.unequal) dl {
      background: var(--lg-red-tint);
    }
    dl > div {
      display: flex;
      justify-content: space-between;
      gap: 12px;
      line-height: 24px;
    }
    dt {
      color: var(--lg-ink-2);
    }
    dd {
      margin: 0;
      font-weight: 600;
    }
    .debit dd {
      color: var(--lg-debit);
    }
    .credit dd {
      color: var(--lg-credit);
    }
    .difference dd {
      color: var(--lg-red);
    }
    :host-context(.app-mobile) {
      position: sticky;
      z-index: 1;
      top: 0;
      order: -1;
      flex-wrap: wrap;
      border-block: 1px solid var(--lg-line);
      background: var(--lg-surface);
      dl {
        flex: 1;
        min-width: fit-content;
      }
    }
  `,
})
export class EntryTotalsComponent {
  /**
   * Nothing is added up here: both sums must already be in `currency`, or their difference means
   * nothing.
   */
  @Input({ required: true }) debit = 0;
  @Input({ required: true }) credit = 0;
  @Input({ required: true }) currency = '';

  /**
   * Read once when the component is made, so the layout doesn't switch while it is on screen.
   */
  protected readonly mobile = inject(UiHelperService).isMobileVersion();

  protected get difference(): number {
    // The host class tests for exactly 0, but a raw subtraction can leave a binary remainder, as
    // 0.1 + 0.2 - 0.3 does, so the result first passes through `fixAmount` for the currency.
    // `Math.abs` then drops the sign, which is why the template compares the two sums again to
    // name the side: 500 against 300 gives 200 on the debit side, 300 against 500 gives 200 on the
    // credit side.
    return Math.abs(CurrencyHelper.fixAmount(this.debit - this.credit, this.currency));
  }
}
