// Measures a guest's first start, with nothing cached and the processor slowed: what the home view waits for, and how
// long.
import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import type { Browser } from 'playwright';
import { PHONE, spread, withApp } from '../bench-app.ts';

const STARTS = 7;
const SLOWDOWN = 4;
const GOAL = { script: 48, style: 14, ms: 1200 };

interface Start {
  /** In ms, from the request for the page until the home view is painted. */
  ms: number;
  /** The paths of the files that were requested before the home view was shown. */
  files: string[];
}

/** Runs in the page, before its own scripts. */
function watch(): void {
  const start = new Promise<Start>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!document.body?.classList.contains('ov-mobile-view-home')) return;
      observer.disconnect();
      const files = performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname);
      // A message sent from a frame's callback arrives when that frame has been painted.
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve({ ms: performance.now(), files });
      requestAnimationFrame(() => port2.postMessage(0));
    });
    observer.observe(document, { subtree: true, attributeFilter: ['class'] });
  });
  Object.assign(window, { start });
}

async function startOnce(browser: Browser, url: string): Promise<Start> {
  const page = await browser.newPage(PHONE);
  const tools = await page.context().newCDPSession(page);
  await tools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  await page.addInitScript(watch);
  await page.goto(url);
  const start = await page.evaluate<Start>('start');
  await page.close();
  return start;
}

function compressed(files: string[], ending: string): string {
  const sizes = files
    .filter((file) => file.endsWith(ending))
    .map((file) => gzipSync(readFileSync(`dist${file}`)).length);
  return `${Math.round(sizes.reduce((sum, size) => sum + size, 0) / 1000)} kB compressed (files: ${sizes.length})`;
}

await withApp(async (browser, url) => {
  const starts: Start[] = [];
  for (let i = 0; i < STARTS; i++) starts.push(await startOnce(browser, url));
  const files = starts[0]?.files ?? [];
  console.log(`${STARTS} first starts to the home view, the processor slowed ${SLOWDOWN} times
script:  ${compressed(files, '.js')}; the goal is ${GOAL.script} kB
style:   ${compressed(files, '.css')}; the goal is ${GOAL.style} kB
time:    ${spread(starts.map(({ ms }) => ms))}; the goal is ${GOAL.ms} ms\n`);
});
