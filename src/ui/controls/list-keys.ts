/** How long after a letter the next one continues the word. */
const WORD_MS = 1000;

let typed = { word: '', at: 0 };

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
  const isLetter = event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey && !event.altKey;
  if (!isLetter) return undefined;
  const isNew = event.timeStamp - typed.at > WORD_MS;
  typed = { word: (isNew ? '' : typed.word) + event.key.toLowerCase(), at: event.timeStamp };
  // The first letter again leads on; more letters may still mean the same entry.
  const start = Math.max(0, place + (isNew ? 1 : 0));
  const round = [...entries.slice(start), ...entries.slice(0, start)];
  return round.find((entry) => textOf(entry).startsWith(typed.word));
}

/** An icon's name is none of it. */
function textOf(entry: Element): string {
  const text = entry.querySelector('span:not(.material-icons)') ?? entry;
  return text.textContent?.trim().toLowerCase() ?? '';
}
