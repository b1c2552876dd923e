/*
 * Runs `ask` against a service that the test starts itself, with a table whose messages differ in
 * their terms. `open` sets up the service and a client, and `fault` makes the service lose, delay
 * or alter an answer. `reached` records what the service has handled, so the tests can count how
 * often a request arrived and in which order.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { Answer } from '../../../service/answers.ts';
import type { Service } from '../../../service/server.ts';
import { connect, startWithoutProblems } from '../../../service/test-client.ts';
import { ask, exchange } from './ask.ts';
import { MAX_FRAME_BYTES } from './requests.ts';
import { collect, next } from './test-line.ts';

const messages = {
  read: exchange<{ page: number }, { page: number }>({ id: 'requestId' }),
  guess: exchange<{ page: number }, { page: number }>({ isSentOnce: true }),
  add: exchange<{ page: number }, object>({ doneCode: 'isThere' }),
  choose: exchange<{ page: number; preferenceName?: string }, { page: number }>({ id: 'preferenceName' }),
};

/** A service whose answers to `messages` are lost once, a client, and what has reached the service. */
async function open() {
  const reached: string[] = [];
  const echo =
    (name: keyof typeof messages): Answer =>
    ({ data }) => {
      // Must be worked out before the push below, or no message would count as the first. Only the
      // name matters: a second `add` is refused with `isThere` whatever its page.
      const isFirst = !reached.some((message) => message.startsWith(name));
      reached.push(`${name} ${JSON.stringify(data)}`);
      return name === 'add' && !isFirst ? { errorResult: 'isThere' } : { page: data.page };
    };
  const service: Service = await startWithoutProblems({
    answers: [
      ['read', echo('read')],
      ['guess', echo('guess')],
      ['add', echo('add')],
      ['choose', echo('choose')],
    ],
  });
  const socket = await connect(service);
  onTestFinished(async () => {
    socket.close();
    await service.close();
  });
  return { service, socket, reached };
}

test('a question is asked again after a lost reply, under its old id, and answers find their own', async () => {
  const { service, socket, reached } = await open();
  service.fault({ on: 'read', drop: 'after' });
  const pages = [1, 2].map((page) => ask(socket, messages, 'read', { page }));
  expect(await Promise.all(pages)).toMatchObject([{ page: 1 }, { page: 2 }]);
  // A repeated question has the same text, ids included, so three or more arrivals still make only
  // two different ones.
  expect(new Set(reached).size).toBe(2);
  expect(reached.length).toBeGreaterThan(2);
});

test('a change whose reply was lost is made again before newer ones, which would be undone otherwise', async () => {
  const { service, socket, reached } = await open();
  service.fault({ on: 'read', drop: 'before' });
  const older = [1, 2].map((page) => ask(socket, messages, 'read', { page }));
  await next(socket, 'socket-closed');
  await Promise.all([ask(socket, messages, 'add', { page: 3 }), ...older]);
  // `page` is the first field of the data, so the first digit is the page. The change with page 3
  // is asked after the connection has closed, and must queue behind the two older requests.
  expect(reached.map((message) => message.match(/\d/)?.[0])).toEqual(['1', '2', '3']);
});

test.each(['read', 'add'] as const)('a "%s" that is too long for the service is refused, not sent', async (name) => {
  const { socket, reached } = await open();
  const closes = collect(socket, 'socket-closed');
  const refusals = collect(socket, `${name}-result`);
  // `é` takes two bytes in UTF-8, so the text alone has `MAX_FRAME_BYTES` bytes and the frame has
  // more. A check that counted characters would see about half of that and let it pass.
  const data = { page: 1, text: 'é'.repeat(MAX_FRAME_BYTES / 2) };
  await expect(ask(socket, messages, name, data)).rejects.toThrow('too-large');
  expect(refusals).toMatchObject([{ errorResult: 'too-large' }]);
  await ask(socket, messages, 'choose', { page: 2 });
  expect([reached.length, closes.length, socket.isAnswering()]).toEqual([1, 0, true]);
});

test('a message that the service finds too long ends one connection, and newer ones still arrive', async () => {
  const { socket, reached } = await open();
  const closes = collect(socket, 'socket-closed');
  const data = { page: 1, text: 'x'.repeat(400_000) };
  const long = ask(socket, messages, 'read', data);
  const short = ask(socket, messages, 'add', { page: 2 });
  // A lost `read` is normally sent again, but this one would end the next connection too. So it
  // fails, and only `add` reaches the service.
  await expect(long).rejects.toThrow('too-large');
  await short;
  expect([reached.length, closes.length]).toEqual([1, 1]);
});

test.each([
  ['must reach the service only once', 'guess', undefined],
  ['is no longer wanted', 'read', () => false],
] as const)('what %s fails with its line', async (_, name, isWanted) => {
  const { service, socket, reached } = await open();
  service.fault({ on: name, drop: 'after' });
  await expect(ask(socket, messages, name, { page: 1 }, isWanted)).rejects.toThrow('connection-lost');
  expect(reached).toHaveLength(1);
});

test('a change that was made counts, also when its answer is lost with the connection', async () => {
  const { service, socket } = await open();
  service.fault({ on: 'add', drop: 'after' });
  expect(await ask(socket, messages, 'add', { page: 1 })).toEqual({});
  // `isThere` counts as success only for a request that was itself sent again. This one is new, so
  // the refusal stands.
  await expect(ask(socket, messages, 'add', { page: 1 })).rejects.toThrow('isThere');
});

test.each([
  ['come in another order', [{ delay: 50 }]],
  ['have no ids', [1, 2].map((page) => ({ reply: { page, promiseQueueId: undefined } }))],
])('questions that are asked at the same time get their own answers, also if these %s', async (_, faults) => {
  const { service, socket } = await open();
  // Each fault is used up by one message. In the first row the answer to page 1 is held back for
  // 50 ms, so that to page 2 overtakes it.
  for (const fault of faults) service.fault({ on: 'guess', ...fault });
  const pages = [1, 2].map((page) => ask(socket, messages, 'guess', { page }));
  expect(await Promise.all(pages)).toEqual([1, 2].map((page) => expect.objectContaining({ page })));
});

test('the late reply to a change is not taken for that to a newer one of the same setting', async () => {
  const { service, socket } = await open();
  service.fault({ on: 'choose', delay: 50 });
  const [older, newer] = [1, 2].map((page) => ask(socket, messages, 'choose', { page, preferenceName: 'theme' }));
  // The reply to page 1 comes after 50 ms, while page 2 still waits for its own. Both requests
  // carry `theme`, so that field alone can't tell them apart.
  service.fault({ on: 'choose', delay: 100 });
  await expect(older).rejects.toThrow('sent-before-old-reply');
  expect(await newer).toMatchObject({ page: 2 });
});
