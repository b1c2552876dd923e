import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { differences } from '../../../foundation/util/sequence-diff.ts';
import { movesText } from '../../document/move-list-node.ts';
import { changedMoves, findCopy, gamesById, movesIn } from './find-games.ts';
import { mergePgn } from './merge-pgn.ts';
import { mergeTitle } from './merge-title.ts';
import { type Written, without } from './ranges.ts';
import type { Rebase } from './rebase.ts';
import { rewriteText } from './rewrite-text.ts';

/** The PGN of a game before both sides' changes, and after the changes of each. */
type Versions = [before: string, theirs: string, ours: string];

/** Merges the games that both sides have changed. Merged by letters, they wouldn't be valid games. */
export function mergeChangedGames(
  tr: Transaction,
  { base, ours, theirs, toBase, toTheirs, transaction }: Omit<Rebase, 'halfDeleted'>,
): void {
  const texts = new Map<number, string | undefined>();
  const versions = new Map<number, Versions>();
  // A game that our side had deleted is back, as the others have it.
  changedMoves(theirs.doc, theirs.toResult, transaction.doc, ({ node }, now) => texts.set(now.place, movesText(node)));
  changedMoves(ours.doc, ours.toResult, transaction.doc, ({ node, place }, now) => {
    const own = movesText(node);
    const [before, other] = [textAt(base, toBase, place), textAt(theirs.doc, toTheirs, place)];
    if (before === own) texts.set(now.place, other);
    else if (before === undefined || other === undefined || before === other) texts.set(now.place, own);
    else {
      texts.set(now.place, mergePgn(before, other, own));
      versions.set(now.place, [before, other, own]);
    }
  });
  for (const [place, text] of texts) {
    if (text === undefined) continue;
    const start = tr.mapping.map(place);
    rewriteText(tr, start, text);
    const sides = versions.get(place);
    if (sides) shareMoves(tr, start, sides);
  }
}

function textAt(doc: Node, way: Mappable, place: number): string | undefined {
  const { pos, deletedAfter } = way.mapResult(place, 1);
  const node = deletedAfter ? null : doc.nodeAt(pos);
  return node?.type.name === 'move_list' ? movesText(node) : undefined;
}

/**
 * Writes the moves again that both sides have added. They then belong to neither side, so that no undo removes them for
 * the other.
 */
function shareMoves(tr: Transaction, place: number, [before, theirs, ours]: Versions): void {
  const wordsOf = (text: string) => text.split(/(?<=\s)/);
  const words = wordsOf(tr.doc.nodeAt(place)?.textContent ?? '');
  const newSince = (text: string) =>
    differences(wordsOf(text), words).map(({ newStart, newEnd }) => ({ from: newStart, to: newEnd }));
  const shared = without(newSince(before), [...newSince(theirs), ...newSince(ours)]);
  let start = place + 1;
  for (const [i, word] of words.entries()) {
    const end = start + word.length;
    const isShared = shared.some(({ from, to }) => from <= i && i < to);
    if (isShared && /[a-h][1-8]|O-O/.test(word)) tr.replaceWith(start, end, tr.doc.type.schema.text(word));
    start = end;
  }
}

/**
 * Removes duplicates of games: both sides may have moved or restored the same one. `base` is the document before both
 * sides' changes. Without it, everything stays that one of the duplicates has.
 */
export function removeCopies(tr: Transaction, { doc, ranges, toResult }: Written, base?: Node): void {
  const now = gamesById(tr.doc);
  const copied = [...gamesById(doc)].flatMap(([id, games]) => ((now.get(id)?.length ?? 0) > 1 ? games : []));
  for (const { node, place } of copied) {
    const { pos, deletedAfter } = toResult.mapResult(place, 1);
    const isNew = ranges.some(({ from, to }) => place >= from && place < to);
    if (!isNew || deletedAfter || !mergeIntoCopy(tr, node, base, tr.mapping.map(pos, 1))) continue;
    const start = tr.mapping.map(pos, 1); // the merge may have moved it
    tr.delete(start, start + (tr.doc.nodeAt(start)?.nodeSize ?? 0));
  }
}

/**
 * Merges a game into another one with the same id, which isn't at the place `except`. Returns false if there is none,
 * or if the two can't be merged.
 */
export function mergeIntoCopy(tr: Transaction, game: Node, base?: Node, except?: number): boolean {
  const copy = findCopy(tr.doc, game, except);
  const old = base && findCopy(base, game);
  const [own, copied, before] = [{ node: game, place: 0 }, copy, old].map((found) => found && movesIn(found));
  const text = own && copied && mergePgn(before && movesText(before.node), movesText(copied.node), movesText(own.node));
  if (!copy || !copied || text === undefined) return false;
  rewriteText(tr, copied.place, text);
  const [title, ownTitle, oldTitle] = [copy.node, game, old?.node].map((node) => node?.firstChild);
  if (title?.type.name.endsWith('_title') && title.type === ownTitle?.type)
    mergeTitle(tr, copy.place + 1, oldTitle?.type === title.type ? oldTitle : undefined, title, ownTitle);
  return true;
}
