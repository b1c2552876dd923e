import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { movesOf } from '../../chess/move-list-search.ts';

/**
 * Follows the moves that lead to the cursor of `played` through a solution, and returns the solution's node of the last
 * one. A move that the solution lacks ends the way, or with `addsMissing` becomes one of its variations.
 *
 * A search for the position would not do: an engine's lines repeat the main move, and a king may be chased in a circle.
 */
export function followMoves(played: MoveList, solution: MoveList, addsMissing: boolean): Move {
  const startKey = played.getListStart().toPositionKey();
  const first = solution.getFirstMove();
  const start = movesOf(first).find((move) => move.toPositionKey() === startKey) ?? first;
  let last = start.prev as Move;
  solution.setCurrentMove(start);
  for (const move of played.getPathToMove(played.getCurrentMove().prev)) {
    const next = solution.getCurrentMove();
    if (!addsMissing && !next.equals(move) && !next.findVariationHead(move)) break;
    last = solution.playMove(move.clone());
  }
  return last;
}
