import { ENDGAME, RATED_SETS } from '../problems/problem-sets.ts';
import { SETTLED } from '../problems/rating.ts';
import type { Attempt } from '../problems/solvers.ts';

/** The best results that a solver has reached. They never go down, so each goal is passed only once. */
export interface Records {
  solved: number;
  endgames: number;
  /** Problems solved one after the other, with no failure between them. */
  run: number;
  /** The highest rating that rests on enough results. */
  rating: number;
}

/** Works out a solver's records. Add the attempts in chronological order. */
export class Progress {
  /** The records after all attempts so far. */
  now: Readonly<Records> = { solved: 0, endgames: 0, run: 0, rating: 0 };
  /** The records before the last attempt. */
  before = this.now;
  private readonly _done = new Map(RATED_SETS.map(({ id }) => [id, 0]));
  private _run = 0;

  add(attempt: Attempt): Readonly<Records> {
    const { setId, type, correct, rating } = attempt;
    const best = { ...this.now };
    this.before = this.now;
    this.now = best;
    const before = this._done.get(setId);
    if (before === undefined) return best; // unrated sets repeat the same few problems
    this._done.set(setId, before + 1);
    this._run = correct ? this._run + 1 : 0;
    best.run = Math.max(best.run, this._run);
    best.solved += Number(correct);
    best.endgames += Number(correct && type === ENDGAME);
    if (before + 1 >= SETTLED) best.rating = Math.max(best.rating, rating);
    return best;
  }
}
