/*
 * Presses real keys with the focus in different places and checks whether the long text scrolls.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../../foundation/markup.ts';
import { scrollByKeys } from './scroll-keys.ts';

const longText = html`<div class="long" style="height: 100vh; overflow-y: auto"><p style="height: 500vh">text</p></div>`;

// Once is enough: the listener is on the document, while the tests replace only the content of the
// body.
scrollByKeys();
// A selection left in visible text would count as a click into the page, and `scrollByKeys` would
// then leave the keys to the browser.
beforeEach(() => getSelection()?.removeAllRanges());

test.for([
  { what: 'a page that has just opened', content: longText, focus: 'body' },
  { what: 'a view that has the focus', content: html`<main tabindex="-1">${longText}</main>`, focus: 'main' },
  { what: 'a view whose heading has the focus', content: html`<h1 tabindex="-1">Read</h1>${longText}`, focus: 'h1' },
  { what: 'a dialog', content: html`<ov-dialog tabindex="0">${longText}</ov-dialog>`, focus: 'ov-dialog' },
])('the keys scroll $what', async ({ content, focus }) => {
  fill(document.body, content);
  document.querySelector<HTMLElement>(focus)?.focus();
  await userEvent.keyboard('{PageDown}');
  await expect.poll(() => document.querySelector('.long')?.scrollTop).toBeGreaterThan(100);
});

test('a key that has done something else does not scroll', async () => {
  fill(document.body, html`<h1 tabindex="-1">Solve</h1>${longText}`);
  document.querySelector('h1')?.focus();
  // Capturing on the window comes before the listener on the document, which therefore finds the
  // event already prevented.
  window.addEventListener('keydown', (event) => event.preventDefault(), { capture: true, once: true });
  await userEvent.keyboard(' ');
  // Scrolling would have moved the focus to the long text.
  expect(document.activeElement?.localName).toBe('h1');
});
