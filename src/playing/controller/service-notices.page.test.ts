import { expect, onTestFinished, test, vi } from 'vitest';
import { privChats } from '../chat/private-chats.ts';
import type { PlayingGame } from '../game/playing-game.ts';
import { TestTable } from '../test-table.ts';

test('a private message that nobody has got is not left as if it were sent', () => {
  const { playing } = new TestTable();
  const refusal = '<message type="error" from="bob@localhost"><error><recipient-unavailable/></error></message>';
  playing.getXMPP().onMessage(new DOMParser().parseFromString(refusal, 'text/xml').documentElement);
  const { chat, privChatDialog } = privChats.get('bob') ?? {};
  expect(chat?.textContent).toContain("Not delivered: bob can't be reached now.");
  privChatDialog?.close();
});

test('private messages wait until the player has time for them', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const table = new TestTable();
  table.sitDown().tellState();
  const isLow = vi.spyOn(table.playing.getActiveGame() as PlayingGame, 'isLowOnTime').mockReturnValue(true);
  const state = { type: 'chat', composing: false, active: false, paused: false, gone: false };
  const say = (name: string, body: string) =>
    table.playing
      .getXMPP()
      .fire('xmppcomms:privmsg', { ...state, from: `${name}@localhost/x`, to: 'ann@localhost', body });
  say('bob', 'Hi');
  say('cid', 'Hello');
  say('bob', 'Are you there?');
  vi.advanceTimersByTime(5000);
  expect([...privChats.keys(), isLow.mock.lastCall]).toEqual([[40]]);
  isLow.mockReturnValue(false);
  vi.advanceTimersByTime(1000);
  const texts = Array.from(privChats.values(), ({ chat }) => chat.textContent);
  expect(texts).toEqual([expect.stringMatching(/Hi.*Are you there/), expect.stringContaining('Hello')]);
  for (const { privChatDialog } of [...privChats.values()]) privChatDialog.close();
});
