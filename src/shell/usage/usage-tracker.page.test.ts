/*
 * Checks the usage reports that reach a scripted socket, together with the page's real cookies.
 * Fake timers hold the clock: `start` moves it on, builds a tracker and runs the timer that
 * reports the page load. All starts within a test share one socket, so their reports add up, and
 * only the cookies link one start to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { getCookie, setCookie } from '../../foundation/page/cookies.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import { UsageTracker } from './usage-tracker.ts';

type Report = Record<string, unknown>;

let server: ScriptedSocket;

beforeEach(() => {
  server = new ScriptedSocket();
  // A negative lifetime removes the visitor and visit cookies, so no test continues the session of
  // the one before.
  for (const name of ['_ov1', '_ova1']) setCookie(name, '', -1);
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const reports = (): Report[] => server.sent('ovaps');

/** Starts the app after a pause, and gives the report of its loading. */
function start(pause = 0): Report {
  vi.advanceTimersByTime(pause);
  new UsageTracker('', 30);
  // The tracker sends the page load from a `setTimeout`; without this line there would be no
  // report yet.
  vi.runAllTimers();
  return reports().at(-1) ?? {};
}

test('the first start describes the device, and the next one within the session only follows on', () => {
  const first = start();
  expect(first).toMatchObject({ pl: true, ns: true, vw: window.innerWidth, l: navigator.language });
  expect(Object.keys(first)).not.toContain('lpvid');
  expect(getCookie('_ova1')).toBe([first.id, first.ts, first.pvid, first.sid].join('.'));

  // Exactly the session's length. `touch` begins a new session only after a longer pause, so one
  // millisecond more, as in the next test, changes the result.
  const second = start(30 * MINUTE);
  expect(second).toMatchObject({ id: first.id, sid: first.sid, ov1: first.ov1, lpvid: first.pvid, lpvts: first.ts });
  expect(second.pvid).not.toBe(first.pvid);
  expect(second.ns).toBeUndefined();
});

test('a pause longer than a session begins a new one, at a start and at an action', () => {
  const first = start();
  const second = start(30 * MINUTE + 1);
  expect(second).toMatchObject({ id: first.id, ns: true, lsid: first.sid, lsts: first.ts });
  expect(second.sid).not.toBe(first.sid);

  vi.advanceTimersByTime(31 * MINUTE);
  globalThis._c09?.reportAction('tactic-finished', { correct: true });
  globalThis._c09?.reportAction('game-finished');
  const [, , third, fourth] = reports();
  expect(third).toMatchObject({ arg: { correct: true }, ns: true, lsid: second.sid, lpvid: second.pvid });
  // The second action comes at the same moment as the first and follows on in its session, so it
  // has neither `ns` nor `lpvid`.
  expect(Object.keys(fourth ?? {})).toEqual(['id', 'sid', 'pvid', 'r', 'u', 'ts', 'ov1', 'a', 'arg']);
  expect(fourth).toMatchObject({ sid: third?.sid, a: 'game-finished', arg: {} });
});

test('a damaged cookie counts as none', () => {
  setCookie('_ova1', 'abc.soon', 1);
  expect(start()).toMatchObject({ id: expect.stringMatching(/^[0-9a-f]{32}$/), ts: Date.now(), ns: true });
});

test('only the first five uncaught errors are reported, and what a browser says of late sizes is none', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  start();
  const message = 'ResizeObserver loop completed with undelivered notifications.';
  globalThis._c09?.reportError(new ErrorEvent('error', { message }));
  // Seven errors give five reports. The message above doesn't use up one of the five, because
  // `reportError` returns before it counts.
  for (let lineno = 1; lineno <= 7; lineno++) {
    globalThis._c09?.reportError(new ErrorEvent('error', { message: 'oh', lineno }));
  }
  expect(reports().slice(1)).toMatchObject(
    [1, 2, 3, 4, 5].map((lineno) => ({ a: 'error', arg: { msg: 'oh', lineno } })),
  );
});

test('a robot is given a visitor id and nothing else', () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('SearchBOT/2.1');
  start();
  globalThis._c09?.reportAction();
  expect([reports(), getCookie('_ova1')]).toEqual([[], undefined]);
  expect(getCookie('_ov1')).toMatch(/^[0-9a-f]{32}-\d+$/);
});
