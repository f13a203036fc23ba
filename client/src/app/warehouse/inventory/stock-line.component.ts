/*
 * Shows a translated caption with a quantity and its unit, red below zero and green otherwise,
 * zero included; the number keeps its left-to-right order in right-to-left text.
 */
import { Component, Input } from '@angular/core';
import { stockText } from '@app/products/product/stock-text';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';

/** A caption and a quantity in stock, as a line of a list's row. */
@Component({
  selector: 'app-stock-line',
  imports: [LocalDigitsPipe, TranslatePipe],
  template: `
    {{ label | translate }}:
    <b [class]="quantity < 0 ? 'negative' : 'positive'">
      <bdi dir="ltr">{{ stockText(quantity) }}</bdi> {{ unit | localDigits }}
    </b>
  `,
  styles: `
    b {
      color: var(--lg-green);
      font-weight: 600;
    }
    .negative {
      color: var(--lg-red);
    }
  `,
})
export class StockLineComponent {
  @Input({ required: true }) label: Message = '';
  @Input({ required: true }) quantity = 0;
  @Input({ required: true }) unit = '';
  /**
   * A template reaches only members of its class, so the imported function is made one.
   */
  protected readonly stockText = stockText;
}
