/*
 * Checks which of the challenges sent from this device are sent again after a lost connection. The
 * test sends seeks, lets the service confirm, refuse or cancel some, and breaks the line while
 * others are still undecided. After the reconnection, the list of games triggers the renewal, and
 * the start times of the resent seeks tell which ones were remembered.
 */
import { expect, test, vi } from 'vitest';
import { TestTable } from '../test-table.ts';
import type { Seek } from '../xmpp/events.ts';

const MINUTES = [3, 5, 7, 8, 4000];

// `leave` hides the page and gives back the function that shows it again. A case that doesn't call
// this function keeps the user away during the reconnection.
test.each([
  ['come back with the line', () => {}, true],
  [
    'are given up when somebody has accepted one meanwhile',
    ({ playing }) => vi.spyOn(playing, 'isPlayingLive').mockReturnValue(true),
    false,
  ],
  ['are given up when their maker was elsewhere for long', (_, leave) => leave(11)(), false],
  ['are given up while he is', (_, leave) => leave(11), false],
  ['come back when he was elsewhere for a moment', (_, leave) => leave(2)(), true],
] satisfies [string, (table: TestTable, leave: (minutes: number) => () => void) => unknown, boolean][])(
  'open challenges %s',
  (_, meanwhile, isRenewed) => {
    const table = new TestTable();
    const { playing } = table;
    const xmpp = playing.getXMPP();
    const send = vi.spyOn(xmpp, 'sendSeek');
    const now = vi.spyOn(Date, 'now');
    const look = (isHidden: boolean) => {
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
      document.dispatchEvent(new Event('visibilitychange'));
    };
    const hear = (minutes: number, from = 'ann') => {
      // The 10 must equal what `sendSeek` has made of the 5, since a confirmation is matched to a
      // sent seek by its times.
      const timeControl = { start: 60 * minutes, inc: 0, max: 10 };
      const seek = { seekId: `${from}@localhost/${minutes}`, from: `${from}@localhost`, timeControl, extra: {} };
      xmpp.fire('xmppcomms:seekCreated', { seek: seek as unknown as Seek });
      return seek as unknown as Seek;
    };
    xmpp.fire('xmppcomms:connected');
    playing.sendSeek({ init_time: 60, extra: '{"rematch":true}' });
    // Sent before the others, because a refusal is taken to concern the oldest unconfirmed seek.
    // The rematch above isn't remembered and so doesn't count.
    playing.sendSeek({ init_time: 12 });
    for (const minutes of MINUTES) playing.sendSeek({ init_time: 60 * minutes, max_time: 5 }); // `sendSeek` makes it 10
    xmpp.fire('xmppcomms:badSeek', { reason: 'invalid initTime' }); // the seek with 12 seconds
    hear(9, 'bob');
    const seeks = MINUTES.map((minutes) => hear(minutes));
    hear(10); // created on another device
    xmpp.fire('xmppcomms:seekCancelled', { seekId: 'ann@localhost/3', reason: '', username: 'ann' });
    // This is the seek of 8 minutes. It stays known as withdrawn, so it isn't sent again although
    // no cancellation was confirmed.
    playing.cancelSeek(seeks[3] as Seek); // the connection is lost before the service gets this
    playing.sendSeek({ init_time: 11 }); // and before it confirms this one
    meanwhile(table, (minutes) => {
      look(true);
      now.mockReturnValue(Date.now() + minutes * 60_000);
      return () => look(false);
    });
    send.mockClear();
    xmpp.fire('xmppcomms:connected');
    expect(send).not.toHaveBeenCalled();
    for (let i = 0; i < 2; i++) xmpp.fire('xmppcomms:ourGameState', { games: [], isReply: true });
    // 300 and 420 are the seeks of 5 and 7 minutes, and 11 is the unconfirmed one. The second list
    // adds nothing, as the first has used up the reconnection.
    expect(send.mock.calls.map(([{ init_time }]) => init_time)).toEqual(isRenewed ? [300, 420, 11] : []);
  },
);
