import { expect, test } from 'vitest';
import { centipawns } from '../../analysis/quality/compare.ts';
import { judgeLine } from './line-verdict.ts';

const mate = (score: number) => ({ isMate: true, score });

test.each([
  // A win must be kept; the more there is, the more may be left.
  [300, 300, 'correct'],
  [300, 260, 'correct'],
  [300, 220, 'follow'],
  [300, 190, 'retry'],
  [300, 170, 'fail'],
  [240, 130, 'retry'],
  [160, 90, 'fail'],
  [500, 440, 'correct'],
  [500, 400, 'follow'],
  [500, 290, 'retry'],
  [900, 840, 'correct'],
  [900, 650, 'follow'],
  [900, 590, 'retry'],
  [1500, 1100, 'follow'],
  // A defence only has to hold.
  [40, -20, 'correct'],
  [140, -100, 'correct'],
  [-90, -130, 'correct'],
  [40, -120, 'retry'],
  [40, -250, 'fail'],
])('with %i to be had, a move worth %i is: %s', (best, played, verdict) => {
  expect(judgeLine(centipawns(best), centipawns(played))).toBe(verdict);
});

test.each([
  [mate(2), centipawns(500), 'retry'],
  [mate(2), centipawns(300), 'fail'],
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

test.each([
  [3, 3, 'correct correct correct correct'],
  [3, 5, 'fail retry retry retry'],
  [5, 7, 'fail retry retry follow'],
  [7, 9, 'fail retry follow follow'],
  [7, 11, 'fail retry retry follow'],
  [11, 17, 'fail retry retry follow'],
  [11, 18, 'fail retry retry retry'],
])('a mate in %i allows one in %i, from the strictest setting to the laxest: %s', (best, played, verdicts) => {
  const settings = ['super-strict', 'strict', 'medium', 'lax'] as const;
  expect(settings.map((setting) => judgeLine(mate(best), mate(played), setting)).join(' ')).toBe(verdicts);
});
