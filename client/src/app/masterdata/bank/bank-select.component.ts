/*
 * Lets the user pick a bank account, or make one without leaving the form. The shared select gets
 * this component and takes from it the configuration and two templates: one draws an item, the
 * other opens the editor as a popup. The editor begins with the name that the select hands over,
 * and its `saved` event passes the new account back through `newItem`.
 */
import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { BankService } from '@core/api/bank.service';
import type { Bank } from '@core/models/bank';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { BankFragmentComponent } from './bank-fragment.component';
import { BankListViewComponent } from './bank-list-view.component';

/** A select for a bank account in use, in which a new one can be made. */
@Component({
  selector: 'app-bank-select',
  imports: [BankFragmentComponent, BankListViewComponent, EntitySelectComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-bank>
        <app-bank-list-view
          [bank]="bank"
          [business]="businessUser.business"
          [businessUser]="businessUser"
          [compact]="!mobile"
        />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        <app-bank-fragment
          popup
          [name]="editor.name"
          [currency]="currency"
          (close)="editor.close()"
          (saved)="editor.newItem($event)"
        />
      </ng-template>
    </app-entity-select>
  `,
})
export class BankSelectComponent extends EntitySelect<Bank> {
  /** The currency with which a new one begins, unless it is the business's. */
  @Input() currency = '';
  /**
   * Held in a field because `load` runs later, when `inject` could no longer be called.
   */
  private readonly api = inject(BankService);
  /**
   * Branch and account number are searched too, so accounts at the same bank can be told apart by
   * them.
   */
  readonly config: EntitySelectConfig<Bank> = {
    cacheKey: SelectDataSourceBuilder.BanksDataSource,
    title: 'Select-Bank',
    objectTitle: 'Bank',
    searchFields: ['code', 'name', 'branch', 'accountNumber'],
    mainSearchField: 'name',
    savePermission: Permission.Bank_Save,
    load: (business, year) => this.api.activeList(business, year),
    clearOnFilter: true,
    display: (bank) => bank.displayName,
  };
}
