import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { allNodes, movesOf } from '../../chess/move-list-search.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';

/**
 * Returns a book's annotated copy of a game, with the variations of `moveList` (the guesses) before its own. The
 * guesses are moved, not copied. If the text isn't a copy of the game, returns `moveList` unchanged.
 */
export function withAnnotation(moveList: MoveList, pgn: string): MoveList {
  const annotated = new PgnParser().parsePGN(pgn).pgnGames[0]?.moveList;
  const copies = annotated ? movesOf(annotated.getFirstMove()) : [];
  const moves = movesOf(moveList.getFirstMove());
  const rest = moves[copies.length];
  if (!annotated || !copies.length || moves.some((move, i) => copies[i] && !move.equals(copies[i]))) return moveList;
  for (const node of allNodes(annotated.getListStart())) if (node.isVariationHead) node.disableFolding = true;
  copies.forEach((copy, i) => {
    if (moves[i]) joinCopy(moves[i], copy);
  });
  if (rest) {
    continueLine(annotated.getLastMove(), rest);
    annotated.setMainEnd(moveList.getMainEnd());
  }
  annotated.resetIds();
  annotated.setCurrentMove(annotated.getFirstMove());
  return annotated;
}

function joinCopy({ variations }: Move, copy: Move): void {
  copy.addClass('ov-gtm-anno-move');
  for (const head of variations ?? []) {
    head.addClass('ov-gtm-score-move');
    head.prev = copy.prev;
    head.variationParent = copy;
  }
  if (variations) copy.variations = [...variations, ...(copy.variations ?? [])];
}

/** Adds the rest of the game to a copy, because books often stop earlier. */
function continueLine(last: Move, rest: Move): void {
  last.next = rest;
  for (const node of [rest, ...(rest.variations ?? [])]) node.prev = last;
}
