import type { ServerResponse } from 'node:http';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const toBrotli = promisify<string | Buffer, object, Buffer>(brotliCompress);
const toGzip = promisify<string | Buffer, Buffer>(gzip);

/** From 0 to 11. Higher levels take several times as long, and save little. */
const BROTLI = { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } };

/** Shorter content fits into one packet of the network as it is. */
const MIN_BYTES = 1200;

/** The compressed files, by encoding and version. */
const files = new Map<string, Promise<Buffer>>();

/**
 * Sends content, compressed if the client can unpack it. A file is only compressed once: `version` must change with its
 * content. Don't use this for a secret beside texts that other users have written. The length of the compressed content
 * would tell them how much their texts resemble the secret.
 */
export async function sendPacked(response: ServerResponse, content: string | Buffer, version?: string): Promise<void> {
  // Browsers only accept "br" from HTTPS addresses and from their own computer.
  const accepted = String(response.req.headers['accept-encoding']).split(/[ ,;]+/);
  const encoding = ['br', 'gzip'].find((name) => accepted.includes(name));
  response.setHeader('vary', 'accept-encoding');
  if (!encoding || content.length < MIN_BYTES) return void response.end(content);
  response.setHeader('content-encoding', encoding);
  const key = `${encoding} ${version}`;
  const packed = files.get(key) ?? (encoding === 'br' ? toBrotli(content, BROTLI) : toGzip(content));
  if (version) files.set(key, packed);
  response.end(await packed);
}
