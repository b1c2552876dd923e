/*
 * Checks that `tally` continues the sum of a growing list, and begins anew when an item was taken
 * back.
 */
import { expect, test } from 'vitest';
import { growingList, tally } from './list.ts';

test('a sum looks at each item once, and forgets those that could not be saved', () => {
  const undo: (() => void)[] = [];
  const list = growingList<number>([1, 2], () => (takeBack) => undo.push(takeBack));
  const seen: number[] = [];
  const sumOf = tally(
    () => ({ total: 0 }),
    (sum, item: number) => {
      sum.total += item;
      seen.push(item);
    },
  );
  expect(sumOf(list).total).toBe(3);
  list.push(4);
  expect(sumOf(list).total).toBe(7);
  expect(seen).toEqual([1, 2, 4]);
  undo.pop()?.();
  // The list has three items again, as many as were summed. Only the last one, 5 instead of 4,
  // shows that 1 + 2 + 5 must be summed anew.
  list.push(5);
  expect(sumOf(list).total).toBe(8);
});
