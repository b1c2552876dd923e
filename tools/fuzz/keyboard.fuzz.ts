// A user who walks through the app with the keyboard alone, in search of places where the focus gets lost. Screen readers
// read what has the focus, so their users lose their way there.
import type { CDPSession, Page } from 'playwright';
import { startService } from '../../service/server.ts';
import type { Dice } from '../../src/chess/test-games.ts';
import { oneOf, weighted } from '../../src/chess/test-games.ts';
import { goTo, openApp, test } from '../../test/e2e/journey.ts';
import { eachSeed } from './each-seed.ts';

const STEPS = 80;
const KEYS = weighted([
  [30, 'Tab'],
  [10, 'Shift+Tab'],
  [25, 'Enter'],
  [8, 'Space'],
  [8, 'Escape'],
  ...['ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight', 'Home', 'End', 'Delete', 'a', '1'].map(
    (key): [number, string] => [2, key],
  ),
]);
/** Addresses that the drawer doesn't link to. */
const MORE_VIEWS = [
  ...['/chess-tactics/325', '/chess-tactics-info', '/chess-endgames-info', '/guess-the-move-info'],
  ...['/opening-training-manage-repertoires', '/opening-trainer-settings', '/opening-trainer-stats-global'],
  ...['/opening-trainer-stats-repertoire', '/settings/students', '/login-register'],
];
const SITE = [
  ...['/blog', '/stats/demo/', '/chess-motifs', '/chess-books', '/chess-books/your-books/', '/nowhere'],
  ...['/chess-books/create-book/', '/chess-books/three-short-games/read/2', '/login-register'],
];
/** The roles that need no name, because screen readers read the text inside. */
const TEXTS = ['generic', 'main', 'none', 'status'];
/** How long the page may take to give the focus a new place. */
const PATIENCE_MS = 3000;

/**
 * Notes in the page whether the focus may be nowhere: after a start, when the Tab key has left the page, and after a link to
 * another place in it, from where the browser goes on.
 */
function watchFocus(): void {
  const note = (isNowhere: boolean) => document.documentElement.toggleAttribute('data-unfocused', isNowhere);
  window.addEventListener('DOMContentLoaded', () => note(true));
  window.addEventListener('keydown', ({ key }) => key === 'Tab' && note(true), true);
  window.addEventListener('click', ({ target }) => (target as Element).closest('a[href*="#"]') && note(true), true);
  window.addEventListener('focusin', () => note(false), true);
}

/** Says what is wrong with the place of the focus; an empty text if nothing is. */
function findLoss(): string {
  const focused = document.activeElement ?? document.body;
  if (focused === document.body) return document.documentElement.matches('[data-unfocused]') ? '' : 'is lost';
  if (!focused.checkVisibility({ visibilityProperty: true })) return 'is on something hidden';
  if (focused.closest('[inert], [aria-hidden="true"]')) return 'is on something that screen readers pass over';
  const dialogs = [...document.querySelectorAll('[aria-modal="true"]')].filter(
    (dialog) => dialog.checkVisibility({ visibilityProperty: true }) && !dialog.querySelector(':scope > [inert]'),
  );
  const isOutside = dialogs.length > 0 && !focused.closest('[aria-modal="true"], .ov-menu, ov-snackbar');
  return isOutside ? 'is outside the open dialog' : '';
}

/** The role, the name and the element of what has the focus, as a screen reader reads them. */
async function readFocus(cdp: CDPSession): Promise<string[]> {
  const { result } = await cdp.send('Runtime.evaluate', { expression: 'document.activeElement ?? document.body' });
  const focused = { objectId: `${result.objectId}`, fetchRelatives: false };
  const { nodes } = await cdp.send('Accessibility.getPartialAXTree', focused);
  return [nodes[0]?.role?.value, nodes[0]?.name?.value ?? '', result.description].map((text) => `${text}`.slice(0, 80));
}

/** Describes the focus. Throws if it still has no good place when the page rests. */
async function check(page: Page, cdp: CDPSession): Promise<string> {
  let fault = '';
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await page.waitForTimeout(200)) {
    try {
      const [role, name, element] = await readFocus(cdp);
      const focus = `${role} "${name}" ${element}`;
      fault = await page.evaluate(findLoss);
      if (!fault && (name || TEXTS.includes(`${role}`))) return focus;
      fault = `The focus ${fault || 'has no name'}: ${focus}`;
    } catch {} // the page is changing
  }
  throw Object.assign(new Error(fault), { stack: fault }); // the place in this file would tell nothing
}

async function step(page: Page, dice: Dice): Promise<string> {
  const kind = dice(40);
  if (kind === 0) {
    const path = oneOf(SITE, dice);
    await page.goto(new URL(path, page.url()).href);
    await page.waitForSelector('body:not(.ov-loading)');
    return `open ${path}`;
  }
  if (kind === 1) {
    await page.evaluate(() => globalThis.navigation?.canGoBack && history.back());
    return 'back';
  }
  const links =
    kind < 4
      ? await page.$$eval('.ov-side-menu nav > [href^="/"]', (all) => all.map((a) => a.getAttribute('href')))
      : [];
  if (links.length > 0) {
    const path = `${oneOf([...links, ...MORE_VIEWS], dice)}`;
    await goTo(page, path);
    return `go to ${path}`;
  }
  const key = oneOf(KEYS, dice);
  const times = /Tab/.test(key) ? 1 + dice(6) : 1;
  for (let i = 0; i < times; i++) await page.keyboard.press(key);
  return `${times} × ${key}`;
}

test('the focus never gets lost', async ({ newPhone }) => {
  /** The faults so far. Each is shown only once. */
  const known = new Set<string>();
  await eachSeed(async (dice, log) => {
    const service = await startService({ demo: true, test: true });
    const page = await newPhone(
      dice(2) ? {} : { viewport: { width: 1280, height: 800 }, hasTouch: false, isMobile: false },
    );
    try {
      await page.context().route(
        (url) => url.origin !== service.url,
        (route) => route.abort(),
      );
      page.on('popup', (other) => void other.close());
      page.on('dialog', (dialog) => void dialog.accept());
      await page.addInitScript(watchFocus);
      const cdp = await page.context().newCDPSession(page);
      await openApp(page, service, dice(3) ? 'demo' : undefined);
      for (let left = STEPS; left > 0; left--) {
        log.push(await step(page, dice));
        await page.waitForTimeout(30);
        const focus = await check(page, cdp).catch((fault: Error) => {
          const kind = `${fault.message} after ${log.at(-1)}`;
          if (known.has(kind)) return fault.message;
          known.add(kind);
          throw fault;
        });
        log.push(`${log.pop()} -> ${focus}`);
      }
    } finally {
      await page.context().close();
      await service.close();
    }
  });
});
