import type { Move } from '../../chess/move.ts';
import type { Highlighting, HighlightKind, InsertOptions, PlayerEvent, PreMove } from '../contracts.ts';
import { PreMoveHolder } from '../input/pre-move.ts';
import { BoardMarks } from './board-marks.ts';
import { MovePlayer } from './move-player.ts';

interface PlayOptions extends InsertOptions {
  supressSounds?: boolean;
  animateMove?: boolean;
  /** The time that a piece takes to get to its square, in ms. */
  animSpeed?: number;
  updateMoveList?: boolean;
}

/** The longest time to wait until a move has been shown. */
const MAX_WAIT_MS = 3000;

/** Plays moves on a board and takes them back. Updates pieces, move list, marks and pre-move, in this order. */
export abstract class BoardPlay extends BoardMarks {
  readonly preMove = new PreMoveHolder(this);
  private readonly _player = new MovePlayer(this, this._grid);
  private _animates = true;

  /** Plays a move, unless a listener of `beforeLegalMoveMade` refuses it. Returns whether it was played. */
  playMoveWithEventFiring(move: Move, fromInteraction = false, e?: PlayerEvent): boolean {
    move.setBoardState(this._state.clone());
    if (!this.eventHub.fire('beforeLegalMoveMade', { move })) return false;
    this.playMove(move, { fromInteraction, addDuplicateAsVariation: e?.shiftKey ?? false });
    this.eventHub.fire('afterLegalMoveMade', { move });
    return true;
  }

  /** Plays a move. Returns its node in the move list, or the move itself if no list was updated. */
  playMove(move: Move, options: PlayOptions = {}): Move {
    const { updateMoveList = true, fromInteraction = false, addDuplicateAsVariation = false } = options;
    this._player.play(move, this._duration(options), !options.supressSounds && this.getBoardSounds());
    const list = updateMoveList ? this.moveList : undefined;
    const node = list?.playMove(move, { fromInteraction, addDuplicateAsVariation }) ?? move;
    this.marks.showLastMove(move);
    this._news.hasNewMove ||= Boolean(list);
    this._positionChanged();
    this.preMove.replay();
    return node;
  }

  /** Takes back the move played last. Doesn't change the move list, which calls this after its own step. */
  reverseMove(move: Move, options: Pick<PlayOptions, 'animateMove' | 'updateMoveList'> = {}): void {
    this._player.takeBack(move, this._duration(options));
    this.preMove.reset(); // it was meant for another position
    if (move.prev) this.marks.showLastMove(move.prev);
    else this.marks.markLastMove(undefined);
    this._positionChanged();
  }

  private _duration({ animateMove = true, animSpeed = this.getPieceMovementSpeed() }: PlayOptions): number {
    return this._animates && animateMove ? animSpeed : 0;
  }

  /** Ends the animation of a move, so that all pieces are on their squares. */
  settle(): void {
    this._player.settle();
  }

  /** Calls a function once the last move has been shown, or after about three seconds. */
  doAfterLastAnim(run: () => void, interval = 100, tries = 0): void {
    if (this._life.signal.aborted) return;
    if (tries * interval > MAX_WAIT_MS || !this._player.isRunning()) run();
    else window.setTimeout(() => this.doAfterLastAnim(run, interval, tries + 1), interval);
  }

  /** Runs a function whose moves are neither animated nor heard. The animation of an earlier move continues. */
  doWithSoundsAndAnimsOff(run: () => void): void {
    this._player.runOutThrough(() => this._silently(run));
  }

  private _silently(run: () => void): void {
    const sounds = this.getBoardSounds();
    this.setAnimsEnabled(false);
    if (sounds) this.changeBoardSounds(false, { persist: false });
    try {
      run();
    } finally {
      if (sounds) this.changeBoardSounds(true, { persist: false });
      this.setAnimsEnabled(true);
    }
  }

  setAnimsEnabled(on: boolean): void {
    this._animates = on;
  }

  addPreMove(preMove: PreMove): void {
    this.preMove.add(preMove);
  }

  resetPreMove(): void {
    this.preMove.reset();
  }

  changePreMoveHighlighting(kind: HighlightKind, on: boolean): void {
    this._set(`highlight-pre-move-${kind}`, String(on));
    if (kind === 'arrow' && on) this.needArrows();
    this.marks.markPreMove(this.preMove.stored?.move);
  }

  getPreMoveHighlighting(): Highlighting {
    return this.marks.preMove;
  }
}
