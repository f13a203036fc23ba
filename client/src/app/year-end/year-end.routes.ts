/*
 * Ties the year-end addresses to components that are fetched by dynamic import when their route is
 * first opened. The opening balance is guarded by a right of the current business user, the other
 * four pages by the admin guard. Both checks come before the component is shown.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { mayReadOpening } from '@common/rights';
import { adminGuard } from '@core/guards/admin.guard';
import { turnAway } from '@core/guards/turn-away';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';

const openingGuard: CanActivateFn = () => {
  const businessUser = inject(SessionService).getCurrentBusinessUser().value;
  // Without a business user the left side is falsy before `mayReadOpening` is called, so the right
  // is never asked of null. What `turnAway` returns then becomes the guard's answer.
  return (businessUser && mayReadOpening(businessUser)) || turnAway(inject(Router));
};
/**
 * One object shared by the four routes, so a guard added here applies to them all.
 */
const forAdmins = { canActivate: [adminGuard] };

export const yearEndRoutes: Routes = [
  page(
    PageUrl.OpeningBalance,
    null,
    () => import('./opening/opening-balance.component').then((file) => file.OpeningBalanceComponent),
    { canActivate: [openingGuard] },
  ),
  page(
    PageUrl.Exchange,
    null,
    () => import('./adjustments/exchange-document.component').then((file) => file.ExchangeDocumentComponent),
    forAdmins,
  ),
  page(
    PageUrl.ContactsBalanceDocument,
    null,
    () =>
      import('./adjustments/contacts-balance-document.component').then((file) => file.ContactsBalanceDocumentComponent),
    forAdmins,
  ),
  page(
    PageUrl.InventoryBalanceDocument,
    null,
    () =>
      import('./adjustments/inventory-balance-document.component').then(
        (file) => file.InventoryBalanceDocumentComponent,
      ),
    forAdmins,
  ),
  page(
    PageUrl.CloseFinancialYear,
    null,
    () => import('./closing/close-financial-year.component').then((file) => file.CloseFinancialYearComponent),
    forAdmins,
  ),
];
