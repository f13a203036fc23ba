/*
 * Draws one product as a list row with its total stock, the quantity of the books where the item's
 * quantityControl is set, and a line for each warehouse that has an entry for it. It only reads
 * its inputs and changes nothing.
 */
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
  imports: [LocalDigitsPipe, ProductRowComponent, StockLineComponent],
  template: `
    @let product = warehouseItem.product;
    <app-product-row [product]="product" [business]="business">
      <app-stock-line lgFigure class="lg-figures" [quantity]="warehouseItem.quantity" [unit]="product.mainUnit" />
      @if (warehouseItem.quantityControl) {
        <app-stock-line lgSecond label="Accounting-Quantity" [quantity]="product.quantity" />
      }
      <span class="warehouses">
        @for (warehouse of warehouses; track warehouse.id) {
          @if (warehouse.id in warehouseItem.warehouseQuantity) {
            @let held = warehouseItem.warehouseQuantity[warehouse.id];
            <app-stock-line [label]="warehouse.name | localDigits" [quantity]="held" />
          }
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
  /**
   * Its warehouseQuantity is keyed by warehouse id. The template tests for the key and not the
   * amount, so with entries 1: 5 and 3: 0, warehouses 1 and 3 get a line and warehouse 2 gets
   * none.
   */
  @Input({ required: true }) warehouseItem!: AllInventoryItem;
  @Input() business: Business | null = null;
  /**
   * Sets the order of the lines; an entry whose warehouse isn't in here stays unseen.
   */
  @Input() warehouses: Warehouse[] = [];
}
