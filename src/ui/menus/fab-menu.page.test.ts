/*
 * Tests the floating menu in a real page: where its items go, what it reports, and how taps, keys
 * and other layers affect it. `openFab` draws a menu with four items of a fixed size and records
 * commands and openings in one list, so that the tests can check their order as well. Places are
 * read from the inline styles, while tests that need the items where they finally stand first
 * finish the animations.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent, page as window } from 'vitest/browser';
import '../../styles/app.css';
import './fab-menu.ts';
import { frontLayers } from '../../foundation/input/front-layers.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import { DialogElement } from '../notices/dialog.ts';
import { snackbar } from '../notices/snackbar.ts';
import type { FabMenu } from './fab-menu.ts';

/**
 * This element takes the name `page`, so the test runner's page is imported as `window`, which
 * hides the global of that name in this file.
 */
const page = document.createElement('main');
document.body.append(page);

// Runs after failed tests too, so that fake timers cannot stall the polling of later ones.
afterEach(() => void vi.useRealTimers());

const items = ['a', 'b', 'c', 'd'].map((name) => ({ name, label: name.toUpperCase(), icon: 'edit' }));

function openFab(attributes: string, size = 40): { fab: FabMenu; nodes: HTMLElement[]; told: unknown[] } {
  // The margins leave room on all sides. Filling the page also throws out the menu of an earlier
  // call without destroying it.
  fill(page, trusted(`<fab-menu style="margin:300px 180px" ${attributes}></fab-menu>`));
  const fab = page.firstElementChild as FabMenu;
  onTestFinished(() => fab.destroy());
  fab.setMenuItems(items);
  // Collected once: items that a test adds later are not among these nodes.
  const nodes = [...fab.querySelectorAll<HTMLElement>('.ov-fab-menu-item')];
  for (const node of nodes) node.style.width = node.style.height = `${size}px`;
  const told: unknown[] = [];
  fab.on('menuSelected', ({ cmd }) => void told.push(cmd));
  fab.on('fabMenuToggled', ({ open }) => void told.push(open));
  return { fab, nodes, told };
}

/**
 * Reads the offset that was set, not the one on the screen, so a running transition does not
 * matter.
 */
