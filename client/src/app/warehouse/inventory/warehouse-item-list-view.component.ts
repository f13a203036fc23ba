/*
 * Draws one product as a list row with its stock in a warehouse, and adds the quantity of the
 * books only where the two differ.
 */
import { Component, Input } from '@angular/core';
import { ProductRowComponent } from '@app/products/product/product-row.component';
import { StockLineComponent } from '@app/products/product/stock-line.component';
import type { Business } from '@core/models/business';
import type { WarehouseInventoryItem } from '@core/models/inventory';

/** A product with its stock in one warehouse, and that of the books where it is another one. */
@Component({
  selector: 'app-warehouse-item-list-view',
  imports: [ProductRowComponent, StockLineComponent],
  template: `
    @let product = warehouseItem.product;
    <app-product-row [product]="product" [business]="business">
      <app-stock-line lgFigure class="lg-figures" [quantity]="warehouseItem.quantity" [unit]="product.mainUnit" />
      @if (product.quantity !== warehouseItem.quantity) {
        <app-stock-line lgSecond label="Accounting-Quantity" [quantity]="product.quantity" />
      }
    </app-product-row>
  `,
})
export class WarehouseItemListViewComponent {
  /**
   * The two quantities are compared strictly: 5 against 5 gives one figure, while 3 in the
   * warehouse against 5 in the books gives both.
   */
  @Input({ required: true }) warehouseItem!: WarehouseInventoryItem;
  @Input() business: Business | null = null;
}
