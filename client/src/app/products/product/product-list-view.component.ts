import { booleanAttribute, Component, inject, Input } from '@angular/core';
import { ProductType } from '@common/enums';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Product, type ProductListItem } from '@core/models/product';
import { SessionService } from '@core/session.service';
import { RecordRowComponent } from '@shared/record-row.component';
import { productPicture } from './product-picture';
import { stockText } from './stock-text';

/** One product or service in a list: what it is, how much there is, and what it costs. */
@Component({
  selector: 'app-product-list-view',
  imports: [LocalCurrencyPipe, LocalDigitsPipe, RecordRowComponent, TranslatePipe],
  host: { '[class.not-active]': '!product.active' },
  template: `
    @let money = { currency: business?.currency };
    <app-record-row [picture]="imageUrl()" [code]="product.code" [name]="product.name">
      <span class="cat-path">{{ product.category?.path | localDigits }}</span>
      <div class="ends">
        @if (hasStock) {
          <span class="quantity" [class]="product.quantity < 0 ? 'negative' : 'positive'">
            <bdi dir="ltr">{{ stock }}</bdi>&ngsp;<bdi>{{ product.mainUnit | localDigits }}</bdi>
          </span>
        }
        @if (showSalesPrice) {
          <b class="price">{{ product.salesPrice | localCurrency: money }}</b>
        }
        <span class="codes lg-cut"
          ><bdi dir="ltr">{{ codes | localDigits }}</bdi></span
        >
      </div>
      @if (showPrices && (product.salesPrice || (allowCosts && record.purchaseCost))) {
        <div class="panel">
          @if (product.salesPrice) {
            <span
              >{{ 'Sales-Price' | translate }}: <b>{{ product.salesPrice | localCurrency: money }}</b></span
            >
          }
          @if (allowCosts && record.purchaseCost) {
            <span
              >{{ 'Purchase-Cost' | translate }}: <b>{{ record.purchaseCost | localCurrency: money }}</b></span
            >
          }
        </div>
      }
    </app-record-row>
  `,
  styles: `
    :host {
      display: block;
    }
    :host(.not-active) {
      color: var(--lg-ink-3);
    }
    b {
      color: var(--lg-ink);
      font-weight: 600;
    }
    .panel {
      display: flex;
      flex: 100%;
      flex-wrap: wrap;
      gap: 0 12px;
    }
    .ends {
      display: flex;
      flex: 1 1 220px;
      gap: 12px;
      min-width: 0;
      white-space: nowrap;
    }
    .codes {
      flex: 1;
      text-align: end;
    }
    .negative {
      color: var(--lg-red);
    }
  `,
})
export class ProductListViewComponent {
  @Input() product: Product | ProductListItem = new Product();
  @Input() business: Business | null = null;
  @Input({ transform: booleanAttribute }) showPrices = false;
  @Input({ transform: booleanAttribute }) showSalesPrice = false;

  protected readonly allowCosts = !!inject(SessionService).getCurrentBusinessUser().value?.allowCosts;

  /** A light row has what the server sent of a product. */
  protected get record(): Partial<Product> {
    return this.product;
  }

  protected imageUrl(): string {
    return productPicture(this.record, this.business);
  }

  protected get codes(): string {
    return [this.product.productCode, this.product.barcode].filter((code) => code).join(' - ');
  }

  protected get hasStock(): boolean {
    return this.product.trackQuantity && this.record.productType === ProductType.Product;
  }

  protected get stock(): string {
    return stockText(this.product.quantity);
  }
}
