/*
 * Gives the inventory pages their common ground: the session's business and year, the tab, the
 * unit switch, the column builders and the commands that print or export. A subclass supplies the
 * list, its columns and its file requests, and the base calls back into these. Rows keep their
 * figures in main units throughout; the second unit is applied only when text is made for display.
 * The unit is therefore built into the columns, and switching it means making them anew. Base
 * fields are set before those of a subclass, so a subclass may build its columns while its own
 * fields are being set.
 */
import { Directive, inject, ViewChild } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { stockText } from '@app/products/product/stock-text';
import { CategoryType } from '@common/enums';
import { anyFilter, type Filter } from '@common/filter';
import { shownFactorOf } from '@common/quantities';
import { ExportService } from '@core/api/export.service';
import type { FileRequest, Grid } from '@core/api/file-api';
import { PrintService } from '@core/api/print.service';
import { WarehouseService } from '@core/api/warehouse.service';
import { deliver } from '@core/deliver';
import type { Product } from '@core/models/product';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { TabsComponent } from '@kit/layers/tabs.component';
import type { Column, FilterExpression } from '@kit/types';
import { chosenBefore } from '@shared/object-list/list-memory';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import type { ObjectListConfig, SortColumn } from '@shared/object-list/object-list-config';
import { CardLinkComponent } from '@shared/records/card-link.component';
import { quantityColumn } from '../columns';

/**
 * Kept as one nested array, which Angular accepts inside a component's own imports.
 */
export const inventoryImports = [
  ButtonComponent,
  CardLinkComponent,
  CellTemplateDirective,
  ObjectListComplexComponent,
  SwitchComponent,
  TabsComponent,
] as const;

/** What the lists of both inventories have alike. */
export const inventoryList = () => ({
  showAdd: false,
  showEdit: false,
  showDelete: false,
  showMore: false,
  listSearchColumns: [
    'product.code',
    'product.category.name',
    'product.name',
    'product.quantity',
    'product.barcode',
    'quantity',
  ],
  sortColumns: [
    { dataField: 'product.code', caption: 'Code' },
    { dataField: 'product.category.name', caption: 'Category' },
    { dataField: 'product.name', caption: 'Name' },
    { dataField: 'product.quantity', caption: 'Accounting-Quantity' },
    { dataField: 'quantity', caption: 'Warehouse-Quantity' },
  ] as SortColumn[],
});

/** The condition on the second unit, and on the main unit of products without one. */
const byShownUnit: FilterExpression = (value, operation, target) => {
  // Its choices are the second units.
  if (target === 'headerFilter') return undefined;
  // A search that comes without an operation looks for the value anywhere in the unit.
  const unit = (field: string): Filter => [field, operation || 'contains', value];
  // The two branches exclude each other: a product with the main unit piece and the second unit
  // box is found by box but not by piece, just as its cell reads.
  return anyFilter([
    [['product.subUnit', '<>', ''], 'and', unit('product.subUnit')],
    [['product.subUnit', '=', ''], 'and', unit('product.mainUnit')],
  ]);
};

/** The base of both inventories: products with quantities in either unit, under tabs, printed and exported. */
@Directive()
export abstract class InventoryPage<Row extends { product: Product }> {
  private readonly session = inject(SessionService);
  /**
   * A page needs a chosen business user and year: with none, the next line would already throw on
   * reading the business.
   */
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly business = this.businessUser.business;
  protected readonly financialYear = this.session.getCurrentFinancialYear().value!;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly service = inject(WarehouseService);
  protected readonly printService = inject(PrintService);
  protected readonly exportService = inject(ExportService);
  /**
   * Must be set in the base, for a subclass's list may call createColumns, and through it
   * productBand, while it is constructed.
   */
  private readonly category = categoryColumn([CategoryType.Product, CategoryType.Service], 'product.');
  @ViewChild(ObjectListComplexComponent) protected readonly body?: ObjectListComplexComponent;

  /**
   * The tab is handed over as a function, as it has no value yet at this point. Where nothing is
   * remembered, the first tab opens.
   */
  protected tab: number = chosenBefore<number>(() => this.tab) ?? 0;
  protected showSubUnit = false;
  protected loading = false;
  /**
   * An arrow function, so that it keeps its page when deliver gets it as a bare callback.
   */
  protected readonly busy = (on: boolean) => (this.loading = on);
  protected readonly fileCommands = [
    { icon: 'exportpdf', hint: 'Pdf-Export', tone: 'orange', run: () => this.print(true) },
    { icon: 'exportxlsx', hint: 'Excel-Export', tone: 'success', run: () => this.excel() },
    { icon: 'print', hint: 'Print', tone: 'default', run: () => this.print(false) },
  ] as const;

