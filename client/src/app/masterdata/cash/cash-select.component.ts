/*
 * Lets the user pick a cash desk, or make one in a popup on the spot. The shared select reads
 * `config` and the two templates from this component. A name handed over by the select and the
 * `currency` input go into the new editor, and the saved desk returns through `newItem`, so the
 * popup and the select share no other state here.
 */
import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { CashService } from '@core/api/cash.service';
import type { Cash } from '@core/models/cash';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { CashFragmentComponent } from './cash-fragment.component';
import { CashListViewComponent } from './cash-list-view.component';

/** A select for a cash desk in use, in which a new one can be made. */
@Component({
  selector: 'app-cash-select',
  imports: [CashFragmentComponent, CashListViewComponent, EntitySelectComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-cash>
        <app-cash-list-view
          [cash]="cash"
          [business]="businessUser.business"
          [businessUser]="businessUser"
          [compact]="!mobile"
        />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        <app-cash-fragment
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
export class CashSelectComponent extends EntitySelect<Cash> {
  /** The currency with which a new one begins, unless it is the business's. */
  @Input() currency = '';
  /**
   * `inject` must run during construction, but the list is loaded later, so the service is kept.
   */
  private readonly api = inject(CashService);
  /**
   * Code and name are the fields to search by, with the name as the main one.
   */
  readonly config: EntitySelectConfig<Cash> = {
    cacheKey: SelectDataSourceBuilder.CashesDataSource,
    title: 'Select-Cash',
    objectTitle: 'Cash',
    searchFields: ['code', 'name'],
    mainSearchField: 'name',
    savePermission: Permission.Cash_Save,
    // Business and year come as arguments at each call, so nothing here holds on to the books of
    // an earlier one.
    load: (business, year) => this.api.activeList(business, year),
    clearOnFilter: true,
    display: (cash) => cash.displayName,
  };
}
