import { setTimeout as sleep, setImmediate as turn } from 'node:timers/promises';
import { promisify } from 'node:util';
import { constants, deflateRaw, inflateRawSync } from 'node:zlib';
import type { WebSocket } from 'ws';
import { LONGEST_MESSAGE } from './messages.ts';
import { WorkLimit } from './work-limit.ts';

/** Bytes that a thread makes in one go. */
const chunkSize = 2 ** 18;

/** What the service offers to browsers. One that agrees compresses all that it says, the service only what is long. */
export const COMPRESSION = {
  serverNoContextTakeover: true,
  clientNoContextTakeover: true,
  /** The fewest bytes that are worth it. */
  threshold: 20_000,
  /** Long messages are unpacked one after the other: passwords need the threads, too. */
  concurrencyLimit: 1,
  zlibInflateOptions: { chunkSize },
};

type Done = (error: Error | null, data?: Buffer) => void;

/** The part of a connection that compresses. The types of `ws` don't tell of it. */
interface Extension {
  readonly params: { server_max_window_bits?: number };
  compress(message: string | Buffer, isLast: boolean, done: Done): void;
  decompress(part: Buffer, isLast: boolean, done: Done): void;
  cleanup(): void;
}

const NOTHING = Buffer.alloc(0);
/** So many bytes at the end of a packed message are always the same, and not sent. */
const END = 4;
/** Between two looks whether the service reads on, in ms. */
const PAUSE = 20;
const finishFlush = constants.Z_SYNC_FLUSH;
const deflate = promisify<string | Buffer, object, Buffer>(deflateRaw);
const packing = new WorkLimit(1);

/**
 * Makes the compression of a connection light. By itself `ws` keeps memory for each, has a thread unpack even a heartbeat,
 * which takes ten times as long as to read it, and unpacks all that has come before the service can read it.
 */
export function compressLightly(connection: WebSocket): void {
  const { 'permessage-deflate': extension } = Reflect.get(connection, '_extensions') as Record<string, Extension>;
  if (!extension) return;
  const unpackLong = extension.decompress.bind(extension);
  const parts: Uint8Array[] = [];
  extension.compress = async (message, _, done) => {
    const windowBits = extension.params.server_max_window_bits;
    const packed = await packing.do(() => {
      // While others wait for their turn, a message only gets the form of a packed one: that takes no time.
      const level = packing.waiting > 0 ? constants.Z_NO_COMPRESSION : constants.Z_DEFAULT_COMPRESSION;
      return deflate(message, { finishFlush, chunkSize, windowBits, level });
    });
    done(null, packed.subarray(0, -END));
  };
  extension.decompress = async (part, isLast, done) => {
    parts.push(new Uint8Array(part)); // the part itself holds on to all that came with it
    await turn(); // one message in each, as without compression
    if (!isLast) return done(null, NOTHING);
    while (connection.isPaused && connection.readyState === connection.OPEN)
      await sleep(PAUSE, undefined, { ref: false });
    const packed = Buffer.concat(parts.splice(0));
    if (connection.isPaused) return done(null, NOTHING); // it has closed: what is left in it must not keep it
    const short = unpackShort(packed);
    if (short) return done(null, short);
    unpackLong(packed, isLast, (...result) => {
      extension.cleanup();
      done(...result);
    });
  };
}

/** Nothing for a message that is long, or broken. */
function unpackShort(packed: Buffer): Buffer | undefined {
  try {
    return inflateRawSync(packed, { finishFlush, maxOutputLength: LONGEST_MESSAGE });
  } catch {
    return undefined;
  }
}
