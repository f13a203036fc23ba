/*
 * Describes to the shared select how petty cashes are loaded, searched and shown, and gives it two
 * templates: one for an entry, one for making a new petty cash. The name from the select and the
 * currency are passed to the new one's form. When that form reports a saved record, `newItem`
 * hands it to the select.
 */
import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { PettyCashService } from '@core/api/petty-cash.service';
import type { PettyCash } from '@core/models/petty-cash';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { PettyCashFragmentComponent } from './petty-cash-fragment.component';
import { PettyCashListViewComponent } from './petty-cash-list-view.component';

/** A select for a petty cash in use, in which a new one can be made. */
@Component({
  selector: 'app-petty-cash-select',
  imports: [PettyCashFragmentComponent, PettyCashListViewComponent, EntitySelectComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-pettyCash>
        <app-petty-cash-list-view
          [pettyCash]="pettyCash"
          [business]="businessUser.business"
          [businessUser]="businessUser"
          [compact]="!mobile"
        />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        <app-petty-cash-fragment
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
export class PettyCashSelectComponent extends EntitySelect<PettyCash> {
  /** The currency with which a new one begins, unless it is the business's. */
  @Input() currency = '';
  /**
   * Injected here because `load` may run long after construction, when `inject` is no longer
   * allowed.
   */
  private readonly api = inject(PettyCashService);
  /**
   * The cache key names the list of petty cashes; a select that loads other rows must not use the
   * same key.
   */
  readonly config: EntitySelectConfig<PettyCash> = {
    cacheKey: SelectDataSourceBuilder.PettyCashesDataSource,
    title: 'Select-Petty-Cash',
    objectTitle: 'PettyCash',
    searchFields: ['code', 'name'],
    mainSearchField: 'name',
    savePermission: Permission.PettyCash_Save,
    // Takes the active list, so petty cashes out of use are not offered.
    load: (business, year) => this.api.activeList(business, year),
    clearOnFilter: true,
    // The chosen entry is shown by its `displayName`, while typing searches code and name.
    display: (pettyCash) => pettyCash.displayName,
  };
}
