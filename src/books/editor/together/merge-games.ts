import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { differences } from '../../../foundation/util/sequence-diff.ts';
import { movesText } from '../../document/move-list-node.ts';
import { changedMoves, type FoundNode, gamesById, movesIn } from './find-games.ts';
import { mergePgn } from './merge-pgn.ts';
import { mergeTitle } from './merge-title.ts';
import { type Range, without } from './ranges.ts';
import type { Rebase } from './rebase.ts';
import { rewriteText } from './rewrite-text.ts';

/** The PGN of a game before both sides' changes, and after the changes of each. */
type Versions = [before: string, theirs: string, ours: string];

/** Merges the games that both sides have changed. Merged by letters, they wouldn't be valid games. */
export function mergeChangedGames(
  tr: Transaction,
  { base, ours, theirs, toBase, toTheirs, transaction }: Rebase,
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
 * Writes the moves and glyphs again that both sides have added. They then belong to neither side, so that no undo removes
 * them for the other.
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
    if (isShared && /[a-h][1-8]|O-O|^\$/.test(word)) tr.replaceWith(start, end, tr.doc.type.schema.text(word));
    start = end;
  }
}

/**
 * Merges games with the same id into one: both sides may have moved or restored it. If possible, removes those that begin
 * in `added`. `sides` are the document before both sides' changes, with theirs, and with ours. Without them, everything
 * stays that one of the duplicates has.
 */
export function removeCopies(tr: Transaction, added: readonly Range[], sides: readonly Node[] = []): void {
  const stepsBefore = tr.steps.length;
  const now = ({ place }: FoundNode) => tr.mapping.slice(stepsBefore).map(place, 1);
  const isAdded = ({ place }: FoundNode) => added.some(({ from, to }) => place >= from && place < to);
  for (const [id, games] of gamesById(tr.doc)) {
    const kept = games.find((game) => !isAdded(game)) ?? (games[0] as FoundNode);
    for (const copy of games.filter((game) => game !== kept)) {
      const [old, theirs = kept, ours = copy] = sides.map((doc) => gamesById(doc).get(id)?.at(-1));
      if (!mergeGame(tr, now(kept), old?.node, theirs.node, ours.node)) continue;
      tr.delete(now(copy), now(copy) + copy.node.nodeSize);
    }
  }
}

/** Merges two versions of a game, and writes the result into the one at a place. Returns false if that is impossible. */
function mergeGame(tr: Transaction, place: number, old: Node | undefined, theirs: Node, ours: Node): boolean {
  const pgnOf = (game: Node) => movesText(movesIn({ node: game, place })?.node ?? game);
  const pgn = mergePgn(old && pgnOf(old), pgnOf(theirs), pgnOf(ours));
  const game = tr.doc.nodeAt(place) as Node;
  const moves = movesIn({ node: game, place });
  if (!moves || pgn === undefined) return false;
  rewriteText(tr, moves.place, pgn);
  const titleOf = (version: Node | undefined) =>
    version?.firstChild?.type.name.endsWith('_title') ? version.firstChild : undefined;
  const [theirTitle, ownTitle] = [titleOf(theirs), titleOf(ours)];
  if (theirTitle && ownTitle && titleOf(game)) mergeTitle(tr, place + 1, titleOf(old), theirTitle, ownTitle);
  return true;
}
