import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { adminGuard } from '@core/guards/admin.guard';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';

const designerGuard: CanActivateFn = () =>
  inject(SessionService).getCurrentBusinessUser().value?.allowFormDesigner || inject(Router).parseUrl(PageUrl.Home);

export const printingRoutes: Routes = [
  page(
    PageUrl.SettingPrint,
    null,
    () => import('./settings/setting-print.component').then((file) => file.SettingPrintComponent),
    { canActivate: [adminGuard] },
  ),
  page(
    PageUrl.FormDesigner,
    null,
    () => import('./designer/form-designer.component').then((file) => file.FormDesignerComponent),
    { canActivate: [designerGuard] },
  ),
];
