/*
 * Takes `loadMarkdown` through repeated failures to a late success, on fake timers.
 */
import { expect, test, vi } from 'vitest';

test('a parser that was lost on the way comes later, but is not requested all the time', async () => {
  vi.useFakeTimers();
  const lose = vi.fn(() => Promise.reject(new Error('offline')));
  vi.doMock('./markdown-renderer.ts', lose);
  const { loadMarkdown, renderMarkdown } = await import('./comment-text.ts');
  const arrival = loadMarkdown();
  // In each round the failed import settles before the clock moves, so that the wait for the next
  // attempt has begun.
  for (let minute = 0; minute < 30; minute++) {
    await vi.dynamicImportSettled();
    await vi.advanceTimersByTimeAsync(60_000);
  }
  expect(lose.mock.calls.length).toBeLessThan(10);
  expect(renderMarkdown('*a*')).toBeUndefined();
  vi.doUnmock('./markdown-renderer.ts');
  await vi.advanceTimersByTimeAsync(3_600_000);
  await arrival;
  expect(String(renderMarkdown('*a*'))).toContain('<em>a</em>');
});
