import {
  baseKeymap,
  chainCommands,
  createParagraphNear,
  deleteSelection,
  joinBackward,
  liftEmptyBlock,
  newlineInCode,
  selectNodeBackward,
  splitBlock,
} from 'prosemirror-commands';
import { keymap } from 'prosemirror-keymap';
import { type Schema, Slice } from 'prosemirror-model';
import { splitListItem } from 'prosemirror-schema-list';
import {
  type Command,
  type EditorState,
  NodeSelection,
  Plugin,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { deleteBeforeWord } from '../../../board/annotation/editor-commands.ts';
import { goTo } from '../insert/go-to.ts';
import { insertWhole } from '../insert/insert-whole.ts';
import { ignoreSelection } from '../together/prosemirror-internals.ts';
import { enterMoves } from './move-list-view.ts';
import { RangeSelection } from './range-selection.ts';
import { blockDepth, deleteSelected, JUDGED } from './whole-blocks.ts';

/** The `keyCode` of every key while the keyboard composes a word. */
const WORD_KEY = 229;

/** Whether a list of moves is selected. It then has the keyboard, so that the arrow keys step through its moves. */
export const isMoves = ({ selection }: EditorState) =>
  selection instanceof NodeSelection && selection.node.type.name === 'move_list';

/** Whether text is selected, such as a part of a line or everything, and not a game, a list or a quote. */
function isText({ selection }: EditorState): boolean {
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

/** Begins a paragraph behind a selected block, or behind the block whose moves are selected. */
export const beginParagraph: Command = (state, dispatch) => {
  if (isText(state)) return false;
  dispatch?.(insertWhole(leaveSelected(state), state.schema.node('paragraph')));
  return true;
};

/** Puts the cursor where typed text replaces no blocks, titles or moves. Returns false if it is there already. */
function makeRoom({ state, dispatch }: EditorView): boolean {
  const { $from, $to } = state.selection;
  if (beginParagraph(state, dispatch)) return true;
  if ($from.sameParent($to) && $from.depth > 0 && !isMoves(state)) return false;
  dispatch(isMoves(state) ? leaveSelected(state) : deleteSelected(state.tr, true));
  return true;
}

/**
 * Puts the cursor below a game that ends the book if the user taps there. The library would put it into the game's title.
 * Returns false for other taps.
 */
function tapBelow(view: EditorView, { clientY }: MouseEvent): boolean {
  const { doc, tr } = view.state;
  const end = doc.content.size - 2;
  const last = view.nodeDOM(end - (doc.resolve(end).nodeBefore?.nodeSize ?? 0));
  if (Selection.atEnd(doc) instanceof TextSelection) return false;
  if (!(last instanceof Element) || clientY < last.getBoundingClientRect().bottom) return false;
  goTo(tr, end);
  view.dispatch(tr);
  return true;
}

/** The first text behind the selection. */
const textBehind = ({ selection }: EditorState) => Selection.findFrom(selection.$to, 1, true);

const typing = new Plugin({
  props: {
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
    // Adds an invisible line for the browser's cursor where text that is typed with a selected block will begin. Otherwise
    // adds it behind a game at the end of the book, because "Select all" on a phone ends at the last text.
    decorations(state) {
      const { size } = state.doc.content;
      if (isText(state) && Selection.atEnd(state.doc) instanceof TextSelection) return null;
      // Beside selected moves, a new line would take the board from them.
      if (isMoves(state) && textBehind(state)) return null;
      const line = document.createElement('div');
      line.className = 'ov-next-line';
      const place = isMoves(state) ? size : isText(state) ? size - 2 : leaveSelected(state).selection.head;
      return DecorationSet.create(state.doc, [Decoration.widget(place, line, { raw: true, key: 'next line' })]);
    },
    handleClick(view, _place, event) {
      view.focus(); // the library doesn't do so for a tap between two blocks
      return tapBelow(view, event);
    },
    handleTextInput(view) {
      if (isMoves(view.state)) return true; // text is never typed in place of moves
      makeRoom(view);
      return false;
    },
    handleDOMEvents: {
      beforeinput(view, event) {
        if (event.inputType !== 'insertText' || isMoves(view.state) || !makeRoom(view)) return false;
        event.preventDefault();
        view.dispatch(view.state.tr.insertText(event.data ?? ''));
        return true;
      },
      // A phone's keyboard expects its text where the browser's selection begins. So if a block is selected, puts the
      // browser's cursor into the invisible line. The editor must not notice that, because the key may also be Backspace.
      keydown(view, { keyCode }) {
        if (keyCode !== WORD_KEY || (isText(view.state) && !isMoves(view.state))) return;
        const line = view.dom.querySelector('.ov-next-line');
        const { node, offset } = view.domAtPos(textBehind(view.state)?.head ?? 0);
        getSelection()?.collapse(line ?? node, line ? 0 : offset);
        ignoreSelection(view);
      },
      compositionstart(view) {
        if (!makeRoom(view)) deleteBeforeWord(view.state, (tr) => view.dispatch(tr.setMeta(JUDGED, true)));
      },
    },
  },
});

/** Backspace in the empty title of a chapter joins it to the chapter before. */
export const joinChapters: Command = ({ selection, tr }, dispatch) => {
  const { $from, empty } = selection;
  const title = $from.parent;
  if (!empty || title.type.name !== 'chapter_title' || title.content.size > 0) return false;
  const chapter = $from.node(-1);
  const start = $from.before(-1);
  const before = tr.doc.resolve(start).nodeBefore;
  if (chapter.type.name !== 'chapter' || before?.type.name !== 'chapter') return false;
  if (dispatch) {
    // Deletes only what is between the two chapters, because others may be writing in them.
    tr.step(new ReplaceStep(start - 1, start + 1 + title.nodeSize, Slice.empty));
    tr.setSelection(Selection.near(tr.doc.resolve(start - 1), 1)).setMeta(JUDGED, true);
    dispatch(tr.scrollIntoView());
  }
  return true;
};

/**
 * Backspace behind a block, diagram or picture, and Delete before one, only select it, and remove the line of the cursor
 * if that is empty. Users who delete an empty line must not lose a game with it.
 */
export const selectBlock =
  (direction: 1 | -1): Command =>
  ({ selection, tr }, dispatch) => {
    const { $from, empty } = selection;
    const { parent, parentOffset, depth } = $from;
    if (!empty || depth === 0 || parent.type.spec.isolating) return false;
    if (parentOffset !== (direction < 0 ? 0 : parent.content.size)) return false;
    const edge = tr.doc.resolve(direction < 0 ? $from.before() : $from.after());
    const block = direction < 0 ? edge.nodeBefore : edge.nodeAfter;
    if (!block?.type.spec.isolating) return false;
    const isEmptyLine = parent.type.name === 'paragraph' && parent.content.size === 0;
    if (isEmptyLine) tr.delete($from.before(), $from.after());
    const place = direction < 0 ? edge.pos - block.nodeSize : tr.mapping.map(edge.pos);
    dispatch?.(tr.setSelection(NodeSelection.create(tr.doc, place)).scrollIntoView());
    return true;
  };

/** An arrow key moves the cursor into a list of moves that it reaches. Inside, the keys step through the moves. */
function moveListArrowHandler(direction: 'left' | 'right' | 'up' | 'down'): Command {
  const step = direction === 'left' || direction === 'up' ? -1 : 1;
  return (state, dispatch, view) => {
    const { selection, doc } = state;
    if (isMoves(state)) return true;
    if (!(selection instanceof TextSelection) || !selection.$cursor) return false;
    const { $cursor } = selection;
    const beside = step > 0 ? $cursor.nodeAfter : $cursor.nodeBefore;
    let place = step > 0 ? $cursor.pos : $cursor.pos - (beside?.nodeSize ?? 0);
    if (beside?.type.name !== 'move_list') {
      if ($cursor.depth === 0 || !view?.endOfTextblock(direction)) return false;
      const next = Selection.findFrom(doc.resolve(step > 0 ? $cursor.after() : $cursor.before()), step);
      if (!(next instanceof NodeSelection) || next.node.type.name !== 'move_list_block') return false;
      place = next.from + 1;
    }
    if (dispatch && view) enterMoves(view, place, step > 0 ? 'start' : 'end');
    return true;
  };
}

/** Binds a command to all keys that the library treats like this one, such as Shift and Backspace. */
const bindLike = (key: 'Backspace' | 'Delete', command: Command) =>
  Object.fromEntries(
    Object.keys(baseKeymap)
      .filter((name) => baseKeymap[name] === baseKeymap[key])
      .map((name) => [name, command]),
  );

/** Handles Enter, Backspace, Delete, and text that is typed while a block is selected. */
export function blockKeys(schema: Schema): Plugin[] {
  const split = schema.nodes.list_item ? [splitListItem(schema.nodes.list_item)] : [];
  const enter = chainCommands(createParagraphNear, beginParagraph, ...split, newlineInCode, liftEmptyBlock, splitBlock);
  const newline = chainCommands(beginParagraph, isMoves);
  const backspace = chainCommands(deleteSelection, joinChapters, selectBlock(-1), joinBackward, selectNodeBackward);
  return [
    keymap({ Enter: enter, 'Shift-Enter': newline, 'Mod-Enter': newline, 'Ctrl-Enter': newline }),
    keymap({ ...bindLike('Backspace', backspace), ...bindLike('Delete', selectBlock(1)) }),
    typing,
  ];
}

export const moveListArrowKeys = keymap({
  ArrowLeft: moveListArrowHandler('left'),
  ArrowRight: moveListArrowHandler('right'),
  ArrowUp: moveListArrowHandler('up'),
  ArrowDown: moveListArrowHandler('down'),
});
