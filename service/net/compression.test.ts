/*
 * Runs the service and real WebSocket clients in one process, and measures compression by the
 * bytes on the TCP connection under a client. Each test starts a service with its own answers
 * before it connects. Where several messages must arrive together, the test writes packed frames
 * straight to that TCP connection.
 */
import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import { constants, deflateRawSync } from 'node:zlib';
import { afterEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { Answer } from '../answers.ts';
import type { Service } from '../server.ts';
import { startWithoutProblems } from '../test-client.ts';

let service: Service;
afterEach(() => service.close());

/** Opens a connection as a browser does. Resolves with it and the TCP connection under it. */
async function open(): Promise<[WebSocket, IncomingMessage['socket']]> {
  const socket = new WebSocket(`${service.url.replace('http', 'ws')}/ws/`, { perMessageDeflate: { threshold: 0 } });
  // Listens before the upgrade is awaited, as the greeting may come right behind it and would
  // otherwise be missed.
  const greeting = once(socket, 'message');
  const [{ socket: line }] = await once(socket, 'upgrade');
  await greeting;
  return [socket, line];
}

/** The text of the next reply. Long ones are announced by a message of their own. */
function nextReply(socket: WebSocket): Promise<string> {
  return new Promise((done) => {
    socket.on('message', (message) => {
      if (!String(message).startsWith('{"eventName":"long-reply"')) done(String(message));
    });
  });
}

/** A packed message, as it is on the line. */
function frameOf(eventName: string): Buffer {
  const text = JSON.stringify({ eventName, data: { text: 'x'.repeat(20_000) } });
  const packed = deflateRawSync(text, { finishFlush: constants.Z_SYNC_FLUSH }).subarray(0, -4);
  // A final, compressed text frame. A client must mask its frames, and a mask of four zeros leaves
  // the bytes as they are. The length has only seven bits here, so the packed text must stay below
  // 126 bytes, as 20,000 equal letters do.
  return Buffer.from([0xc1, 0x80 | packed.length, 0, 0, 0, 0, ...packed]);
}

test('messages of any length come whole in both directions, and long ones take little room on the line', async () => {
  service = await startWithoutProblems({ answers: [['create-book', ({ data: { text } }) => ({ text })]] });
  const [socket, line] = await open();
  for (const length of [1, 30_000, 5_000_000]) {
    // `repeat` drops the fraction: the 24 characters come once for 1, and 1251 times for 30,000.
    const text = '1. e4 e5 2. Nf3 Nc6 {♞} '.repeat(length / 24 + 1);
    const message = JSON.stringify({ eventName: 'create-book', data: { text } });
    const before = [line.bytesWritten, line.bytesRead] as const;
    // Two fragments, so the service has to keep the first until the last one comes.
    socket.send(message.slice(0, 50), { fin: false });
    socket.send(message.slice(50));
    const reply = await nextReply(socket);
    expect(JSON.parse(reply).data.text === text).toBe(true);
    expect(Math.max(line.bytesWritten - before[0], line.bytesRead - before[1])).toBeLessThan(200 + length / 50);
  }
});

test.each([
  ['a long list', 20_000],
  ['a list of small items', 1],
])('a reply with %s comes whole, though it is written in parts', async (_, length) => {
  // 1001 rows make parts of 500, 500 and 1. For a length of 1, `repeat(0.01)` gives empty texts.
  const rows = Array.from({ length: 1001 }, (_, i) => ({ i, text: '♞'.repeat(length / 100) }));
  const reply = { rows, none: undefined, few: [1], again: rows };
  service = await startWithoutProblems({ answers: [['ask', () => reply]] });
  const [socket] = await open();
  socket.send('{"eventName":"ask","data":{}}');
  socket.send('{"eventName":"ask","data":{}}');
  for (let i = 0; i < 2; i++) {
    expect(await nextReply(socket)).toBe(JSON.stringify({ eventName: 'ask-result', data: reply }));
  }
});

test('a long message that others wait for goes out as it is', async () => {
  const text = '1. e4 e5 2. Nf3 Nc6 '.repeat(100_000);
  const waiting: ((reply: object) => void)[] = [];
  const answer: Answer = () =>
    new Promise((reply) => {
      // `push` returns the new length, so the third request releases all three replies at once.
      if (waiting.push(reply) === 3) for (const each of waiting) each({ text });
    });
  service = await startWithoutProblems({ answers: [['ask', answer]] });
  const lengths = Array.from({ length: 3 }, async () => {
    const [socket, line] = await open();
    socket.send('{"eventName":"ask","data":{}}');
    const reply = await nextReply(socket);
    expect(JSON.parse(reply).data.text === text).toBe(true);
    return line.bytesRead;
  });
  // A reply that finds another waiting is only put into the packed format, which makes it longer
  // than the text. The other two are compressed.
  expect((await Promise.all(lengths)).filter((length) => length > text.length)).toHaveLength(1);
});

test('packed messages are unpacked only when the service can read them', async () => {
  const waiting: unknown[] = [];
  const wait: Answer = () => new Promise(() => waiting.push(0));
  service = await startWithoutProblems({ answers: [['wait', wait]] });
  const [[, line], [other]] = [await open(), await open()];
  line.write(Buffer.concat(Array(250).fill(frameOf('wait'))));
  // At least 300 round trips on the other connection give the service time to go past 100 if it
  // would.
  for (let i = 0; i < 300 || waiting.length < 100; i++) {
    other.send('not json');
    await once(other, 'message');
  }
  expect(waiting.length).toBe(100);
});

test('a connection that ends with packed messages left in it closes at once, however long the others take', async () => {
  const wait = vi.fn<Answer>(() => new Promise(() => {}));
  service = await startWithoutProblems({ answers: [['wait', wait]] });
  service.fault({ on: 'cut', drop: 'before' });
  const [, line] = await open();
  // Client and service share this class in one process, so the spy sees both ends close.
  const emitted = vi.spyOn(WebSocket.prototype, 'emit');
  // 99 messages that wait, the cut as the 100th, and 50 behind it that must be dropped.
  const frames = Array(150).fill(frameOf('wait')).with(99, frameOf('cut'));
  line.write(Buffer.concat(frames));
  await expect.poll(() => emitted.mock.calls.filter(([event]) => event === 'close')).toHaveLength(2); // at both ends
  emitted.mockRestore();
  expect(wait).toHaveBeenCalledTimes(99); // what follows the cut isn't answered any more
});
