// Measures the time from the tap on "Next" until the next problem is painted, with the local service, at full speed and
// slowed.
import type { Browser } from 'playwright';
import { PHONE, spread, withApp } from '../bench-app.ts';

const PROBLEMS = 40;
const SLOWDOWNS = [1, 4];
const GOAL_MS = 150;

/** Runs in the page: times each tap on "Next", from the finger's release to the frame that shows the problem. */
function watch(): void {
  const times: number[] = [];
  const screen = document.querySelector('chess-tactics');
  const { port1, port2 } = new MessageChannel();
  // A message sent from a frame's callback arrives when that frame has been painted.
  port1.onmessage = ({ data: released }) => times.push(performance.now() - released);
  const awaitProblem = (released: number) =>
    requestAnimationFrame(() => (screen?.isProblemActive() ? port2.postMessage(released) : awaitProblem(released)));
  document
    .querySelector('.ov-tactics-next-button')
    ?.addEventListener('pointerup', ({ timeStamp }) => awaitProblem(timeStamp));
  Object.assign(window, { times });
}

async function measure(browser: Browser, url: string, slowdown: number): Promise<number[]> {
  const page = await browser.newPage(PHONE);
  await page.goto(url);
  await page.tap('.ov-mobile-tactics-launch');
  await page.getByRole('button', { name: 'Start', exact: true }).tap();
  await page.waitForFunction(() => document.querySelector('chess-tactics')?.isProblemActive());
  await page.evaluate(watch);
  const tools = await page.context().newCDPSession(page);
  await tools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  for (let done = 1; done <= PROBLEMS; done++) {
    await page.tap('chess-tactics .ov-problem-give-up-button');
    await page.tap('.ov-tactics-solution-button');
    await page.tap('.ov-tactics-next-button');
    await page.waitForFunction((count) => Reflect.get(window, 'times').length === count, done);
  }
  const times = await page.evaluate<number[]>('times');
  await page.close();
  return times;
}

await withApp(async (browser, url) => {
  console.log(`${PROBLEMS} taps on "Next", until the next problem is on the screen; the goal is ${GOAL_MS} ms`);
  for (const slowdown of SLOWDOWNS) {
    const speed = slowdown === 1 ? 'at full speed' : `slowed ${slowdown} times`;
    console.log(`${speed}:  ${spread(await measure(browser, url, slowdown))}`);
  }
  console.log();
});
