/*
 * Emulates the wish for less motion in Chromium, then checks that an endless animation stops and
 * that a new size applies without delay.
 */
import { afterAll, beforeAll, expect } from 'vitest';
import { cdp } from 'vitest/browser';
import { chromiumTest } from '../foundation/page/test-browsers.ts';
import './app.css';
import { fill, html } from '../foundation/markup.ts';

const wishMotion = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });

beforeAll(() => wishMotion('reduce'));
afterAll(() => wishMotion(''));

function box(style: string): HTMLElement {
  fill(document.body, html`<style>@keyframes blink { to { opacity: 0 } }</style><div style="${style}"></div>`);
  return document.querySelector('div') as HTMLElement;
}

chromiumTest('with less motion, an endless animation comes to rest', async () => {
  const blinking = box('animation: blink 1s infinite');
  // An animation leaves this list once it has ended, which may take a moment, hence the poll.
  await expect.poll(() => blinking.getAnimations()).toEqual([]);
});

chromiumTest('with less motion, a new size can still be measured at once', () => {
  const growing = box('width: 10px');
  expect(growing.offsetWidth).toBe(10);
  growing.style.width = '20px';
  // Reading offsetWidth forces a layout in the same turn. Even a very short transition on the
  // width could still give 10 here.
  expect(growing.offsetWidth).toBe(20);
});
