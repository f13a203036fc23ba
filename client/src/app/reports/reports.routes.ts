import type { Routes } from '@angular/router';
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { cardsRoutes } from './cards.routes';

export const reportsRoutes: Routes = [
  page(PageUrl.Reports, null, () => import('./menu/reports-menu.component').then((file) => file.ReportsMenuComponent)),
  page(PageUrl.RptBalanceSheet, [Permission.Reports_01], () =>
    import('./accounting/balance-sheet-report.component').then((file) => file.BalanceSheetReportComponent),
  ),
  page(PageUrl.RptProfitLoss, [Permission.Reports_02], () =>
    import('./accounting/profit-and-loss-report.component').then((file) => file.ProfitAndLossReportComponent),
  ),
  page(PageUrl.RptCapital, [Permission.Reports_03], () =>
    import('./accounting/capital-statement-report.component').then((file) => file.CapitalStatementReportComponent),
  ),
  page(PageUrl.RptJournal, [Permission.Reports_11], () =>
    import('./accounting/journal-report.component').then((file) => file.JournalReportComponent),
  ),
  page(PageUrl.RptLedger, [Permission.Reports_12], () =>
    import('./accounting/ledger-report.component').then((file) => file.LedgerReportComponent),
  ),
  page(PageUrl.RptTrialBalance, [Permission.Reports_13], () =>
    import('./accounting/trial-balance-report.component').then((file) => file.TrialBalanceReportComponent),
  ),
  page(PageUrl.RptExploreAccounts, [Permission.Reports_14], () =>
    import('./accounting/explore-accounts-report.component').then((file) => file.ExploreAccountsReportComponent),
  ),
  page(PageUrl.RptLedger2, [Permission.Reports_15], () =>
    import('./accounting/ledger-by-periods-report.component').then((file) => file.LedgerByPeriodsReportComponent),
  ),
  page(PageUrl.RptSubAccount, [Permission.Reports_16], () =>
    import('./accounting/explore-sub-accounts-report.component').then((file) => file.ExploreSubAccountsReportComponent),
  ),
  page(PageUrl.RptJournalAggregation, [Permission.Reports_17], () =>
    import('./accounting/journal-aggregation-report.component').then((file) => file.JournalAggregationReportComponent),
  ),
  page(PageUrl.RptLedgerAggregation, [Permission.Reports_18], () =>
    import('./accounting/ledger-aggregation-report.component').then((file) => file.LedgerAggregationReportComponent),
  ),
  ...cardsRoutes,
];
