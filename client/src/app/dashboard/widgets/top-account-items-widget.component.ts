/*
 * Divides the total of one main account type among its accounts and draws it as a doughnut. The
 * setting's mainAccountType runs through everything: read sends it with the request, show passes
 * it on to topAccounts, and the getter positive picks the colours by it. Total and points come
 * from the same call of topAccounts. The template judges them apart: a total below zero is left
 * out, while the chart depends on there being points.
 */
import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { MainAccountType } from '@common/enums';
import { PieChartComponent } from '@kit/charts/pie-chart.component';
import { StateComponent } from '@kit/layers/state.component';
import { CountBoxComponent } from '../frame/count-box.component';
import { type Point, topAccounts } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetTotalComponent } from '../frame/widget-total.component';
import { type AccountBalance, WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /**
   * Must be the type that the title speaks of, as nothing here derives one from the other.
   */
  mainAccountType: MainAccountType;
  /** The number of accounts that get a slice of their own. */
  count?: number;
}

/** Shows how the revenues or the expenses of a period divide among their accounts. */
@Component({
  selector: 'app-top-account-items-widget',
  imports: [CountBoxComponent, PieChartComponent, StateComponent, WidgetFrameComponent, WidgetTotalComponent],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <ng-template #body>
        @if (total >= 0) {
          <app-widget-total
            [amount]="total"
            [currency]="business.currency"
            [period]="period"
            [tone]="positive ? 'profit' : 'loss'"
          />
        }
        @if (chartData.length) {
          <lg-pie-chart
            doughnut
            [label]="setting.title!"
            [palette]="positive ? 'green' : 'soft'"
            [unit]="unit"
            [format]="money"
            [data]="chartData"
          />
        } @else {
          <lg-state text="Nothing-In-Period" />
        }
      </ng-template>
      <ng-template #settings><app-count-box [(value)]="draft.count" /></ng-template>
    </app-widget-frame>
  `,
})
export class TopAccountItemsWidgetComponent extends ReadingWidget<Settings, AccountBalance[]> {
  override readonly byPeriod = true;
  override readonly byProject = true;
  protected readonly defaults: Settings = { title: 'Expenses', mainAccountType: MainAccountType.Expenses };

  protected total = 0;
  protected chartData: Point[] = [];
  private readonly reads = inject(WidgetReads);

  /**
   * Revenue gets the profit tone and the green palette; any other type, such as expenses, gets the
   * loss tone and the soft one. As a getter it follows a change of the setting.
   */
  protected get positive(): boolean {
    return this.setting.mainAccountType === MainAccountType.Revenue;
  }

  protected read() {
    const { mainAccountType } = this.setting;
    // The type stands after the scope, so it would win over a field of that name in it.
    return this.reads.getTrialBalanceItems(...this.books, { ...this.scope, mainAccountType });
  }

  protected show(rows: AccountBalance[]): void {
    // Needs the type as well as the rows, since a row's balance has no sign and tells its side in
    // balanceType.
    const { total, points } = topAccounts(
      rows,
      this.setting.mainAccountType,
      this.setting.count,
      this.business.currency,
    );
    this.total = total;
    this.chartData = points;
  }
}
