/*
 * Opens chart panels in a real page and plays the service through a scripted socket. `open` mounts
 * a panel, waits for its request, answers it and waits for the canvas; `hear` adds the reading of
 * the label for screen readers, which makes the content of a canvas testable. Tests that need
 * another reply or draw no canvas mount the panel themselves. The later ones follow renewals,
 * failures and changes of month by counting and comparing the requests sent.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../styles/app.css';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import '../index.ts';
import { StatsPanel } from '../panels/stats-panel.ts';
import type { PanelConfig } from '../records.ts';
import './chart-library.ts'; // panels load it on demand, which can take longer than the tests wait

const REQUEST = 'get-stats-data';
const RESULTS = [{ name: 'Correct' }, { name: 'Wrong' }];

/** Opens a panel and answers its request. */
async function open(conf: Partial<PanelConfig>, data: unknown[]): Promise<ScriptedSocket> {
  const server = new ScriptedSocket();
  const panel = { panelId: 'a', panelGroup: '', panelName: '', ...conf };
  fill(document.body, html`<div style="container-type: inline-size">${StatsPanel.createSpecificPanel(panel)}</div>`);
  // The answer has to wait for the request, since the panel sends it some time after it is
  // mounted.
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(1);
  server.answer(REQUEST, { data });
  // Also holds for an empty list of rows, where a canvas is drawn as well. A panel that draws none
  // would let this wait run out.
  await expect.poll(() => document.querySelector('[role="img"] canvas')).not.toBeNull();
  return server;
}

/** Opens a panel and returns the text that describes its chart. */
async function hear(conf: Partial<PanelConfig>, data: unknown[]) {
  await open(conf, data);
  return document.querySelector('[role="img"]')?.getAttribute('aria-label');
}

// Each case gives the panel, its settings, its rows and the expected words. Some figures are
// strings on purpose and must count as numbers. In the scatter case the seconds average (20 +
// 7200) / 2 = 3610, and the row with 7201 is left out, so "Wrong" has 0. In the candlestick case
// the words follow the last figure of each row, which is why the lowest is 1510 although 1490
// occurs. In the pie, 3 of 4 make 75%.
test.each<[string, Partial<PanelConfig>, unknown[], string]>([
  [
    'LineChartStatsPanel',
    { series: [{ name: 'Rating' }] },
    [
      ['2026-03-01T12:00', 1500],
      ['2026-03-02T12:00', 1450.5],
      ['2026-03-03T12:00', '1620'],
    ],
    'Rating: 1500 on Mar 1, 2026, 1620 on Mar 3, 2026, lowest 1450.5, highest 1620',
  ],
  ['LineChartStatsPanel', { series: [{ name: 'Rating' }] }, [], 'No data available'],
  [
    'CandlestickChartStatsPanel',
    { series: [{ name: 'Rating' }] },
    [
      ['2026-03-01', 1500, 1520, 1490, 1510],
      ['2026-03-08', '1510', '1600', '1500', '1580'],
    ],
    'Rating: 1510 on Mar 1, 2026, 1580 on Mar 8, 2026, lowest 1510, highest 1580',
  ],
  ['StackedBarStatsPanel', { series: RESULTS }, [['1400-1499', 3, { value: 1 }]], '1400-1499: Correct 3, Wrong 1'],
  [
    'ScatterChartStatsPanel',
    { series: RESULTS, xaxisName: 'Rating', yaxisName: 'Seconds', scatterPanelDefinitionName: 'x' },
    [
      [true, 1500, 20],
      [true, 1600, 7200],
      [false, 1500, 7201],
    ],
    'Correct: 2, ⌀ Rating 1550, ⌀ Seconds 3610. Wrong: 0',
  ],
  [
    'PieChartStatsPanel',
    { series: [{}, { title: 'All' }, { title: 'Won' }, { title: 'Lost' }] },
    [
      ['checkmate', 3, 3, 0],
      ['timeout', '1', 0, 1],
    ],
    'All: Checkmate 3 (75%), Unknown 1 (25%). Won: Checkmate 3 (100%). Lost: Unknown 1 (100%)',
  ],
  [
    'DailyHoursHeatmapChartStatsPanel',
    { panelDefinitionName: 'games24HoursView' },
    [[9, 0, 3, 5, 2, 60, 1234, 1500.7]],
    '# Played: 9am: 1.2k. Performance: 9am: 1500. Win Rate: 9am: 40%. Time spent: 9am: 1.0m',
  ],
  [
    'ChessBoardHeatmapChartStatsPanel',
    { series: [{}] },
    [
      ['e2e4|e4', 'w', 5, 1500],
      ['g1f3|Nf3', 'w', 3, 1500],
    ],
    'White Moves. To Squares. e4:5, f3:3',
  ],
])('a %s says in words what it shows', async (panelName, conf, rows, words) => {
  expect(await hear({ ...conf, panelName }, rows)).toBe(words);
  // Without rows, the panel shows a message and is low.
  expect(document.querySelector('.ov-chart-without-data')?.checkVisibility()).toBe(rows.length === 0);
  // `<` binds tighter than `===`, so this reads as: the height is below 100 exactly when there are
  // no rows.
  expect(document.querySelector('.ov-stats-panel')?.clientHeight).toSatisfy((height) => height < 100 === !rows.length);
});

