import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { CurrencyHelper } from '@core/currency-helper';
import { LocalCurrencyPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { FieldComponent } from '@kit/editors/field.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';

/** An amount of money in a form, or a fee. Given a rate, a foreign amount shows what it is worth. */
@Component({
  selector: 'app-amount-field',
  imports: [FieldComponent, LocalCurrencyPipe, NumericEditableGridCellComponent],
  template: `
    <lg-field [label]="label" [required]="!fee && !readOnly">
      <app-numeric-editable-grid-cell
        [title]="fee ? 'BankFees' : 'Amount'"
        [format]="{ type: 'currency', currency }"
        [allowNegative]="false"
        [min]="readOnly ? null : fee ? 0 : 0.01"
        [readOnly]="readOnly"
        [value]="value"
        (valueChange)="valueChange.emit($event)"
      />
      @if (rate !== null && currency !== business.currency) {
        <b lgFacts>{{ home | localCurrency: { currency: business.currency } }}</b>
      }
    </lg-field>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    :host(:not([fee])) ::ng-deep input {
      font-weight: 600;
    }
    b {
      margin-top: 2px;
      color: var(--lg-blue);
      font-size: var(--lg-small);
      font-weight: 600;
      text-align: end;
    }
  `,
})
export class AmountFieldComponent {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) currency!: string;
  /** What one unit of the currency is worth in the business's own. */
  @Input() rate: number | null = null;
  /** Whether the amount is a bank's fee, which may be 0. */
  @Input({ transform: booleanAttribute }) fee = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() value = 0;
  @Output() readonly valueChange = new EventEmitter<number>();

  /** What the amount is worth in the business's currency, rounded as it is booked. */
  protected get home(): number {
    return CurrencyHelper.fixAmount(this.value * (this.rate ?? 0), this.business.currency);
  }

  protected get label(): Message {
    if (this.fee) return 'BankFees';
    return madeText(`${translator().translate('Amount')} (${currencyName(translator(), this.currency)})`);
  }
}
