/*
 * Edits the basis object of the settings store in place, so typed values reach the store without a
 * save step here. The accounting method is compared with the business and the inventory method
 * with the year, and a warning shows as soon as either differs. Both can be chosen only in an open
 * first year: with firstYear true and closed false, methodsFixed is false, while a second year or
 * a closed one makes it true. The warehouse switch depends on the closed year alone.
 */
import { Component, inject } from '@angular/core';
import { LocalizationManager } from '@core/localization/localization-manager';
import { FieldComponent } from '@kit/editors/field.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { IconComponent } from '@kit/icons/icon.component';
import { TranslatePipe } from '@kit/localization/pipes';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { TagBoxComponent } from '@kit/select/tag-box.component';
import { accountingMethods, currencyText, inventoryMethods } from '@app/businesses/basis-choices';
import { SettingsStore } from './settings-store';

/** The settings for how the books are kept: methods, currencies, calendar and tax. */
@Component({
  selector: 'app-basis-tab',
  imports: [
    FieldComponent,
    IconComponent,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    SelectBoxComponent,
    SwitchComponent,
    TagBoxComponent,
    TranslatePipe,
  ],
  template: `
    <div class="row">
      <lg-select-box
        label="Accounting-Method"
        required
        appLocalizeSelectBox
        valueExpr="id"
        displayExpr="name"
        [items]="accountingMethods"
        [disabled]="methodsFixed"
        [(value)]="basis.accountingMethod"
      />
      <lg-select-box
        label="Inventory-Valuation-Method"
        required
        appLocalizeSelectBox
        valueExpr="id"
        displayExpr="name"
        [items]="inventoryMethods"
        [disabled]="methodsFixed"
        [(value)]="basis.inventoryMethod"
      />
      <lg-field label="Enable-Warehouse-System">
        <lg-switch [disabled]="store.year.closed" [(value)]="basis.useInventorySystem" />
      </lg-field>
      @if (
        basis.accountingMethod !== store.business.accountingMethod ||
        basis.inventoryMethod !== store.year.inventoryMethod
      ) {
        <div class="wide said orange" role="status">
          <lg-icon name="warning" />{{ 'Method-Change-Warning' | translate }}
        </div>
      }
    </div>
    <div class="row">
      <lg-select-box
        label="Main-Currency"
        required
        readOnly
        valueExpr="symbol"
        [displayExpr]="currencyText"
        [items]="currencies"
        [value]="store.business.currency"
      />
      <lg-field label="Enable-Multi-Currency"><lg-switch [(value)]="basis.supportMultiCurrency" /></lg-field>
      @if (basis.supportMultiCurrency) {
        <lg-tag-box
          label="Other-Currencies"
          required
          searchEnabled
          valueExpr="symbol"
          [displayExpr]="currencyText"
          [items]="others"
          [(value)]="basis.otherCurrencies"
        />
      }
    </div>
    <div class="row">
      <lg-select-box label="Calendar" required appLocalizeSelectBox [items]="calendars" [(value)]="basis.calendar" />
      <div>
        <lg-number-box
          label="Tax-Rate"
          required
          format="0#"
          unit="%"
          [rules]="[{ type: 'range', min: 0, max: 100 }]"
          [(value)]="basis.taxRate"
        />
        <p class="hint">{{ 'Tax-Rate-Info' | translate }}</p>
      </div>
    </div>
  `,
  styleUrl: '../settings.scss',
})
export class BasisTabComponent {
  /**
   * Must stay the first field, since the ones below read the business and the year from it while
   * they are initialized.
   */
  protected readonly store = inject(SettingsStore);
  /**
   * The same object that the store holds, not a copy: what was typed is still there when this tab
   * is destroyed and built again.
   */
  protected readonly basis = this.store.basis;
  /** Whether the methods are fixed: later years begin with what they have valued. */
  protected readonly methodsFixed = !this.store.year.firstYear || this.store.year.closed;
  /**
   * The imported lists and functions are repeated as fields because a template reaches only
   * members of its class.
   */
  protected readonly accountingMethods = accountingMethods;
  protected readonly inventoryMethods = inventoryMethods;
  protected readonly calendars = LocalizationManager.calendars;
  /**
   * The full list, main currency included, so that the read-only box can find the entry for the
   * currency of the business.
   */
  protected readonly currencies = LocalizationManager.currencies;
  /**
   * The main currency can't be picked as an additional one. With A, B and C in the list and B as
   * the main currency, A and C remain. Worked out once, which is enough because the main currency
   * is read-only here.
   */
  protected readonly others = this.currencies.filter(({ symbol }) => symbol !== this.store.business.currency);
  protected readonly currencyText = currencyText;
}
