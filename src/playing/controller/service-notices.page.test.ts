/*
 * Checks when private messages and notices reach a player during a game. The tests feed stanzas or
 * events straight into the screen's XMPP object, and read the outcome from the page and from
 * `privChats`, the chats by user name. That map belongs to its module and is shared by the tests,
 * so each of them closes the dialogs it has caused.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { privChats } from '../chat/private-chats.ts';
import type { PlayingGame } from '../game/playing-game.ts';
import { TestTable } from '../test-table.ts';

test('a private message that nobody has got is not left as if it were sent', () => {
  const { playing } = new TestTable();
  const refusal = '<message type="error" from="bob@localhost"><error><recipient-unavailable/></error></message>';
  // No chat with bob was opened here before, so the error alone has to bring one up, under the
  // name in its `from`.
  playing.getXMPP().onMessage(new DOMParser().parseFromString(refusal, 'text/xml').documentElement);
  const { chat, privChatDialog } = privChats.get('bob') ?? {};
  expect(chat?.textContent).toContain("Not delivered: bob can't be reached now.");
  privChatDialog?.close();
});

/** Sends the user a private message. */
function say({ playing }: TestTable, name: string, body: string): void {
  const state = { type: 'chat', composing: false, active: false, paused: false, gone: false };
  playing.getXMPP().fire('xmppcomms:privmsg', { ...state, from: `${name}@localhost/x`, to: 'ann@localhost', body });
}

test.for([
  ['in full screen', 'ov-playing-fullscreen'],
  ['on a phone', 'ov-android'],
])('%s without distraction a player sees only the board until his game is over, if that is today', ([, place = '']) => {
  vi.useFakeTimers();
  document.body.classList.add('ov-playing-distraction-free', place);
  onTestFinished(() => {
    vi.useRealTimers();
    document.body.classList.remove('ov-playing-distraction-free', place);
  });
  const table = new TestTable();
  const room = table.sitDown();
  room.tellState();
  const sees = () => [
    table.board.getChat().checkVisibility({ visibilityProperty: true }),
    table.board.getBoardComponent().checkVisibility({ visibilityProperty: true }),
    privChats.size > 0,
  ];
  say(table, 'bob', 'Hi');
  // In the order chat, board, private messages: only the board is in sight, and bob's greeting is
  // held back.
  expect(sees()).toEqual([false, true, false]);
  const isVisible = vi.spyOn(Element.prototype, 'checkVisibility').mockReturnValue(true); // older browsers ignore its options
  room.offerDraw('white');
  isVisible.mockRestore();
  expect(document.querySelector('ov-snackbar')?.textContent).toContain('You offered a draw');
  room.game.resign('white');
  room.tellState();
  vi.advanceTimersByTime(1000);
  expect(sees()).toEqual([true, true, true]);
  privChats.get('bob')?.privChatDialog.close();
  const longGame = table.sitDown('g2');
  // No initial time and three days for each move, so this game needn't end today. Bob's message
  // then shows at once, without any timer being advanced.
  Object.assign(longGame.game.record, { initTime: 0, perMoveTime: 3 * 86_400 });
  longGame.tellState();
  say(table, 'bob', 'Hi');
  expect(sees()).toEqual([true, true, true]);
  privChats.get('bob')?.privChatDialog.close();
});

test('private messages wait until the player has time for them', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const table = new TestTable();
  table.sitDown().tellState();
  const isLow = vi.spyOn(table.playing.getActiveGame() as PlayingGame, 'isLowOnTime').mockReturnValue(true);
  say(table, 'bob', 'Hi');
  say(table, 'cid', 'Hello');
  say(table, 'eve', ''); // she is only typing
  say(table, 'bob', 'Are you there?');
  vi.advanceTimersByTime(5000);
  // The keys of an empty map add nothing, so `[[40]]` shows both that no chat has opened and that
  // the last check asked about 40.
  expect([...privChats.keys(), isLow.mock.lastCall]).toEqual([[40]]);
  isLow.mockReturnValue(false);
  vi.advanceTimersByTime(1000);
  const texts = Array.from(privChats.values(), ({ chat }) => chat.textContent);
  expect(texts).toEqual([expect.stringMatching(/Hi.*Are you there/), expect.stringContaining('Hello')]);
  // Loops over a copy, in case closing a dialog takes its chat out of the map.
  for (const { privChatDialog } of [...privChats.values()]) privChatDialog.close();
});
