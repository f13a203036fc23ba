import { booleanAttribute, Component, inject, Input } from '@angular/core';
import { ProductType } from '@common/enums';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Product, type ProductListItem } from '@core/models/product';
import { SessionService } from '@core/session.service';
import { ProductRowComponent, type RowProduct } from './product-row.component';
import { StockLineComponent } from './stock-line.component';

/** One product or service in a list: what it is and what it costs, and how much there is. */
@Component({
  selector: 'app-product-list-view',
  imports: [LocalCurrencyPipe, ProductRowComponent, StockLineComponent, TranslatePipe],
  host: { '[class.not-active]': '!product.active' },
  template: `
    @let money = { currency: business?.currency };
    <app-product-row [product]="record" [business]="business">
      @if (showSalesPrice || (showPrices && product.salesPrice)) {
        <b lgFigure class="price lg-figures">{{ product.salesPrice | localCurrency: money }}</b>
      }
      @if (hasStock) {
        <app-stock-line lgSecond class="lg-figures" [quantity]="product.quantity" [unit]="product.mainUnit" />
      }
      @if (showPrices && allowCosts && record.purchaseCost) {
        <span>{{ 'Purchase-Cost' | translate }}: {{ record.purchaseCost | localCurrency: money }}</span>
      }
    </app-product-row>
  `,
  styles: `
    :host {
      display: block;
    }
    :host(.not-active) {
      --lg-ink: var(--lg-ink-3);
    }
    b {
      font-weight: 600;
    }
  `,
})
export class ProductListViewComponent {
  @Input() product: Product | ProductListItem = new Product();
  @Input() business: Business | null = null;
  /** Whether the purchase cost stands below, for those who may see it, and the sales price where there is one. */
  @Input({ transform: booleanAttribute }) showPrices = false;
  @Input({ transform: booleanAttribute }) showSalesPrice = false;

  protected readonly allowCosts = !!inject(SessionService).getCurrentBusinessUser().value?.allowCosts;

  /** A light row has what the server sent of a product. */
  protected get record(): RowProduct {
    return this.product;
  }

  protected get hasStock(): boolean {
    return this.product.trackQuantity && this.record.productType === ProductType.Product;
  }
}
