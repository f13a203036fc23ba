import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

export const reportsRoutes: Routes = [
  page(PageUrl.Reports, null, () => import('./menu/reports-menu.component').then((file) => file.ReportsMenuComponent)),
  page(PageUrl.RptTrialBalance, [Permission.Reports_13], () =>
    import('./accounting/trial-balance-report.component').then((file) => file.TrialBalanceReportComponent),
  ),
];
