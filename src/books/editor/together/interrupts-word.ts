import type { EditorState } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { hasOpenWord } from '../../../foundation/input/open-word.ts';

/**
 * Whether a new state would change or move the line in which a keyboard is composing a word. The browser would then forget
 * the begun word, and the keyboard would write it a second time.
 */
export function interruptsWord(view: EditorView, next: EditorState): boolean {
  return hasOpenWord(view.dom) && next.selection.$head.parent.isTextblock && lineOf(next) !== lineOf(view.state);
}

/** The line of the cursor, with all that is around it and its place there. */
function lineOf({ selection: { $head } }: EditorState): string {
  const around = Array.from({ length: $head.depth }, (_, depth) => {
    const { type, attrs } = $head.node(depth);
    return [type.name, attrs, $head.index(depth)];
  });
  return JSON.stringify([...around, $head.parent]);
}
