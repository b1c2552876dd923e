/*
 * Checks which levels a logger writes for a given page level and `log` query, and how a line is
 * put together, with a stub in place of the console.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Logger } from './logger.ts';

afterEach(() => void vi.unstubAllGlobals());

// Of several entries that fit a channel the last one wins, and a malformed entry leaves the page
// level in force.
test.each([
  ['', undefined, 2],
  ['', Logger.INFO, 3],
  ['?a=b&log=ws:DEBUG', 2, 5],
  ['?log=sound:DEBUG', 2, 2],
  ['?log=*:ERROR,ws:DEBUG', 2, 5],
  ['?log=ws:DEBUG,*:ERROR', 2, 1],
  ['?log=ws:debug&log=ws:DEBUG:x&log=ws:constructor&log', 2, 2],
])('with the query "%s" on a page of level %s, "ws" writes %i levels', (search, pageLevel, count) => {
  const write = vi.fn();
  // There is no `debug` here, so the rows that expect five lines also show that debug text goes to
  // one of these four methods.
  vi.stubGlobal('console', { error: write, warn: write, info: write, log: write });
  vi.stubGlobal('location', { search });
  vi.stubGlobal('_ovLogLevel', pageLevel);
  const logger = new Logger('ws');
  for (const level of ['error', 'warn', 'info', 'log', 'debug'] as const) logger[level]('text');
  const tags = Logger.NAMES.slice(1, count + 1).map((name) => ['text', `ws:${name}`]);
  expect(write.mock.calls).toEqual(tags);
});

test('a line is text, data and tag, and a channel that the console lacks is passed over', () => {
  const warn = vi.fn();
  vi.stubGlobal('console', { warn });
  const logger = new Logger('ws');
  logger.warn({ id: 5 }, 'late reply');
  logger.error('lost');
  logger.trace();
  expect(warn.mock.calls).toEqual([['late reply', { id: 5 }, 'ws:WARN']]);
});
