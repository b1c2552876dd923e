import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { connectAfterSleep } from './after-sleep.ts';

test('a long time out of sight brings new connections, and so does a new line', () => {
  vi.useFakeTimers();
  const life = new AbortController();
  onTestFinished(() => {
    life.abort();
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
  const renew = vi.spyOn(WebSocketClient, 'renewShared').mockReturnValue();
  const hidden = vi.spyOn(document, 'hidden', 'get');
  connectAfterSleep(life.signal);
  const renewals = [10_000, 3_600_000, 10_000, -3_600_000].map((away) => {
    vi.advanceTimersByTime(600_000);
    for (const isHidden of [true, false]) {
      hidden.mockReturnValue(isHidden);
      document.dispatchEvent(new Event('visibilitychange'));
      if (isHidden) vi.setSystemTime(Date.now() + away); // below 0 if somebody sets the clock back
    }
    return renew.mock.calls.length;
  });
  expect(renewals).toEqual([0, 1, 1, 2]);
  window.dispatchEvent(new Event('online'));
  expect(renew).toHaveBeenCalledTimes(3);
});
