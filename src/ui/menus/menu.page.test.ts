/*
 * Runs the menu in a real browser, with real taps, keys and scrolling, and checks when it opens,
 * chooses and closes. Each test first calls `openMenu`, which rebuilds the page and makes a closed
 * menu; the test then opens it by a tap or `open()`. Clicks that reach a link or an entry are
 * collected in arrays. Closing that follows from an observer arrives later, so those checks poll.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill, html } from '../../foundation/markup.ts';
import { Menu } from './menu.ts';

let menu: Menu;
afterEach(() => menu.destroy());

/** A button with a menu below it that covers a link, and a second link beside the menu. */
function openMenu() {
  fill(
    document.body,
    html`<main style="height: 100%; overflow: auto"><button aria-haspopup="menu" style="display: block">Sort</button>
      <div class="ov-menu"><ul role="menu" tabindex="-1">${['Name', 'Date'].map((name) => html`<li role="menuitem">${name}</li>`)}</ul></div>
      <a href="#below" style="display: block; width: 100px; height: 100px">Below</a><a href="#beside">Beside</a>
      <p style="height: 5000px"></p></main>`,
  );
  const button = document.querySelector('button') as HTMLButtonElement;
  const root = document.querySelector('.ov-menu') as HTMLElement;
  const chosen: (string | null)[] = [];
  const pressed: (string | null)[] = [];
  menu = new Menu(root, button, (entry) => chosen.push(entry.textContent));
  // The menu doesn't listen for clicks on its anchor, so its owner has to connect the two.
  button.addEventListener('click', () => menu.toggle());
  for (const link of document.querySelectorAll('a')) {
    link.addEventListener('click', (click) => {
      // Following the link would change the hash, and the `popstate` from that closes an open
      // menu.
      click.preventDefault();
      pressed.push(link.textContent);
    });
  }
  return { button, root, chosen, pressed, main: button.parentElement as HTMLElement };
}

test('of two quick taps the first opens the menu, or chooses from it, and the second does nothing', async () => {
  const { button, chosen, pressed } = openMenu();
  expect(button.ariaExpanded).toBe('false');
  // The second click calls `toggle` less than `OPENING_MS` after the opening, so the menu stays
  // open.
  await userEvent.dblClick(button);
  expect([menu.isOpen, button.ariaExpanded]).toEqual([true, 'true']);
  await userEvent.dblClick(page.getByRole('menuitem', { name: 'Date' }));
  expect([menu.isOpen, chosen, pressed]).toEqual([false, ['Date'], []]);
  await userEvent.click(page.getByText('Below')); // its place is soon free again
  expect(pressed).toEqual(['Below']);
});

test('a tap beside the open menu closes it and presses nothing', async () => {
  const { pressed } = openMenu();
  menu.open();
  // Without `force`, the click would wait until the menu's box no longer covers the link.
  const tap = () => userEvent.click(page.getByText('Beside'), { force: true });
  await expect.poll(() => tap().then(() => menu.isOpen)).toBe(false); // the first ones may still belong to the opening
  expect(pressed).toEqual([]);
});

test('an open menu stays at its button while the page moves, and closes when that is out of sight', async () => {
  const { button, root, main } = openMenu();
  menu.open();
  main.scrollTop = 10;
  await expect.poll(() => root.getBoundingClientRect().top).toBeCloseTo(button.getBoundingClientRect().bottom, 0);
  expect(menu.isOpen).toBe(true);
  main.scrollTop = 500;
  await expect.poll(() => menu.isOpen).toBe(false);
});

test('where a web view has no popovers, a menu opens without scrolling its button out of sight', () => {
  const { main } = openMenu();
  const { togglePopover } = HTMLElement.prototype;
  onTestFinished(() => void Object.assign(HTMLElement.prototype, { togglePopover }));
  Reflect.deleteProperty(HTMLElement.prototype, 'togglePopover');
  // The transform makes `main` the containing block even of fixed boxes inside it.
  Object.assign(main.style, { height: '60px', transform: 'scale(1)' }); // the list now scrolls with the page
  menu.open();
  expect(main.scrollTop).toBe(0);
});

test('a menu closes at "Back"', async () => {
  openMenu();
  menu.open();
  // No element takes the focus here, so `_focusLeft` leaves the menu open. Escape then misses the
  // list's own key handler, and only the watcher from `watchBack` can close the menu.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}'); // on a computer this key stands for it
  expect(menu.isOpen).toBe(false);
});

test('a menu closes with the view around it, and when the focus is taken elsewhere', async () => {
  const { main } = openMenu();
  menu.open();
  // `focusout` fires during this call, so no polling is needed.
  document.querySelector('a')?.focus();
  expect(menu.isOpen).toBe(false);
  menu.open();
  main.inert = true; // as a dialog that fades out
  await expect.poll(() => menu.isOpen).toBe(false);
  main.inert = false;
  menu.open();
  // A hidden anchor has no box, so the `IntersectionObserver` reports it as out of sight.
  main.hidden = true;
  await expect.poll(() => menu.isOpen).toBe(false);
});
