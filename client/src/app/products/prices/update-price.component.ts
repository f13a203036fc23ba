/*
 * Shows products in a grid that the server pages, lets prices be typed into its cells and sends
 * the changed rows in one request. readLists has to succeed first, since the price lists decide
 * which columns there are; after that, load fetches rows and, while no typed price waits, the
 * lists again. The number in a column's field name, a list's place in priceLists and an entry's
 * place in product.priceList must agree, and listPlace converts between them. Typed prices wait in
 * the grid's batch, so save and changeTicked both close the open editor before they look at it.
 */
import { Component, inject, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { anyFilter, type Filter, type LoadOptions, type Page } from '@common/filter';
import { madeText } from '@common/localization/message';
import { type NumberFormat, translator } from '@common/localization/translator';
import { ProductService } from '@core/api/product.service';
import { SettingService } from '@core/api/setting.service';
import { LocalDigitsPipe, LocalNumberPipe } from '@core/localization/pipes';
import type { Product, ProductPrice } from '@core/models/product';
import type { ProductSetting } from '@core/models/settings';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { notifySuccess, notifyWarning } from '@kit/layers/notify';
import { isPhone } from '@kit/phone';
import type { CellInfo, Column } from '@kit/types';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { refuseScans } from '../barcode/barcode.service';
import { currencyFormat, productColumns } from '../product/product-columns';
import { ChangePriceComponent } from './change-price.component';
import { inListOrder } from './price-choices';

/**
 * Has to stay below 10, because listPlace reads a single digit from names such as salesPrice5.
 */
const mostPriceLists = 5;

/** Changes the prices of many products: cell by cell, or those of the ticked rows all at once. */
@Component({
  selector: 'app-update-price',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    ChangePriceComponent,
    FirstLoadComponent,
    GridComponent,
    GridSettingsDirective,
    LocalDigitsPipe,
    LocalNumberPipe,
    NumberBoxComponent,
    WholeNumbersDirective,
  ],
  template: `
    <app-app-header
      title="Update-Price"
      [backUrl]="backUrl"
      [loading]="loading"
      [changed]="hasChangedDiscardTime()"
      [showSave]="true"
      [disableSave]="!hasChangedDiscardTime()"
      (saveClick)="save()"
    >
      <ng-template #buttonsTemplate>
        <lg-button icon="percent" hint="Percent" [disabled]="loading" (click)="changeTicked(true)" />
        <lg-button icon="money" hint="Amount" [disabled]="loading" (click)="changeTicked(false)" />
      </ng-template>
    </app-app-header>
    @if (initializing) {
      <app-first-load [failed]="!loading" (again)="readLists()" />
    } @else {
      <lg-grid
        editing
        batchEditing
        entersDown
        takesKeyboard
        label="Update-Price"
        selection="multiple"
        [disabled]="loading"
        [dataSource]="dataSource"
        [columns]="columns"
        [settings]="{ stateKey: 'grid-update-price', showPager: true, pageSize: 20, serverSide: true }"
      >
        <ng-template lgCell="listed" let-cell>
          <div class="listed">
            <span class="lg-cut" [lgWholeNumbers]="entryOf(cell)?.title | localDigits"></span>
            {{ cell.value | localNumber: formatOf(cell) }}
          </div>
        </ng-template>
        <ng-template lgCell="price" let-cell>
          <lg-number-box
            live
            [title]="cell.column.caption"
            [format]="formatOf(cell)"
            [min]="0"
            [emptyValue]="0"
            [value]="cell.value"
            (valueChange)="cell.setValue($event)"
          />
        </ng-template>
      </lg-grid>
    }
    @if (bulk) {
      <app-change-price
        [business]="business"
        [financialYear]="financialYear"
        [products]="bulk.products"
        [byPercent]="bulk.byPercent"
        (changed)="showChanged($event)"
        (close)="bulk = null"
      />
    }
  `,
  styles: `
    lg-grid {
      flex: 1;
    }
    .listed {
      display: flex;
      gap: var(--lg-gap);
      justify-content: space-between;
      direction: rtl; // the figure stands flush right in both languages
      flex-direction: row-reverse;
    }
    .listed span {
      color: var(--lg-ink-3);
      font-size: var(--lg-small);
    }
  `,
})
export class UpdatePriceComponent extends UnsavedChangesTracker {
  @ViewChild(GridComponent) protected readonly grid?: GridComponent<Product>;
  protected readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;
  protected readonly financialYear = inject(SessionService).getCurrentFinancialYear().value!;
  protected readonly backUrl = PageUrl.Products;
  protected initializing = true;
  protected loading = false;
  protected columns: Column<Product>[] = [];
  /**
   * Opens the popup when set and removes it when null; byPercent tells which of the two header
   * buttons was pressed.
   */
  protected bulk: { products: ChangePriceComponent['products']; byPercent: boolean } | null = null;
  /**
   * The lists that have a column, cut to mostPriceLists. Index 0 belongs to the column
   * salesPrice1.
   */
  private priceLists: ProductSetting['priceList'] = [];
  /**
   * One format for each currency, filled by formatOf as cells are drawn.
   */
  private readonly formats = new Map<string, NumberFormat>();
  private readonly api = inject(ProductService);
  private readonly settings = inject(SettingService);
  private readonly all = productColumns();
  protected readonly dataSource = SelectDataSourceBuilder.createCustomDataSource<Product>({
    enablePaging: true,
    customSort: [{ selector: 'code', desc: false }],
    loadFunction: (options) => this.load(options),
  });

