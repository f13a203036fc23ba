/*
 * Lists the stock of a chosen warehouse, with tabs for all goods, those at their reorder point and
 * negative ones. Choosing a warehouse or period drops the previous reading and reloads the list,
 * which calls load. The first load starts one reading ahead that later pages and tabs share, and
 * waits for it before it gives out rows. For the whole year that reading brings prices and the
 * server pages the rows; for a shorter period it brings all rows, which are filtered and paged
 * here. Printing and exporting send the options of the last load along.
 */
import { Component } from '@angular/core';
import { type Filter, joinFilters, type LoadOptions, type Page } from '@common/filter';
import { CurrencyHelper } from '@core/currency-helper';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { WarehouseInventoryItem } from '@core/models/inventory';
import type { Warehouse } from '@core/models/warehouse';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { Utils } from '@core/utils';
import { arrayStore } from '@kit/data/stores';
import { FieldComponent } from '@kit/editors/field.component';
import type { Column } from '@kit/types';
import { DateRangeSelectorComponent } from '@shared/date-range-selector/date-range-selector.component';
import type { ObjectListConfig } from '@shared/object-list/object-list-config';
import { forkJoin, lastValueFrom, of } from 'rxjs';
import { defaultWarehouse } from '../warehouse/default-warehouse';
import { WarehouseSelectComponent } from '../warehouse/warehouse-select.component';
import { inventoryImports, inventoryList, InventoryPage } from './inventory-page';
import { WarehouseItemListViewComponent } from './warehouse-item-list-view.component';

type Row = WarehouseInventoryItem;

/**
 * Either figure is enough: a product with 4 in the warehouse and -1 in the books is listed.
 */
const negative: Filter = [['product.quantity', '<', 0], 'or', ['quantity', '<', 0]];

/** The stock of one warehouse: for the year page by page from the server, for a period all at once. */
@Component({
  selector: 'app-warehouse-inventory',
  imports: [
    DateRangeSelectorComponent,
    FieldComponent,
    inventoryImports,
    LocalCurrencyPipe,
    TranslatePipe,
    WarehouseItemListViewComponent,
    WarehouseSelectComponent,
  ],
  template: `
    <app-object-list-complex [config]="list" [loading]="loading">
      <ng-template #buttonsHeaderTemplate>
        @for (command of fileCommands; track command) {
          <lg-button
            [icon]="command.icon"
            [hint]="command.hint"
            [tone]="command.tone"
            [disabled]="loading || !warehouse"
            (click)="command.run()"
          />
        }
      </ng-template>
      <ng-template #beforeTemplate>
        <div class="filters">
          <app-warehouse-select
            label="Warehouse"
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [value]="warehouse"
            (valueChange)="warehouseChanged($event)"
            (dataLoaded)="selectDefaultWarehouse($event)"
          />
          <lg-field label="Date-Range">
            <app-date-range-selector
              [financialYear]="financialYear"
              [disable]="loading"
              [(start)]="start"
              [(end)]="end"
              (rangeChange)="warehouseChanged(warehouse)"
            />
          </lg-field>
          @if (!mobile) {
            <lg-switch label="Sub-Unit" [value]="showSubUnit" (valueChange)="unitChanged($event)" />
          }
          @if (warehouseSum) {
            <p class="amount">
              <span>{{ 'Amount' | translate }}</span>
              <b class="lg-num">{{ warehouseSum | localCurrency: { currency: business.currency } }}</b>
              <small>{{ 'Warehouse-Amount-Hint' | translate }}</small>
            </p>
          }
        </div>
        <lg-tabs [items]="tabs" [selectedIndex]="tab" (selectedIndexChange)="tabSelected($event)" />
      </ng-template>
      <ng-template lgCell="code" let-cell>
        <app-card-link of="product" [recordId]="cell.data.product.id" [text]="cell.value" />
      </ng-template>
      <ng-template lgCell="stock" let-cell>
        <span [class.negative]="cell.value < 0">{{ cell.text }}</span>
      </ng-template>
      <ng-template #listViewItemTemplate let-row>
        <app-warehouse-item-list-view [warehouseItem]="row" [business]="business" />
      </ng-template>
    </app-object-list-complex>
  `,
  styleUrl: './inventory.scss',
})
export class WarehouseInventoryComponent extends InventoryPage<Row> {
  protected readonly file = 'inventory';
  /**
   * The order matters, for load tells the tabs by index: 1 is ROP-Control and 2 is
   * Negative-Quantity. The index also goes into the file requests.
   */
  protected readonly tabs: { text: MessageKey }[] = [
    { text: 'All' },
    { text: 'ROP-Control' },
    { text: 'Negative-Quantity' },
  ];
  protected warehouse: Warehouse | null = null;
  /**
   * Starts with the bounds of the year, so the first reading is one of the whole year.
   */
  protected start = this.financialYear.startDate;
  protected end = this.financialYear.endDate;
  /**
   * Zero hides the amount in the template, be it not yet read, not permitted or truly nothing.
   */
  protected warehouseSum = 0;
  /** What a main unit is worth, by product. */
  private unitPrices = new Map<number, number>();
  /** The rows of a period, which the device pages; null for the whole year. */
  private periodRows: Row[] | null = null;
  /**
   * What the last load with a warehouse asked for, the tab's condition included; the files are
   * made from it.
   */
  private loadOptions: LoadOptions | null = null;
  /** The reading of what is asked for once, ahead of the rows; null after another choice, and after a failure. */
  private ahead: Promise<void> | null = null;

