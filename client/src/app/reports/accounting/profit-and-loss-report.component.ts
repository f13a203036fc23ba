/*
 * Shows the accounts of a profit-and-loss statement as a tree, with the net result in a bar that
 * sticks to the bottom. `describe` hands the report page its functions: `read` fetches the
 * statement, `answered` opens the top accounts, and `rows` turns the same statement into the tree.
 * The bar takes `profitOrLoss` from `allData`, or 0 while there is no answer; a result of -500
 * appears as 500 under the caption and colours of a loss.
 */
import { Component } from '@angular/core';
import { AccountingMethod } from '@common/enums';
import { translator } from '@common/localization/translator';
import {
  type AccountBalanceNode,
  type ProfitAndLoss,
  profitAndLossRows,
  beginningInventoryRowId,
  endingInventoryRowId,
} from '@common/statements';
import { TranslatePipe } from '@core/localization/pipes';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { statementColumns, statementGrid, statementTree, stockAt } from './statement-columns';
import { StatementTotalComponent } from './statement-total.component';

/** The result of a period by its accounts, for the whole business or one project. */
@Component({
  selector: 'app-profit-and-loss-report',
  imports: [ReportComponent, StatementTotalComponent, TranslatePipe],
  template: `
    <app-report [page]="this">
      <ng-template #below>
        @let result = allData?.profitOrLoss ?? 0;
        <app-statement-total
          [class.loss]="result < 0"
          [amount]="result < 0 ? -result : result"
          [currency]="business.currency"
        >
          {{ (result < 0 ? 'Net-Loss' : 'Net-Profit') | translate }}
        </app-statement-total>
      </ng-template>
    </app-report>
  `,
  styles: `
    app-statement-total {
      --tone: var(--lg-green);
      --tint: var(--lg-green-tint);
      position: sticky;
      bottom: 0;
    }
    .loss {
      --tone: var(--lg-red);
      --tint: var(--lg-red-tint);
    }
  `,
})
export class ProfitAndLossReportComponent extends ReportPage<AccountBalanceNode, ProfitAndLoss> {
  /**
   * Ending inventory is explained by the stock at the period's end, beginning inventory by that of
   * the day before its start: for 1 May, day 0 of the month rolls back to 30 April. If the period
   * starts with the financial year, that day lies outside the year and the answer is null. This
   * must stay a field initializer, because `statementColumns` calls `inject`.
   */
  private readonly columns = statementColumns(this, false, ({ id }) => {
    if (id === endingInventoryRowId) return stockAt(this.end);
    const dayBefore = new Date(this.start.getFullYear(), this.start.getMonth(), this.start.getDate() - 1);
    return id === beginningInventoryRowId && dayBefore >= this.financialYear.startDate ? stockAt(dayBefore) : null;
  });

  protected describe(): ReportConfig<AccountBalanceNode, ProfitAndLoss> {
    const periodic = this.business.accountingMethod === AccountingMethod.Periodic;
    const asked = () => ({ ...this.period, expanded: this.expanded });
    return {
      title: 'Profit-And-Loss-Statement',
      filters: ['dates', 'project'],
      read: () => this.reportService.profitAnsLossStatement(...this.books, this.period),
      // An empty `expanded` counts as untouched, so the accounts at the top of the statement are
      // opened.
      answered: ({ accounts }) => {
        // Rows that somebody has opened stay so.
        if (!this.expanded.length) this.expanded = accounts.map(({ account }) => account.id);
      },
      rows: (statement) => profitAndLossRows(statement, periodic, (key) => translator().translate(key)),
      columns: () => this.columns,
      grid: statementGrid,
      tree: statementTree,
      file: 'profit-loss',
      tableId: 'profitAndLoss',
      // `asked()` is called at this moment, so the print gets the rows that are open now, which
      // `read` has no use for.
      print: (tableSetting) => this.printService.profitAndLoss(...this.books, { ...asked(), tableSetting }),
      excel: () => this.exportService.profitAndLoss(...this.books, asked()),
    };
  }
}
