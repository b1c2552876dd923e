/*
 * Types into the notes of a game while a scripted socket loses the connection, reports errors or
 * delivers text from elsewhere. One test checks that loading and saving are repeated until they
 * succeed, the other that arriving notes don't double a word still being composed.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { chromiumTest, compose, endWord } from '../../foundation/page/test-browsers.ts';
import { PlayingNotes } from './playing-notes.ts';

test('notes survive a connection that is lost while they are loaded or saved, and an error of the service', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const socket = new ScriptedSocket();
  const notes = document.body.appendChild(new PlayingNotes());
  onTestFinished(() => notes.remove());
  // Both waits are needed: one while the line is down, the other to let the notes connect and ask
  // again.
  const breakLine = async () => {
    socket.disconnect();
    await vi.advanceTimersByTimeAsync(5000);
    socket.connect();
    await vi.advanceTimersByTimeAsync(8000);
  };
  notes.setWebsocket(socket.client);
  notes.setGameId('g1');
  await breakLine();
  // One request before the break, which got no answer, and one after it.
  expect(socket.sent('get-comments')).toHaveLength(2);
  socket.answer('get-comments', { comments: [{ comment: 'Plays the Dutch.' }] });
  // Moves no time forward, but lets the promises that wait for the answer run.
  await vi.advanceTimersByTimeAsync(0);
  const field = notes.querySelector('textarea') as HTMLTextAreaElement;
  expect([field.value, field.readOnly]).toEqual(['Plays the Dutch.', false]);

  field.value += ' Badly.';
  // A value set by script fires no input event, so the notes wouldn't learn of the change.
  field.dispatchEvent(new Event('input'));
  await vi.advanceTimersByTimeAsync(1000);
  await breakLine();
  expect(socket.sent('add-comment').map(({ comment }) => comment)).toEqual(Array(2).fill('Plays the Dutch. Badly.'));
  socket.answer('add-comment', { errorResult: 'systemDown' });
  await vi.advanceTimersByTimeAsync(5000);
  // Every repetition carries the same id, which marks it as the same comment rather than a further
  // one.
  expect(new Set(socket.sent('add-comment').map(({ addId }) => addId)).size).toBe(1);
  socket.answer('add-comment');
  await breakLine();
  // The first attempt, one after the break and one after the error. Once it has succeeded, a new
  // break causes no further one.
  expect(socket.sent('add-comment')).toHaveLength(3);
});

chromiumTest('a word that a keyboard composes stands once if notes of another device arrive', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }); // so that nothing is saved meanwhile
  const socket = new ScriptedSocket();
  const notes = document.body.appendChild(new PlayingNotes());
  onTestFinished(() => {
    notes.destroy();
    notes.remove();
    vi.useRealTimers();
  });
  notes.setWebsocket(socket.client);
  notes.setGameId('g1');
  // The count covers all requests since the start, so it grows by one with each call.
  const load = async (count: number, comment: string) => {
    await expect.poll(() => socket.sent('get-comments')).toHaveLength(count);
    socket.answer('get-comments', { comments: [{ comment }] });
  };
  await load(1, '');
  const field = notes.querySelector('textarea') as HTMLTextAreaElement;
  await expect.poll(() => field.readOnly).toBe(false);
  field.focus();
  await compose('the');
  // The other device's text arrives in the middle of the word and has to go before it without
  // ending the composition.
  await load(2, 'Dutch. ');
  await compose('there');
  await endWord('there');
  await load(3, 'Dutch. ');
  // Neither the unfinished "the" nor a second "Dutch. " may remain.
  await expect.poll(() => field.value).toBe('Dutch. there');
});
