// Most phones' keyboards compose each word: it stays open until the next space. If a script changes the field's text
// meanwhile, the browser forgets the begun word, and the keyboard writes it a second time.

/** The field with the open word, and its text after the last letter. */
let open: { field: Element; text: string } | undefined;

const textOf = (field: Element) => (field as HTMLInputElement).value ?? field.textContent;

function typed(event: Event): void {
  const isOpen = event.type === 'compositionstart' || (event as InputEvent).isComposing;
  const field = event.target as Element;
  open = isOpen ? { field, text: textOf(field) } : undefined;
}

for (const type of ['compositionstart', 'input', 'compositionend']) window.addEventListener(type, typed, true);

/** Whether a keyboard is composing a word in an element. After a script has changed the text, it no longer is. */
export function hasOpenWord(element: Element): boolean {
  return open !== undefined && element.contains(open.field) && textOf(open.field) === open.text;
}

/** Changes the text of a field: at once, or at the end of the word that a keyboard is composing there. */
export function afterWord(field: Element, change: () => void): void {
  if (hasOpenWord(field)) field.addEventListener('compositionend', change, { once: true });
  else change();
}
