/*
 * Describes a report of single invoice lines that serves sales and purchases alike, as the route's
 * data decides. The class passes itself to `app-report`, and `describe` supplies the title,
 * filters, request, columns and files. Choosing a product stores it and calls `updateReport`; the
 * request is put together from the fields at each call, so it carries the new choice.
 */
import { Component } from '@angular/core';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import type { Product } from '@core/models/product';
import type { InvoiceItemReportRow } from '@core/models/report-rows';
import { staysInSight } from '@kit/grid/column-options';
import { toned } from '../frame/report-columns';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { TradePage } from './trade-page';

type Row = InvoiceItemReportRow;

/** The lines of the sales, or of the purchases, with their returns: of all products until one is chosen. */
@Component({
  selector: 'app-by-invoice-report',
  imports: [ProductSelectComponent, ReportComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-product-select
          label="Product"
          style="--width: 340px"
          [showNotActiveProducts]="sales"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [disabled]="loading"
          [value]="product"
          (valueChange)="product = $event; updateReport()"
        />
      </ng-template>
    </app-report>
  `,
})
export class ByInvoiceReportComponent extends TradePage<Row> {
  /**
   * Taken from the route once, at creation. It sets the title and the request, and keeps the grid
   * state and the files of the two reports apart.
   */
  protected readonly sales: boolean = this.route.data['sales'];
  /**
   * Null stands for all products and is sent as id 0.
   */
  protected product: Product | null = null;

  protected describe(): ReportConfig<Row, Row[]> {
    const { column, sales } = this;
    // A function, not an object, so that `key`, `read` and the files each see the period and
    // product of the moment. Sharing it keeps the key in step with what is really asked.
    const asked = () => ({ ...this.period, productId: this.product?.id ?? 0, sales });
    // The common options of the money columns. The unit price switches the total off after
    // spreading them, because prices of one unit make no meaningful sum.
    const summed = { total: true, width: 120, cssClass: '' };
    return {
      title: sales ? 'Sales-By-Invoice' : 'Purchase-By-Invoice',
      filters: ['dates', 'own', 'project'],
      own: ['product'],
      key: asked,
      read: () => this.trade.getInvoiceItems(...this.books, asked()),
      // A negative net quantity is toned red; all others, zero included, are green.
      columns: () => [
        column.link('invoice.number', 'Number', {
          width: 96,
          open: (row) => this.views.showInvoice(row.invoice.id, row.invoiceType),
        }),
        column.date('invoice.dateTime'),
        column.text('contactName', 'Contact', { minWidth: 150 }),
        column.text('product.name', 'Product', { minWidth: 150, place: 'title' }),
        column.counted(
          'netQuantity',
          'Quantity',
          (row) => row.unit,
          toned((row) => (row.netQuantity < 0 ? 'red' : 'green')),
        ),
        column.amount('unitPrice', 'Unit-Price', { ...summed, total: false }),
        column.amount('netDiscount', 'Discount', summed),
        column.amount('netAmount', 'Amount', summed),
        column.amount('netTax', 'Tax', summed),
        column.amount('netTotalAmount', 'Total-Amount', { ...staysInSight, total: true, width: 130 }),
      ],
      grid: { stateKey: `grid-${sales ? 'sales' : 'purchase'}-by-invoice` },
      ...this.files(sales ? 'salesByInvoice' : 'purchaseByInvoice', asked),
    };
  }
}
