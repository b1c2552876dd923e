/*
 * Checks whose lines `limit` closes when 10 bytes may be held, with each line reporting its size
 * through the function given to `add`. Sizes are summed per client, and nothing closes until the
 * total exceeds the limit.
 */
import { Duplex } from 'node:stream';
import { expect, test } from 'vitest';
import { HeldData } from './held-data.ts';

test('if too much waits to be read, the lines are closed on which the slowest client does not read', () => {
  const data = new HeldData(10);
  const lines: Duplex[] = [];
  const send = (client: string, text: string) => {
    const line = new Duplex({ write() {} }); // nobody reads
    line.write(text);
    data.add(line, client, () => line.writableLength);
    lines.push(line);
    data.limit();
    return lines.map(({ destroyed }) => destroyed);
  };
  send('guests', '123');
  send('guests', '');
  send('anna', '1234');
  expect(send('guests', '123')).toEqual([false, false, false, false]);
  // Bert's byte makes the total 3 + 0 + 4 + 3 + 1 = 11. The guests hold 6, the most, so their two
  // lines of 3 close and their empty one stays.
  expect(send('bert', '1')).toEqual([true, false, false, true, false]);
});

test('the requests of a closed line still count until they are answered', () => {
  const data = new HeldData(10);
  const next = new Duplex();
  data.add(new Duplex().destroy(), 'anna', () => 8);
  data.add(next, 'anna', () => 3);
  data.limit();
  expect(next.destroyed).toBe(true);
});

test('of many readers of the same book, only one loses the line', () => {
  const data = new HeldData(10);
  const lines = ['anna', 'bert', 'carl'].map((client) => {
    const line = new Duplex();
    data.add(line, client, () => 4);
    return line;
  });
  // 12 bytes are too many, and in a tie the client added first is chosen.
  data.limit();
  expect(lines.filter(({ destroyed }) => destroyed)).toHaveLength(1);
});
