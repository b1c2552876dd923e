/*
 * Checks on a fake clock when throttled calls run, and that calls of `batched` are gathered until
 * the current work has ended. The clock starts at 0, so the times in the expected strings count
 * from the first call.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { batched, type ThrottleOptions, throttle } from './timing.ts';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

// The calls come at 0 to 400 ms, and each puts the run off by 300 ms, hence 700. With `forceTime:
// 250`, the call at 300 ms is the first one late enough to run at once.
test.each<[ThrottleOptions, string[]]>([
  [{}, ['5 at 700']],
  [{ forceNumber: 3 }, ['3 at 200', '5 at 700']],
  [{ forceTime: 250 }, ['4 at 300', '5 at 700']],
  [{ forceObj: { force: true } }, ['1 at 0', '5 at 700']],
])('five calls 100 ms apart with %j run as %j', (options, expected) => {
  const runs: string[] = [];
  const throttled = throttle((call: number) => runs.push(`${call} at ${Date.now()}`), 300, options);
  for (const call of [1, 2, 3, 4, 5]) {
    throttled(call);
    vi.advanceTimersByTime(100);
  }
  vi.runAllTimers();
  expect(runs).toEqual(expected);
});

test('a cancelled run never comes', () => {
  const run = vi.fn();
  const throttled = throttle(run, 300);
  throttled();
  throttled.cancel();
  vi.runAllTimers();
  expect(run).not.toHaveBeenCalled();
});

test('calls of one piece of work run as one, and none after the end of a life', async () => {
  const [run, life] = [vi.fn(), new AbortController()];
  const call = batched(run, life.signal);
  for (const _ of [1, 2]) {
    call();
    call();
    await Promise.resolve();
  }
  // This call is still waiting for its microtask when the life ends, so the count stays at two.
  call();
  life.abort();
  await Promise.resolve();
  expect(run).toHaveBeenCalledTimes(2);
});
