/*
 * Draws an invoice line as a record row, taking the figures from the `InvoiceItemRow` itself, so
 * nothing is copied or reckoned here. The description is the title, and the product's name stands
 * in for an empty one. A description that lacks the product's name gets it beside it, so that the
 * goods can still be recognized. The total turns red when the row finds its price changed, the
 * quantity when the parent says it is short.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { productPicture } from '@app/products/product/product-picture';
import { LocalCurrencyPipe, LocalDigitsPipe, LocalNumberPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { RecordRowComponent } from '@shared/record-row.component';
import type { InvoiceItemRow } from './invoice-item-row';

/** One line of an invoice on a phone. */
@Component({
  selector: 'app-invoice-item-list-view',
  imports: [LocalCurrencyPipe, LocalDigitsPipe, LocalNumberPipe, RecordRowComponent],
  template: `
    @let title = item.description || item.product?.name || '';
    <app-record-row [picture]="imageUrl()" [name]="title">
      @if (item.product && !title.includes(item.product.name)) {
        <bdi class="product">{{ item.product.displayName | localDigits }}</bdi>
      }
      <span [class.short]="short">{{ item.quantity | localNumber: '#,##0.####' }} {{ item.unit | localDigits }}</span>
      @if (showWarehouse && item.warehouse) {
        <span>{{ item.warehouse.name | localDigits }}</span>
      }
      <b class="lg-num" [class.changed]="item.isPriceChanged()">
        {{ item.totalAmount | localCurrency: { currency: item.invoice?.currency } }}
      </b>
    </app-record-row>
  `,
  styles: `
    .product {
      flex: 100%;
    }
    b {
      min-width: var(--amount-width, 0);
      margin-inline-start: auto;
      color: var(--lg-ink);
      font-size: var(--lg-text);
      font-weight: 600;
    }
    .changed,
    .short {
      color: var(--lg-red);
    }
  `,
})
export class InvoiceItemListViewComponent {
  /** The line, which knows its invoice and the type. */
  @Input({ required: true }) item!: InvoiceItemRow;
  @Input() business: Business | null = null;
  /**
   * The bare attribute is enough to turn it on. A line without a warehouse still shows none.
   */
  @Input({ transform: booleanAttribute }) showWarehouse = false;
  /** Marks the quantity: it is more than the warehouse has. */
  @Input() short = false;

  protected imageUrl(): string {
    // A line may have no product yet; an empty object then stands in for it.
    return productPicture(this.item.product ?? {}, this.business);
  }
}
