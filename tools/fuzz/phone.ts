import type { Page, WebSocketRoute } from 'playwright';
import type { Service } from '../../service/server.ts';
import type { Dice } from '../../src/chess/test-games.ts';
import { openApp } from '../../test/e2e/journey.ts';
import { type Pace, speedUp } from './fast-time.ts';

/** How long something may take on a busy machine, in real time. */
export const PATIENCE_MS = 15_000;

/** A device with the app, whose connections can be cut. What happens to it returns a description. */
export class Phone {
  readonly name: string;
  readonly page: Page;
  private readonly _lines = new Set<WebSocketRoute>();
  private _offlineUntil = 0;

  constructor(name: string, page: Page) {
    this.name = name;
    this.page = page;
  }

  /** Opens the app. `name` is the user's name, with the kind of device behind it if it is another one. */
  static async open<Kind extends Phone>(
    this: new (
      name: string,
      page: Page,
    ) => Kind,
    name: string,
    page: Page,
    service: Service,
    pace: Pace,
  ): Promise<Kind> {
    const phone = new this(name, page);
    page.setDefaultTimeout(PATIENCE_MS * pace.factor);
    await page.addInitScript(speedUp, pace);
    await page.routeWebSocket(/./, (line) => {
      if (Date.now() < phone._offlineUntil) void line.close();
      else phone._lines.add(line).add(line.connectToServer());
    });
    await openApp(page, service, name.split(' ')[0]);
    return phone;
  }

  async reload(): Promise<string> {
    await this.page.reload();
    return 'reload';
  }

  /** Cuts the connections, and refuses new ones for up to half a minute. */
  async cut(dice: Dice): Promise<string> {
    const seconds = dice(4) * 10;
    this._offlineUntil = Date.now() + seconds * 1000;
    const lines = [...this._lines];
    this._lines.clear();
    for (const line of lines) await line.close();
    return `offline for ${seconds} s`;
  }
}
