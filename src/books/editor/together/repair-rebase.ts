import type { EditorState, Transaction } from 'prosemirror-state';
import { Mapping } from 'prosemirror-transform';
import { DELETES_BLOCK } from '../blocks/delete-block.ts';
import { deleteRest } from './delete-rest.ts';
import { joinCopies } from './merge-copies.ts';
import { mergeMoves } from './merge-moves.ts';
import { addedBy, moved } from './ranges.ts';
import type { Rebase } from './rebase.ts';
import { cursorInNewBook, keepText } from './restore-text.ts';
import { OthersTextPlugin } from './undo-guard.ts';

interface Editor {
  getState(): EditorState;
  dispatch(transaction: Transaction): void;
}

/** Repairs the result of a rebase: neither side may lose what it wrote in a part that the other has changed. */
export function mendRebase(rebase: Rebase, editor: Editor): void {
  const { tr: mended } = editor.getState();
  mergeMoves(mended, rebase);
  joinCopies(mended, rebase);
  const { base, newBookOf } = rebase;
  keepText(mended, { doc: rebase.ours, toResult: rebase.toResult, kept: rebase.added, base });
  if (newBookOf === 'us')
    keepText(mended, { doc: rebase.theirs, toResult: rebase.theirsToResult, kept: rebase.theirAdded, base });
  // The user's latest text may be in a new paragraph, and the cursor should be there.
  if (newBookOf === 'them') mended.setSelection(cursorInNewBook(mended.doc, rebase.$cursor));
  const putBack = addedBy(mended.mapping.maps);
  if (mended.docChanged) {
    mended.setMeta(OthersTextPlugin, putBack).setMeta('addToHistory', false);
    editor.dispatch(mended.setMeta(DELETES_BLOCK, { allowDelete: true }));
  }
  // The user can undo a deletion, so it needs a transaction of its own.
  const { tr } = editor.getState();
  const ownText = moved(rebase.added, rebase.toResult);
  for (const { range, kept } of rebase.halfDeleted) {
    const way = new Mapping([...mended.mapping.maps, ...tr.mapping.maps]);
    for (const now of moved([range], way)) {
      deleteRest(tr, now, [...moved([...kept, ...ownText], way), ...moved(putBack, tr.mapping)]);
    }
  }
  if (tr.docChanged) editor.dispatch(tr.setMeta(DELETES_BLOCK, { allowDelete: true }));
}
