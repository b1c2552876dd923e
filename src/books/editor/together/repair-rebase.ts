import { isHistoryTransaction } from 'prosemirror-history';
import { type Node, Slice } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import { Mapping, ReplaceStep } from 'prosemirror-transform';
import type { Draft } from './draft.ts';
import { type FoundNode, gamesById, isWholeGame } from './find-games.ts';
import { mergeChangedGames, removeCopies } from './merge-games.ts';
import { addedBy, holdsText, moved, overlap, type Range, rangeOf, without } from './ranges.ts';
import type { Rebase } from './rebase.ts';
import { restoreText } from './restore-text.ts';
import { OthersTextPlugin } from './undo-guard.ts';
import { changeOf, isUndo, undoWith } from './undo-history.ts';

/** Repairs the result of a rebase: neither side may lose what it wrote in a part that the other has changed. */
export function repairRebase(rebase: Rebase, draft: Draft): void {
  const { base, ours, theirs, halfDeleted } = rebase;
  const { tr: repaired } = draft.getState();
  mergeChangedGames(repaired, rebase);
  restoreText(repaired, ours);
  const { maps, from } = theirs.toResult;
  removeCopies(repaired, addedBy([...maps.slice(from), ...repaired.mapping.maps]), [base, theirs.doc, ours.doc]);
  const way = new Mapping([...repaired.mapping.maps]);
  const { length: before } = way.maps;
  const games = halfDeleted.length > 0 ? gamesOf(ours.doc, repaired.doc) : [];
  const latest = rebase.latest && changeOf(rebase.latest);
  const isUndoable = ({ origin }: { origin: Transaction }) =>
    origin.getMeta('addToHistory') !== false && (changeOf(origin) === latest || !isUndo(changeOf(origin)));
  const deleteRest = (tr: Transaction, parts: Rebase['halfDeleted']) => {
    for (const { pieces } of parts) {
      const now = moved(pieces, way);
      const [first, last] = [now[0], now.at(-1)];
      if (!first || !last) continue;
      const { length } = tr.steps;
      const whole = { from: first.from, to: last.to };
      deleteExcept(tr, whole, [...without([whole], now), ...moved(games, way.slice(before))]);
      for (const map of tr.mapping.maps.slice(length)) way.appendMap(map);
    }
  };
  deleteRest(
    repaired,
    halfDeleted.filter((part) => !isUndoable(part)),
  );
  const restored = addedBy(repaired.mapping.maps);
  if (repaired.docChanged) draft.dispatch(repaired.setMeta(OthersTextPlugin, restored).setMeta('addToHistory', false));
  // What the user can undo needs a transaction of its own.
  const { tr } = draft.getState();
  const undoable = halfDeleted.filter(isUndoable);
  deleteRest(tr, undoable);
  // One undo then brings back all that was cut or deleted. What an undo has deleted comes back with a redo.
  const isLeft = rebase.unconfirmed.some(({ origin }) => changeOf(origin) === latest);
  const isOneChange = undoable.every(({ origin }) => changeOf(origin) === latest);
  if (latest && isOneChange && (isLeft || isHistoryTransaction(latest))) undoWith(tr, latest, isLeft);
  if (tr.docChanged) draft.dispatch(tr);
}

/** The games that our document still has. If we had moved one, it may be in its old place again. */
function gamesOf(ours: Node, doc: Node): Range[] {
  const own = gamesById(ours);
  const left = [...gamesById(doc)].flatMap(([id, games]) => (own.has(id) ? games : []));
  return left.map(({ node, place }) => rangeOf(node, place));
}

/** Deletes a part of a document, except for some ranges. A game with text in these ranges stays whole. */
function deleteExcept(tr: Transaction, range: Range, kept: readonly Range[]): void {
  const { doc } = tr;
  const remove = ({ from, to }: Range) => !tr.maybeStep(new ReplaceStep(from, to, Slice.empty)).failed;
  /** Whether a node goes as a whole: a paragraph with its beginning and all its text, a list with all its items. */
  const isGone = ({ node, place }: FoundNode): boolean => {
    const part = overlap(range, rangeOf(node, place));
    if (part.from >= part.to || node.isText) return false;
    if (!isWholeGame(node) && !node.inlineContent && !node.isLeaf) return childrenOf({ node, place }).every(isGone);
    const end = isWholeGame(node) ? place + node.nodeSize : place + 1 + node.content.size;
    return part.from === place && part.to >= end && !kept.some((other) => holdsText(doc, other, part));
  };
  // From the end to the beginning, so that earlier positions stay valid.
  const removeIn = (parent: FoundNode) => {
    let row: FoundNode[] = [];
    for (const child of childrenOf(parent).reverse()) {
      if (isGone(child)) {
        row.unshift(child);
        continue;
      }
      removeRow(row);
      row = [];
      const part = overlap(range, rangeOf(child.node, child.place));
      if (part.from >= part.to) continue;
      if (child.node.isText) without([part], kept).reverse().forEach(remove);
      else if (!isWholeGame(child.node)) removeIn(child);
    }
    removeRow(row);
  };
  /** Removes nodes that stand side by side. Some must not be missing, such as the title of a chapter: they are emptied. */
  const removeRow = (row: readonly FoundNode[]) => {
    const [first, last] = [row[0], row.at(-1)];
    if (!first || !last || remove({ from: first.place, to: last.place + last.node.nodeSize })) return;
    if (first !== last) for (const found of [...row].reverse()) removeRow([found]);
    else if (!isWholeGame(first.node)) removeIn(first);
  };
  removeIn({ node: doc, place: -1 });
}

function childrenOf({ node: parent, place }: FoundNode): FoundNode[] {
  const children: FoundNode[] = [];
  parent.forEach((node, offset) => void children.push({ node, place: place + 1 + offset }));
  return children;
}
