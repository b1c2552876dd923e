/*
 * Checks that values put into markup stay text, that nested markup isn't escaped twice, and that
 * reading text out of markup creates no live elements.
 */
import { expect, test } from 'vitest';
import { translateMarkup } from './i18n/translate-markup.ts';
import { decodeHtmlText, fill, html, plainText, trusted } from './markup.ts';

/**
 * Ends an attribute in either kind of quotes, then opens a tag. The `&amp;` would be read back as
 * `&` if it were not escaped.
 */
const HOSTILE = `"'><img src=x onerror="alert(1)">&amp;`;

test('a value stays text wherever it stands, also in a list or in a shape that nobody expected', () => {
  const place = document.createElement('div');
  const record = { toString: () => HOSTILE } as unknown as string;
  fill(place, html`<p title="${HOSTILE}">${HOSTILE}</p><p>${[[HOSTILE]]}</p><p>${record}</p>`);
  expect(place.querySelector('img')).toBeNull();
  expect(place.querySelector('p')?.title).toBe(HOSTILE);
  expect([...place.children].map((child) => child.textContent)).toEqual([HOSTILE, HOSTILE, HOSTILE]);
});

test('markup nests as it is, and of the empty values only 0 is written', () => {
  const markup = html`${[html`<b>${'<'}</b>`, trusted('<hr>')]}${false}${null}${undefined}${0}`;
  expect(String(markup)).toBe('<b>&lt;</b><hr>0');
  expect(String(translateMarkup('{LINK} < {OTHER}', { LINK: html`<a></a>` }))).toBe('<a></a> &lt; {OTHER}');
});

test('reading the text of markup brings nothing in it to life', () => {
  let built = false;
  // The constructor runs when the browser makes a live element of this name, so `built` gives that
  // away.
  class Probe extends HTMLElement {
    constructor() {
      super();
      built = true;
    }
  }
  customElements.define('markup-probe', Probe);
  const probe = '<markup-probe>Ada</markup-probe>';
  // Text after which an element follows is returned alone. An element at the start gives null, but
  // empty input gives an empty string.
  expect([`a &amp; b${probe}`, probe, ''].map(decodeHtmlText)).toEqual(['a & b', null, '']);
  expect(plainText(` by ${probe} `)).toBe('by Ada');
  expect(built).toBe(false);
});
