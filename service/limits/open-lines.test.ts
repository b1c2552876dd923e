/*
 * Checks, with room for a single line, which line `add` closes.
 */
import { once } from 'node:events';
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { OpenLines } from './open-lines.ts';

test('the oldest line of a client makes room for the next, but not for one that has already closed', async () => {
  const lines = new OpenLines(1);
  const [first, closed, last] = [new PassThrough(), new PassThrough().destroy(), new PassThrough()];
  // From here on, a listener for `close` would never be called, so `add` must ignore this line or
  // it would keep its place.
  await once(closed, 'close');
  lines.add('anna', first);
  lines.add('anna', closed);
  expect(first.destroyed).toBe(false);
  lines.add('anna', last);
  expect([first.destroyed, last.destroyed]).toEqual([true, false]);
});
