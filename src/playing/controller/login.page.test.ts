/*
 * Checks when `Playing` tries to log in, with which session and time limit, and what it tells
 * about an outage. `connect` is replaced by a spy that does nothing, so the tests themselves fire
 * the events for success, refusal and a broken line. Where waiting matters, fake timers make the
 * distance between attempts exact.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { setCookie } from '../../foundation/page/cookies.ts';
import { TestTable } from '../test-table.ts';

test('a login starts anew on a new line, and now and then has more time', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { playing } = new TestTable();
  const xmpp = playing.getXMPP();
  const logins = vi.spyOn(xmpp, 'connect').mockReturnValue();
  vi.spyOn(xmpp, 'disconnect').mockImplementation(() => void xmpp.fire('xmppcomms:disconnected'));
  playing.login();
  // One login before the loop and one per round make 13 attempts.
  for (let i = 0; i < 12; i++) {
    xmpp.disconnect();
    vi.advanceTimersByTime(2000);
  }
  const limits = logins.mock.calls.map(([, , limit]) => Number(limit) / 1000);
  // Every fourth attempt after the first gets 8 seconds more than the last such one: 16 at the
  // 5th, 24 at the 9th. The 13th would get 32, but stops at 30.
  expect(limits).toEqual([8, 8, 8, 8, 16, 8, 8, 8, 24, 8, 8, 8, 30]);
  logins.mockClear();
  // No time passes here, so the login must come straight from the event and not from a timer.
  window.dispatchEvent(new Event('online'));
  expect(logins).toHaveBeenCalledTimes(1);
  xmpp.fire('xmppcomms:connected');
  vi.advanceTimersByTime(60_000);
  expect(logins).toHaveBeenCalledTimes(1);
  window.dispatchEvent(new Event('online'));
  expect(logins).toHaveBeenCalledTimes(2);
});

test('an outage is told once, and the logins during it keep their distance', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const table = new TestTable();
  table.sitDown().tellState();
  const xmpp = table.playing.getXMPP();
  const logins = vi.spyOn(xmpp, 'connect').mockReturnValue();
  const told = vi.spyOn(table.playing.getWebsocket(), 'send');
  xmpp.fire('xmppcomms:disconnected');
  expect(logins).toHaveBeenCalledTimes(1);
  // The first break led to a login at once. Each later one waits the full 2000 ms: in round 1
  // there is still one login after 1999 ms, and the second comes with the last millisecond.
  for (let i = 1; i <= 4; i++) {
    xmpp.fire('xmppcomms:disconnected');
    vi.advanceTimersByTime(1999);
    expect(logins).toHaveBeenCalledTimes(i);
    vi.advanceTimersByTime(1);
    expect(logins).toHaveBeenCalledTimes(i + 1);
  }
  expect(table.log().match(/Reconnecting|Trouble/g)).toEqual(['Reconnecting', 'Trouble']);
  xmpp.fire('xmppcomms:connected');
  expect(told.mock.calls.map(([message]) => message).slice(-2)).toEqual([
    { eventName: 'playing-disconnected', data: {} },
    { eventName: 'playing-reconnected', data: { disconnectedCount: 5, reconnectTime: 8 } },
  ]);
});

test('after a refusal, the next login takes the session that another tab has begun', () => {
  const { playing } = new TestTable();
  const xmpp = playing.getXMPP();
  const logins = vi.spyOn(xmpp, 'connect').mockReturnValue();
  // The page still holds the old session while the cookie already has the new one; only the
  // refusal makes the login turn to the cookie.
  globalThis.CACHED_SID = 'old';
  setCookie('vovo2.sid', 'new', 1);
  onTestFinished(() => setCookie('vovo2.sid', '', -1));
  playing.login();
  xmpp.fire('xmppcomms:refused');
  playing.login();
  expect(logins.mock.calls.map(([, sid]) => sid)).toEqual(['old', 'new']);
});

test('once the user has been signed out, no login is tried any more', () => {
  const { playing } = new TestTable();
  const xmpp = playing.getXMPP();
  const logins = vi.spyOn(xmpp, 'connect').mockReturnValue();
  WebSocketClient.owner = { uid: 7, isReplaced: true, replaced() {} };
  onTestFinished(() => {
    // The owner is static, so it would otherwise stop the logins of other tests too.
    WebSocketClient.owner = undefined;
  });
  xmpp.fire('xmppcomms:disconnected');
  expect(logins).not.toHaveBeenCalled();
});
