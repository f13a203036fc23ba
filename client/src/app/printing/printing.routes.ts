import type { Routes } from '@angular/router';
import { adminGuard } from '@core/guards/admin.guard';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { UnsavedChangesGuard } from '@shared/unsaved-changes/unsaved-changes.guard';

export const printingRoutes: Routes = [
  page(
    PageUrl.SettingPrint,
    null,
    () => import('./settings/setting-print.component').then((file) => file.SettingPrintComponent),
    { canActivate: [adminGuard], canDeactivate: [UnsavedChangesGuard] },
  ),
];
