/*
 * Drives a select in a browser, both by code and by mouse and keyboard, and compares what it
 * reports with what it holds. `open` puts a new select on the page and returns it with the list of
 * the values reported so far, a reader for its state and a way to pick an entry. The tests cover
 * the first choice, silent changes, removed entries, typing to find an entry, and where the list
 * appears. Since `news` collects every change, an event too many fails a test just as a missing
 * one does.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill, html } from '../../foundation/markup.ts';
import { type SelectConfig, SelectElement } from './select.ts';

/**
 * The selected value is given as the text '2' while the entries hold numbers: both are compared as
 * texts. The label of the second entry is markup, which the tests expect to find unescaped.
 */
const choices = SelectElement.createChoices(
  [
    { label: 'One', value: 1 },
    { label: '<i>Two</i>', value: 2 },
    { label: 'Three', value: 3 },
  ],
  '2',
);

function open(conf: SelectConfig = { choices }) {
  fill(document.body, html`<main></main>`);
  const main = document.querySelector('main') as Element;
  const news: unknown[] = [];
  // Listens on the parent before the select exists, so that an event fired while it is being set
  // up would be caught too.
  main.addEventListener('change', (event) => news.push((event as CustomEvent).detail.value));
  fill(main, SelectElement.create(conf));
  const select = main.firstElementChild as SelectElement;
  /** What a form would read, and what the user sees. */
  const state = () => [select.querySelector('input')?.value, select.querySelector('.ov-select-text')?.innerHTML];
  const pick = async (name: string) => {
    select.open();
    await page.getByRole('option', { name }).click();
    // Waits until the old list is gone; otherwise a second `pick` could find an entry of the list
    // that is just closing.
    await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  };
  return { select, news, state, pick };
}

// Without a marked choice the first entry counts, and its value 0 is not taken for empty.
// `addEmpty` puts an empty entry before 'A', but a choice that is marked as selected wins over it,
// even with an empty value.
test.each<[SelectConfig, string[]]>([
  [{ choices }, ['2', '<i>Two</i>']],
  [{ choices: [{ label: 'A', value: 0 }, { label: 'B' }] }, ['0', 'A']],
  [{ choices: [{ label: 'A', value: 'a' }], addEmpty: true }, ['', '']],
  [{ choices: [{ label: 'All', value: '', selected: true }], addEmpty: true }, ['', 'All']],
  [{}, ['', '']],
])('a select starts with its choice, and fires nothing (%#)', (conf, start) => {
  const { news, state } = open(conf);
  expect([state(), news]).toEqual([start, []]);
});

test('the empty entry has the name of the select', async () => {
  const { select } = open({ label: 'Field', choices: [{ label: 'A', value: 'a' }], addEmpty: true });
  // Nothing is chosen yet, so the empty entry is the current one and gets the focus on opening.
  select.open();
  await expect.element(page.getByRole('option', { name: 'Field' })).toHaveFocus();
});

test('set by code, it reports each new value once, unless it was told to be silent', () => {
  const { select, news, state } = open();
  // Setting 1 reports '1', and index 0 is that same entry, so it adds nothing. The silent change
  // to '2' stays out of `news`, and so does setting '2' again.
  Object.assign(select, { value: 1 });
  select.selectedIndex = 0;
  select.supressNextChangeEvent();
  select.value = '2';
  select.value = '2';
  expect([news, state()]).toEqual([['1'], ['2', '<i>Two</i>']]);
  // The silence covered one change only, so this one is reported again.
  select.value = '1';
  expect(news).toEqual(['1', '1']);
});

test('configured anew, it still reports a change once', () => {
  const { select, news } = open();
  select.setConfig({ choices: [{ value: () => 1 }, { value: () => 2 }] });
  // The select has now been configured twice. If its listeners had been doubled as well, `news`
  // would hold '2' twice.
  select.value = '2';
  expect(news).toEqual(['2']);
});

test('a listener can take a choice back, each time that it is made', async () => {
  const { select, news, state, pick } = open();
  select.addEventListener('change', () => {
    // Without this, taking the choice back would be a change of its own, and `news` would also
    // hold a '2'.
    select.supressNextChangeEvent();
    select.value = '2';
  });
  await pick('Three');
  // The same entry can be picked again because the choice is back at '2'; each pick therefore
  // reports a '3'.
  await pick('Three');
  expect([news, state()]).toEqual([
    ['3', '3'],
    ['2', '<i>Two</i>'],
  ]);
});

test('an entry that is removed takes its choice with it, and the others keep their values', async () => {
  const { select, news, state, pick } = open();
  // It is async so that awaiting it lets pending microtasks run before the state is read.
  const remove = async (value: number) => select.querySelector(`[data-value="${value}"]`)?.remove();
  await remove(1);
  expect([news, state()]).toEqual([[], ['2', '<i>Two</i>']]);
  await pick('Three');
  // The chosen entry itself goes, so the choice falls to the first one left, and that is reported
  // as a change to '2'.
  await remove(3);
  expect([news, state()]).toEqual([
    ['3', '2'],
    ['2', '<i>Two</i>'],
  ]);
});

test('a value can be set right after an entry was removed', () => {
  const { select, news, state } = open();
  select.querySelector('[data-value="1"]')?.remove();
  // Follows the removal without a pause, when 'Three' has just moved from the third place to the
  // second.
  select.value = '3';
  expect([news, state()]).toEqual([['3'], ['3', 'Three']]);
});

