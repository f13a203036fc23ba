/*
 * Joins the routes of the areas under one parent route, which shows AppHomeComponent and is
 * entered through BusinessYearGuard. The lists are put together in order and go through
 * askingPages() before they become its children. The import of all-texts takes no name from it and
 * serves only its side effects.
 */
import type { Routes } from '@angular/router';
import '@common/localization/all-texts';
import { BusinessYearGuard } from '@core/guards/business-year.guard';
import { PageUrl } from '@core/page-url';
import { askingPages } from '@shared/unsaved-changes/unsaved-changes.guard';
import { archiveRoutes } from './archive/archive.routes';
import { bankingRoutes } from './banking/banking.routes';
import { dashboardRoutes } from './dashboard/dashboard.routes';
import { documentsRoutes } from './documents/documents.routes';
import { installmentsRoutes } from './installments/installments.routes';
import { invoicesRoutes } from './invoices/invoices.routes';
import { masterdataRoutes } from './masterdata/masterdata.routes';
import { payrollRoutes } from './payroll/payroll.routes';
import { printingRoutes } from './printing/printing.routes';
import { productsRoutes } from './products/products.routes';
import { quickInvoiceRoutes } from './quick-invoice/quick-invoice.routes';
import { reportsRoutes } from './reports/reports.routes';
import { settingsRoutes } from './settings/settings.routes';
import { smsRoutes } from './sms/sms.routes';
import { taxOfficeRoutes } from './tax-office/tax-office.routes';
import { treasuryRoutes } from './treasury/treasury.routes';
import { warehouseRoutes } from './warehouse/warehouse.routes';
import { yearEndRoutes } from './year-end/year-end.routes';
import { AppHomeComponent } from './frame/app-home.component';

/**
 * The pages inside a business. Each area lists its own in `<area>/<area>.routes.ts`, with `page` of core/page.ts;
 * such a file imports no component, for all of them are loaded when a business is opened.
 */
const pages: Routes = [
  ...archiveRoutes,
  ...bankingRoutes,
  ...dashboardRoutes,
  ...documentsRoutes,
  ...installmentsRoutes,
  ...invoicesRoutes,
  ...masterdataRoutes,
  ...payrollRoutes,
  ...printingRoutes,
  ...productsRoutes,
  ...quickInvoiceRoutes,
  ...reportsRoutes,
  ...settingsRoutes,
  ...smsRoutes,
  ...taxOfficeRoutes,
  ...treasuryRoutes,
  ...warehouseRoutes,
  ...yearEndRoutes,
];

/**
 * Angular takes the first child that matches, so for equal paths the area that is listed earlier
 * wins. The redirect needs pathMatch 'full': an empty path is a prefix of every address and would
 * otherwise catch those that no page has matched. It applies only when nothing follows the
 * parent's path, and then leads to the dashboard.
 */
export const businessRoutes: Routes = [
  {
    path: '',
    component: AppHomeComponent,
    canActivate: [BusinessYearGuard],
    children: [...askingPages(pages), { path: '', pathMatch: 'full', redirectTo: PageUrl.Dashboard }],
  },
];
