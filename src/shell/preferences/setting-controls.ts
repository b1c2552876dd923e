import { writeNumber } from '../../foundation/i18n/number-text.ts';
import { readNumber } from '../../foundation/i18n/read-number.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { SelectElement } from '../../ui/controls/select.ts';
import type { SingleRangeSliderElement } from '../../ui/controls/single-range-slider.ts';
import type { TextFieldElement } from '../../ui/controls/text-field.ts';
import type { TickControl } from '../../ui/controls/tick-control.ts';
import type { Form } from '../../ui/form/form.ts';
import type { FormChild } from '../../ui/form/form-types.ts';
import { isTypedNumber, type PreferenceRecord, type PreferenceValue, toShownValue } from './preference-values.ts';

/** The labels of a control's choices, by their values. */
export type Choices = Record<string, string>;

/** The sizes of a board that is alone in sight. */
export const boardSizes = (): Choices => ({
  maximum: translate('Maximum'),
  'very-large': translate('Very large'),
  large: translate('Large'),
  medium: translate('Medium'),
  small: translate('Small'),
});

/** The text of a field that shows a stored value. */
export function toShownText(name: string, stored: PreferenceValue): string {
  const shown = toShownValue(name, stored);
  return typeof shown === 'number' ? writeNumber(shown) : String(shown);
}

/** Converts a typed text to the one that is sent. Returns undefined if it should be a number but isn't. */
export function readTyped(name: string, typed: string): string | undefined {
  return isTypedNumber(name) ? typed.trim() && readNumber(typed)?.toString() : typed;
}

/** Calls `save` for each change in a form of settings, and `saveTyped` for each text typed into a field with a name. */
export function saveEachChange(
  form: Form,
  save: (name: string, value: unknown) => void,
  saveTyped: (name: string, text: string) => void = save,
): void {
  const selected = ({ name = '', value }: { name?: string; value: unknown }) => save(name, value);
  form.on('selectChange', selected);
  form.on('selectedListItem', selected);
  form.on('inputChange', ({ name = '', value, checked, type }) => {
    if (type === 'checkbox') save(name, Boolean(checked));
    else if (type === 'text' && name) saveTyped(name, String(value));
    else if (type === 'range' || (type === 'radio' && checked)) save(name, value);
  });
}

/** Creates controls for preferences, with their values from a record. Each control has the name of its preference. */
export class SettingControls {
  private readonly _record: PreferenceRecord;

  constructor(record: PreferenceRecord) {
    this._record = record;
  }

  shown(name: string): string {
    return String(toShownValue(name, this._record[name]));
  }

  /** A box of a checkbox group. */
  box(name: string, label: string): { name: string; label: string; checked: boolean } {
    return { name, label, checked: Boolean(toShownValue(name, this._record[name])) };
  }

  toggle(name: string, label: string, comment?: string): FormChild {
    return { type: 'Toggle', ...this.box(name, label), comment };
  }

  text(name: string, label: string, more: object): FormChild {
    return { type: 'TextField', name, label, value: this.shown(name), ...more };
  }

  select(name: string, label: string, choices: Choices): FormChild {
    return { type: 'Select', name, label, choices: this._list(name, choices, 'selected') };
  }

  radios(name: string, label: string, choices: Choices): FormChild {
    return { type: 'RadioGroup', name, label, choices: this._list(name, choices, 'checked') };
  }

  /** A slider that begins at 0. */
  slider(
    name: string,
    label: string,
    scale: { maximum: number; step: number; maxLabel: string; width?: string },
  ): FormChild {
    const initialValue = Number(this.shown(name));
    return { type: 'SingleRangeSlider', name, label, minimum: 0, minLabel: '0 ', initialValue, ...scale };
  }

  private _list(name: string, choices: Choices, mark: 'selected' | 'checked'): object[] {
    return Object.entries(choices).map(([value, label]) => ({ value, label, [mark]: value === this.shown(name) }));
  }
}

/** Controls below a heading. */
export function group(label: string, children: FormChild[]): FormChild {
  return { type: 'Group', label, direction: 'column', children };
}

/**
 * Shows a stored value in the control of its preference, without a change event. Keeps a text that the user is typing.
 */
export function showStoredValue(form: Element, name: string, stored: PreferenceValue): void {
  const shown = toShownValue(name, stored);
  const inputName = name === 'user_email' ? 'new_email_entry' : name;
  for (const input of form.querySelectorAll('input')) {
    if (input.name !== inputName) continue;
    const field = input.closest<TextFieldElement>('text-field');
    if (!field) show(input, shown);
    else if (input !== document.activeElement) field.value = toShownText(name, stored);
  }
}

function show(input: HTMLInputElement, shown: string | number | boolean): void {
  const tick = input.closest<TickControl>('ov-toggle, ov-checkbox, ov-radio');
  const select = input.closest<SelectElement>('ov-select');
  if (tick) tick.checked = input.type === 'radio' ? input.value === String(shown) : Boolean(shown);
  if (select && select.value !== String(shown)) {
    select.supressNextChangeEvent();
    select.value = String(shown);
  }
  input.closest<SingleRangeSliderElement>('single-range-slider')?.setValue(Number(shown));
}
