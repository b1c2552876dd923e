/*
 * Opens forms with tabs and checks which panel shows, how the arrow buttons and keys move between
 * panels, and that the selected tab stays in view. Hidden panels still belong to the form, so
 * their fields must appear in its values.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { html } from '../../foundation/markup.ts';
import { openForm } from '../form/test-form.ts';
import type { TabsElement } from './tabs.ts';

test('one panel shows at a time, and the form reads them all', async () => {
  const field = (name: string) => ({ type: 'TextField', name, label: name, value: name });
  const form = openForm({
    children: [
      {
        type: 'Tabs',
        backForwardButtons: true,
        tabs: [
          { label: 'A', children: [field('a')] },
          { label: '<i>', children: [field('b')], tabLabelClasses: 'second', comment: html`<b>Note</b>` },
          { label: 'C', ignoreTab: true },
          { label: 'D', html: html`<u>D</u>` },
        ],
      },
    ],
  });
  const tabs = form.querySelector('ov-tabs') as TabsElement;
  // Gives the index of the visible panel, then whether the back and forward buttons are disabled.
  // A hidden panel has no height.
  const shown = () => {
    const panels = [...tabs.querySelectorAll<HTMLElement>('.ov-tab-panel')];
    const arrows = [...tabs.querySelectorAll<HTMLButtonElement>('ov-button button')].map(({ disabled }) => disabled);
    return [panels.findIndex((panel) => panel.offsetHeight > 0), ...arrows];
  };
  expect(form.getFormJSON()).toEqual({ a: 'a', b: 'b' });
  expect(shown()).toEqual([0, true, false]);
  await userEvent.click(tabs.querySelector('.second') as Element);
  expect(shown()).toEqual([1, false, false]);
  await userEvent.click(tabs.querySelector('.ov-tabs-scroll-indicator-forward') as Element);
  // Tab C is left out by `ignoreTab`, so D is the third panel, index 2, and the last: forward is
  // disabled.
  expect(shown()).toEqual([2, false, true]);
  // An index past the end leaves the selection as it is.
  tabs.selectTab(9);
  expect(shown()).toEqual([2, false, true]);
  tabs.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
  // Home only moves the focus to the first tab; Enter then selects it.
  await userEvent.keyboard('{Home}{Enter}');
  expect(shown()).toEqual([0, true, false]);
  tabs.destroy();
});

test('the selected tab stays in sight when its row becomes narrow', async () => {
  const tabs = Array.from({ length: 12 }, (_, i) => ({ label: `Settings ${i}`, active: i === 11 }));
  const form = openForm({ children: [{ type: 'Tabs', tabs }] });
  const row = form.querySelector('.ov-tab-row') as HTMLElement;
  // The row gets narrow after the tabs were laid out, so the last tab has to be brought back into
  // view. Up to 2 pixels may stick out.
  for (const width of ['2000px', '300px']) {
    form.style.width = width;
    await expect
      .poll(() => (row.lastElementChild?.getBoundingClientRect().right ?? 0) - row.getBoundingClientRect().right)
      .toBeLessThan(2);
  }
});
