import type { Node, Slice } from 'prosemirror-model';
import { AllSelection, Plugin, Selection } from 'prosemirror-state';

/**
 * Pastes what was cut or copied in a book unchanged. The clipboard's markup would lose the settings of problems and
 * games.
 */
export function pasteAsCopied(): Plugin {
  let copied: Slice | undefined;
  /** Whether the pasted content has markup of an editor. When pasted without formatting, it has only its text. */
  let isFromEditor = false;
  return new Plugin({
    props: {
      transformCopied(slice) {
        copied = slice;
        return slice;
      },
      transformPastedHTML(markup) {
        isFromEditor = markup.includes('data-pm-slice');
        return markup;
      },
      transformPasted(slice) {
        const own = isFromEditor ? copied : undefined;
        isFromEditor = false;
        return own && textOf(own) === textOf(slice) ? own : slice;
      },
      // A book that was cut as a whole comes back without the empty pages that were left of it.
      handlePaste({ state, dispatch }, _, { content }) {
        const { doc, tr } = state;
        if (doc.textContent || !isWholeBook(content.firstChild, doc.child(0))) return false;
        dispatch(tr.setSelection(new AllSelection(doc)));
        tr.replaceWith(0, doc.content.size, content);
        dispatch(tr.setSelection(Selection.atEnd(tr.doc)).scrollIntoView());
        return true;
      },
    },
  });
}

/** The text of copied content, with the addresses of its pictures. */
const textOf = ({ content }: Slice) =>
  content.textBetween(0, content.size, '\n', ({ attrs }) => String(attrs.src ?? '\ufffc'));

const isWholeBook = (copied: Node | null, { type, firstChild }: Node) =>
  copied?.type === type &&
  copied.firstChild?.type === firstChild?.type &&
  [copied, ...copied.children].every((node) => node.type.validContent(node.content));
