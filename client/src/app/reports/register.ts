/*
 * Lists the reports once, so that the menu's groups and the routes cannot drift apart. Loading the
 * module also pushes the groups into `reportRegister`, the array exported by the report service.
 * `reports.routes.ts` turns each entry that has a loader into one route or two. The pages are
 * imported inside functions, so building the list loads none of them. A new report needs an entry
 * here and an item in the permission catalogue, as the spec compares the two.
 */
import type { Route } from '@angular/router';
import { Permission } from '@common/permission';
import { reportRegister } from '@core/api/report.service';
import { PageUrl } from '@core/page-url';

/**
 * One report, as the register holds it and the routes read it. Only `id` and `link` are required;
 * the others decide what routes come of it. Without `load` there is none, with `load` there is
 * one, and with `card` as well there are two.
 */
interface Report {
  /** The right that grants the report; `common/permission-catalogue.ts` names the report by it. */
  id: Permission;
  /**
   * The path of the route, and for a card also the start of a second path, `link/:id`. It must
   * differ from report to report, because the router takes the first route that matches.
   */
  link: string;
  /** Loads the report's page; missing where another area's routes have it. */
  load?: Route['loadComponent'];
  /** The data of the route, which tells apart two reports that are one page. */
  data?: Route['data'];
  /** Whether the report is a card, which answers without a record too, and lets one be chosen. */
  card?: true;
}

/**
 * Builds an entry from its parts in a fixed order, with the rarer ones gathered in `more`. Leaving
 * out `more` is fine, as spreading undefined adds nothing. Leaving out `load` stores undefined,
 * which the routes treat as having no page here; the entry for `Reports_39` is made that way and
 * still stands in the list.
 */
const report = (id: Permission, link: string, load?: Report['load'], more?: Pick<Report, 'data' | 'card'>): Report => ({
  id,
  link,
  load,
  ...more,
});

/**
 * Serves two reports, sales and purchases, from one component. They share the loader but not the
 * right, the link or the route's data: `sales` is true for `Reports_31` and false for
 * `Reports_32`, and the page reads it when it is created. As a function it starts the import only
 * when it is called; whichever report is opened second finds the module loaded already.
 */
const byProduct = () => import('./trade/by-product-report.component').then((file) => file.ByProductReportComponent);
/**
 * Shared in the same way by `Reports_33` for sales and `Reports_34` for purchases. An entry that
 * used it without `data` would open as purchases, since a missing `sales` counts as false.
 */
const byInvoice = () => import('./trade/by-invoice-report.component').then((file) => file.ByInvoiceReportComponent);
/**
 * One page for three reports, told apart by `kind` in the route's data: 'bank', 'cash' or
 * 'pettyCash'. Each entry that uses this loader has to give one of them.
 */
const ofHolder = () =>
  import('./other/holder-transactions-report.component').then((file) => file.HolderTransactionsReportComponent);

