import { KeyValuePipe } from '@angular/common';
import { Component, Input } from '@angular/core';
import { productPicture } from '@app/products/product/product-picture';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { AllInventoryItem } from '@core/models/inventory';
import type { Warehouse } from '@core/models/warehouse';
import { RecordRowComponent } from '@shared/record-row.component';
import { StockLineComponent } from './stock-line.component';

/** A product with its stock in the books, in each warehouse, and in all of them. */
@Component({
  selector: 'app-total-warehouse-item-list-view',
  imports: [KeyValuePipe, LocalDigitsPipe, RecordRowComponent, StockLineComponent],
  template: `
    @let product = warehouseItem.product;
    @let unit = product.mainUnit;
    <app-record-row [picture]="imageUrl(product, business)" [code]="product.code" [name]="product.name">
      <span>{{ product.category?.path | localDigits }}</span>
      <app-stock-line label="Accounting-Quantity" [quantity]="product.quantity" [unit]="unit" />
      @for (held of warehouseItem.warehouseQuantity | keyvalue: null; track held.key) {
        <app-stock-line [label]="getWarehouseName(held.key) | localDigits" [quantity]="held.value" [unit]="unit" />
      }
      <app-stock-line label="Warehouse-Quantity" [quantity]="warehouseItem.quantity" [unit]="unit" />
    </app-record-row>
  `,
  styles: 'app-stock-line { width: 100%; }',
})
export class TotalWarehouseItemListViewComponent {
  @Input({ required: true }) warehouseItem!: AllInventoryItem;
  @Input() business: Business | null = null;
  @Input() warehouses: Warehouse[] = [];
  protected readonly imageUrl = productPicture;

  protected getWarehouseName(key: string | number): string {
    return this.warehouses.find(({ id }) => id === Number(key))?.displayName ?? '';
  }
}
