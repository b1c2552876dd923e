import { type BrowserContextOptions, chromium, type Page } from 'playwright';
import { test as base, expect, onTestFinished } from 'vitest';
import { type Service, type ServiceOptions, startService } from '../../service/server.ts';
import { chromiumArgs, chromiumPath } from '../../tools/chromium.ts';
import { GALLERY } from './build-gallery.ts';
import { middleOf } from './touches.ts';

/**
 * Without animations, tests don't have to wait for them. A test about animations sets `reducedMotion` to
 * 'no-preference', and one about starts without a connection sets `serviceWorkers` to 'allow'.
 */
const PHONE: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  reducedMotion: 'reduce',
  serviceWorkers: 'block',
};

/**
 * The `test` function for journeys. Its fixtures are `page`, a fresh phone, and `newPhone`, which opens further phones,
 * also with other options. A test fails if a page has an uncaught error, or if its security policy refuses something.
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
      page.setDefaultTimeout(60_000);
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

/**
 * For a request that must stay unanswered while a test does something. Give `until` to a route of the page or to a fault of
 * the service. It resolves when the test calls `release`, however slow the machine is.
 */
export function hold(): { until: Promise<void>; release(): void } {
  let release = () => {};
  const until = new Promise<void>((done) => {
    release = done;
  });
  return { until, release };
}

/** Starts the app, for a guest or a signed-in user, and waits for the home view. */
export async function openApp(page: Page, service: Service, username?: string): Promise<void> {
  await page.goto(username ? await service.signInLink(username) : service.url);
  await seesView(page, 'home');
}

/** Starts the app again with the home view, as after it was closed. A reload would lead to the present view. */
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

/** Waits for a text in an element. The element's spaces are ignored, so `text` must not have any. */
export function sees(page: Page, selector: string, text: string | RegExp): Promise<void> {
  const shown = async () => (await page.locator(selector).innerText()).replace(/\s+/g, '');
  return expect.poll(shown).toMatch(text);
}

/** Taps the first button with this name. */
export function press(page: Page, name: string): Promise<void> {
  return page.getByRole('button', { name, exact: true }).first().tap();
}

/** Taps a button that asks for a second tap, reads the question, and taps again. */
export async function tapAndConfirm(page: Page, selector: string): Promise<void> {
  await page.tap(selector);
  await page.waitForTimeout(500);
  await page.tap(selector);
}

/** Simulates the keyboard of a phone, which leaves only the upper `height` pixels of the page in sight. */
export async function showKeyboard(page: Page, height: number): Promise<void> {
  await page.evaluate((value) => {
    Object.defineProperty(window.visualViewport, 'height', { value, configurable: true });
    window.visualViewport?.dispatchEvent(new Event('resize'));
  }, height);
}

/** Plays a move such as "e2e4" on the board inside an element, by a tap on each of the two squares. */
export async function playMove(page: Page, selector: string, move: string): Promise<void> {
  // A closed dialog still catches taps until it has faded out.
  await page.waitForFunction(
    () => ![...document.querySelectorAll<Element & { closed?: boolean }>('ov-dialog')].some(({ closed }) => closed),
  );
  for (const square of [move.slice(0, 2), move.slice(2, 4)]) {
    const { x, y } = await middleOf(page.locator(`${selector} [data-square-id=${square}]`));
    await page.touchscreen.tap(x, y);
  }
}
