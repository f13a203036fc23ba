/*
 * Maps the tax collection address to its lazily imported list and gives page the permission to
 * save sale invoices.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

export const taxOfficeRoutes: Routes = [
  page(PageUrl.TaxCollect, [Permission.SaleInvoice_Save], () =>
    import('./tax-collect-list.component').then((file) => file.TaxCollectListComponent),
  ),
];
