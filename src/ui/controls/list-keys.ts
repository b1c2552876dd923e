/** How long after a letter the next one continues the word. */
const WORD_MS = 1000;

/** The word that is being typed, and the entry that it has led to. */
let typed: { word: string; at: number; entry?: HTMLElement | undefined } = { word: '', at: 0 };

/**
 * The entry of a list that a key leads to: the one beside that with the focus, the first or the last, or the next that
 * begins with what is typed. Nothing for any other key.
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

/** Whether a key presses what has the focus. Within a word's time a blank belongs to the word: "last 9". */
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
 * The first letter again leads on; more letters may still mean the same entry. One that fits no word begins a new one, and
 * stays where it is when no entry begins with it either.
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

/** An icon's name is none of it. */
function textOf(entry: Element): string {
  const text = entry.querySelector('span:not(.material-icons)') ?? entry;
  return text.textContent?.trim().toLowerCase() ?? '';
}
