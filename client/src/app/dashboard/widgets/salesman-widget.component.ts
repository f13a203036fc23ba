import { Component, inject } from '@angular/core';
import type { SalesmanSum } from '@common/calls/dashboard';
import type { WidgetSettings } from '@common/dashboard';
import { ChartComponent } from '@kit/charts/chart.component';
import type { ChartSeries } from '@kit/charts/plot';
import { StateComponent } from '@kit/layers/state.component';
import { CountBoxComponent } from '../frame/count-box.component';
import { type Point, withOther } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /** The number of salesmen who get a bar of their own. */
  count?: number;
  color?: string;
}

/** Shows what each salesman sold in a period. */
@Component({
  selector: 'app-salesman-widget',
  imports: [ChartComponent, CountBoxComponent, StateComponent, WidgetFrameComponent],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <ng-template #body>
        @if (chartData.length) {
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

  protected series: ChartSeries[] = [];
  protected chartData: Point[] = [];
  private readonly reads = inject(WidgetReads);

  protected read() {
    const { start, end } = this.period;
    return this.reads.getSalesBySalesmanSummary(...this.books, { start, end });
  }

  protected show(rows: SalesmanSum[]): void {
    const points = rows.map(({ salesman: { name }, sum }) => ({ name, amount: sum }));
    this.chartData = withOther(points, this.setting.count, this.business.currency);
    this.series = [{ name: 'Amount', valueField: 'amount', color: this.setting.color }];
  }
}
