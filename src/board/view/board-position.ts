import { BoardState } from '../../chess/board-state.ts';
import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { type Colour, WHITE } from '../../chess/piece.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { throttle } from '../../foundation/util/timing.ts';
import type { MoveListDisplay } from '../notation/move-list.ts';
import { BoardNews } from './board-news.ts';
import { BoardView } from './board-view.ts';

/** How long a position must stay before it is described to screen readers. */
const DESCRIPTION_DELAY_MS = 1000;

/** The position that a board shows, its place in the move list, and whose turn it is. */
export abstract class BoardPosition extends BoardView {
  /** The move list with the board's `data-id`, if the page has one. */
  moveList: MoveListDisplay | undefined;
  protected _state = new BoardState();
  protected _toMoveSuppressed = false;
  /**
   * Called for each new position, even if `toMoveUpdated` is suppressed. Cancels what the player has begun, if it no
   * longer fits.
   */
  protected _followPosition: (() => void) | undefined;
  protected readonly _news = new BoardNews();
  private readonly _describeSoon = throttle(() => requestAnimationFrame(() => this._describe()), DESCRIPTION_DELAY_MS);

  constructor() {
    super();
    onEnd(this._life.signal, () => this._describeSoon.cancel());
  }

  toFen(): string {
    return this._state.toFen();
  }

  toMove(): Colour {
    return this._state.toMove;
  }

  /** The board's own position, not a copy. */
  getBoardState(): BoardState {
    return this._state;
  }

  canMove(move: Move | undefined): boolean {
    return move ? this._state.canMove(move) : false;
  }

  /** The move that would be played next in the move list. */
  getCurrentMove(): Move | null {
    return this.moveList?.moveList.getCurrentMove() ?? null;
  }

  getMoveList(): MoveList | null {
    return this.moveList?.moveList ?? null;
  }

  supressToMoveUpdates(): void {
    this._toMoveSuppressed = true;
  }

  unsupressToMoveUpdates(): void {
    this._toMoveSuppressed = false;
  }

  /** Call it for each new position. Shows whose turn it is, and fires `toMoveUpdated` unless that is suppressed. */
  protected _positionChanged(): void {
    this._followPosition?.();
    const white = this._state.toMove === WHITE;
    const place = white === this.isFlipped() ? 'top' : 'bottom';
    const marker = 'ov-board-to-move-marker';
    this._marker.className = `${marker} ${marker}-${white ? 'white' : 'black'} ${marker}-${place}`;
    if (!this._toMoveSuppressed) this.eventHub.fire('toMoveUpdated', { boardState: this._state });
    this._describeSoon();
  }

  private _describe(): void {
    const region = this.querySelector('.ov-board-accessibility-description');
    if (!region || this._life.signal.aborted) return;
    const list = this.getMoveList();
    // While the next problem loads, the list is empty already, and the board still shows the last one.
    if (list?.isEmpty() && list.getCurrentMove().toPositionKey() !== this._state.toPositionKey()) return;
    const moves = list?.getPathToMove(list.getCurrentMove().prev) ?? [];
    this._news.tell(region, this._state, moves, this.moveList?.getNotationStyle() ?? 'fide');
  }
}
