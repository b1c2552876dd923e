/*
 * Checks the form's sliders with typed numbers and with raw touches. The second test sends the
 * same kind of swipe in two directions, and compares the values shown before and after: sideways
 * the finger belongs to the slider, upwards to the page.
 */
import { expect } from 'vitest';
import { openGallery, test } from './journey.ts';
import { fingersOn } from './touches.ts';

test('a number typed into a slider counts before the tap on a button reads the form', async ({ page }) => {
  await openGallery(page, 'forms');
  // Reads the form within the tap itself. If the typed number were taken over only later,
  // `window.read` would hold the old one.
  await page.evaluate(`document.querySelector('.gallery-edit').addEventListener('tap', () => {
    window.read = document.querySelector('ov-form:has(double-range-slider)').getFormJSON();
  })`);
  await page.locator('.ov-range-min-value').first().tap();
  await page.keyboard.type('1234');
  await page.locator('.gallery-edit').tap();
  expect(await page.evaluate('window.read')).toEqual({ low: '1234', high: '2400' });
});

test('a finger moves a slider sideways, and scrolls the page from it without changing anything', async ({ page }) => {
  await openGallery(page, 'forms');
  const touch = await fingersOn(page);
  const values = () =>
    page.evaluate(() => [
      document.querySelector<HTMLInputElement>('[type="range"]')?.value,
      document.querySelector('.ov-range-output-values')?.textContent,
    ]);
  const swipe = async (slider: string, right: number, down: number) => {
    const box = await page.locator(slider).first().boundingBox();
    // Starts near the right end, so that 300 pixels to the left are enough to bring the value to
    // 0.
    const from = { x: (box?.x ?? 0) + 0.85 * (box?.width ?? 0), y: (box?.y ?? 0) + 22 };
    await touch('touchStart', from);
    // The first step is short but already shows the direction: 30 left and 2 down, or 2 right and
    // 15 up.
    for (const share of [0.1, 0.3, 0.6, 1]) {
      await touch('touchMove', { x: from.x + share * right, y: from.y + share * down });
    }
    await touch('touchEnd');
  };
  const sliders = ['.ov-slider', '.ov-range-knob-right'];
  for (const slider of sliders) await swipe(slider, -300, 20);
  expect(await values()).toEqual(['0', '0-0']);
  for (const slider of sliders) await swipe(slider, 20, -150);
  await expect.poll(() => page.locator('main').evaluate((main) => main.scrollTop)).toBeGreaterThan(100);
  // The 20 pixels to the right would raise the values if the slider followed a finger that
  // scrolls.
  expect(await values()).toEqual(['0', '0-0']);
});
