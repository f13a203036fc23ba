/*
 * Sets up the shared object list for products and services and adds what is special to them.
 * `list` holds the columns, the commands and the rights; its callbacks fetch through the injected
 * services with the business and year that `books` reads from the list at that moment. Adding
 * opens an action sheet that asks for the kind, and editing picks the page by the row's own kind;
 * both end in `open`. The cost command puts a row into `selectedProduct`, which draws the cost
 * fragment until it is closed. The fields are set from top to bottom, so those that `list` uses at
 * once must stand above it.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import { importCommand } from '@app/masterdata/import/import-command';
import { printCommand, wholeExcelCommand } from '@app/printing/tables/list-commands';
import { Permission } from '@common/permission';
import { PrintFormType } from '@common/print/form-type';
import { productRecord } from '@common/records/product';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { ProductService } from '@core/api/product.service';
import type { Product } from '@core/models/product';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { describedColumns } from '@shared/object-list/described-columns';
import { type EntityList, entityList } from '@shared/object-list/entity-list';
import { firstIds } from '@shared/object-list/first-ids';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import type { ListActionEvent } from '@shared/object-list/object-list-config';
import { CardLinkComponent, cardPage } from '@shared/records/card-link.component';
import { CalcCogsFragmentComponent } from '../cogs/calc-cogs-fragment.component';
import { productColumns } from './product-columns';
import { ProductListViewComponent } from './product-list-view.component';

/** The list of all products and services of the business. */
@Component({
  selector: 'app-products-list',
  imports: [
    ActionSheetComponent,
    CalcCogsFragmentComponent,
    CardLinkComponent,
    CellTemplateDirective,
    ObjectListComplexComponent,
    ProductListViewComponent,
  ],
  template: `
    <app-object-list-complex
      [config]="list"
      (addClick)="$event.handled = showActionSheet = true"
      (editClick)="editClick($event)"
    >
      <ng-template lgCell="name" let-cell>
        <app-card-link of="product" [recordId]="cell.data.id" [text]="cell.data.name" />
      </ng-template>
      <ng-template #listViewItemTemplate let-product>
        <app-product-list-view showPrices [product]="product" [business]="list.business" />
      </ng-template>
    </app-object-list-complex>
    @if (showActionSheet) {
      <lg-action-sheet
        [target]="list.mobile ? 'lg-floating-button button' : '[data-command=New] button'"
        [items]="kinds"
        (close)="showActionSheet = false"
      />
    }
    @if (selectedProduct; as product) {
      <app-calc-cogs-fragment
        [business]="list.business"
        [financialYear]="list.financialYear"
        [product]="product"
        [quantity]="product.quantity"
        (close)="selectedProduct = null"
      />
    }
  `,
})
export class ProductsListComponent {
  /**
   * Is set only once the view has been drawn, so it is used in command callbacks and not while the
   * fields are set up.
   */
  @ViewChild(ObjectListComplexComponent) private readonly objectList!: ObjectListComplexComponent<Product>;
  /**
   * Set by the list's add click, which is marked as handled in the same step; the sheet's close
   * event sets it back.
   */
  protected showActionSheet = false;
  /** The product whose cost is being worked out. */
  protected selectedProduct: Product | null = null;
  /**
   * The entries pass no id and no second argument to `open`, so an empty editor comes up in the
   * same window.
   */
  protected readonly kinds: MenuItem[] = [
    { text: 'New-Product', icon: 'product', action: () => this.open(PageUrl.Product) },
    { text: 'New-Service', icon: 'service', action: () => this.open(PageUrl.Service) },
  ];
  private readonly api = inject(ProductService);
  private readonly exportService = inject(ExportService);
  private readonly printService = inject(PrintService);
  private readonly router = inject(Router);
  /**
   * Made once and shared by the grid columns below. The name column is spread into a new object
   * there to get its cell template, which leaves this one unchanged.
   */
  private readonly columns = productColumns();
  /**
   * Read once, when the component is made. A user must be there by then, for the fields below read
   * it without asking.
   */
  private readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  /**
   * Empty for users without `allowCosts`, so that spreading it into the commands adds nothing. The
   * right is looked at once; a later change shows only when the list is made anew.
   */
  private readonly costCommands: RowsCommand<Product>[] = this.businessUser.allowCosts
    ? [
        {
          text: 'CostOfGoodsSold',
          icon: 'calc',
          separator: true,
          needsRows: true,
          // Takes the first of the rows it is given, even when several are selected; `needsRows`
          // is set because without one there is no product to take. `void` drops the value of the
          // assignment, so the action returns nothing.
          action: ([product]) => void (this.selectedProduct = product),
        },
      ]
    : [];

