/*
 * Drives takeTurn with real busy loops, so that measured processor time decides who is next.
 */
import { expect, test } from 'vitest';
import { takeTurn } from './turns.ts';

test('whoever asks for much waits for those who ask for little', async () => {
  const order: string[] = [];
  const work = async (client: string, ms: number) => {
    await takeTurn(client);
    await Promise.resolve(); // what follows in the same turn counts, too
    const end = performance.now() + ms;
    while (performance.now() < end);
    order.push(client);
  };
  const flood = Array.from({ length: 5 }, () => work('greedy', 20));
  await flood[0];
  await Promise.all([work('ann', 1), work('bob', 1), work('ann', 1)]);
  // Greedy has used about 20 ms by now. Ann and Bob start at 0, and Ann's second turn, at about 1
  // ms, still comes before greedy's.
  expect(order).toEqual(['greedy', 'ann', 'bob', 'ann']);
  await Promise.all(flood);
});
