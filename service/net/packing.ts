import { statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { Client } from '../limits/turns.ts';
import { WorkLimit } from '../limits/work-limit.ts';

const toBrotli = promisify<string | Buffer, object, Buffer>(brotliCompress);
const toGzip = promisify<string | Buffer, Buffer>(gzip);

/** From 0 to 11. Higher levels take several times as long, and save little. */
const BROTLI = { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } };

/** Shorter content fits into one packet of the network as it is. */
const MIN_BYTES = 1200;

/** Brotli takes almost a megabyte for each text, even while it waits for a thread. Passwords need the threads, too. */
const packing = new WorkLimit(2);

/** The compressed files, by encoding, path and time of change. */
const files = new Map<string, Promise<Buffer>>();

/**
 * Sends content, compressed if the client can unpack it. The content of a `file` is compressed only once. If the build has
 * already done that, its result is beside the file. Don't use this for a secret beside texts that other users have
 * written. The length of the compressed content would tell them how much their texts resemble the secret.
 */
export async function sendPacked(
  response: ServerResponse,
  content: string | Buffer,
  client: Client,
  file?: string,
): Promise<void> {
  // Browsers only accept "br" from HTTPS addresses and from their own computer.
  const accepted = String(response.req.headers['accept-encoding']).split(/[ ,;]+/);
  const encoding = ['br', 'gzip'].find((name) => accepted.includes(name));
  response.setHeader('vary', 'accept-encoding');
  if (!encoding || content.length < MIN_BYTES) return void response.end(content);
  response.setHeader('content-encoding', encoding);
  const pack = () => packing.do(() => (encoding === 'br' ? toBrotli(content, BROTLI) : toGzip(content)), client);
  if (!file) return void response.end(await pack());
  const key = `${encoding} ${file} ${statSync(file).mtimeMs}`;
  const packed = files.get(key) ?? readFile(`${file}.${encoding}`).catch(pack);
  files.set(key, packed);
  response.end(await packed);
}
