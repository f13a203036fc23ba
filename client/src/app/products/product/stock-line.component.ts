import { Component, Input } from '@angular/core';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { stockText } from './stock-text';

/** A quantity in stock in the row of a list, with its unit or behind a caption. */
@Component({
  selector: 'app-stock-line',
  imports: [LocalDigitsPipe, TranslatePipe],
  template: `
    @if (label) {
      {{ label | translate }}:
    }
    <b [class]="quantity < 0 ? 'negative' : 'positive'">
      <bdi dir="ltr">{{ stockText(quantity) }}</bdi> {{ unit | localDigits }}
    </b>
  `,
  styles: `
    :host {
      flex: none;
    }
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
  @Input() label: Message = '';
  @Input({ required: true }) quantity = 0;
  @Input() unit = '';
  protected readonly stockText = stockText;
}
