import type { EditorView } from 'prosemirror-view';
import { afterWord } from '../../../foundation/input/open-word.ts';
import { readInput } from './prosemirror-internals.ts';

/**
 * Makes a change that a reply of the service has brought. Waits until no keyboard is composing a word in the text, and the
 * editor has taken over all that was typed.
 */
export function afterTyping(view: EditorView, change: () => void): void {
  afterWord(view.dom, () => {
    if (view.isDestroyed) return;
    readInput(view);
    change();
  });
}
