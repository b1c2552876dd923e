/*
 * Plays challenges into a `TestTable` and checks what the player gets to see, hear or have
 * declined. Most tests replace `evalSeekFormula` by a fixed answer, so that only the handling
 * after it counts; the tests of the formula itself watch `cancelSeek` instead. Challenges enter
 * either as ready events through `challenge` or as XML through `hear`, which also covers the
 * parsing. The results are read from the notification panels in the document, the snackbar or the
 * spies.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { preferences } from '../../shell/preferences/preferences.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { TestTable } from '../test-table.ts';
import type { Seek } from '../xmpp/events.ts';

/**
 * The number serves both as the end of the id and as the minutes on the clock: 7 from bob gives
 * `bob@localhost/7` with 420 seconds. Repeating a name and number therefore repeats the same
 * challenge.
 */
function challenge({ playing }: TestTable, name: string, number: number): void {
  const terms = { timeControl: { start: 60 * number, inc: 0, max: 0 }, extra: {} };
  const seek = { ...terms, seekId: `${name}@localhost/${number}`, from: `${name}@localhost` } as unknown as Seek;
  playing.getXMPP().fire('xmppcomms:directSeekCreated', { seek });
}

/** What the service sends about challenges. */
function hear({ playing }: TestTable, content: string): void {
  playing
    .getXMPP()
    .onSeekMessage(new DOMParser().parseFromString(`<message>${content}</message>`, 'text/xml').documentElement);
}

test('no stranger gets past the formula by calling his challenge a rematch', () => {
  const table = new TestTable();
  const { playing } = table;
  const refuse = vi.spyOn(playing, 'cancelSeek').mockReturnValue();
  // The formula rejects everyone here, so a challenge that isn't declined must have been exempted
  // from it.
  vi.spyOn(playing, 'evalSeekFormula').mockReturnValue(false);
  const ask = (name: string, more = '') => {
    const address = `${name}@localhost`;
    hear(table, `<seek seek_id="${address}/${name}" from="${address}" direct="ann" extra='{"rematch":true}' ${more}/>`);
    return refuse.mock.calls.length;
  };
  // The counts add up over both calls. Bob's challenge, marked as from the last opponent, causes
  // no refusal, so the count stays 0; eve's has only the rematch mark and raises it to 1.
  expect([ask('bob', 'last_opponent="True"'), ask('eve')]).toEqual([0, 1]);
});

test.each<[when: string, tell: (table: TestTable, formula: string) => void]>([
  [
    'was changed on another device',
    (_, preferenceValue) => {
      const change = { preferenceName: 'new_seek_formula', preferenceValue, requiresReload: false };
      preferences.fire('preferenceChanged', change);
    },
  ],
  ['was changed while this one was offline', (table, formula) => hear(table, `<formula>${formula}</formula>`)],
])('challenges are declined by the formula of now, also when it %s', (_, tell) => {
  const table = new TestTable();
  const refuse = vi.spyOn(table.playing, 'cancelSeek').mockReturnValue();
  const isDeclined = (number: number) => {
    // Without this, a refusal from an earlier round would count for the later ones.
    refuse.mockClear();
    challenge(table, 'bob', number);
    return refuse.mock.calls.length > 0;
  };
  const formulas = ['', 'time == 7', ''];
  // The challenges have 1, 2 and 3 minutes, so the formula that demands a time of 7 declines the
  // second. The third passes only if that formula has really been replaced. Each formula must be
  // told before its challenge arrives.
  const declined = formulas.map((formula, i) => {
    tell(table, formula);
    return isDeclined(i + 1);
  });
  expect(declined).toEqual([false, true, false]);
});

