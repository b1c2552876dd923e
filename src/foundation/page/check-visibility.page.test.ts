/*
 * Takes the browser's own `checkVisibility` away and compares the answers of its replacement with
 * those of the original, for shown, empty, hidden and detached elements.
 */
import { afterEach, expect, test } from 'vitest';
import { fill, html } from '../markup.ts';

const own = Element.prototype.checkVisibility;

afterEach(() => {
  Element.prototype.checkVisibility = own;
});

test('an element says whether it shows also where the browser does not know the question', async () => {
  Reflect.deleteProperty(Element.prototype, 'checkVisibility');
  // The module fills in the method only where it is missing, so it must load after the deletion.
  await import('./check-visibility.ts');
  fill(document.body, html`<p>Shown</p><p><i></i></p><div style="display: none"><p>Hidden</p></div>`);
  const elements = [...document.querySelectorAll('body *'), document.createElement('p')];
  expect(Element.prototype.checkVisibility).not.toBe(own);
  expect(elements.map((element) => element.checkVisibility())).toEqual(elements.map((element) => own.call(element)));
});
