import type { EditorState } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';

/**
 * Whether a new state would change the line in which a keyboard is composing a word. The browser would then forget the
 * begun word, and the keyboard would write it a second time.
 */
export function interruptsWord(view: EditorView, next: EditorState): boolean {
  const lineOf = ({ selection }: EditorState) => selection.$head.parent;
  const line = lineOf(next);
  return view.composing && line.isTextblock && !line.eq(lineOf(view.state));
}
