/*
 * Pins down the limits of `judgeLine` with pairs of scores that lie on either side of each one.
 * The first table holds plain scores, the second mixes in mates and stalemates, and the third runs
 * each slower mate through all four settings. The first two pass no setting, so they get "medium".
 */
import { expect, test } from 'vitest';
import { centipawns } from '../../chess/quality/compare.ts';
import { judgeLine } from './line-verdict.ts';

/**
 * A positive score is a mate by the user in that many moves, a negative one a mate against the
 * user.
 */
const mate = (score: number) => ({ isMate: true, score });

// For example, with 300 to be had, 250 loses 50 and is correct, 249 is followed, and 199 loses 101
// and is retried. 174 fails outright, because it lies below the floor of 175 that holds for a best
// score above 250.
test.each([
  // A win must be kept. The greater the advantage, the more of it a move may lose.
  [300, 250, 'correct'],
  [300, 249, 'follow'],
  [300, 200, 'follow'],
  [300, 199, 'retry'],
  [300, 174, 'fail'],
  [251, 175, 'follow'],
  [250, 149, 'retry'],
  [150, 100, 'correct'],
  [150, 99, 'fail'],
  [399, 298, 'retry'],
  [400, 335, 'correct'],
  [400, 334, 'follow'],
  [400, 200, 'follow'],
  [400, 199, 'retry'],
  [799, 598, 'retry'],
  [800, 730, 'correct'],
  [800, 729, 'follow'],
  [800, 500, 'follow'],
  [800, 499, 'retry'],
  [1500, 1001, 'follow'],
  [1500, 1000, 'retry'],
  // A defence only has to hold.
  [149, -100, 'correct'],
  [149, -101, 'fail'],
  [-90, -140, 'correct'],
  [-90, -141, 'retry'],
  [40, -135, 'retry'],
  [40, -136, 'fail'],
])('with %i to be had, a move worth %i is: %s', (best, played, verdict) => {
  expect(judgeLine(centipawns(best), centipawns(played))).toBe(verdict);
});

// Equal lines are correct before anything else is looked at, so a stalemate is fine where nothing
// better than 0 was to be had, and so is the longest defence against a mate.
test.each([
  [mate(2), centipawns(451), 'retry'],
  [mate(2), centipawns(450), 'fail'],
  [mate(2), mate(-4), 'fail'],
  [centipawns(300), mate(-4), 'fail'],
  [centipawns(40), mate(-4), 'fail'],
  [centipawns(40), { ...centipawns(0), isStaleMate: true }, 'fail'],
  [centipawns(0), { ...centipawns(0), isStaleMate: true }, 'correct'],
  [mate(-5), mate(-5), 'correct'],
  [mate(-5), mate(-2), 'fail'],
])('beside %j, %j is: %s', (best, played, verdict) => {
  expect(judgeLine(best, played)).toBe(verdict);
});

// What counts is the difference, and the allowance grows with the length of the best mate. From 7
// to 10 is 3 slower, which "medium" just allows. From 11 to 17 is 6 slower, which only "lax" does.
test.each([
  [3, 3, 'correct correct correct correct'],
  [3, 5, 'fail retry retry retry'],
  [4, 5, 'fail retry retry retry'],
  [5, 7, 'fail retry retry follow'],
  [6, 9, 'fail retry retry retry'],
  [7, 10, 'fail retry follow follow'],
  [7, 11, 'fail retry retry follow'],
  [10, 15, 'fail retry retry retry'],
  [11, 17, 'fail retry retry follow'],
  [11, 18, 'fail retry retry retry'],
])('a mate in %i allows one in %i, from the strictest setting to the laxest: %s', (best, played, verdicts) => {
  const settings = ['super-strict', 'strict', 'medium', 'lax'] as const;
  expect(settings.map((setting) => judgeLine(mate(best), mate(played), setting)).join(' ')).toBe(verdicts);
});
