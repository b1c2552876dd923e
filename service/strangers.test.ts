/*
 * Checks the whole set of messages against one owner's private data, first for leaks and changes,
 * then for values that could break a handler. The owner stores things marked "Secret" and takes a
 * look at them, another user or a guest sends all messages that the service lists, and a second
 * look must equal the first. Because the names come from the service itself, a new message is
 * covered without a change here.
 */
import { once } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { WebSocketClient } from '../src/foundation/net/socket.ts';
import { type Service, startService } from './server.ts';
import { connect } from './test-client.ts';

const FEN = 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1';
const PROBLEM = '[White "Secret"]\n[SetUp "1"]\n[FEN "6k1/5ppp/8/8/8/8/8/R6K w - - 0 1"]\n\n1. Ra8# *';

let service: Service;
let owner: WebSocketClient;

beforeEach(async () => {
  service = await startService();
  owner = await connect(service, 'owner');
});

afterEach(async () => {
  owner.close();
  await service.close();
});

const ask = (eventName: string, data: object = {}) => owner.sendPromise<Record<string, unknown>>(data, eventName);

/** Creates one of everything that belongs to its owner alone. Returns all fields by which a message could name these. */
async function keepSecrets(): Promise<object> {
  // The stored texts carry the same word, so one search through the replies finds a leak of
  // whichever kind.
  const { docId: bookId } = await ask('create-book', { title: 'Secret', book_type: 'tactics', pgn: PROBLEM });
  await ask('import-book-problems', { bookId });
  const { repertoireId } = await ask('ot-create-repertoire', { name: 'Secret', colour: 'w' });
  const { move_id: moveId } = await ask('ot-add-move', { repertoireId, fen: FEN, lalg: 'e2e4' });
  const about = { targetType: 0, targetId: 1 };
  await ask('add-comment', { ...about, comment: 'Secret', isPrivate: true });
  await ask('create-custom-tag', { tagName: 'Secret', tagDesc: 'Secret', tagType: 0 });
  // The id of the tag is read back from the list, because the other fields need it below.
  const [tag] = (await ask('get-custom-tags', { tagType: 0 })).tags as { category_id: number }[];
  await ask('set-seek-favourites', { favourites: { version: 2, favourites: ['Secret'] } });
  const setting = { preferenceName: 'new_seek_formula', preferenceValue: 'Secret' };
  // The reply to this message has a name of its own, so it is given here.
  await owner.sendPromise(setting, 'set-preference', 'preference-changed');
  const person = { userId: 1, username: 'owner', students: [1, 2], parentUsername: 'owner' };
  // The same id goes under several field names, so that a message finds it under the one that it
  // reads.
  const book = { bookId, docId: bookId, contentId: bookId, cid: bookId, problemSetId: bookId };
  const opening = { repertoireId, rid: repertoireId, moveId, moveIds: [moveId], fen: FEN, lalg: 'e2e4' };
  const notes = { ...about, commentId: 1, editId: 1, tagId: tag?.category_id, tagIds: [tag?.category_id], tagType: 0 };
  const texts = { comment: 'x', name: 'x', newName: 'x', title: 'x', tagName: 'x' };
  const change = { ...setting, preferenceValue: 'x', nameValues: [{ name: setting.preferenceName, value: 'x' }] };
  return {
    ...person,
    ...book,
    ...opening,
    ...notes,
    ...texts,
    ...change,
    commentThreshold: -99,
    count: 100,
    problemId: -1,
  };
}

/**
 * These only read, so looking twice does not itself alter what is compared.
 */
const OWN = [
  ...['get-preferences', 'get-custom-tags', 'get-our-books', 'get-seek-favourites', 'get-student-list'],
  ...['ot-get-repertoire-containers', 'read-book-from-id', 'get-comments'],
];

/** Asks as the owner for everything that belongs to them. */
const look = (names: object) => Promise.all(OWN.map((name) => ask(name, names)));

/** Sends every message that the service knows, with the same data. Returns all replies as one text. */
async function sendAll(username: string | undefined, data: object): Promise<string> {
  // Without a user name the cookie is empty, and the socket is that of a guest.
  const headers = { cookie: username ? (await service.signIn(username)).cookie : '' };
  const socket = new WebSocket(`${service.url.replace('http', 'ws')}/ws/`, { headers });
  let heard = '';
  socket.on('message', (frame) => {
    heard += frame;
  });
  await once(socket, 'open');
  // Nothing waits for single replies here; what arrives is gathered in one text.
  for (const eventName of service.messages) socket.send(JSON.stringify({ eventName, data }));
  // Sent last, so that its reply, "the end-result", can end the wait.
  socket.send('{"eventName":"the end","data":{}}');
  await expect.poll(() => heard.includes('the end-result')).toBe(true);
  socket.close();
  return heard;
}

test('no message shows or changes what belongs to somebody else', async () => {
  const names = await keepSecrets();
  const before = await look(names);
  // Without this check, the test would also pass if nothing had been stored or shown to the owner.
  expect(JSON.stringify(before).match(/Secret/g)?.length).toBeGreaterThan(6);
  for (const stranger of ['stranger', undefined]) {
    expect(await sendAll(stranger, names)).not.toContain('Secret');
  }
  expect(await look(names)).toEqual(before);
});

test('no message stops the service, whatever it holds', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const names = await keepSecrets();
  const before = await look(names);
  // One value at a time fills all fields. The last one cannot be turned into text or a number: its
  // toString is no function, so a conversion throws.
  for (const value of [null, -1, 0.5, 1e308, '__proto__', {}, [null], { toString: 1 }]) {
    const data = Object.fromEntries(Object.keys(names).map((name) => [name, value]));
    await sendAll('stranger', data);
  }
  // An equal answer shows both that the service still runs and that the data are unchanged.
  expect(await look(names)).toEqual(before);
  vi.restoreAllMocks();
});
