import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { InvoiceType, type MainAccountType } from '@common/enums';
import { InvoiceService } from '@core/api/invoice.service';
import type { DayBalance } from '@core/models/day-balance';
import { ChartComponent } from '@kit/charts/chart.component';
import type { ChartSeries } from '@kit/charts/plot';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { StateComponent } from '@kit/layers/state.component';
import { namedDays, sumOf } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetTotalComponent } from '../frame/widget-total.component';
import { WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /** Sales or purchase invoices; else a group of accounts, whose numbers are others. */
  type: InvoiceType.Sales | InvoiceType.Bill | MainAccountType;
  color?: string;
}

/** With the format that names a bar; days stand on an axis of dates. */
const aggregations = [
  { text: 'Aggregate-Day', format: '' },
  { text: 'Aggregate-Month', format: 'monthandyear' },
  { text: 'Aggregate-Quarter', format: 'QQQQ y' },
];

/** Sales, purchases, revenues or expenses over the whole year. */
@Component({
  selector: 'app-balance-chart-widget',
  imports: [ChartComponent, MenuButtonComponent, StateComponent, WidgetFrameComponent, WidgetTotalComponent],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <lg-menu-button arrow [text]="aggregation.text" [items]="items" />
      <ng-template #body>
        @if (total >= 0) {
          <app-widget-total [amount]="total" [currency]="business.currency" [period]="period" />
        }
        @if (points.length) {
          <lg-chart
            argumentField="date"
            zoom="pan"
            [label]="setting.title!"
            [interval]="aggregation.format ? null : 'day'"
            [unit]="unit"
            [format]="money"
            [series]="series"
            [data]="points"
          />
        } @else {
          <lg-state text="Nothing-In-Period" />
        }
      </ng-template>
    </app-widget-frame>
  `,
})
export class BalanceChartWidgetComponent extends ReadingWidget<Settings, DayBalance[]> {
  override readonly byProject = true;
  protected readonly defaults: Settings = { title: 'Sales-Chart', type: InvoiceType.Sales };
  protected readonly items: MenuItem[] = aggregations.map((one) => ({
    text: one.text,
    action: () => this.aggregate(one),
  }));

  protected aggregation = aggregations[1];
  protected total = 0;
  protected series: ChartSeries[] = [];
  protected points: { date: Date | string; balance: number }[] = [];
  private days: DayBalance[] = [];
  private readonly invoiceService = inject(InvoiceService);
  private readonly reads = inject(WidgetReads);

  protected read() {
    const { type } = this.setting;
    return type === InvoiceType.Sales || type === InvoiceType.Bill
      ? this.invoiceService.getBalanceByDay(...this.books, type, ...this.scope)
      : this.reads.getBalanceByDay(this.books, type, this.scope);
  }

  protected show(days: DayBalance[] | null): void {
    this.days = days ?? [];
    this.total = sumOf(
      this.days.map(({ balance }) => ({ amount: balance })),
      this.business.currency,
    );
    this.series = [{ name: 'Amount', valueField: 'balance', color: this.setting.color }];
    this.aggregate(this.aggregation);
  }

  private aggregate(aggregation: (typeof aggregations)[number]): void {
    this.aggregation = aggregation;
    this.points = aggregation.format ? namedDays(this.days, aggregation.format) : this.days;
  }
}
