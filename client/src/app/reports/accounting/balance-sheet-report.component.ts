/*
 * Reads a balance sheet for the chosen period and lays it out as two halves, the assets against
 * the liabilities with the equity. `describe` tells the base page how to read, print and export;
 * each answer goes through `arrange`, which fills `halves` and `others` for the template. The
 * totals and the warning about unbalanced documents are worked out from these two fields. Which
 * rows are open is kept in each side, so that it survives a new answer and reaches the printed and
 * exported sheet.
 */
import { Component } from '@angular/core';
import { AccountingMethod, AccountType } from '@common/enums';
import { currencyPrecision } from '@common/localization/currency-precision';
import { translator } from '@common/localization/translator';
import { sum } from '@common/money';
import { Permission } from '@common/permission';
import { type AccountBalanceNode, type BalanceSheet, balanceSheetRows, resultRowId } from '@common/statements';
import { PageUrl } from '@core/page-url';
import { TranslatePipe } from '@core/localization/pipes';
import { ReportGridComponent } from '../frame/report-grid.component';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { type Explanation, statementColumns, statementGrid, statementTree, stockAt } from './statement-columns';
import { StatementTotalComponent } from './statement-total.component';
import { UnbalancedDocumentsComponent } from './unbalanced-documents.component';

/** The assets, the liabilities or the equity: a tree with one root. */
interface Side {
  name: MessageKey;
  /**
   * Holds the root alone, as `totalOf` looks at the first row only.
   */
  rows: AccountBalanceNode[];
  /**
   * The ids of the open rows, written back by the grid as the user opens and closes them.
   */
  expanded: number[];
}

/**
 * The balance sheet: what the business has against what it owes and its owners hold, with the result carried into the
 * equity.
 */
@Component({
  selector: 'app-balance-sheet-report',
  imports: [ReportComponent, ReportGridComponent, StatementTotalComponent, TranslatePipe, UnbalancedDocumentsComponent],
  template: `
    <app-report [page]="this">
      <ng-template #above>
        @if (unbalanced) {
          <app-unbalanced-documents [page]="this" />
        }
      </ng-template>
      <ng-template #body>
        @if (halves.length) {
          <div class="halves">
            @if (others.length) {
              <div class="others">
                <p>{{ 'Accounts-Beside-Sheet' | translate }}</p>
                <app-report-grid
                  label="OtherAccounts"
                  [dataSource]="others"
                  [columns]="columns"
                  [settings]="settings"
                  [tree]="tree"
                  [showHeads]="false"
                />
              </div>
            }
            <app-statement-total [amount]="totalOf(halves[0])" [currency]="business.currency">{{
              'Assets' | translate
            }}</app-statement-total>
            <app-statement-total [amount]="totalOf(halves[1])" [currency]="business.currency">
              {{ 'Liabilities' | translate }} + {{ 'Equity' | translate }}
            </app-statement-total>
            @for (half of halves; track $index) {
              <div>
                @for (side of half; track side.name) {
                  <app-report-grid
                    [class]="side.name"
                    [label]="side.name"
                    [dataSource]="side.rows"
                    [columns]="columns"
                    [settings]="settings"
                    [tree]="tree"
                    [showHeads]="false"
                    [(expanded)]="side.expanded"
                  />
                }
              </div>
            }
          </div>
        }
      </ng-template>
    </app-report>
  `,
  styles: `
    .halves {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      align-items: start;
      gap: 12px var(--lg-pad);
      padding: 12px var(--lg-pad) var(--lg-pad);
      overflow-y: auto;
      @media (width < 768px) {
        flex: none;
        grid-template-columns: minmax(0, 1fr);
        padding-inline: 0;
      }
    }
    app-report-grid {
      border-top: 1px solid var(--lg-line);
      border-inline-start: 3px solid var(--lg-green);
    }
    .others {
      grid-column: 1 / -1;
      app-report-grid {
        border-inline-start-color: var(--lg-orange);
      }
      p {
        margin-block: 0 var(--lg-gap);
        @media (width < 768px) {
          padding-inline: var(--lg-pad);
        }
      }
    }
    .Liabilities {
      border-inline-start-color: var(--lg-red);
    }
    .Equity {
      margin-top: var(--lg-pad);
      border-inline-start-color: var(--lg-blue);
    }
  `,
})
export class BalanceSheetReportComponent extends ReportPage<AccountBalanceNode, BalanceSheet> {
  /**
   * The assets come first, then the liabilities with the equity; the template and `unbalanced`
   * rely on this order. Empty until the first answer, and the body stays blank so long.
   */
  protected halves: Side[][] = [];
  /**
   * Accounts shown above the two halves. They are in neither total, but `unbalanced` counts them.
   */
  protected others: AccountBalanceNode[] = [];
  protected readonly columns = statementColumns(this, true, (account) => this.explain(account));
  protected readonly settings = statementGrid;
  protected readonly tree = statementTree;
  override project = null;

