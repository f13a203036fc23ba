/*
 * Maps the dashboard's address to its page component, whose code loads on demand.
 */
import type { Routes } from '@angular/router';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

export const dashboardRoutes: Routes = [
  page(PageUrl.Dashboard, null, () => import('./page/dashboard.component').then((file) => file.DashboardComponent)),
];
