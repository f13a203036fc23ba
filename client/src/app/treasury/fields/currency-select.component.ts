import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import type { Currency } from '@common/localization/translator';
import { LocalizationManager } from '@core/localization/localization-manager';
import { SelectBoxComponent } from '@kit/select/select-box.component';

/** Picks one of a few currencies by its code. */
@Component({
  selector: 'app-currency-select',
  imports: [SelectBoxComponent],
  template: `
    <lg-select-box
      label="Currency"
      valueExpr="symbol"
      dropDownWidth="260"
      [required]="!readOnly"
      [items]="currencies"
      [displayExpr]="display"
      [readOnly]="readOnly"
      [value]="value"
      (valueChange)="valueChange.emit($event)"
    />
  `,
})
export class CurrencySelectComponent {
  @Input({ required: true }) set codes(codes: string[] | string) {
    this.currencies = LocalizationManager.currencies.filter(({ symbol }) => codes.includes(symbol));
  }
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() value = '';
  @Output() readonly valueChange = new EventEmitter<string>();

  protected currencies: Currency[] = [];
  protected readonly display = (currency: Currency | null) =>
    currency ? `${currency.symbol} - ${currency.displayName}` : '';
}
