/*
 * Compares the booked amount of each inventory item with its actual amount and has a document made
 * for the difference. read() fetches the items in one call for the current business and year, and
 * create() sends back the ids of the rows it is given. Loading, choosing and sending are led by
 * WholeAdjustmentPage, which this class fills in with its columns and these two calls.
 */
import { Component, inject } from '@angular/core';
import type { InventoryBalanceItem } from '@common/calls/year-end';
import { InventoryService } from '@core/api/inventory.service';
import type { Column } from '@kit/types';
import { adjustmentImports, WholeAdjustmentPage } from './adjustment-page';

/** Brings the account of the inventory to what the stock is worth. */
@Component({
  selector: 'app-inventory-balance-document',
  imports: [adjustmentImports],
  templateUrl: './adjustment-page.html',
  styleUrl: './adjustment-page.scss',
})
export class InventoryBalanceDocumentComponent extends WholeAdjustmentPage<InventoryBalanceItem> {
  private readonly inventoryService = inject(InventoryService);

  protected readonly title = 'Inventory-Balance-Document';
  protected readonly settings = { stateKey: 'grid-inventory-balance', showPager: true, pageSize: 15 };
  /**
   * The difference arrives with the item like the two amounts before it; it is not worked out in
   * the grid.
   */
  protected readonly gridColumns: Column<InventoryBalanceItem>[] = [
    this.code,
    { dataField: 'category.path', caption: 'Category', width: 200 },
    { dataField: 'name', caption: 'Name', minWidth: 150 },
    {
      dataField: 'quantity',
      caption: 'Quantity',
      width: 100,
      format: '#,##0.####',
      dataType: 'number',
      cellTemplate: 'quantity',
    },
    { dataField: 'mainUnit', caption: 'Unit', width: 100, place: 'behind' },
    this.moneyColumn('amount', 'Accounting-Amount'),
    this.moneyColumn('actualAmount', 'Actual-Amount'),
    this.moneyColumn('difference', 'Difference', { cellTemplate: 'signed' }),
  ];

  protected read() {
    return this.inventoryService.getInventoryBalanceItems(this.business, this.financialYear);
  }

  protected create(rows: InventoryBalanceItem[]) {
    // Ids are enough here, and the amounts on the screen are not sent along.
    const ids = rows.map(({ id }) => id);
    return this.inventoryService.createInventoryBalanceDocument(this.business, this.financialYear, { ids });
  }
}
