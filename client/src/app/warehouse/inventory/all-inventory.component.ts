/*
 * Shows stock by product with one column for each warehouse, and lets tabs narrow the rows to
 * those that need attention. The warehouses are known only after the first read, so the columns
 * are built once without them and again when the data has arrived. Rows are loaded whole and
 * filtered by the data source, not by the server. Print and export send the chosen tab and unit
 * along with the grid's options.
 */
import { Component, type OnInit } from '@angular/core';
import type { Filter, Page } from '@common/filter';
import { givenName } from '@common/localization/message';
import { Permission } from '@common/permission';
import type { AllInventoryItem } from '@core/models/inventory';
import type { Warehouse } from '@core/models/warehouse';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { heldDataSource } from '@kit/data/data-source';
import type { Column } from '@kit/types';
import type { ObjectListConfig } from '@shared/object-list/object-list-config';
import { forkJoin, lastValueFrom } from 'rxjs';
import { inventoryImports, inventoryList, InventoryPage } from './inventory-page';
import { TotalWarehouseItemListViewComponent } from './total-warehouse-item-list-view.component';

type Row = AllInventoryItem;

/** Every product's stock in the books beside that in each warehouse. */
@Component({
  selector: 'app-all-inventory',
  imports: [inventoryImports, TotalWarehouseItemListViewComponent],
  template: `
    <app-object-list-complex [config]="list" [loading]="loading">
      <ng-template #buttonsHeaderTemplate>
        @for (command of fileCommands; track command) {
          <lg-button
            [icon]="command.icon"
            [hint]="command.hint"
            [tone]="command.tone"
            [disabled]="loading"
            (click)="command.run()"
          />
        }
      </ng-template>
      <ng-template #beforeTemplate>
        @if (!mobile) {
          <div class="filters">
            <lg-switch label="Sub-Unit" [value]="showSubUnit" (valueChange)="unitChanged($event)" />
          </div>
        }
        <lg-tabs [items]="tabs" [selectedIndex]="tab" (selectedIndexChange)="tabSelected($event)" />
      </ng-template>
      <ng-template lgCell="code" let-cell>
        <app-card-link of="product" [recordId]="cell.data.product.id" [text]="cell.value" />
      </ng-template>
      <ng-template lgCell="stock" let-cell>
        <span [class.negative]="cell.value < 0">{{ cell.text }}</span>
      </ng-template>
      <ng-template #listViewItemTemplate let-row>
        <app-total-warehouse-item-list-view [warehouseItem]="row" [business]="business" [warehouses]="warehouses" />
      </ng-template>
    </app-object-list-complex>
  `,
  styleUrl: './inventory.scss',
})
export class AllInventoryComponent extends InventoryPage<Row> implements OnInit {
  protected readonly file = 'all-inventory';
  /**
   * A tab's position is also sent with print and export, so reordering the entries changes what
   * those requests ask for. A tab without a filter shows all rows.
   */
  protected readonly tabs: { text: Message; filter?: Filter }[] = [
    { text: 'All' },
    { text: 'ROP-Control', filter: ['ropControl', '=', true] },
    { text: 'Negative-Quantity', filter: ['negativeControl', '=', true] },
    { text: 'Quantity-Difference', filter: ['quantityControl', '=', true] },
  ];
  /**
   * Must be set before the list, whose initializer calls createColumns and maps over this array.
   */
  protected warehouses: Warehouse[] = [];
  /**
   * The arrow function delays the read until data is asked for; by then the list that read changes
   * exists.
   */
  private readonly source = heldDataSource(
    SelectDataSourceBuilder.createCustomDataSource<Row>({ pageSize: 20, loadFunction: () => this.read() }),
  );
  protected readonly list: ObjectListConfig<Row> = {
    ...inventoryList(),
    title: 'All-Inventory',
    stateKey: 'grid-warehouse-inventory-4',
    serverSide: false,
    gridColumns: this.createColumns(),
    dataSource: this.source,
  };

  ngOnInit(): void {
    // Sets the filter of the tab that is selected at the start, so that the first rows shown
    // already fit it.
    this.source.filter(this.tabs[this.tab].filter ?? null);
  }

  private async read(): Promise<Page<Row>> {
    const { business, financialYear: year, service } = this;
    // Warehouses out of use may still hold goods; only their own list has them.
    const names = this.businessUser.hasPermission(Permission.Warehouse_View) ? 'list' : 'activeList';
    // Both requests run side by side. If either fails, the await below throws and warehouses and
    // columns stay as they were.
    const reads = [
      service.allInventoryList(business, year).asObservable(),
      service[names](business, year).asObservable(),
    ] as const;
    const [data, warehouses] = await lastValueFrom(forkJoin(reads));
    // A warehouse out of use stays if at least one row has a quantity there other than 0; a
    // negative one counts as well.
    this.warehouses = warehouses.filter(({ id, active }) => active || data.some((row) => row.warehouseQuantity[id]));
    // Fills only null or undefined, so that every row has a value for each warehouse column. With
    // warehouse 4 the field is w_4, the same name that createColumns uses.
    for (const row of data) for (const { id } of this.warehouses) row[`w_${id}`] ??= 0;
    // Has to follow the two steps above, since the columns are made from the warehouses just kept.
    this.list.gridColumns = this.createColumns();
    // All rows come in one answer, so their number is the total in spite of the page size.
    return { data, totalCount: data.length };
  }

  protected tabSelected(tab: number): void {
    this.tab = tab;
    // The new filter is set before the reload, which would otherwise show the rows of the tab
    // before. The body may not be there yet, and then only the filter is kept.
    this.source.filter(this.tabs[tab].filter ?? null);
    this.body?.reload();
  }

  protected createColumns(): Column<Row>[] {
    // While no warehouses are loaded this is empty, and the band holds just the sum of all
    // warehouses.
    const held = this.warehouses.map(({ id, name }) => this.stockColumn(`w_${id}`, givenName(name), 130));
    return [
      this.productBand(),
      { caption: 'Accounting', columns: [this.stockColumn('product.quantity', 'Quantity', 100)] },
      { caption: 'Warehouses', columns: [...held, this.stockColumn('quantity', 'All-Warehouses', 120)] },
    ];
  }

  protected pdf() {
    const { business, financialYear, tab, showSubUnit, gridOptions } = this;
    return this.printService.report(business, financialYear, 'allInventory', { tab, showSubUnit }, gridOptions, null);
  }

  protected sheet() {
    // Sends the same report name and choices as the print, so that sheet and PDF describe the same
    // rows; a new choice belongs in both.
    const { business, financialYear, tab, showSubUnit, gridOptions } = this;
    return this.exportService.report(business, financialYear, 'allInventory', { tab, showSubUnit }, gridOptions);
  }
}
