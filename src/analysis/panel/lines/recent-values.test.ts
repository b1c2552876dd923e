/*
 * Checks which value a cache with room for two drops.
 */
import { expect, test } from 'vitest';
import { RecentValues } from './recent-values.ts';

test('only the values used last are kept', () => {
  const values = new RecentValues<number>(2);
  // The second use of 'a' leaves 'b' as the oldest, so 'c' displaces 'b'. 'a' keeps its first
  // value 0, not 2.
  for (const [i, key] of ['a', 'b', 'a', 'c'].entries()) values.get(key, () => i);
  expect(['a', 'b', 'c'].map((key) => values.find(key))).toEqual([0, undefined, 3]);
});
