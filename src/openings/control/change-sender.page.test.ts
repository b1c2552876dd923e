/*
 * Plays lost connections, restarts and several open pages against `ChangeSender`, with a scripted
 * socket in place of the service. A new sender for the same user stands for a restart or another
 * page: it shares nothing with the older one but what the browser has stored. Storage is emptied
 * after each test, because leftovers would be sent again in the next one.
 */
import { afterEach, expect, test } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { Database } from '../../foundation/storage/database.ts';
import { ChangeSender } from './change-sender.ts';
import { ChangeStore } from './change-store.ts';

const NAGS = 'ot-update-nags';
const IMPORT = 'ot-add-positions';
const kept = () => Object.keys(localStorage).filter((key) => key.startsWith('ot-changes:7'));
const nags = (moveId: number) => ({ moveId, nags: [] });

afterEach(() => localStorage.clear());

test('changes that have no answer go out again in their order, at the next connection or the next start', async () => {
  const socket = new ScriptedSocket();
  const sent = () => socket.sent(NAGS).map(({ moveId }) => moveId);
  const changes = new ChangeSender(socket.client, '7');
  const replies = [1, 2].map((moveId) => changes.send(NAGS, nags(moveId)));
  socket.disconnect();
  replies.push(changes.send(NAGS, nags(3)));
  // Change 3 was made offline, so it is only stored for now.
  expect(sent()).toEqual([1, 2]);
  socket.connect();
  expect(sent()).toEqual([1, 2, 1, 2, 3]);
  socket.answer(NAGS);
  await replies[2];

  // User 8 must not send what user 7 has left. Change 3 has its answer, so only 1 and 2 go out
  // again.
  for (const user of ['8', '7']) await new ChangeSender(socket.client, user).catchUp();
  expect(sent().slice(5)).toEqual([1, 2]);
  for (const { data } of socket.messages.slice(-2)) socket.tell(`${NAGS}-result`, data as object);
  await expect.poll(kept).toEqual([]);
});

test('no page loses changes that another one still makes after their list was taken over, nor are any there twice', async () => {
  const socket = new ScriptedSocket();
  socket.disconnect();
  const [first, second] = [1, 2].map(() => new ChangeSender(socket.client, '7')) as [ChangeSender, ChangeSender];
  void first.send(NAGS, nags(1));
  void second.catchUp();
  // `first` writes again after `second` has begun to take over its list.
  void first.send(NAGS, nags(2));
  await new Promise((read) => setTimeout(read));
  void second.send(NAGS, nags(3));
  // Reads as a further start would. The ids are sorted because only completeness counts here, not
  // the order between pages.
  const left = (await new ChangeStore('7').read()) ?? [];
  expect(left.map(({ data }) => data.moveId).sort()).toEqual([1, 2, 3]);
});

test.each([
  ['many positions', 600, 1],
  ['a long comment', 1, 300_000],
])('an import with %s outlasts the app, and leaves room for settings', async (_, count, length) => {
  const large = {
    ...{ repertoireId: 1, isPrivate: true },
    positions: Array.from({ length: count }, (_, i) => ({ position: `${i}`, moves: [] })),
    comments: [{ move: null, fen: '0', preMove: false, comment: 'a'.repeat(length) }],
  };
  const socket = new ScriptedSocket();
  void new ChangeSender(socket.client, '7').send(IMPORT, large);
  // The import itself must lie elsewhere, with just a short entry in `localStorage`, whose space
  // is limited.
  expect(localStorage.getItem(kept()[0] as string)?.length).toBeLessThan(100);
  await new Database('ot-imports').get(''); // comes after what was written before
  await new ChangeSender(socket.client, '7').catchUp();
  const sent = { ...large, containerName: null };
  // Sent once by each sender, and the second copy, read back from storage, must equal the first.
  expect(socket.sent(IMPORT)).toEqual([sent, sent]);
  socket.answer(IMPORT);
  await expect.poll(kept).toEqual([]);
});
