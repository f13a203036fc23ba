import { KeyValuePipe } from '@angular/common';
import { Component, Input } from '@angular/core';
import { ProductRowComponent } from '@app/products/product/product-row.component';
import { StockLineComponent } from '@app/products/product/stock-line.component';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { AllInventoryItem } from '@core/models/inventory';
import type { Warehouse } from '@core/models/warehouse';

/** A product with its stock in all warehouses and in each, and that of the books where it is another one. */
@Component({
  selector: 'app-total-warehouse-item-list-view',
  imports: [KeyValuePipe, LocalDigitsPipe, ProductRowComponent, StockLineComponent],
  template: `
    @let product = warehouseItem.product;
    <app-product-row [product]="product" [business]="business">
      <app-stock-line lgFigure class="lg-figures" [quantity]="warehouseItem.quantity" [unit]="product.mainUnit" />
      @if (warehouseItem.quantityControl) {
        <app-stock-line lgSecond label="Accounting-Quantity" [quantity]="product.quantity" />
      }
      <span class="warehouses">
        @for (held of warehouseItem.warehouseQuantity | keyvalue: null; track held.key) {
          <app-stock-line [label]="getWarehouseName(held.key) | localDigits" [quantity]="held.value" />
        }
      </span>
    </app-product-row>
  `,
  styles: `
    .warehouses {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
    }
  `,
})
export class TotalWarehouseItemListViewComponent {
  @Input({ required: true }) warehouseItem!: AllInventoryItem;
  @Input() business: Business | null = null;
  @Input() warehouses: Warehouse[] = [];

  protected getWarehouseName(key: string | number): string {
    return this.warehouses.find(({ id }) => id === Number(key))?.name ?? '';
  }
}