  constructor() {
    super();
    refuseScans();
    // A purchase invoice that has just been saved names its products here.
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((query) => {
        // Anything but a positive number is dropped: "12,x,,7" becomes 12, NaN, 0, 7 and then 12,
        // 7. A missing parameter splits into one empty text, which gives 0 and so leaves no ids.
        const ids = (query.get('id-list') ?? '')
          .split(',')
          .map(Number)
          .filter((id) => id > 0);
        this.dataSource.filter(anyFilter(ids.map((id): Filter => ['id', '=', id])));
        // During construction there is no grid, and its first load will use the filter set above.
        // Only a later change of the address, with the page still open, needs a reload.
        if (this.grid) void this.dataSource.reload();
      });
    this.readLists();
  }

  protected readLists(): void {
    runRequest(
      this.settings.getProductSetting(this.business),
      (on) => (this.loading = on),
      ({ priceList }) => {
        // The columns must be described before initializing is turned off, as that is what brings
        // the grid into view. If the request fails, initializing stays on and the template offers
        // another try.
        this.showLists(priceList);
        this.initializing = false;
      },
    );
  }

  override hasChangedDiscardTime(): boolean {
    // Asks the grid's batch rather than comparing a snapshot, so only valid typed prices count as
    // changes.
    return this.changes.length > 0;
  }

  override countAsChanged(): void {
    this.grid?.batch.keepSent();
    super.countAsChanged();
  }

  protected async save(): Promise<void> {
    // Puts the cell still being edited into the batch; otherwise the last typed price would be
    // left out. loading is checked after this wait, because another request may have begun during
    // it.
    await this.grid!.saveEditData();
    const { changes } = this;
    if (this.loading || !changes.length) return;
    const rows = changes.map(({ data }) => data);
    // The lists in this request run in parallel: position n in each stands for the same product,
    // so all of them must come from changes in the same order. A product whose list prices weren't
    // touched sends null for them. "replaced" carries the prices as they were before typing: 120
    // typed over 100 in salesPrice2 sends the second entry there with price 100.
    const request = this.api.changePrice(this.business, this.financialYear, {
      idList: rows.map(({ id }) => id),
      salesPrices: rows.map(({ salesPrice }) => salesPrice),
      purchaseCosts: rows.map(({ purchaseCost }) => purchaseCost),
      priceLists: changes.map(({ data, before }) => (listsBefore(data, before).length > 0 ? data.priceList : null)),
      replaced: changes.map(({ data, before }) => ({
        salesPrice: before['salesPrice'],
        purchaseCost: before['purchaseCost'],
        priceList: listsBefore(data, before),
      })),
      asksFirst: true,
    });
    runRequest(
      this.follow(request),
      (on) => (this.loading = on),
      () => {
        notifySuccess('Update-Successful', 2000);
        // Comes before the refresh, because load leaves the price lists and columns alone while
        // the batch still holds changes.
        this.grid!.batch.accept();
        void this.grid!.refresh();
      },
    );
  }

  protected async changeTicked(byPercent: boolean): Promise<void> {
    // A price in an open editor isn't in the batch yet, and the check below would miss it.
    await this.grid?.saveEditData();
    // A typed price would undo the change when it is saved afterwards.
    if (this.hasChangedDiscardTime()) return notifyWarning('First-Save-Prices', 3000);
    // Awaited because the ticked rows are asked of the grid as a promise; without a grid the
    // result is an empty list and ends in the warning.
    const products = (await this.grid?.allSelectedRows()) ?? [];
    if (products.length) this.bulk = { products, byPercent };
    else notifyWarning('First-Check-Rows', 2000);
  }

