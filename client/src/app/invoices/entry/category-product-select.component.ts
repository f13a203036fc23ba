/*
 * Shows a popup with a category tree and a paged product grid, and emits the products of the
 * chosen rows when the user adds them. The first time it is visible, it requests the categories of
 * both trees and builds the data source and columns; later openings use these again. Choosing a
 * tree or a category changes the fields `tree` and `category` and asks for a reload, and the load
 * function reads both anew to make its filter. With a warehouse the rows are inventory items that
 * hold the product one level deeper, so the product's fields are addressed with a prefix.
 */
import {
  booleanAttribute,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { CategoryFragmentComponent } from '@app/masterdata/category/category-fragment.component';
import { CategoryType } from '@common/enums';
import { type Filter, joinFilters, type LoadOptions } from '@common/filter';
import { CategoryService } from '@core/api/category.service';
import { ProductService } from '@core/api/product.service';
import { WarehouseService } from '@core/api/warehouse.service';
import type { BusinessUser } from '@core/models/business-user';
import type { Category } from '@core/models/category';
import type { FinancialYear } from '@core/models/financial-year';
import type { WarehouseInventoryItem } from '@core/models/inventory';
import { Product } from '@core/models/product';
import type { Warehouse } from '@core/models/warehouse';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import type { Column, DataSource } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';

type Row = Product | WarehouseInventoryItem;

/** Finds products by their category, and hands the chosen ones over one by one. */
@Component({
  selector: 'app-category-product-select',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CategoryFragmentComponent,
    GridComponent,
    GridSettingsDirective,
    LocalizeSelectBoxDirective,
    RadioGroupComponent,
  ],
  template: `
    @if (visible) {
      <app-adaptive-fragment-container width="95%" [maxWidth]="1000" [height]="550" (close)="close()">
        <ng-template #template>
          <app-app-header
            title="Select-From-Category"
            showAdd
            [applyTitle]="false"
            [disableAdd]="!selected.length"
            (addClick)="addProduct()"
            (backClick)="close()"
          />
          <div class="picker" [class.phone]="mobile">
            <div class="categories">
              <lg-radio-group
                appLocalizeSelectBox
                title="Category"
                layout="horizontal"
                valueExpr="type"
                displayExpr="text"
                [items]="trees"
                [value]="tree.type"
                (valueChange)="showTree($event)"
              />

              <app-category-fragment
                selectMode
                loaded
                height="100%"
                [type]="tree.type"
                [categories]="tree.categories"
                (categorySelected)="categorySelected($event)"
              />
            </div>
            <lg-grid
              label="Products"
              [settings]="settings"
              [dataSource]="dataSource"
              [columns]="gridColumns"
              [selection]="allowMultiSelect ? 'multiple' : 'single'"
              gathering
              [emptyText]="leftOut || 'Nothing-To-Display'"
              [notFoundText]="leftOut || 'Nothing-Found'"
              (selectionChange)="selected = $event.selectedRowsData"
            />
          </div>
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
  styles: `
    .picker {
      display: grid;
      height: calc(100% - var(--lg-bar) - 1px);
      grid-template: minmax(0, 1fr) / 220px minmax(0, 1fr);
      min-height: 0;
    }
    .categories {
      display: grid;
      grid-template-rows: auto minmax(0, 1fr);
      gap: var(--lg-gap);
      padding: var(--lg-gap);
      border-inline-end: 1px solid var(--lg-line);
    }
    .picker.phone {
      grid-template: 220px minmax(0, 1fr) / minmax(0, 1fr);
    }
  `,
})
export class CategoryProductSelectComponent implements OnChanges {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ transform: booleanAttribute }) visible = false;
  @Input({ transform: booleanAttribute }) allowMultiSelect = false;
  /**
   * Has no effect while a warehouse is set, because `load` then asks for the inventory instead.
   */
  @Input({ transform: booleanAttribute }) loadPriceList = false;
  /** The warehouse whose products are listed instead of all. */
  @Input() warehouse: Warehouse | null = null;
  /**
   * Joined to the filter of each load. A new one that comes while the popup is shown also drops
   * the chosen category.
   */
  @Input() productFilter: Filter | null = null;
  /** What the filter leaves out, to be said where the list is empty. */
  @Input() leftOut: MessageKey | '' = '';
  @Output() readonly productSelected = new EventEmitter<Product>();
  @Output() readonly visibleChange = new EventEmitter<boolean>();
  /**
   * Exists only while the popup is rendered, so its rows must be read before `close`.
   */
  @ViewChild(GridComponent) private readonly grid!: GridComponent<Row>;

  protected readonly trees = [
    { type: CategoryType.Product, text: 'Products', categories: [] as Category[] },
    { type: CategoryType.Service, text: 'Services', categories: [] as Category[] },
  ];
  /**
   * The same object as in `trees`, so the categories that `start` puts there later belong to the
   * shown tree too.
   */
  protected tree = this.trees[0];
  /**
   * Serves only to enable the Add button; `addProduct` asks the grid itself for the rows.
   */
  protected selected: Row[] = [];
  protected dataSource: DataSource<Row> | null = null;
  protected gridColumns: Column<Row>[] = [];
  /**
   * `start` sets the key before the popup is first rendered: "product.id" with a warehouse, "id"
   * without one.
   */
  protected settings = { serverSide: true, showPager: true, showRowNumber: false, allowSummary: false, key: 'id' };
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  private category: Category | null = null;
  private readonly categoryService = inject(CategoryService);
  private readonly productService = inject(ProductService);
  private readonly warehouseService = inject(WarehouseService);

  /**
   * The data source doubles as the mark that `start` has run, so that happens once for each
   * instance. A filter that arrives with the first opening needs no reload, because the first load
   * reads it anyway.
   */
  ngOnChanges({ productFilter }: SimpleChanges): void {
    if (this.visible && !this.dataSource) this.start();
    else if (productFilter && this.visible) this.categorySelected(null);
  }

  protected showTree(type: CategoryType): void {
    // The type comes from the radio group, whose items are these same trees, so one is found.
    this.tree = this.trees.find((tree) => tree.type === type)!;
    // A category of the other tree would go on filtering the list, since `load` prefers the
    // category to the type.
    this.categorySelected(null);
  }

  /**
   * Null stands for no category and lists everything of the shown tree's type.
   */
  protected categorySelected(category: Category | null): void {
    this.category = category;
    // The grid shows a failure in place of its rows.
    this.dataSource?.reload().catch(() => {});
  }

  protected async addProduct(): Promise<void> {
    // The rows are awaited before closing, which removes the grid. If the grid's promise fails,
    // `close` is not reached and the popup stays open.
    for (const row of await this.grid.allSelectedRows()) this.productSelected.emit(productOf(row));
    this.close();
  }

  /**
   * Changes its own input besides telling the host, so the popup goes even where nobody listens.
   * The category is dropped so that the next opening is not narrowed by it, while `tree` keeps the
   * last choice.
   */
  protected close(): void {
    this.selected = [];
    this.category = null;
    this.visibleChange.emit((this.visible = false));
  }

  /** The path to the product's fields within a row. */
  private get path(): string {
    // A category's path, for example, is read at `product.category.path` in an inventory item and
    // at `category.path` in a product.
    return this.warehouse ? 'product.' : '';
  }

  /**
   * Called from `ngOnChanges`, when the inputs are set but the template has not yet used them. The
   * prefix is taken once here, for the key, the sorting and the columns.
   */
  private start(): void {
    const { path } = this;
    for (const tree of this.trees) {
      this.categoryService
        .list(this.businessUser.business, this.financialYear, tree.type)
        .subscribe((categories) => (tree.categories = categories));
    }
    this.settings.key = `${path}id`;
    this.dataSource = SelectDataSourceBuilder.createCustomDataSource<Row>({
      keyColumn: this.settings.key,
      enablePaging: true,
      pageSize: 10,
      customSort: [{ selector: `${path}code`, desc: false }],
      // An arrow, so that `load` keeps its `this` when the data source calls it.
      loadFunction: (options) => this.load(options),
    });
    this.gridColumns = [
      { dataField: `${path}code`, caption: 'Code', dataType: 'string', width: 80, allowHeaderFiltering: false },
      {
        dataField: `${path}category.path`,
        caption: 'Category',
        width: 150,
        available: !this.mobile,
      },
      {
        dataField: `${path}name`,
        caption: 'Name',
        minWidth: 150,
        calculateFilterExpression: (value, operation) => Utils.createMainSearchFilter(`${path}name`, value, operation),
      },
      { dataField: `${path}productCode`, caption: 'Product-Code', width: 100 },
      {
        dataField: 'quantity',
        caption: 'Quantity',
        dataType: 'number',
        width: 100,
        format: Utils.getGridNumberFormat(),
      },
    ];
  }

  /**
   * With a warehouse, category 7 and no filter from the host, the conditions are
   * `product.category.id` = 7 and `product.active` = true, besides what the grid asks for. Without
   * a category, the product type of the shown tree takes the place of the first.
   */
  private load(options: LoadOptions) {
    const { warehouse, category, financialYear: year } = this;
    const { business } = this.businessUser;
    const filter = joinFilters(
      this.productFilter,
      category ? [`${this.path}category.id`, '=', category.id] : [`${this.path}productType`, '=', this.tree.type],
      warehouse && ['product.active', '=', true],
      options.filter,
    );
    // The filter follows the spread so that it replaces the grid's own, which is already joined
    // into it; the other options pass unchanged.
    if (warehouse) return this.warehouseService.inventoryList(business, year, warehouse.id, { ...options, filter });
    const list = this.loadPriceList ? 'activeListWithPriceList' : 'activeList';
    return this.productService[list](business, year, { ...options, filter });
  }
}

/**
 * Needs real `Product` instances: a plain object with the same fields would be taken for an
 * inventory item, and its `product` would be undefined.
 */
const productOf = (row: Row) => (row instanceof Product ? row : row.product);
