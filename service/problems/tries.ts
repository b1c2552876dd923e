import { tally } from '../storage/list.ts';
import type { Attempt } from './solvers.ts';

interface Tries {
  count: number;
  /** The place of the last attempt among all attempts of the solver. */
  last: number;
}

/** How often a solver has tried each problem, and how many attempts each set has. */
export const triesOf = tally(
  () => ({ problems: new Map<number, Tries>(), sets: new Map<number, number>() }),
  ({ problems, sets }, { problemId, setId }: Attempt, place) => {
    problems.set(problemId, { count: (problems.get(problemId)?.count ?? 0) + 1, last: place });
    sets.set(setId, (sets.get(setId) ?? 0) + 1);
  },
);