  /**
   * `this.list` is still undefined while this object is being built. The callbacks may name it
   * because they run later, on a command; reading `this.list` or `this.books` directly in here
   * would fail. `lastLoadOptions` is read that late, too, so an export or a print goes by the
   * latest load and not by the state at the start.
   */
  protected readonly list: EntityList<Product> = entityList<Product>(this.api, {
    title: 'Products-And-Services',
    stateKey: 'grid-products',
    rowUrl: cardPage('product', this.businessUser),
    addPermission: Permission.Product_Save,
    deletePermission: Permission.Product_Delete,
    allowMultiSelect: true,
    mainSearchField: 'name',
    listSearchColumns: ['name', 'code', 'productCode', 'category.name', 'barcode'],
    sortColumns: [
      { dataField: 'code', caption: 'Code' },
      { dataField: 'category.name', caption: 'Category' },
      { dataField: 'name', caption: 'Name' },
      { dataField: 'quantity', caption: 'Quantity' },
      { dataField: 'active', caption: 'Active' },
    ],
    gridColumns: [
      this.columns.code,
      this.columns.category,
      { ...this.columns.name, cellTemplate: 'name' },
      this.columns.productCode,
      this.columns.barcode,
      { dataField: 'mainUnit', caption: 'Main-Unit', width: 100 },
      { dataField: 'subUnit', caption: 'Sub-Unit', width: 100 },
      this.columns.salesPrice,
      this.columns.purchaseCost,
      this.columns.quantity,
      this.columns.productType,
      this.columns.active,
      { dataField: 'description', caption: 'Note', minWidth: 150 },
      ...describedColumns(productRecord, '', { taxId: { minWidth: 150 } }),
    ],
    commands: [
      wholeExcelCommand(Permission.Product_Excel_Export, 'products.xlsx', (idList) =>
        this.exportService.products(...this.books, { loadOptions: this.list.lastLoadOptions, idList }),
      ),
      importCommand(Permission.Product_Excel_Import, 'products', () => this.objectList.refresh()),
      {
        ...printCommand(
          Permission.Product_Print,
          'productList',
          (tableSetting, idList) =>
            this.printService.products(...this.books, { loadOptions: this.list.lastLoadOptions, tableSetting, idList }),
          { templates: PrintFormType.Product, name: 'products.pdf' },
        ),
        separator: true,
      },
      ...this.costCommands,
      {
        text: 'Duplicate-Codes',
        icon: 'tips',
        separator: true,
        // The selected rows are ignored: the request names only the business and the year. The
        // codes that come back are handed to the list together with 'code', the field they belong
        // to.
        action: (_, loading) =>
          runRequest(this.api.getDuplicateCodes(...this.books), loading, (codes) =>
            this.objectList.showFound('Duplicate-Codes', 'code', codes, 'No-Duplicate-Code'),
          ),
      },
      {
        text: 'Without-Transaction',
        icon: 'tips',
        // Works like the command above, but by 'id', and the ids pass through `firstIds` before
        // the list gets them.
        action: (_, loading) =>
          runRequest(this.api.getWithoutTransactionProducts(...this.books), loading, (ids) =>
            this.objectList.showFound('Without-Transaction', 'id', firstIds(ids), 'Nothing-To-Display'),
          ),
      },
    ],
    refusals: { 'Unable-To-Delete': 'Unable-To-Delete-Because-Transactions', 'Product-Not-Found': 'Product-Not-Found' },
    sort: [{ selector: 'code', desc: false }],
  });

  /**
   * Products and services share this list but have pages of their own, so the row decides where
   * the click leads.
   */
  protected editClick(event: ListActionEvent<Product>): void {
    // The event must carry a row in `params`; an edit click without one would throw here.
    const { id, isService } = event.params!;
    // Tells the list that the click is dealt with here, as the add click does in the template.
    event.handled = true;
    // A service with id 7 opens the service page followed by '/7', any other row the product page
    // with its id. With Ctrl held it goes to a new window.
    this.open(`${isService ? PageUrl.Service : PageUrl.Product}/${id}`, event.ctrlKey);
  }

  /**
   * Takes a page without the year, such as one of the `PageUrl` values with or without an id, and
   * goes there within the app.
   */
  private open(page: string, newWindow = false): void {
    // The year is that of the list at the time of the click, so the editor opens in the same books
    // as the row.
    const address = PageUrl.getAppUrl(this.list.financialYear, page);
    // A new window loads the app afresh by address, while the router changes the page in place.
    // The router's promise isn't awaited, since nothing follows it.
    if (newWindow) window.open(address, '_blank');
    else void this.router.navigateByUrl(address);
  }

  /**
   * A getter, so each request gets the business and year that the list has at that moment.
   */
  private get books() {
    // `as const` makes this a pair of fixed length and order; a plain array type couldn't be
    // spread into the two leading parameters of the service methods.
    return [this.list.business, this.list.financialYear] as const;
  }
}
