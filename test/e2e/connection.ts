import type { Page } from 'playwright';
import { expect } from 'vitest';

/** How long the app waits before it connects again. */
const RECONNECT_MS = 5000;

/**
 * A phone's connection to the service, which can be cut at any moment. It stays cut until `restore` or `waitFor`, or until
 * the page is left, however slow the machine is. Waiting for a new one takes no real time.
 */
export class Connection {
  private readonly _page: Page;
  /** The number of sockets that have been opened. */
  private _count = 0;
  /** The number of open sockets that the last `cut` has closed. */
  private _lost = 0;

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
    // The page itself counts its open sockets. Nobody reports the end of those that an earlier page had open.
    this._lost = await this._page.evaluate(() => {
      const open: WebSocket[] = [];
      window.dispatchEvent(new CustomEvent('line-cut', { detail: open }));
      return open.length;
    });
  }

  /** Lets time pass until the app connects again, but no longer, so that an engine gets all the time it needs. */
  async restore(): Promise<void> {
    await this._allow();
    const awaited = this._count + this._lost;
    await this._passTime(async () => this._count >= awaited);
  }

  /** Lets time pass until an element shows. */
  async waitFor(selector: string): Promise<void> {
    await this._allow();
    await this._passTime(() => this._page.isVisible(selector));
  }

  private async _allow(): Promise<void> {
    await this._page.evaluate(() => void window.dispatchEvent(new Event('line-restored')));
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
