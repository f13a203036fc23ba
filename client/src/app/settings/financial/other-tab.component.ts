/*
 * Edits parts of three settings objects that live in the shared SettingsStore: negative stock, the
 * time for editing invoices, and the price lists. The inputs are bound straight to the store's
 * objects, so this tab has no save of its own; the store's saveOther() finds what changed and
 * sends it. Price lists are added and removed in place in the store's array. The store must have
 * loaded its settings before this component is created, as a field reads them at once.
 */
import { afterNextRender, Component, inject, Injector, type QueryList, ViewChildren } from '@angular/core';
import { CurrencySelectComponent } from '@app/treasury/fields/currency-select.component';
import { fold } from '@common/fold';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FieldComponent } from '@kit/editors/field.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { TranslatePipe } from '@kit/localization/pipes';
import type { ValidationRule } from '@kit/types';
import { SettingsStore } from './settings-store';

/** The settings for stock below zero, the time for editing invoices, and the business's price lists. */
@Component({
  selector: 'app-other-tab',
  imports: [
    ButtonComponent,
    CurrencySelectComponent,
    FieldComponent,
    NumberBoxComponent,
    SwitchComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <div class="row">
      <lg-field label="Allow-Warehouse-Negative-Quantity"
        ><lg-switch [(value)]="store.warehouseSetting.allowNegativeQuantity"
      /></lg-field>
      <lg-number-box
        label="Edit-Timeout"
        format="#,##0"
        [unit]="'Minutes' | translate"
        [emptyValue]="0"
        [rules]="[{ type: 'range', min: 0, max: 100000 }]"
        [(value)]="store.invoiceSetting.editTime"
      />
    </div>
    <div class="row">
      <div class="wide said">
        <h2>{{ 'Price-List' | translate }}</h2>
        <lg-button icon="plus" hint="Add" tone="success" (click)="addPriceList()" />
      </div>
      @if (priceLists.length) {
        <table class="wide">
          <thead>
            <tr>
              <th>{{ 'Title' | translate }}</th>
              <th>{{ 'Currency' | translate }}</th>
              <td></td>
            </tr>
          </thead>
          <tbody>
            @for (list of priceLists; track list) {
              <tr>
                <td>
                  <lg-text-box title="Title" required [maxLength]="100" [rules]="titleRules" [(value)]="list.title" />
                </td>
                <td>
                  <app-currency-select
                    label=""
                    [codes]="store.business.currenciesFor(list.currency)"
                    [readOnly]="!store.business.supportMultiCurrency"
                    [(value)]="list.currency"
                  />
                </td>
                <td><lg-button icon="trash" hint="Delete" tone="danger" (click)="priceLists.splice($index, 1)" /></td>
              </tr>
            }
          </tbody>
        </table>
      } @else {
        <p class="wide hint">{{ 'No-Price-List-Yet' | translate }}</p>
      }
    </div>
  `,
  styleUrl: '../settings.scss',
  styles: `
    table {
      width: 100%;
      max-width: 600px;
      border-collapse: collapse;
      table-layout: fixed;
    }
    th {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 400;
      text-align: start;
    }
    td {
      padding-block: 3px;
      padding-inline: 0 8px;
      vertical-align: top;
    }
    td:last-child {
      width: 44px;
      padding-inline: 0;
    }
  `,
})
export class OtherTabComponent {
  /**
   * The titles of the price lists are the only lg-text-box elements in this template, so the last
   * one found is the last row's. Another text box below the table would take the focus instead.
   */
  @ViewChildren(TextBoxComponent) private readonly titles!: QueryList<TextBoxComponent>;
  /**
   * A click handler runs outside an injection context, where afterNextRender() can't find an
   * injector by itself.
   */
  private readonly injector = inject(Injector);
  protected readonly store = inject(SettingsStore);
  /**
   * The very array of the store, not a copy: push and splice here are what saveOther() later
   * sends. Replacing the array in the store would leave this field with the old one.
   */
  protected readonly priceLists = this.store.productSetting.priceList;
  /** The titles must differ, for products and contacts name a price list by its title. */
  protected readonly titleRules: ValidationRule[] = [
    {
      type: 'custom',
      message: 'Duplicate',
      // The row being checked is itself among the lists, so one match is fine and two are not.
      // With rows 'Retail' and 'Retail ' both trim to the same text, the count is 2 and the rule
      // fails.
      validationCallback: ({ value }) =>
        this.priceLists.filter(({ title }) => fold(title.trim()) === fold(String(value).trim())).length < 2,
    },
  ];

  protected addPriceList(): void {
    this.priceLists.push({ title: '', currency: this.store.business.currency });
    // The new row has no text box until the pushed entry is rendered. Focusing at once would reach
    // the row before it, or fail on an empty table, where last is undefined.
    afterNextRender(() => this.titles.last.focus(), { injector: this.injector });
  }
}
