import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { mergeText } from '../../foundation/util/merge-text.ts';
import { movesText } from '../document/move-list-node.ts';
import { mergeGames } from './merge-games.ts';
import { findCopy, isWholeGame, movesIn } from './moves-in-text.ts';
import { overlaps, type Range, rangeOf } from './ranges.ts';
import { rewriteText } from './text-change.ts';

/** What came of two sides' changes of a document. */
interface JoinedChanges {
  /** The document that both began with. */
  base: Node;
  /** What our side had made of it. */
  ours: Node;
  /** The way from there to the present document. */
  toResult: Mappable;
  /** What our side had added, by its places in `ours`. */
  added: readonly Range[];
}

/** Both sides can have moved the same game, or put it back: one of the two is enough. */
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

/** Brings what is in a game to another one with its id; false when there is none. `base` has it as it was before. */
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
