import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import type { Currency } from '@common/localization/translator';
import { LocalizationManager } from '@core/localization/localization-manager';
import { SelectBoxComponent } from '@kit/select/select-box.component';

/** Picks one of a few currencies, by its code or its name. Of those with one name, letters lead to the first. */
@Component({
  selector: 'app-currency-select',
  imports: [SelectBoxComponent],
  template: `
    <lg-select-box
      title="Currency"
      valueExpr="symbol"
      [label]="label"
      [dropDownWidth]="codeOnly ? 0 : 260"
      [required]="!readOnly"
      [items]="currencies"
      [displayExpr]="codeOnly ? 'symbol' : display"
      [searchExpr]="['symbol', 'displayName']"
      [readOnly]="readOnly"
      [value]="value"
      (valueChange)="valueChange.emit($event)"
    />
  `,
})
export class CurrencySelectComponent {
  /** Their codes in the order of the list; the same may be there twice. */
  @Input({ required: true }) set codes(codes: string[] | string) {
    const wanted = [...new Set(String(codes).split(','))];
    this.currencies = wanted.flatMap(
      (code) => LocalizationManager.currencies.find(({ symbol }) => symbol === code) ?? [],
    );
  }
  @Input() label: Message = 'Currency';
  /** Whether there is room for the code alone, as in the cell of a grid. */
  @Input({ transform: booleanAttribute }) codeOnly = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() value = '';
  @Output() readonly valueChange = new EventEmitter<string>();

  protected currencies: Currency[] = [];
  protected readonly display = (currency: Currency | null) =>
    currency ? `${currency.symbol} - ${currency.displayName}` : '';
}