  protected describe(): ReportConfig<AccountBalanceNode, BalanceSheet> {
    // A function, so that each print or export takes the rows open at that moment. Open rows [1,
    // 11], [2] and [3] of the three sides become [1, 11, 2, 3].
    const asked = () => ({ ...this.period, expanded: this.halves.flat().flatMap((side) => side.expanded) });
    return {
      title: 'Balance-Sheet',
      filters: ['dates'],
      balances: true,
      // Reads without the open rows: they matter only to the outputs below.
      read: () => this.reportService.balanceSheet(...this.books, this.period),
      answered: (sheet) => this.arrange(sheet),
      own: ['halves'],
      file: 'balance-sheet',
      tableId: 'balanceSheet',
      print: (tableSetting) => this.printService.balanceSheet(...this.books, { ...asked(), tableSetting }),
      excel: () => this.exportService.balanceSheet(...this.books, asked()),
    };
  }

  /** Explains a figure that is no sum of lines: periodic books have the inventory at what the stock is worth. */
  private explain({ id, accountType }: AccountBalanceNode['account']): Explanation | null {
    // The result row leads to the profit and loss report, whatever the accounting method.
    if (id === resultRowId) return { address: PageUrl.RptProfitLoss, right: Permission.Reports_02, end: this.end };
    const periodic = this.business.accountingMethod === AccountingMethod.Periodic;
    return periodic && accountType === AccountType.Inventory ? stockAt(this.end) : null;
  }

  /**
   * Adds the roots only, without going down to their children: liabilities of 300 and equity of
   * 700 make 1000.
   */
  protected totalOf(half: Side[]): number {
    return half.reduce((sum, { rows: [root] }) => sum + root.totalBalance, 0);
  }

  /** Whether there are documents for which the sides differ. */
  protected get unbalanced(): boolean {
    // Without halves there are no two totals to compare.
    if (!this.halves.length) return false;
    const [one, other] = this.halves.map((half) => this.totalOf(half));
    const beside = this.others.map(({ totalBalance }) => totalBalance);
    // Assets of 1000 against 950 leave 50, so the sides differ, unless the accounts beside the
    // sheet add up to -50.
    return sum([one, -other, ...beside], currencyPrecision(this.business.currency)) !== 0;
  }

  private arrange(sheet: BalanceSheet): void {
    const roots = balanceSheetRows(sheet, (key) => translator().translate(key));
    // Taken before `halves` is replaced below, or the open rows would be lost. Flattened, it has
    // the same order as the names.
    const before = this.halves.flat();
    // `place` is the index into the accounts, the rows and the former sides alike, so the names
    // must keep this order.
    const [assets, ...others] = (['Assets', 'Liabilities', 'Equity'] as const).map((name, place): Side => {
      const root = sheet.accounts[place];
      // At first the root and its direct children are open: root 1 with children 11 and 12 gives
      // [1, 11, 12]. Later the user's choice stands, even an empty one, which `??` lets through.
      const expanded = before[place]?.expanded ?? [root, ...root.children].map(({ account }) => account.id);
      return { name, rows: [roots[place]], expanded };
    });
    this.halves = [[assets], others];
    this.others = sheet.others ?? [];
  }
}
