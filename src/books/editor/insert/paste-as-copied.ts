import { Fragment, Slice } from 'prosemirror-model';
import { type NodeSelection, Plugin } from 'prosemirror-state';
import { dropPoint } from 'prosemirror-transform';
import { isBlock } from '../../document/block-kinds.ts';
import { deleteSelected } from '../blocks/whole-blocks.ts';
import { goTo, insertWhole } from './insert-whole.ts';

/**
 * Pastes and drops content without taking anything apart. What was cut or copied in a book comes back unchanged: the
 * clipboard's markup would lose the settings of problems and games.
 */
export function pasteAsCopied(): Plugin {
  let copied: Slice | undefined;
  /** Whether the pasted content has markup of an editor. When pasted without formatting, it has only its text. */
  let isFromEditor = false;
  return new Plugin({
    props: {
      transformCopied(slice) {
        copied = withoutCutBlocks(slice);
        return copied;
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
      handlePaste({ state, dispatch }, _, slice) {
        dispatch(insertWhole(state.tr, slice).setMeta('uiEvent', 'paste'));
        return true;
      },
      handleDrop(view, { clientX: left, clientY: top }, slice, isMoved) {
        const at = view.posAtCoords({ left, top });
        if (!at) return false;
        const { tr, doc } = view.state;
        const place = dropPoint(doc, at.pos, slice) ?? at.pos;
        if (isMoved) {
          // A block can be dragged without being selected.
          const { node } = view.dragging as { node?: NodeSelection };
          deleteSelected(node ? tr.setSelection(node) : tr);
        }
        goTo(tr, tr.mapping.map(place));
        view.focus();
        view.dispatch(insertWhole(tr, slice).setMeta('uiEvent', 'drop'));
        return true;
      },
    },
  });
}

/**
 * Content in which problems, games and variations are whole. Of those that are only partly selected, it has the words of
 * the title, because a cut leaves their moves where they are.
 */
function withoutCutBlocks({ content, openStart, openEnd }: Slice): Slice {
  let [start, end] = [openStart, openEnd];
  const read = (nodes: Fragment, before: number, after: number): Fragment =>
    Fragment.from(
      nodes.content.flatMap((node, i) => {
        const [cutBefore, cutAfter] = [i === 0 ? before : 0, i === nodes.childCount - 1 ? after : 0];
        if (cutBefore <= 0 && cutAfter <= 0) return node;
        const inside = read(node.content, cutBefore - 1, cutAfter - 1);
        const isGroup = node.type.name === 'chess_problem_group';
        if (!isGroup && !isBlock(node.type.name)) return node.copy(inside);
        if (cutBefore > 0) start--;
        if (cutAfter > 0) end--;
        return isGroup ? inside.content : node.type.schema.node('paragraph', null, node.firstChild?.content);
      }),
    );
  return new Slice(read(content, openStart, openEnd), start, end);
}

/** The letters of copied content, with the addresses of its pictures. */
const textOf = ({ content }: Slice) =>
  content.textBetween(0, content.size, '', ({ attrs }) => String(attrs.src ?? '')).replace(/\s/g, '');
