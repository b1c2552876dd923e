// Lets Vitest drive Debian's WebKit. Playwright can't, so this offers the functions of Playwright's `Page` that the tests
// use, and calls WebDriver.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import type { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { driver } from './page.ts';

/**
 * Covers the whole wait for an element to rest, not a single request.
 */
const CLICK_LIMIT_MS = 15_000;

/** The codes of WebDriver for keys that type no character. */
const KEYS: Record<string, string> = {
  ...{ Backspace: '\uE003', Tab: '\uE004', Enter: '\uE006', Shift: '\uE008', Control: '\uE009', Alt: '\uE00A' },
  ...{ Escape: '\uE00C', PageUp: '\uE00E', PageDown: '\uE00F', End: '\uE010', Home: '\uE011', ArrowLeft: '\uE012' },
  ...{ ArrowUp: '\uE013', ArrowRight: '\uE014', ArrowDown: '\uE015', Delete: '\uE017', F10: '\uE03A', Meta: '\uE03D' },
};

/**
 * `position` counts from the upper left corner of the element; without it, the middle is meant.
 * `force` also accepts a point that something covers.
 */
interface ClickOptions {
  modifiers?: string[];
  clickCount?: number;
  position?: { x: number; y: number };
  force?: boolean;
}

interface DragOptions {
  sourcePosition?: ClickOptions['position'];
  targetPosition?: ClickOptions['position'];
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  // The port has to be read while the server is open. Closing it then leaves the number free for
  // the driver.
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

// biome-ignore lint/suspicious/noExplicitAny: each command has another answer
async function request(url: string, method: string, body?: object): Promise<any> {
  const response = await fetch(url, { method, body: body && JSON.stringify(body) });
  // WebDriver wraps its answers in `value`, errors included, so this is read before the status is
  // checked.
  const { value } = await response.json();
  if (!response.ok) throw new Error(value.message || value.error);
  return value;
}

/**
 * Opens a window on a screen of its own. On a shared one, text that a test selects would no longer be selected once another
 * window selects some, too.
 */
export async function openWebKit() {
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x1024x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  // Xvfb picks a free display and writes its number to descriptor 3, the fourth entry of `stdio`.
  // The wait for it is also the wait for the screen.
  const [display] = await once(screen.stdio[3] as Readable, 'data');
  const port = await freePort();
  const program = spawn('WebKitWebDriver', [`--port=${port}`], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: `:${String(display).trim()}` },
  });
  const end = () => {
    program.kill();
    screen.kill();
  };
  // For a worker that ends without `close`: the driver and the screen would go on running.
  process.once('exit', end);
  const address = `http://127.0.0.1:${port}`;
  // Until the driver listens, the request fails; that counts as "not yet", and it asks again after
  // 50 ms.
  while (!(await request(`${address}/status`, 'GET').catch(() => undefined))) await wait(50);
  const browser = { binary: `${import.meta.dirname}/webkit-window.py`, args: ['--automation'] };
  const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': browser } };
  const { sessionId } = await request(`${address}/session`, 'POST', { capabilities });
  const session = `${address}/session/${sessionId}`;

  // The session stands in the page around the tests, so each call goes through their frame to the
  // `driver` that `page.ts` puts there. Arguments and results travel as JSON.
  const inPage = (name: keyof typeof driver, ...args: unknown[]) =>
    request(`${session}/execute/sync`, 'POST', {
      script: `return document.querySelector('iframe[data-vitest]').contentWindow.driver.${name}(...arguments)`,
      args,
    });
  // The id is the same in each call, so WebDriver keeps the state between calls: a key or button
  // that is down stays down until a later call releases it.
  const act = (type: 'key' | 'pointer', ...actions: object[]) =>
    request(`${session}/actions`, 'POST', { actions: [{ type, id: type, actions }] });

  /** Waits until an element rests and nothing covers it. */
  async function pointOf(selector: string, options: ClickOptions): Promise<{ x: number; y: number }> {
    const end = Date.now() + CLICK_LIMIT_MS;
    let last = '';
    for (; Date.now() < end; await wait(20)) {
      const point = await inPage('point', selector, options);
      // Two equal points in a row, at least 20 ms apart, mean that the element rests. A text is
      // the reason why it can't be clicked, and leads to another try.
      if (typeof point !== 'string' && JSON.stringify(point) === last) return point;
      last = JSON.stringify(point);
    }
    // `last` holds that reason, or the latest point if the element kept moving.
    throw new Error(`Can't click ${selector}: ${last}`);
  }

  const move = (point: object) => ({ type: 'pointerMove', duration: 0, ...point });
  const down = { type: 'pointerDown', button: 0 };
  const up = { type: 'pointerUp', button: 0 };

  const keyboard = {
    down: (key: string) => act('key', { type: 'keyDown', value: KEYS[key] ?? key }),
    up: (key: string) => act('key', { type: 'keyUp', value: KEYS[key] ?? key }),
    async press(keys: string) {
      const parts = keys.split('+');
      for (const key of parts) await keyboard.down(key);
      // "Control+a" presses Control, then a, and releases a before Control, so the modifier holds
      // for the whole stroke.
      for (const key of parts.reverse()) await keyboard.up(key);
    },
    insertText: (text: string) => inPage('insert', text),
  };

  const locator = (selector: string) => ({
    async click(options: ClickOptions = {}) {
      const { modifiers = [], clickCount = 1 } = options;
      const point = await pointOf(selector, options);
      for (const key of modifiers) await keyboard.down(key);
      // Goes out as one request, so that the two clicks of a double click aren't held up between
      // them.
      await act('pointer', move(point), ...Array(clickCount).fill([down, up]).flat());
      for (const key of modifiers) await keyboard.up(key);
    },
    dblclick(options: ClickOptions) {
      return this.click({ ...options, clickCount: 2 });
    },
    hover: async (options: ClickOptions) => act('pointer', move(await pointOf(selector, options))),
    async fill(text: string) {
      // Waits until the element has a size and rests. Being covered doesn't matter, as the text
      // comes in without a click.
      await pointOf(selector, { force: true });
      await inPage('fill', selector, text);
    },
    focus: () => inPage('focus', selector),
    selectOption: (values: string[]) => inPage('select', selector, values),
  });

  const frame = {
    // Sends the source of the function, so it can't use variables from outside.
    evaluate: (run: () => void) => inPage('evaluate', `(${run})()`),
    async dragAndDrop(source: string, target: string, { sourcePosition, targetPosition }: DragOptions) {
      await act('pointer', move(await pointOf(source, { position: sourcePosition })), down);
      // Looks for the target only after the button is down, since the page may change when a drag
      // begins.
      await act('pointer', move(await pointOf(target, { position: targetPosition })), up);
    },
  };

  return {
    keyboard,
    // Whichever frame is asked for, the answer is the frame of the tests, because `inPage` goes
    // there.
    frame: () => frame,
    frameLocator: () => ({ locator }),
    goto: (url: string) => request(`${session}/url`, 'POST', { url }),
    async close() {
      // Has to come first, as the request needs the driver that `end` stops.
      await request(session, 'DELETE');
      end();
    },
  };
}
