import { expect, onTestFinished, test } from 'vitest';
import './app.css';
import { fill, html } from '../foundation/markup.ts';

/** Lets a row stay in sight while the whole page scrolls. */
const FLAT = 'display: contents';

test.each([
  [
    'tabs',
    html`<ov-form style="${FLAT}"><ov-tabs style="${FLAT}"><p class="ov-tab-bar--holder"><button></button></p></ov-tabs></ov-form>`,
  ],
  [
    'a table',
    html`<table style="${FLAT}"><thead style="${FLAT}"><tr style="display: block"><th><button></button></th></tr></thead></table>`,
  ],
])('the page stays in its place when the row of %s at its top gets the focus', (_, content) => {
  document.body.dataset.wayBack = 'joined';
  onTestFinished(() => {
    delete document.body.dataset.wayBack;
  });
  fill(
    document.body,
    html`<main class="ov-main" style="height: 300px"><mobile-ui><div><div style="height: 2000px">${content}</div></div></mobile-ui></main>`,
  );
  const [main, button] = ['main', 'button'].map((name) => document.querySelector(name)) as [HTMLElement, HTMLElement];
  main.scrollTop = 500;
  expect(button.getBoundingClientRect().top - main.getBoundingClientRect().top).toBeLessThan(50);
  button.focus();
  expect(main.scrollTop).toBe(500);
});

test.each(['ov-problem-register-button', 'ov-problem-give-up-button'])(
  'a new "%s" ignores taps for a moment, because they may be meant for the button before it',
  async (name) => {
    fill(document.body, html`<button class="${name}">Go</button>`);
    const button = document.querySelector('button') as HTMLElement;
    const { left, top } = button.getBoundingClientRect();
    const tapped = () => document.elementFromPoint(left + 5, top + 5);
    expect(tapped()).not.toBe(button);
    await expect.poll(tapped).toBe(button);
  },
);
