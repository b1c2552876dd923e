/*
 * Checks in a browser page that mouse, keyboard and code change the same checkboxes, and that only
 * the user's changes fire events. Each test calls open, which redraws the body and records
 * "action" from the control and "change" from its boxes.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill } from '../../foundation/markup.ts';
import { MultiSelectElement } from './multi-select.ts';

/**
 * The number 0 is falsy, so it shows that such a value still reaches its attribute, where it is
 * read back as the text 0.
 */
const MOTIFS = [
  { label: 'Fork', value: 'fork' },
  { label: 'Pin', value: 0, selected: true },
  { label: '<i>Skewer</i>', value: 'skewer' },
];

function open(choices = MOTIFS) {
  fill(document.body, MultiSelectElement.create({ name: 'motifs', label: 'Motifs', choices }));
  const list = document.querySelector('multi-select') as MultiSelectElement;
  const actions: unknown[] = [];
  const changes: Event[] = [];
  list.addEventListener('action', (event) => actions.push((event as CustomEvent).detail));
  list.addEventListener('change', (event) => changes.push(event));
  const all = (selector: string) => [...list.querySelectorAll<HTMLElement>(selector)];
  const tap = (selector: string, index: number) => all(selector)[index]?.click();
  /** The checked values, once it is clear that a screen reader is told the same ones. */
  const checked = () => {
    const values = all('input:checked').map((box) => box.getAttribute('value'));
    expect(all('[aria-selected="true"][aria-checked="true"]').map((entry) => entry.dataset.value)).toEqual(values);
    return values;
  };
  return { list, actions, changes, tap, checked };
}

test.each(['input', 'li > span'])('a tap on "%s" toggles its entry once', (part) => {
  const { list, actions, changes, tap, checked } = open();
  expect([list.selectedIndex, checked()]).toEqual([[1], ['0']]);
  tap(part, 0);
  expect([checked(), changes.length]).toEqual([['fork', '0'], 1]);
  expect(actions).toEqual([{ value: undefined, selectedIndex: [0, 1], name: 'motifs', type: 'select' }]);
  // Only the next change is silent: Pin goes off without an action, then Fork goes off and reports
  // the empty selection.
  list.supressNextChangeEvent();
  tap(part, 1);
  tap(part, 0);
  expect([checked(), actions.slice(1)]).toMatchObject([[], [{ selectedIndex: [] }]]);
});

test('the keyboard walks the entries, and checks one or all', async () => {
  const { actions, checked } = open();
  // Tab stops at the first entry, two arrows lead to the third, and the blank checks it.
  await userEvent.keyboard('{Tab}{ArrowDown}{ArrowDown} ');
  expect(checked()).toEqual(['0', 'skewer']);
  // Two of three entries are checked, so this checks all instead of clearing them.
  await userEvent.keyboard('{Control>}a{/Control}');
  expect(actions).toMatchObject([{ selectedIndex: [1, 2] }, { selectedIndex: [0, 1, 2] }]);
});

test('with the Shift key, all entries since the last pressed one follow this one', async () => {
  const { list, actions, changes, checked } = open();
  await userEvent.click(list.querySelector('li') as Element);
  // The click made Fork the start of a range from 0 to 2. Skewer gets checked, and Pin follows it.
  await userEvent.keyboard('{Shift>}{End} {/Shift}');
  expect(checked()).toEqual(['fork', '0', 'skewer']);
  // Skewer was pressed last, so the range is 1 to 2. Pin was checked, so both go off. Only the
  // pressed box is clicked, so a whole range fires one event of each kind.
  await userEvent.click(page.getByText('Pin'), { modifiers: ['Shift'] });
  expect([checked(), actions.length, changes.length]).toEqual([['fork'], 3, 3]);
});

test('code fills an empty list and checks entries without any event', () => {
  const { list, actions, changes, tap, checked } = open([]);
  list.setChoices(MOTIFS);
  expect(checked()).toEqual(['0']);
  list.selectedIndex = [0, 2];
  expect([checked(), actions, changes]).toEqual([['fork', 'skewer'], [], []]);
  tap('li > span', 2);
  expect([list.selectedIndex, actions.length]).toEqual([[0], 1]);
});
