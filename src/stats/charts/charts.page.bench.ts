/*
 * Measures how fast a line chart and a scatter chart redraw when 50,000 points are zoomed. Each
 * kind gets rows made from the same computed attempts; `open` mounts a real panel, feeds it
 * without a server and returns a `zoom` function, which the benchmark calls with a new window each
 * time.
 */
import { bench, describe } from 'vitest';
import '../../styles/app.css';
import { fill, html } from '../../foundation/markup.ts';
import { StatsPanel } from '../panels/stats-panel.ts';
import { type ChartOptions, loadCharts } from './chart.ts';
import './line-panel.ts';
import './scatter-panel.ts';

const ATTEMPTS = 50_000;
const START = Date.UTC(2020, 0);
/**
 * Computed without chance, so each run draws the same points: ratings swing between 1200 and 1800
 * plus up to 96, and seconds stay below 120.
 */
const attempts = Array.from({ length: ATTEMPTS }, (_, i) => ({
  time: START + i * 3_600_000,
  rating: 1500 + 300 * Math.sin(i / 4000) + ((i * 7919) % 97),
  seconds: (i * 104_729) % 120,
}));

/** A panel with a chart of all attempts. */
async function open(panelName: string, rows: unknown): Promise<{ zoom(part: number): void }> {
  const conf = { panelId: 'a', panelGroup: '', panelName, series: [{ name: 'Correct' }, { name: 'Wrong' }] };
  fill(document.body, html`${StatsPanel.createSpecificPanel(conf)}`);
  const panel = document.querySelector('.ov-stats-panel') as StatsPanel;
  await loadCharts(); // the panel draws its frame meanwhile
  panel.redraw(panel.getOptions(rows) as ChartOptions);
  const chart = (panel as unknown as { _chart: { dispatchAction(action: object): void; getZr(): { flush(): void } } })
    ._chart;
  return {
    zoom: (part) => {
      chart.dispatchAction({ type: 'dataZoom', start: part, end: 100 - part });
      // Draws at once instead of in the next frame, so that the measured time includes the
      // drawing.
      chart.getZr().flush();
    },
  };
}

describe('a chart of 50,000 attempts, zoomed within a frame of 16 ms', () => {
  let part = 0;
  const kinds = {
    LineChartStatsPanel: attempts.map(({ time, rating }) => [time, rating]),
    ScatterChartStatsPanel: attempts.map(({ rating, seconds }, i) => [i % 3 > 0, rating, seconds]),
  };
  for (const [name, rows] of Object.entries(kinds)) {
    let chart: Awaited<ReturnType<typeof open>>;
    // The window changes with each call, as 1 to 99 percent and then 2 to 98, and starts over
    // after 40 steps.
    bench(name, () => chart.zoom(++part % 40), {
      iterations: 60,
      setup: async () => {
        chart = await open(name, rows);
      },
    });
  }
});
