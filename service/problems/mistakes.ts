import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import { TACTIC } from './problem-sets.ts';
import { oneDecimal } from './rating.ts';
import type { Attempt } from './solvers.ts';

/** A wrong move that was tried in a tactics problem. */
export interface Mistake {
  /** As in an `Attempt`. */
  wrongMove: string;
  wrongMoveNumber: number;
  /** How often it was tried. */
  count: number;
  /** By set, how often it was tried there, and the sum of the ratings that the solvers had before. */
  sets: Record<number, { count: number; ratings: number }>;
}

/** The wrong moves of all solvers. They are counted one by one, because reading everybody's attempts would take long. */
export class Mistakes {
  /** By problem id, and by the move with its number. */
  private readonly _all: Record<string, Record<string, Mistake>>;

  constructor(store: Store) {
    this._all = store.records('mistakes');
  }

  /** The wrong moves that were tried in a problem. Only for reading. */
  at(problemId: number): readonly Mistake[] {
    return Object.values(untracked(this._all)[problemId] ?? {});
  }

  /** Counts an attempt, if it names its wrong move. With `times` -1, the attempt no longer counts. */
  count({ type, problemId, setId, rating, change, wrongMove, wrongMoveNumber }: Attempt, times = 1): void {
    if (type !== TACTIC || !wrongMove || !wrongMoveNumber) return;
    const key = `${wrongMoveNumber} ${wrongMove}`;
    this._all[problemId] ??= {};
    const moves = this._all[problemId];
    moves[key] ??= { wrongMove, wrongMoveNumber, count: 0, sets: {} };
    const mistake = moves[key];
    mistake.count += times;
    mistake.sets[setId] ??= { count: 0, ratings: 0 };
    const inSet = mistake.sets[setId];
    inSet.count += times;
    inSet.ratings = oneDecimal(inSet.ratings + times * (rating - change));
    if (mistake.count === 0) delete moves[key];
  }
}
