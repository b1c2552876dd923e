/*
 * Puts a button in a header row at the top of a scrolled area, focuses it, and checks that the
 * area has not moved. The area is 300 pixels high and its content 2000, so there is room to
 * scroll.
 */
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
  // The body outlives the test, so its mark has to be taken off again.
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
  // Focusing an element lets the browser scroll it into view, which would change the 500 set
  // above.
  button.focus();
  expect(main.scrollTop).toBe(500);
});
