/*
 * Checks that the page may reload by itself until a field's value differs from its default.
 */
import { expect, test } from 'vitest';
import { fill, html } from '../markup.ts';
import { canReload } from './release.ts';

test.each([
  ['a message that is being written', html`<input type="text">`],
  ['another value for a setting', html`<input type="number" value="5">`],
  ['a comment', html`<textarea>Good</textarea>`],
])('a new start of the page would lose %s', (_, field) => {
  fill(document.body, html`<input type="checkbox" checked>${field}`);
  expect(canReload()).toBe(true);
  const last = document.body.lastElementChild as HTMLInputElement;
  // Sets `value` and leaves `defaultValue` as it was: an empty text, "5" or "Good" now stands
  // against "7".
  last.value = '7';
  expect(canReload()).toBe(false);
});