  /**
   * Has to stand below unitPrices and periodRows, because createColumns reads both while this
   * field is being set.
   */
  protected readonly list: ObjectListConfig<Row> = {
    ...inventoryList(),
    title: 'Inventory',
    subtitle: 'Warehouse',
    stateKey: 'grid-warehouse-inventory-v3',
    gridColumns: this.createColumns(),
    emptyText: 'Choose-A-Warehouse',
    dataSource: SelectDataSourceBuilder.createCustomDataSource<Row>({
      enablePaging: true,
      pageSize: 20,
      searchColumns: inventoryList().listSearchColumns,
      customSort: [{ selector: 'product.code', desc: false }],
      loadFunction: (options) => this.load(options),
    }),
  };

  protected selectDefaultWarehouse(warehouses?: Warehouse[]): void {
    // The warehouses may be loaded again after a choice was made, and that choice is kept.
    if (!this.warehouse) this.warehouseChanged(defaultWarehouse(this.businessUser, warehouses));
  }

  /** Called after another warehouse or period was chosen. */
  protected warehouseChanged(warehouse: Warehouse | null): void {
    // The warehouse and the dropped reading must be in place before the reload, since load takes
    // both from the page.
    this.warehouse = warehouse;
    // Cleared at once, so that the sum of the former warehouse doesn't stand beside the new one
    // while it is read.
    this.warehouseSum = 0;
    this.list.emptyText = warehouse ? undefined : 'Choose-A-Warehouse';
    this.ahead = null;
    this.body?.reload();
  }

  /**
   * Keeps the reading ahead, which doesn't depend on the tab: prices or period rows are used again
   * and only the list is asked anew.
   */
  protected tabSelected(tab: number): void {
    this.tab = tab;
    this.body?.reload();
  }

  /** Reads what the goods of the year are worth, or all rows of a period. The latest answer wins. */
  private readAhead({ id: warehouseId }: Warehouse): Promise<void> {
    const { business, financialYear: year, start, end, service } = this;
    // The plus signs compare the dates as numbers; two date objects for the same moment would not
    // be equal by themselves.
    const isYear = +start === +year.startDate && +end === +year.endDate;
    // Waits for both answers and fails if either does. The fixed values stand in for what isn't
    // asked, so a year without the right to see stock values sends no request here, and a period
    // gets no prices.
    const answers = forkJoin([
      isYear && this.businessUser.allowStockValue
        ? service.inventoryAmount(business, year, { id: warehouseId }).asObservable()
        : of({ amounts: [], sum: 0 }),
      isYear ? of(null) : service.inventoryList2(business, year, { warehouseId, start, end }).asObservable(),
    ]);
    const ahead: Promise<void> = lastValueFrom(answers).then(
      ([{ amounts, sum }, periodRows]) => {
        // The callback runs only after load has stored this promise, even if both answers were at
        // hand at once, so the comparison is sound. A differing promise means that another choice
        // was made meanwhile, and the answer is dropped.
        if (ahead !== this.ahead) return;
        this.periodRows = periodRows;
        this.unitPrices = new Map(amounts.map(({ id, unitPrice }) => [id, unitPrice]));
        this.warehouseSum = sum;
        // Comes after the rows and prices are set: the columns hold on to the price map they were
        // built with, and the captions and the amount column depend on whether there are period
        // rows.
        this.list.gridColumns = this.createColumns();
      },
      (failure) => {
        // Forgetting the failed reading lets the next load try again; one that was already
        // replaced must not clear its successor.
        if (ahead === this.ahead) this.ahead = null;
        // Passed on so that the load waiting for it fails too, instead of going on with no prices
        // or rows.
        throw failure;
      },
    );
    return ahead;
  }

