import { Component, Input, type OnInit } from '@angular/core';
import { translator, type Currency } from '@common/localization/translator';
import { pettyCashRecord } from '@common/records/holders';
import { HttpService } from '@core/http.service';
import { LocalizationManager } from '@core/localization/localization-manager';
import type { MoneyHolder } from '@core/models/money-holder';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import type { EntityEditor } from '@shared/records/entity-editor';
import { EntityHeadComponent } from '@shared/records/entity-head.component';

/** The form of everything that holds money; the fields that only a bank account or a cash desk has stand inside. */
@Component({
  selector: 'app-holder-form',
  imports: [AutocompleteComponent, EntityHeadComponent, SelectBoxComponent, TextAreaComponent],
  templateUrl: './holder-form.component.html',
  styleUrl: './holder-form.component.scss',
})
export class HolderFormComponent<T extends MoneyHolder> implements OnInit {
  @Input({ required: true }) editor!: EntityEditor<T>;
  /** The path of the record's picture on the server. */
  @Input({ required: true }) picture!: string;
  /** The records whose names are offered. */
  @Input() names: { name: string }[] = [];

  protected readonly fields = pettyCashRecord;
  protected currencies: Currency[] = [];
  protected readonly apiUrl = HttpService.apiUrl;

  ngOnInit(): void {
    const { business } = this.editor.businessUser;
    const used = [business.currency, ...business.getOtherCurrencies()];
    this.currencies = LocalizationManager.currencies.filter(({ symbol }) => used.includes(symbol));
  }

  protected readonly calcCurrencyDisplayValue = ({ symbol, displayName }: Currency) =>
    translator().convertDigits(`${symbol} - ${displayName}`);
}
