/*
 * Emulates forced colours through Chromium's debugging protocol and compares computed styles, to
 * see that controls can still be told apart. The emulation is shared by all tests here: it starts
 * before the first and ends after the last. The picture test also sets the system's colour scheme.
 */
import { afterAll, beforeAll, expect } from 'vitest';
import { cdp } from 'vitest/browser';
import { fill, html } from '../foundation/markup.ts';
import { chromiumTest } from '../foundation/page/test-browsers.ts';
import '../playing/board/player-clock-name.ts';
import '../playing/board/playing-board.css';
import { openForm, part } from '../ui/form/test-form.ts';

/**
 * Both features go out with each call, so a call without a scheme clears an earlier one. An empty
 * value ends the emulation of a feature.
 */
const media = (value: string, scheme = '') => {
  const features = [
    { name: 'forced-colors', value },
    { name: 'prefers-color-scheme', value: scheme },
  ];
  return cdp().send('Emulation.setEmulatedMedia', { features });
};
const ground = (selector: string, index?: number) => getComputedStyle(part(selector, index)).backgroundColor;

beforeAll(() => media('active'));
afterAll(() => media(''));

chromiumTest('where the system forces its colours, sliders have them, too', () => {
  // The button is there only to be compared with: the knob's ground must have the colour of its
  // border.
  openForm({ children: [{ type: 'DoubleRangeSlider' }, { type: 'Button' }] });
  expect(ground('.ov-range-knob')).toBe(getComputedStyle(part('button')).borderColor);
});

chromiumTest.each([
  ['ImageRadio', 'image-radio span'],
  ['SelectList', '.ov-selectable-item'],
])('and a chosen tile of %s differs from the others', (type, tile) => {
  // The first choice is both checked and selected, so that the same data can serve both types.
  const choices = [{ value: 1, checked: true, selected: true }, { value: 2 }];
  openForm({ children: [{ type, choices }] });
  expect(ground(tile)).not.toBe(ground(tile, 1));
});

chromiumTest('and the clock of the side to move differs from the other', () => {
  const clock = html`<player-clock-name></player-clock-name>`;
  fill(document.body, html`<div class="ov-playing-to-move">${clock}</div>${clock}`);
  expect(ground('ov-clock')).not.toBe(ground('ov-clock', 1));
});

chromiumTest.each([
  ['dark', 'invert(1)'],
  ['light', 'none'],
])('and pictures on buttons show in %s colours, whichever theme the app has', async (scheme, filter) => {
  await media('active', scheme);
  fill(document.body, html`<button class="ov-icon-button"><img></button>`);
  // The app gets the theme opposite to the system's scheme, so a filter that followed the app
  // would give the wrong result.
  document.body.className = `ov-theme-${scheme === 'dark' ? 'light' : 'dark'}`;
  expect(getComputedStyle(part('img')).filter).toBe(filter);
});
