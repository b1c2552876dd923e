/*
 * Opens attribute editors and checks which values reach `okCallback` after a press on "Ok", and
 * when the dialog stays open instead. Creating an editor opens its dialog at once, so the tests
 * find it in the page rather than through the editor.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import type { DialogElement } from '../notices/dialog.ts';
import { type Attribute, AttributeEditor } from './attribute-editor.ts';
import { ATTACK, part } from './test-form.ts';

const dialog = () => part<DialogElement>('ov-dialog');
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const choices = (marks = {}) => [
  { label: 'One', value: 1 },
  { label: 'Two', value: 2, ...marks },
];

// A closed dialog may have left by itself.
afterEach(() => document.querySelector<DialogElement>('ov-dialog')?.destroy());

// Choices are matched as texts, so '2' finds the value 2. A given value replaces the marks: the
// radio value 1 wins over the checked 'Two'. Without a value the marks stay. One ticked box
// arrives as a text, several as a list.
test.each<[Omit<Attribute, 'name'>, unknown]>([
  [{ type: 'boolean' }, false],
  [{ type: 'boolean', value: 1 }, true],
  [{ type: 'number' }, '0'],
  [{ type: 'text' }, undefined],
  [{ type: 'textarea', value: ATTACK }, ATTACK],
  [{ type: 'select', value: '2', choices: choices() }, '2'],
  [{ type: 'radiobox', value: 1, choices: choices({ checked: true }) }, '1'],
  [{ type: 'checkbox', value: [1, '2'], choices: choices() }, ['1', '2']],
  [{ type: 'checkbox', choices: choices({ checked: true }) }, '2'],
])('the attribute %j arrives as %j', async (attribute, value) => {
  const okCallback = vi.fn();
  new AttributeEditor({ attributes: [{ name: ATTACK, label: ATTACK, ...attribute }], okCallback });
  const opened = dialog();
  // The text serves as name and label, and must not turn into an element.
  expect(opened.querySelector('img')).toBeNull();
  await press('Ok');
  expect([okCallback.mock.calls, opened.closed]).toEqual([[[{ [ATTACK]: value }]], true]);
});

test('a number with a decimal comma arrives with a point, and what is no number keeps the dialog open', async () => {
  setDateLocale('de');
  const okCallback = vi.fn();
  new AttributeEditor({ attributes: [{ name: 'pawns', label: 'Pawns', type: 'number', value: 2.5 }], okCallback });
  const field = page.getByLabelText('Pawns');
  await expect.element(field).toHaveValue('2,5');
  await field.fill('two');
  // 'two' can't be read as a number, so submitting stops before the callback.
  await press('Ok');
  expect(okCallback).not.toHaveBeenCalled();
  await field.fill('0,5');
  await press('Ok');
  // Set back before the last expectation, so that its failure can't leave the German format to
  // later tests.
  setDateLocale('en');
  expect(okCallback.mock.calls).toEqual([[{ pawns: '0.5' }]]);
});

test('defaults take the place of values', () => {
  // Every object inherits a `constructor`, so this name shows that only the defaults' own keys
  // count.
  const attributes = ['rating', 'constructor'].map((name) => ({ name, value: 'own' }));
  new AttributeEditor({ attributes, defaults: { rating: 1500 } });
  expect(dialog().getFormJSON()).toEqual({ rating: '1500', constructor: 'own' });
});

test('refused values keep the dialog open, with the reason', async () => {
  const closeCallback = vi.fn();
  // The type is written out because the callback refers to `editor` inside its own initializer,
  // from which TypeScript can't infer it.
  const editor: AttributeEditor = new AttributeEditor({
    attributes: [{ name: 'depth' }],
    useErrorPanel: true,
    extraActions: [{ label: 'Reset' }],
    closeCallback,
    okCallback: () => {
      editor.setErrorMessage('<b>Too deep</b>');
      return false;
    },
  });
  expect(part('.ov-dialog-buttons').textContent).toMatch(/Cancel\s*Reset\s*Ok/);
  // The callback returns false, which keeps the dialog open with the message in its panel.
  await press('Ok');
  expect([part('[role="alert"] b').textContent, dialog().closed]).toEqual(['Too deep', false]);
  await press('Cancel');
  expect(closeCallback).toHaveBeenCalledOnce();
});
