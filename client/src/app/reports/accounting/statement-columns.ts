import { inject } from '@angular/core';
import { ledgerReports } from '@common/rights';
import type { AccountBalanceNode } from '@common/statements';
import { Account } from '@core/models/account';
import { ItemsViewService } from '@shared/records/items-view.service';
import { type ReportColumn, ReportColumns } from '../frame/report-columns';
import type { ReportPage } from '../frame/report-page';

export const statementTree = { childrenField: 'children' };
export const statementGrid = { key: 'account.id', allowSort: false, allowFilter: false, showContextMenu: false };

/**
 * The tree of a financial statement. Who may read ledgers gets from each account to its lines, those of closing
 * documents left out as in the statement; `carried` says whether what came before the start counts.
 */
export function statementColumns(page: ReportPage<any, any>, carried: boolean): ReportColumn<AccountBalanceNode>[] {
  const views = inject(ItemsViewService);
  const { businessUser, financialYear } = page;
  const column = new ReportColumns<AccountBalanceNode>(page.business);
  const showTransactions = ({ account }: AccountBalanceNode) => {
    const scope = [page.start, page.end, new Account(account), page.project] as const;
    views.showTransactions(businessUser, financialYear, ...scope, null, !carried, true, false, false);
  };
  return [
    column.account('account.name', ({ account }) => account, { minWidth: 150 }),
    column.amount('totalBalance', 'Balance', { width: page.mobile ? 150 : 180 }),
    column.details(showTransactions, {
      opens: ({ account }) => account.id > 0,
      available: ledgerReports.some((right) => businessUser.hasPermission(right)),
    }),
  ];
}
