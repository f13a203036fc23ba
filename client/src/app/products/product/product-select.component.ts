import { booleanAttribute, Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { ProductService } from '@core/api/product.service';
import type { Product } from '@core/models/product';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { ProductListViewComponent } from './product-list-view.component';

/** Picks a product or a service, or makes a new one. */
@Component({
  selector: 'app-product-select',
  imports: [EntitySelectComponent, ProductListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-product>
        <app-product-list-view
          [product]="product"
          [business]="businessUser.business"
          [showSalesPrice]="showSalesPrice"
        />
      </ng-template>
    </app-entity-select>
  `,
})
export class ProductSelectComponent extends EntitySelect<Product> {
  @Input({ transform: booleanAttribute }) showSalesPrice = false;
  @Input({ transform: booleanAttribute }) showNotActiveProducts = false;
  /** The products carry their price lists. */
  @Input({ transform: booleanAttribute }) loadPriceList = false;

  private readonly api = inject(ProductService);
  readonly config: EntitySelectConfig<Product> = {
    cacheKey: SelectDataSourceBuilder.ProductsDataSource,
    title: 'Select-Product',
    objectTitle: 'Product',
    searchFields: ['code', 'name', 'productCode', 'category.name', 'barcode'],
    mainSearchField: 'name',
    savePermission: Permission.Product_Save,
    dropDownWidth: 500,
    loadPage: (business, year, options) => {
      const list = this.loadPriceList ? 'activeListWithPriceList' : this.showNotActiveProducts ? 'list' : 'activeList';
      return this.api[list](business, year, options);
    },
    get: (business, year, id) => this.api.get(business, year, id),
    sort: [{ selector: 'code', desc: false }],
    // What is in stock comes first.
    searchSort: [{ selector: 'quantity', desc: true }],
    display: (product) => product.displayName,
  };
}
