import { expect, test } from 'vitest';
import { findAgain, landmarksAt } from './landmarks.ts';

test.each([11, 20, 29])(
  'who has read up to place %i of a long chapter that is deleted skips nothing after it',
  (index) => {
    const signs = Array.from({ length: 60 }, (_, i) => i + 1);
    const next = findAgain(signs.toSpliced(10, 20), index, landmarksAt(signs, index));
    expect(next).toBeLessThanOrEqual(10);
    expect(next).toBeGreaterThan(5);
  },
);
