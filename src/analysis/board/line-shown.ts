import type { ChessBoard } from '../../board/view/chess-board.ts';
import { MoveList } from '../../chess/move-list.ts';

/**
 * The moves that led to the position on a board, as a new game, without later moves and variations. The game begins
 * after the last pass, because engines don't accept passes.
 */
export function lineShownOn(board: ChessBoard): MoveList {
  const shown = board.getMoveList();
  if (!shown) return new MoveList(board.toFen());
  const played = shown.getPathToMove(shown.getCurrentMove().prev);
  const passes = played.findLastIndex((move) => move.emptyMove) + 1;
  const line = new MoveList(played[passes - 1]?.toAfterMoveFen() ?? shown.fen);
  for (const move of played.slice(passes)) line.insertNewMove(move.clone({ comments: true, nags: true }));
  return line;
}
