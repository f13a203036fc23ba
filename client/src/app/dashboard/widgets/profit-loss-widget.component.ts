/*
 * Turns a profit and loss statement into one net figure and a list of bars for the sums behind it.
 * The read method asks the report service for the statement of the present books and scope, and
 * show turns the answer into profit, max and bars, which the template draws. Amounts keep their
 * signs in these fields; the template takes the sign off where it shows the net result and where
 * it measures a bar. Under periodic accounting a bar for the change in stock joins the four
 * others.
 */
import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { AccountingMethod, MainAccountType } from '@common/enums';
import type { ProfitAndLoss } from '@common/statements';
import { ReportService } from '@core/api/report.service';
import { TranslatePipe } from '@core/localization/pipes';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { HorizontalBarChartComponent } from '../frame/horizontal-bar-chart.component';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetTotalComponent } from '../frame/widget-total.component';

/** Shows the result of a period, and the sums that add up to it. */
@Component({
  selector: 'app-profit-loss-widget',
  imports: [
    CurrencyAmountComponent,
    HorizontalBarChartComponent,
    TranslatePipe,
    WidgetFrameComponent,
    WidgetTotalComponent,
  ],
  template: `
    <app-widget-frame heading="Profit-Loss" [widget]="this">
      <ng-template #body>
        @let lost = profit < 0;
        <app-widget-total
          [amount]="lost ? -profit : profit"
          [currency]="business.currency"
          [period]="period"
          [tone]="lost ? 'loss' : 'profit'"
          [icon]="lost ? 'arrowdown' : 'arrowup'"
          [caption]="lost ? 'Net-Loss' : 'Net-Profit'"
        />
        @for (bar of bars; track bar.caption) {
          <div class="bar">
            <span>{{ bar.caption | translate }}</span>
            <app-currency-amount class="lg-num" negativeClass="" [amount]="bar.amount" [currency]="business.currency" />
            <app-horizontal-bar-chart [max]="max" [value]="abs(bar.amount)" [color2]="bar.color" />
          </div>
        }
      </ng-template>
    </app-widget-frame>
  `,
  styles: `
    .bar {
      display: grid;
      grid-template-columns: 1fr auto;
      gap: 6px;
      margin-block: auto;
      padding-top: var(--lg-gap);
    }
    app-currency-amount {
      min-width: 9em;
      font-weight: 500;
    }
    app-horizontal-bar-chart {
      grid-column: 1 / 3;
    }
  `,
})
export class ProfitLossWidgetComponent extends ReadingWidget<WidgetSettings, ProfitAndLoss> {
  override readonly byPeriod = true;
  override readonly byProject = true;
  protected readonly defaults = {};

  /**
   * Keeps its sign: -250 is shown as 250 with the loss tone and the caption Net-Loss, while 0
   * counts as a profit.
   */
  protected profit = 0;
  /** The amount of the statement's largest group, also among those without a bar. */
  protected max = 0;
  /** The bars, whose amounts have the signs of the statement. */
  protected bars: { caption: Message; amount: number; color: string }[] = [];
  /**
   * A template reaches the members of its component but not globals such as Math.
   */
  protected readonly abs = Math.abs;
  private readonly reportService = inject(ReportService);

  protected read() {
    return this.reportService.profitAnsLossStatement(...this.books, this.scope);
  }

  protected show({ accounts, profitOrLoss, ...stock }: ProfitAndLoss): void {
    // Should two accounts have the same main type, the balance of the later one stands.
    const totals = new Map(accounts.map(({ account, totalBalance }) => [account.mainAccountType, totalBalance]));
    // A type that the statement lacks still gets its bar, with the amount 0.
    const bar = (type: MainAccountType, caption: Message, color: string) => ({
      caption,
      color,
      amount: totals.get(type) ?? 0,
    });
    const periodic = this.business.accountingMethod === AccountingMethod.Periodic;
    // With 500 at the beginning, 300 at the end and an adjustment of -20 this gives 300 - 500 - 20
    // = -220. Under other methods the 0 leaves max as it is.
    const stockChange = periodic
      ? stock.endingInventory - stock.beginningInventory + stock.inventoryAdjustment.totalBalance
      : 0;
    this.profit = profitOrLoss;
    // Bars are measured without their signs, so the scale is too: balances of 900 and -1200 give
    // 1200.
    this.max = Math.max(0, ...[...totals.values(), stockChange].map(Math.abs));
    // The template tracks the bars by caption, so no two of them may share one.
    this.bars = [
      bar(MainAccountType.Sales, 'Sales', '#2ca01c'),
      bar(MainAccountType.PurchaseOrCostOfGoodsSold, periodic ? 'Purchase' : 'CostOfGoodsSold', '#FF8000'),
      bar(MainAccountType.Revenue, 'Revenues', '#7cd200'),
      bar(MainAccountType.Expenses, 'Expenses', '#F95700'),
      ...(periodic ? [{ caption: 'Stock-Change' as const, amount: stockChange, color: '#1db2f5' }] : []),
    ];
  }
}
