import { type BrowserContextOptions, chromium, type Page } from 'playwright';
import { test as base, expect, onTestFinished } from 'vitest';
import { type Service, type ServiceOptions, startService } from '../../service/server.ts';
import { chromiumArgs, chromiumPath } from '../../tools/chromium.ts';
import { GALLERY } from './build-gallery.ts';
import { middleOf } from './touches.ts';

/**
 * Without animations nothing has to be waited for. A journey that is about them asks for 'no-preference'. Nothing is kept
 * for a start without a line, unless it asks for that.
 */
const PHONE: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  reducedMotion: 'reduce',
  serviceWorkers: 'block',
};

/**
 * The `test` of a journey. It may ask for `page`, a fresh phone, and for `newPhone`, which makes further or other ones.
 * An error that a page doesn't catch fails the test, and so does whatever its policy has to refuse.
 */
export const test = base
  // biome-ignore lint/correctness/noEmptyPattern: Vitest reads from this pattern which fixtures are needed
  .extend('browser', { scope: 'worker' }, async ({}, { onCleanup }) => {
    const browser = await chromium.launch({ executablePath: chromiumPath(), args: chromiumArgs });
    onCleanup(() => browser.close());
    return browser;
  })
  .extend('newPhone', ({ browser }, { onCleanup }) => {
    const errors: Error[] = [];
    onCleanup(async () => {
      await Promise.all(browser.contexts().map((context) => context.close()));
      expect(errors).toEqual([]);
    });
    return async (options?: BrowserContextOptions) => {
      const page = await browser.newPage({ ...PHONE, ...options });
      page.on('console', (message) => {
        if (/Content Security Policy/.test(message.text())) errors.push(new Error(message.text()));
      });
      return page.on('pageerror', (error) => errors.push(error));
    };
  })
  .extend('page', ({ newPhone }) => newPhone());

/** Starts a service that ends with the running test. */
export async function serve(options?: ServiceOptions): Promise<Service> {
  const service = await startService(options);
  onTestFinished(() => service.close());
  return service;
}

/** Starts the app, for a guest or a signed-in user, and waits for the home view. */
export async function openApp(page: Page, service: Service, username?: string): Promise<void> {
  await page.goto(username ? await service.signInLink(username) : service.url);
  await seesView(page, 'home');
}

/** Starts the app again after it was closed: with the home view. A reload would lead to the present one. */
export async function startAgain(page: Page): Promise<void> {
  await page.goto(new URL('/', page.url()).href);
  await seesView(page, 'home');
}

/** Opens a page of the gallery, such as "board", with a service of its own behind it. */
export async function openGallery(page: Page, name: string, options?: ServiceOptions): Promise<Service> {
  const service = await serve({ ...options, pages: GALLERY, test: true });
  await page.goto(`${service.url}/gallery.html?page=${name}#dark`);
  await page.waitForSelector('.gallery section');
  return service;
}

/** Goes to an address of the app, as a link in it does. */
export function goTo(page: Page, path: string): Promise<void> {
  return page.evaluate(`document.querySelector('mobile-ui').pushRoute(${JSON.stringify(path)})`);
}

/** Waits for a view: "home", "settings", "sub-view-tactics-info". */
export async function seesView(page: Page, name: string): Promise<void> {
  await page.waitForSelector(`body.ov-mobile-view-${name}`);
}

/** Waits for a text in an element. Blanks don't count: some are only distances. */
export function sees(page: Page, selector: string, text: string | RegExp): Promise<void> {
  const shown = async () => (await page.locator(selector).innerText()).replace(/\s+/g, '');
  return expect.poll(shown).toMatch(text);
}

/** Taps the first button of a name. */
export function press(page: Page, name: string): Promise<void> {
  return page.getByRole('button', { name, exact: true }).first().tap();
}

/** Plays a move such as "e2e4" on the board inside an element, as a finger does: a tap on the piece, one on its goal. */
export async function playMove(page: Page, selector: string, move: string): Promise<void> {
  // A closed dialog takes taps until it has faded.
  await page.waitForFunction(
    () => ![...document.querySelectorAll<Element & { closed?: boolean }>('ov-dialog')].some(({ closed }) => closed),
  );
  for (const square of [move.slice(0, 2), move.slice(2, 4)]) {
    const { x, y } = await middleOf(page.locator(`${selector} [data-square-id=${square}]`));
    await page.touchscreen.tap(x, y);
  }
}
