import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Warehouse } from '@core/models/warehouse';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { RecordRowComponent } from '@shared/record-row.component';

/** One warehouse in a list. */
@Component({
  selector: 'app-warehouse-list-view',
  imports: [ButtonComponent, IconComponent, LocalDigitsPipe, RecordRowComponent],
  template: `
    <app-record-row
      [picture]="picture"
      [code]="warehouse.code"
      [name]="warehouse.name"
      [isDefault]="warehouse.isDefault"
      [compact]="compact"
    >
      @if (warehouse.warehouseKeeper) {
        <span><lg-icon name="user" />{{ warehouse.warehouseKeeper | localDigits }}</span>
      }
      @if (warehouse.address) {
        <span><lg-icon name="home" />{{ warehouse.address | localDigits }}</span>
      }
      @if (warehouse.phone) {
        <span
          ><lg-icon name="phone" /><bdi dir="ltr">{{ warehouse.phone | localDigits }}</bdi></span
        >
      }
      @if (barcodePrintVisible) {
        <lg-button
          lgEnd
          icon="barcode"
          text="Print-Barcode"
          (click)="$event.stopPropagation(); barcodePrint.emit(warehouse)"
        />
      }
    </app-record-row>
  `,
})
export class WarehouseListViewComponent {
  @Input() warehouse = new Warehouse();
  @Input() business: Business | null = null;
  @Input({ transform: booleanAttribute }) compact = false;
  @Input({ transform: booleanAttribute }) barcodePrintVisible = false;
  @Output() readonly barcodePrint = new EventEmitter<Warehouse>();

  protected readonly picture = `${HttpService.apiUrl}bdata/other/warehouse.jpg`;
}
