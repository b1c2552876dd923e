/*
 * Checks the list of what waits for the user in a real document: its first lines, how it follows
 * news, its size and its links. Each test gets its list from `open`, which draws it from start
 * data, hands it to `followWaiting` and returns helpers. A test can then send `waiting-changed`,
 * answer the `get-waiting` request that follows, and read the lines. Tests that count requests
 * over time run on a fake clock.
 */
import '../../styles/app.css';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { HOUR } from '../../foundation/time/units.ts';
import { addFeatures } from '../app-feature.ts';
import { startData } from '../test-shell.ts';
import { followWaiting } from './follow-waiting.ts';
import { firstOf, waitingList } from './waiting-list.ts';
import type { WaitingKind } from './waiting-messages.ts';

// An empty `siteSection` is enough to make the links of `a-shelf` lead to the web site, since
// `lineOf` only asks whether there is one. Only `a-club` uses `firstOf`, so only its line can end
// in a number such as "+2".
addFeatures(
  { tag: 'a-club', waiting: { student: (waiting) => [firstOf(waiting, '{USERNAME} asks'), '/club'] } },
  {
    tag: 'a-shelf',
    siteSection: {},
    waiting: { 'book-to-read': ({ title, id }) => [`Read ${title}`, `/shelf/${id}`] },
  },
);

const BEN: WaitingKind = { kind: 'student', username: 'ben <i>', count: 1 };
const BOOK: WaitingKind = { kind: 'book-to-read', title: 'Mates', id: 7, count: 1 };

/** Opens the list of a user for whom that waits at the start. */
function open(waiting: WaitingKind[]) {
  const socket = new ScriptedSocket();
  const life = new AbortController();
  // The tests share one document. Without the abort, a list from an earlier test could still react
  // to events such as `visibilitychange`.
  onTestFinished(() => life.abort());
  const start = startData();
  start.data.waiting = waiting;
  fill(document.body, waitingList(start));
  const list = document.querySelector('.ov-home-waiting') as HTMLElement;
  followWaiting(list, start, life.signal);
  // The first child of a link is the span with the text, so the arrow after it is left out.
  const lines = () => [...list.querySelectorAll('a')].map((link) => link.firstElementChild?.textContent);
  // Counts the requests answered so far. `answer` waits until exactly one more has been sent, so a
  // test fails if a request is missing or comes twice.
  let answered = 0;
  const answer = async (now: WaitingKind[]) => {
    await expect.poll(() => socket.sent('get-waiting').length).toBe(++answered);
    socket.answer('get-waiting', { waiting: now });
    await Promise.resolve();
  };
  return { socket, list, lines, answer };
}

test('the lines stand there from the start, follow the news, and catch up after a lost connection', async () => {
  const { socket, list, lines, answer } = open([BEN]);
  expect(lines()).toEqual(['ben <i> asks']);
  const taken = () => getComputedStyle(document.body).pointerEvents; // whether taps are, or not just now
  // The observer must be in place before the news arrives. Its callback runs right after the
  // change, and the promise keeps the value of that first moment.
  const takenAtChange = new Promise((changed) => {
    new MutationObserver(() => changed(taken())).observe(list, { childList: true });
  });
  socket.tell('waiting-changed', {});
  // Ben's count of 3 reads "+2", as the first one is named. No feature here has a text for `move`,
  // so that kind gets no line.
  await answer([{ ...BEN, count: 3 }, BOOK, { kind: 'move', count: 1 }]);
  expect(await takenAtChange).toBe('none');
  expect(lines()).toEqual(['ben <i> asks +2', 'Read Mates']);
  await expect.poll(taken).toBe('auto');
  socket.disconnect();
  socket.connect();
  await answer([]);
  await expect.poll(lines).toEqual([]);
  expect(list.checkVisibility()).toBe(false);
});

test('however much waits, most of the screen is left to the squares', () => {
  // `linesOf` doesn't merge equal entries, so this makes twelve lines.
  const { list } = open(Array(12).fill(BEN));
  expect(list.offsetHeight).toBeLessThan(innerHeight / 2);
  expect(list.scrollHeight).toBeGreaterThan(list.offsetHeight);
});

test('a line leads to a view of the app, or out to the web site', () => {
  const { list } = open([BEN, BOOK]);
  const links = [...list.querySelectorAll('a')].map((link) => [link.pathname, link.relList.contains('external')]);
  expect(links).toEqual([
    ['/club', false],
    ['/shelf/7', true],
  ]);
});

test('news that change nothing leave the lines alone: nothing is read aloud again', async () => {
  const { socket, list, answer } = open([BEN]);
  const line = list.firstElementChild;
  socket.tell('waiting-changed', {});
  await answer([BEN]);
  await new Promise(requestAnimationFrame);
  // `toBe` compares the element itself: a list rebuilt with the same text would fail.
  expect(list.firstElementChild).toBe(line);
});

test('a flood of news is looked at now and then', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { socket } = open([]);
  // The news spread over 50 × 100 ms, or five seconds, and may cause three requests in all.
  for (let i = 0; i < 50; i++) {
    socket.tell('waiting-changed', {});
    vi.advanceTimersByTime(100);
  }
  expect(socket.sent('get-waiting')).toHaveLength(3);
});

test('a page that stays open asks again each hour and when the phone wakes up, because moves of a repertoire become due without news', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { socket } = open([]);
  socket.tell('waiting-changed', {});
  vi.advanceTimersByTime(0);
  // Each round checks the count, answers, and lets an hour pass. The third round thus ends with a
  // fourth request, and waking up adds the fifth.
  for (const count of [1, 2, 3]) {
    expect(socket.sent('get-waiting')).toHaveLength(count);
    socket.answer('get-waiting', { waiting: [] });
    vi.advanceTimersByTime(HOUR);
  }
  document.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(2000);
  expect(socket.sent('get-waiting')).toHaveLength(5);
});