  /**
   * The object stays the same for the life of the page, while unitChanged swaps the columns in it.
   */
  protected abstract readonly list: ObjectListConfig<Row>;
  /** The name of its files, without the ending. */
  protected abstract readonly file: string;
  /**
   * Has to read the state of the page afresh at each call, since its result is what carries a
   * changed unit into the grid.
   */
  protected abstract createColumns(): Column<Row>[];
  protected abstract pdf(): FileRequest;
  protected abstract sheet(): FileRequest;

  /**
   * Sets the unit first, because createColumns reads it, and then frees the grid from filters and
   * sorting that the new columns no longer offer.
   */
  protected unitChanged(showSubUnit: boolean): void {
    this.showSubUnit = showSubUnit;
    this.list.gridColumns = this.createColumns();
    const { grid } = this.body ?? {};
    // The columns lie one level down, within their bands; a top-level column without a band adds
    // nothing here.
    for (const { dataField, allowSorting } of this.list.gridColumns.flatMap(({ columns }) => columns ?? [])) {
      // Only columns that perUnit has locked go on from here. An absent allowSorting counts as
      // allowed, so switching back to main units clears nothing.
      if (!grid || !dataField || allowSorting !== false) continue;
      // A filter left behind would go on narrowing the rows by main units, with the column no
      // longer offering a way to change it.
      grid.columnOption(dataField, 'filterValue', null);
      if (grid.columnOption(dataField, 'sortOrder')) grid.columnOption(dataField, 'sortOrder', null);
    }
  }

  /** The grid's filters and order; a phone has no grid. */
  protected get gridOptions(): Grid {
    // The body is undefined until the view exists, and the empty lists then stand for no filter
    // and no order.
    const grid = this.body?.grid;
    return grid ? Utils.getGridLoadOptions(grid) : { filter: [], sort: [] };
  }

  protected productBand(): Column<Row> {
    const { showSubUnit } = this;
    return {
      caption: 'Product',
      columns: [
        { dataField: 'product.code', caption: 'Code', width: 70, cellTemplate: 'code', allowHeaderFiltering: false },
        { dataField: 'product.productCode', caption: 'Product-Code', width: 62 },
        { dataField: 'product.barcode', caption: 'Barcode', width: 104 },
        { ...this.category, width: 96 },
        { dataField: 'product.name', caption: 'Name', minWidth: 150 },
        // The column has one name for both units, so that it keeps its place whichever unit it shows.
        {
          name: 'unit',
          dataField: showSubUnit ? 'product.subUnit' : 'product.mainUnit',
          caption: 'Unit',
          width: 62,
          // A product without a second unit shows its main one in either mode. The flag is the one
          // taken when the column was built, not the current one.
          calculateDisplayValue: ({ product }) => (showSubUnit && product.subUnit) || product.mainUnit,
          calculateFilterExpression: showSubUnit ? byShownUnit : undefined,
        },
        this.stockColumn('product.reorderPoint', 'Reorder-Point', 98),
      ],
    };
  }

  /**
   * The field's value stays in main units and only its text is converted, so a template that tests
   * the value for a negative sign works in both modes.
   */
  protected stockColumn(dataField: string, caption: Message, width = 72): Column<Row> {
    return quantityColumn(dataField, caption, {
      width,
      cellTemplate: 'stock',
      allowHeaderFiltering: false,
      // A missing value counts as 0. With 12 second units to a main unit, a value of 3 reads as
      // 36.
      customizeText: ({ value, data }) => stockText((value ?? 0) * this.factorOf(data)),
      ...this.perUnit,
    });
  }

  /** How many of the unit that is shown make a main unit. */
  protected readonly factorOf = ({ product }: Row) => (this.showSubUnit ? shownFactorOf(product) : 1);

  /** Lists are sought and sorted by main units, so figures of second units aren't. */
  protected get perUnit(): Column<Row> {
    // Spread last into a column, so it overrides what was set before; the empty object leaves the
    // column's own settings alone.
    return this.showSubUnit ? { allowFiltering: false, allowHeaderFiltering: false, allowSorting: false } : {};
  }

  /**
   * Both commands ask for the same document, and only the target decides whether it is saved as a
   * file or printed.
   */
  private print(pdf: boolean): void {
    deliver(this.pdf(), { target: pdf ? 'pdf' : 'print', name: `${this.file}.pdf`, loading: this.busy });
  }

  private excel(): void {
    deliver(this.sheet(), { name: `${this.file}.xlsx`, loading: this.busy });
  }
}
