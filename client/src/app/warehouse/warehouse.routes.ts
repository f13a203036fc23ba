import { inject } from '@angular/core';
import { Router, type Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { registerView } from '@shared/records/views';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

registerView('warehouseReceipt', () =>
  import('./receipt/warehouse-receipt-view.component').then((file) => file.WarehouseReceiptViewComponent),
);

/** Who follows an old link once the warehouses are switched off stays in the business. */
const usesWarehouses = () => {
  const year = inject(SessionService).getCurrentFinancialYear().value!;
  return year.useInventorySystem || inject(Router).parseUrl(PageUrl.getAppUrl(year, PageUrl.Dashboard));
};

const pages: Routes = [
  page(PageUrl.Warehouses, [Permission.Warehouse_View], () =>
    import('./warehouse/warehouses.component').then((file) => file.WarehousesComponent),
  ),
  ...editorPages(PageUrl.Warehouse, { view: [Permission.Warehouse_View], save: [Permission.Warehouse_Save] }, () =>
    import('./warehouse/warehouse-fragment.component').then((file) => file.WarehouseFragmentComponent),
  ),
  page(PageUrl.WarehouseReceipts, [Permission.WarehouseReceipt_View], () =>
    import('./receipt/warehouse-receipts-list.component').then((file) => file.WarehouseReceiptsListComponent),
  ),
  ...editorPages(
    PageUrl.WarehouseReceipt,
    { view: [Permission.WarehouseReceipt_View], save: [Permission.WarehouseReceipt_Save] },
    () =>
      import('./receipt/warehouse-receipt-fragment.component').then((file) => file.WarehouseReceiptFragmentComponent),
  ),
  page(PageUrl.StockTakings, [Permission.StockTaking_View], () =>
    import('./stock-taking/stock-takings-list.component').then((file) => file.StockTakingsListComponent),
  ),
  ...editorPages(
    PageUrl.StockTaking,
    { view: [Permission.StockTaking_View], save: [Permission.StockTaking_Save] },
    () => import('./stock-taking/stock-taking-fragment.component').then((file) => file.StockTakingFragmentComponent),
  ),
  page(PageUrl.WarehouseInventory, [Permission.Warehouse_Inventory_List], () =>
    import('./inventory/warehouse-inventory.component').then((file) => file.WarehouseInventoryComponent),
  ),
  page(PageUrl.AllInventory, [Permission.Warehouse_Inventory_List], () =>
    import('./inventory/all-inventory.component').then((file) => file.AllInventoryComponent),
  ),
];

export const warehouseRoutes: Routes = pages.map((route) => ({
  ...route,
  canActivate: [usesWarehouses, ...(route.canActivate ?? [])],
}));
