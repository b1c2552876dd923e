import { Plugin, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { endKey, forgetKey } from '../together/prosemirror-internals.ts';

/** The editor's library takes over what the browser changes after at most 50 ms. */
const TAKEN_OVER_MS = 100;

/** Asks the key map to handle a key. */
export const pressKey = (view: EditorView, key: string) =>
  Boolean(view.someProp('handleKeyDown', (handle) => handle(view, new KeyboardEvent('keydown', { key }))));

/** What a browser is changing by itself, until its editor has taken that over. */
const inputs = new WeakMap<EditorView, InputEvent>();

export const browserInput = new Plugin({
  props: {
    handleDOMEvents: {
      beforeinput(view, event) {
        forgetKey(view);
        inputs.set(view, event);
        setTimeout(() => inputs.get(view) === event && inputs.delete(view), TAKEN_OVER_MS);
      },
    },
  },
});

/**
 * Most phones' keyboards don't say which key was pressed, so the browser splits, joins or deletes something in its own way.
 * If a change comes from there, lets the key map do its own in place of it, and returns true.
 */
export function pressedOnPhone(view: EditorView, { docChanged }: Transaction): boolean {
  const { $from, empty } = view.state.selection;
  const { inputType = '' } = inputs.get(view) ?? {};
  if (docChanged) inputs.delete(view);
  const [, direction] = /^delete.*(Backward|Forward)$/.exec(inputType) ?? [];
  const edge = direction === 'Forward' ? $from.parent.content.size : 0;
  // Beside a cursor between two blocks, the browser would delete a letter of the next text.
  const isInText = $from.parent.isTextblock && $from.parentOffset !== edge;
  // The library can't read some deletions of a selection, and then only moves the cursor.
  const isPlain = empty && (isInText || !docChanged);
  const isEnter = inputType === 'insertParagraph' && docChanged;
  if (!isEnter && (!direction || isPlain)) return false;
  inputs.delete(view);
  pressKey(view, isEnter ? 'Enter' : direction === 'Forward' ? 'Delete' : 'Backspace');
  endKey(view);
  return true;
}
