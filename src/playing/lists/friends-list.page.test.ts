/*
 * Checks that the list keeps up with what the service tells of friends, their connections and
 * their requests. Each test opens a list on an event aggregator of its own, fires events on it one
 * after the other and polls what the page shows. Friends are read from the rows of the list, but
 * open requests from dialogs anywhere in the document.
 */
import './friends-list.ts';
import { expect, test } from 'vitest';
import '../../styles/app.css';
import { EventAggregator } from '../../foundation/events.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import type { Playing } from '../playing.ts';
import type { Friend, XmppEvents } from '../xmpp/events.ts';
import type { PlayingFriendsList } from './friends-list.ts';

const friend = (name: string, subscription: string, ask: string | null = null): Friend => ({
  ...{ jid: `${name}@localhost`, name, subscription, ask },
  ...{ online: false, away: false, awayType: undefined },
});

/** Opens a list that gets its friends from `xmpp`. Returns a function that reads its rows. */
function openList(xmpp: object) {
  fill(document.body, trusted('<main class="ov-main"><playing-friends-list></playing-friends-list></main>'));
  const list = document.querySelector('playing-friends-list') as PlayingFriendsList;
  list.setPlaying({ getXMPP: () => xmpp } as unknown as Playing);
  // Joins the text of a row without its spaces and the label Remove, so that the row of eve, when
  // she is away, reads eveAway.
  return () => [...list.querySelectorAll('.ov-dt-row')].map((row) => row.textContent?.replace(/\s|Remove/g, ''));
}

test('after a lost connection the list knows who has agreed meanwhile, and who is no friend any more', async () => {
  const service = new EventAggregator<XmppEvents>();
  const rows = openList(service);
  // A subscription of none with the ask subscribe has to show as Pending. With eve it is both, so
  // her away event below counts.
  service.fire('xmppcomms:friends', { friends: [friend('bob', 'none', 'subscribe'), friend('eve', 'both')] });
  service.fire('xmppcomms:friendAway', { from: 'eve@localhost/phone', awayType: 'away' });
  await expect.poll(rows).toEqual(['eveAway', 'bobPending']);
  service.fire('xmppcomms:disconnected');
  // The new list replaces what was known before: bob has become a friend, and eve, with none and
  // no open ask, has to lose her row.
  service.fire('xmppcomms:friends', { friends: [friend('bob', 'both'), friend('eve', 'none')] });
  service.fire('xmppcomms:friendOnline', { from: 'bob@localhost/phone' });
  await expect.poll(rows).toEqual(['bobOnlineChallenge']);
});

test('a friend is there as long as he has a connection, and away when he is so on each', async () => {
  const service = new EventAggregator<XmppEvents>();
  const rows = openList(service);
  const hear = async (event: 'Online' | 'Away' | 'Offline', device: string, status: string) => {
    service.fire(`xmppcomms:friend${event}`, { from: `bob@localhost/${device}`, awayType: 'away' });
    await expect.poll(rows).toEqual([`bob${status}`]);
  };
  // The devices in turn: wifi is online; the tablet is away, but wifi outweighs it; mobile comes
  // online; wifi goes, but mobile still counts; mobile goes, which leaves only the tablet that is
  // away; the tablet goes, and nothing is left.
  service.fire('xmppcomms:friends', { friends: [friend('bob', 'both')] });
  await hear('Online', 'wifi', 'OnlineChallenge');
  await hear('Away', 'tablet', 'OnlineChallenge');
  await hear('Online', 'mobile', 'OnlineChallenge');
  await hear('Offline', 'wifi', 'OnlineChallenge');
  await hear('Offline', 'mobile', 'Away');
  await hear('Offline', 'tablet', 'Offline');
});

test('a request that was answered on another device, or withdrawn, is no question any more', async () => {
  const service = new EventAggregator<XmppEvents>();
  // Object.assign returns the service itself, so the list listens to the same object on which the
  // events below are fired.
  openList(Object.assign(service, { getChatPermanentlyDisabled: () => false }));
  for (const name of ['mal', 'bob', 'eve']) service.fire('xmppcomms:friendRequest', { from: `${name}@localhost` });
  service.fire('xmppcomms:friendCancelled', { from: 'mal@localhost' });
  const names = () =>
    [...document.querySelectorAll('ov-dialog')].map((dialog) => /From: \w+/.exec(dialog.textContent)?.[0]);
  await expect.poll(names).toEqual(['From: bob', 'From: eve']);
  // A request can end in two ways: bob's with a roster entry that says both, eve's with a
  // cancellation. Either has to close its dialog.
  service.fire('xmppcomms:rosterChange', { jid: 'bob@localhost', name: 'bob', subscription: 'both', ask: null });
  service.fire('xmppcomms:friendCancelled', { from: 'eve@localhost' });
  await expect.poll(names).toEqual([]);
  // Opens a dialog again, so that the lost connection has one to close.
  service.fire('xmppcomms:friendRequest', { from: 'tal@localhost' });
  await expect.poll(names).toEqual(['From: tal']);
  service.fire('xmppcomms:disconnected'); // what happens meanwhile is never reported
  await expect.poll(names).toEqual([]);
});
