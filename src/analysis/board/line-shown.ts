import type { ChessBoard } from '../../board/view/chess-board.ts';
import { MoveList } from '../../chess/move-list.ts';

/**
 * The moves that led to the position on a board, as a game of their own: neither later moves nor other lines. A pass
 * is no move of a game that an engine shall judge, so the new game begins after the last one.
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
