import type { Readable, Writable } from 'node:stream';
import type { WebSocket } from 'ws';
import { longLines } from '../limits/open-lines.ts';
import { type Client, takeTurn } from '../limits/turns.ts';
import { MAX_MESSAGE_BYTES } from './messages.ts';

/**
 * Lets only one connection at a time read on in a long message. If sixty long messages ended at once, everybody would
 * have to wait for more than a second until the last one is put together. Returns a function that tells how many bytes
 * of an unfinished message there are.
 */
export function readInTurns(connection: Pick<WebSocket, 'on'>, line: Readable, client: Client): () => number {
  // The part of a connection that puts messages together. The types of `ws` don't include it.
  const receiver: Writable = Reflect.get(connection, '_receiver');
  const read = receiver._write.bind(receiver);
  let size = 0;
  connection.on('message', () => {
    size = 0;
    longLines.remove(client, line);
  });
  receiver._write = async (part: Buffer, encoding, done) => {
    const isLong = size > MAX_MESSAGE_BYTES;
    size += part.length;
    if (size > MAX_MESSAGE_BYTES) {
      if (!isLong) longLines.add(client, line);
      await takeTurn(client);
    }
    read(part, encoding, done);
  };
  return () => size;
}
