/*
 * Adds feature records at run time and checks what a shell built afterwards makes of them:
 * entries, addresses, views, buttons and open dialogs. `addFeatures` appends to one list for the
 * whole module and nothing here empties it, so the tests share it, and each takes a tag and a view
 * name of its own.
 */
import { afterEach, expect, test } from 'vitest';
import { html } from '../foundation/markup.ts';
import { DialogElement } from '../ui/notices/dialog.ts';
import { addFeatures } from './app-feature.ts';
import { openShell } from './test-shell.ts';

/**
 * The tests change the address through the shell, so the original one is put back for whatever
 * runs next.
 */
const testAddress = location.href;
afterEach(() => history.replaceState(null, '', testAddress));

/**
 * Texts come in the order of the document, not of the selector, and elements that aren't visible
 * are left out.
 */
const shown = (selector: string) =>
  [...document.querySelectorAll(selector)].filter((element) => element.checkVisibility()).map((e) => e.textContent);

test('a record alone gives a feature its square, entry, address, view, title and buttons', async () => {
  openShell().pushRoute('/board-vision');
  expect(document.body.textContent).not.toContain('vision');

  const done: string[] = [];
  let arrive = () => {};
  // The element is defined only once `arrive` is called, so the test decides when the code has
  // loaded.
  const code = new Promise<void>((resolve) => {
    arrive = resolve;
  }).then(() => customElements.define('board-vision', class extends HTMLElement {}));
  addFeatures({
    tag: 'board-vision',
    load: () => code,
    title: 'Board vision',
    address: '/board-vision',
    view: 'vision',
    bar: () => html`<button>Next square</button>`,
    opened: (_, { wish, isFirst }) => void done.push(`${wish} ${isFirst}`),
    square: { label: 'Train your vision', pieces: 'K' },
    icon: 'visibility',
  });
  const shell = openShell();
  expect(shown('.ov-home-mobile-panel ov-button')).toContain('Train your vision');
  expect(shown('nav a > span')).toContain('Board vision');
  shell.pushRoute('/board-vision');
  expect(document.body.classList).toContain('ov-mobile-view-vision');
  // The home panel is part of the selector but adds no text, which shows that it is hidden now.
  expect(shown('h1, .ov-header button, .ov-home-mobile-panel')).toEqual(['menu', 'Next square', 'Board vision']);

  // Late code does only what the user still wants.
  for (const wish of ['a', 'b']) shell.openView('vision', undefined, wish);
  // The view was opened three times before the code came: by its address, then with the wishes "a"
  // and "b". `opened` runs just once, with the last wish, and still counts as the first visit.
  arrive();
  await expect.poll(() => done).toEqual(['b true']);
  shell.showHome();
  expect(shown('.ov-header button, board-vision')).toEqual(['menu']);
});

test('an element whose code is there finds its buttons in the bar as soon as it comes to life', () => {
  const found: unknown[] = [];
  class Screen extends HTMLElement {
    connectedCallback(): void {
      found.push(document.querySelector('.ov-header .ov-early-button'));
    }
  }
  // Defined before the shell exists, so `connectedCallback` runs as soon as the element is in the
  // page. The bar must be drawn by then, or the query finds null.
  customElements.define('early-screen', Screen);
  const bar = () => html`<button class="ov-early-button"></button>`;
  addFeatures({ tag: 'early-screen', view: 'early', bar });
  openShell().openView('early');
  expect(found).toEqual([expect.any(HTMLButtonElement)]);
});

test('a dialog goes with the page of the view that it was opened over', () => {
  addFeatures({ tag: 'paged-screen', view: 'paged', address: '/paged', pages: { info: 'Details' } });
  const shell = openShell();
  shell.openView('paged', 'info');
  const dialog = DialogElement.showInfo('Counters');
  // Opening the same page again isn't leaving it, so the dialog stays. Only the step from "info"
  // to the view's main page closes it.
  shell.openView('paged', 'info');
  expect(dialog.closed).toBe(false);
  shell.openView('paged');
  expect(dialog.closed).toBe(true);
});
