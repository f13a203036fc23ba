import { Component, Input } from '@angular/core';
import { CurrencySelectComponent } from '@app/treasury/fields/currency-select.component';
import { pettyCashRecord } from '@common/records/holders';
import { HttpService } from '@core/http.service';
import type { MoneyHolder } from '@core/models/money-holder';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import type { EntityEditor } from '@shared/records/entity-editor';
import { EntityHeadComponent } from '@shared/records/entity-head.component';

/** The form of everything that holds money; the fields that only a bank account or a cash desk has stand inside. */
@Component({
  selector: 'app-holder-form',
  imports: [AutocompleteComponent, CurrencySelectComponent, EntityHeadComponent, TextAreaComponent],
  templateUrl: './holder-form.component.html',
  styleUrl: './holder-form.component.scss',
})
export class HolderFormComponent<T extends MoneyHolder> {
  @Input({ required: true }) editor!: EntityEditor<T>;
  /** The path of the record's picture on the server. */
  @Input({ required: true }) picture!: string;
  /** The records whose names are offered. */
  @Input() names: { name: string }[] = [];

  protected readonly fields = pettyCashRecord;
  protected readonly apiUrl = HttpService.apiUrl;
}
