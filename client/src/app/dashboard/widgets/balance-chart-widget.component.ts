/*
 * Draws daily balances as a chart with a step of days, months or quarters, and their sum above it.
 * The setting decides whether the days come from invoices or from a group of accounts; both
 * sources give the same shape, so the rest of the code does not tell them apart. show() keeps the
 * days as they were read, and aggregate() derives the points from them, so another step can be
 * picked from the menu without a new request. The step is not part of the setting and starts as
 * months.
 */
import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { InvoiceType, type MainAccountType } from '@common/enums';
import { getFullYearLocal } from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import { InvoiceService } from '@core/api/invoice.service';
import type { DayBalance } from '@core/models/day-balance';
import type { HintLine } from '@kit/charts/chart-canvas.directive';
import { ChartComponent, type ChartPoint } from '@kit/charts/chart.component';
import type { ChartSeries } from '@kit/charts/plot';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { StateComponent } from '@kit/layers/state.component';
import { sumOf } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetTotalComponent } from '../frame/widget-total.component';
import { WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /** The subject of the chart: sales or purchase invoices; else a group of accounts, whose numbers are others. */
  type: InvoiceType.Sales | InvoiceType.Bill | MainAccountType;
  color?: string;
}

/**
 * The steps of the chart. Days stand on an axis of dates; the others are joined by their name, which within one year
 * does without it.
 */
const aggregations: { text: MessageKey; format: string; short: string }[] = [
  { text: 'Aggregate-Day', format: 'mediumdate', short: '' },
  { text: 'Aggregate-Month', format: 'monthandyear', short: 'MMMM' },
  { text: 'Aggregate-Quarter', format: 'QQQQ y', short: 'QQQQ' },
];

/**
 * As a type guard it also tells the compiler, in read(), that any other value is a group of
 * accounts. It works because the numbers of the two enums do not meet.
 */
const isInvoice = (type: Settings['type']): type is InvoiceType.Sales | InvoiceType.Bill =>
  type === InvoiceType.Sales || type === InvoiceType.Bill;

/**
 * A day with the label of the step it falls in. Days with the same name belong to the same bar.
 */
type Bar = DayBalance & { name: string };

/** A chart of sales, purchases, revenues or expenses over the whole year. */
@Component({
  selector: 'app-balance-chart-widget',
  imports: [ChartComponent, MenuButtonComponent, StateComponent, WidgetFrameComponent, WidgetTotalComponent],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <lg-menu-button arrow [text]="aggregation.text" [items]="items" />
      <ng-template #body>
        @if (total >= 0) {
          <app-widget-total
            [basis]="ofInvoices ? 'Invoice-Totals-With-Tax' : ''"
            [amount]="total"
            [currency]="business.currency"
            [period]="period"
          />
        }
        @if (points.length) {
          <lg-chart
            zoom="pan"
            [label]="setting.title!"
            [argumentField]="aggregation.short ? 'name' : 'date'"
            [interval]="aggregation.short ? null : 'day'"
            [tooltip]="tooltip"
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

  /**
   * Must stand before items, whose initial value calls choices() and compares with this field to
   * set the check mark.
   */
  protected aggregation = aggregations[1];
  protected items = this.choices();
  /**
   * The template leaves the total out when it is below zero.
   */
  protected total = 0;
  protected series: ChartSeries[] = [];
  protected points: Bar[] = [];
  /**
   * The days as last read, from which every change of step starts.
   */
  private days: DayBalance[] = [];
  private readonly invoiceService = inject(InvoiceService);
  private readonly reads = inject(WidgetReads);

  /**
   * The heading uses the long format, with the year even where the axis leaves it out. The first
   * row is enough for that, as all rows of a bar lie in the same step; a point without rows keeps
   * the text of the axis.
   */
  protected readonly tooltip = ({ rows, argumentText, valueText }: ChartPoint<Bar>): HintLine[] => [
    { bold: rows.length > 0 ? translator().formatDate(rows[0].date, this.aggregation.format) : argumentText },
    valueText,
  ];

  protected get ofInvoices(): boolean {
    return isInvoice(this.setting.type);
  }

  protected read() {
    const { type } = this.setting;
    return isInvoice(type)
      ? this.invoiceService.getBalanceByDay(...this.books, type, this.scope)
      : this.reads.getBalanceByDay(...this.books, { ...this.scope, mainAccountType: type });
  }

  protected show(days: DayBalance[]): void {
    this.days = days;
    // sumOf() takes its figures under the name amount, so the balances are renamed for it.
    this.total = sumOf(
      this.days.map(({ balance }) => ({ amount: balance })),
      this.business.currency,
    );
    this.series = [{ name: 'Amount', valueField: 'balance', color: this.setting.color }];
    // Builds the points with the step that is in use, so new data does not throw the member's
    // choice back to months.
    this.aggregate(this.aggregation);
  }

  private choices(): MenuItem[] {
    // The check mark is found by identity, so the current step must be one of the objects in the
    // table, not a copy. It is fixed when the items are made, which is why aggregate() makes them
    // anew.
    return aggregations.map((one) => ({
      text: one.text,
      checked: one === this.aggregation,
      action: () => this.aggregate(one),
    }));
  }

  private aggregate(aggregation: (typeof aggregations)[number]): void {
    this.aggregation = aggregation;
    this.items = this.choices();
    // The year is that of the local calendar, which need not turn on the first of January.
    const inOneYear = getFullYearLocal(this.period.start) === getFullYearLocal(this.period.end);
    // Inside one year the month alone is a clear name. Over two years the long format is needed,
    // or the same month of both years would fall into one bar. For days the short format is empty,
    // so the long one is used in either case.
    const format = (inOneYear && aggregation.short) || aggregation.format;
    // There is still one point for each day; nothing is added up here. Thirty days of a month just
    // get the same name, by which the chart joins them.
    this.points = this.days.map((day) => ({ ...day, name: translator().formatDate(day.date, format) }));
  }
}
