import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium } from 'playwright';
import { WebSocket } from 'ws';
import { chromiumArgs, chromiumPath } from './chromium.ts';

/**
 * A phone's page in a browser of its own, without Playwright. Playwright copies every websocket message to its own
 * process. For a large message, this takes the page longer than reading it.
 */
export class BarePage {
  private readonly _socket: WebSocket;
  private readonly _answers = new Map<number, (reply: Reply) => void>();
  private _session: string | undefined;
  private _last = 0;

  private constructor(socket: WebSocket) {
    this._socket = socket;
    socket.on('message', (text) => {
      const reply = JSON.parse(String(text)) as Reply;
      this._answers.get(reply.id)?.(reply);
      this._answers.delete(reply.id);
    });
  }

  /**
   * Opens a page for as long as `use` takes. Its processor is slowed down by the factor `slowdown`. `more` are
   * arguments for the browser.
   */
  static async with(slowdown: number, use: (page: BarePage) => Promise<void>, ...more: string[]): Promise<void> {
    const profile = mkdtempSync(join(tmpdir(), 'bare-page-'));
    const args = ['--headless', '--no-sandbox', '--remote-debugging-port=0', `--user-data-dir=${profile}`];
    const browser = spawn(chromiumPath() ?? chromium.executablePath(), [...chromiumArgs, ...args, ...more], {
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    try {
      let address: string | undefined;
      for await (const line of createInterface(browser.stderr)) {
        address = /ws:\S+/.exec(line)?.[0];
        if (address) break;
      }
      browser.stderr.resume(); // a full pipe would stop the browser
      const socket = new WebSocket(String(address), { maxPayload: 0 });
      await new Promise((open, fail) => void socket.once('open', open).once('error', fail));
      const page = new BarePage(socket);
      await page._attach(slowdown);
      await use(page);
    } finally {
      const ended = once(browser, 'exit');
      browser.kill();
      await ended;
      await removeFolder(profile);
    }
  }

  open(url: string): Promise<unknown> {
    return this._send('Page.navigate', { url });
  }

  /** Returns the value of an expression in the page. If that is a promise, waits for its result. */
  async evaluate<Value>(expression: string): Promise<Value> {
    const reply = await this._send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    const { result, exceptionDetails } = reply as { result: { value: Value }; exceptionDetails?: unknown };
    if (exceptionDetails) throw new Error(JSON.stringify(exceptionDetails));
    return result.value;
  }

  /** Waits until an expression is true. */
  async waitFor(expression: string): Promise<void> {
    const isTrue = () => this.evaluate<boolean>(`Boolean(${expression})`).catch(() => false); // the page may change
    while (!(await isTrue())) await new Promise((done) => setTimeout(done, 50));
  }

  /** Taps the middle of an element when it shows. */
  async tap(selector: string): Promise<void> {
    const element = `document.querySelector(${JSON.stringify(selector)})`;
    await this.waitFor(`${element}?.offsetWidth`);
    const middle = `(({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 }))(${element}.getBoundingClientRect())`;
    const touchPoints = [await this.evaluate<{ x: number; y: number }>(middle)];
    await this._send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
    await this._send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  }

  private async _attach(rate: number): Promise<void> {
    const { targetId } = (await this._send('Target.createTarget', { url: 'about:blank' })) as { targetId: string };
    const { sessionId } = (await this._send('Target.attachToTarget', { targetId, flatten: true })) as {
      sessionId: string;
    };
    this._session = sessionId;
    const metrics = { width: 390, height: 844, deviceScaleFactor: 1, mobile: true };
    await this._send('Emulation.setDeviceMetricsOverride', metrics);
    await this._send('Emulation.setTouchEmulationEnabled', { enabled: true });
    await this._send('Emulation.setCPUThrottlingRate', { rate });
  }

  private _send(method: string, params: object): Promise<unknown> {
    const id = ++this._last;
    return new Promise((done, fail) => {
      this._answers.set(id, ({ result, error }) =>
        error ? fail(new Error(`${method}: ${error.message}`)) : done(result),
      );
      this._socket.send(JSON.stringify({ id, method, params, ...(this._session && { sessionId: this._session }) }));
    });
  }
}

/** Tries again after a failure: the browser's child processes outlive it by a moment, and may still write. */
async function removeFolder(path: string, attempts = 20): Promise<void> {
  try {
    rmSync(path, { recursive: true, force: true });
  } catch (error) {
    if (attempts === 1) throw error;
    await sleep(200);
    await removeFolder(path, attempts - 1);
  }
}

interface Reply {
  id: number;
  result?: unknown;
  error?: { message: string };
}
