/*
 * Formats the amount without its sign and shows a loss by brackets and a class instead, so -5
 * reads as the text of 5 in brackets. Zero counts as positive: it gets `positiveClass` and no
 * brackets.
 */
import { Component, Input } from '@angular/core';
import { translator } from '@common/localization/translator';

/** An amount of money that looks different below zero, where it stands in brackets. */
@Component({
  selector: 'app-currency-amount',
  template: `<bdi dir="ltr" [class]="amount < 0 ? negativeClass : positiveClass">{{ text }}</bdi>`,
  styles: `
    .negative,
    .cl-red {
      color: var(--lg-red);
    }
    .cl-green {
      color: var(--lg-green);
    }
  `,
})
export class CurrencyAmountComponent {
  @Input() amount = 0;
  @Input() currency = '';
  @Input() positiveClass = '';
  @Input() negativeClass = 'negative';

  protected get text(): string {
    const text = translator().formatCurrency(Math.abs(this.amount), { type: 'currency', currency: this.currency });
    return this.amount < 0 ? `(${text})` : text;
  }
}
