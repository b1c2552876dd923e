/*
 * Builds small drawers by hand and works them through `SideMenu` with keys, calls and made-up
 * touches. The real style sheets are loaded, because some results depend on what is visible.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/app.css';
import './drawer.css';
import { SideMenu } from './side-menu.ts';

test('the arrows pass over an entry that shows only in another view', async () => {
  document.body.innerHTML = `<aside class="ov-side-menu"><nav>
    <a href="/">Home</a><a href="#" data-view="playing" hidden>Seek Formula</a><a href="/chess-tactics/">Tactics</a></nav></aside>`;
  new SideMenu(document.querySelector('aside') as HTMLElement).toggle();
  const focused = () => document.activeElement?.textContent;
  // Polls, as the focus may reach the first entry only some time after `toggle`. An arrow pressed
  // earlier would start from elsewhere.
  await expect.poll(focused).toBe('Home');
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Tactics');
});

test('what the browser sends for "Back" closes the drawer, wherever the focus is', async () => {
  document.body.innerHTML = '<aside class="ov-side-menu"><nav><a href="/">Home</a></nav></aside>';
  const menu = new SideMenu(document.querySelector('aside') as HTMLElement);
  menu.toggle();
  await expect.poll(() => document.activeElement?.tagName).toBe('A');
  // Without the blur, the key would be pressed on the link inside the drawer, and the test would
  // not show that it works from outside.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}'); // on a computer this key stands for it
  expect(menu.isOpen).toBe(false);
});

test('the drawer closes completely if an extension of the browser has turned animations off', async () => {
  // With this rule no animation runs, so no event reports the end of one. Closing must not depend
  // on such an event, or the drawer would stay in sight.
  document.body.innerHTML =
    '<style>* { animation: none !important }</style><aside class="ov-side-menu"><nav><a href="/">Home</a></nav></aside>';
  const drawer = document.querySelector('aside') as HTMLElement;
  const menu = new SideMenu(drawer);
  menu.toggle();
  expect(drawer.checkVisibility()).toBe(true);
  menu.close();
  await expect.poll(() => drawer.checkVisibility()).toBe(false);
});

test('several quick taps on "Menu" open the drawer, and not the entry that comes under the finger', () => {
  document.body.innerHTML =
    '<button>Menu</button><aside class="ov-side-menu"><nav><a href="#home">Home</a></nav></aside>';
  // The elements come in document order, whatever the order in the selector: button, drawer, link.
  const [button, drawer, home] = document.querySelectorAll<HTMLElement>('button, aside, a');
  const menu = new SideMenu(drawer as HTMLElement);
  button?.addEventListener('click', () => menu.toggle());
  // All touches share one point, like a finger that keeps tapping while the drawer slides in
  // beneath it.
  const touch = { bubbles: true, cancelable: true, pointerType: 'touch', detail: 1, clientX: 200, clientY: 200 };
  // The entries ignore the first taps after the drawer has opened.
  for (const target of [button, drawer, home]) {
    // Each target gets a whole tap. The first opens the drawer through the button's listener, the
    // next two land on the drawer and on its link.
    for (const type of ['pointerdown', 'pointerup', 'click']) target?.dispatchEvent(new PointerEvent(type, touch));
  }
  // A click that got through to the link would have set the hash to "#home", and a second toggle
  // would have closed the drawer.
  expect([menu.isOpen, location.hash]).toEqual([true, '']);
});