const place = ({ style }: HTMLElement) =>
  /translate3d\((\S+)px, (\S+)px/.exec(style.transform)?.slice(1).map(Number) as number[];

// The places are pairs of x and y, one pair for each item. With `type="down"`, a size of 30 and a
// spacing of 2, each step is 32. In `grid-above` a step is 42 and a row holds three items, so the
// fourth starts a second row at -42, -84.
test.each([
  ['', 40, [0, -40, 40, 0, 0, 40, -40, 0]],
  ['type="right"', 40, [40, 0, 80, 0, 120, 0, 160, 0]],
  ['type="right" first-spacing="50"', 40, [50, 0, 90, 0, 130, 0, 170, 0]],
  ['type="left" spacing="10"', 40, [-10, 0, -20, 0, -30, 0, -40, 0]],
  ['type="down" spacing="2"', 30, [0, 32, 0, 64, 0, 96, 0, 128]],
  ['type="up" spacing="2"', 30, [0, -32, 0, -64, 0, -96, 0, -128]],
  ['type="grid-above" spacing="2"', 40, [-42, -42, 0, -42, 42, -42, -42, -84]],
  ['type="grid-below" spacing="0" grid-width="2"', 40, [-20, 40, 20, 40, -20, 80, 20, 80]],
])('%s spreads its items', (attributes, size, places) => {
  const { fab, nodes } = openFab(attributes, size);
  fab.toggleMenu();
  // Adding 0 turns -0 into 0, which `toEqual` would tell apart.
  expect(nodes.flatMap(place).map((n) => n + 0)).toEqual(places);
  // Each item takes 45ms longer than the one before it, starting from 40 + 45 = 85.
  expect(nodes.map(({ style }) => style.transitionDuration)).toEqual(['85ms', '130ms', '175ms', '220ms']);
});

test('hidden items leave no gap, also after others were added, and a tapped one tells its command first', async () => {
  const { fab, nodes, told } = openFab('type="down" spacing="2"', 30);
  nodes[0]?.classList.add('ov-hidden');
  fab.addMenuItems([{ name: 'e', label: 'E' }]);
  // The second click of a double click must not close the menu again: `told` holds a single true.
  await userEvent.dblClick(fab.querySelector('.ov-fab-menu-open-button') as Element);
  // The hidden item gets no transform, and the second one moves up into the first place, 30 + 2 =
  // 32 px down.
  expect([nodes[0]?.style.transform, place(nodes[1] as HTMLElement)]).toEqual(['', [0, 32]]);
  await userEvent.dblClick(nodes[2] as Element);
  expect(told).toEqual([true, 'c', false]);
});

test('a notice leaves the entries of an open menu to the finger', () => {
  const { fab, nodes } = openFab('type="right"');
  snackbar.showToast('Saved');
  onTestFinished(() => snackbar.hide());
  const { left, top } = (snackbar.firstElementChild as Element).getBoundingClientRect();
  // Puts the menu's corner on the notice's, so that the two compete for the same spot.
  Object.assign(fab.style, { position: 'fixed', margin: 0, left: `${left}px`, top: `${top}px` });
  fab.toggleMenu();
  for (const animation of fab.getAnimations({ subtree: true })) animation.finish();
  const { x, y } = (nodes[0] as HTMLElement).getBoundingClientRect();
  // The items are 40px wide and high, so 20px inwards is the middle of the first one.
  expect(document.elementFromPoint(x + 20, y + 20)?.closest('fab-menu')).toBe(fab);
});

test('a tap elsewhere closes the menu, but not the one that has just opened it', () => {
  // Must come before the menu opens, so that the delay it starts then runs on the fake clock.
  vi.useFakeTimers();
  const { fab, told } = openFab('type="down" doc-click-close');
  const tap = (target: Element) => target.dispatchEvent(new Event('tap', { bubbles: true }));
  fab.toggleMenu();
  // No time has passed since the opening, so this tap counts as the one that caused it.
  tap(page);
  expect(told).toEqual([true]);
  vi.advanceTimersByTime(350);
  // By now taps elsewhere do count, which shows that a tap on the menu itself is exempt.
  tap(fab);
  expect(told).toEqual([true]);
  tap(page);
  expect(told).toEqual([true, false]);
});

test('a command that closes the menu itself leaves it closed', async () => {
  const { fab, nodes, told } = openFab('type="down"');
  // The listener closes the menu before the tap has been dealt with fully. One false at the end
  // shows that the menu neither opens again nor reports its closing twice.
  fab.on('menuSelected', () => fab.close());
  fab.toggleMenu();
  await userEvent.click(nodes[0] as Element);
  expect(told).toEqual([true, 'a', false]);
});

test('the keyboard opens the menu, chooses, and leaves it by Escape', async () => {
  const { fab, told } = openFab('type="down"');
  const button = fab.querySelector('.ov-fab-menu-open-button') as HTMLElement;
  const open = async () => {
    await userEvent.keyboard('{Enter}');
    // `finished` rejects when an animation is cancelled, and `allSettled` waits without failing on
    // that.
    await Promise.allSettled(fab.getAnimations({ subtree: true }).map(({ finished }) => finished));
  };
  button.focus();
  await open();
  expect(button.ariaExpanded).toBe('true');
  // The first Tab goes from the button to 'a', the second to 'b', and the space bar chooses it.
  await userEvent.keyboard('{Tab}{Tab} ');
  // The button is not focused again here, so this works only if choosing an item gave the focus
  // back to it.
  await open();
  await userEvent.keyboard('{Tab}{Escape}');
  expect(told).toEqual([true, 'b', false, true, false]);
  expect([document.activeElement, button.ariaExpanded]).toEqual([button, 'false']);
});

test('a menu that was removed while open is forgotten once another one opens', () => {
  const removed = openFab('').fab;
  removed.toggleMenu();
  // Drawing the second menu takes the first out of the page while it is still open; opening the
  // second must then drop the first from the layers.
  openFab('').fab.toggleMenu();
  expect([...frontLayers]).not.toContain(removed);
});

test('Escape closes the menu, and not also a dialog below it', async () => {
  const { fab } = openFab('type="down"');
  const dialog = DialogElement.showInfo('Saved');
  onTestFinished(() => dialog.destroy());
  // A dialog takes the focus when it opens. Without this wait it could pull the focus off the
  // button after the next line.
  await expect.poll(() => document.activeElement).toBe(dialog);
  fab.querySelector<HTMLElement>('.ov-fab-menu-open-button')?.focus();
  await userEvent.keyboard('{Enter}{Escape}');
  expect([fab.matches('.ov-fab-menu-open'), dialog.closed]).toEqual([false, false]);
});

test('"Back" closes the menu wherever the focus is', async () => {
  const { fab, told } = openFab('type="down"');
  fab.querySelector<HTMLElement>('.ov-fab-menu-open-button')?.focus();
  await userEvent.keyboard('{Enter}');
  // With the focus on no item, the key event does not pass through the menu, so a listener on the
  // menu alone would miss it.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}'); // on a computer this key stands for it
  expect(told).toEqual([true, false]);
});

test('a phone neither shows nor tells the key of a command', () => {
  const { fab } = openFab('type="down" use-labels="true"');
  onTestFinished(() => document.body.classList.remove('ov-using-touch'));
  fab.addMenuItems([{ name: 'chat', label: 'Chat', shortcut: 'c' }]);
  fab.toggleMenu();
  for (const flight of fab.getAnimations({ subtree: true })) flight.finish();
  // The match is exact, since 'Chat' would otherwise also count the button named 'Chat - c'.
  const named = (name: string) => window.getByRole('button', { name, exact: true }).elements().length;
  expect([named('A'), named('Chat - c'), named('Chat')]).toEqual([1, 1, 0]);
  // The class alone must switch the name: the items are not drawn again.
  document.body.classList.add('ov-using-touch');
  expect([named('A'), named('Chat - c'), named('Chat')]).toEqual([1, 0, 1]);
});

test('a menu has no button until it has items', () => {
  fill(page, trusted('<fab-menu></fab-menu>'));
  const fab = page.firstElementChild as FabMenu;
  const buttons = () => fab.querySelectorAll('[role="button"]').length;
  expect(buttons()).toBe(0);
  fab.addMenuItems(items);
  // Four items and the button that opens the menu.
  expect(buttons()).toBe(5);
});

test('a box that would cut off the upper items is scrolled', () => {
  const { fab, nodes } = openFab('type="grid-above"');
  onTestFinished(() => page.removeAttribute('style'));
  page.style.cssText = 'height: 320px; overflow: auto';
  // The menu starts 300px down, so at this position it lies about 10px below the box's upper edge,
  // and the rows above it would be cut off.
  page.scrollTop = 290;
  fab.toggleMenu();
  for (const flight of fab.getAnimations({ subtree: true })) flight.finish();
  const tops = nodes.map((node) => node.getBoundingClientRect().top);
  expect(Math.min(...tops)).toBeGreaterThanOrEqual(page.getBoundingClientRect().top);
});
