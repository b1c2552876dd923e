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
import { type ResolvedPos, type Schema, Slice } from 'prosemirror-model';
import { splitListItem } from 'prosemirror-schema-list';
import { type Command, NodeSelection, type Plugin, Selection, TextSelection } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import { enterMoves } from './move-list-view.ts';
import { isMoves, isText, newLine, typedText } from './typed-text.ts';
import { JUDGED } from './whole-blocks.ts';

/** Begins a paragraph behind a selected block, or behind the block whose moves are selected. */
export const beginParagraph: Command = (state, dispatch) => {
  if (isText(state)) return false;
  dispatch?.(newLine(state));
  return true;
};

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

/** The place of the moves beside a cursor, in its line or, from the edge of a line, in the next block. */
function movesBeside($cursor: ResolvedPos, step: 1 | -1, isAtEdge: () => boolean): number | undefined {
  const beside = step > 0 ? $cursor.nodeAfter : $cursor.nodeBefore;
  if (beside?.type.name === 'move_list') return step > 0 ? $cursor.pos : $cursor.pos - beside.nodeSize;
  if ($cursor.depth === 0 || !isAtEdge()) return undefined;
  const next = Selection.findFrom($cursor.doc.resolve(step > 0 ? $cursor.after() : $cursor.before()), step);
  return next instanceof NodeSelection && next.node.type.name === 'move_list_block' ? next.from + 1 : undefined;
}

/** An arrow key moves the cursor into a list of moves that it reaches. Inside, the keys step through the moves. */
function moveListArrowHandler(direction: 'left' | 'right' | 'up' | 'down'): Command {
  const step = direction === 'left' || direction === 'up' ? -1 : 1;
  return (state, dispatch, view) => {
    if (isMoves(state)) return true;
    const $cursor = state.selection instanceof TextSelection && state.selection.$cursor;
    const place = $cursor && view ? movesBeside($cursor, step, () => view.endOfTextblock(direction)) : undefined;
    if (!view || place === undefined) return false;
    if (dispatch) enterMoves(view, place, step > 0 ? 'start' : 'end');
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
    typedText,
  ];
}

export const moveListArrowKeys = keymap({
  ArrowLeft: moveListArrowHandler('left'),
  ArrowRight: moveListArrowHandler('right'),
  ArrowUp: moveListArrowHandler('up'),
  ArrowDown: moveListArrowHandler('down'),
});
