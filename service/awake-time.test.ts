import { expect, onTestFinished, test, vi } from 'vitest';

test('the time stands still while the computer sleeps', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { awakeTime } = await import('./awake-time.ts');
  const start = awakeTime();
  vi.advanceTimersByTime(60_000);
  expect(awakeTime() - start).toBeCloseTo(60);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3_600_000);
  expect(awakeTime() - start).toBeLessThan(63);
});
