/*
 * Plays long series of choices against choose, which picks at random, so the tests check what
 * holds for every series: how long a problem stays away and which ones come at all. Each pick is
 * added to the attempts that the next choice reads.
 */
import { expect, test } from 'vitest';
import { ProblemsByRating } from './by-rating.ts';
import { choose } from './choice.ts';
import type { Attempt } from './solvers.ts';

/** Problems with these ratings. Their ids are the places, from 0. */
function problemsRated(ratings: number[]) {
  const problems = ratings.map((_, id) => ({ id }));
  const set = new ProblemsByRating<{ id: number }>();
  for (const problem of problems) set.place(problem, ratings[problem.id] as number);
  return { problems, set };
}

/** Solves one problem after another near the rating 1500. After each, `between` returns what else is solved. */
function solve(set: ProblemsByRating<{ id: number }>, count: number, between: number[] = []): (number | undefined)[] {
  const attempts: Attempt[] = [];
  return Array.from({ length: count }, () => {
    const id = choose(set, 1500, { attempts, shown: [] }, () => true)?.id;
    // The ids in `between` aren't in the set: they lengthen the history but can't be chosen.
    for (const problemId of [id, ...between]) attempts.push({ problemId, setId: 1 } as Attempt);
    return id;
  });
}

test('when all problems have been solved, each waits for half of the others, whatever else is solved meanwhile', () => {
  const { set } = problemsRated(Array.from({ length: 40 }, (_, i) => 1300 + 10 * i));
  const solved = solve(set, 400, [1000, 1001, 1002]);
  // Counts the turns until the same problem comes again; its last appearance has no next one and
  // is left out.
  const waits = solved.flatMap((id, i) => (solved.indexOf(id, i + 1) < 0 ? [] : solved.indexOf(id, i + 1) - i));
  expect(new Set(solved.slice(0, 40)).size).toBe(40);
  // Only the 20 tried longest ago may return, so 20 others must come after a problem first: the
  // shortest wait is 21.
  expect(Math.min(...waits)).toBeGreaterThan(20);
  const [first, second, ...later] = solve(problemsRated([1500, 1500]).set, 4);
  expect(later).toEqual([first, second]);
});

test('a problem is chosen by its present rating, and a distant one only if hardly any other is left', () => {
  const { problems, set } = problemsRated([...Array(110).fill(1500), ...Array(20).fill(1900)]);
  const [easy, hard] = [problems[0], problems[129]] as [{ id: number }, { id: number }];
  set.place(easy, 900);
  set.place(hard, 1510);
  const solved = new Set(solve(set, 300));
  // The 109 left at 1500 and the one moved to 1510 make 110. That is over the minimum of 100, so
  // groups 300 or more away, here 900 and 1900, aren't reached.
  expect([solved.size, solved.has(easy.id), solved.has(hard.id)]).toEqual([110, false, true]);
  // Both are 1000 away, but with fewer than 100 problems found the distance doesn't end the
  // search.
  expect(new Set(solve(problemsRated([500, 2500]).set, 2)).size).toBe(2);
});
