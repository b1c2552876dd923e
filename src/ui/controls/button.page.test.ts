/*
 * Checks buttons in a real browser: what a tap or a key does, which name a screen reader gets, and
 * how labels, icons and pictures are drawn. A test puts its markup on the page with `show`, acts
 * on the element, and then looks at its events or its DOM. `show` fills the whole body, so the
 * button of an earlier test is gone.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import '../../foundation/input/tap.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from './button.ts';
import { CardElement } from './card.ts';
import { IconButton } from './icon.ts';

function show(markup: Markup): ButtonElement {
  // The element returned is whatever control the markup holds, a card too. The cast matters to the
  // tests that use a button's own members.
  fill(document.body, html`<main>${markup}</main>`);
  return document.querySelector('main > *') as ButtonElement;
}

test.each([
  ['a button', ButtonElement.create({ label: 'Go' })],
  ['a button that is named in markup', html`<ov-button icon-only icon-name="add" aria-label="Go"></ov-button>`],
  ['an icon button', IconButton.createHTML({ iconName: 'add', tooltip: 'Go' })],
  ["a card's icon", CardElement.create({ titleIcon: 'add', titleIconLabel: 'Go' })],
])('%s is pressed once by a tap, by a held Enter key and by the space bar', async (_kind, markup) => {
  let taps = 0;
  show(markup).addEventListener('tap', () => taps++);
  await page.getByRole('button', { name: 'Go' }).click();
  // Enter goes down five times before it is let go, and the space bar follows. With the click that
  // makes three taps, so the repeats of a held key must not count.
  await userEvent.keyboard('{Enter>5/} ');
  expect(taps).toBe(3);
});

// A tooltip that contains the label, in whatever case, is the name by itself: "Next" is part of
// "Show the next problem". "Start the engine" lacks "Go", so the label goes in front. A mere sign
// such as ">" is left out.
test.each([
  ['Next', 'Show the next problem', 'Show the next problem'],
  ['Go', 'Start the engine', 'Go: Start the engine'],
  ['&gt;', 'Next month', 'Next month'],
])('a button that shows "%s" and means "%s" is called "%s"', (label, tooltip, name) => {
  show(ButtonElement.create({ label, tooltip }));
  expect(document.querySelector('button')?.ariaLabel).toBe(name);
});

test('the chosen one of several buttons says so', async () => {
  show(ButtonElement.create({ label: 'Go' })).accent = true;
  await expect.element(page.getByRole('button', { pressed: true })).toBeVisible();
});

test('a disabled button takes no tap', async () => {
  const button = show(ButtonElement.create({ label: 'Go' }));
  let taps = 0;
  button.addEventListener('tap', () => taps++);
  button.disabled = true;
  // `force` skips the wait for an enabled element, which would end in a timeout here.
  await userEvent.click(button, { force: true });
  expect(taps).toBe(0);
});

test('an icon button catches no taps beside it while its font loads', () => {
  // Without its font the icon is a plain text far wider than the button. A point 2 pixels to the
  // right of the button must still hit `main`, not the text that sticks out.
  show(ButtonElement.create({ iconOnly: true, iconName: 'an_icon_that_is_still_a_text' }));
  const button = document.querySelector('button') as HTMLButtonElement;
  const { right, top } = button.getBoundingClientRect();
  expect(document.elementFromPoint(right + 2, top + 22)).toBe(document.querySelector('main'));
});

test('a press shows as soon as the finger lands, and a short one for long enough', async () => {
  show(ButtonElement.create({ label: 'Go' }));
  const button = document.querySelector('button') as HTMLButtonElement;
  const isMarked = () => button.classList.contains('ov-pressed');
  button.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(isMarked()).toBe(true);
  // The press ends at once, yet the mark outlasts it and goes a little later, hence the poll
  // below.
  button.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
  expect(isMarked()).toBe(true);
  await expect.poll(isMarked).toBe(false);
});

test('an icon toggle reports what the user does, not what the code does', async () => {
  const star = { iconOnly: true, iconName: 'star', toggleIconName: 'star_border', name: 'x' };
  const button = show(ButtonElement.create(star));
  const news: unknown[] = [];
  button.addEventListener('change', (event) => news.push((event as CustomEvent).detail));
  await page.getByRole('button').click();
  button.toggle(false);
  expect([button.isOn(), news]).toEqual([false, [{ value: true, name: 'x', type: 'toggle' }]]);
});

// A label given as a string is read as markup, while a value inside `html` is escaped. With its
// own spinner the button has two and then one, without it one and then none.
test.each([false, true])("a new label takes the old label's spinner away, not the button's own (%s)", (own) => {
  const button = show(ButtonElement.create({ label: 'Seek', appendSpinner: own }));
  button.label = 'Seeking<circular-progress></circular-progress>';
  expect(button.querySelectorAll('circular-progress').length).toBe(Number(own) + 1);
  button.label = html`${'<b>Seek'}`;
  expect([button.textContent, button.querySelectorAll('circular-progress').length]).toEqual(['<b>Seek', Number(own)]);
});

test.each([{ iconOnly: true }, { fabMini: true }])('a new icon is drawn as an icon: %o', (kind) => {
  const button = show(ButtonElement.create({ ...kind, iconName: 'play_arrow' }));
  button.iconName = 'pause';
  expect(button.querySelector('.material-icons')?.textContent).toBe('pause');
});

// A short name is completed to a path below /images with ".svg" at its end; a full path stays as
// it is.
test.each([
  ['flags/de', '/images/flags/de.svg'],
  ['/images/cpu.svg', '/images/cpu.svg'],
])('the picture %s lies at %s', (svgIconName, address) => {
  const button = show(ButtonElement.create({ iconOnly: true, svgIconName }));
  expect(button.querySelector('img')?.getAttribute('src')).toBe(address);
});
