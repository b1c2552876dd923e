/*
 * Checks which open challenges are sent again after the line was broken, and at what moment. The
 * test creates a mix of seeks, lets something happen meanwhile, reconnects, and then delivers the
 * list of games that the renewal waits for. The clock and the visibility of the page are mocked to
 * act out an absence.
 */
import { expect, test, vi } from 'vitest';
import { TestTable } from '../test-table.ts';
import type { Seek } from '../xmpp/events.ts';

const TERMS = { rated: false, colour: 0, seek_pos: null, direct: null, min_rating: 1200, max_rating: 3500, extra: {} };

function seekOf(name: string, minutes: number, more = {}): Seek {
  const timeControl = { start: 60 * minutes, inc: 0, max: 0 };
  return { ...TERMS, timeControl, seekId: `${name}@localhost/${minutes}`, from: `${name}@localhost`, ...more } as Seek;
}

test.each([
  ['comes back with the line', () => {}, 1],
  [
    'is given up when somebody has accepted one meanwhile',
    ({ playing }) => vi.spyOn(playing, 'isPlayingLive').mockReturnValue(true),
    0,
  ],
  ['is given up when its maker was elsewhere for long', (_, leave) => leave(11), 0],
  ['comes back when he was elsewhere for a moment', (_, leave) => leave(2), 1],
] satisfies [string, (table: TestTable, leave: (minutes: number) => void) => unknown, number][])(
  'an open challenge %s',
  (_, meanwhile, count) => {
    const table = new TestTable();
    const { playing } = table;
    const xmpp = playing.getXMPP();
    const sent = vi.spyOn(xmpp, 'sendSeek').mockReturnValue();
    const now = vi.spyOn(Date, 'now');
    const look = (isHidden: boolean) => {
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
      document.dispatchEvent(new Event('visibilitychange'));
    };
    // Only the 5 minutes of ann should survive: 3 is cancelled below, 7 belongs to bob, 9 is a
    // rematch, and 4000 minutes make a correspondence game.
    const seeks = [
      seekOf('ann', 3),
      seekOf('ann', 5),
      seekOf('bob', 7),
      seekOf('ann', 9, { extra: { rematch: true } }),
      seekOf('ann', 4000),
    ];
    xmpp.fire('xmppcomms:connected');
    for (const seek of seeks) xmpp.fire('xmppcomms:seekCreated', { seek });
    xmpp.fire('xmppcomms:seekCancelled', { seekId: 'ann@localhost/3', reason: '', username: 'ann' });
    meanwhile(table, (minutes) => {
      look(true);
      // The clock moves between hiding and showing, so the absence lasts exactly these minutes: 11
      // exceed the limit of 10, 2 don't.
      now.mockReturnValue(Date.now() + minutes * 60_000);
      look(false);
    });
    // The second `connected` counts as a reconnection. Nothing may be sent yet, as an accepted
    // challenge would show only in the games that follow.
    xmpp.fire('xmppcomms:connected');
    expect(sent).not.toHaveBeenCalled();
    xmpp.fire('xmppcomms:ourGameState', { games: [], isReply: true });
    // The second list must not send the challenge once more.
    xmpp.fire('xmppcomms:ourGameState', { games: [], isReply: true });
    const renewed = { rated: 'False', colour: 'White', init_time: 300, per_move_time: 0, rating_min: 1200 };
    expect(sent.mock.calls).toEqual(Array(count).fill([renewed]));
  },
);
