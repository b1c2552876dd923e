import { expect, test, vi } from 'vitest';

test('a parser that was lost on the way comes later', async () => {
  vi.useFakeTimers();
  vi.doMock('./markdown-renderer.ts', () => Promise.reject(new Error('offline')));
  const { loadMarkdown, renderMarkdown } = await import('./comment-text.ts');
  const arrival = loadMarkdown();
  await vi.dynamicImportSettled();
  expect(renderMarkdown('*a*')).toBeUndefined();
  vi.doUnmock('./markdown-renderer.ts');
  await vi.advanceTimersByTimeAsync(10_000);
  await arrival;
  expect(String(renderMarkdown('*a*'))).toContain('<em>a</em>');
});
