/*
 * Routes to the quick sale and the discount items, each paired with a permission.
 */
import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

/**
 * Components stay behind import() callbacks: a static import would load them together with this
 * list.
 */
export const quickInvoiceRoutes: Routes = [
  page(PageUrl.QuickInvoice, [Permission.SaleInvoice_Save], () =>
    import('./sale/quick-invoice-fragment.component').then((file) => file.QuickInvoiceFragmentComponent),
  ),
  page(PageUrl.DiscountItems, [Permission.Discount_Items_View], () =>
    import('./discounts/discount-items-list.component').then((file) => file.DiscountItemsListComponent),
  ),
];