  protected showChanged(isDone: boolean): void {
    // The next change is meant for other products.
    if (isDone) this.grid?.clearSelection();
    // Needed even when the change wasn't made: the popup also reports false when the shown prices
    // may be out of date. The ticks then stay, so the same products can be tried again.
    void this.grid?.refresh();
  }

  protected entryOf({ data, column }: CellInfo<Product>): ProductPrice | null {
    // The field name gives the place, so salesPrice2 asks for index 1, while the product's own
    // prices ask for -1.
    return data.getSalesPriceList(listPlace(column!.dataField!));
  }

  protected formatOf(cell: CellInfo<Product>): NumberFormat {
    // "||" rather than "??", so that an entry with an empty currency also falls back to that of
    // the business.
    const currency = this.entryOf(cell)?.currency || this.business.currency;
    if (!this.formats.has(currency)) this.formats.set(currency, currencyFormat(currency));
    return this.formats.get(currency)!;
  }

  private get changes() {
    // Builds a new array at each reading, and is empty before the grid exists. Rows with an
    // invalid value are left out, so they are neither saved nor counted as changes.
    return this.grid?.batch.changes().filter(({ isValid }) => isValid) ?? [];
  }

  /**
   * Loads the products. Each gets an entry for every price list, or what is typed into its cell would have no place.
   */
  private async load(options: LoadOptions): Promise<Page<Product>> {
    // Somebody may have changed the lists. While typed prices wait, the columns stay, for each price belongs to its column.
    const setting = this.changes.length ? null : this.settings.getProductSetting(this.business).toPromise();
    // The settings were requested just above without waiting, so both requests run side by side.
    const loaded = await this.api.list(this.business, this.financialYear, options);
    const lists = await setting;
    // Checked a second time, since a price may have been typed while the answers were on their
    // way, and new columns would move it to another list.
    if (lists && !this.changes.length) this.showLists(lists.priceList);
    // Must follow showLists, whose lists set the order. Prices outside the shown lists are put at
    // the end and not dropped, so a save that sends the whole priceList still contains them.
    for (const product of loaded.data) product.priceList = inListOrder(product.priceList, this.priceLists);
    return loaded;
  }

  private showLists(priceLists: ProductSetting['priceList']): void {
    const shown = priceLists.slice(0, mostPriceLists);
    // Unchanged lists keep the same column objects, so an ordinary load doesn't rebuild the grid's
    // columns. The length check matters for a business without price lists: two empty lists are
    // equal, and the columns would never be described.
    if (this.columns.length && JSON.stringify(shown) === JSON.stringify(this.priceLists)) return;
    this.priceLists = shown;
    this.describeColumns();
  }

  private describeColumns(): void {
    const { code, category, name, productCode, barcode, salesPrice, purchaseCost, productType, quantity, active } =
      this.all;
    const typed = { allowEditing: true, editCellTemplate: 'price' };
    // Place 0 becomes the field salesPrice1 and a caption with the number 1. listPlace takes that
    // 1 off again, so both have to change together.
    const listed = this.priceLists.map((_, place): Column<Product> => ({
      ...typed,
      dataField: `salesPrice${place + 1}`,
      caption: madeText(translator().translate('Sales-Price-N', place + 1)),
      dataType: 'number',
      width: 180,
      cellTemplate: 'listed',
      allowFiltering: false,
      allowHeaderFiltering: false,
      allowSorting: false,
    }));
    // Columns that differ here are spread into new objects, which leaves the shared descriptions
    // in "all" as they were for the next call.
    this.columns = [
      code,
      category,
      { ...name, fixed: true },
      productCode,
      barcode,
      { ...salesPrice, ...typed },
      ...listed,
      { ...purchaseCost, ...typed },
      productType,
      quantity,
      { dataField: 'mainUnit', caption: 'Unit' as const, width: 100 },
      active,
    ];
    // The prices stand beside the name, or nothing on a phone's screen tells that they can be typed here.
    if (isPhone()) this.columns.sort((a, b) => Number(!!b.allowEditing) - Number(!!a.allowEditing));
  }
}

/** The prices of the lists that were typed over, as they were. */
const listsBefore = ({ priceList }: Product, before: Record<string, number>): ProductPrice[] =>
  Object.keys(before)
    .filter((field) => listPlace(field) >= 0)
    .map((field) => ({ ...priceList[listPlace(field)], price: before[field] }));

/** The place of a column's price among a product's price lists; -1 for its own prices. */
function listPlace(field: string): number {
  // "salesPrice3" gives 3 - 1 = 2. Plain "salesPrice" and "purchaseCost" don't match, fall back to
  // 0 and give -1.
  return Number(/^salesPrice(\d)$/.exec(field)?.[1] ?? 0) - 1;
}
