import type { Page } from 'playwright';
import { expect } from 'vitest';

/** What the app waits before it connects again, in milliseconds. */
const RECONNECT_MS = 5000;

/** A phone's connection to the service, to be cut at any moment. The wait for a new one takes no real time. */
export class Connection {
  private readonly _page: Page;
  /** How many sockets there have been. */
  private _count = 0;
  /** How many there will have been once all that were cut are replaced. */
  private _awaited = 0;

  /** Call it before the app is opened. */
  static async of(page: Page): Promise<Connection> {
    await page.clock.install();
    await page.addInitScript(() => {
      window.WebSocket = class extends WebSocket {
        constructor(address: string | URL) {
          super(address);
          window.addEventListener('line-cut', (cut) => {
            if (this.readyState <= WebSocket.OPEN) (cut as CustomEvent<WebSocket[]>).detail.push(this);
            this.close();
          });
        }
      };
    });
    return new Connection(page);
  }

  private constructor(page: Page) {
    this._page = page;
    page.on('websocket', () => this._count++);
  }

  async cut(): Promise<void> {
    // The page counts: of those that a page before it had open, nobody hears the end.
    const count = await this._page.evaluate(() => {
      const open: WebSocket[] = [];
      window.dispatchEvent(new CustomEvent('line-cut', { detail: open }));
      return open.length;
    });
    this._awaited = this._count + count;
  }

  /** Lets time pass until the app connects again, and no longer: an engine gets all the time that it needs. */
  async restore(): Promise<void> {
    await this._passTime(async () => this._count >= this._awaited);
  }

  /** Lets time pass until an element shows. */
  async waitFor(selector: string): Promise<void> {
    await this._passTime(() => this._page.isVisible(selector));
  }

  private async _passTime(isOver: () => Promise<boolean>): Promise<void> {
    const check = async () => {
      if (await isOver()) return true;
      await this._page.clock.fastForward(RECONNECT_MS);
      return false;
    };
    await expect.poll(check).toBe(true);
  }
}
