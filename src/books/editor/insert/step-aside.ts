import { GapCursor } from 'prosemirror-gapcursor';
import type { Node } from 'prosemirror-model';
import { NodeSelection, TextSelection, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { BLOCK_NAMES, isBlock } from '../../document/block-kinds.ts';

/** Nodes that would break apart if something was inserted into them. */
const WHOLE: readonly string[] = [...BLOCK_NAMES, 'move_list_block', 'image_block', 'chapter_title', 'book_title'];

/** Whether a line holds only moves or a picture. Text that was joined to it would get lost. */
export const hasNoText = ({ type }: Node) => ['move_list_block', 'image_block'].includes(type.name);

/** Deletes the selected texts if they are several. Otherwise new content would replace the titles and blocks between. */
export function deleteTexts({ state, dispatch }: EditorView): void {
  const { selection, tr } = state;
  if (!selection.$from.sameParent(selection.$to)) dispatch(tr.deleteSelection());
}

/**
 * Moves the selection behind selected moves, or behind the block, picture or title around it. Content in the place of the
 * selection would remove the moves from their block. With `isText`, the selection may stay in a title. Call this before
 * inserting anything from outside.
 */
export function stepAside(view: EditorView, isText = false): void {
  deleteTexts(view);
  const { doc, selection, tr } = view.state;
  const { $from, to } = selection;
  const hasMoves = selection instanceof NodeSelection && selection.node.type.name === 'move_list';
  const hasRoom = !(selection.empty && hasNoText($from.parent));
  if (isText && !hasMoves && hasRoom) return;
  for (let depth = 1; depth <= $from.depth; depth++) {
    if (!WHOLE.includes($from.node(depth).type.name)) continue;
    view.dispatch(tr.setSelection(new GapCursor(doc.resolve($from.after(depth)))));
    return;
  }
  if (hasMoves) view.dispatch(tr.setSelection(TextSelection.create(doc, to)));
}

/**
 * Leaves the cursor behind an inserted problem, game or variation. If no paragraph follows it, the library puts the cursor
 * into the next title, which may be another chapter's. `changes` begin with the insertion, and end with `tr`.
 */
export function stayBehind(tr: Transaction, changes: readonly Transaction[] = [tr]): void {
  const [insertion, ...later] = changes;
  let end = 0;
  insertion?.mapping.maps.at(-1)?.forEach((_oldStart, _oldEnd, _newStart, newEnd) => {
    end = newEnd;
  });
  for (const { mapping } of later) end = mapping.map(end);
  const place = tr.doc.resolve(end);
  if (!place.nodeBefore || !isBlock(place.nodeBefore.type.name) || place.nodeAfter?.isTextblock) return;
  tr.setSelection(new GapCursor(place));
}
