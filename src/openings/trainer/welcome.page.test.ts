/*
 * Checks on a narrow page with doubled text size that the labels of both buttons for a first
 * repertoire fit.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../styles/app.css';
import './repertoires.css';
import { placeWelcome } from './welcome.ts';

test('the buttons of the first repertoire show their whole text, also if it is large', async () => {
  await page.viewport(360, 640);
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  placeWelcome(document.body, true);
  const buttons = [...document.querySelectorAll('.ov-ot-create-action button')];
  expect(buttons).toHaveLength(2);
  // Content that is cut off or overflows makes scrollWidth larger than clientWidth.
  for (const button of buttons) expect(button.scrollWidth).toBeLessThanOrEqual(button.clientWidth);
});
