import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import { connect } from '../../service/test-client.ts';
import { serve, test } from './journey.ts';

/** Addresses, and the part of each view that comes last. */
const VIEWS: Record<string, string> = {
  '/': '.ov-home-squares',
  '/chess-tactics': 'chess-tactics .ov-square',
  '/chess-endgames': 'chess-endgames .ov-square',
  '/opening-training': '.ov-ot-chess-board .ov-square',
  '/guess-the-move': '.ov-gtm-gameselector-dialog .ov-dt-row',
  '/play-chess-online': 'playing-seek-panel',
  '/analysis-board': 'analysis-board .ov-square',
  '/settings': '.ov-active-tab-panel',
  '/chess-statistics': 'problems-history .ov-dt-row',
  '/chess-books': 'book-details',
  '/chess-books/notes/edit/1001': '.ov-book-editor .chessgame',
  '/stats/demo/': '.ov-stats-panel-title-text',
};
/** The share of the screen that is affected, times how far it moves. */
const MAX_SHIFT = 0.02;

/** What Chromium reports when elements have moved. */
interface LayoutShift extends PerformanceEntry {
  value: number;
  hadRecentInput: boolean;
  sources: { node: Node | null }[];
}

/** Runs in a page before its own scripts. Notes what moves without a tap. */
function watch(): void {
  const shifts: { value: number; moved: string[] }[] = [];
  new PerformanceObserver((list) => {
    for (const { value, hadRecentInput, sources } of list.getEntries() as LayoutShift[]) {
      const moved = sources.map(({ node }) =>
        node instanceof Element ? `${node.localName}.${node.className}` : 'text',
      );
      if (!hadRecentInput) shifts.push({ value, moved });
    }
  }).observe({ type: 'layout-shift', buffered: true });
  Object.assign(window, { shifts });
}

test.for([
  { width: 390, height: 844, paths: Object.keys(VIEWS) },
  { width: 1400, height: 900, paths: ['/chess-tactics', '/play-chess-online', '/chess-statistics'] },
])('nothing jumps while a view loads, $width pixels wide', async ({ paths, ...viewport }, { newPhone }) => {
  const service = await serve({ demo: true });
  service.fault({ on: 'get-problems-history', delay: 500 });
  const author = await connect(service, 'demo');
  await author.sendPromise({ title: 'Notes', pgn: '1. d4 *' }, 'create-book');
  author.close();
  const page = await newPhone({ viewport, isMobile: viewport.width < 700 });
  await page.goto(await service.signInLink('demo'));
  await page.addInitScript(watch);
  // As on a slow line, each part of a view is painted before the next one arrives. Style sheets come last.
  await page.route('**/*', (route) => sleep(100).then(() => route.continue()));
  await page.route('**/*.css', (route) => sleep(300).then(() => route.continue()));
  const jumps: Record<string, unknown> = {};
  for (const path of paths) {
    await page.goto(service.url + path);
    await page
      .locator(VIEWS[path] as string)
      .first()
      .waitFor();
    await page.waitForTimeout(500); // what moves does so with the next frames
    const shifts = await page.evaluate<{ value: number; moved: string[] }[]>('shifts');
    if (shifts.reduce((sum, { value }) => sum + value, 0) > MAX_SHIFT) jumps[path] = shifts;
  }
  expect(jumps).toEqual({});
});
