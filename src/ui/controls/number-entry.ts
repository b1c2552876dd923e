import { writeNumber } from '../../foundation/i18n/number-text.ts';
import { isForWord } from '../../foundation/input/is-for-word.ts';
import { fill, html } from '../../foundation/markup.ts';
import { readTypedNumber } from '../notices/typed-number.ts';

interface NumberEntry {
  value: number;
  label: string;
  /** The input's `data-type`, which tells it from a form's own fields. */
  type: string;
  canBeNegative: boolean;
  /** Called with the typed number, or undefined. It must replace the input. */
  done(typed: number | undefined): void;
}

/** Shows an input in `place` until the user presses Enter or leaves it, or `life` ends. Escape discards the text. */
export function askForNumber(place: Element, entry: NumberEntry, life: AbortSignal): void {
  const { value, label, type, canBeNegative, done } = entry;
  const keys = canBeNegative ? 'text' : 'decimal'; // an iPhone's keypad for numbers has no minus sign
  fill(
    place,
    html`<input type="text" inputmode="${keys}" size="4" enterkeyhint="done" data-type="${type}" aria-label="${label}" value="${writeNumber(value)}">`,
  );
  const input = place.firstElementChild as HTMLInputElement;
  const open = new AbortController();
  const { signal } = open;
  const finish = () => {
    open.abort();
    input.blur();
    done(input.value.trim() ? readTypedNumber(input.value) : undefined);
  };
  const keyPressed = (event: KeyboardEvent) => {
    if ((event.key !== 'Enter' && event.key !== 'Escape') || isForWord(event)) return;
    event.preventDefault(); // Enter would submit the form, and Escape close the dialog around it
    if (event.key === 'Escape') input.value = '';
    finish();
  };
  life.addEventListener('abort', () => open.abort(), { signal });
  input.addEventListener('blur', finish, { signal });
  input.addEventListener('keydown', keyPressed, { signal });
  // A finger's tap on "Ok" comes before the input loses the focus, and would read the old number.
  document.addEventListener('pointerdown', ({ target }) => target === input || finish(), { signal, capture: true });
  input.focus();
  input.select();
}
