import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { allNodes } from '../../chess/move-list-search.ts';
import { PgnParser } from '../../chess/pgn-parser.ts';

/**
 * A book's annotated copy of a game, with the variations of `moveList`, those of the guesses, before its own.
 * They move over into the copy. Without a readable copy the list comes back as it was.
 */
export function withAnnotation(moveList: MoveList, pgn: string): MoveList {
  const annotated = new PgnParser().parsePGN(pgn).pgnGames[0]?.moveList;
  if (!annotated) return moveList;
  for (const node of allNodes(annotated.getListStart())) if (node.isVariationHead) node.disableFolding = true;
  let guessed = moveList.getFirstMove();
  for (let move = annotated.getFirstMove(); move.next && move.equals(guessed); move = move.next) {
    move.addClass('ov-gtm-anno-move');
    moveVariations(guessed, move);
    guessed = guessed.next as Move;
  }
  annotated.resetIds();
  annotated.setCurrentMove(annotated.getFirstMove());
  return annotated;
}

function moveVariations(from: Move, to: Move): void {
  if (!from.variations?.length) return;
  for (const head of from.variations) {
    head.addClass('ov-gtm-score-move');
    head.prev = to.prev;
    head.variationParent = to;
  }
  to.variations = [...from.variations, ...(to.variations ?? [])];
}
