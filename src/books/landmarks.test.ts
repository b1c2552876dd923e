/*
 * Checks how a reader's place is found after the author's changes. Each sign is its index plus
 * one, so results can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { findAgain, landmarksAt } from './landmarks.ts';

const SIGNS = Array.from({ length: 100 }, (_, i) => i + 1);

test.each([11, 20, 29])(
  'who has read up to place %i of a long chapter that is deleted skips nothing after it',
  (index) => {
    // Signs 11 to 30 go. For index 20, sign 9 still stands 12 above, which gives 20 - 12 + 1 = 9.
    const next = findAgain(SIGNS.toSpliced(10, 20), index, landmarksAt(SIGNS, index));
    expect(next).toBeLessThanOrEqual(10);
    expect(next).toBeGreaterThan(5);
  },
);

const [chapter, rewritten] = [Array.from({ length: 10 }, (_, i) => 200 + i), 300];

// In the second case only 67 signs are left, but place 80 still matches sign 63, 18 above it: 80 -
// 18 + 1 = 63.
test.each([
  ['rewrites it and adds a chapter above', SIGNS.with(80, rewritten).toSpliced(77, 0, ...chapter), 90],
  ['leaves only the last words of the last chapters', SIGNS.toSpliced(63, 33), 63],
  ['deletes all around it', SIGNS.slice(50, 55), 4],
])('the place of a reader whose author %s is found again', (_, signs, place) => {
  expect(findAgain(signs, 80, landmarksAt(SIGNS, 80))).toBe(place);
});

test('the few landmarks that older versions keep find no place before the beginning', () => {
  // Signs 1 to 7 are gone, so nothing matches and the index stays 3. If absent landmarks counted
  // as equal to places before the beginning, the result would be 0.
  expect(findAgain([...chapter, ...SIGNS.slice(8)], 3, landmarksAt(SIGNS, 3).slice(0, 7))).toBe(3);
});
