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
import { type Node, type ResolvedPos, type Schema, Slice } from 'prosemirror-model';
import { splitListItem } from 'prosemirror-schema-list';
import { type Command, NodeSelection, Plugin, Selection, TextSelection } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import { isBlock } from '../../document/block-kinds.ts';
import { deleteTexts, hasNoText } from '../insert/step-aside.ts';
import { enterMoves } from './move-list-view.ts';

const isIn = (place: ResolvedPos, name: string) =>
  Array.from({ length: place.depth + 1 }, (_, depth) => place.node(depth)).some(({ type }) => type.name === name);

/** The `keyCode` of every key while the keyboard composes a word. */
const WORD_KEY = 229;

/** Whether more than a line of text is selected, such as a game, a picture, a list or a whole chapter. */
const isBlockSelected = (selection: Selection): selection is NodeSelection =>
  selection instanceof NodeSelection &&
  selection.node.isBlock &&
  (!selection.node.isTextblock || hasNoText(selection.node));

/** The end of the content of a selected node. In a book, only the last page has room there. */
const endInside = (doc: Node, { node, to }: NodeSelection) =>
  doc.resolve(node.isLeaf ? to : to - (node.type.name === 'book' ? 2 : 1));

/**
 * If a block is selected, or the cursor is beside moves or a picture, begins a paragraph behind them. From a cursor before
 * them, begins it before them. In a selected page or quote, begins it at the end.
 */
const beginBesideMoves: Command = ({ doc, selection, schema, tr }, dispatch) => {
  const isSelected = isBlockSelected(selection);
  const $from = isSelected ? endInside(doc, selection) : selection.$from;
  const paragraph = schema.nodes.paragraph?.create();
  if (!(isSelected || hasNoText($from.parent)) || !paragraph) return false;
  const isBefore = selection.empty && $from.parentOffset === 0;
  // A problem, game or variation can hold only its title and moves, and a group only problems.
  const hasRoom = (depth: number) => {
    const index = isBefore ? $from.index(depth) : $from.indexAfter(depth);
    return $from.node(depth).canReplaceWith(index, index, paragraph.type);
  };
  let depth = $from.depth + 1;
  while (depth > 0 && !hasRoom(depth - 1)) depth--;
  if (depth === 0) return false;
  if (dispatch) {
    const place = depth > $from.depth ? $from.pos : isBefore ? $from.before(depth) : $from.after(depth);
    tr.insert(place, paragraph);
    dispatch(tr.setSelection(TextSelection.near(tr.doc.resolve(place + 1))).scrollIntoView());
  }
  return true;
};

/**
 * Enter beside the moves of a block begins a paragraph outside the block. In a group of problems, it begins another
 * problem.
 */
export const leaveMoves: Command = (state, dispatch) =>
  !isIn(state.selection.$from, 'chess_problem_group') && beginBesideMoves(state, dispatch);

/**
 * Text typed beside moves, or while a block is selected, gets a paragraph of its own. Otherwise it would be written into
 * the moves, or replace the block.
 */
