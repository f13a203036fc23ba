/*
 * Maps the addresses of the cards and of other reports to their pages, each entry naming the
 * permission that goes with it. The components come through dynamic imports inside functions, so
 * their code is fetched when a route needs it and not with this list. `card` turns one path into
 * two routes, with and without `:id`, which is why its result is spread into the list. Reports
 * that share a component also share a loader and differ in the `data` of their routes.
 */
import type { Route, Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';

/**
 * Taken from Angular's own `Route`, so the loaders here keep to whatever the router accepts.
 */
type Load = Route['loadComponent'];

/** A card answers without a record too, and lets one be chosen. */
const card = (path: string, right: Permission, load: Load) =>
  [path, `${path}/:id`].map((one) => page(one, [right], load));

/**
 * Serves the sales and the purchases by product. The loader can't tell which is meant, so each
 * route that uses it has to carry `sales` in its data.
 */
const byProduct: Load = () =>
  import('./trade/by-product-report.component').then((file) => file.ByProductReportComponent);
/**
 * The same pairing for invoices: one component, with `sales` true or false in the route's data.
 */
const byInvoice: Load = () =>
  import('./trade/by-invoice-report.component').then((file) => file.ByInvoiceReportComponent);
/**
 * Serves three routes, for bank, cash and petty cash. Here the data carries `kind` instead of a
 * flag, and a further holder would need a value of its own there.
 */
const ofHolder: Load = () =>
  import('./other/holder-transactions-report.component').then((file) => file.HolderTransactionsReportComponent);

/** The cards, and the reports of trade, stock and money. Twins are one page, told apart by the route's data. */
export const cardsRoutes: Routes = [
  page(PageUrl.RptDebtorsCreditors, [Permission.Reports_21], () =>
    import('./contacts/debtors-creditors-report.component').then((file) => file.DebtorsCreditorsReportComponent),
  ),
  ...card(PageUrl.RptContactCard, Permission.Reports_22, () =>
    import('./contacts/contact-card-report.component').then((file) => file.ContactCardReportComponent),
  ),
  page(PageUrl.RptSalesByProduct, [Permission.Reports_31], byProduct, { data: { sales: true } }),
  page(PageUrl.RptPurchaseByProduct, [Permission.Reports_32], byProduct, { data: { sales: false } }),
  page(PageUrl.RptSalesByInvoice, [Permission.Reports_33], byInvoice, { data: { sales: true } }),
  page(PageUrl.RptPurchaseByInvoice, [Permission.Reports_34], byInvoice, { data: { sales: false } }),
  page(PageUrl.RptTax, [Permission.Reports_35], () =>
    import('./trade/tax-report.component').then((file) => file.TaxReportComponent),
  ),
  page(PageUrl.RptInvoiceProfit, [Permission.Reports_36], () =>
    import('./trade/invoice-profit-report.component').then((file) => file.InvoiceProfitReportComponent),
  ),
  page(PageUrl.RptInvoiceSummaryByContact, [Permission.Reports_37], () =>
    import('./trade/invoice-summary-by-contact-report.component').then(
      (file) => file.InvoiceSummaryByContactReportComponent,
    ),
  ),
  page(PageUrl.RptSalesBySalesman, [Permission.Reports_38], () =>
    import('./trade/sales-by-salesman-report.component').then((file) => file.SalesBySalesmanReportComponent),
  ),
  page(PageUrl.RptInventory, [Permission.Reports_41], () =>
    import('./products/inventory-report.component').then((file) => file.InventoryReportComponent),
  ),
  ...card(PageUrl.RptProductCard, Permission.Reports_42, () =>
    import('./products/product-card-report.component').then((file) => file.ProductCardReportComponent),
  ),
  page(PageUrl.RptBankTransactions, [Permission.Reports_51], ofHolder, { data: { kind: 'bank' } }),
  page(PageUrl.RptCashTransactions, [Permission.Reports_52], ofHolder, { data: { kind: 'cash' } }),
  page(PageUrl.RptPettyCashTransactions, [Permission.Reports_53], ofHolder, { data: { kind: 'pettyCash' } }),
  ...card(PageUrl.RptProjectCard, Permission.Reports_ProjectCard, () =>
    import('./other/project-card-report.component').then((file) => file.ProjectCardReportComponent),
  ),
  page(PageUrl.RptUsersLog, [Permission.Reports_UserLog], () =>
    import('./other/users-log-report.component').then((file) => file.UsersLogReportComponent),
  ),
];
