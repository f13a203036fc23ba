import { Component, Input } from '@angular/core';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';

/** The bar with a statement's total; its name is the content, its colour `--tone` on `--tint`. */
@Component({
  selector: 'app-statement-total',
  imports: [CurrencyAmountComponent],
  template: `<span><ng-content /></span><app-currency-amount class="lg-num" [amount]="amount" [currency]="currency" />`,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      justify-content: space-between;
      gap: var(--lg-gap);
      min-height: 40px;
      padding-inline: var(--lg-pad) 58px;
      background: var(--tint, var(--lg-sunken));
      color: var(--tone, var(--lg-ink));
      font-size: 15px;
      font-weight: 600;
    }
  `,
})
export class StatementTotalComponent {
  @Input({ required: true }) amount = 0;
  @Input({ required: true }) currency = '';
}
