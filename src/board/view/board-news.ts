import { BoardState } from '../../chess/board-state.ts';
import type { Move } from '../../chess/move.ts';
import type { NotationStyle } from '../../chess/notation/column-names.ts';
import { describeMoves, describePosition } from '../../chess/notation/description.ts';
import { fill, html } from '../../foundation/markup.ts';

/**
 * What a screen reader hears of a board: after a move that move alone, and all the pieces only when another position
 * comes. Whoever goes to the description finds them at any time.
 */
export class BoardNews {
  private _told: string | undefined;
  /** Those since the last news: a move, and the answer to it when that came at once, or the way to a question. */
  private _moves: Move[] = [];
  private _isOther = false;

  /** Another position stands on the board. */
  replaced(): void {
    this._isOther = true;
  }

  played(move: Move): void {
    this._moves.push(move);
  }

  /** `lastMove` now is the last one; none at the start of the game. */
  tookBack(lastMove: Move | undefined): void {
    this._moves = lastMove ? [lastMove] : [];
    this._isOther ||= !lastMove;
  }

  /** Writes the description into its live region. What a page shows from the start is no news. */
  tell(region: Element, state: BoardState, style: NotationStyle): void {
    const position = BoardState.fenPositionOnly(state.toFen());
    const isNew = this._told !== undefined && this._told !== position;
    const isMove = isNew && !this._isOther;
    const silent = (isMove || !isNew) && html` aria-live="off"`;
    const news = isMove && html`<p>${describeMoves(this._moves, state.toMove, style)}</p>`;
    fill(region, html`${news}<div${silent}>${describePosition(state, style)}</div>`);
    this._told = position;
    this._moves = [];
    this._isOther = false;
  }
}
