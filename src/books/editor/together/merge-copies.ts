import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { mergeText } from '../../../foundation/util/merge-text.ts';
import { movesText } from '../../document/move-list-node.ts';
import { findCopy, isWholeGame, movesIn } from './find-games.ts';
import { mergeGames } from './merge-pgn.ts';
import { overlaps, type Range, rangeOf } from './ranges.ts';
import { rewriteText } from './rewrite-text.ts';

/** A document that two sides have changed. */
interface JoinedChanges {
  /** The document before the changes of both sides. */
  base: Node;
  /** The document after our side's changes. */
  ours: Node;
  /** Maps positions in `ours` to the present document. */
  toResult: Mappable;
  /** The ranges in `ours` that our side has added. */
  added: readonly Range[];
}

/** Removes duplicates of games: both sides may have moved or restored the same one. */
export function joinCopies(tr: Transaction, { base, ours, toResult, added }: JoinedChanges): void {
  ours.descendants((node, place) => {
    const whole = rangeOf(node, place);
    if (!added.some((range) => overlaps(range, whole))) return false;
    if (!isWholeGame(node)) return true;
    const { pos, deletedAfter } = toResult.mapResult(place, 1);
    const isNew = added.some(({ from, to }) => place >= from && place < to);
    if (!isNew || deletedAfter || !mergeIntoCopy(tr, node, base, tr.mapping.map(pos, 1))) return false;
    const start = tr.mapping.map(pos, 1);
    tr.delete(start, start + (tr.doc.nodeAt(start)?.nodeSize ?? 0));
    return false;
  });
}

/**
 * Merges a game into another one with the same id. Returns false if there is none. `base` is the document before both
 * sides' changes.
 */
export function mergeIntoCopy(tr: Transaction, game: Node, base: Node, except?: number): boolean {
  const copy = findCopy(tr.doc, game, except);
  const old = findCopy(base, game);
  const [own, copied, before] = [{ node: game, place: 0 }, copy, old].map((found) => found && movesIn(found));
  const text =
    own && copied && mergeGames(before && movesText(before.node), movesText(copied.node), movesText(own.node));
  if (!copy || !copied || text === undefined) return false;
  rewriteText(tr, copied.place, text);
  const [title, ownTitle] = [copy.node.firstChild, game.firstChild];
  if (title?.type.name.endsWith('_title') && title.type === ownTitle?.type) {
    const merged = mergeText(old?.node.firstChild?.textContent, title.textContent, ownTitle.textContent);
    rewriteText(tr, copy.place + 1, merged);
  }
  return true;
}
