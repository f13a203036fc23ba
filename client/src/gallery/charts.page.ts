/*
 * Draws pies, bars and lines from figures that are calculated, not random, so the charts look
 * alike on each visit. Both pies share one list, and both charts by date share another. The series
 * definitions decide which fields of that list are drawn and how.
 */
import { Component } from '@angular/core';
import '@common/localization/locale';
import { ChartComponent } from '@kit/charts/chart.component';
import { PieChartComponent } from '@kit/charts/pie-chart.component';
import type { ChartSeries } from '@kit/charts/plot';

@Component({
  imports: [ChartComponent, PieChartComponent],
  template: `
    <section>
      <h2>Ring and pie</h2>
      <div class="row">
        <lg-pie-chart label="Expenses" doughnut unit="ریال" style="width: 260px; height: 300px" [data]="shares" />
        <lg-pie-chart label="Sales" palette="green" style="width: 420px; height: 220px" [data]="shares" />
      </div>
    </section>
    <section>
      <h2>Bars and lines by months</h2>
      <lg-chart
        label="Quantity"
        argumentField="date"
        interval="month"
        zoom="select"
        showLegend
        [data]="days"
        [series]="stock"
      />
    </section>
    <section>
      <h2>Bars by days</h2>
      <lg-chart
        label="Sales"
        argumentField="date"
        interval="day"
        zoom="pan"
        unit="ریال"
        [data]="days"
        [series]="sales"
      />
    </section>
  `,
})
export default class ChartsPage {
  /**
   * The weights add up to 100 and so read as percentages: the first is 46 × 39,000,000 =
   * 1,794,000,000. One name contains tags, which shows how a chart treats markup in its labels.
   */
  protected readonly shares = ['حقوق و دستمزد', '<b>اجاره</b>', 'حمل و نقل', 'تبلیغات', 'سایر'].map((name, place) => ({
    name,
    amount: [46, 21, 15, 8, 10][place] * 39_000_000,
  }));
  /**
   * A day past the month's end rolls over in `Date`, so steps of two days run from 21 March to 14
   * November 2025. Amounts go below zero as well: place 0 gives -8 × 13,500,000 = -108,000,000,
   * place 1 gives 81 × 13,500,000.
   */
  protected readonly days = Array.from({ length: 120 }, (_, place) => ({
    date: new Date(2025, 2, 21 + place * 2),
    amount: (((place * 7919) % 90) - 8) * 13_500_000,
    in: (place * 31) % 17,
    out: (place * 17) % 13,
    balance: 60 + place + ((place * 53) % 40),
  }));
  protected readonly sales: ChartSeries[] = [{ name: 'Sales', valueField: 'amount', color: '#53b700' }];
  /**
   * The last two series read the same `balance`; they differ in whether the least or the greatest
   * value of a month is taken.
   */
  protected readonly stock: ChartSeries[] = [
    { name: 'In', valueField: 'in', color: '#1ab394' },
    { name: 'Out', valueField: 'out', color: '#ed5565' },
    { name: 'Total-Least', valueField: 'balance', type: 'spline', aggregate: 'min', color: '#f8ac59' },
    { name: 'Total-Greatest', valueField: 'balance', type: 'spline', aggregate: 'max' },
  ];
}
