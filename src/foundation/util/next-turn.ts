/** What waits for its turn, in the order of the calls. Safari delivers the messages of several channels in any order. */
const waiting: (() => void)[] = [];

/** Runs `work` in a later turn of the event loop, which lets the page draw and react. `setTimeout` would add 4 ms. */
export function inNextTurn(work: () => void): void {
  waiting.push(work);
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    port1.close();
    waiting.shift()?.();
  };
  port2.postMessage(null);
}

/** Runs `work` after the page has drawn its latest changes. A hidden page draws nothing until it is shown. */
export function afterDrawing(work: () => void): void {
  requestAnimationFrame(() => inNextTurn(work));
}

/** How long `whenIdle` waits at most, on a page that is always busy. */
const MAX_WAIT_MS = 2000;

/** Runs work that isn't urgent when the page is idle. */
export function whenIdle(run: () => void): void {
  // Safari has no `requestIdleCallback`.
  if ('requestIdleCallback' in globalThis) requestIdleCallback(run, { timeout: MAX_WAIT_MS });
  else setTimeout(run, MAX_WAIT_MS / 10);
}
