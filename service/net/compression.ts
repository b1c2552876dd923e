import { setTimeout as sleep, setImmediate as turn } from 'node:timers/promises';
import { promisify } from 'node:util';
import { constants, deflateRaw, inflateRawSync } from 'node:zlib';
import type { WebSocket } from 'ws';
import { WorkLimit } from '../limits/work-limit.ts';
import { MAX_MESSAGE_BYTES } from './messages.ts';

/** How many bytes a thread produces at a time. */
const chunkSize = 2 ** 18;

/** The compression offered to browsers. They then compress all their messages, the service only long ones. */
export const COMPRESSION = {
  serverNoContextTakeover: true,
  clientNoContextTakeover: true,
  /** In bytes. Shorter messages aren't worth compressing. */
  threshold: 20_000,
  /** Long messages are unpacked one after the other, because passwords need the threads, too. */
  concurrencyLimit: 1,
  zlibInflateOptions: { chunkSize },
};

type Done = (error: Error | null, data?: Buffer) => void;

/** The part of a connection that compresses. The types of `ws` don't include it. */
interface Extension {
  readonly params: { server_max_window_bits?: number };
  compress(message: string | Buffer, isLast: boolean, done: Done): void;
  decompress(part: Buffer, isLast: boolean, done: Done): void;
  cleanup(): void;
}

const NOTHING = Buffer.alloc(0);
/** The end of a packed message is always the same, and isn't sent. */
const END_BYTES = 4;
/** How often a paused connection is checked. */
const PAUSE_MS = 20;
const finishFlush = constants.Z_SYNC_FLUSH;
const deflate = promisify<string | Buffer, object, Buffer>(deflateRaw);
const packing = new WorkLimit(1);

/**
 * Makes the compression of a connection cheaper. By default `ws` keeps memory for each connection, and unpacks messages
 * long before the service can read them. It also uses a thread for each heartbeat, which takes ten times as long as
 * reading it.
 */
export function compressLightly(connection: WebSocket): void {
  const { 'permessage-deflate': extension } = Reflect.get(connection, '_extensions') as Record<string, Extension>;
  if (!extension) return;
  const unpackLong = extension.decompress.bind(extension);
  const parts: Uint8Array[] = [];
  extension.compress = async (message, isLast, done) => {
    const windowBits = extension.params.server_max_window_bits;
    const packed = await packing.do(() => {
      // If other messages are waiting, this one is only put into the packed format, which takes no time.
      const level = packing.waitingOf() > 0 ? constants.Z_NO_COMPRESSION : constants.Z_DEFAULT_COMPRESSION;
      return deflate(message, { finishFlush, chunkSize, windowBits, level });
    });
    done(null, isLast ? packed.subarray(0, -END_BYTES) : packed);
  };
  extension.decompress = async (part, isLast, done) => {
    parts.push(new Uint8Array(part)); // a copy, because the part keeps its whole buffer in memory
    await turn(); // one message per turn, as without compression
    if (!isLast) return done(null, NOTHING);
    while (connection.isPaused && connection.readyState === connection.OPEN)
      await sleep(PAUSE_MS, undefined, { ref: false });
    const packed = Buffer.concat(parts.splice(0));
    if (connection.isPaused) return done(null, NOTHING); // closed: drops the rest, so that the connection can end
    const short = unpackShort(packed);
    if (short) return done(null, short);
    unpackLong(packed, isLast, (...result) => {
      extension.cleanup();
      done(...result);
    });
  };
}

/** Undefined for a message that is long or broken. */
function unpackShort(packed: Buffer): Buffer | undefined {
  try {
    return inflateRawSync(packed, { finishFlush, maxOutputLength: MAX_MESSAGE_BYTES });
  } catch {
    return undefined;
  }
}
