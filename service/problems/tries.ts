import { tally } from '../storage/list.ts';
import type { Attempt } from './solvers.ts';

interface Tries {
  count: number;
  /** How many attempts at any problem there were before the last one at this problem. */
  before: number;
}

/** How often a solver has tried each problem, and how many attempts each set has. */
export const triesOf = tally(
  () => ({ problems: new Map<number, Tries>(), sets: new Map<number, number>() }),
  ({ problems, sets }, { problemId, setId }: Attempt, before) => {
    problems.set(problemId, { count: (problems.get(problemId)?.count ?? 0) + 1, before });
    sets.set(setId, (sets.get(setId) ?? 0) + 1);
  },
);
