/*
 * Checks that nine callbacks handed to `inNextTurn` at once run in call order, though each has its
 * own channel.
 */
import { expect, test } from 'vitest';
import { inNextTurn } from './next-turn.ts';

test('what waits for the next turn runs in the order of the calls', async () => {
  const run: number[] = [];
  await Promise.all(
    Array.from({ length: 9 }, (_, i) => new Promise<void>((done) => inNextTurn(() => done(void run.push(i))))),
  );
  expect(run).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8]);
});
