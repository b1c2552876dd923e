import type { ChessBoard } from '../../../board/view/chess-board.ts';
import { Move } from '../../../chess/move.ts';
import type { BestMove } from '../../engine/uci-line.ts';

/** Plays an engine's move, but only in the position for which it was found. Returns false if it wasn't played. */
export function playBestMove(board: ChessBoard | undefined, { bestMove, fen }: BestMove): boolean {
  if (bestMove === 'none' || board?.toFen() !== fen) return false;
  const move = Move.createFromLalg(bestMove);
  if (!board.canMove(move)) return false;
  board.playMove(move, { fromInteraction: true }); // opens the variation that the move may begin
  return true;
}
