import { Component, inject } from '@angular/core';
import { WarehouseService } from '@core/api/warehouse.service';
import type { Warehouse } from '@core/models/warehouse';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { WarehouseFragmentComponent } from './warehouse-fragment.component';

/** Opens a warehouse by its id. */
@Component({
  selector: 'app-warehouse',
  imports: [WarehouseFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-warehouse-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [warehouse]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class WarehouseComponent extends EntityPage<Warehouse> {
  constructor() {
    super(inject(WarehouseService), PageUrl.Warehouses);
  }
}
