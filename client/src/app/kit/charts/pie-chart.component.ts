import { booleanAttribute, ChangeDetectionStrategy, Component, Input, type OnChanges } from '@angular/core';
import type { EChartsCoreOption } from 'echarts/core';
import { fieldValue } from '@common/filter';
import { type NumberFormat, translator } from '@common/localization/translator';
import { TranslatePipe } from '@kit/localization/pipes';
import { ChartCanvasDirective, type ChartLook, type HintLine, hintOptions } from './chart-canvas.directive';
import { type Palette, seriesColor } from './colors';
import { scaleFor } from './plot';

export interface Slice<R = any> {
  data: R;
  /** The slice's name with local digits, as all texts here. */
  name: string;
  value: number;
  /** The value in the chart's `format`. */
  valueText: string;
  /** The slice's share of the whole; empty for a value below zero, which has no slice. */
  percentText: string;
  color: string;
}

/** Shares of a whole, as a pie or a ring, each named in the legend with its percentage. */
@Component({
  selector: 'lg-pie-chart',
  imports: [ChartCanvasDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="chart round">
      <div class="legend" role="list" tabindex="0" [attr.aria-label]="(label | translate) || null">
        @for (slice of slices; track $index) {
          <div role="listitem">
            <i [style.background]="slice.color"></i>
            <bdi class="lg-lines">{{ slice.name }}</bdi>
            @if (!leading) {
              <b>{{ slice.percentText }}</b>
            }
            <span class="figures">{{ slice.valueText }}</span>
          </div>
        }
      </div>
      <div class="room">
        @if (doughnut && unit) {
          <div class="middle">
            <bdi dir="ltr">{{ total.figure }}</bdi>
            <span>{{ total.words }}</span>
          </div>
        }
        <div class="canvas" [lgChartCanvas]="options"></div>
      </div>
    </div>
  `,
  styleUrl: './chart.scss',
})
export class PieChartComponent<R = any> implements OnChanges {
  @Input({ required: true }) data: R[] = [];
  @Input() argumentField = 'name';
  @Input() valueField = 'amount';
  @Input({ transform: booleanAttribute }) doughnut = false;
  /**
   * Whether the slices are only the largest of more: then the legend has no percentages, for shares of their sum would
   * mislead.
   */
  @Input({ transform: booleanAttribute }) leading = false;
  @Input() palette: Palette = 'soft';
  @Input() format: NumberFormat = '#,##0.####';
  /** The unit of the values. With it, a ring shows their sum in its middle. */
  @Input() unit = '';
  @Input() tooltip: (slice: Slice<R>) => HintLine[] = ({ name, valueText, percentText }) => [
    { bold: name },
    valueText,
    { bold: percentText },
  ];
  /** The name of the chart for screen readers: a message key. */
  @Input() label: Message = '';

  protected slices: Slice<R>[] = [];
  protected total = { figure: '', words: '' };
  protected options!: (look: ChartLook) => EChartsCoreOption;

  ngOnChanges() {
    const words = translator();
    const values = this.data.map((row) => Number(fieldValue(row, this.valueField) ?? 0));
    const whole = values.reduce((sum, value) => sum + Math.max(value, 0), 0);
    const slices = (this.slices = values.map((value, place) => ({
      data: this.data[place],
      name: words.convertDigits(String(fieldValue(this.data[place], this.argumentField) ?? '')),
      value,
      valueText: words.formatNumber(value, this.format),
      percentText: value < 0 ? '' : words.translate('x-Percent', words.formatNumber((100 * value) / whole || 0, '#0')),
      color: seriesColor(null, place, this.palette),
    })));
    const sum = values.reduce((a, b) => a + b, 0);
    const scale = scaleFor(Math.abs(sum), this.unit);
    const shown = scale.divisor > 1 ? '#,##0.#' : this.format;
    this.total = { figure: words.formatNumber(sum / scale.divisor, shown), words: scale.words };

    this.options = (look) => ({
      tooltip: hintOptions(look, (_, place) => this.tooltip(slices[place])),
      series: {
        type: 'pie',
        radius: [this.doughnut ? '60%' : 0, '94%'],
        label: { show: false },
        stillShowZeroSum: false,
        emphasis: { scale: false },
        itemStyle: { borderColor: look.token('surface'), borderWidth: 2 },
        data: slices.map(({ value, color }) => ({ value: Math.max(value, 0), itemStyle: { color } })),
      },
    });
  }
}
