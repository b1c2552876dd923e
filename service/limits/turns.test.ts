/*
 * Checks how clients are told apart and in which order their work gets the processor. `inTurn`
 * does short requests at once, while `takeTurn` and `takeTurnToReply` queue for turns, which go to
 * the waiting client with the least recent use. The module keeps that use from one test to the
 * next, so the tests that do work have client names of their own.
 */
import type { IncomingMessage } from 'node:http';
import { expect, onTestFinished, test, vi } from 'vitest';
import { clientOf, inTurn, takeTurn, takeTurnToReply } from './turns.ts';

// The forwarded address counts only if the origin has HTTPS, and of several the last one. Of an
// IPv6 address, at most the first four groups before a `::` remain.
test.each([
  ['http://192.168.1.5', '1.1.1.1', 'guests at 127.0.0.1'],
  ['https://chess.example', undefined, 'guests at 127.0.0.1'],
  ['https://chess.example', '9.9.9.9, 1.1.1.1', 'guests at 1.1.1.1'],
  ['https://chess.example', '2001:db8:1:2:3:4:5:6', 'guests at 2001:db8:1:2'],
  ['https://chess.example', '2001:db8::6', 'guests at 2001:db8'],
])('at %s, a guest whom a proxy has forwarded for "%s" counts among the %s', (origin, told, client) => {
  const request = { socket: { remoteAddress: '127.0.0.1' }, headers: { 'x-forwarded-for': told } };
  expect(clientOf(undefined, request as unknown as IncomingMessage, { origin })).toBe(client);
});

test('whoever asks for much waits for those who ask for little', async () => {
  // The clock moves only when work adds to it, so the use is exact: after the first turn greedy
  // has 20 ms and the others 0, and ann's second turn at 1 ms still comes before greedy.
  let now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => void clock.mockRestore());
  const order: string[] = [];
  const work = async (client: string, ms: number) => {
    await takeTurn(client);
    await Promise.resolve(); // what follows in the same turn counts, too
    now += ms;
    order.push(client);
  };
  const flood = Array.from({ length: 5 }, () => work('greedy', 20));
  await flood[0];
  await Promise.all([work('ann', 1), work('bob', 1), work('ann', 1)]);
  expect(order).toEqual(['greedy', 'ann', 'bob', 'ann']);
  await Promise.all(flood);
});

test('short work is done at once, but not for a client that has just asked for a lot', async () => {
  const order: string[] = [];
  await inTurn('flooder', async () => {
    await Promise.resolve(); // what follows counts, too
    // The next request halves this once, and the 300 ms left still exceed the 200 that are free.
    const end = performance.now() + 600;
    while (performance.now() < end);
  });
  // The time is added only after the microtasks of the work, so the next request has to come in a
  // later turn.
  await new Promise(setImmediate);
  const later = inTurn('flooder', () => order.push('flooder'));
  void inTurn('carl', () => order.push('carl'));
  expect(order).toEqual(['carl']);
  await later;
  expect(order).toEqual(['carl', 'flooder']);
});

test('a guest who asks for little waits for none of the long work of others at the same address', async () => {
  const order: string[] = [];
  void inTurn('guests', () => {
    const end = performance.now() + 300;
    while (performance.now() < end);
  });
  // These wait among the slices of the guests, from which a turn takes only if no request is
  // waiting.
  const history = Array.from({ length: 3 }, () => takeTurn('guests').then(() => order.push('history')));
  await inTurn('guests', () => order.push('login'));
  expect(order).toEqual(['login']);
  await Promise.all(history);
});

test('a long reply is written before the next request of its client is answered', async () => {
  const order: string[] = [];
  // `isLong` makes the request queue although its client has used nothing. The reply then gets in
  // front of it, before the first turn begins.
  const request = inTurn('reader', () => order.push('request'), true);
  await Promise.all([request, takeTurnToReply('reader').then(() => order.push('reply'))]);
  expect(order).toEqual(['reply', 'request']);
});
