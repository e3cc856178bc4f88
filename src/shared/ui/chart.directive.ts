import { DestroyRef, Directive, effect, ElementRef, inject, input } from '@angular/core';
import type { Chart, ChartConfiguration } from 'chart.js';

/**
 * A chart of bars or a treemap, drawn anew when its configuration changes: `<canvas [appChart]="config()"></canvas>` in a
 * box of a fixed height, with `maintainAspectRatio: false`. A canvas says nothing to a screen reader: give it a `role`
 * of "img" and a name.
 */
@Directive({ selector: 'canvas[appChart]' })
export class ChartDirective {
  readonly appChart = input.required<ChartConfiguration | null | undefined>();

  constructor() {
    const canvas = inject<ElementRef<HTMLCanvasElement>>(ElementRef).nativeElement;
    const library = import('./charts');
    let chart: Chart | undefined;
    effect((onCleanup) => {
      const config = this.appChart();
      let isLatest = true;
      onCleanup(() => (isLatest = false));
      void library.then(({ drawChart }) => {
        if (!isLatest) return;
        chart?.destroy();
        chart = config ? drawChart(canvas, config) : undefined;
      });
    });
    inject(DestroyRef).onDestroy(() => chart?.destroy());
  }
}
