/*
 * Checks a text field in a browser: its mark as wrong, its description for screen readers, its
 * disabled state, its layout with large letters and its `autocomplete`. The last test needs no
 * page, as it only splits a text into lines.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/app.css';
import { fill } from '../../foundation/markup.ts';
import { type TextFieldConfig, TextFieldElement } from './text-field.ts';

function open(conf: TextFieldConfig): TextFieldElement {
  fill(document.body, TextFieldElement.create(conf));
  return document.querySelector('text-field') as TextFieldElement;
}

test('a field stays marked as wrong until it is told otherwise', async () => {
  const field = open({ value: 'x', helperText: 'Help' });
  field.setHelperText('Taken');
  // Goes into the field, types and leaves it again: neither typing nor losing the focus may clear
  // the mark.
  await userEvent.keyboard('{Tab}y{Tab}');
  // Finds the text only if it directly follows a field marked as wrong, so it is undefined once
  // the mark is gone.
  const message = () => field.querySelector('.ov-field--invalid + .ov-field-helper-text')?.textContent;
  expect(message()).toBe('Taken');
  await expect.element(page.getByRole('textbox')).toBeInvalid();
  field.setHelperText('', true);
  expect(message()).toBeUndefined();
});

test('a screen reader hears what stands below a field', async () => {
  open({ value: 'x', helperText: 'Taken', comment: 'Separated by <b>commas</b>' });
  await expect.element(page.getByRole('textbox')).toHaveAccessibleDescription('Taken Separated by commas');
});

test('its attribute says from the start whether it is disabled', () => {
  const field = open({ disabled: true });
  expect(field.hasAttribute('disabled')).toBe(true);
  field.disabled = false;
  expect([field.hasAttribute('disabled'), field.querySelector('input')?.disabled]).toEqual([false, false]);
});

test.each(['text', 'textarea'])('in a field for %s, large letters stay below the label', (fieldType) => {
  // Doubles all sizes that depend on the root's font size. It is set on the document, so it has to
  // be removed for the next test.
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const field = open({ label: 'Name', value: 'e4', fieldType });
  // The result is in document order, so this relies on the input standing before its label.
  const [input, label] = [...field.querySelectorAll('input, textarea, .ov-field-label')];
  expect(input?.getBoundingClientRect().top).toBeGreaterThanOrEqual(label?.getBoundingClientRect().bottom ?? 0);
});

// null means that the attribute is missing. A label for the completion wins over `autoComplete:
// false`.
test.each([
  [{}, null],
  [{ autoComplete: false }, 'off'],
  [{ autoComplete: false, autoCompleteLabel: 'username' }, 'username'],
])('%o lets the browser complete: %s', (conf, completion) => {
  expect(open(conf).querySelector('input')?.getAttribute('autocomplete')).toBe(completion);
});

test('the lines of a text are those that say something, unchanged', () => {
  // Line ends of both kinds are removed and blank lines dropped, but the spaces around a kept line
  // stay.
  expect(TextFieldElement.linesToArray(' e4\r\n\n  \nd4 ')).toEqual([' e4', 'd4 ']);
  expect(TextFieldElement.linesToArray(undefined)).toEqual([]);
});
