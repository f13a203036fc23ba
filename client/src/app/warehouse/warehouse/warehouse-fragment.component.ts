import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { WarehouseService } from '@core/api/warehouse.service';
import { HttpService } from '@core/http.service';
import { Warehouse } from '@core/models/warehouse';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import { EntityEditor, type EntityEditorConfig } from '@shared/entity-editor/entity-editor';
import { EntityEditorComponent } from '@shared/entity-editor/entity-editor.component';
import { FieldsComponent } from '@shared/records/fields.component';

/** The editor of a warehouse. */
@Component({
  selector: 'app-warehouse-fragment',
  imports: [
    CheckBoxComponent,
    CodeTextBoxComponent,
    EntityEditorComponent,
    FieldsComponent,
    SwitchComponent,
    TextBoxComponent,
  ],
  template: `
    <app-entity-editor [editor]="this">
      <div class="head">
        <img alt="" [src]="imageUrl" />
        <app-code-text-box
          title="Accounting-Code"
          [initialValue]="initialCode"
          [(automatic)]="automaticCode"
          [(value)]="record.code"
        />
        <div class="flags">
          <lg-check-box label="Active" [(value)]="record.active" />
          <lg-switch label="Default" [(value)]="record.isDefault" />
        </div>
      </div>
      <app-fields columns="4">
        <lg-text-box lgFirst class="half" label="Name" required [maxLength]="100" [(value)]="record.name" />
        <lg-text-box label="Warehouse-Keeper" [maxLength]="100" [(value)]="record.warehouseKeeper" />
        <lg-text-box label="Phone" mode="tel" ltr [maxLength]="50" [(value)]="record.phone" />
        <lg-text-box class="wide" label="Address" [maxLength]="1000" [(value)]="record.address" />
      </app-fields>
    </app-entity-editor>
  `,
  styleUrl: '../../shared/entity-editor/entity-form.scss',
})
export class WarehouseFragmentComponent extends EntityEditor<Warehouse> {
  @Input() set warehouse(warehouse: Warehouse | null) {
    this.open(warehouse);
  }

  readonly config: EntityEditorConfig<Warehouse> = {
    title: 'Warehouse',
    api: inject(WarehouseService),
    objectType: 'Warehouse',
    noteKey: ({ code }) => `warehouse-${code}`,
    savePermission: Permission.Warehouse_Save,
    saved: 'Warehouse-Saved',
    create: () => new Warehouse(),
  };
  protected readonly imageUrl = `${HttpService.apiUrl}bdata/other/warehouse.jpg`;
}
