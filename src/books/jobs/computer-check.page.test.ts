/*
 * Plays the service's side of a running check through a scripted socket, to see how a page that
 * did not start the check joins it.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { ComputerCheck } from './computer-check.ts';
import type { JobHost } from './job-host.ts';

test('a page that was reloaded during a check requests it again if the service restarts', async () => {
  const server = new ScriptedSocket();
  const life = new AbortController();
  onTestFinished(() => life.abort());
  const host = { socket: server.client, life: life.signal, screen: document.body, getBookId: () => 7 };
  new ComputerCheck(host as unknown as JobHost);
  const request = { bookId: 7, check_type: '2', requestId: 'check' };
  const progress = { done: 1, maxNumCheck: 3 };
  // Progress of book 8 must not make the page of book 7 ask for anything.
  server.tell('analyse-book-problems-progress', { ...progress, request: { ...request, bookId: 8 } });
  // Two reports of the same check may lead to one request only. The expected array has one entry,
  // so a second request would fail here.
  for (const done of [1, 2]) server.tell('analyse-book-problems-progress', { ...progress, done, request });
  expect(server.sent('analyse-book-problems')).toMatchObject([request]);
  server.disconnect();
  server.client.open();
  server.connect();
  // The list still holds the request from before the disconnection, so two equal entries mean one
  // repetition with the same id.
  await expect.poll(() => server.sent('analyse-book-problems')).toMatchObject([request, request]);
});
