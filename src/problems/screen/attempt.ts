import type { Move } from '../../chess/move.ts';
import { BLACK, type Colour, WHITE } from '../../chess/piece.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import type { ProblemRecord } from '../records.ts';
import { describeFailure, type Ending, type MarkMessage } from './mark-message.ts';

/** What is settled when a problem is shown. An address that changes meanwhile alters none of it. */
interface Terms {
  solver: Colour;
  /** Half moves of the source game before the board's first one. */
  moveNumOffset: number;
  /** The solver chose this very problem. */
  isDirect?: boolean;
  /** The problem is shown without being solved. */
  isViewed?: boolean;
  /** A second try, of which the server hears nothing. */
  isReplay?: boolean;
  /** The problem is one of a set that is being solved. */
  isFromSet?: boolean;
  /** The problem was made of a position that the user gave. */
  isFromPosition?: boolean;
  /** The page held a browser extension's aid to analysis when the problem was asked for. */
  hasOutsideAid?: boolean;
}

const NO_PROBLEM: ProblemRecord = {};

/** One try at one problem: how far it has come, and all that its result will tell. */
export class Attempt {
  readonly record: ProblemRecord;
  readonly terms: Terms;
  /** The problem is being solved. */
  isActive = false;
  /** The opening move stands on the board. */
  isReady = false;
  /** The solver plays against a countdown. */
  isBlitz = false;
  inSideline = false;
  isGivenUp = false;
  /** The solution and its panels have been shown. */
  isRevealed = false;
  /** Good alternatives that the solver tried. */
  alternatives = 0;
  distractions = 0;
  /** The last move of the line that is being solved, in the move list. */
  lastPlayed: Move | undefined;
  wrongMove: Move | undefined;
  private _firstMoveTime: number | undefined;

  /** Without arguments it is what a screen holds before its first problem. */
  constructor(record = NO_PROBLEM, terms: Terms = { solver: WHITE, moveNumOffset: 0 }) {
    this.record = record;
    this.terms = terms;
  }

  /** False before a screen's first problem. */
  get hasProblem(): boolean {
    return this.record !== NO_PROBLEM;
  }

  /** The solver has made a move that counted. */
  get hasMoved(): boolean {
    return this._firstMoveTime !== undefined;
  }

  noteMove(): void {
    this._firstMoveTime ??= runningTime();
  }

  /** Another problem is asked for. The counters stay: they go with the message that abandons this one. */
  leave(): void {
    this.isActive = this.isReady = this.isRevealed = false;
    this.wrongMove = undefined;
  }

  /** A move with its number as in the source game. */
  numbered(move: Move): string {
    const number = Math.floor((move.getPlyNumber() + 1 + this.terms.moveNumOffset) / 2);
    return `${number}${move.toMove() === BLACK ? '...' : '.'}${move.toSAN({ i18n: true })}`;
  }

  /** The result for the server. `timeUsed` is what the clock shows, in milliseconds. */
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
