/*
 * Starts a real service for each test and asks it over HTTP, to check how replies are compressed.
 * `serve` returns a function that sends one request and gives back the reply's encoding and text.
 * The tests of files compare both, since the right encoding is no use if the text inside is stale
 * or comes from the wrong file.
 */
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import type { ServiceOptions } from '../server.ts';
import { startWithoutProblems } from '../test-client.ts';

async function serve(options?: ServiceOptions) {
  const service = await startWithoutProblems(options);
  onTestFinished(() => service.close());
  return async (path: string, accepted: string, body?: object) => {
    const headers = { 'accept-encoding': accepted, 'content-type': 'application/json' };
    const request = body ? { method: 'POST', headers, body: JSON.stringify(body) } : { headers };
    // `fetch` unpacks the reply by itself but keeps the `content-encoding` header, so `text` is
    // the plain content under every encoding.
    const reply = await fetch(service.url + path, request);
    return { encoding: reply.headers.get('content-encoding'), text: await reply.text() };
  };
}

test.each([
  ['/api/site-screen', { pathname: '/chess-books' }, 'br'],
  ['/api/site-screen', { pathname: '/chess-motifs' }, null], // too short
  // Has the session id. Other users can put their names beside it, by a challenge.
  ['/api/get_mobile_load_data', {}, null],
])('the reply of %s to %o has the encoding %s', async (path, body, encoding) => {
  const ask = await serve();
  const packed = await ask(path, 'gzip, deflate, br', body);
  expect(packed.encoding).toBe(encoding);
  expect(JSON.parse(packed.text)).toBeTypeOf('object');
});

test('a file is sent in the best encoding that the browser knows, and in its latest version', async () => {
  const pages = mkdtempSync(join(tmpdir(), 'pages-'));
  onTestFinished(() => rmSync(pages, { recursive: true }));
  const file = join(pages, 'de.json');
  const ask = await serve({ pages: `${pages}/` });
  for (const text of ['old '.repeat(1000), 'new '.repeat(1000)]) {
    writeFileSync(file, text);
    // The service finds compressed files by their time of change. Two quick writes could share
    // one, so the texts get 1 and 2 seconds, which `mtimeMs` gives as 1000 and 2000.
    utimesSync(file, 0, text.startsWith('old') ? 1 : 2);
    for (const [accepted, encoding] of [
      ['gzip, deflate, br, zstd', 'br'],
      ['gzip, deflate', 'gzip'],
      ['identity', null],
    ] as const)
      expect(await ask('/de.json', accepted)).toEqual({ encoding, text });
  }
});

test('a file that the build has compressed is not compressed again', async () => {
  const pages = mkdtempSync(join(tmpdir(), 'pages-'));
  onTestFinished(() => rmSync(pages, { recursive: true }));
  const ask = await serve({ pages: `${pages}/` });
  writeFileSync(join(pages, 'main.js'), 'code '.repeat(1000));
  // Holds another text than `main.js`, so that the reply shows which of the two files was sent.
  writeFileSync(join(pages, 'main.js.br'), brotliCompressSync('from the build'));
  expect(await ask('/main.js', 'gzip, br')).toEqual({ encoding: 'br', text: 'from the build' });
});
