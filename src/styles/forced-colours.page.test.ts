import { afterAll, beforeAll, expect } from 'vitest';
import { cdp } from 'vitest/browser';
import { chromiumTest } from '../foundation/page/test-browsers.ts';
import { openForm, part } from '../ui/form/test-form.ts';

const media = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
const ground = (selector: string, index?: number) => getComputedStyle(part(selector, index)).backgroundColor;

beforeAll(() => media('active'));
afterAll(() => media(''));

chromiumTest('where the system forces its colours, sliders have them, too', () => {
  openForm({ children: [{ type: 'DoubleRangeSlider' }, { type: 'Button' }] });
  expect(ground('.ov-range-knob')).toBe(getComputedStyle(part('button')).borderColor);
});

chromiumTest.each([
  ['ImageRadio', 'image-radio span'],
  ['SelectList', '.ov-selectable-item'],
])('and a chosen tile of %s differs from the others', (type, tile) => {
  const choices = [{ value: 1, checked: true, selected: true }, { value: 2 }];
  openForm({ children: [{ type, choices }] });
  expect(ground(tile)).not.toBe(ground(tile, 1));
});
