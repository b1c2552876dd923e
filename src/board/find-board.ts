import type { ChessBoard } from './view/chess-board.ts';

/** The board in the page that has this `data-id`. */
export function findBoard(id: string): ChessBoard | null {
  return document.querySelector(`chess-board[data-id="${CSS.escape(id)}"]`);
}
