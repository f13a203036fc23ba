import { Component, inject } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { warehouseRecord } from '@common/records/warehouse';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { WarehouseService } from '@core/api/warehouse.service';
import { HttpService } from '@core/http.service';
import { Warehouse } from '@core/models/warehouse';
import { PageUrl } from '@core/page-url';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifySuccess } from '@kit/layers/notify';
import { EntityEditor, type EntityConfig } from '@shared/records/entity-editor';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { EntityHeadComponent } from '@shared/records/entity-head.component';
import { TextBoxesComponent } from '@shared/records/text-boxes.component';

/** The editor of a warehouse. */
@Component({
  selector: 'app-warehouse-fragment',
  imports: [EntityHeadComponent, FieldsComponent, RecordFrameComponent, TextBoxComponent, TextBoxesComponent],
  template: `
    <app-record-frame padded [popup]="popup" [screen]="this">
      <ng-template #body>
        <app-entity-head [editor]="this" [picture]="imageUrl" />
        <app-fields columns="4">
          <lg-text-box
            lgFirst
            class="half"
            label="Name"
            required
            [maxLength]="fields.name.max"
            [(value)]="record.name"
          />
          <app-text-boxes group="general" [fields]="fields" [record]="record" />
        </app-fields>
      </ng-template>
    </app-record-frame>
  `,
  styleUrl: '../../shared/records/entity-form.scss',
})
export class WarehouseFragmentComponent extends EntityEditor<Warehouse> {
  protected readonly entity: EntityConfig<Warehouse> = {
    title: 'Warehouse',
    api: inject(WarehouseService),
    type: 'Warehouse',
    listUrl: PageUrl.Warehouses,
    notePrefix: 'warehouse-',
    savePermission: Permission.Warehouse_Save,
    saved: 'Warehouse-Saved',
    create: () => new Warehouse({ name: this.name }),
  };
  protected readonly fields = warehouseRecord;
  protected readonly imageUrl = `${HttpService.apiUrl}bdata/other/warehouse.jpg`;
  private readonly receipts = inject(WarehouseReceiptService);

  override save(): void {
    const isNew = !this.record.id;
    this.submit(
      (warehouse) => this.config.save(warehouse),
      () => isNew && this.may(Permission.WarehouseReceipt_View) && void this.tellReceipts(this.record.id),
    );
  }

  /** Only the first warehouse has receipts from the start: for all goods that the year had before. */
  private async tellReceipts(id: number): Promise<void> {
    const ofWarehouse: LoadOptions = { take: 1, requireTotalCount: true, filter: ['warehouse.id', '=', id] };
    const { totalCount } = await this.receipts.list(this.business, this.financialYear, ofWarehouse);
    if (totalCount) notifySuccess(translator().translate('First-Warehouse-Has-Goods', totalCount), 8000);
  }
}
