/*
 * Ranks products in a pie chart, either sold or bought ones, by amount or by quantity. The two
 * switches in the settings steer both ends: read picks the call and the measure by them, and the
 * template picks the value field, the number format and the palette. The rows are kept as they
 * come and merely cut to the count, so their order is that of the answer.
 */
import { Component, inject } from '@angular/core';
import type { LeadingProduct } from '@common/calls/dashboard';
import type { WidgetSettings } from '@common/dashboard';
import { translator } from '@common/localization/translator';
import type { HintLine } from '@kit/charts/chart-canvas.directive';
import { PieChartComponent, type Slice } from '@kit/charts/pie-chart.component';
import { StateComponent } from '@kit/layers/state.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { CountBoxComponent } from '../frame/count-box.component';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetReads } from './widget-reads.service';

interface Settings extends WidgetSettings {
  /**
   * Picks the call and the palette. The settings form offers no field for it, so it stays as the
   * widget was set up.
   */
  sales: boolean;
  /**
   * Is sent with the request and also picks the field that is drawn, so rows read by one measure
   * are not meant to be shown by the other.
   */
  byAmount: boolean;
  /**
   * Without a count all rows are shown, as slice then runs to the end.
   */
  count?: number;
}

/** Lists the products that were sold or bought most in a period. */
@Component({
  selector: 'app-top-sales-widget',
  imports: [
    CountBoxComponent,
    LocalizeSelectBoxDirective,
    PieChartComponent,
    SelectBoxComponent,
    StateComponent,
    WidgetFrameComponent,
  ],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <ng-template #body>
        @if (chartData.length) {
          <lg-pie-chart
            leading
            argumentField="product.name"
            [valueField]="setting.byAmount ? 'netAmount' : 'netQuantity'"
            [label]="setting.title!"
            [palette]="setting.sales ? 'green' : 'soft'"
            [format]="setting.byAmount ? money : '#,##0.####'"
            [tooltip]="tooltip"
            [data]="chartData"
          />
        } @else {
          <lg-state text="Nothing-In-Period" />
        }
      </ng-template>
      <ng-template #settings>
        <app-count-box [(value)]="draft.count" />
        <lg-select-box
          label="Type"
          required
          appLocalizeSelectBox
          [items]="['Amount', 'Quantity']"
          [value]="draft.byAmount ? 'Amount' : 'Quantity'"
          (valueChange)="draft.byAmount = $event !== 'Quantity'"
        />
      </ng-template>
    </app-widget-frame>
  `,
})
export class TopSalesWidgetComponent extends ReadingWidget<Settings, LeadingProduct[]> {
  override readonly byPeriod = true;
  override readonly byProject = true;
  protected readonly defaults: Settings = { title: 'Top-Sales', sales: true, byAmount: true };

  protected chartData: LeadingProduct[] = [];
  private readonly reads = inject(WidgetReads);

  /**
   * An arrow function, so that this remains the widget when the chart calls it. By quantity, a
   * value text of 12 and the main unit kg give "12 kg"; by amount the widget's own unit follows
   * the number.
   */
  protected readonly tooltip = ({ name, valueText, data }: Slice<LeadingProduct>): HintLine[] => [
    { bold: name },
    `${valueText} ${this.setting.byAmount ? this.unit : translator().convertDigits(data.product.mainUnit)}`,
  ];

  protected read() {
    const { sales, byAmount } = this.setting;
    // The function is called apart from its service, so both calls must work without this.
    const read = this.reads[sales ? 'getTopSalesByProduct' : 'getTopPurchaseByProduct'];
    return read(...this.books, { ...this.scope, byAmount });
  }

  protected show(rows: LeadingProduct[]): void {
    this.chartData = rows.slice(0, this.setting.count);
  }
}
