/*
 * Reads the stock rows for the chosen dates and project and lists them with quantities, prices and
 * the last seller. The answer holds the rows of every view, and the chosen view is applied here,
 * on the rows already read. Prints and sheets are made by a separate request, so they send the
 * view and the grid's options along. Columns with the value of stock depend on a right of the
 * member.
 */
import { Component, inject } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { CategoryType } from '@common/enums';
import { inventoryViews, isInInventoryView } from '@common/reports/product-card';
import { CardReportService } from '@core/api/card-report.service';
import type { Grid } from '@core/api/file-api';
import type { InventoryReportItem } from '@core/models/report-rows';
import { contactCardOf, productCardOf } from '../cards/card-links';
import { ReportChoice } from '../frame/report-choice';
import { bySign, toned } from '../frame/report-columns';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

type Row = InventoryReportItem;

/** The stock of every product that is in use or still there, and what it is worth. */
@Component({
  selector: 'app-inventory-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class InventoryReportComponent extends ReportPage<Row> {
  private readonly cards = inject(CardReportService);
  /**
   * One object serves as a filter of the report and as its type, so the screen, the prints and the
   * sheets all follow the same choice.
   */
  private readonly type = new ReportChoice('View', inventoryViews);
  /**
   * The prefix is needed because a row keeps its category inside `product`, like the code and the
   * name.
   */
  private readonly category = categoryColumn([CategoryType.Product], 'product.');

  /**
   * The average price and the amount are spread in as an empty list for a member without
   * allowValueOfOwnProjects, so those two columns do not exist for them at all, rather than being
   * hidden.
   */
  protected describe(): ReportConfig<Row, Row[]> {
    const { column, type, financialYear } = this;
    // Asked row by row, since two products may be counted in different units.
    const unit = ({ product }: Row) => product.mainUnit;
    // Shared by the price columns; those that need a caption of their own add it after the spread.
    const money = { width: 130, place: 'more', sign: '' } as const;
    // A function, so that the period and the view are those of the moment of printing, not of the
    // time when the report was described.
    const asked = (gridOptions: Grid) => ({ ...this.period, type: type.value, gridOptions });
    return {
      title: 'Inventory',
      filters: ['dates', type, 'project'],
      type,
      // The view is not part of this request; `rows` below picks from the full answer.
      read: () => this.cards.getInventory(...this.books, this.period),
      rows: (all) => all.filter((row) => isInInventoryView(row, type.value)),
      columns: () => [
        column.link('product.code', 'Code', { width: 84, href: (row) => productCardOf(financialYear, row.product) }),
        column.text('product.barcode', 'Barcode', { width: 130, visible: false }),
        column.text('product.productCode', 'Product-Code', { width: 100, visible: false }),
        { ...this.category, place: 'more' },
        column.text('product.name', 'Name'),
        column.counted('openingQuantity', 'Opening-Quantity', unit, { width: 140 }),
        column.counted(
          'increase',
          'Increase',
          unit,
          toned((row) => !!row.increase && 'green'),
        ),
        column.counted(
          'decrease',
          'Decrease',
          unit,
          toned((row) => !!row.decrease && 'red'),
        ),
        column.counted('quantity', 'Quantity', unit, { total: true, ...toned((row) => bySign(row.quantity)) }),
        ...(this.businessUser.allowValueOfOwnProjects
          ? [
              column.amount('averagePrice', 'Average-Price', money),
              column.amount('amount', 'Amount', { total: true, place: 'figure' }),
            ]
          : []),
        column.counted('quantity2', 'Quantity-Sub-Unit', ({ product }) => product.subUnit, {
          width: 180,
          // A product without a second unit gets an empty cell instead of a number. The tone still
          // follows the main quantity.
          calculateDisplayValue: (row) => (row.hasSubUnit ? row.quantity2 : null),
          ...toned((row) => bySign(row.quantity)),
        }),
        column.counted('product.reorderPoint', 'Reorder-Point', unit),
        column.counted('product.minimumOrder', 'Minimum-Order', unit, { width: 130 }),
        column.debit('product.salesPrice', { ...money, caption: 'Sales-Price' }),
        column.credit('product.purchaseCost', { ...money, caption: 'Purchase-Cost' }),
        column.link('lastSeller.displayName', 'Last-Seller', {
          width: 170,
          place: 'more',
          // Without the right to contact cards the link is null, and the column keeps the seller's
          // name as its value.
          href: (row) => (this.businessUser.allowContactCard ? contactCardOf(financialYear, row.lastSeller) : null),
        }),
      ],
      grid: { stateKey: 'grid-inventory-v5' },
      file: 'inventory',
      tableId: 'inventory',
      // The print differs from the sheet by the table setting alone; the rest of the request comes
      // from `asked` in both.
      print: (tableSetting, grid) => this.printService.inventory(...this.books, { ...asked(grid), tableSetting }),
      excel: (grid) => this.exportService.inventory(...this.books, asked(grid)),
    };
  }
}
