import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { Move } from '../../../chess/move.ts';

/** While the user steps through a game against the computer, skips the positions in which it is the computer's turn. */
export class WholeMoves {
  /** The next move of the game at the position that the board showed last. */
  private _next: Move | undefined;
  private _isTap = false;

  /** Call this when the user has tapped a move. The board then stays at the position after it. */
  moveTapped(): void {
    this._isTap = true;
  }

  /**
   * Call this when the board has changed. If that was a step to a position in which it is the computer's turn, goes one
   * step further. Returns whether it did.
   */
  complete(board: ChessBoard | undefined, isComputersTurn: boolean): boolean {
    const [last, next] = [this._next, board?.getCurrentMove() ?? undefined];
    const isStep = isComputersTurn && !this._isTap;
    this._isTap = false;
    this._next = next;
    if (!isStep || !last || !next) return false;
    if (next === last.prev) board?.moveList?.backMove();
    else if (next.prev === last) board?.moveList?.forwardMove();
    return board?.getCurrentMove() !== next;
  }
}
