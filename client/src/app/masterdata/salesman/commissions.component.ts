/*
 * Edits a salesman's percentages on a copy of his items and gives the copy back only on OK.
 * `ngOnInit` makes the copy, notes its state for the question about unsaved changes, and wraps it
 * in `Commissions`, through which rows are built, set and filtered. Products are loaded page by
 * page from the server, categories all at once as a tree. Ticked rows can be given the same
 * percentages together, from the popup or, to clear them, from the delete button.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { productColumns } from '@app/products/product/product-columns';
import { CategoryType } from '@common/enums';
import type { Page } from '@common/filter';
import { translator } from '@common/localization/translator';
import { CategoryService } from '@core/api/category.service';
import { SalesmanService } from '@core/api/salesman.service';
import type { Business } from '@core/models/business';
import type { Category } from '@core/models/category';
import type { FinancialYear } from '@core/models/financial-year';
import { deepClone } from '@core/models/model';
import type { Product } from '@core/models/product';
import type { Salesman, SalesmanItem } from '@core/models/salesman';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { notifyWarning } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import type { Column, DataSource } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { Commissions, type PercentField, percentFields, type Percents } from './commissions';

/**
 * The id is that of a product or of a category, depending on `by`.
 */
type Row = { id: number } & Percents;
/**
 * `percentColumn` looks up its caption here, so a new percent field needs an entry too.
 */
const captions = { salesPercent: 'Sales-Percent', salesReturnPercent: 'Sales-Return-Percent' } as const;

