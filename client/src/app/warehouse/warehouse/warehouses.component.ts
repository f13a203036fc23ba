import { Component, inject } from '@angular/core';
import { BarcodePrintFragmentComponent } from '@app/products/labels/barcode-print-fragment.component';
import { Permission } from '@common/permission';
import { WarehouseService } from '@core/api/warehouse.service';
import { ProductListItem } from '@core/models/product';
import type { Warehouse } from '@core/models/warehouse';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { entityList } from '@shared/object-list/entity-list';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import { from } from 'rxjs';
import { WarehouseListViewComponent } from './warehouse-list-view.component';

/** All warehouses of the business; each prints the labels of its stock. */
@Component({
  selector: 'app-warehouses',
  imports: [BarcodePrintFragmentComponent, ObjectListComplexComponent, WarehouseListViewComponent],
  template: `
    <app-object-list-complex [config]="list">
      <ng-template #listViewItemTemplate let-warehouse>
        <app-warehouse-list-view
          [warehouse]="warehouse"
          [business]="list.business"
          [barcodePrintVisible]="!list.mobile"
          (barcodePrint)="showBarcodePrint($event)"
        />
      </ng-template>
    </app-object-list-complex>
    @defer (when !!barcodeDataSource) {
      @if (barcodeDataSource) {
        <app-barcode-print-fragment
          [business]="list.business"
          [financialYear]="list.financialYear"
          [dataSource]="barcodeDataSource"
          (closeClick)="barcodeDataSource = null"
        />
      }
    }
  `,
})
export class WarehousesComponent {
  private readonly service = inject(WarehouseService);
  protected readonly list = entityList(this.service, {
    title: 'Warehouses',
    detailUrl: PageUrl.Warehouse,
    addPermission: Permission.Warehouse_Save,
    viewPermission: Permission.Warehouse_View,
    deletePermission: Permission.Warehouse_Delete,
    alwaysShowList: true,
    listSearchColumns: ['name'],
    refusals: { 'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions' },
  });
  /** The products to be labeled, while their popup is open. */
  protected barcodeDataSource: ProductListItem[] | null = null;

  protected showBarcodePrint({ id }: Warehouse): void {
    const { list } = this;
    if (list.loading) return;
    runRequest(
      from(this.service.inventoryList(list.business, list.financialYear, id, {})),
      (on) => (list.loading = on),
      ({ data }) =>
        (this.barcodeDataSource = data.map(({ product, quantity }) => new ProductListItem({ ...product, quantity }))),
    );
  }
}
