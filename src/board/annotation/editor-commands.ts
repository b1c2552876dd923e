import { chainCommands } from 'prosemirror-commands';
import { buildKeymap } from 'prosemirror-example-setup';
import { keymap } from 'prosemirror-keymap';
import { type Attrs, Mark, type MarkType, type NodeType, type Schema } from 'prosemirror-model';
import { type Command, type EditorState, type Plugin, TextSelection, type Transaction } from 'prosemirror-state';
import { Logger } from '../../foundation/logger.ts';

const log = new Logger('move-comment-editor');

/** Whether a node of this type can be inserted at the selection, or else beside one of the nodes around it. */
export function canInsert({ selection: { $from } }: EditorState, type: NodeType): boolean {
  for (let depth = $from.depth; depth >= 0; depth--) {
    const index = $from.index(depth);
    try {
      if ($from.node(depth).canReplaceWith(index, index, type)) return true;
    } catch (error) {
      log.info(error, 'content that its node does not allow');
    }
  }
  return false;
}

/**
 * Makes a command unavailable where the library offers it, but then fails. For instance, it can't join an empty paragraph
 * to a game.
 */
export const ifPossible =
  (command: Command): Command =>
  (state, dispatch, view) => {
    let change: Transaction | undefined;
    try {
      if (!command(state, (transaction) => (change = transaction), view)) return false;
    } catch {
      return false;
    }
    if (change) dispatch?.(change);
    return true;
  };

/**
 * Deletes the selected part of a line, if Chrome can't compose a word in place of it: it would write the word into moves
 * where the selection begins, leave moves where it ends, and write the first letter twice where the format changes.
 */
export const deleteBeforeWord: Command = ({ selection, tr }, dispatch) => {
  const { $from, $to, empty } = selection;
  const ends = [$from.nodeAfter, $to.nodeBefore];
  const marks = $from.marksAcross($to) ?? [];
  const isInPlace = ends.every((node) => node?.isText && Mark.sameSet(node.marks, marks));
  if (empty || isInPlace) return false;
  // A line that is selected as a whole stays: without it, the word would go to the line before.
  dispatch?.(tr.setSelection(TextSelection.between($from, $to)).deleteSelection());
  return true;
};

/**
 * Closes the open menu of an editor. The library does that only while the menu has the focus, which a click leaves in the
 * text.
 */
const closeMenu: Command = (_state, _dispatch, view) => {
  const opener = view?.dom.parentElement?.querySelector<HTMLElement>('.ProseMirror-menu-dropdown[aria-expanded=true]');
  opener?.click();
  return Boolean(opener);
};

/** The library's keys for the formats of a schema. Where a menu is open, Escape closes it and selects nothing. */
export function formatKeys(schema: Schema): Plugin {
  const commands = Object.entries(buildKeymap(schema)).map(([key, command]) => {
    return [key, ifPossible(key === 'Escape' ? chainCommands(closeMenu, command) : command)];
  });
  return keymap(Object.fromEntries(commands));
}

/** Whether any of the selection has the mark; without a selection, whether the text typed next will have it. */
export function isMarkActive({ selection, storedMarks, doc }: EditorState, type: MarkType): boolean {
  if (selection.empty) return Boolean(type.isInSet(storedMarks ?? selection.$from.marks()));
  return doc.rangeHasMark(selection.from, selection.to, type);
}

/**
 * Sets a mark on the selection, or on the text typed next. Replaces a mark of the same type, which `toggleMark` would
 * only remove.
 */
export function applyMark(type: MarkType, attrs: Attrs): Command {
  return (state, dispatch) => {
    const { selection, tr } = state;
    const isCursor = selection instanceof TextSelection && selection.$cursor;
    if ((selection.empty && !isCursor) || !allowsMark(state, type)) return false;
    if (!dispatch) return true;
    const mark = type.create(attrs);
    if (isCursor) tr.removeStoredMark(type).addStoredMark(mark);
    else {
      for (const { $from, $to } of selection.ranges)
        tr.removeMark($from.pos, $to.pos, type).addMark($from.pos, $to.pos, mark);
      tr.scrollIntoView();
    }
    dispatch(tr);
    return true;
  };
}

function allowsMark({ doc, selection }: EditorState, type: MarkType): boolean {
  return selection.ranges.some(({ $from, $to }) => {
    let allows = $from.depth === 0 && doc.type.allowsMarkType(type);
    doc.nodesBetween($from.pos, $to.pos, (node) => {
      allows ||= node.inlineContent && node.type.allowsMarkType(type);
      return !allows;
    });
    return allows;
  });
}
