/*
 * Drives the service's clock with faked timers, and loads its module only once they are in place,
 * because it reads the time and starts its interval on load.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

test('the time stands still while the computer sleeps or can’t save anything, but not for ever', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { awakeTime, noteAttempt } = await import('./awake-time.ts');
  const start = awakeTime();
  vi.advanceTimersByTime(60_000);
  expect(awakeTime() - start).toBeCloseTo(60);
  for (const hasSaved of [false, false, true]) {
    noteAttempt(hasSaved);
    vi.advanceTimersByTime(5000);
  }
  expect(awakeTime() - start).toBeCloseTo(65);
  noteAttempt(false);
  // Six of the sixteen seconds are lost, so 65 becomes 75.
  vi.advanceTimersByTime(16_000);
  expect(awakeTime() - start).toBeCloseTo(75);
  // A jump of an hour adds two seconds at most.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3_600_000);
  expect(awakeTime() - start).toBeLessThan(78);
});
