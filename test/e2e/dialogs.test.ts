/*
 * Drives the dialogs, menus and lists of the app with real touches, and checks that what a finger
 * needs stays within its reach. Most tests open a gallery page, so that a dialog or menu stands
 * there without the rest of the app; the last one needs the app's own views. `drag` makes the slow
 * finger movements, and `isInReach` answers whether a tap would get to an element. Layout and
 * focus settle after a tap, so most checks poll until they hold instead of looking once.
 */
import type { Locator, Page } from 'playwright';
import { expect } from 'vitest';
import { openApp, openGallery, sees, seesView, serve, test } from './journey.ts';
import { fingersOn, isInReach, middleOf } from './touches.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * Moves one finger from the middle of the element by `right` and `down` pixels, in two steps: a
 * drag of 60 and 300 goes through 30 and 150 first. Negative values go left and up.
 */
async function drag(page: Page, element: Locator, right: number, down: number): Promise<void> {
  const { x, y } = await middleOf(element);
  const touch = await fingersOn(page);
  await touch('touchStart', { x, y });
  for (const share of [0.5, 1]) {
    await touch('touchMove', { x: x + share * right, y: y + share * down });
    // Two animation frames make sure that the page has drawn one step before the next one comes.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
  }
  await page.waitForTimeout(500); // otherwise a list would go on after the release, and the next tap only stop it
  await touch('touchEnd');
}

test('a double tap on "Ok" acts once, and neither tap reaches the page', async ({ page }) => {
  // The clock has to be installed before the page loads, or the page would already have taken its
  // timers from the real one.
  await page.clock.install();
  await openGallery(page, 'notices');
  await button(page, 'Text').tap();
  await page.locator('ov-dialog input:focus').fill('Rooks');
  await expect.poll(() => isInReach(button(page, 'Ok'))).toBe(true); // new buttons ignore taps for a moment
  // Jumps ahead of the page's present time and stops there. Both taps then fall on the same
  // instant for the page, however long the machine takes between them.
  await page.clock.pauseAt(Date.now() + 60_000);
  // A touch that reaches the page removes the list of answers.
  await page.evaluate(() =>
    document.querySelector('main')?.addEventListener('pointerdown', () => document.body.remove()),
  );
  // The place is read once, before the first tap, as the button may be gone by the second. A tap
  // on the locator would wait for the button instead of hitting the same point again.
  const { x, y } = await middleOf(button(page, 'Ok'));
  await page.touchscreen.tap(x, y);
  await page.touchscreen.tap(x, y);
  // One entry proves both claims: a second "Rooks" would mean that "Ok" acted twice, and an empty
  // list that a tap got through and removed the body.
  expect(await page.locator('.gallery-answers li').allTextContents()).toEqual(['Rooks']);
});

test('a dialog follows the finger on its title bar, and is in the middle again when the phone is turned', async ({
  page,
}) => {
  await openGallery(page, 'notices');
  await button(page, 'Question').tap();
  const dialog = page.getByRole('dialog', { name: 'Delete' });
  const corner = () => dialog.evaluate((node: HTMLElement) => [node.offsetLeft, node.offsetTop]);
  const [left = 0] = await corner();
  await drag(page, dialog.locator('h2'), 60, 300);
  // A drag of 300 down ends at 352, so the dialog began 52 below the top.
  await expect.poll(corner).toEqual([left + 60, 352]);
  await drag(page, dialog.locator('h2'), 0, -370);
  // 352 - 370 would be -18, but the title bar must not leave the window, so the dialog stops at 0.
  await expect.poll(corner).toEqual([left + 60, 0]);
  // Swapping width and height turns the phone. Neither the 60 pixels to the right nor the place at
  // the top may survive this.
  await page.setViewportSize({ width: 844, height: 390 });
  await expect.poll(corner).toEqual([112, 52]);
  await button(page, 'Close dialog').tap();
  await dialog.waitFor({ state: 'detached' });
});

test.for([
  [360, 640],
  [640, 360],
] as const)(
  'at %i by %i a long dialog keeps its buttons and its lists in reach',
  async ([width, height], { newPhone }) => {
    const page = await newPhone({ viewport: { width, height } });
    await openGallery(page, 'notices');
    await button(page, 'Form').tap();
    await expect.poll(() => isInReach(button(page, 'Start'))).toBe(true);
    // One list opens from the row of buttons and one from the scrolling body, as each has
    // different room around it.
    for (const place of ['.ov-dialog-buttons', '.ov-dialog-body']) {
      const select = page.locator(`${place} ov-select`).first();
      // Puts the anchor as low as it can go, where a list has the least room below it.
      await select.locator('.ov-select-anchor').evaluate((anchor) => anchor.scrollIntoView({ block: 'end' }));
      await select.locator('.ov-select-anchor').tap();
      const entries = select.locator('li');
      for (const entry of await entries.all()) {
        await entry.scrollIntoViewIfNeeded(); // in a low window the list itself scrolls
        await expect.poll(() => isInReach(entry)).toBe(true);
      }
      await entries.first().tap();
      // The open list could cover the next anchor, so it has to be gone before the loop goes on.
      await entries.first().waitFor({ state: 'hidden' });
    }
  },
);

test('a command that opens a dialog closes its menu and leaves the focus to the dialog', async ({ page }) => {
  await openGallery(page, 'menus');
  await button(page, 'Tap me').tap();
  await page.getByRole('menuitem', { name: 'Annotate' }).tap();
  await page.waitForSelector('.ov-context-menu', { state: 'hidden' });
  // If the closing menu took the focus back, no input in the dialog would match here.
  await page.waitForSelector('ov-dialog input:focus');
});

test('a floating menu longer than the window scrolls to each of its commands', async ({ newPhone }) => {
  const page = await newPhone({ viewport: { width: 360, height: 640 } });
  await openGallery(page, 'menus');
  await page.tap('.gallery-long .ov-fab-menu-open-button');
  // The menu opens with its last command in sight, so the finger has to pull down to bring the
  // first ones in.
  await expect.poll(() => isInReach(button(page, 'Chapter 16'))).toBe(true);
  await drag(page, button(page, 'Chapter 8'), 0, 330);
  await expect.poll(() => isInReach(button(page, 'Chapter 1'))).toBe(true);
  await button(page, 'Chapter 1').tap();
  await sees(page, 'ov-snackbar', '1');
});

test('a dialog that waits in its view keeps no finger from the others', async ({ page }) => {
  await openApp(page, await serve(), 'demo');
  await page.tap('.ov-mobile-gtm-launch');
  await page.getByRole('dialog', { name: 'Guess The Move Game Selector' }).waitFor();
  // The button lies under the dialog, which shows that the dialog does catch taps while its view
  // is open.
  expect(await isInReach(page.locator('.ov-mobile-gtm-select-game-button'))).toBe(false);
  await page.goBack();
  // This tap would not arrive if the dialog, left open in its view, still lay over the home view.
  await page.tap('.ov-mobile-tactics-launch');
  await seesView(page, 'tactics');
});
