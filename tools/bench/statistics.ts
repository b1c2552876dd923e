// The statistics of somebody who has tried 50,000 problems. Measures how long a view takes to open, and a table to be
// sorted.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { spread, withApp } from '../bench-app.ts';
import { fillFolder, nameOf } from '../many-accounts.ts';

const ATTEMPTS = 50_000;
/** Without the view that has the three-dimensional chart, which waits for the graphics card. */
const VIEWS = ['home', 'tactics', 'endgames', 'endgames-advanced', 'books'];
const ROUNDS = 3;
const SORTS = 20;
const GOAL = { view: 1000, frame: 50 };

/** The ms from the click on a view's entry until all its panels have their rows, and this frame is painted. */
async function openView(page: Page, view: string): Promise<number> {
  return page.evaluate(async (name) => {
    const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const isReady = () =>
      document.querySelector(`.ov-stats-content-${name} .ov-stats-panel`) &&
      !document.querySelector(`.ov-stats-content-${name} circular-progress:not(.ov-circular-progress--closed)`);
    const start = performance.now();
    document.querySelector<HTMLElement>(`.ov-stats-link-${name}`)?.click();
    do await nextFrame();
    while (!isReady());
    return performance.now() - start;
  }, view);
}

/** The ms of the longest frame after each tap on a table's heading. */
async function sortTable(page: Page): Promise<number[]> {
  const heading = page.locator('[id$="endgameTypePerformance"] th', { hasText: 'Correct' });
  const times: number[] = [];
  for (let i = 0; i < SORTS; i++) {
    const longest = page.evaluate(async () => {
      let [last, most] = [performance.now(), 0];
      for (let frames = 0; frames < 20; frames++) {
        await new Promise((done) => requestAnimationFrame(done));
        const now = performance.now();
        [last, most] = [now, Math.max(most, now - last)];
      }
      return most;
    });
    await heading.click();
    times.push(await longest);
  }
  return times;
}

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
const [sid = ''] = await fillFolder(folder, 1, ATTEMPTS);
await withApp(async (browser, url) => {
  console.log(`The statistics of ${ATTEMPTS} attempts; the goal for a view is ${GOAL.view} ms`);
  const context = await browser.newContext({ viewport: { width: 1280, height: 900 } });
  await context.addCookies([{ name: 'vovo2.sid', value: sid, url }]);
  const page = await context.newPage();
  const times = new Map(VIEWS.map((view): [string, number[]] => [view, []]));
  for (let round = 0; round < ROUNDS; round++) {
    await page.goto(`${url}stats/${nameOf(0)}/guess-the-move/`);
    await page.waitForSelector('.ov-stats-content-gtm .ov-stats-panel');
    for (const view of VIEWS) times.get(view)?.push(await openView(page, view));
  }
  for (const [view, each] of times) console.log(`${view.padEnd(20)}${spread(each)}`);
  await openView(page, 'endgames');
  console.log(`sorting, longest frame:  ${spread(await sortTable(page))}; the goal is ${GOAL.frame} ms\n`);
}, folder);
rmSync(folder, { recursive: true });
