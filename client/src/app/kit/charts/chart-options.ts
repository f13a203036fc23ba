import { translator } from '@common/localization/translator';
import type { ChartLook } from './chart-canvas.directive';
import { axisLabel, type ChartSeries, type Interval, type Place } from './plot';

/** What dragging does. "pan" moves what is zoomed; "select" zooms to the stretch dragged over. */
export type Zoom = 'none' | 'pan' | 'select';

export interface Picture {
  places: Place<unknown>[];
  series: (ChartSeries & { color: string; hidden: boolean })[];
  interval: Interval | null;
  divisor: number;
  zoom: Zoom;
}

/** The description of axes, bars and lines for the engine. */
export function chartOptions({ places, series, interval, divisor, zoom }: Picture, look: ChartLook) {
  const { rtl, token } = look;
  const letters = { color: token('ink-2'), fontSize: 12 };
  const names = places.map(({ argument }, place) => axisLabel(argument, place));
  const shortNames = places.map(({ argument }, place) => axisLabel(argument, place, 'MMM'));
  // The direction is written into each text, for a canvas has no paragraph around it that would tell it.
  const directed = (text: string) => (rtl ? `\u202b${text}\u202c` : text);
  const named = (texts: string[], rotate = 0) => ({ xAxis: { data: texts.map(directed), axisLabel: { rotate } } });
  const narrowerThan = (texts: string[]) => ({ maxWidth: widthFor(texts, `12px ${token('font')}`) });
  return {
    grid: { left: 4, right: 4, top: 14, bottom: zoom === 'none' ? 2 : 22, outerBoundsMode: 'same' },
    xAxis: {
      type: 'category',
      inverse: rtl,
      data: names.map(directed),
      axisLine: { lineStyle: { color: token('line-2') } },
      axisTick: { show: true, alignWithLabel: true },
      axisLabel: { ...letters, margin: 12, hideOverlap: true, interval: interval === 'day' ? 'auto' : 0 },
    },
    yAxis: {
      type: 'value',
      position: rtl ? 'right' : 'left',
      splitNumber: 3,
      splitLine: { lineStyle: { color: token('line') } },
      axisLabel: {
        ...letters,
        hideOverlap: true,
        formatter: (value: number) => `\u202a${translator().formatNumber(value / divisor, '#,##0.##')}\u202c`,
      },
    },
    series: series.map(({ type, color, hidden }, index) => ({
      color,
      data: hidden ? [] : places.map(({ values }) => values[index]),
      ...(type === 'spline'
        ? { type: 'line', smooth: true, smoothMonotone: 'x', connectNulls: true, symbol: 'circle', symbolSize: 7 }
        : { type: 'bar', barMaxWidth: 22, barGap: '15%', itemStyle: { borderRadius: interval === 'day' ? 0 : 2 } }),
    })),
    // Every month keeps its name: where they would meet, they are short, and then stand aslant.
    ...(interval !== 'day' && {
      media: [
        { query: narrowerThan(names), option: named(shortNames) },
        { query: narrowerThan(shortNames), option: named(shortNames, rtl ? -45 : 45) },
        { option: named(names) },
      ],
    }),
    ...(zoom !== 'none' && zoomOptions(zoom, look)),
  };
}

/** The least width of a chart in which names stand level. They keep 6 pixels between them, and 36 for the figures. */
function widthFor(names: string[], font: string) {
  const pen = document.createElement('canvas').getContext('2d')!;
  pen.font = font;
  const widths = names.map((name) => pen.measureText(name).width);
  const pairs = widths.map((width, place) => (width + (widths[place + 1] ?? 0)) / 2);
  return names.length * (Math.max(0, ...pairs) + 6) + 36;
}

function zoomOptions(zoom: Zoom, { token }: ChartLook) {
  const bar = {
    type: 'slider',
    height: 8,
    bottom: 4,
    showDetail: false,
    showDataShadow: false,
    brushSelect: false,
    borderColor: 'transparent',
    backgroundColor: token('sunken'),
    fillerColor: token('line'),
    handleSize: 16,
    handleStyle: { color: token('surface'), borderColor: token('edge') },
  };
  return {
    dataZoom: [{ type: 'inside', moveOnMouseMove: zoom === 'pan', preventDefaultMouseMove: false }, bar],
    // The tool that zooms by dragging is always in hand; its buttons are not shown.
    ...(zoom === 'select' && {
      toolbox: { itemSize: 0, showTitle: false, top: -20, feature: { dataZoom: { yAxisIndex: 'none' } } },
    }),
  };
}
