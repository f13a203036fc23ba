import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { UnsavedChangesGuard } from '@shared/unsaved-changes/unsaved-changes.guard';

export const quickInvoiceRoutes: Routes = [
  page(
    PageUrl.QuickInvoice,
    [Permission.SaleInvoice_Save],
    () => import('./sale/quick-invoice-fragment.component').then((file) => file.QuickInvoiceFragmentComponent),
    { canDeactivate: [UnsavedChangesGuard] },
  ),
  page(PageUrl.DiscountItems, [Permission.Discount_Items_View], () =>
    import('./discounts/discount-items-list.component').then((file) => file.DiscountItemsListComponent),
  ),
];
