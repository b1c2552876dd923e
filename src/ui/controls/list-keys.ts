/** A letter typed this soon after another one continues the word. */
const WORD_MS = 1000;

/** The word that is being typed, and the entry that begins with it. */
let typed: { word: string; at: number; entry?: HTMLElement | undefined } = { word: '', at: 0 };

/**
 * The entry of a list that a key moves the focus to: the next or the previous one, the first or the last, or one that
 * begins with the typed word. Undefined for any other key.
 */
export function entryByKey(event: KeyboardEvent, entries: readonly HTMLElement[]): HTMLElement | undefined {
  const place = entries.findIndex((entry) => entry.contains(document.activeElement));
  switch (event.key) {
    case 'ArrowDown':
      return entries[place + 1] ?? entries[0];
    case 'ArrowUp':
      return entries[place - 1] ?? entries.at(-1);
    case 'Home':
      return entries[0];
    case 'End':
      return entries.at(-1);
  }
  return isLetter(event) ? entryByLetter(event, entries, place) : undefined;
}

/** Whether a key presses the focused entry. While a word is being typed, a blank belongs to it: "last 9". */
export function isPress({ key, timeStamp, target }: KeyboardEvent): boolean {
  const isTyping = target === typed.entry && timeStamp - typed.at < WORD_MS;
  return key === 'Enter' || (key === ' ' && !isTyping);
}

/** Whether a key adds to a word. */
export function isLetter(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey } = event;
  return key.length === 1 && !isPress(event) && !ctrlKey && !metaKey && !altKey;
}

/**
 * The first letter of a word moves on to the next entry that begins with it. More letters can stay on the same entry. A
 * letter that doesn't fit begins a new word. If no entry begins with that either, the focus stays.
 */
function entryByLetter({ key, timeStamp }: KeyboardEvent, entries: readonly HTMLElement[], place: number) {
  const beginning = (word: string, start: number) =>
    [...entries.slice(start), ...entries.slice(0, start)].find((entry) => textOf(entry).startsWith(word));
  const letter = key.toLowerCase();
  const word = timeStamp - typed.at < WORD_MS ? typed.word + letter : letter;
  const same = word === letter ? undefined : beginning(word, Math.max(0, place));
  const entry = same ?? beginning(letter, place + 1);
  typed = { word: same ? word : letter, at: timeStamp, entry };
  return entry ?? entries[place];
}

/** The text of an entry, without the name of its icon. */
function textOf(entry: Element): string {
  const text = entry.querySelector('span:not(.material-icons)') ?? entry;
  return text.textContent?.trim().toLowerCase() ?? '';
}
