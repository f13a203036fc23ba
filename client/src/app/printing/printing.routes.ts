/*
 * Declares the two printing pages, each loaded by a dynamic import when its route is opened and
 * each behind its own guard.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { adminGuard } from '@core/guards/admin.guard';
import { turnAway } from '@core/guards/turn-away';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';

/**
 * Without a current user the optional chain gives undefined, which goes on to turnAway just as
 * false does. With ?? in place of || a plain false would be returned and turnAway would not run.
 */
const designerGuard: CanActivateFn = () =>
  inject(SessionService).getCurrentBusinessUser().value?.allowFormDesigner || turnAway(inject(Router));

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
