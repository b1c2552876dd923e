import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { HOUR } from '../../foundation/time/units.ts';
import { connectAfterSleep } from './after-sleep.ts';

test('connections are checked when the app comes into sight or online again, or its clock has jumped', async () => {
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
  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() - HOUR);
  await expect.poll(() => check.mock.calls.length, { timeout: 5000 }).toBe(3);
});
