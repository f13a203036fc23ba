/*
 * Shows one stored receipt with its facts, its product lines and their total quantity, with no way
 * to edit them. The base class RecordView supplies the record and its surroundings, while describe
 * tells it which receipt is meant and how to handle that kind. initUI then turns the record into
 * rows, columns and a total, which the template reads. The same lines appear as a grid or as list
 * items, and both draw on the same row objects. The print settings are created only while showPdf
 * holds.
 */
import { Component, Input } from '@angular/core';
import { WarehouseReceiptPrintSettingComponent } from '@app/printing/options/warehouse-receipt-print-setting.component';
import { warehouseReceiptNames } from '@common/warehouse-receipt-types';
import { LocalDatePipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordView, type RecordViewConfig } from '@shared/records/record-view';
import { RecordViewComponent } from '@shared/records/record-view.component';
import { WarehouseLineListViewComponent } from '../line-list-view.component';
import { receiptKind } from './receipt-kind';
import { factsOf, lineColumns, rowsOf, totalQuantity } from './receipt-lines';
import type { WarehouseReceiptItemRow } from './warehouse-receipt-item-row';

/** A warehouse receipt, read-only. */
@Component({
  selector: 'app-warehouse-receipt-view',
  imports: [
    AdaptiveEditableGridComponent,
    CardLinkComponent,
    FactComponent,
    FieldsComponent,
    LocalDatePipe,
    LocalNumberPipe,
    RecordViewComponent,
    TranslatePipe,
    WarehouseLineListViewComponent,
    WarehouseReceiptPrintSettingComponent,
  ],
  template: `
    <app-record-view [view]="this">
      <ng-template #body>
        <app-fields columns="6" [hidden]="collapsed">
          <app-fact label="Number" [value]="record.number" />
          <app-fact label="Date" [value]="record.dateTime | localDate" />
          <app-fact label="Type" [value]="typeNames[record.receiptType] | translate" />
          <app-fact label="Warehouse" [value]="record.warehouse?.displayName" />
          <app-fact label="Destination-Warehouse" [value]="record.destinationWarehouse?.displayName" />
          <app-fact label="Invoice" [value]="record.invoice?.number" />
          <app-fact [label]="record.isReceiving ? 'Vendor' : 'Buyer'" [value]="record.invoice?.contactTitle" />
          <app-fact label="Carrier" [value]="record.freight" />
          <app-fact label="Delivery" [value]="record.delivery" />
          <app-fact label="Project" [value]="record.project?.title" />
          <app-fact label="Note" style="--span: 3" [value]="record.notes" />
        </app-fields>
        <app-adaptive-editable-grid
          title="Products"
          gridKey="key"
          stateKey="grid-warehouse-receipt-view-v1"
          [data]="data"
          [columns]="columns"
          [showHeader]="false"
          [allowAdd]="false"
          [allowDelete]="false"
          [allowGridFilter]="false"
          [allowListSearch]="false"
        >
          <ng-template #cellTemplate1 let-cell>
            <app-card-link newTab of="product" [recordId]="cell.value.id" [text]="cell.value.displayName" />
          </ng-template>
          <ng-template #cellTemplate2 let-cell>{{ cell.text }}</ng-template>
          <ng-template #listItemTemplate let-row>
            <app-warehouse-line-list-view [product]="row.product" [unit]="row.unit" [facts]="factsOf(record, row)" />
          </ng-template>
        </app-adaptive-editable-grid>
        <div class="foot">
          <div class="total">
            {{ 'Quantity' | translate }} <b class="lg-num">{{ quantity | localNumber: '#,##0.####' }}</b>
          </div>
        </div>
        @if (showPdf) {
          <app-warehouse-receipt-print-setting
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [isReceiving]="record.isReceiving"
            [receipts]="[record]"
            [printTarget]="printTarget"
            [(visible)]="printPopupVisible"
            [(loading)]="loading"
          />
        }
      </ng-template>
    </app-record-view>
  `,
  styleUrl: '../warehouse.scss',
})
export class WarehouseReceiptViewComponent extends RecordView<WarehouseReceipt> {
  /**
   * Read when describe runs, so it has to be bound before then.
   */
  @Input() receiptId = 0;

  /**
   * Rows rather than the stored items, because a row gives its quantities in the unit of the line.
   * The grid tells them apart by their random key, so rows built anew count as different ones.
   */
  protected data: WarehouseReceiptItemRow[] = [];
  /**
   * Built for each record in initUI, since the columns depend on the receipt shown.
   */
  protected columns: EditableColumn[] = [];
  protected quantity = 0;
  /**
   * A template reaches only members of its class, so this imported table and the function below
   * are exposed as fields.
   */
  protected readonly typeNames = warehouseReceiptNames;
  protected readonly factsOf = factsOf;
  /**
   * Field initializers run right after the base constructor, so business and financialYear must
   * already be set there; a value that arrives later would not reach this kind. For the same
   * reason the base constructor must not call describe, as kind would still be undefined.
   */
  private readonly kind = receiptKind(this.business, this.financialYear);

  /**
   * The id stands after the spread so that it wins over any id the kind might carry.
   */
  protected describe(): RecordViewConfig<WarehouseReceipt> {
    return { ...this.kind, id: this.receiptId };
  }

  /**
   * Narrows the base class's answer and never widens it: where the base says no, the button stays
   * hidden on a desktop too.
   */
  override get showExcel(): boolean {
    return super.showExcel && !this.mobile;
  }

  /**
   * The three fields are snapshots of the record, not getters. If the record is replaced or
   * changed, this has to run again, or the page keeps the old lines and total.
   */
  protected override initUI(): void {
    this.data = rowsOf(this.record);
    this.columns = lineColumns(this.record, false);
    // Has to follow the assignment of data, because the total is taken from the rows just built;
    // before it, the total would come from the previous rows.
    this.quantity = totalQuantity(this.data);
  }
}
