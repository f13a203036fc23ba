import type { Routes } from '@angular/router';
import { BusinessOwnerGuard } from '@core/guards/business-owner.guard';
import { PageUrl } from '@core/page-url';
import { askingPages } from '@shared/unsaved-changes/unsaved-changes.guard';
import { ownerActions } from './signin/owner/owner.routes';

/** The owner's pages of a business as a whole: backup, copy, hand-over and the like. */
export const ownerRoutes: Routes = [
  // It only shows what its address says, also to the admin who has connected the gateway.
  {
    path: PageUrl.PayPing,
    loadComponent: () =>
      import('./settings/business/pay-ping-result.component').then((file) => file.PayPingResultComponent),
  },
  { path: '', canActivate: [BusinessOwnerGuard], children: askingPages(ownerActions) },
];