test('a disabled entry does not take the place of a removed one', async () => {
  const { select } = open({ choices: [{ value: 1 }, { value: 2, disabled: true }, { value: 3 }] });
  select.querySelector('[data-value="1"]')?.remove();
  await expect.poll(() => select.querySelector('input')?.value).toBe('3');
});

/** Sets the time of all events from now on, however slow the browser is. */
function setEventTime(ms: number): void {
  // `timeStamp` is a getter on the prototype, so replacing it there reaches the events that the
  // browser creates itself.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(ms);
  onTestFinished(() => time.mockRestore());
}

test('letters lead to an entry, also from outside the list, and Escape leaves the choice alone', async () => {
  const { select, news } = open();
  setEventTime(1e9);
  const button = select.querySelector('button') as HTMLButtonElement;
  button.focus();
  // 'Two' also starts with a T, but it is the current choice, so the search goes on to 'Three'.
  await userEvent.keyboard('t');
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');
  expect(document.activeElement?.textContent).toBe('Three');
  await userEvent.keyboard('{Escape}');
  expect([news, document.activeElement]).toEqual([[], button]);
  // Far later than the first letter, so that the O starts a new word instead of continuing the T.
  setEventTime(2e9);
  await userEvent.keyboard('o{Enter}');
  expect([news, document.activeElement]).toEqual([['1'], button]);
  setEventTime(3e9);
  await userEvent.keyboard('thr{Enter}');
  expect([news, button.ariaExpanded]).toEqual([['1', '3'], 'false']);
});

test('a blank belongs to the word that is being typed, and else presses', async () => {
  const { select, news } = open({ choices: ['All', 'Last 9', 'Last 90'].map((label) => ({ label, value: label })) });
  setEventTime(4e9);
  select.querySelector('button')?.focus();
  // 'last 9' already fits an entry, and the 0 leads on to 'Last 90'. The blank in between must not
  // choose anything.
  await userEvent.keyboard('last 90{Enter}');
  // The time has not moved on, yet after Enter the word is over: the first blank opens the list,
  // Home goes to 'All', and the second blank chooses it.
  await userEvent.keyboard(' {Home} ');
  expect(news).toEqual(['Last 90', 'All']);
});

test('a held Enter key opens the list and chooses nothing', async () => {
  const { select } = open();
  const button = select.querySelector('button') as HTMLButtonElement;
  button.focus();
  // Sends five keydowns before the release. The first opens the list; the repeats must not choose
  // the entry that then has the focus, which would close it again.
  await userEvent.keyboard('{Enter>5/}');
  expect(button.ariaExpanded).toBe('true');
});

test('disabled while it is open, a select closes and can no longer be changed', async () => {
  const { select } = open();
  select.open();
  select.disabled = true;
  await expect.element(page.getByRole('option', { name: 'Three' })).not.toBeInTheDocument();
  expect(select.value).toBe('2');
});

test('a long word makes the list no wider than its select, and a wrong choice is told', async () => {
  // 96 letters without a place to break. If they stuck out, `scrollWidth` would be larger than
  // `clientWidth`.
  const { select } = open({ choices: [{ label: 'Mannschaftsmeisterschaft'.repeat(4) }] });
  select.style.width = '200px';
  select.setHelperText('');
  await expect.element(page.getByRole('button')).toBeInvalid();
  select.open();
  const list = select.querySelector('ul') as Element;
  expect([list.clientWidth, list.scrollWidth]).toEqual([200, 200]);
});

test('the list opens beside its select, also in a box that is moved and cuts off what reaches over its edge', async () => {
  const { select } = open();
  const box = select.parentElement as HTMLElement;
  // `overflow` would clip a list laid out inside the box, and `transform` makes the box the
  // reference even for fixed positions, so coordinates of the window would be off by 90 and 70
  // pixels.
  box.style.cssText =
    'position: absolute; width: 200px; height: 80px; overflow: hidden; transform: translate(90px, 70px)';
  select.open();
  const entry = page.getByRole('option', { name: 'Three' });
  await expect.element(entry).toBeVisible();
  const list = select.querySelector('.ov-menu') as Element;
  await expect.poll(() => list.getBoundingClientRect().left).toBeCloseTo(select.getBoundingClientRect().left, 0);
  await entry.click(); // it lies below the box
  expect(select.value).toBe('3');
});

test('without a top layer in the web view, the list still opens below its select in a box that is moved', async () => {
  const { togglePopover } = HTMLElement.prototype;
  // Has to happen before the select opens its list, and is undone at the end because all tests
  // here share the prototype.
  Reflect.deleteProperty(HTMLElement.prototype, 'togglePopover');
  onTestFinished(() => void Object.assign(HTMLElement.prototype, { togglePopover }));
  const { select } = open();
  (select.parentElement as HTMLElement).style.cssText = 'position: absolute; transform: translate(90px, 70px)';
  select.open();
  await expect.element(page.getByRole('option', { name: 'Three' })).toBeVisible();
  const list = select.querySelector('.ov-menu') as Element;
  await expect.poll(() => list.getBoundingClientRect().left).toBeCloseTo(select.getBoundingClientRect().left, 0);
  expect(list.getBoundingClientRect().top).toBeCloseTo(select.getBoundingClientRect().bottom, 0);
});
