import { Directive, ElementRef, inject, Input, NgZone, type OnChanges, type OnDestroy } from '@angular/core';
import { fetchPart } from '@kit/fetch-part';
import type { EChartsCoreOption, EChartsType } from 'echarts/core';

/** The page's colours, letters and direction, for what is painted on a canvas. */
export interface ChartLook {
  rtl: boolean;
  /** The value of `--lg-<name>`. */
  token(name: string): string;
}

/** A line of a point's hint. It is shown as text, whatever it holds. */
export type HintLine = string | { bold: string };

export function hintOptions({ token }: ChartLook, lines: (series: number, point: number) => HintLine[]) {
  return {
    confine: true,
    transitionDuration: 0,
    borderWidth: 0,
    padding: [4, 8],
    backgroundColor: token('ink'),
    textStyle: { color: token('surface'), fontFamily: token('font'), fontSize: 12 },
    formatter: ({ seriesIndex, dataIndex }: { seriesIndex: number; dataIndex: number }) => {
      const hint = document.createElement('div');
      hint.role = 'tooltip';
      hint.style.whiteSpace = 'normal';
      for (const line of lines(seriesIndex, dataIndex)) {
        const element = hint.appendChild(document.createElement('div'));
        element.textContent = typeof line === 'string' ? line : line.bold;
        if (typeof line !== 'string') element.style.fontWeight = '600';
      }
      return hint;
    },
  };
}

/** Paints a chart into its element, and anew when the description or the element's size changes. */
@Directive({
  selector: '[lgChartCanvas]',
  host: { 'aria-hidden': 'true', '(dblclick)': 'zoomOut()' },
})
export class ChartCanvasDirective implements OnChanges, OnDestroy {
  @Input({ required: true }) lgChartCanvas!: (look: ChartLook) => EChartsCoreOption;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly fetch = inject(fetchPart);
  private chart: EChartsType | null = null;
  private sizes: ResizeObserver | null = null;
  private gone = false;

  constructor() {
    this.zone.runOutsideAngular(() => this.start());
  }

  ngOnChanges() {
    this.zone.runOutsideAngular(() => this.paint());
  }

  ngOnDestroy() {
    this.gone = true;
    this.sizes?.disconnect();
    this.chart?.dispose();
  }

  private async start() {
    // Where nothing is laid out, nothing can be painted; the figures stand in the chart's table.
    if (typeof ResizeObserver === 'undefined') return;
    const font = document.fonts.load('13px Vazirmatn', 'آ').catch(() => {}); // Any font is better than no chart.
    const [{ init }] = await Promise.all([this.fetch(() => import('./engine')), font]);
    if (this.gone) return;
    // The wheel scrolls the page; with Ctrl it zooms.
    this.element.addEventListener('wheel', (event) => event.ctrlKey || event.stopPropagation(), {
      capture: true,
      passive: true,
    });
    this.sizes = new ResizeObserver(() => {
      if (!this.element.clientWidth || !this.element.clientHeight) return;
      if (this.chart) return this.chart.resize();
      this.chart = init(this.element);
      this.paint();
    });
    this.sizes.observe(this.element);
  }

  private paint() {
    if (!this.chart) return;
    const style = getComputedStyle(this.element);
    const token = (name: string) => style.getPropertyValue(`--lg-${name}`).trim();
    const options = this.lgChartCanvas({ rtl: style.direction === 'rtl', token });
    this.chart.setOption({ animation: false, textStyle: { fontFamily: token('font') }, ...options }, true);
    if (options['toolbox']) {
      this.chart.dispatchAction({ type: 'takeGlobalCursor', key: 'dataZoomSelect', dataZoomSelectActive: true });
    }
  }

  protected zoomOut() {
    this.chart?.dispatchAction({ type: 'dataZoom', start: 0, end: 100 });
  }
}
