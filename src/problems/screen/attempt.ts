import type { Move } from '../../chess/move.ts';
import { numberedMove } from '../../chess/notation/numbered-move.ts';
import { type Colour, WHITE } from '../../chess/piece.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { TACTIC_MODES } from '../rated-sets.ts';
import type { ProblemRecord } from '../records.ts';
import { describeFailure, type Ending, type MarkMessage } from './mark-message.ts';

/** What is settled when a problem is shown. If the page's address changes later, these values stay. */
interface Terms {
  solver: Colour;
  /** Half moves of the source game before the board's first one. */
  moveNumOffset: number;
  /** Whether the user chose this particular problem. */
  isDirect?: boolean;
  /** Whether the problem is shown without being solved. */
  isViewed?: boolean;
  /** Whether this is another attempt, which the service isn't told of. */
  isReplay?: boolean;
  /** Whether the problem comes from a set that is being solved. */
  isFromSet?: boolean;
  /** Whether the problem was made from a position that the user gave. */
  isFromPosition?: boolean;
  /** Whether the page contained a browser extension's aid to analysis when the problem was requested. */
  hasOutsideAid?: boolean;
}

const NO_PROBLEM: ProblemRecord = {};

/** One attempt at a problem: its progress, and the data for its result. */
export class Attempt {
  readonly record: ProblemRecord;
  readonly terms: Terms;
  /** Whether the problem is being solved. */
  isActive = false;
  /** Whether the opening move has been played. */
  isReady = false;
  /** Whether the user plays against a countdown. */
  isBlitz = false;
  inSideline = false;
  isGivenUp = false;
  /** Whether the solution and its panels have been shown. */
  isRevealed = false;
  /** The number of good alternatives that the user tried. */
  alternatives = 0;
  distractions = 0;
  /** The last move of the line that is being solved, in the move list. */
  lastPlayed: Move | undefined;
  wrongMove: Move | undefined;
  private _firstMoveTime: number | undefined;

  /** Without arguments, creates the attempt that a screen has before its first problem. */
  constructor(record = NO_PROBLEM, terms: Terms = { solver: WHITE, moveNumOffset: 0 }) {
    this.record = record;
    this.terms = terms;
  }

  /** False before a screen's first problem. */
  get hasProblem(): boolean {
    return this.record !== NO_PROBLEM;
  }

  /** Whether the user has made a move that counts. */
  get hasMoved(): boolean {
    return this._firstMoveTime !== undefined;
  }

  /** Whether the result depends on the time. The clock then runs on while the user is elsewhere. */
  get isTimed(): boolean {
    const { problem_set_id, rating_adjustment_type } = this.record;
    return this.isBlitz || problem_set_id === TACTIC_MODES.blitz || rating_adjustment_type === 1;
  }

  noteMove(): void {
    this._firstMoveTime ??= runningTime();
  }

  /** Leaves out a time, in ms, during which the user couldn't solve. */
  skip(time: number): void {
    if (this._firstMoveTime !== undefined) this._firstMoveTime += time;
  }

  /** Call this when another problem is requested. The counters stay, for the message that abandons this problem. */
  leave(): void {
    this.isActive = this.isReady = this.isRevealed = false;
    this.wrongMove = undefined;
  }

  /** A move with its number as in the source game. */
  numbered(move: Move): string {
    return numberedMove(move, this.terms.moveNumOffset);
  }

  /** The result for the service. `timeUsed` is the time on the clock, in ms. */
  toMarkMessage({ correct, reason, extraData }: Ending, timeUsed: number): MarkMessage {
    const sinceFirstMove = this._firstMoveTime === undefined ? 0 : runningTime() - this._firstMoveTime;
    return {
      problemId: this.record.problem_id,
      c: correct,
      ...(correct ? { wmn: null } : describeFailure(this.wrongMove, reason)),
      l: this.distractions,
      sd: Boolean(this.terms.isDirect),
      ac: this.alternatives,
      s: Math.floor(timeUsed / 1000),
      n: this.record.n,
      ...(extraData !== undefined && { extraData }),
      inSideline: this.inSideline,
      blitzing: this.isBlitz,
      abact: Boolean(this.terms.hasOutsideAid),
      af: Math.floor(sinceFirstMove / 1000),
    };
  }
}
