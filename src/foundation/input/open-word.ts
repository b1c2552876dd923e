// Most phones' keyboards compose each word: it stays open until the next space. If a script changes the text around it
// meanwhile, the browser forgets the begun word, and the keyboard writes it a second time. So others' changes to a text
// in which the user may be typing wait for the end of the word.

import { DeviceInfo } from '../page/device.ts';
import { runningTime } from '../time/running-time.ts';

/**
 * Android's keyboards leave a word open while its user pauses. After this time, changes no longer wait: the keyboard
 * notices them before the next letter.
 */
const MAX_PAUSE_MS = 5000;
/** No event tells that a script has changed the text, or that the pause is over. */
const CHECK_MS = 250;

interface Word {
  field: Element;
  /** The field or, in formatted text, the part with the cursor. */
  place: Node;
  /** The text of that place after the last letter. */
  text: string;
  time: number;
}

interface Change {
  element: Element;
  run: () => void;
  life: AbortSignal | undefined;
}

let open: Word | undefined;
const waiting = new Set<Change>();
let nextCheck: ReturnType<typeof setTimeout> | undefined;

const textOf = (place: Node) => (place as HTMLInputElement).value ?? place.textContent;

function typed(event: Event): void {
  const field = event.target as HTMLElement;
  const { type, isComposing = open?.field === field } = event as InputEvent; // older iPhones don't tell
  const place = (field.isContentEditable && getSelection()?.focusNode) || field;
  const isOpen = type === 'compositionstart' || isComposing;
  open = isOpen ? { field, place, text: textOf(place), time: runningTime() } : undefined;
}

function ended(): void {
  open = undefined;
  runDue();
}

for (const type of ['compositionstart', 'input']) window.addEventListener(type, typed, true);
// Comes last, so that the field's own listeners have read the word.
window.addEventListener('compositionend', ended);

/** Whether a keyboard is composing a word in an element. */
export function hasOpenWord(element: Element): boolean {
  if (!open || !element.contains(open.field)) return false;
  const { field, place, text, time } = open;
  const isOver = DeviceInfo.isAndroid() && runningTime() - time > MAX_PAUSE_MS;
  return !isOver && field.contains(document.activeElement) && field.contains(place) && textOf(place) === text;
}

/**
 * Changes the text of an element: at once, or at the end of the word that a keyboard is composing there. If several
 * changes wait, they keep their order. They are dropped when `life` ends.
 */
export function afterWord(element: Element, change: () => void, life?: AbortSignal): void {
  waiting.add({ element, run: change, life });
  runDue();
}

function runDue(): void {
  clearTimeout(nextCheck);
  nextCheck = undefined;
  for (const change of waiting) {
    if (!change.life?.aborted && hasOpenWord(change.element)) {
      nextCheck ??= setTimeout(runDue, CHECK_MS);
      continue;
    }
    waiting.delete(change);
    if (!change.life?.aborted) change.run();
  }
}