test('a single result tells its day on the axis', async () => {
  await open({ panelName: 'LineChartStatsPanel' }, []);
  // Asks the panel for its options directly, because labels on an axis are painted on the canvas
  // and can't be read from the page.
  const options = document.querySelector<StatsPanel>('.ov-stats-panel')?.getOptions([['2026-03-01T12:00', 1500]]);
  expect(options).toMatchObject({ xAxis: { data: ['3/1/2026 12:00:00 PM'] } });
});

test("a year's months are told in the user's language", async () => {
  // The locale is shared by the whole page. It has to be set before the chart is described, and
  // set back for the tests that follow.
  setDateLocale('de');
  const day = `${new Date().getFullYear()}-01-01`;
  // The mix of string and number is deliberate: '2' and 1 must add up to 3 for the expected "2/3".
  const row = { calunit: day, total_seconds: 60, sum_correct: '2', sum_wrong: 1, sum_rating_change: 0 };
  const words = await hear({ panelName: 'MonthlyCalendarViewStatsPanel', yearly: true, series: [{}] }, [row]);
  setDateLocale('en');
  expect(words).toBe(`Januar ${new Date().getFullYear()}: 2/3`);
});

test('a calendar that stays open shows the new month, unless its user has chosen another', async () => {
  // Fakes the date alone. Timers stay real, since polling would stand still without them. The
  // chosen day is the last of January, so the next day is in a new month.
  vi.useFakeTimers({ now: new Date(2026, 0, 31, 12), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const server = await open({ panelName: 'MonthlyCalendarViewStatsPanel', series: [{}] }, []);
  const panel = document.querySelector<StatsPanel>('.ov-stats-panel');
  // `change` must cause a request, which is then answered without rows; the title is compared
  // after that.
  const showsAfter = async (month: string, change: () => unknown) => {
    await change();
    server.answer(REQUEST, { data: [] });
    const title = () => document.querySelector('.ov-monthly-calendar-view-month-title-month')?.textContent;
    await expect.poll(title).toBe(month);
  };
  const wakeOn = (day: Date) => () => {
    vi.setSystemTime(day);
    panel?.renew();
  };
  await showsAfter('Feb 2026', wakeOn(new Date(2026, 1, 1)));
  const title = document.querySelector('.ov-monthly-calendar-view-month-title');
  expect(title?.ariaLive).toBeNull(); // this month has come by itself
  await showsAfter('Jan 2026', () => page.getByRole('button', { name: 'Previous' }).click());
  expect(title?.ariaLive).toBe('polite');
  wakeOn(new Date(2026, 1, 2))();
  // Skips the requests of the opening and of the first waking. The third asked for January after
  // the click, and the fourth, sent on 2 February, must ask for the same month.
  const [, , chosen, latest] = server.sent(REQUEST) as { tmpOpts: { currentFilters: unknown } }[];
  expect(latest?.tmpOpts.currentFilters).toEqual(chosen?.tmpOpts.currentFilters);
});

test('a renewal leaves a chart alone if its rows are the same, as the user may have zoomed into it', async () => {
  const conf = { panelName: 'LineChartStatsPanel', series: [{ name: 'Rating' }], hideWhenEmptyData: true };
  const rows = [['2026-03-01T12:00', 1500]];
  const server = await open(conf, rows);
  const panel = document.querySelector('.ov-stats-panel') as StatsPanel;
  // Kept as a marker: a chart that is drawn anew has another canvas element.
  const canvas = document.querySelector('canvas');
  const renew = async (data: unknown[]) => {
    panel.renew();
    server.answer(REQUEST, { data });
    // A fixed wait, because a chart that is left alone gives no sign that could be polled for.
    await new Promise((done) => setTimeout(done, 50));
    return [document.querySelector('canvas') === canvas, panel.checkVisibility()];
  };
  expect(await renew(rows)).toEqual([true, true]);
  expect(await renew([])).toEqual([false, false]);
  // The panel is visible again, but its canvas is a new one, as the empty reply had removed the
  // first.
  expect(await renew(rows)).toEqual([false, true]);
});

test('a month that did not come is asked for again', async () => {
  const server = await open({ panelName: 'MonthlyCalendarViewStatsPanel', series: [{}] }, []);
  // The opening has sent one request, so the two clicks bring the count to 2 and 3. Both are
  // answered with a failure.
  for (const requests of [2, 3]) {
    await page.getByRole('button', { name: 'Previous' }).click();
    await expect.poll(() => server.sent(REQUEST)).toHaveLength(requests);
    server.answer(REQUEST, { errorResult: 'busy' });
  }
  // Had the failed month counted as reached, the second click would have asked for the month
  // before it.
  const [, first, second] = server.sent(REQUEST) as { tmpOpts: { currentFilters: unknown } }[];
  expect(second?.tmpOpts.currentFilters).toEqual(first?.tmpOpts.currentFilters);
});

test('a chart without a problem set says so also after a failure', async () => {
  // Mounted without `open`, which would wait for a canvas that neither the failure nor the missing
  // problem set brings.
  const server = new ScriptedSocket();
  const panel = { panelId: 'a', panelGroup: '', panelName: 'StackedBarStatsPanel' };
  fill(document.body, html`${StatsPanel.createSpecificPanel(panel)}`);
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(1);
  server.answer(REQUEST, { errorResult: 'busy' });
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(2);
  server.answer(REQUEST, { data: { noProblemSetSelected: true } });
  await expect.element(page.getByText('go to settings to select a problem set')).toBeVisible();
});

test('the rings of opening moves go when a filter matches no game, and come back without it', async () => {
  const server = new ScriptedSocket();
  const panel = { panelId: 'a', panelGroup: '', panelName: 'OpeningSunburstChartStatsPanel' };
  fill(document.body, html`<div style="container-type: inline-size">${StatsPanel.createSpecificPanel(panel)}</div>`);
  const after = 'rnbqkbnr/pppppppp/8/8/4P3/8/PPPP1PPP/RNBQKBNR b KQkq - 0 1';
  const moves = [['e2e4', 1, after, INITIAL_FEN, null, 3, 2, 1]];
  const rings = () => document.querySelectorAll('[data-place]').length;
  // The first request comes from the opening, the later two from `filterUpdated`. The replies hold
  // 1, 0 and 1 moves, and as many elements with `data-place` must be on the page after each.
  for (const [request, data] of [moves, [], moves].entries()) {
    if (request > 0) document.querySelector<StatsPanel>('.ov-stats-panel')?.filterUpdated({ filters: [] });
    await expect.poll(() => server.sent(REQUEST)).toHaveLength(request + 1);
    server.answer(REQUEST, { data });
    await expect.poll(rings).toBe(data.length);
  }
});