  private async load(asked: LoadOptions): Promise<Page<Row>> {
    // Taken before the wait, so the request below keeps the warehouse and tab it was asked for
    // even if the page moves on.
    const { business, financialYear, warehouse, tab } = this;
    // Without a warehouse the list is simply empty, and nothing is read.
    if (!warehouse) return { data: [], totalCount: 0 };
    // Only the negative tab adds a condition to the filter. The ROP tab is served by a test on
    // each row or by a service method of its own.
    const options = { ...asked, filter: joinFilters(tab === 2 ? negative : null, asked.filter) };
    this.loadOptions = options;
    // Loads that come while a reading is under way wait for the same one, and later ones find it
    // done.
    await (this.ahead ??= this.readAhead(warehouse));
    const { periodRows } = this;
    // A period without any rows gives an empty array, which still counts as true, so the server
    // isn't asked for the year's list by mistake.
    if (periodRows) return arrayStore(periodRows.filter((row) => tab !== 1 || row.ropControl)).load(options);
    return this.service[tab === 1 ? 'inventoryListROP' : 'inventoryList'](
      business,
      financialYear,
      warehouse.id,
      options,
    );
  }

  protected createColumns(): Column<Row>[] {
    const { business, unitPrices } = this;
    const available = this.businessUser.allowStockValue;
    const money: Column<Row> = { dataType: 'number', format: Utils.getGridCurrencyFormat(business), width: 96 };
    // Unlike the stock figures this doesn't depend on the unit: 3 main units at 2.5 make 7.5 in
    // either mode. A product without a known price counts as 0.
    const amountOf = ({ product, quantity }: Row) =>
      CurrencyHelper.fixAmount(quantity * (unitPrices.get(product.id) ?? 0), business.currency);
    const price = (field: 'salesPrice' | 'purchaseCost', caption: Message): Column<Row> => ({
      ...money,
      dataField: `product.${field}`,
      caption,
      // Prices are divided by the factor that quantities are multiplied by: 120 for a main unit of
      // 12 reads as 10 for each second unit.
      calculateDisplayValue: (row) =>
        CurrencyHelper.fixAmount(row.product[field] / this.factorOf(row), business.currency),
      ...this.perUnit,
    });
    // The amount needs both the right to see stock values and the whole year, as a period brings
    // no prices; the purchase cost needs the right alone.
    return [
      this.productBand(),
      {
        caption: 'Warehouse',
        columns: [
          this.stockColumn('opening', 'Opening-Quantity', 104),
          this.stockColumn('increase', 'Increase'),
          this.stockColumn('decrease', 'Decrease'),
          this.stockColumn('quantity', 'Quantity'),
          {
            ...money,
            name: 'amount',
            caption: 'Amount',
            available: available && !this.periodRows,
            calculateDisplayValue: amountOf,
          },
        ],
      },
      {
        // The books tell no stock of an earlier day.
        caption: this.periodRows ? 'Accounting-Now' : 'Accounting',
        columns: [
          this.stockColumn('product.quantity', 'Quantity'),
          price('salesPrice', 'Sales-Price'),
          { ...price('purchaseCost', 'Purchase-Cost'), available },
        ],
      },
    ];
  }

  protected pdf() {
    return this.printService.warehouseInventory(this.business, this.financialYear, this.asked);
  }

  protected sheet() {
    return this.exportService.warehouseInventory(this.business, this.financialYear, this.asked);
  }

  /**
   * Gathered anew at each command, so a file follows the current choice. It relies on a warehouse
   * being chosen, which the disabled buttons see to.
   */
  private get asked() {
    const { warehouse, tab, start, end, showSubUnit, loadOptions } = this;
    // For the whole year the grid's filters and order go out empty, leaving loadOptions to tell
    // them; for a period the grid's own are sent as well.
    const gridOptions = this.periodRows ? this.gridOptions : { filter: [], sort: [] };
    return { warehouseId: warehouse!.id, tab, start, end, showSubUnit, loadOptions, gridOptions };
  }
}
