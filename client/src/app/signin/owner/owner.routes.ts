/*
 * Maps five addresses to the pages for backing up, restoring, deleting, copying and handing over a
 * business. Each page sits behind a dynamic import inside a function, so listing the routes here
 * doesn't load any of them; the router calls the function when it needs the page.
 */
import type { Routes } from '@angular/router';
import { PageUrl } from '@core/page-url';

/** What an owner does with a business as a whole. */
export const ownerActions: Routes = [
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
