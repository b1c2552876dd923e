import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { movesOf } from '../../chess/move-list-search.ts';

/**
 * Follows the moves up to the cursor of `played` in a solution, and returns the solution's node of the last one. Stops
 * at a move that the solution lacks, or with `addsMissing` adds it as a variation.
 *
 * Doesn't search for the position: an engine's lines repeat the main move, and the same position may come twice.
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
