import type { BoardState } from './board-state.ts';
import type { EvalScoreOptions, MoveEval } from './evaluation.ts';
import type { GameStageScores } from './material.ts';
import type { Move } from './move.ts';
import { movesOf } from './move-list-search.ts';
import type { MovePgnOptions } from './move-pgn.ts';

/**
 * The half of `MoveList` that answers questions about one line, move by move: from `start`, by default the first
 * move, up to the node `stop` or to the line's end.
 */
export abstract class LineQueries {
  abstract getListStart(): Move;
  abstract getFirstMove(): Move;

  private _moves(start = this.getFirstMove(), stop?: Move): Move[] {
    return movesOf(start, stop);
  }

  /** Like `reduce` over the moves. The value begins as an empty list by default. */
  foldMoves<T = unknown[]>(
    fold: (value: T, move: Move, index: number) => T,
    value = [] as T,
    start?: Move,
    stop?: Move,
  ): T {
    return this._moves(start, stop).reduce((sum, move, index) => fold(sum, move, index), value);
  }

  /** The results of a method of `Move`, called on each move. */
  movesMap<T, Args extends unknown[]>(
    method: (this: Move, ...args: Args) => T,
    args?: Args,
    start?: Move,
    stop?: Move,
  ): T[] {
    return this._moves(start, stop).map((move) => method.apply(move, (args ?? []) as Args));
  }

  /** The results of a method of `BoardState`, called on the position after each move. */
  movesMapAfterState<T, Args extends unknown[]>(
    method: (this: BoardState, ...args: Args) => T,
    args?: Args,
    start?: Move,
  ): T[] {
    return this._statesAfter(start).map((state) => method.apply(state, (args ?? []) as Args));
  }

  private _statesAfter(start?: Move): BoardState[] {
    return this._moves(start).map((move) => move.getAfterMoveState() as BoardState);
  }

  /** Whether a test holds for any move; without `stopAtEnd` the node that ends the line is tested, too. */
  findAny(test: (node: Move) => unknown, start = this.getFirstMove(), stop?: Move, stopAtEnd = true): boolean {
    for (let node: Move | undefined = start; node && node !== stop; node = node.next) {
      if (!(stopAtEnd && node.atEnd) && test(node)) return true;
    }
    return false;
  }

  hasMoveTimes(): boolean {
    return this.findAny((move) => move.hasMoveTime() || move.hasTimeRemaining());
  }

  /** Whether the start or a move of the main line has comments. */
  hasComments(options?: { includeBoardAnnotations?: boolean }): boolean {
    return this.findAny((node) => node.hasComments(0, options), this.getListStart());
  }

  getPGNArray(options?: MovePgnOptions, start?: Move): string[] {
    return this._moves(start).map((move) => move.toPGN(options));
  }

  getLalgArray(start?: Move, stop?: Move): string[] {
    return this._moves(start, stop).map((move) => move.toLALG());
  }

  /** The position before each move. */
  getFenArray(start?: Move, stop?: Move): string[] {
    return this._moves(start, stop).map((move) => move.toFen());
  }

  /** The position key after each move. */
  getAfterMoveStrippedFenEPArray(start?: Move): string[] {
    return this._moves(start).map((move) => move.toAfterMoveKey());
  }

  /** White's material less Black's after each move. */
  getMaterialBalances(start?: Move): number[] {
    return this._statesAfter(start).map((state) => state.getMaterialBalance());
  }

  getGameStageScores(start?: Move): GameStageScores[] {
    return this._statesAfter(start).map((state) => state.getGameStageScores());
  }

  /** With which half move, counted from 1, the middlegame and the endgame begin; -1 for one that never does. */
  getGameStages(): { middlegamePly: number; endgamePly: number } {
    const scores = this.getGameStageScores();
    const endgamePly = scores.findIndex(({ endgameScore }) => endgameScore > 1) + 1;
    const upToEndgame = scores.slice(0, endgamePly || scores.length);
    const middlegamePly = upToEndgame.findIndex(({ middlegameScore }) => middlegameScore > 1) + 1;
    return { middlegamePly: middlegamePly || -1, endgamePly: endgamePly || -1 };
  }

  getEvals(start?: Move): (MoveEval | undefined)[] {
    return this._moves(start).map((move) => move.eval);
  }

  getEvalScores(options?: EvalScoreOptions, start?: Move): number[] {
    return this._moves(start).map((move) => move.getEvalScore(options));
  }

  /** In seconds; null where the time is not known. */
  getThinkTimes(_options?: object, start?: Move): (number | null)[] {
    return this._moves(start).map((move) => move.getThinkTime());
  }

  /** A move for which the list holds no number keeps its time. */
  setThinkTimes(times: readonly (number | null | undefined)[], start?: Move): void {
    this._moves(start).forEach((move, i) => {
      const time = times[i];
      if (typeof time === 'number') move.thinkTime = time;
    });
  }
}
