/*
 * Runs `keepLoading` on fake timers, with a `load` that mostly fails. A bare `EventTarget` takes
 * the place of `window`, so that a test can end a pause by dispatching `online`. The counted calls
 * of the shared mock `lose` show how often a file was requested.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HOUR, SECOND } from '../time/units.ts';
import { keepLoading } from './keep-loading.ts';

let page: EventTarget;
const lose = vi.fn(() => Promise.reject(new Error('lost')));

beforeEach(() => {
  vi.useFakeTimers();
  page = new EventTarget();
  vi.stubGlobal('window', page);
  lose.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a file that is gone for good is requested less and less often', async () => {
  void keepLoading(lose);
  await vi.advanceTimersByTimeAsync(HOUR);
  // The pauses of 5, 10, 20 s and so on put requests at 0, 5, 15, 35, up to 2555 s, which makes
  // ten. The next would come at 5115 s, after the hour.
  expect(lose).toHaveBeenCalledTimes(10);
});

test('a file that is gone for good is not requested without a pause after many lost connections', async () => {
  void keepLoading(lose);
  for (let losses = 0; losses < 30; losses++) {
    // Lets the failed load settle, so that `keepLoading` already listens when `online` comes.
    await vi.advanceTimersByTimeAsync(0);
    page.dispatchEvent(new Event('online'));
  }
  await vi.advanceTimersByTimeAsync(SECOND);
  expect(lose).toHaveBeenCalledTimes(31);
});

test('a file is requested as soon as the phone is online again', async () => {
  const load = vi.fn(() => Promise.resolve('here'));
  const file = keepLoading(load.mockImplementationOnce(lose).mockImplementationOnce(lose));
  for (let losses = 1; losses <= 2; losses++) {
    await vi.advanceTimersByTimeAsync(0);
    page.dispatchEvent(new Event('online'));
  }
  expect(await file).toBe('here');
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(load).toHaveBeenCalledTimes(3);
});

test('nothing is requested when nobody needs it any more', async () => {
  let isWanted = true;
  const file = keepLoading(lose, () => isWanted);
  isWanted = false;
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(await file).toBeUndefined();
  expect(lose).toHaveBeenCalledTimes(1);
});
