import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { Move } from '../../../chess/move.ts';

/** Leads a player who steps through his game with the computer from one of his turns to the next. */
export class WholeMoves {
  /** The move to come where the board has stood since its last change. */
  private _next: Move | undefined;
  private _isTap = false;

  /** The player has tapped a move: he wants the position after it and no other. */
  moveTapped(): void {
    this._isTap = true;
  }

  /** The board has changed. If that was a step to the computer's turn, it goes one further: true if it could. */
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
