/*
 * Replaces the clock, the timers and `document.hidden`, then counts the calls of `checkAll` after
 * each event. The counts add up over the whole test, so the order of the steps matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { HOUR } from '../../foundation/time/units.ts';
import { connectAfterSleep } from './after-sleep.ts';

test('connections are checked when the app comes into sight or online again, or its clock has jumped', () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setInterval', 'clearInterval'] });
  const life = new AbortController();
  // Ending `life` takes the listeners off the document and the window, which outlast the test.
  onTestFinished(() => {
    life.abort();
    vi.useRealTimers();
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
  const jump = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    // A clock set back counts too, as the size of the difference matters, not its sign. Five ticks
    // follow, but the first check takes a new reference time, so the other four find no jump.
    vi.setSystemTime(Date.now() - HOUR);
    vi.advanceTimersByTime(5000);
  };
  jump(false);
  expect(check).toHaveBeenCalledTimes(3);
  jump(true); // a phone in a pocket wakes again and again
  expect(check).toHaveBeenCalledTimes(3);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(5000);
  expect(check).toHaveBeenCalledTimes(4); // a second check would interrupt an attempt to connect
});
