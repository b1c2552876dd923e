// Browsers put their cursor only into text. But authors also type while a game, a list or moves are selected, or below a
// game that ends the book. What they type gets a line of its own. The browser's cursor must be there before the first
// letter: otherwise phones' keyboards write it twice.

import { type EditorState, NodeSelection, Plugin, Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { deleteBeforeWord } from '../../../board/annotation/editor-commands.ts';
import { goTo } from '../insert/go-to.ts';
import { insertWhole } from '../insert/insert-whole.ts';
import { ignoreSelection } from '../together/prosemirror-internals.ts';
import { RangeSelection } from './range-selection.ts';
import { blockDepth, deleteSelected, JUDGED } from './whole-blocks.ts';

/** The `keyCode` of every key while the keyboard composes a word. */
const WORD_KEY = 229;

/** Whether a list of moves is selected. It then has the keyboard, so that the arrow keys step through its moves. */
export const isMoves = ({ selection }: EditorState) =>
  selection instanceof NodeSelection && selection.node.type.name === 'move_list';

/** Whether text is selected, such as a part of a line or everything, and not a game, a list or a quote. */
export function isText({ selection }: EditorState): boolean {
  const { $from, empty } = selection;
  const isLine = selection instanceof NodeSelection ? selection.node.isTextblock && !selection.node.isAtom : !empty;
  return isLine || ($from.parent.inlineContent && !$from.parent.isAtom);
}

/** Puts the cursor behind selected moves or a selected block. In a selected page or quote, puts it at the end. */
function leaveSelected({ selection, tr }: EditorState): Transaction {
  const isFilled = selection instanceof NodeSelection && selection.node.isBlock && !selection.node.isLeaf;
  goTo(tr, selection.to - Number(isFilled));
  return tr;
}

/** Begins a paragraph behind what is selected. */
export const newLine = (state: EditorState) => insertWhole(leaveSelected(state), state.schema.node('paragraph'));

/** Puts the cursor where typed text replaces no blocks, titles or moves. Returns false if it is there already. */
function makeRoom({ state, dispatch }: EditorView): boolean {
  const { $from, $to } = state.selection;
  if (!isText(state)) dispatch(newLine(state));
  else if (isMoves(state)) dispatch(leaveSelected(state));
  else if (!$from.sameParent($to) || $from.depth === 0) dispatch(deleteSelected(state.tr, true));
  else return false;
  return true;
}

export const typedText = new Plugin({
  props: {
    // An invisible line for the browser's cursor: where typed text will begin if a block is selected, and otherwise behind
    // a game that ends the book, because a phone's "Select all" ends at the last text.
    decorations(state) {
      if (isText(state) && Selection.atEnd(state.doc) instanceof TextSelection) return null;
      const place = isText(state) ? state.doc.content.size - 2 : leaveSelected(state).selection.head;
      const line = document.createElement('div');
      line.className = 'ov-next-line';
      return DecorationSet.create(state.doc, [Decoration.widget(place, line, { raw: true, key: 'next line' })]);
    },
    // A selection that is drawn below the last text, or a phone's "Select all", also selects a game there.
    createSelectionBetween({ state: { doc } }, $anchor, $head) {
      const $last = $anchor.max($head);
      const isInMoves = $last.parent.isAtom && $last.parentOffset > 0;
      const $to = isInMoves ? doc.resolve($last.after(blockDepth($last))) : $last;
      const isBehindGame = Selection.findFrom($to, -1) instanceof NodeSelection && !Selection.findFrom($to, 1, true);
      const text = TextSelection.between($anchor, $head);
      const $start = $last === $head ? text.$anchor : text.$head;
      if (!isBehindGame || text.empty || $start.parent.isAtom) return null;
      return $last === $head ? new RangeSelection($start, $to) : new RangeSelection($to, $start);
    },
    // A tap below a game that ends the book puts the cursor there. The library would put it into the game's title.
    handleClick(view, place) {
      // The library misses a tap behind selected moves if the browser's cursor is already there.
      if (isMoves(view.state) && place === view.state.selection.to) view.dispatch(leaveSelected(view.state));
      view.focus(); // the library doesn't do so for a tap between two blocks
      const { doc, tr } = view.state;
      if (place < doc.content.size - 2 || Selection.atEnd(doc) instanceof TextSelection) return false;
      goTo(tr, place);
      view.dispatch(tr);
      return true;
    },
    // The library calls this for a letter from a real keyboard.
    handleTextInput(view) {
      if (isMoves(view.state)) return true; // text is never typed in place of moves
      makeRoom(view);
      return false;
    },
    // These are the events of a phone's keyboard, in their order.
    handleDOMEvents: {
      // Moves only the browser's cursor. The editor must not notice that, because the key may also be Backspace.
      keydown(view, { keyCode }) {
        if (keyCode !== WORD_KEY || (isText(view.state) && !isMoves(view.state))) return;
        const { node, offset } = view.domAtPos(leaveSelected(view.state).selection.head);
        getSelection()?.collapse(node, offset);
        ignoreSelection(view);
      },
      compositionstart(view) {
        if (!makeRoom(view)) deleteBeforeWord(view.state, (tr) => view.dispatch(tr.setMeta(JUDGED, true)));
      },
      // A digit, a sign or an emoji, which belongs to no word.
      beforeinput(view, event) {
        if (event.inputType !== 'insertText' || !makeRoom(view)) return false;
        event.preventDefault();
        view.dispatch(view.state.tr.insertText(event.data ?? ''));
        return true;
      },
    },
  },
});