/** Every report, in the groups, columns and order in which the list of reports shows them. The routes follow from it. */
export const register: { name: MessageKey; column: 1 | 2; items: Report[] }[] = [
  {
    name: 'Financial',
    column: 1,
    items: [
      report(Permission.Reports_01, PageUrl.RptBalanceSheet, () =>
        import('./accounting/balance-sheet-report.component').then((file) => file.BalanceSheetReportComponent),
      ),
      report(Permission.Reports_02, PageUrl.RptProfitLoss, () =>
        import('./accounting/profit-and-loss-report.component').then((file) => file.ProfitAndLossReportComponent),
      ),
      report(Permission.Reports_03, PageUrl.RptCapital, () =>
        import('./accounting/capital-statement-report.component').then((file) => file.CapitalStatementReportComponent),
      ),
    ],
  },
  {
    name: 'Accounting',
    column: 1,
    items: [
      report(Permission.Reports_11, PageUrl.RptJournal, () =>
        import('./accounting/journal-report.component').then((file) => file.JournalReportComponent),
      ),
      report(Permission.Reports_12, PageUrl.RptLedger, () =>
        import('./accounting/ledger-report.component').then((file) => file.LedgerReportComponent),
      ),
      report(Permission.Reports_15, PageUrl.RptLedger2, () =>
        import('./accounting/ledger-by-periods-report.component').then((file) => file.LedgerByPeriodsReportComponent),
      ),
      report(Permission.Reports_13, PageUrl.RptTrialBalance, () =>
        import('./accounting/trial-balance-report.component').then((file) => file.TrialBalanceReportComponent),
      ),
      report(Permission.Reports_14, PageUrl.RptExploreAccounts, () =>
        import('./accounting/explore-accounts-report.component').then((file) => file.ExploreAccountsReportComponent),
      ),
      report(Permission.Reports_16, PageUrl.RptSubAccount, () =>
        import('./accounting/explore-sub-accounts-report.component').then(
          (file) => file.ExploreSubAccountsReportComponent,
        ),
      ),
      report(Permission.Reports_17, PageUrl.RptJournalAggregation, () =>
        import('./accounting/journal-aggregation-report.component').then(
          (file) => file.JournalAggregationReportComponent,
        ),
      ),
      report(Permission.Reports_18, PageUrl.RptLedgerAggregation, () =>
        import('./accounting/ledger-aggregation-report.component').then(
          (file) => file.LedgerAggregationReportComponent,
        ),
      ),
    ],
  },
  {
    name: 'Contacts',
    column: 1,
    items: [
      report(Permission.Reports_21, PageUrl.RptDebtorsCreditors, () =>
        import('./contacts/debtors-creditors-report.component').then((file) => file.DebtorsCreditorsReportComponent),
      ),
      report(
        Permission.Reports_22,
        PageUrl.RptContactCard,
        () => import('./contacts/contact-card-report.component').then((file) => file.ContactCardReportComponent),
        { card: true },
      ),
    ],
  },
  {
    name: 'Products-And-Services',
    column: 1,
    items: [
      report(Permission.Reports_41, PageUrl.RptInventory, () =>
        import('./products/inventory-report.component').then((file) => file.InventoryReportComponent),
      ),
      report(
        Permission.Reports_42,
        PageUrl.RptProductCard,
        () => import('./products/product-card-report.component').then((file) => file.ProductCardReportComponent),
        { card: true },
      ),
    ],
  },
  {
    name: 'Buy-And-Sell',
    column: 2,
    items: [
      report(Permission.Reports_31, PageUrl.RptSalesByProduct, byProduct, { data: { sales: true } }),
      report(Permission.Reports_32, PageUrl.RptPurchaseByProduct, byProduct, { data: { sales: false } }),
      report(Permission.Reports_33, PageUrl.RptSalesByInvoice, byInvoice, { data: { sales: true } }),
      report(Permission.Reports_34, PageUrl.RptPurchaseByInvoice, byInvoice, { data: { sales: false } }),
      report(Permission.Reports_35, PageUrl.RptTax, () =>
        import('./trade/tax-report.component').then((file) => file.TaxReportComponent),
      ),
      report(Permission.Reports_36, PageUrl.RptInvoiceProfit, () =>
        import('./trade/invoice-profit-report.component').then((file) => file.InvoiceProfitReportComponent),
      ),
      report(Permission.Reports_37, PageUrl.RptInvoiceSummaryByContact, () =>
        import('./trade/invoice-summary-by-contact-report.component').then(
          (file) => file.InvoiceSummaryByContactReportComponent,
        ),
      ),
      report(Permission.Reports_38, PageUrl.RptSalesBySalesman, () =>
        import('./trade/sales-by-salesman-report.component').then((file) => file.SalesBySalesmanReportComponent),
      ),
      report(Permission.Reports_39, PageUrl.RptInstallment),
    ],
  },
  {
    name: 'Banking',
    column: 2,
    items: [
      report(Permission.Reports_51, PageUrl.RptBankTransactions, ofHolder, { data: { kind: 'bank' } }),
      report(Permission.Reports_52, PageUrl.RptCashTransactions, ofHolder, { data: { kind: 'cash' } }),
      report(Permission.Reports_53, PageUrl.RptPettyCashTransactions, ofHolder, { data: { kind: 'pettyCash' } }),
    ],
  },
  {
    name: 'Other',
    column: 2,
    items: [
      report(
        Permission.Reports_ProjectCard,
        PageUrl.RptProjectCard,
        () => import('./other/project-card-report.component').then((file) => file.ProjectCardReportComponent),
        { card: true },
      ),
      report(Permission.Reports_UserLog, PageUrl.RptUsersLog, () =>
        import('./other/users-log-report.component').then((file) => file.UsersLogReportComponent),
      ),
    ],
  },
];

// Fills the array in place instead of replacing it, so code that already holds a reference sees
// the groups too. The spread adds the groups one by one; without it the whole list would become a
// single element. This happens when the module is first loaded, so whoever reads the array earlier
// finds these groups absent.
reportRegister.push(...register);
