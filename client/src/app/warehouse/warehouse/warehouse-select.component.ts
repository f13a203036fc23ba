import { Component, inject } from '@angular/core';
import { Permission } from '@common/permission';
import { WarehouseService } from '@core/api/warehouse.service';
import type { Warehouse } from '@core/models/warehouse';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { isArrayStore } from '@kit/data/stores';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { WarehouseStocks } from '../inventory/warehouse-stocks';
import { WarehouseFragmentComponent } from './warehouse-fragment.component';
import { WarehouseListViewComponent } from './warehouse-list-view.component';

/** Picks a warehouse in use, or makes a new one. */
@Component({
  selector: 'app-warehouse-select',
  imports: [EntitySelectComponent, WarehouseFragmentComponent, WarehouseListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-warehouse>
        <app-warehouse-list-view [warehouse]="warehouse" [compact]="!mobile" />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        <app-warehouse-fragment
          popup
          [name]="editor.name"
          (close)="editor.close()"
          (saved)="stocks?.warehouseMade(); editor.newItem($event)"
        />
      </ng-template>
    </app-entity-select>
  `,
})
export class WarehouseSelectComponent extends EntitySelect<Warehouse> {
  private readonly api = inject(WarehouseService);
  /** What the record around knows of the stock. */
  protected readonly stocks = inject(WarehouseStocks, { optional: true });
  readonly config: EntitySelectConfig<Warehouse> = {
    cacheKey: SelectDataSourceBuilder.WarehousesDataSource,
    title: 'Select-Warehouse',
    objectTitle: 'Warehouse',
    searchFields: ['code', 'name'],
    mainSearchField: 'name',
    savePermission: Permission.Warehouse_Save,
    load: (business, year) => this.api.activeList(business, year),
    display: (warehouse) => warehouse.displayName,
  };

  /** While there is no warehouse each select offers to make the first one: no goods can be sold without it. */
  override get mayAdd(): boolean {
    const store = this.dataSource?.store();
    const isFirst = !!store && isArrayStore(store) && !store.rows.length;
    return super.mayAdd || (isFirst && this.businessUser.hasPermission(this.config.savePermission));
  }
}
