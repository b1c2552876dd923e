import { expect } from 'vitest';
import { BLITZ, MIXED, STANDARD, TACTIC } from '../../service/problems/problem-sets.ts';
import type { Attempt } from '../../service/problems/solvers.ts';
import { clockFace } from '../../src/foundation/time/clock-face.ts';
import type { HistoryEntry, Result, ShownResult } from './solver-phone.ts';

/** For comparing ratings, which are shown with a decimal or without. */
const ROUNDED = 0;

/** Checks what every solver expects: solutions bring points, mistakes cost some, and solved tactics don't come again. */
export function checkRules(attempts: readonly Attempt[]): void {
  const tactics = attempts.filter(({ type }) => type === TACTIC);
  for (const { n, setId, correct, change } of tactics) {
    if (!correct) expect(change, `the points for mistake ${n}`).toBeLessThanOrEqual(0);
    else if (setId !== BLITZ) expect(change, `the points for solution ${n}`).toBeGreaterThanOrEqual(0);
  }
  const rated = tactics.filter(({ setId }) => [BLITZ, STANDARD, MIXED].includes(setId));
  const ids = rated.map(({ problemId }) => problemId);
  expect(ids, 'no tactic comes twice').toEqual([...new Set(ids)]);
}

/** Checks that the service has stored what a device has shown at the end of a problem. */
export function checkResult(
  attempt: Attempt,
  { correct: wasSolved, isBest, seconds }: Result,
  shown: ShownResult | undefined,
): void {
  const { n, setId, correct, rating, change } = attempt;
  // The time of a countdown goes on while the user is away. The service counts no time before it has sent the problem.
  if (setId !== BLITZ) expect(attempt.seconds, `the time for problem ${n}`).toBeLessThanOrEqual(seconds + 1);
  if ([STANDARD, MIXED].includes(setId) && isBest !== undefined) {
    // Another device may have abandoned the problem before, which then counts.
    expect(wasSolved, `problem ${n} is solved, like its last move`).toBe(isBest);
  }
  if (!shown) return;
  const seen = { correct, rating: expect.closeTo(rating, ROUNDED), change: expect.closeTo(change, ROUNDED) };
  expect(shown, `the result of problem ${n}`).toEqual(seen);
}

/** The row of an attempt in the solving history. */
export function entryOf({ problemId, at, correct, seconds, rating, change }: Attempt): HistoryEntry {
  return {
    problemId,
    at,
    correct,
    seconds: clockFace(seconds * 1000, { short: true, fraction: false }),
    rating: expect.closeTo(rating, ROUNDED),
    change: expect.closeTo(change, ROUNDED),
  };
}
