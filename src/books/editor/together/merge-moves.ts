import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { differences } from '../../../foundation/util/sequence-diff.ts';
import { movesText } from '../../document/move-list-node.ts';
import { changedMoves } from './find-games.ts';
import { mergeGames } from './merge-pgn.ts';
import { without } from './ranges.ts';
import type { Rebase } from './rebase.ts';
import { rewriteText } from './rewrite-text.ts';

/** The PGN of a game before both sides' changes, and after the changes of each. */
type Versions = [before: string, theirs: string, ours: string];

/** Merges the games that both sides have changed. Merged by letters, they wouldn't be valid games. */
export function mergeMoves(tr: Transaction, rebase: Rebase): void {
  const { base, ours, theirs, result, toBase, toTheirs, toResult, theirsToResult } = rebase;
  const texts = new Map<number, string | undefined>();
  const versions = new Map<number, Versions>();
  // A game that our side had deleted is back, as the others have it.
  changedMoves(theirs, theirsToResult, result, ({ node }, now) => texts.set(now.place, movesText(node)));
  changedMoves(ours, toResult, result, ({ node, place }, now) => {
    const own = movesText(node);
    const [before, other] = [textAt(base, toBase, place), textAt(theirs, toTheirs, place)];
    if (before === own) texts.set(now.place, other);
    else if (before === undefined || other === undefined || before === other) texts.set(now.place, own);
    else {
      texts.set(now.place, mergeGames(before, other, own));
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

function textAt(doc: Node, way: Mappable, place: number): string | undefined {
  const { pos, deletedAfter } = way.mapResult(place, 1);
  const node = deletedAfter ? null : doc.nodeAt(pos);
  return node?.type.name === 'move_list' ? movesText(node) : undefined;
}
