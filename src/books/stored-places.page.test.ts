/*
 * Plays restarts of the app by building several `StoredPlaces` over one scripted socket. What one
 * instance leaves unsent reaches the next through the list on the device.
 */
import { expect, onTestFinished, test } from 'vitest';
import { WebSocketClient } from '../foundation/net/socket.ts';
import { ScriptedSocket } from '../foundation/net/test-socket.ts';
import { StoredPlaces } from './stored-places.ts';

const NAME = 'set-book-bookmark-index';

test('a place that was reached just before the app ended is sent at the next start, and only until it has arrived', async () => {
  WebSocketClient.owner = { uid: 7, replaced() {} };
  const life = new AbortController();
  onTestFinished(() => {
    WebSocketClient.owner = undefined;
    life.abort();
    localStorage.clear();
  });
  const server = new ScriptedSocket();
  const open = () => new StoredPlaces(server.client, NAME, 60_000, life.signal);
  const sent = () => server.sent(NAME).map(({ index }) => index);
  const first = open();
  // Both places are of book 1, the key of the list, so 5 replaces 3, and the pause of 60,000 ms
  // holds back sending.
  for (const index of [3, 5]) first.put({ bookId: 1, index, subIndex: 0 });
  expect(sent()).toEqual([]);
  const places = open();
  expect(sent()).toEqual([5]);
  expect(places.isUnsent(1)).toBe(true);
  server.answer(NAME);
  // The place leaves the list only after the awaited answer, hence the poll.
  await expect.poll(() => places.isUnsent(1)).toBe(false);
  open();
  expect(sent()).toEqual([5]);
});
