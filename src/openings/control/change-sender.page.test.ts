import { afterEach, expect, test } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { ChangeSender } from './change-sender.ts';

const NAGS = 'ot-update-nags';

afterEach(() => localStorage.clear());

test('changes that have no answer go out again in their order, at the next connection or the next start', async () => {
  const socket = new ScriptedSocket();
  const sent = () => socket.sent(NAGS).map(({ moveId }) => moveId);
  const changes = new ChangeSender(socket.client, '7');
  const replies = [1, 2].map((moveId) => changes.sendQueuedPromise({ moveId }, NAGS));
  socket.disconnect();
  replies.push(changes.sendQueuedPromise({ moveId: 3 }, NAGS));
  expect(sent()).toEqual([1, 2]);
  socket.connect();
  expect(sent()).toEqual([1, 2, 1, 2, 3]);
  socket.answer(NAGS);
  await replies[2];

  for (const user of ['8', '7']) await new ChangeSender(socket.client, user).catchUp();
  expect(sent().slice(5)).toEqual([1, 2]);
  for (const data of socket.sent(NAGS).slice(5)) socket.tell(`${NAGS}-result`, data);
  await expect.poll(() => localStorage.getItem('ot-changes:7')).toBeNull();
});
