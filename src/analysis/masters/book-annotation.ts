import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { allNodes, movesOf } from '../../chess/move-list-search.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';

/**
 * A book's annotated copy of a game, with the variations of `moveList`, those of the guesses, before its own.
 * They move over into the copy. A text that is no copy of the game gives the list back as it was.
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

/** Books like to stop before the game does. */
function continueLine(last: Move, rest: Move): void {
  last.next = rest;
  for (const node of [rest, ...(rest.variations ?? [])]) node.prev = last;
}
