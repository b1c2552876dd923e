import type { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';
import { ownTurn } from '../src/foundation/util/slices.ts';
import { LONGEST_MESSAGE } from './messages.ts';

/**
 * Lets only one connection at a time read on in a long message. If ten long messages ended at once, everybody would
 * have to wait until the last one is put together.
 */
export function readInTurns(connection: Pick<WebSocket, 'on' | 'isPaused'>, socket: Duplex): void {
  let size = 0;
  connection.on('message', () => {
    size = 0;
  });
  const wait = async () => {
    if (size <= LONGEST_MESSAGE || socket.isPaused()) return;
    socket.pause();
    await ownTurn();
    if (!connection.isPaused) socket.resume();
  };
  socket.on('data', (part: Buffer) => {
    size += part.length;
    if (size > LONGEST_MESSAGE) setImmediate(wait);
  });
}
