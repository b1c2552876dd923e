/*
 * Checks the socket's ways of sending: plain and queued promises, messages with an expected reply,
 * and debounced ones. Each test gets a new line and a connected socket, and moves the clock by
 * hand, so a wait of a minute costs no real time. `line.service.fault` sets what goes wrong with
 * the next messages of a name, and `line.served` lists those that the service has handled.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WebSocketClient } from './socket.ts';
import { collect, next, roundTrip, TestLine } from './test-line.ts';

const TIMED_OUT = 'send-promise-timed-out for:ask-result';

let line: TestLine;
let socket: WebSocketClient;
beforeEach(async () => {
  line = await TestLine.start();
  socket = line.connect();
  await next(socket, 'connectionStarted');
});
afterEach(() => line.end());

/** How a request stands: "pending", the id in its reply, or its failure. With an `idName`, it can't be lost silently. */
function ask(id: number, timeout?: number, idName?: string): { state: unknown } {
  const request: { state: unknown } = { state: 'pending' };
  // Returning false makes a lost request fail with `connection-lost`. Without this callback it
  // stays pending.
  const whenLost = idName ? () => false : undefined;
  socket.sendQueuedPromise<{ id: number }>({ id }, 'ask', timeout, undefined, idName, { whenLost }).then(
    (reply) => Object.assign(request, { state: reply.id }),
    (error) => Object.assign(request, { state: error.message }),
  );
  return request;
}

/** Lets time pass, and the service answer what that brought. */
async function pass(ms: number): Promise<void> {
  // What was sent must reach the service before the clock moves, or the delays set there would
  // start too late.
  await roundTrip(socket);
  await vi.advanceTimersByTimeAsync(ms);
  await roundTrip(socket);
}

const mark = (id: number) => socket.send({ eventName: 'mark', data: { id }, enc: true }, 'mark-result');

test('a newer request fails the older one, and a refusal carries the code of the server', async () => {
  line.service.fault({ on: 'ask', times: 2, reply: { errorResult: 'tooFast' } });
  const heard = collect(socket, 'ask-result');
  const older = socket.sendPromise({ id: 1 }, 'ask');
  const newer = socket.sendPromise({ id: 2 }, 'ask');
  await expect(older).rejects.toThrow('sent-before-old-reply');
  await expect(newer).rejects.toMatchObject({ message: 'tooFast', msg: { errorResult: 'tooFast' } });
  expect(heard[0]).toEqual({ errorResult: 'tooFast' });
});

test('an empty record is a reply like any other, and its handlers run before the code that awaits it', async () => {
  line.service.fault({ on: 'ask', reply: {} });
  const heard = collect(socket, 'ask-result');
  // `heard` is read when the promise settles, so a handler that ran later would leave the second
  // `{}` out.
  expect(await socket.sendPromise({}, 'ask').then((reply) => [reply, ...heard])).toEqual([{}, {}]);
});

test('replies find their own request, in whatever order they come', async () => {
  for (const delay of [2000, 1000]) line.service.fault({ on: 'ask', delay });
  const requests = [ask(1), ask(2), ask(3)];
  await pass(1000);
  expect(requests.map(({ state }) => state)).toEqual(['pending', 2, 3]);
  await pass(1000);
  expect(requests[0]?.state).toBe(1);
});

test('a refusal that names no request is the oldest one’s whose id has a field of its own, and that is not lost', async () => {
  line.service.fault({ on: 'ask', drop: 'after' });
  const requests = [ask(1, 0, 'requestId')];
  await next(socket, 'socket-closed');
  vi.advanceTimersByTime(5000);
  await next(socket, 'connectionStarted');
  const reply = { errorResult: 'tooFast', promiseQueueId: undefined, requestId: undefined };
  // The fault hits request 2, the first to arrive, but the refusal names nobody. It goes to 3, the
  // oldest open request with an `idName`. Request 1 is older, but it has already failed with its
  // connection.
  line.service.fault({ on: 'ask', reply });
  requests.push(ask(2), ask(3, 0, 'requestId'), ask(4, 0, 'requestId'));
  await pass(0);
  expect(requests.map(({ state }) => state)).toEqual(['connection-lost', 'pending', 'tooFast', 4]);
});

