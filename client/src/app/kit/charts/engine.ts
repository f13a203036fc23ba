// This file is large: only `ChartCanvas` asks for it, when a chart is first shown.
import { BarChart, LineChart, PieChart } from 'echarts/charts';
import { DataZoomComponent, GridComponent, ToolboxComponent, TooltipComponent } from 'echarts/components';
import { use } from 'echarts/core';
import { CanvasRenderer } from 'echarts/renderers';

use([
  BarChart,
  CanvasRenderer,
  DataZoomComponent,
  GridComponent,
  LineChart,
  PieChart,
  ToolboxComponent,
  TooltipComponent,
]);

export { init } from 'echarts/core';
