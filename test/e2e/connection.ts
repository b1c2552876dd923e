import type { Page } from 'playwright';

/** How long the app waits before it connects again. */
const RECONNECT_MS = 5000;
/** After this time, no reply comes any more. */
const MAX_WAIT_MS = 30_000;

/**
 * A phone's connection to the service, which can be cut at any moment. It stays cut until `restore` or `waitFor`, or until
 * the page is left, however slow the machine is.
 */
export class Connection {
  private readonly _page: Page;

  /** Call this before opening the app. */
  static async of(page: Page): Promise<Connection> {
    await page.clock.install();
    await page.addInitScript(() => {
      let isCut = false;
      window.addEventListener('line-restored', () => {
        isCut = false;
      });
      window.addEventListener('line-cut', () => {
        isCut = true;
      });
      window.WebSocket = class extends WebSocket {
        constructor(address: string | URL) {
          super(address);
          if (isCut) this.close();
          window.addEventListener('line-cut', (cut) => {
            if (this.readyState === WebSocket.CLOSED) return;
            const closed = new Promise((done) => this.addEventListener('close', done));
            (cut as CustomEvent<Promise<unknown>[]>).detail.push(closed);
            this.close();
          });
        }
      };
    });
    return new Connection(page);
  }

  private constructor(page: Page) {
    this._page = page;
  }

  /** Closes all sockets, and waits until the app has noticed. */
  async cut(): Promise<void> {
    await this._page.evaluate(async () => {
      const closed: Promise<unknown>[] = [];
      window.dispatchEvent(new CustomEvent('line-cut', { detail: closed }));
      await Promise.all(closed);
    });
  }

  /** Brings the line back, and says so, as a phone does. The app then connects at once. */
  async restore(): Promise<void> {
    await this._allow();
    await this._page.evaluate(() => void window.dispatchEvent(new Event('online')));
  }

  /** Lets time pass until an element shows, so that waiting for the app's next attempt to connect takes no real time. */
  async waitFor(selector: string): Promise<void> {
    await this._allow();
    // On a busy machine, the app would give up each request before its reply has come. So each step waits longer for it.
    for (let waitMs = 50; waitMs < MAX_WAIT_MS; waitMs *= 2) {
      const shown = this._page.waitForSelector(selector, { timeout: waitMs });
      if (await shown.catch(() => null)) return;
      await this._page.clock.fastForward(RECONNECT_MS);
    }
    await this._page.waitForSelector(selector);
  }

  private async _allow(): Promise<void> {
    await this._page.evaluate(() => void window.dispatchEvent(new Event('line-restored')));
  }
}
