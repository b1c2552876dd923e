/*
 * Feeds ten sockets in parallel and counts in each turn of the event loop how many of them were
 * read.
 */
import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { WebSocket } from 'ws';
import { readInTurns } from './long-frames.ts';

const PART = Buffer.alloc(60_000);

test('ten connections that bring long messages read on one after the other', async () => {
  const lines = Array.from({ length: 10 }, () => {
    const line = { socket: new PassThrough(), read: 0 };
    // This emitter never reports a message, so the size only grows, and all parts count as one
    // endless message.
    readInTurns(new EventEmitter() as WebSocket, line.socket);
    line.socket.on('data', () => line.read++);
    return line;
  });
  const readers: number[] = [];
  while (lines.some(({ read }) => read < 20)) {
    const before = lines.map(({ read }) => read);
    // A paused socket gets no more once a whole part is waiting in it, so the unread data stays
    // small.
    for (const { socket } of lines) if (socket.writableLength < PART.length) socket.write(PART);
    await nextTurn();
    readers.push(lines.filter(({ read }, i) => read > (before[i] as number)).length);
  }
  // The first parts could be short messages. One reads its last part as the next begins.
  expect(Math.max(...readers.slice(6))).toBeLessThan(3);
});
