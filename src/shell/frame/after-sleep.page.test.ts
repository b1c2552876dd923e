import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { connectAfterSleep } from './after-sleep.ts';

test('connections are checked when the app comes into sight or online again', () => {
  const life = new AbortController();
  onTestFinished(() => {
    life.abort();
    vi.restoreAllMocks();
  });
  const check = vi.spyOn(WebSocketClient, 'checkAll').mockReturnValue();
  const hidden = vi.spyOn(document, 'hidden', 'get');
  connectAfterSleep(life.signal);
  for (const isHidden of [true, false]) {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
    expect(check).toHaveBeenCalledTimes(isHidden ? 0 : 1);
  }
  window.dispatchEvent(new Event('online'));
  expect(check).toHaveBeenCalledTimes(2);
});
