import { Component, Input } from '@angular/core';
import { productPicture } from '@app/products/product/product-picture';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { WarehouseInventoryItem } from '@core/models/inventory';
import { RecordRowComponent } from '@shared/record-row.component';
import { StockLineComponent } from './stock-line.component';

/** A product with its stock in the books and in one warehouse. */
@Component({
  selector: 'app-warehouse-item-list-view',
  imports: [LocalDigitsPipe, RecordRowComponent, StockLineComponent],
  template: `
    @let product = warehouseItem.product;
    <app-record-row [picture]="imageUrl(product, business)" [code]="product.code" [name]="product.name">
      <span class="line">{{ product.category?.path | localDigits }}</span>
      <app-stock-line label="Accounting-Quantity" [quantity]="product.quantity" [unit]="product.mainUnit" />
      <app-stock-line label="Warehouse-Quantity" [quantity]="warehouseItem.quantity" [unit]="product.mainUnit" />
      <span class="line">
        <b dir="ltr">{{ product.productCode | localDigits }}</b>
        <bdi dir="ltr" class="lg-cut">{{ product.barcode | localDigits }}</bdi>
      </span>
    </app-record-row>
  `,
  styles: '.line { width: 100%; }',
})
export class WarehouseItemListViewComponent {
  @Input({ required: true }) warehouseItem!: WarehouseInventoryItem;
  @Input() business: Business | null = null;
  protected readonly imageUrl = productPicture;
}
