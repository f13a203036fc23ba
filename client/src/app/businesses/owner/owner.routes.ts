import type { Routes } from '@angular/router';
import { BusinessOwnerGuard } from '@core/guards/business-owner.guard';
import { PageUrl } from '@core/page-url';
import { askingPages } from '@shared/unsaved-changes/unsaved-changes.guard';

const actions: Routes = [
  {
    path: PageUrl.Backup,
    loadComponent: () => import('./create-backup.component').then((file) => file.CreateBackupComponent),
  },
  {
    path: PageUrl.RestoreBackup,
    loadComponent: () => import('./restore-backup.component').then((file) => file.RestoreBackupComponent),
  },
  {
    path: PageUrl.DeleteBusiness,
    loadComponent: () => import('./delete-business.component').then((file) => file.DeleteBusinessComponent),
  },
  {
    path: PageUrl.CopyBusiness,
    loadComponent: () => import('./copy-business.component').then((file) => file.CopyBusinessComponent),
  },
  {
    path: PageUrl.ChangeOwnership,
    loadComponent: () => import('./change-ownership.component').then((file) => file.ChangeOwnershipComponent),
  },
];

/** The owner's pages of a business as a whole: backup, copy, hand-over and the like. */
export const ownerRoutes: Routes = [
  // This page only shows what its address says, also to the admin who has connected the gateway.
  {
    path: PageUrl.PayPing,
    loadComponent: () =>
      import('@app/settings/business/pay-ping-result.component').then((file) => file.PayPingResultComponent),
  },
  { path: '', canActivate: [BusinessOwnerGuard], children: askingPages(actions) },
];
