import { booleanAttribute, ChangeDetectionStrategy, Component, Input, type OnChanges } from '@angular/core';
import { type NumberFormat, translator } from '@common/localization/translator';
import { LocalNumberPipe, TranslatePipe } from '@kit/localization/pipes';
import { ChartCanvasDirective, type ChartLook, type HintLine, hintOptions } from './chart-canvas.directive';
import { chartOptions, type Picture, type Zoom } from './chart-options';
import { seriesColor } from './colors';
import { type ChartSeries, type Interval, placeName, plot, scaleFor } from './plot';

/** A bar, or a point of a line. */
export interface ChartPoint<R = any> {
  series: ChartSeries;
  argument: string | Date;
  /** The argument in words: the text itself, the day, or month and year. */
  argumentText: string;
  value: number;
  /** The value in the chart's `format`. */
  valueText: string;
  /** The rows that the point stands for. */
  rows: R[];
}

/** Bars and smooth lines over an axis of texts, days or months. It is painted anew when it gets another list. */
@Component({
  selector: 'lg-chart',
  imports: [ChartCanvasDirective, LocalNumberPipe, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="chart">
      @if (showLegend) {
        <div class="legend">
          @for (one of picture.series; track $index) {
            <button type="button" [attr.aria-pressed]="!one.hidden" (click)="toggle(one)">
              <i [class.spline]="one.type === 'spline'" [style.background]="one.color"></i>
              {{ one.name | translate }}
            </button>
          }
        </div>
      }
      @if (scaleWords) {
        <div class="unit" aria-hidden="true">{{ scaleWords }}</div>
      }
      <div class="room"><div class="canvas" [lgChartCanvas]="options"></div></div>
    </div>
    <div class="figures">
      <table [attr.aria-label]="(label | translate) || null">
        <tr>
          <td></td>
          @for (one of series; track $index) {
            <th scope="col">{{ one.name | translate }}</th>
          }
        </tr>
        @for (line of lines; track $index) {
          <tr>
            <th scope="row">{{ line.name }}</th>
            @for (value of line.values; track $index) {
              <td>{{ value | localNumber: format }}</td>
            }
          </tr>
        }
      </table>
    </div>
  `,
  styleUrl: './chart.scss',
})
export class ChartComponent<R = any> implements OnChanges {
  @Input({ required: true }) data: R[] = [];
  @Input({ required: true }) argumentField = '';
  @Input({ required: true }) series: ChartSeries[] = [];
  /** The steps of the axis, for arguments that are dates. */
  @Input() interval: Interval | null = null;
  @Input() format: NumberFormat = '#,##0.####';
  /** The unit of the values, written once above their axis. */
  @Input() unit = '';
  /**
   * The zooming by dragging. With it, Ctrl and the wheel, two fingers and the bar below zoom too; a double click shows
   * all again.
   */
  @Input() zoom: Zoom = 'none';
  /** Whether there is a legend. A click on an entry hides its series, or shows it again. */
  @Input({ transform: booleanAttribute }) showLegend = false;
  @Input() tooltip: (point: ChartPoint<R>) => HintLine[] = ({ argumentText, valueText }) => [
    { bold: argumentText },
    valueText,
  ];
  /** The name of the chart for screen readers: a message key. */
  @Input() label: Message = '';

  protected picture!: Picture;
  protected options!: (look: ChartLook) => ReturnType<typeof chartOptions>;
  protected scaleWords = '';
  protected lines: { name: string; values: (number | null)[] }[] = [];
  /** The hidden series by their names, so that each stays hidden when the page describes it anew. */
  private readonly hidden = new Set<string>();

  ngOnChanges() {
    const { interval, zoom } = this;
    const places = plot(this.data, this.argumentField, this.series, interval);
    const series = this.series.map((one, place) => ({
      ...one,
      color: seriesColor(one.color, place),
      hidden: this.hidden.has(one.name),
    }));
    const shown = places.flatMap(({ values }) => values.filter((_, place) => !series[place].hidden));
    const { divisor, words } = scaleFor(Math.max(0, ...shown.map((value) => Math.abs(value ?? 0))), this.unit);
    const picture = (this.picture = { places, series, interval, divisor, zoom });
    this.scaleWords = words;
    this.lines = places
      .filter(({ rows }) => rows.length)
      .map(({ argument, values }) => ({ name: placeName(argument, interval), values }));

    const hint = (seriesIndex: number, place: number) => {
      const { argument, rows, values } = places[place];
      const value = values[seriesIndex] ?? 0;
      const [argumentText, valueText] = [placeName(argument, interval), translator().formatNumber(value, this.format)];
      return this.tooltip({ series: this.series[seriesIndex], argument, argumentText, value, valueText, rows });
    };
    this.options = (look) => ({ ...chartOptions(picture, look), tooltip: hintOptions(look, hint) });
  }

  protected toggle({ name }: ChartSeries) {
    if (!this.hidden.delete(name)) this.hidden.add(name);
    this.ngOnChanges();
  }
}
