import { GapCursor } from 'prosemirror-gapcursor';
import { NodeSelection, TextSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { BLOCK_NAMES } from '../document/block-kinds.ts';

/** Blocks that fall apart when something is put into them. */
const WHOLE = [...BLOCK_NAMES, 'move_list_block'] as readonly string[];

/**
 * Goes behind the moves that are selected, or behind the block around the selection: what is put in the place of the
 * selection would cost the block its moves. Words may stay in a title. Call it before anything from outside is inserted.
 */
export function stepAside(view: EditorView, isText = false): void {
  const { doc, selection, tr } = view.state;
  const { $from, to } = selection;
  const hasMoves = selection instanceof NodeSelection && selection.node.type.name === 'move_list';
  if (isText && !hasMoves) return;
  for (let depth = 1; depth <= $from.depth; depth++) {
    if (!WHOLE.includes($from.node(depth).type.name)) continue;
    view.dispatch(tr.setSelection(new GapCursor(doc.resolve($from.after(depth)))));
    return;
  }
  if (hasMoves) view.dispatch(tr.setSelection(TextSelection.create(doc, to)));
}
