/*
 * Feeds ten bare receivers, each with a client of its own, and counts how many parts are read per
 * turn of the event loop. `readInTurns` replaces each receiver's `_write`, so it has to run before
 * the first part is written.
 */
import { EventEmitter } from 'node:events';
import { Writable } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { readInTurns } from './long-frames.ts';

const PART = Buffer.alloc(60_000);

test('ten long messages that end at once are read to their ends one after the other', async () => {
  let reads = 0;
  const receivers = Array.from({ length: 10 }, (_, i) => {
    const write = (_part: Buffer, _encoding: string, done: () => void) => {
      reads++;
      done();
    };
    const receiver = new Writable({ write });
    readInTurns(Object.assign(new EventEmitter(), { _receiver: receiver }) as never, receiver as never, `user ${i}`);
    return receiver;
  });
  /** Writes a part to each, and returns how many were read in the same turn. */
  const writeAll = async (part: Buffer) => {
    const end = reads + receivers.length;
    for (const receiver of receivers) receiver.write(part);
    // Parts of short messages are read during `write` itself, so the loop is skipped and this
    // stays 0.
    let most = 0;
    while (reads < end) {
      const before = reads;
      await nextTurn();
      most = Math.max(most, reads - before);
    }
    return most;
  };
  for (let i = 0; i < 5; i++) await writeAll(PART); // these parts could still be of short messages
  expect(await writeAll(PART)).toBe(1);
  // No `message` event has reset the sizes, so even one byte waits for its turn.
  expect(await writeAll(Buffer.of(0))).toBe(1);
});
