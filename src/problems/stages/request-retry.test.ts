/*
 * Runs the retry on fake timers, refusing each repetition again until `plan` sets no further
 * timer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RequestRetry } from './request-retry.ts';

let retry: RequestRetry;
beforeEach(() => {
  vi.useFakeTimers();
  retry = new RequestRetry();
});
afterEach(() => vi.useRealTimers());

test('a busy service is asked again fifteen times, each time after a longer wait', () => {
  const waits: number[] = [];
  const refuse = () => {
    const since = Date.now();
    const again = () => {
      waits.push(Date.now() - since);
      refuse();
    };
    retry.plan('tooFast', true, again);
  };
  refuse();
  vi.runAllTimers();
  expect(waits).toHaveLength(15);
  // The random part is at least 0, so the first wait is at least 1500 * 1.2 = 1800 ms.
  expect(waits[0]).toBeGreaterThanOrEqual(1800);
  expect(waits).toEqual([...waits].sort((a, b) => a - b));
  // The sixteenth refusal has reset the count, so it is the `false` argument that rules out a wait
  // here.
  expect(retry.plan('tooFast', false, refuse)).toBe(false);
});
