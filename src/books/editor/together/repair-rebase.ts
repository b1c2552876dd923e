import { type Node, Slice } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { Mapping, ReplaceStep } from 'prosemirror-transform';
import { findCopy, isWholeGame } from './find-games.ts';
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
export function repairRebase({ halfDeleted, ...rebase }: Rebase, editor: Editor): void {
  const { base, ours } = rebase;
  const { tr: repaired } = editor.getState();
  mergeChangedGames(repaired, rebase);
  removeCopies(repaired, ours, base);
  restoreText(repaired, ours, base);
  const way = repaired.mapping.slice(0);
  // Letter by letter, because what we had deleted may be back between two of them.
  const ownText = () => moved(moved(ours.ranges.flatMap(lettersIn), ours.toResult), way);
  const stays = halfDeleted.length > 0 ? [...addedBy(way.maps), ...ownText(), ...gamesOf(ours.doc, repaired.doc)] : [];
  const later = new Mapping();
  const deleteRest = (tr: Transaction, isUndoable: boolean) => {
    for (const { range, kept } of halfDeleted.filter((deletion) => deletion.isUndoable === isUndoable)) {
      for (const now of moved(moved([range], way), later)) {
        const { length } = tr.steps;
        deleteExcept(tr, now, moved([...moved(kept, way), ...stays], later));
        for (const map of tr.mapping.maps.slice(length)) later.appendMap(map);
      }
    }
  };
  deleteRest(repaired, false);
  const restored = addedBy(repaired.mapping.maps);
  if (repaired.docChanged) editor.dispatch(repaired.setMeta(OthersTextPlugin, restored).setMeta('addToHistory', false));
  // What the user can undo needs a transaction of its own.
  const { tr } = editor.getState();
  deleteRest(tr, true);
  if (tr.docChanged) editor.dispatch(tr);
}

/** The games of our document, as they are now. If we had moved one, it may be left only in the old place. */
function gamesOf(ours: Node, doc: Node): Range[] {
  const games: Range[] = [];
  doc.descendants((node, place) => {
    if (findCopy(ours, node)) games.push(rangeOf(node, place));
  });
  return games;
}

const lettersIn = ({ from, to }: Range): Range[] =>
  Array.from({ length: to - from }, (_, i) => ({ from: from + i, to: from + i + 1 }));

/** Deletes a part of a document, except for some ranges. A game with text in these ranges stays whole. */
function deleteExcept(tr: Transaction, range: Range, kept: readonly Range[]): void {
  const { doc } = tr;
  const remove = ({ from, to }: Range) => !tr.maybeStep(new ReplaceStep(from, to, Slice.empty)).failed;
  // From the end to the beginning, so that earlier positions stay valid.
  const removeIn = (parent: Node, start: number) => {
    let end = start + parent.content.size;
    for (const node of [...parent.children].reverse()) {
      const whole = rangeOf(node, end - node.nodeSize);
      end = whole.from;
      const part = overlap(range, whole);
      if (part.from >= part.to) continue;
      if (node.isText) without([part], kept).reverse().forEach(remove);
      else {
        const isKept = part.to - part.from < node.nodeSize || kept.some((other) => holdsText(doc, other, whole));
        // Some nodes must not be missing, such as the title of a chapter. These lose only their content.
        if ((isKept || !remove(whole)) && !isWholeGame(node)) removeIn(node, whole.from + 1);
      }
    }
  };
  removeIn(doc, 0);
}
