/*
 * Draws one bar with a caption, the name of the currency and an amount. The caption is projected
 * content and the colours are inherited custom properties, so the host decides both and this
 * component knows nothing of profit or loss.
 */
import { Component, Input } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';

/** The bar with a statement's total; its name is the content, its colour `--tone` on `--tint`. */
@Component({
  selector: 'app-statement-total',
  imports: [CurrencyAmountComponent],
  template: `<span
      ><ng-content />&ngsp;<small>({{ unit }})</small></span
    ><app-currency-amount class="lg-num" [amount]="amount" [currency]="currency" />`,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: space-between;
      gap: var(--lg-gap);
      min-height: 40px;
      padding-inline: var(--lg-pad) 50px;
      background: var(--tint, var(--lg-sunken));
      color: var(--tone, var(--lg-ink));
      font-size: 15px;
      font-weight: 600;
    }
    small {
      font-weight: 400;
    }
    // As wide as the column of amounts above or below it.
    app-currency-amount {
      flex: none;
      box-sizing: border-box;
      min-width: 180px;
      padding-inline: var(--lg-cell);
    }
    :host-context(.app-mobile) app-currency-amount {
      min-width: 150px;
      padding-inline: 8px;
    }
  `,
})
export class StatementTotalComponent {
  /**
   * It is passed on with its sign. A host that tells a loss by its caption has to turn the amount
   * positive first, as the profit-and-loss report does.
   */
  @Input({ required: true }) amount = 0;
  @Input({ required: true }) currency = '';

  /**
   * As a getter it asks for the current translator at each rendering, so the name isn't tied to
   * the language at creation.
   */
  protected get unit(): string {
    return currencyName(translator(), this.currency);
  }
}
