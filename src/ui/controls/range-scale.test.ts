/*
 * Checks the rounding of values to steps, and the way between a value and its share of the track,
 * in both directions.
 */
import { expect, test } from 'vitest';
import { nearestStep, shareOf, valueAt } from './range-scale.ts';

const linear = { minValue: 0, maxValue: 100, roundTo: 0 };
const roundLevels = [
  { max: 60, roundTo: 5 },
  { max: 600, roundTo: 60 },
];

// With levels, 89 is past the first `max`, so it takes the step 60: 89 / 60 rounds to 1. 1000 is
// past both and keeps the last level: 17 * 60 = 1020.
test.each([
  [1235, 1240, { roundTo: 10 }],
  [-15, -10, { roundTo: 10 }],
  [0.34, 0.3, { roundTo: 0.1 }],
  [1.005, 1.01, { roundTo: -2 }],
  [1.234, 1.234, {}],
  [57, 55, { roundLevels }],
  [89, 60, { roundLevels }],
  [1000, 1020, { roundLevels }],
])('%s is rounded to %s on the scale %j', (value, rounded, scale) => {
  expect(nearestStep({ ...linear, ...scale }, value)).toBe(rounded);
});

test('a power scale gives small values more room, and stops at its ends', () => {
  const curve = { ...linear, powerScale: true, powerFactor: 2 };
  expect([-1, 0.5, 2].map((share) => valueAt(curve, share))).toEqual([0, 25, 100]);
  expect([-5, 25, 500].map((value) => shareOf(curve, value))).toEqual([0, 0.5, 1]);
});
