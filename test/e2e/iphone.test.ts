/*
 * Checks the layout for two things that Chromium doesn't do by itself: the insets of an iPhone
 * held sideways, and Safari's larger text. `hiddenByPhone` measures what stands in the insets, and
 * the first test calls it in one view after another, with a menu, a dialog, a game and a book
 * open. The insets are set before the app is opened and hold for the whole test. The second test
 * compares font sizes and boxes before and after the text has grown.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { meet, Player } from '../../src/playing/xmpp/test-player.ts';
import { goTo, openApp, press, sees, serve, test } from './journey.ts';
import { boxOf } from './touches.ts';

/** An iPhone held sideways has its notch at one side and its home bar below. The other side keeps the same distance. */
const INSETS = { top: 0, right: 59, bottom: 21, left: 59 };

/** The names of all controls and clocks in sight that reach into the insets. */
const hiddenByPhone = (page: Page) =>
  page.evaluate(({ right, bottom, left }) => {
    const all = document.querySelectorAll<HTMLElement>(
      'button, a, input, [role=menuitem], .ov-fab-menu-item, ov-clock',
    );
    return [...all]
      .filter((element) => {
        const box = element.getBoundingClientRect();
        // An element counts if it, or something in it, is on top at its middle. One behind a
        // dialog doesn't count, nor one whose middle is outside the window, where
        // `elementFromPoint` gives null.
        const isShown = element.contains(document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2));
        // In a window of 844 by 390, a control must lie between 59 and 785 and end at 369 or
        // above. The upper inset is 0 and needs no check.
        return isShown && (box.x < left || box.right > innerWidth - right || box.bottom > innerHeight - bottom);
      })
      .map((element) => element.ariaLabel || element.textContent);
  }, INSETS);

test('on a phone held sideways, neither notch nor home bar covers a control', async ({ newPhone }) => {
  const page = await newPhone({ viewport: { width: 844, height: 390 } });
  const screen = await page.context().newCDPSession(page);
  // Playwright has no option for insets, so they are set through Chromium's own protocol.
  await screen.send('Emulation.setSafeAreaInsetsOverride', { insets: INSETS });
  const service = await serve();
  await openApp(page, service, 'demo');

  await goTo(page, '/analysis-board');
  await page.tap('analysis-board fab-menu');
  const lastEntry = page.locator('analysis-board .ov-board-action-saveMarks');
  await expect.poll(async () => Math.round((await lastEntry.boundingBox())?.width ?? 0)).toBe(112); // it has grown
  expect(await hiddenByPhone(page)).toEqual([]);
  // Closes the menu, which would otherwise lie over the next view.
  await page.keyboard.press('Escape');

  await goTo(page, '/opening-training');
  // The menu is opened upright and the phone turned afterwards, so the open menu has to adapt to
  // the new width.
  await page.setViewportSize({ width: 390, height: 700 });
  await page.getByRole('button', { name: 'Show opening training actions menu' }).tap();
  await page.setViewportSize({ width: 844, height: 390 });
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(844); // otherwise, the page would shrink
  await press(page, 'Moves list');
  await page.locator('.ov-ot-show-moves-list-dialog .ov-dt-row').first().waitFor();
  expect(await hiddenByPhone(page)).toEqual([]);
  await page.keyboard.press('Escape');

  // The second player has the name of the user on the phone, so the game they begin is one that
  // this user can open.
  const players = [await Player.enter(service, 'anna'), await Player.enter(service, 'demo')] as const;
  await meet(...players);
  await goTo(page, `/play-chess-online/game/${players[0].gameId}`);
  await press(page, 'I agree not to use chess engines');
  await page.locator('.ov-playing-bottom-clock-name ov-clock').waitFor();
  expect(await hiddenByPhone(page)).toEqual([]);
  // Ends the connections of both players, which the test opened itself.
  for (const player of players) player.leave();

  // The book is loaded from its own address and not through the app's routes.
  await page.goto(`${service.url}/chess-books/six-ways-to-mate/read/1`);
  await page.locator('book-move-list[data-type=inline] .ov-move-notation').first().tap();
  await page.locator('.ov-viewer-right-container .ov-square').first().waitFor();
  expect(await hiddenByPhone(page)).toEqual([]);
  await page.tap('.ov-viewer-right-container fab-menu');
  await page.locator('.ov-viewer-right-container .ov-board-action-saveMarks').waitFor();
  expect(await hiddenByPhone(page)).toEqual([]);
});

test('icons are whole and lines apart in every text size of Safari', async ({ page }) => {
  await openApp(page, await serve(), 'demo');
  const sizes = () =>
    page.evaluate(() =>
      ['.ov-drawer-button', '.ov-home-squares button'].map(
        (selector) => getComputedStyle(document.querySelector(selector) as Element).fontSize,
      ),
    );
  // The icon's size comes first and the text's second, in the order of the selectors.
  const [icon, text] = await sizes();
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%')); // as Safari does
  // Only the text may grow: a label of 15px must now have 30px, while the icon keeps its size.
  expect(await sizes()).toEqual([icon, `${2 * Number.parseFloat(String(text))}px`]);
  await page.tap('.ov-mobile-opening-training-launch');
  await sees(page, '.ov-ot-numbers', 'Due');
  const [name, numbers] = await Promise.all(
    ['.ov-ot-current-repertoire', '.ov-ot-numbers'].map((line) => boxOf(page.locator(line))),
  );
  // The name has to end where the numbers begin, give or take a pixel. A missing box gives NaN,
  // which fails the comparison too.
  expect(Number(name?.y) + Number(name?.height)).toBeLessThanOrEqual(Number(numbers?.y) + 1);
});
