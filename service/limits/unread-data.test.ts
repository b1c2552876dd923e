/*
 * Checks that `limit` compares what waits per client, not per line, and does so only above 10
 * bytes.
 */
import { Duplex } from 'node:stream';
import { expect, test } from 'vitest';
import { UnreadData } from './unread-data.ts';

test('if too much waits to be read, all lines of the client who reads least are closed', () => {
  const data = new UnreadData(10);
  const lines: Duplex[] = [];
  const send = (client: string, text: string) => {
    const line = new Duplex({ write() {} }); // nobody reads
    line.write(text);
    data.add(line, client);
    lines.push(line);
    data.limit();
    return lines.map(({ destroyed }) => destroyed);
  };
  send('foe', '123');
  send('anna', '1234');
  expect(send('foe', '123')).toEqual([false, false, false]);
  // Of 11 bytes, foe has 3 + 3 = 6. Anna keeps her line, although its 4 bytes are the most on a
  // single one.
  expect(send('bert', '1')).toEqual([true, false, true, false]);
});
