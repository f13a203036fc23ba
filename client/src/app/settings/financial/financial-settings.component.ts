/*
 * Hosts the tabs around one settings store, which it provides itself, so that the tabs share their
 * data and each visit to the page starts with a new store. The constructor starts the load, and
 * the tabs are built only once that has ended. Most tabs are created when chosen and destroyed
 * when left, so their edits live in the store; three stay alive and are told whether they are
 * shown. Saving runs the function listed beside the chosen tab.
 */
import { Component, ViewChild, inject } from '@angular/core';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { TabsComponent } from '@kit/layers/tabs.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { ApiTabComponent } from './api-tab.component';
import { BasisTabComponent } from './basis-tab.component';
import { DefaultAccountsTabComponent } from './default-accounts-tab.component';
import { InvoiceTabComponent } from './invoice-tab.component';
import { OtherTabComponent } from './other-tab.component';
import { RepairsTabComponent } from './repairs-tab.component';
import { SettingsStore } from './settings-store';
import { TaxOfficeTabComponent } from './tax-office-tab.component';
import { YearTabComponent } from './year-tab.component';

/** The settings of the business and of its year, in tabs. Save saves the tab that is shown. */
@Component({
  selector: 'app-financial-settings',
  imports: [
    ApiTabComponent,
    AppHeaderComponent,
    BasisTabComponent,
    ButtonComponent,
    DefaultAccountsTabComponent,
    InvoiceTabComponent,
    LoadingComponent,
    OtherTabComponent,
    RepairsTabComponent,
    StateComponent,
    TabsComponent,
    TaxOfficeTabComponent,
    ValidationGroupDirective,
    YearTabComponent,
  ],
  providers: [SettingsStore],
  template: `
    <app-app-header
      title="Financial-Settings"
      showSave
      flat
      [backUrl]="pageUrl.Dashboard"
      [loading]="store.loading"
      [changed]="store.hasChanged()"
      [disableSave]="store.initializing"
      (saveClick)="save()"
    />
    <lg-tabs [items]="tabs" [(selectedIndex)]="tab" />
    @if (store.failed) {
      <lg-state error text="Load-Failed"
        ><lg-button look="outlined" icon="refresh" text="Try-Again" (click)="store.load()"
      /></lg-state>
    } @else if (store.initializing) {
      <app-loading />
    } @else {
      @let shown = tabs[tab].text;
      <div class="page" lgValidationGroup>
        @switch (shown) {
          @case ('Financial-Information') {
            <app-basis-tab />
          }
          @case ('Financial-Year-Information') {
            <app-year-tab />
          }
          @case ('Invoice') {
            <app-invoice-tab />
          }
          @case ('Default-Accounts') {
            <app-default-accounts-tab />
          }
          @case ('Other') {
            <app-other-tab />
          }
        }
        <!-- These keep what was typed into their forms while other tabs are visited. -->
        <app-repairs-tab [shown]="shown === 'Update-Data'" />
        <app-api-tab [shown]="shown === 'API'" />
        <app-tax-office-tab [shown]="shown === 'Tax-Office'" />
      </div>
    }
  `,
  styles: `
    .page {
      max-width: 960px;
      padding: 0 var(--lg-pad) var(--lg-pad);
    }
  `,
})
export class FinancialSettingsComponent {
  /**
   * Exists only while the loaded page is shown, so save has to test initializing before it uses
   * the group.
   */
  @ViewChild(ValidationGroupDirective) private readonly group!: ValidationGroupDirective;
  protected readonly store = inject(SettingsStore);
  protected readonly pageUrl = PageUrl;
  /**
   * A position in the list below, not a fixed identity: Tax-Office is at 7 for an owner and at 6
   * for others, who have no API tab.
   */
  protected tab = 0;
  /**
   * Each text is also the key by which the template picks the tab, so a change here must be made
   * there too. Entries without a save function leave the Save button without effect. The owner is
   * read while the fields are initialized, so the store must know its business user before load is
   * called.
   */
  protected readonly tabs: { text: Message; save?: () => void }[] = [
    { text: 'Financial-Information', save: () => this.store.saveBasis() },
    { text: 'Financial-Year-Information', save: () => this.store.saveYear() },
    { text: 'Invoice', save: () => this.store.saveInvoiceSetting() },
    { text: 'Update-Data' },
    { text: 'Default-Accounts', save: () => this.store.saveAccounts() },
    { text: 'Other', save: () => this.store.saveOther() },
    ...(this.store.businessUser.owner ? [{ text: 'API' } as const] : []),
    { text: 'Tax-Office', save: () => this.store.saveTaxCollect() },
  ];

  constructor() {
    this.store.load();
  }

  /**
   * The order of the tests matters: the group is validated last, so no error marks appear on a tab
   * that has nothing to save, or while a request is running.
   */
  protected save(): void {
    const { save } = this.tabs[this.tab];
    if (save && !this.store.initializing && !this.store.loading && this.group.validate().isValid) save();
  }
}
