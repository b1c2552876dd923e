import { expect } from 'vitest';
import { openGallery, test } from './journey.ts';

test('a number typed into a slider counts before the tap on a button reads the form', async ({ page }) => {
  await openGallery(page, 'forms');
  await page.evaluate(`document.querySelector('.gallery-edit').addEventListener('tap', () => {
    window.read = document.querySelector('ov-form:has(double-range-slider)').getFormJSON();
  })`);
  await page.locator('.ov-range-min-value').first().tap();
  await page.keyboard.type('1234');
  await page.locator('.gallery-edit').tap();
  expect(await page.evaluate('window.read')).toEqual({ low: '1234', high: '2400' });
});
