import { Component, inject, Input } from '@angular/core';
import type { Filter, LoadOptions } from '@common/filter';
import { WarehouseService } from '@core/api/warehouse.service';
import { WarehouseInventoryItem } from '@core/models/inventory';
import { Product } from '@core/models/product';
import type { Warehouse } from '@core/models/warehouse';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { WarehouseItemListViewComponent } from './warehouse-item-list-view.component';

/** Turns what is asked of products into what is asked of the rows of stock, which hold the products. */
function ofStockRows({ filter, sort, sought, ...options }: LoadOptions): LoadOptions {
  const within = (part: unknown): unknown => {
    if (!Array.isArray(part)) return part;
    const [first, ...rest] = part;
    return typeof first === 'string' && first !== '!' ? [`product.${first}`, ...rest] : part.map(within);
  };
  const ofProduct = (field: string) => `product.${field}`;
  return {
    ...options,
    filter: within(filter) as Filter,
    sort: sort?.map((item) => ({ ...item, selector: ofProduct(item.selector) })),
    sought: sought && { ...sought, codes: sought.codes.map(ofProduct), name: ofProduct(sought.name!) },
  };
}

/** Picks a product of one warehouse; its list shows how much of each is there. Filters name the product's fields. */
@Component({
  selector: 'app-warehouse-product-select',
  imports: [EntitySelectComponent, WarehouseItemListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-product>
        <app-warehouse-item-list-view [warehouseItem]="rowOf(product)" [business]="businessUser.business" />
      </ng-template>
    </app-entity-select>
  `,
})
export class WarehouseProductSelectComponent extends EntitySelect<Product> {
  /**
   * The stock row of each product that was loaded. The selects of a page share their list, which holds products, for
   * those are what a pick hands on, with the quantity that lies in the warehouse.
   */
  private static readonly rows = new WeakMap<Product, WarehouseInventoryItem>();

  @Input({ required: true }) warehouse!: Warehouse | null;

  private readonly api = inject(WarehouseService);
  readonly config: EntitySelectConfig<Product> = {
    cacheKey: () => this.warehouse && SelectDataSourceBuilder.WarehouseProductsDataSource + this.warehouse.id,
    title: 'Select-Product',
    objectTitle: 'Product',
    searchFields: ['code', 'name', 'barcode', 'productCode', 'category.name'],
    mainSearchField: 'name',
    dropDownWidth: 500,
    sort: [{ selector: 'code', desc: false }],
    loadPage: async (business, year, options) => {
      const page = await this.api.inventoryList(business, year, this.warehouse!.id, ofStockRows(options));
      const data = page.data.map(({ product, quantity }) => Object.assign(new Product(), product, { quantity }));
      data.forEach((product, place) => WarehouseProductSelectComponent.rows.set(product, page.data[place]));
      return { ...page, data };
    },
    display: (product) => product.displayName,
  };

  protected rowOf(product: Product): WarehouseInventoryItem {
    return WarehouseProductSelectComponent.rows.get(product) ?? new WarehouseInventoryItem({ product });
  }
}
