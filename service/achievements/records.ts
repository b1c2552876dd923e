import { ENDGAME, RATED_SETS } from '../problems/problem-sets.ts';
import { SETTLED } from '../problems/rating.ts';
import type { Attempt } from '../problems/solvers.ts';
import type { LocalDays } from '../stats/days.ts';

/** The best that a solver has reached. Nothing takes it back, so each goal is passed only once. */
export interface Records {
  solved: number;
  endgames: number;
  /** Problems solved one after the other, with no failure between them. */
  run: number;
  /** Days in a row on which a problem was tried. */
  days: number;
  /** The highest rating that rests on enough results. */
  rating: number;
}

/** What somebody's attempts, the oldest first, have brought him. The days are those where he was. */
export function recordsOf(attempts: readonly Attempt[], clock: LocalDays): Records {
  const best: Records = { solved: 0, endgames: 0, run: 0, days: 0, rating: 0 };
  const done = new Map(RATED_SETS.map(({ id }) => [id, 0]));
  let [run, days, lastDay] = [0, 0, 0];
  for (const attempt of attempts) {
    const { setId, type, correct, rating } = attempt;
    const day = clock.dayOf(attempt);
    if (day > lastDay) days = day === lastDay + 1 ? days + 1 : 1;
    lastDay = Math.max(lastDay, day); // a journey to the west may bring the day before once more
    best.days = Math.max(best.days, days);
    const before = done.get(setId);
    if (before === undefined) continue; // the same few problems, round after round, prove nothing
    done.set(setId, before + 1);
    run = correct ? run + 1 : 0;
    best.run = Math.max(best.run, run);
    best.solved += Number(correct);
    best.endgames += Number(correct && type === ENDGAME);
    if (before + 1 >= SETTLED) best.rating = Math.max(best.rating, rating);
  }
  return best;
}