/** Sets a salesman's percentages by product or by category: in their cells, or for all ticked rows. OK hands them over. */
@Component({
  selector: 'app-commissions',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    GridComponent,
    GridSettingsDirective,
    NumberBoxComponent,
    PopupComponent,
    ValidationGroupDirective,
  ],
  template: `
    <app-adaptive-fragment-container height="90%" (close)="leave()">
      <ng-template #template>
        <app-app-header
          [title]="title"
          [applyTitle]="false"
          [loading]="loading"
          [showOK]="true"
          (okClick)="confirm()"
          (backClick)="leave()"
        >
          <ng-template #buttonsTemplate>
            <lg-button icon="percent" text="Percent" [disabled]="loading" (click)="percentPopupVisible = true" />
            <lg-button icon="trash" hint="Delete" tone="danger" [disabled]="loading" (click)="setTicked(none)" />
          </ng-template>
        </app-app-header>
        <lg-grid
          editing
          selection="multiple"
          [label]="title"
          [dataSource]="dataSource"
          [columns]="columns"
          [tree]="by === 'categoryId' ? tree : null"
          [settings]="{
            showPager: by === 'productId',
            serverSide: by === 'productId',
            showRowNumber: by === 'productId',
            pageSize: 20,
          }"
          [(expandedKeys)]="expanded"
        >
          <ng-template lgCell="percent" let-cell>
            <lg-number-box
              format="0#.##"
              [title]="cell.column.caption"
              [min]="-1"
              [max]="100"
              [value]="cell.value"
              (valueChange)="cell.setValue($event)"
            />
          </ng-template>
        </lg-grid>
      </ng-template>
    </app-adaptive-fragment-container>
    @if (percentPopupVisible) {
      <lg-popup title="Percent" closeOnOutsideClick [width]="300" (close)="percentPopupVisible = false">
        <form lgValidationGroup (submit)="percentPopupVisible = false; setTicked(percents)">
          <lg-number-box
            label="Sales-Percent"
            format="0#.##"
            [min]="-1"
            [max]="100"
            [(value)]="percents.salesPercent"
          />
          <lg-number-box
            label="Sales-Return-Percent"
            format="0#.##"
            [min]="-1"
            [max]="100"
            [(value)]="percents.salesReturnPercent"
          />
          <lg-button submit text="OK" look="filled" tone="success" />
        </form>
      </lg-popup>
    }
  `,
  styles: `
    lg-grid {
      flex: 1;
    }
    form {
      display: grid;
      gap: var(--lg-gap);
    }
  `,
})
export class CommissionsComponent implements OnInit {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) salesman!: Salesman;
  /**
   * Chooses the columns, the way of loading and, in the template, whether the grid is a tree or
   * has a pager and row numbers.
   */
  @Input({ required: true }) by!: 'productId' | 'categoryId';
  /** The percentages that ticked rows are given. The editor keeps them from one use to the next. */
  @Input({ required: true }) percents!: Percents;
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Exists only once the container has rendered its template, so it must not be used in
   * `ngOnInit`.
   */
  @ViewChild(GridComponent) private readonly grid!: GridComponent<Row>;
  protected title: Message = '';
  protected dataSource: DataSource<Row> | Row[] = [];
  protected columns: Column[] = [];
  protected expanded: number[] = [];
  protected percentPopupVisible = false;
  /**
   * Set only while categories are loaded; products are loaded by the data source without it.
   */
  protected loading = false;
  /**
   * Used for categories alone: a category is placed beneath the one whose id is its `parentId`.
   */
  protected readonly tree = { parentField: 'parentId' };
  /**
   * What the delete button gives the ticked rows, so clearing goes the same way as setting. It is
   * null and not 0, because 0 is a percentage that can be entered.
   */
  protected readonly none: Percents = { salesPercent: null, salesReturnPercent: null };
  /**
   * The working copy. `commissions`, the tracker and `confirm` all rely on this one array, so it
   * must be changed in place and not replaced after `ngOnInit`.
   */
  private items: SalesmanItem[] = [];
  private commissions!: Commissions;
  private readonly tracker = new UnsavedChangesTracker();
  private readonly all = productColumns();
  private readonly salesmanService = inject(SalesmanService);
  private readonly categoryService = inject(CategoryService);

  /**
   * The inputs are needed here, so this cannot be done in the constructor. A later change of
   * `salesman` is not followed.
   */
  ngOnInit(): void {
    // Without a deep copy, edits would reach the salesman before OK and remain after leaving. A
    // salesman without items starts with an empty list.
    this.items = deepClone(this.salesman.items ?? []);
    // Noted before the first edit, so that whatever is changed afterwards counts as unsaved.
    this.tracker.resetSnapshot(this.items);
    this.commissions = new Commissions(this.items, this.by);
    if (this.by === 'productId') this.showProducts();
    else this.showCategories();
  }

  /**
   * Puts the edited copy in place of the salesman's items; it saves nothing on the server. It
   * closes directly, without the tracker's question, as the changes are kept.
   */
  protected confirm(): void {
    this.salesman.items = this.items;
    this.close.emit();
  }

  /**
   * The tracker decides when the closing runs. The salesman keeps his former items, since only the
   * copy was changed.
   */
  protected leave(): void {
    this.tracker.requestLeave(() => this.close.emit());
  }

  /**
   * With rows 3 and 8 ticked and 5 as the sales percentage, both ids are given the same pair. A
   * field left empty in the popup is passed along as well, so the pair is set as a whole. With
   * nothing ticked there is a warning and the loop does nothing.
   */
  protected async setTicked(percents: Percents): Promise<void> {
    // The grid is asked for all selected rows and answers with a promise, so the rows must be
    // awaited before the selection is cleared.
    const rows = await this.grid.allSelectedRows();
    if (!rows.length) notifyWarning('First-Check-Rows', 2000);
    for (const { id } of rows) this.commissions.set(id, percents);
    // The next percents are meant for other rows.
    this.grid.clearSelection();
  }

  /**
   * Builds the product grid from ready-made product columns, with the percentages placed after the
   * product code. The server pages and sorts the products, but the percentages being edited are
   * held here. That is why these columns cannot be sorted and have filters of their own.
   */
  private showProducts(): void {
    const { code, category, name, productCode, salesPrice, purchaseCost, productType, active } = this.all;
    const percents = percentFields.map((field): Column => ({
      ...percentColumn(field),
      allowSorting: false,
      // The filter is worked out from the edited percentages. Where the grid gives no operation it
      // means equality, so picking 5 asks for `filter(field, '=', 5)`.
      calculateFilterExpression: (value, operation) => this.commissions.filter(field, operation || '=', value),
      headerFilter: {
        dataSource: {
          // Asks `commissions` at each load, so that the choices follow the edits. The value stays
          // a number for the filter and only the text is formatted.
          load: async () =>
            this.commissions
              .values(field)
              .map((value) => ({ value, text: translator().formatNumber(value, '#,##0.##') })),
        },
      },
    }));
    this.title = 'Percent-By-Product';
    this.columns = [code, category, name, productCode, ...percents, salesPrice, purchaseCost, productType, active];
    this.dataSource = SelectDataSourceBuilder.createCustomDataSource<Row>({
      enablePaging: true,
      customSort: [{ selector: 'code', desc: false }],
      // Runs anew for each page, filter or sort order, so the rows are made again each time and
      // must get their percentages from `commissions`.
      loadFunction: async (options) => {
        const loaded: Page<Product> = await this.salesmanService
          .productList(this.business, this.financialYear, options)
          .toPromise();
        // The other fields of the page pass through unchanged; only its products are turned into
        // rows.
        return { ...loaded, data: loaded.data.map((product) => this.commissions.row(product)) };
      },
    });
  }

  /**
   * Loads product and service categories side by side and shows them in one tree. `ngOnInit` does
   * not wait for it, so a failure has to be dealt with in here.
   */
  private async showCategories(): Promise<void> {
    this.title = 'Percent-By-Category';
    this.columns = [{ dataField: 'name', caption: 'Category', minWidth: 150 }, ...percentFields.map(percentColumn)];
    // Disables the percent and delete buttons until there are rows to tick.
    this.loading = true;
    const list = (type: CategoryType): Promise<Category[]> =>
      this.categoryService.list(this.business, this.financialYear, type).toPromise();
    // The user has been told of a failure.
    const trees = await Promise.all([list(CategoryType.Product), list(CategoryType.Service)]).catch(() => []);
    // Also reached after a failure, because the `catch` above turns it into an empty list. If
    // either request fails, neither kind is shown.
    this.loading = false;
    // With 3 product and 2 service categories this gives 5 rows, the product ones first.
    this.dataSource = trees.flat().map((category) => this.commissions.row(category));
    // Every category starts expanded, so that none is hidden beneath its parent.
    this.expanded = trees.flat().map(({ id }) => id);
  }
}

/**
 * The column shared by both grids; `showProducts` adds its sorting and filter settings on top.
 */
function percentColumn(dataField: PercentField): Column {
  // The name 'percent' must match the `lgCell` template in the component, whose number box keeps
  // the value between -1 and 100.
  const typed = { allowEditing: true, editCellTemplate: 'percent' };
  return { dataField, caption: captions[dataField], dataType: 'number', format: '#,##0.##', width: 150, ...typed };
}
