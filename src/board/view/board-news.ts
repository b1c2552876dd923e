import { BoardState } from '../../chess/board-state.ts';
import type { Move } from '../../chess/move.ts';
import type { NotationStyle } from '../../chess/notation/column-names.ts';
import { describeMoves, describePosition } from '../../chess/notation/description.ts';
import { fill, html } from '../../foundation/markup.ts';

/**
 * Announces changes of a board to screen readers. After a move, only the move is announced. All pieces are announced
 * only when the position has changed in another way. The description always lists them.
 */
export class BoardNews {
  private _told: string | undefined;
  /** The moves since the last announcement, or since the board was set to another position. */
  private _moves: Move[] = [];
  /** The last move of the position to which announced moves were taken back. */
  private _backAt: Move | undefined;
  /** The position before the board was set to another one, and the moves that had led to it. */
  private _left: { position: string; moves: Move[] } | undefined;

  /** Call this before the board shows another position to which no move leads. */
  leaves(state: BoardState): void {
    if (this._told !== undefined) this._left ??= { position: positionOf(state), moves: this._moves };
    this._moves = [];
  }

  /** `isStep` is for a move that was already in the move list. */
  played(move: Move, isStep: boolean): void {
    if (this._told !== undefined || !isStep) this._moves.push(move);
  }

  tookBack(move: Move): void {
    if (!this._moves.pop()) this._backAt = move.prev;
  }

  /** Writes the description into its live region. The first position on a page isn't announced. */
  tell(region: Element, state: BoardState, style: NotationStyle): void {
    const position = positionOf(state);
    // The solution of a problem begins with its start, but soon shows the last move again.
    const hasReturned = this._left?.position === position;
    const isOther = this._left !== undefined && !hasReturned;
    const moves = (hasReturned && this._left?.moves) || this._latest(isOther);
    const isNew = this._told === undefined ? moves.length > 0 : this._told !== position;
    const news = isNew && moves.length > 0 && html`<p>${describeMoves(moves, state.toMove, style)}</p>`;
    const silent = (!isNew || (news && !isOther)) && html` aria-live="off"`;
    fill(region, html`${news}<div${silent}>${describePosition(state, style)}</div>`);
    this._told = position;
    this._moves = [];
    this._backAt = undefined;
    this._left = undefined;
  }

  /** The moves to announce. Of a game that comes onto the board with its moves, the last one is enough. */
  private _latest(isOther: boolean): Move[] {
    if (isOther || this._told === undefined) return this._moves.slice(-1);
    return this._moves.length === 0 && this._backAt && !this._backAt.atStart ? [this._backAt] : this._moves;
  }
}

const positionOf = (state: BoardState) => BoardState.fenPositionOnly(state.toFen());
