/*
 * Operates the filter panel as a user does, by mouse and keyboard, in a real page. Each test
 * creates a panel with saved or allowed filters, unfolds it with `toggle`, and walks through the
 * steps of a filter: its field, its operator, its value and the confirmation. Results are read
 * from the `filtersChanged` event, which carries the full list of filters, or from the labels and
 * the focus on the page.
 */
import '../../styles/app.css';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../../foundation/markup.ts';
import type { FilterSpec } from '../records.ts';
import './filter-panel.ts';
import { FilterPanel } from './filter-panel.ts';

/** A saved filter. Another element of this page has the same id. */
const rated: FilterSpec = { id: 'ov-57', fieldName: 'playingRated', operatorName: null, value: true };
const long = { ...rated, id: 'mine', fieldName: 'gameNumMoves', operatorName: 'greaterThan', value: 40 };

test('one of two saved filters is removed, and the other stays', async () => {
  // The paragraph shares its id with the first filter. A removal that searched the whole document
  // by id would take the paragraph instead, so it must still be there at the end.
  fill(document.body, html`<p id="ov-57"></p>${FilterPanel.create({ filters: [rated, long], allowedFilters: [] })}`);
  const panel = document.querySelector('filter-panel') as FilterPanel;
  const changed = vi.fn();
  panel.on('filtersChanged', changed);
  panel.toggle();
  const chips = () => [...panel.querySelectorAll('.ov-chip-label')].map((e) => e.textContent);
  expect(chips()).toEqual(['Rated is true', 'Number of moves is greater than 40']);
  // The first such button belongs to the first chip, so `long` has to remain.
  await userEvent.click(panel.querySelector('[aria-label="Remove"]') as Element);
  await expect.poll(() => changed.mock.calls.length).toBe(1);
  expect(changed.mock.calls[0]?.[0].filters).toEqual([long]);
  expect(chips()).toEqual(['Number of moves is greater than 40']);
  expect(document.querySelector('#ov-57')).not.toBeNull();
  panel.destroy();
});

test('the day that a new filter shows can be confirmed as it is', async () => {
  fill(document.body, html`${FilterPanel.create({ filters: [], allowedFilters: ['gameFinishTime', 'playingRated'] })}`);
  const panel = document.querySelector('filter-panel') as FilterPanel;
  const changed = vi.fn();
  panel.on('filtersChanged', changed);
  panel.toggle();
  await page.getByRole('button', { name: 'Add filter' }).click();
  await page.getByRole('option', { name: 'Game Finish Time' }).click();
  // Without `exact`, "on" would match any option whose name contains these letters.
  await page.getByRole('option', { name: 'on', exact: true }).click();
  await page.getByRole('button', { name: 'Confirm filter' }).click();
  // Midnight in local time: the filter's value is a date without a time of day, and the user
  // confirms it untouched.
  const today = new Date(new Date().setHours(0, 0, 0, 0));
  expect(changed.mock.calls[0]?.[0].filters).toMatchObject([{ operatorName: 'equalDate', value: today }]);
  // The focus must move to the new chip, since the button that was pressed belongs to the form
  // that closes.
  expect(document.activeElement?.textContent).toMatch(/^Game Finish Time on/);
  panel.destroy();
});

test('a filter without a value or an operator cannot be confirmed, also not with Enter', async () => {
  fill(document.body, html`${FilterPanel.create({ filters: [long], allowedFilters: ['gameNumMoves'] })}`);
  const panel = document.querySelector('filter-panel') as FilterPanel;
  panel.toggle();
  const confirm = page.getByRole('button', { name: 'Confirm filter' });
  // Picks the operator by its position in the list, so these numbers depend on the order of the
  // operators for this field.
  const compare = async (operator: number) => {
    await page.getByRole('button', { name: 'Operator' }).click();
    await page.getByRole('option').nth(operator).click();
  };
  await page.getByRole('button', { name: 'Number of moves is' }).click();
  await expect.element(confirm).toBeVisible();
  await page.getByLabelText('Value').fill('');
  await compare(4);
  await expect.element(confirm).not.toBeInTheDocument();
  // A comma is accepted as the decimal sign, as "0,5" shows below; here the letter makes the text
  // invalid.
  await page.getByLabelText('Value').fill('0,x');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please enter a number');
  await expect.element(confirm).not.toBeInTheDocument();
  await page.getByLabelText('Value').fill('0,5');
  await expect.element(confirm).toBeVisible();
  // This choice leaves the filter without a usable operator, so the confirmation goes although the
  // value is still valid.
  await compare(0);
  await expect.element(confirm).not.toBeInTheDocument();
  await page.getByRole('option').nth(4).click(); // the list has opened by itself
  await page.getByLabelText('Value').fill('');
  // The first Enter meets an empty value and must do nothing. The field keeps the focus, so 30 can
  // be typed and the second Enter confirms it.
  await userEvent.keyboard('{Enter}30{Enter}');
  await expect.element(page.getByRole('button', { name: /^Number of moves .* 30$/ })).toBeVisible();
  panel.destroy();
});

