import type { ProblemsByRating } from './by-rating.ts';
import type { RatedProblem } from './catalogue.ts';
import type { Attempt, Solver } from './solvers.ts';
import { triesOf } from './tries.ts';

/** The next problem is picked at random from about this many that suit the solver best. */
const CHOICE = 10;
/** At this distance from the wanted rating a problem is dull or hopeless. One that was seen before is better. */
const FAR = 300;
/** If fewer problems are near, as for the strongest solvers, farther ones join until there are this many. */
const MIN_PROBLEMS = 100;

/** Picks a problem near a rating. Those that the solver has seen only come again if no other is near. */
export function choose<Problem extends Pick<RatedProblem, 'id'>>(
  set: ProblemsByRating<Problem>,
  rating: number,
  { attempts, shown }: Pick<Solver, 'attempts' | 'shown'>,
  isOpen: (problem: Problem) => boolean,
): Problem | undefined {
  const tries = triesOf(attempts).problems;
  const wasShown = new Set(shown);
  const unseen: Problem[] = [];
  const seen: Problem[] = [];
  for (const { distance, problems } of set.groupsFrom(rating)) {
    const isTooFar = distance >= FAR && unseen.length + seen.length >= MIN_PROBLEMS;
    if (isTooFar || unseen.length >= CHOICE) break;
    for (const problem of problems) {
      if (isOpen(problem)) (tries.has(problem.id) || wasShown.has(problem.id) ? seen : unseen).push(problem);
    }
  }
  const choice = unseen.length > 0 ? unseen : triedLongestAgo(seen, attempts).slice(0, CHOICE);
  return choice[Math.floor(Math.random() * choice.length)];
}

/** The half of the problems that a solver tried longest ago, in the given order. The others have to wait. */
function triedLongestAgo<Problem extends Pick<RatedProblem, 'id'>>(
  problems: readonly Problem[],
  attempts: readonly Attempt[],
): Problem[] {
  const tries = triesOf(attempts).problems;
  const lastTry = ({ id }: Problem) => tries.get(id)?.last ?? -1;
  const latest = problems.map(lastTry).sort((a, b) => a - b)[(problems.length - 1) >> 1] ?? -1;
  return problems.filter((problem) => lastTry(problem) <= latest);
}
