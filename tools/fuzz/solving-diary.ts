import { expect } from 'vitest';
import type { Attempt } from '../../service/problems/solvers.ts';
import type { Choice, Result, ShownResult, SolverPhone } from './solver-phone.ts';
import { checkResult, checkRules } from './solving-rules.ts';

const FIRST_RATING = 1500;
/** For comparing times in ms: their difference must be less than 5,000,000. */
const SAME_HOUR = -7;

/** What the service has stored of a user. */
export interface Stored {
  attempts: readonly Attempt[];
  chosen: Record<Choice['of'], Record<string, unknown>>;
}

/** What a user has done on all devices, and what these have shown. The service must have stored it. */
export class SolvingDiary {
  readonly results: Result[] = [];
  /** The `n` of each problem that a device has shown. */
  private readonly _seen = new Set<number>();
  /** What the devices have shown at the end of problems, by the `n` of each. */
  private readonly _shown = new Map<number, ShownResult>();
  /** The last choice of each kind on each device. One of them must be stored. */
  private readonly _choices = new Map<string, Map<SolverPhone, Choice['value']>>();

  readonly see = (n: number): void => void this._seen.add(n);
  readonly show = (n: number, result: ShownResult): void => void this._shown.set(n, result);

  choose(device: SolverPhone, { of, id, value }: Choice): string {
    const key = `${of} ${id}`;
    this._choices.set(key, (this._choices.get(key) ?? new Map()).set(device, value));
    return `choose ${value} for ${key}`;
  }

  /** Call this when a page ends. It forgets the choices that are still on their way. */
  forgetChoices(device: SolverPhone): void {
    for (const [key, values] of this._choices) if (values.has(device)) this._choices.delete(key);
  }

  /**
   * The results from a given one on that the service hasn't counted. If two devices got the same problem by requests of
   * their own, shortly one after the other, only the first result counts.
   */
  lostFrom(first: number, attempts: readonly Attempt[]): Result[] {
    const isSame = (result: Result, { n, problemId }: Attempt) =>
      n === result.n || (problemId === result.problemId && Math.abs(n - result.n) < 10);
    return this.results.slice(first).filter((result) => !attempts.some((attempt) => isSame(result, attempt)));
  }

  check({ attempts, chosen }: Stored): void {
    for (const [key, values] of this._choices) {
      const [kind, id] = key.split(' ') as [Choice['of'], string];
      expect([...values.values()], `the stored ${key}`).toContain(chosen[kind][id]);
    }
    const ids = attempts.map(({ n }) => n);
    expect(ids, 'no result is stored twice').toEqual([...new Set(ids)]);
    const unseen = ids.filter((n) => !this._seen.has(n));
    expect(unseen, 'results of problems that nobody has seen').toEqual([]);
    this._checkCourse(attempts);
    expect(this.lostFrom(0, attempts), 'lost results').toEqual([]);
    checkRules(attempts);
    for (const attempt of attempts) {
      const [result, other] = this.results.filter(({ n }) => n === attempt.n);
      if (result && !other) checkResult(attempt, result, this._shown.get(attempt.n));
    }
    for (const { n, sets } of this.results) {
      const [ofProblem, ofScreen = ofProblem] = sets;
      expect(ofProblem, `the set that the screen named for problem ${n}`).toBe(ofScreen);
    }
  }

  /** Checks that each result is stored as it was, and that each rating follows from the one before. */
  private _checkCourse(attempts: readonly Attempt[]): void {
    const ratings = new Map<number, number>();
    let last = 0;
    for (const { n, setId, at, correct, abandoned, rating, change } of attempts) {
      // Both devices may have ended the same problem. No result counts for a time before the last one.
      const sent = this.results
        .filter((result) => result.n === n)
        .map((result) => ({ n, correct: result.correct, at: Math.max(result.at, last) }));
      if (!abandoned) expect(sent).toContainEqual({ n, correct, at: expect.closeTo(at, SAME_HOUR) });
      expect(rating - change, `the rating before result ${n}`).toBeCloseTo(ratings.get(setId) ?? FIRST_RATING, 5);
      ratings.set(setId, rating);
      last = at;
    }
  }
}