const typingBesideMoves = new Plugin({
  props: {
    handleTextInput(view) {
      if (!beginBesideMoves(view.state, view.dispatch)) deleteTexts(view);
      return false;
    },
    handleDOMEvents: {
      beforeinput(view, event) {
        if (event.inputType !== 'insertText' || !beginBesideMoves(view.state, view.dispatch)) return false;
        event.preventDefault();
        view.dispatch(view.state.tr.insertText(event.data ?? ''));
        return true;
      },
      // Text from a phone's keyboard can't be held back, so the cursor must be in the new paragraph beforehand. But if a
      // block is selected, the key may be Backspace.
      keydown({ state, dispatch }, { keyCode }) {
        if (keyCode === WORD_KEY && !isBlockSelected(state.selection)) beginBesideMoves(state, dispatch);
      },
      compositionstart: (view) => void beginBesideMoves(view.state, view.dispatch),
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
    dispatch(tr.setSelection(Selection.near(tr.doc.resolve(start - 1), 1)).scrollIntoView());
  }
  return true;
};

/**
 * Backspace behind a block, diagram or picture only selects it, and removes the line of the cursor if that is empty. Users
 * who delete an empty line must not lose a game with it.
 */
export const selectBlockBefore: Command = ({ selection, tr }, dispatch) => {
  const { $from, empty } = selection;
  const isBeside = hasNoText($from.parent) && $from.parentOffset > 0;
  const isEmptyLine = $from.parent.type.name === 'paragraph' && $from.parent.content.size === 0;
  if (!empty || !(isBeside || $from.parentOffset === 0)) return false;
  const end = isBeside ? $from.after(isBlock($from.node(-1).type.name) ? -1 : undefined) : $from.before();
  const block = tr.doc.resolve(end).nodeBefore;
  if (!block || !(isBlock(block.type.name) || hasNoText(block))) return false;
  if (isEmptyLine) tr.delete(end, $from.after());
  dispatch?.(tr.setSelection(NodeSelection.create(tr.doc, end - block.nodeSize)).scrollIntoView());
  return true;
};

/** Delete behind moves or a picture changes nothing. The library would join the next text to them. */
const keepTextBehind: Command = ({ selection: { $from, empty } }) =>
  empty && hasNoText($from.parent) && $from.parentOffset > 0;

/** While moves in a sentence are selected, nothing is typed in their place. */
const keepMoves: Command = ({ selection }) =>
  selection instanceof NodeSelection && selection.node.type.name === 'move_list';

/** Selects all texts. If the book itself was selected, the next letter would replace it with its title page. */
const selectTexts: Command = ({ doc, tr }, dispatch) => {
  dispatch?.(tr.setSelection(TextSelection.between(Selection.atStart(doc).$from, Selection.atEnd(doc).$to)));
  return true;
};

/** An arrow key moves the cursor into a list of moves that it reaches. Inside, the keys step through the moves. */
function moveListArrowHandler(direction: 'left' | 'right' | 'up' | 'down'): Command {
  const step = direction === 'left' || direction === 'up' ? -1 : 1;
  return ({ selection, doc }, dispatch, view) => {
    if (selection instanceof NodeSelection) return selection.node.type.name === 'move_list';
    if (!(selection instanceof TextSelection) || !selection.$cursor) return false;
    const { $cursor } = selection;
    if ($cursor.parent.type.name === 'move_list') return true;
    const place = movesBeside($cursor, step) ?? movesBeyond(doc, $cursor, step);
    if (place === undefined) return false;
    if (dispatch && view) enterMoves(view, place, step > 0 ? 'start' : 'end');
    return true;
  };
}

/** The list of moves right beside the cursor. */
function movesBeside($cursor: ResolvedPos, step: 1 | -1): number | undefined {
  const next = step > 0 ? $cursor.nodeAfter : $cursor.nodeBefore;
  if (next?.type.name !== 'move_list') return undefined;
  return step > 0 ? $cursor.pos : $cursor.pos - next.nodeSize;
}

/** The list in the next block, if that holds only a list and the cursor is about to leave its own block. */
function movesBeyond(doc: Node, $cursor: ResolvedPos, step: 1 | -1): number | undefined {
  const isLeaving = step > 0 ? $cursor.parentOffset === $cursor.parent.content.size : $cursor.parentOffset === 0;
  if (!isLeaving || $cursor.depth === 0) return undefined;
  const edge = doc.resolve(step > 0 ? $cursor.after() : $cursor.before());
  const next = Selection.findFrom(edge, step);
  if (next?.$head.parent.type.name !== 'move_list_block') return undefined;
  return next.$head.start();
}

/** Binds a command to all keys that the library treats like this one, such as Shift and Backspace. */
const bindLike = (key: 'Backspace' | 'Delete', command: Command) =>
  Object.fromEntries(
    Object.keys(baseKeymap)
      .filter((name) => baseKeymap[name] === baseKeymap[key])
      .map((name) => [name, command]),
  );

/** Handles Enter, Backspace, Delete, and text that is typed beside moves or a picture. */
export function blockKeys(schema: Schema): Plugin[] {
  const split = schema.nodes.list_item ? [splitListItem(schema.nodes.list_item)] : [];
  const enter = [...split, newlineInCode, createParagraphNear, liftEmptyBlock, leaveMoves, splitBlock];
  const newline = chainCommands(beginBesideMoves, keepMoves);
  const backspace = [deleteSelection, joinChapters, selectBlockBefore, joinBackward, selectNodeBackward];
  return [
    keymap({ Enter: chainCommands(...enter), 'Shift-Enter': newline, 'Mod-Enter': newline, 'Ctrl-Enter': newline }),
    keymap({ ...bindLike('Backspace', chainCommands(...backspace)), 'Mod-a': selectTexts }),
    keymap(bindLike('Delete', keepTextBehind)),
    typingBesideMoves,
  ];
}

export const moveListArrowKeys = keymap({
  ArrowLeft: moveListArrowHandler('left'),
  ArrowRight: moveListArrowHandler('right'),
  ArrowUp: moveListArrowHandler('up'),
  ArrowDown: moveListArrowHandler('down'),
});