test('a crowd of challenges shows one at a time, and its challenger is silenced by one tap', async () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  // Names the challengers on visible panels only, since waiting or closed ones may still be in the
  // document.
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('notify-panel')]
      .filter((panel) => panel.checkVisibility())
      .map((panel) => panel.querySelector('.ov-playing-username')?.textContent);
  for (const number of [1, 2, 3]) challenge(table, 'eve', number);
  challenge(table, 'bob', 4);
  expect(shown()).toEqual(['eve']);
  const buttons = [...document.querySelectorAll('notify-panel ov-button')];
  const ignore = buttons.find((button) => button.textContent?.includes('Ignore All'));
  ignore?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  // Bob's turn comes only if the one tap has dealt with all three of eve's challenges. The check
  // polls, because the next panel needn't be visible at once.
  await expect.poll(shown).toEqual(['bob']);
});

test('a challenge that still stands after its notification was closed comes back at once, in silence', () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  const bleep = vi.spyOn(table.playing, 'playSeekSound');
  challenge(table, 'bob', 1);
  document.querySelector('.ov-notify-close')?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  // The same id again, so this is the old challenge and not a new one: one open panel, but no
  // second sound.
  challenge(table, 'bob', 1);
  expect(document.querySelectorAll('notify-panel:not(.ov-notify-hide)')).toHaveLength(1);
  expect(bleep).toHaveBeenCalledOnce();
});

test('the tap that closes a notification goes no further: the field of the chat below would bring up the keyboard', () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  challenge(table, 'bob', 1);
  const button = document.querySelector('.ov-notify-close');
  // The tap falls between the press and the release, so the panel is already closing when the
  // browser's own mouse events follow. Those would land on whatever lies beneath it.
  button?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  button?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  button?.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  // It must be cancelable, or `defaultPrevented` would stay false whatever the listeners do.
  const press = new MouseEvent('mousedown', { detail: 1, bubbles: true, cancelable: true });
  document.body.dispatchEvent(press);
  expect(press.defaultPrevented).toBe(true);
});

test('whoever looks at another view learns who challenges him', () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  const told = vi.spyOn(snackbar, 'showSnackBar').mockReturnValue();
  // The snackbar is shared by the whole page, so a spy left on it would reach into the tests that
  // follow.
  onTestFinished(() => void told.mockRestore());
  challenge(table, 'bob', 1);
  // Hiding the element stands for a switch to another view. Bob came before that, so only eve is
  // told by the snackbar.
  (document.querySelector('ov-notify') as HTMLElement).style.display = 'none';
  challenge(table, 'eve', 2);
  expect(told.mock.calls.map(([text]) => text)).toEqual(['eve challenges you to a game']);
});

test('whoever sends a challenge into a dead line is told, until the line is back', () => {
  const { playing } = new TestTable();
  vi.spyOn(playing, 'isConnected').mockReturnValue(false);
  const isTold = () => snackbar.matches('.ov-snackbar--open');
  playing.getXMPP().fire('xmppcomms:requestLost');
  expect(isTold()).toBe(true);
  // `isConnected` still answers false here, so it is the event that takes the notice away.
  playing.getXMPP().fire('xmppcomms:connected');
  expect(isTold()).toBe(false);
});

test('a challenge that ended while the line was broken is gone when it is back', () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  for (const name of ['bob', 'eve']) challenge(table, name, 1);
  // Both panels are in doubt from here on. Eve's challenge is announced again under the same id
  // and stays, as a single panel; bob's isn't and goes.
  table.playing.getXMPP().fire('xmppcomms:connected');
  challenge(table, 'eve', 1); // still stands
  const names = [...document.querySelectorAll('notify-panel .ov-playing-username')];
  expect(names.map(({ textContent }) => textContent)).toEqual(['eve']);
});

test('challenges give way to a new live game, but wait while the player looks at a game of days', () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  challenge(table, 'bob', 1);
  // Takes the time in seconds: 259,200 are three days and 300 are five minutes. Both calls look at
  // the same challenge from bob, so the long game must come first; the live one removes the panel.
  const waits = (initTime: number) => {
    const room = table.sitDown(`g${initTime}`);
    room.game.record.initTime = initTime;
    room.tellState();
    return document.querySelector('notify-panel') !== null;
  };
  expect([waits(259_200), waits(300)]).toEqual([true, false]);
});
