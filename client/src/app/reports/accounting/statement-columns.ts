import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { MainAccountType } from '@common/enums';
import { Permission } from '@common/permission';
import { ledgerReports } from '@common/rights';
import type { AccountBalanceNode } from '@common/statements';
import { Account } from '@core/models/account';
import { PageUrl } from '@core/page-url';
import { ItemsViewService } from '@shared/records/items-view.service';
import { type ReportColumn, ReportColumns } from '../frame/report-columns';
import type { ReportPage } from '../frame/report-page';

export const statementTree = { childrenField: 'children' };
export const statementGrid = { key: 'account.id', allowSort: false, allowFilter: false, showContextMenu: false };

/** The report that explains a figure which is no sum of lines, read from the year's start to `end`. */
export interface Explanation {
  address: string;
  right: Permission;
  end: Date;
}

export const stockAt = (end: Date): Explanation => ({
  address: PageUrl.RptInventory,
  right: Permission.Reports_41,
  end,
});

/**
 * The columns for the tree of a financial statement. Who may read ledgers gets from each account to its lines, those of
 * closing documents left out as in the statement; `carried` says whether what came before the start counts.
 */
export function statementColumns(
  page: ReportPage<any, any>,
  carried: boolean,
  explain: (account: AccountBalanceNode['account']) => Explanation | null,
): ReportColumn<AccountBalanceNode>[] {
  const views = inject(ItemsViewService);
  const router = inject(Router);
  const { businessUser, financialYear } = page;
  const column = new ReportColumns<AccountBalanceNode>(page.business);
  const open = ({ account }: AccountBalanceNode) => {
    const report = explain(account);
    if (report) {
      const queryParams = { project: page.project?.id, 'date-range': `${+financialYear.startDate}-${+report.end}` };
      void router.navigate([PageUrl.getAppUrl(financialYear, report.address)], { queryParams });
      return;
    }
    const scope = [page.start, page.end, new Account(account), page.project] as const;
    // What a closed year has given away of its result stands in the accounts of those who got it.
    const divided = carried && account.mainAccountType !== MainAccountType.Equity;
    views.showTransactions(businessUser, financialYear, ...scope, null, !carried, true, false, divided);
  };
  const isExplained = ({ account, children }: AccountBalanceNode): boolean =>
    !!explain(account) || children.some(isExplained);
  const opens = (row: AccountBalanceNode) => {
    const report = explain(row.account);
    if (report) return businessUser.hasPermission(report.right);
    // Lines alone don't come to a sum with such a figure.
    return row.account.id > 0 && !row.children.some(isExplained);
  };
  return [
    column.account('account.name', ({ account }) => account, { minWidth: 150 }),
    column.amount('totalBalance', 'Balance', { width: page.mobile ? 150 : 180 }),
    column.details(open, { opens, available: ledgerReports.some((right) => businessUser.hasPermission(right)) }),
  ];
}
