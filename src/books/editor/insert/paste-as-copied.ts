import { Fragment, type Node, Slice } from 'prosemirror-model';
import { AllSelection, Plugin, Selection } from 'prosemirror-state';
import { BLOCK_NAMES, isBlock } from '../../document/block-kinds.ts';
import { changedNodes } from '../blocks/changed-nodes.ts';
import { takesApart } from '../blocks/whole-blocks.ts';
import { stayBehind } from './step-aside.ts';

/**
 * Pastes what was cut or copied in a book unchanged. The clipboard's markup would lose the settings of problems and
 * games.
 */
export function pasteAsCopied(): Plugin {
  let copied: Slice | undefined;
  /** Whether the pasted content has markup of an editor. When pasted without formatting, it has only its text. */
  let isFromEditor = false;
  return new Plugin({
    // If a selection ends in the title of a game, it has no moves, and the library adds an empty game. Leaves only the text.
    appendTransaction(transactions, _, { doc, tr, schema }) {
      const pastes = transactions.filter((change) => ['paste', 'drop'].includes(change.getMeta('uiEvent')));
      const added = pastes.flatMap((paste) =>
        changedNodes(paste, doc, [...BLOCK_NAMES, 'move_list_block'], transactions),
      );
      for (const { node, place } of added.reverse()) {
        const isPart = isBlock(doc.resolve(place).parent.type.name);
        if (isPart || node.lastChild?.textContent) continue;
        const [from, to] = [tr.mapping.map(place), tr.mapping.map(place + node.nodeSize)];
        const title = node.childCount > 1 ? node.firstChild : null;
        if (title?.childCount) tr.replaceRangeWith(from, to, schema.node('paragraph', null, title.content));
        else tr.deleteRange(from, to);
      }
      const paste = transactions.findIndex((change) => change.getMeta('uiEvent') === 'paste');
      if (paste >= 0) stayBehind(tr, [...transactions.slice(paste), tr]);
      return tr.docChanged || tr.selectionSet ? tr : null;
    },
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
      handlePaste({ state, dispatch }, _, slice) {
        const { doc, selection, tr } = state;
        const { content } = slice;
        // Text from several pages may have no place on another one, for instance because it contains the conclusion.
        const plain = state.tr.replaceSelection(slice);
        if (selection.empty && (!plain.docChanged || takesApart(plain, selection))) {
          dispatch(tr.replaceSelection(withoutPages(slice)).scrollIntoView().setMeta('uiEvent', 'paste'));
          return true;
        }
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

/** The same content without the pages around it. Their titles become paragraphs. */
function withoutPages(slice: Slice): Slice {
  const { content, openStart, openEnd } = slice;
  const isPage = content.firstChild?.type.spec.group === 'page';
  if (!isPage && content.firstChild?.type.name !== 'book') return slice;
  const blocks = content.content.flatMap(({ children }) =>
    children.map((node) =>
      isPage && node.type.spec.placeholder ? node.type.schema.node('paragraph', null, node.content) : node,
    ),
  );
  return withoutPages(new Slice(Fragment.from(blocks), Math.max(0, openStart - 1), Math.max(0, openEnd - 1)));
}

const isWholeBook = (copied: Node | null, { type, firstChild }: Node) =>
  copied?.type === type &&
  copied.firstChild?.type === firstChild?.type &&
  [copied, ...copied.children].every((node) => node.type.validContent(node.content));
