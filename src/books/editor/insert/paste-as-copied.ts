import { closeHistory } from 'prosemirror-history';
import type { Slice } from 'prosemirror-model';
import { type NodeSelection, Plugin } from 'prosemirror-state';
import { dropPoint } from 'prosemirror-transform';
import { deleteSelected } from '../blocks/whole-blocks.ts';
import { goIntoGroup, goTo } from './go-to.ts';
import { insertWhole } from './insert-whole.ts';
import { type Cut, followCut, pasteBack, readCut } from './paste-back.ts';
import { copySelected, plainText, readCopied } from './slices.ts';

/**
 * Pastes and drops content without taking anything apart. What was cut or copied in a book comes back unchanged: the
 * clipboard's markup would lose the settings of problems and games.
 */
export function pasteAsCopied(): Plugin {
  let copied: Slice | undefined;
  /** Whether the pasted content has markup of an editor. When pasted without formatting, it has only its text. */
  let isFromEditor = false;
  return new Plugin<Cut | undefined>({
    // Called for each book that opens. In another book, copies of problems and games need ids of their own.
    state: {
      init: () => {
        copied = undefined;
        return undefined;
      },
      apply(tr, cut, { selection }) {
        if (copied && tr.getMeta('uiEvent') === 'cut') return readCut(tr, selection, copied);
        return cut && tr.docChanged ? followCut(cut, tr) : cut;
      },
    },
    props: {
      transformCopied(slice, { state: { selection } }) {
        copied = copySelected(selection, slice);
        return copied;
      },
      clipboardTextSerializer: plainText,
      transformPastedHTML(markup) {
        isFromEditor = markup.includes('data-pm-slice');
        return markup;
      },
      transformPasted(slice, { dragging }) {
        if (slice === dragging?.slice) return slice;
        const read = isFromEditor ? copied : readCopied(slice, true, true);
        isFromEditor = false;
        return read && textOf(read) === textOf(slice) ? read : slice;
      },
      handlePaste({ state, dispatch }, _, slice) {
        const cut = this.getState(state);
        // Code gets only text from the clipboard.
        const isInCode = state.selection.$from.parent.type.spec.code;
        const isBack = slice === cut?.copied || (isInCode && cut && lettersOf(plainText(cut.copied)) === textOf(slice));
        const tr = (isBack && pasteBack(state.tr, cut)) || insertWhole(state.tr, slice);
        // Otherwise, an undo would also take back a cut just before.
        dispatch(closeHistory(tr).setMeta('uiEvent', 'paste'));
        return true;
      },
      handleDrop(view, { clientX: left, clientY: top }, slice, isMoved) {
        const at = view.posAtCoords({ left, top });
        if (!at) return false;
        const { tr, doc, selection } = view.state;
        const place = dropPoint(doc, at.pos, slice) ?? at.pos;
        // A block can be dragged without being selected.
        const dragged = (view.dragging as { node?: NodeSelection } | null)?.node ?? selection;
        if (isMoved && dragged.from <= at.pos && at.pos <= dragged.to) return true; // it is there already
        // Others may have written in it since the drag began.
        const content = isMoved ? copySelected(dragged, dragged.content()) : slice;
        if (isMoved) deleteSelected(tr.setSelection(dragged));
        const target = tr.mapping.map(place);
        if (!goIntoGroup(tr, target)) goTo(tr, target);
        view.focus();
        view.dispatch(insertWhole(tr, content).setMeta('uiEvent', 'drop'));
        return true;
      },
    },
  });
}

const lettersOf = (text: string) => text.replace(/\s/g, '');

/** The letters of copied content, with the addresses of its pictures. */
const textOf = ({ content }: Slice) =>
  lettersOf(content.textBetween(0, content.size, '', ({ attrs }) => String(attrs.src ?? '')));
