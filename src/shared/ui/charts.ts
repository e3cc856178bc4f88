import {
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  LinearScale,
  Tooltip,
  type ChartConfiguration,
} from 'chart.js';
import { TreemapController, TreemapElement } from 'chartjs-chart-treemap';
import ValueLabels from 'chartjs-plugin-datalabels';

// Loaded with the first chart, so it stands apart from what uses it.
Chart.register(BarController, BarElement, CategoryScale, LinearScale, Tooltip, TreemapController, TreemapElement);
Chart.defaults.font.family = getComputedStyle(document.body).fontFamily;

/** Writes values on a chart only when its options ask for them under `datalabels`. */
export function drawChart(canvas: HTMLCanvasElement, config: ChartConfiguration): Chart {
  const plugins = config.options?.plugins?.datalabels ? [ValueLabels] : [];
  return new Chart(canvas, { ...config, plugins: [...(config.plugins ?? []), ...plugins] });
}
