/*
 * Takes the focused button away in various ways and checks where the focus goes. `keepFocus` is
 * called once, and its listeners serve all the tests, which draw the page anew in `document.body`.
 * The focus moves in an animation frame after the change, so the tests poll or wait for frames.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html, type Markup } from '../markup.ts';
import { keepFocus } from './keep-focus.ts';

keepFocus();

const row = (name: string) =>
  html`<li>${name} <input><button>Open ${name}</button><button>Delete ${name}</button></li>`;
const page = (rows: Markup) =>
  html`<header class="ov-header"><button>Menu</button><button>Next</button><button>Blitz</button></header><main><h1>Games</h1><section data-view="games"><p><button>Filter</button></p><ul>${rows}</ul></section></main>`;
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name) as HTMLButtonElement;
const list = () => document.querySelector('ul') as Element;
const removeCommand = (lost: Element) => {
  lost.className = 'ov-board-nav-action';
  lost.remove();
};
/**
 * The class makes the list a bound of the search. Without it, the search would go on to the
 * section and find "Filter".
 */
const removeAnswer = () => {
  list().className = 'ov-playing-mode-element';
  list().replaceChildren();
};

// A lost place is found again by index. "Delete B" is in row 1: once that row is gone, row 1 is C.
// "Delete C" is in row 2, which is cut to 1, the last row left, so B gets the focus.
test.each<[string, lost: string, change: (lost: HTMLButtonElement) => unknown, next: string]>([
  ['a removed row gives it to the next one', 'Delete B', (lost) => lost.closest('li')?.remove(), 'Delete C'],
  ['the last row gives it to the one before', 'Delete C', (lost) => lost.closest('li')?.remove(), 'Delete B'],
  ['a row that is drawn anew keeps it', 'Open B', () => fill(list(), html`${['A', 'B'].map(row)}`), 'Open B'],
  ['a disabled button gives it to its neighbour', 'Open B', (lost) => lost.toggleAttribute('disabled'), 'Delete B'],
  ['an empty list gives it to what is around it', 'Open B', () => fill(list(), html`<li>None</li>`), 'Filter'],
  ['a command in the top bar gives it to the heading', 'Next', (lost) => lost.remove(), 'Games'],
  ['a command below a board gives it to the heading', 'Delete B', removeCommand, 'Games'],
  ['the last answer of online play gives it to the heading', 'Open B', removeAnswer, 'Games'],
  ['an empty view gives it to the heading', 'Open B', () => document.querySelector('section')?.remove(), 'Games'],
])('%s', async (_, lost, change, next) => {
  fill(document.body, page(html`${['A', 'B', 'C'].map(row)}`));
  button(lost).focus();
  change(button(lost));
  await expect.poll(() => document.activeElement?.textContent).toBe(next);
});

test('a second press of the key that has removed a button does not press the next one', async () => {
  fill(document.body, page(html`${['A', 'B', 'C'].map(row)}`));
  list().addEventListener('click', ({ target }) => (target as Element).closest('li')?.remove());
  button('Delete A').focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement?.textContent).toBe('Delete B');
  // This press is to come within 400 ms of the move, so it is swallowed. Otherwise, B would go
  // too.
  await userEvent.keyboard('{Enter}');
  expect(list().children).toHaveLength(2);
});

test('the new place gets the repetitions of a held key only if it was pressed there', async () => {
  fill(document.body, page(row('A')));
  button('Open A').focus();
  button('Open A').disabled = true;
  await expect.poll(() => document.activeElement?.textContent).toBe('Delete A');
  const repeats: boolean[] = [];
  button('Delete A').addEventListener('keydown', ({ repeat }) => repeats.push(repeat));
  const press = (repeat: boolean) => {
    const event = new KeyboardEvent('keydown', { key: 'Enter', repeat });
    button('Delete A').dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + 1000 }));
  };
  // The events are dated 1000 ms ahead, past the 400 ms, so only `repeat` counts. The first is
  // swallowed, the fresh press releases the place, and the next repetition gets through.
  for (const repeat of [true, false, true]) press(repeat);
  expect(repeats).toEqual([false, true]);
});

test('a field that the user has left with a click on the page does not get the focus back', async () => {
  fill(document.body, page(row('A')));
  button('Open A').focus();
  button('Open A').blur();
  // In this frame, the button is still in reach, so `keepFocus` takes it as left on purpose and
  // forgets it.
  await new Promise(requestAnimationFrame);
  fill(list(), row('B'));
  // The removal is reported only after this frame has been requested, so the check may run after
  // it. The second frame is surely late enough.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(document.activeElement).toBe(document.body);
});

test('a button that a mouse has pressed away leaves the space bar to the page', async () => {
  fill(document.body, page(html`${['A', 'B'].map(row)}`));
  button('Open A').addEventListener('click', ({ currentTarget }) => (currentTarget as Element).remove());
  // After a mouse click, the button isn't `:focus-visible`, so only a modal dialog around it could
  // get the focus.
  await userEvent.click(button('Open A'));
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(document.activeElement).toBe(document.body);
});
