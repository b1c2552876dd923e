import type { Page } from 'playwright';
import { expect } from 'vitest';

/** How long the app waits before it connects again. */
const RECONNECT_MS = 5000;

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
    const check = async () => {
      if (await this._page.isVisible(selector)) return true;
      await this._page.clock.fastForward(RECONNECT_MS);
      return false;
    };
    await expect.poll(check).toBe(true);
  }

  private async _allow(): Promise<void> {
    await this._page.evaluate(() => void window.dispatchEvent(new Event('line-restored')));
  }
}
