import { type Node, Slice } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { Mapping, ReplaceStep } from 'prosemirror-transform';
import { isWholeGame } from './find-games.ts';
import { mergeChangedGames, removeCopies } from './merge-games.ts';
import { addedBy, holdsText, moved, overlap, type Range, rangeOf, without } from './ranges.ts';
import type { Rebase } from './rebase.ts';
import { restoreText } from './restore-text.ts';
import { OthersTextPlugin } from './undo-guard.ts';

interface Editor {
  getState(): EditorState;
  dispatch(transaction: Transaction): void;
}

/** Repairs the result of a rebase: neither side may lose what it wrote in a part that the other has changed. */
export function repairRebase(rebase: Rebase, editor: Editor): void {
  const { base, ours, theirs } = rebase;
  const { tr: repaired } = editor.getState();
  mergeChangedGames(repaired, rebase);
  removeCopies(repaired, ours, base);
  restoreText(repaired, ours, base);
  if (rebase.newBookOf === 'us') restoreText(repaired, theirs, base);
  const restored = addedBy(repaired.mapping.maps);
  if (repaired.docChanged) editor.dispatch(repaired.setMeta(OthersTextPlugin, restored).setMeta('addToHistory', false));
  // The user can undo a deletion, so it needs a transaction of its own.
  const { tr } = editor.getState();
  const ownText = moved(ours.ranges, ours.toResult);
  for (const { range, kept } of rebase.halfDeleted) {
    const way = new Mapping([...repaired.mapping.maps, ...tr.mapping.maps]);
    for (const now of moved([range], way)) {
      deleteExcept(tr, now, [...moved([...kept, ...ownText], way), ...moved(restored, tr.mapping)]);
    }
  }
  if (tr.docChanged) editor.dispatch(tr);
}

/** Deletes a part of a document, except for some ranges. A game with text in these ranges stays whole. */
function deleteExcept(tr: Transaction, range: Range, kept: readonly Range[]): void {
  for (const { from, to } of deletable(tr.doc, tr.doc, 0, range, kept).reverse()) {
    tr.maybeStep(new ReplaceStep(from, to, Slice.empty)); // fails if the node must not be empty
  }
}

function deletable(doc: Node, parent: Node, start: number, range: Range, kept: readonly Range[]): Range[] {
  const found: Range[] = [];
  parent.forEach((node, offset) => {
    const whole = rangeOf(node, start + offset);
    const part = overlap(range, whole);
    if (part.from >= part.to) return;
    const isKept = kept.some((other) => holdsText(doc, other, whole));
    if (node.isText) found.push(...without([part], kept));
    else if (!isKept && part.from === whole.from && part.to === whole.to) found.push(whole);
    else if (!isWholeGame(node)) found.push(...deletable(doc, node, whole.from + 1, range, kept));
  });
  return found;
}
