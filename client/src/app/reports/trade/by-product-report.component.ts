/*
 * Describes a report with one row for each product, for sales or for purchases by the route's
 * data. Its two choices work differently: the salesman goes into the request, while the kind of
 * product only sifts rows that have been read. Both come together again in the files, whose
 * parameters are those of the request plus the kind.
 */
import { Component } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { SalesmanSelectComponent } from '@app/masterdata/salesman/salesman-select.component';
import { CategoryType } from '@common/enums';
import type { ProductNetRow } from '@core/models/report-rows';
import type { Salesman } from '@core/models/salesman';
import { productCardOf } from '../cards/card-links';
import { ReportChoice } from '../frame/report-choice';
import { staysInSight } from '@kit/grid/column-options';
import { bySign, toned } from '../frame/report-columns';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { TradePage } from './trade-page';

type Row = ProductNetRow;

/** Shows what was sold of each product, or bought, and what came back. */
@Component({
  selector: 'app-by-product-report',
  imports: [ReportComponent, SalesmanSelectComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        @if (sales) {
          <app-salesman-select
            label="Salesman"
            showClearButton
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [value]="salesman"
            (valueChange)="salesman = $event; updateReport()"
          />
        }
      </ng-template>
    </app-report>
  `,
})
export class ByProductReportComponent extends TradePage<Row> {
  /**
   * Decides which of two requests is made, and whether there is a salesman to choose.
   */
  protected readonly sales: boolean = this.route.data['sales'];
  /**
   * Null asks for all salesmen, as id 0. For purchases it stays null, because the template then
   * offers no select box.
   */
  protected salesman: Salesman | null = null;
  /** The kind of products. The second and the third entry stand at the places of their `ProductType`. */
  private readonly type = new ReportChoice('View', ['All', 'Products', 'Services'], { width: 140, staysEnabled: true });
  /**
   * The prefix is needed because a row holds its product as an object, as in the other 'product.'
   * columns.
   */
  private readonly category = categoryColumn([CategoryType.Product, CategoryType.Service], 'product.');

  protected describe(): ReportConfig<Row, Row[]> {
    const { column, type, sales } = this;
    // Leaves out the kind, since `rows` applies that afterwards; so the key stays the same when
    // only the kind changes.
    const asked = () => ({ ...this.period, salesmanId: this.salesman?.id ?? 0 });
    // Options for a column that is summed and toned by its sign. Returns pass -1, as they count
    // against the trade: a returned quantity of 4 is toned as -4 would be, but still shown as 4.
    // The type bars 'product', the field that is no number.
    const figure = (field: Exclude<keyof Row, 'product'>, sign = 1) => ({
      total: true,
      ...toned<Row>((row) => bySign(sign * row[field])),
    });
    const unit = ({ product }: Row) => product.mainUnit;
    return {
      title: sales ? 'Sales-By-Product' : 'Purchase-By-Product',
      filters: ['dates', type, 'own', 'project'],
      own: ['salesman'],
      key: asked,
      // Both requests take the same parameters, so purchases send a salesman id of 0 along.
      read: () =>
        sales
          ? this.trade.getSalesByProduct(...this.books, asked())
          : this.trade.getPurchaseByProduct(...this.books, asked()),
      // The 0 in the list lets 'All', the first choice, match every row. With 1 chosen, a product
      // of type 1 gives [0, 1] and stays, while one of type 2 gives [0, 2] and falls out.
      // Reordering the choices would break this.
      rows: (all) => all.filter(({ product }) => [0, product.productType].includes(type.value)),
      columns: () => [
        column.link('product.code', 'Code', {
          width: 84,
          href: (row) => productCardOf(this.financialYear, row.product),
        }),
        column.text('product.productCode', 'Product-Code', { place: 'more', width: 116, cellTemplate: 'code' }),
        { ...this.category, place: 'more' },
        column.text('product.name', 'Name'),
        column.counted('quantity', 'Quantity', unit, figure('quantity')),
        column.amount('amount', 'Amount', { ...figure('amount'), width: 130 }),
        column.counted('returnQuantity', 'Return-Quantity', unit, { ...figure('returnQuantity', -1), width: 140 }),
        column.amount('returnAmount', 'Return-Amount', { ...figure('returnAmount', -1), width: 140 }),
        column.counted('netQuantity', 'Net-Quantity', unit, { total: true }),
        column.amount('netAmount', 'Net-Amount', { ...staysInSight, total: true, width: 130 }),
      ],
      grid: { stateKey: `grid-${sales ? 'sales' : 'purchase'}-by-product-v1` },
      ...this.files(sales ? 'salesByProduct' : 'purchaseByProduct', () => ({ ...asked(), type: type.value })),
    };
  }
}
