import type { Page } from 'playwright';
import { expect } from 'vitest';

/** What the app waits before it connects again, in milliseconds. */
const RECONNECT_MS = 5000;

/** A phone's connection to the service, to be cut at any moment. The wait for a new one takes no real time. */
export class Connection {
  private readonly _page: Page;

  /** Call it before the app is opened. */
  static async of(page: Page): Promise<Connection> {
    await page.clock.install();
    await page.addInitScript(() => {
      window.WebSocket = class extends WebSocket {
        constructor(address: string | URL) {
          super(address);
          window.addEventListener('cut', () => this.close());
        }
      };
    });
    return new Connection(page);
  }

  private constructor(page: Page) {
    this._page = page;
  }

  async cut(): Promise<void> {
    await this._page.evaluate(() => window.dispatchEvent(new Event('cut')));
  }

  /** Lets time pass until an element shows. */
  async waitFor(selector: string): Promise<void> {
    const shows = async () => {
      if (await this._page.isVisible(selector)) return true;
      await this._page.clock.fastForward(RECONNECT_MS);
      return false;
    };
    await expect.poll(shows).toBe(true);
  }
}