test('requests that are overdue fail at the next request or reply of their name, the others wait on', async () => {
  line.service.fault({ on: 'ask', times: 4, swallow: true });
  const requests = [ask(1, 10_000), ask(2, 10_000), ask(3, 20_000), ask(4)];
  const states = () => requests.map(({ state }) => state);
  await pass(10_001);
  expect(states()).toEqual(['pending', 'pending', 'pending', 'pending']);
  // The delay keeps two events apart: sending request 5 fails the overdue request 1, and the reply
  // to 5, which comes 1 ms later, fails request 2.
  line.service.fault({ on: 'ask', delay: 1 });
  ask(5);
  await pass(0);
  expect(states()).toEqual([TIMED_OUT, 'pending', 'pending', 'pending']);
  await pass(1);
  expect(states()).toEqual([TIMED_OUT, TIMED_OUT, 'pending', 'pending']);
});

test('the time without a connection does not count against a request', async () => {
  line.offline = true;
  await line.cut();
  const requests = [ask(1, 10_000), ask(2, 10_000)];
  vi.advanceTimersByTime(15_000);
  await next(socket, 'socket-closed');
  line.offline = false;
  requests.push(ask(3, 10_000));
  // By now 20 seconds have passed since the first two requests, twice their timeout. They would
  // fail if the time offline counted.
  vi.advanceTimersByTime(5000);
  await pass(0);
  expect(requests.map(({ state }) => state)).toEqual([1, 2, 3]);
});

test('a request that is lost with its connection is not sent again', async () => {
  line.service.fault({ on: 'ask', drop: 'after' });
  const request = ask(1);
  await next(socket, 'socket-closed');
  vi.advanceTimersByTime(5000);
  await pass(60_000);
  expect([request.state, line.served]).toEqual(['pending', ['ask 1']]);
});

test('a message with an expected reply is sent once while its connection lasts', async () => {
  line.service.fault({ on: 'mark', swallow: true });
  mark(1);
  // The check that `ExpectedReplies` repeats sends nothing while the connection id stays the same.
  await pass(30_000);
  expect(line.served).toEqual(['mark 1']);
});

test('after each reconnect the newest such message is sent again, until its reply has come', async () => {
  line.service.fault({ on: 'mark', drop: 'before' });
  line.service.fault({ on: 'mark', drop: 'after' });
  const heard = collect(socket, 'mark-result');
  mark(1);
  // Replaces `mark 1`, since both wait for `mark-result`. The first connection ends before the
  // service handles either. The second ends after `mark 2` is handled but not answered, so the
  // third carries it again.
  mark(2);
  for (let i = 0; i < 2; i++) {
    await next(socket, 'socket-closed');
    vi.advanceTimersByTime(5000);
  }
  await next(socket, 'mark-result');
  // One more reconnect shows that the reply has ended the repeats.
  await line.cut();
  vi.advanceTimersByTime(5000);
  await pass(30_000);
  expect(line.served).toEqual(['mark 2', 'mark 2']);
  expect(heard).toEqual([{ id: 2 }]);
});

test.each([
  [-1, [], ['ask 4']],
  [2, ['ask 3'], ['ask 3', 'ask 4']],
  [0, ['ask 1', 'ask 2', 'ask 3', 'ask 4'], ['ask 1', 'ask 2', 'ask 3', 'ask 4']],
])('of a burst that holds back at most %i messages, %j leave before its pause ends', async (most, early, all) => {
  for (const id of [1, 2, 3, 4]) {
    // Each message comes within the 1000 ms pause of the one before and restarts it. With a limit
    // of 2, messages 1 and 2 are held and dropped, 3 is sent at once and resets the count, and 4
    // leaves when the pause ends.
    vi.advanceTimersByTime(600);
    socket.sendDebounced({ id }, 'ask', 1000, most);
  }
  await pass(999);
  expect(line.served).toEqual(early);
  await pass(1);
  expect(line.served).toEqual(all);
});
