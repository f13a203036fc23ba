/*
 * Shows the loading sign while `initializing` holds, and only then creates the product editor, so
 * the editor starts with the record, user and year already in place. The page hands itself over as
 * `formDataChange` and closes when the editor is cancelled.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ProductService } from '@core/api/product.service';
import type { Product } from '@core/models/product';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { ProductFragmentComponent } from './product-fragment.component';

/** Opens a product or a service by its id; the address says which of them a new one is. */
@Component({
  selector: 'app-product-page',
  imports: [ProductFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-product-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [product]="record"
        [isService]="isService"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class ProductPageComponent extends EntityPage<Product> {
  /**
   * Read once from the route's configured path, not from the record; a route without a path counts
   * as one for products.
   */
  protected readonly isService = !!inject(ActivatedRoute).snapshot.routeConfig?.path?.startsWith(PageUrl.Service);

  constructor() {
    super(inject(ProductService), PageUrl.Products);
  }
}
