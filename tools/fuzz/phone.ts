import type { Page, WebSocketRoute } from 'playwright';
import type { Service } from '../../service/server.ts';
import type { Dice } from '../../src/chess/test-games.ts';
import { openApp } from '../../test/e2e/journey.ts';
import { type Pace, speedUp } from './fast-time.ts';
import { Tunnel } from './tunnel.ts';

/** How long something may take on a busy machine, in real time. */
export const PATIENCE_MS = 60_000;

/** A device with the app, whose connections can be cut. Methods such as `cut` return a description for the log. */
export class Phone {
  readonly name: string;
  readonly page: Page;
  /** The number of connections that it has opened. */
  connections = 0;
  private readonly _lines = new Set<WebSocketRoute>();
  private _tunnel: Tunnel | undefined;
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
      phone.connections++;
    });
    const tunnel = await Tunnel.to(service.port);
    phone._tunnel = tunnel;
    page.on('close', () => tunnel.close());
    const signInLink = async (user: string) => (await service.signInLink(user)).replace(service.url, tunnel.url);
    await openApp(page, { ...service, signInLink }, name.split(' ')[0]);
    return phone;
  }

  async reload(): Promise<string> {
    await this.page.reload();
    return 'reload';
  }

  get isOffline(): boolean {
    return Date.now() < this._offlineUntil;
  }

  /** Cuts the connections, and refuses new ones for up to three times `unit` seconds. */
  async cut(dice: Dice, unit = 10): Promise<string> {
    const seconds = dice(4) * unit;
    this._offlineUntil = Date.now() + seconds * 1000;
    const lines = [...this._lines];
    this._lines.clear();
    for (const line of lines) await line.close();
    return `offline for ${seconds} s`;
  }

  /** Lets the connections die without notice, as in a tunnel. For up to `unit` seconds, new ones die, too. */
  die(dice: Dice, unit = 10): string {
    const seconds = dice(unit);
    this._tunnel?.die(seconds * 1000);
    return `a dead line for ${seconds} s`;
  }

  /**
   * Stops the page for up to 20 s, like a phone in a pocket. The connections stay, and everything that comes has to wait
   * until it wakes.
   */
  async sleep(dice: Dice): Promise<string> {
    const seconds = 5 + dice(16);
    const wakeUp = () => new Promise((wake) => setTimeout(wake, seconds * 1000));
    await this.page.route('**/sleep', (route) => wakeUp().then(() => route.fulfill()), { times: 1 });
    const sleeping = this.page.evaluate(() => {
      const turnScreen = (isOn: boolean) => {
        Object.defineProperty(document, 'hidden', { value: !isOn, configurable: true });
        document.dispatchEvent(new Event('visibilitychange'));
      };
      turnScreen(false);
      const running = performance.now.bind(performance);
      const before = running();
      const request = new XMLHttpRequest();
      request.open('GET', '/sleep', false); // nothing else runs until the answer arrives
      request.send();
      const slept = running() - before;
      performance.now = () => running() - slept; // on phones, it stands still meanwhile
      turnScreen(true);
    });
    sleeping.catch(() => {}); // the page may be closed or reloaded meanwhile
    return `sleep for ${seconds} s`;
  }
}
