/*
 * Opens context menus by click, key and event, and checks their entries, their place and the
 * commands they tell. `openAt` draws the button and creates the menu in the shared `menu`
 * variable, and `opened` must be awaited before a test measures or uses the keyboard. After each
 * test the menu is destroyed and must have left the page.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill, html, trusted } from '../../foundation/markup.ts';
import { ContextMenu } from './context-menu.ts';

const page = document.createElement('main');
document.body.append(page);

const texts = (selector: string) => [...document.querySelectorAll(selector)].map((node) => node.textContent?.trim());

/** Waits until the menu has the focus and stands still. */
async function opened(): Promise<void> {
  // While the focus is outside the menu this yields undefined, which differs from an empty list,
  // so the poll goes on until the menu has the focus and no animation is left.
  await expect.poll(() => document.activeElement?.closest('.ov-context-menu')?.getAnimations()).toEqual([]);
}

let menu: ContextMenu;
afterEach(() => {
  // Only the latest menu is destroyed, so a test should call `openAt` once.
  menu.destroy();
  expect(document.querySelector('.ov-context-menu')).toBeNull();
});

/** A button whose lower edge lies this far above the window's. */
function openAt(above: number, options: ConstructorParameters<typeof ContextMenu>[0] = {}) {
  // The button is 40px high, so its middle lies `above` + 20 px over the window's lower edge.
  fill(page, trusted(`<button style="position:fixed;left:20px;height:40px;bottom:${above}px"><b>Open</b></button>`));
  menu = new ContextMenu({ targets: [{ className: 'main button' }], ...options });
  // The inner element is returned, so a press starts below the button and the menu has to find its
  // target among the ancestors.
  return page.querySelector('b') as Element;
}

test('a menu tells one command for each opening, by finger or keyboard', async () => {
  const asked: unknown[] = [];
  const button = openAt(500, {
    generateContextActions: (target, { label }) => {
      asked.push(target.localName, String(label));
      return [
        { name: 'a', label: '<b>A</b>', icon: 'edit' },
        { name: 'b', label: 'B' },
      ];
    },
  });
  // The interpolated '<i>' is escaped, so the heading shows it as text, while `String(label)`
  // gives the escaped form.
  menu.setContext({ label: html`1. e4 ${'<i>'}` });
  const told: unknown[] = [];
  menu.on('ov-context-action', ({ cmd, context }) => void told.push(cmd, String(context.label)));
  await userEvent.click(button);
  await opened();
  // The first 'edit' is the text of the icon, which `textContent` joins to the label.
  expect(texts('.ov-context-menu li')).toEqual(['1. e4 <i>', 'edit<b>A</b>', 'B']);
  expect(texts(`#${document.activeElement?.getAttribute('aria-labelledby')}`)).toEqual(['1. e4 <i>']);
  expect(asked).toEqual(['button', '1. e4 &lt;i&gt;']);
  // The heading is a list entry too, but pressing it must tell no command.
  await userEvent.click(document.querySelector('.ov-context-menu-header') as Element);
  expect(told).toEqual([]);
  await userEvent.click(document.querySelector('.ov-context-menu-cmd') as Element);
  expect(told).toEqual(['a', '1. e4 &lt;i&gt;']);
  // The next click has to wait for the closing, or it could meet the menu that is still open.
  await expect.poll(() => document.querySelector('.ov-menu--open')).toBeNull();

  await userEvent.click(button);
  await opened();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  // Each command adds two entries, its name and its label, so the second command starts at index
  // 2.
  expect(told[2]).toBe('b');
  expect(document.querySelectorAll('.ov-context-menu').length).toBe(1);
});

test('a step back in the history closes the menu, and no command follows', async () => {
  await userEvent.click(openAt(500));
  await opened();
  const told: unknown[] = [];
  menu.on('ov-context-action', ({ cmd }) => void told.push(cmd));
  window.dispatchEvent(new PopStateEvent('popstate'));
  // The tap follows in the same turn, before a closing animation could take the entry away.
  document.querySelector('.ov-context-menu-cmd')?.dispatchEvent(new Event('tap', { bubbles: true }));
  expect([document.querySelector('.ov-menu--open'), told]).toEqual([null, []]);
});

// One pixel decides the direction: at 289 the middle of the button is 309px above the window's
// lower edge and the menu opens upwards, at 290 it is 310px and the menu opens downwards.
test.each([
  [289, 'up', 'finger'],
  [290, 'down', 'finger'],
  [290, 'down', 'keyboard'],
])('%i px above the lower edge it opens %swards, by %s', async (above, direction, means) => {
  const button = openAt(above);
  // The key must reach the button itself, as its inner element cannot take the focus.
  button.parentElement?.focus();
  await (means === 'finger' ? userEvent.click(button) : userEvent.keyboard('{Enter}'));
  await opened();
  const { top, bottom } = (document.querySelector('.ov-context-menu') as Element).getBoundingClientRect();
  const pressed = window.innerHeight - above - 20;
  // The edge that faces the button, the bottom one when opening upwards, must meet the button's
  // middle; fractions of a pixel are tolerated.
  expect(Math.abs((direction === 'up' ? bottom : top) - pressed)).toBeLessThan(2);
});

test('a menu stays closed when the trigger is refused, and then leaves the event alone', () => {
  // Without targets the menu is opened only by the direct call of `trigger` below.
  const button = openAt(500, { checkTrigger: () => false, targets: [] });
  const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true });
  let refused: boolean | undefined;
  button.addEventListener('contextmenu', (e) => {
    refused = menu.trigger({ e: e as never });
  });
  // Listeners run during the dispatch, so `refused` is set before the next line reads it.
  button.dispatchEvent(event);
  expect([refused, event.defaultPrevented, document.querySelector('.ov-context-menu')]).toEqual([true, false, null]);
});