test("values below zero get a keyboard with a minus sign, which an iPhone's keypad for numbers lacks", async () => {
  fill(document.body, html`${FilterPanel.create({ allowedFilters: ['gameEvalAtEnd', 'playingRated'] })}`);
  const panel = document.querySelector('filter-panel') as FilterPanel;
  panel.toggle();
  await page.getByRole('button', { name: 'Add filter' }).click();
  await page.getByRole('option', { name: 'Eval at end' }).click();
  await page.getByRole('option', { name: 'is at least' }).click();
  // An evaluation can be negative, so the field may not ask for the decimal keypad. The fields of
  // a range are checked separately below, as they are other inputs.
  await expect.element(page.getByLabelText('Value')).not.toHaveAttribute('inputmode', 'decimal');
  await page.getByRole('button', { name: 'Operator' }).click();
  await page.getByRole('option', { name: 'is between' }).click();
  await userEvent.click(panel.querySelector('.ov-range-min-value') as Element);
  expect(panel.querySelector<HTMLInputElement>('.ov-range-min-value input')?.inputMode).toBe('text');
  panel.destroy();
});

test('a filter that was confirmed below a long list is in sight', async () => {
  // The tall paragraph keeps the box scrollable even after the list of options has closed.
  const content = html`${FilterPanel.create({ allowedFilters: ['resultType', 'playingRated'] })}<p style="height: 900px"></p>`;
  fill(document.body, html`<div style="height: 300px; overflow: auto">${content}</div>`);
  const panel = document.querySelector('filter-panel') as FilterPanel;
  panel.toggle();
  await page.getByRole('button', { name: 'Add filter' }).click();
  await page.getByRole('option', { name: 'Result reason' }).click();
  await page.getByRole('option', { name: 'any of', exact: true }).click();
  await page.getByRole('option', { name: 'Checkmate' }).click();
  // Scrolls down to the button, as a user would have to, which can move the top of the panel out
  // of the box.
  panel.querySelector('.ov-new-filter-confirm-button')?.scrollIntoView();
  await page.getByRole('button', { name: 'Confirm filter' }).click();
  // Both positions are measured from the window, so the panel's top is in sight if it is not above
  // that of the box around it.
  const { top } = panel.getBoundingClientRect();
  expect(top).toBeGreaterThanOrEqual(panel.parentElement?.getBoundingClientRect().top ?? 0);
  panel.destroy();
});

test('a typed end of a range counts when the filter is confirmed at once', async () => {
  fill(document.body, html`${FilterPanel.create({ allowedFilters: ['opponentRating', 'playingRated'] })}`);
  const panel = document.querySelector('filter-panel') as FilterPanel;
  const changed = vi.fn();
  panel.on('filtersChanged', changed);
  panel.toggle();
  await page.getByRole('button', { name: 'Add filter' }).click();
  await page.getByRole('option', { name: 'Opponent rating' }).click();
  await page.getByRole('option', { name: 'is between' }).click();
  await userEvent.click(panel.querySelector('.ov-range-min-value') as Element);
  // Selects the old number and types over it. No Enter follows, so the click on the confirm button
  // has to take in the text still being edited.
  await userEvent.keyboard('{Control>}a{/Control}1520');
  await page.getByRole('button', { name: 'Confirm filter' }).click();
  // The upper end was not touched and keeps the 3000 that the range began with.
  expect(changed.mock.calls[0]?.[0].filters).toMatchObject([{ value: { minValue: 1520, maxValue: 3000 } }]);
  panel.destroy();
});
