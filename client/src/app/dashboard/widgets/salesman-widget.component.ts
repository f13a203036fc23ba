/*
 * Charts the sales of a period by salesman, with their total above. The read method asks
 * WidgetReads for one sum per row, and show derives the total, the points and the series from the
 * same rows, so the three belong together. The total covers all rows, also those that get no bar
 * of their own. Without points the template shows a notice in place of both total and chart.
 */
import { Component, inject } from '@angular/core';
import type { SalesmanSum } from '@common/calls/dashboard';
import type { WidgetSettings } from '@common/dashboard';
import { currencyPrecision } from '@common/localization/currency-precision';
import { sum } from '@common/money';
import { ChartComponent } from '@kit/charts/chart.component';
import type { ChartSeries } from '@kit/charts/plot';
import { StateComponent } from '@kit/layers/state.component';
import { CountBoxComponent } from '../frame/count-box.component';
import { type Point, withOther } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetTotalComponent } from '../frame/widget-total.component';
import { WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /** The number of salesmen who get a bar of their own. */
  count?: number;
  /**
   * Goes to the series as it is; the defaults set none.
   */
  color?: string;
}

/** Shows what each salesman sold in a period. */
@Component({
  selector: 'app-salesman-widget',
  imports: [ChartComponent, CountBoxComponent, StateComponent, WidgetFrameComponent, WidgetTotalComponent],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <ng-template #body>
        @if (chartData.length) {
          <app-widget-total
            basis="Invoice-Totals-Less-Returns"
            [amount]="total"
            [currency]="business.currency"
            [period]="period"
          />
          <lg-chart
            argumentField="name"
            zoom="pan"
            [label]="setting.title!"
            [unit]="unit"
            [format]="money"
            [series]="series"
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
export class SalesmanWidgetComponent extends ReadingWidget<Settings, SalesmanSum[]> {
  override readonly byPeriod = true;
  protected readonly defaults: Settings = { title: 'Sales-By-Salesman' };

  protected total = 0;
  protected series: ChartSeries[] = [];
  protected chartData: Point[] = [];
  private readonly reads = inject(WidgetReads);

  /**
   * Hands over just the two ends of the period, whatever else the period holds.
   */
  protected read() {
    const { start, end } = this.period;
    return this.reads.getSalesBySalesmanSummary(...this.books, { start, end });
  }

  protected show(rows: SalesmanSum[]): void {
    // Added up from the rows themselves and not from the points, with the precision of the
    // business's currency.
    this.total = sum(
      rows.map((row) => row.sum),
      currencyPrecision(this.business.currency),
    );
    // The chart finds its values by these keys: name is its argumentField, and amount is the
    // valueField of the series below. A renamed key has to change in both places.
    const points = rows.map(({ salesman: { name }, sum: amount }) => ({ name, amount }));
    this.chartData = withOther(points, this.setting.count, this.business.currency);
    // Built anew with each answer, so that a changed colour setting is taken up.
    this.series = [{ name: 'Amount', valueField: 'amount', color: this.setting.color }];
  }
}
