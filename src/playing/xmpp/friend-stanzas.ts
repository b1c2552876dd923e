/*
 * Keeps the user's friends and blocked users in step with the server, by sending requests and
 * turning replies, pushes and presence into `xmppcomms:` events. The methods share the block list
 * and two flags about the roster through the closure of `friendStanzas`. Roster pushes are heard
 * only after a first reply to `getFriends`, and on a new connection `forgetRoster` has to run
 * before it. Changes to the block list show locally at once, and a full list from the server
 * replaces them.
 */
import { Logger } from '../../foundation/logger.ts';
import { DAY } from '../../foundation/time/units.ts';
import { parseAddress, SERVER } from './addresses.ts';
import type { Friend } from './events.ts';
import { ROSTER } from './namespaces.ts';
import type { ServiceAccess } from './service-access.ts';
import { type Attributes, type Content, find, findAll, read } from './stanza.ts';

const log = new Logger('xmpp');

/** The user's friends and blocked users. */
export function friendStanzas(service: ServiceAccess) {
  // Each name is both key and value. Events and `getCurrentBlockList` hand out this very map, so
  // it is emptied and refilled but not exchanged for another.
  const blockList = new Map<string, string>();
  let hasFriends = false;
  let hearsRoster = false;
  // A function, so that each request asks anew which way of keeping friends is in use.
  const rosterKeeper = () => ({ jid: service.isNewFriendsApi() ? service.senders.domain : undefined });
  const changeRoster = (contact: Attributes & { jid: string }, type: 'subscribe' | 'unsubscribe'): void => {
    const query = { name: 'query', attributes: { xmlns: ROSTER }, children: [item(contact)] };
    // The presence waits for the reply to the roster change, so the contact hears of it only after
    // the server has.
    const onResult = () => service.send('presence', { to: contact.jid, type });
    service.ask(rosterKeeper(), 'set', query, { isRepeated: true, onResult });
  };
  // Takes the bare name and adds the playing server, whatever domain the address had that it came
  // from.
  const changeBlockList = (node: string, change: 'block' | 'unblock'): void => {
    const content = { name: change, children: [item({ jid: `${node}@${SERVER}` })] };
    service.ask('blocklist', 'set', content, { isRepeated: true, keptFor: 30 * DAY });
  };

  const friends = {
    getFriends(): void {
      const onResult = (reply: Element) => {
        const list = findAll(reply, 'item').map(readFriend);
        // An empty list is news if the last friend was removed on another device.
        if (list.length > 0 || hasFriends) service.fire('xmppcomms:friends', { friends: list });
        // Set only after the check above, which needs the old value. After a reply with two
        // friends, an empty one still fires once; the next empty one stays silent.
        hasFriends = list.length > 0;
        // Once for each connection, since a second listener would handle each push again.
        if (!hearsRoster) service.listen('iq', friends._onRosterChange, ROSTER);
        hearsRoster = true;
      };
      service.ask(rosterKeeper(), 'get', { name: 'query', attributes: { xmlns: ROSTER } }, { onResult });
    },

    addFriend: (jid: string, name: string) => changeRoster({ jid, name }, 'subscribe'),
    removeFriend: (jid: string) => changeRoster({ jid, subscription: 'remove' }, 'unsubscribe'),

    rejectFriendRequest: (jid: string) => service.send('presence', { to: jid, type: 'unsubscribed' }),
    acceptFriendRequest: (jid: string) => service.send('presence', { to: jid, type: 'subscribed' }),

    /** Makes the next `getFriends` listen for changes of the roster again. Needed for each new connection. */
    forgetRoster(): void {
      hearsRoster = false;
    },

    _onRosterChange(push: Element): void {
      const from = push.getAttribute('from');
      // A push from a sender that doesn't keep the roster is dropped without an answer.
      if (!service.senders.keepsRoster(from, service.username, service.isNewFriendsApi())) return;
      service.answer(push, rosterKeeper().jid);
      for (const change of findAll(push, 'item')) {
        // `readFriend` also sets `online` and `away` to false, but a roster change says nothing
        // about presence, so these are left out.
        const { jid, ask, subscription, name } = readFriend(change);
        service.fire('xmppcomms:rosterChange', { jid, ask, subscription, name });
      }
    },

    _onPresence(presence: Element): void {
      const from = presence.getAttribute('from') ?? '';
      if (service.senders.isAtRooms(from)) return;
      const type = presence.getAttribute('type');
      const show = find(presence, 'show');
      const awayType = show?.textContent ?? '';
      // The server's status component and the user's own address both count as an echo. Such a
      // presence makes nobody online unless it has a type or a `show` element that says so.
      const isOwnEcho = from === service.senders.component('status') || from === presence.getAttribute('to');
      if (type === 'subscribe') service.fire('xmppcomms:friendRequest', { from });
      else if (type === 'unsubscribed') service.fire('xmppcomms:friendCancelled', { from });
      else if (type === 'error') log.warn(`presence refused by ${from}`);
      else if (type === 'unavailable') service.fire('xmppcomms:friendOffline', { from });
      else if (type !== 'available' && awayType !== '' && awayType !== 'chat') {
        service.fire('xmppcomms:friendAway', { from, awayType });
      } else if (type === 'available' || show || !isOwnEcho) service.fire('xmppcomms:friendOnline', { from });
    },

    blockName: (name: string): void => friends.blockJid(`${name}@${SERVER}`),
    unblockName: (name: string): void => friends.unblockJid(`${name}@${SERVER}`),

    blockJid(jid: string): void {
      const { node } = parseAddress(jid);
      // Changes the map before the server has replied, and fires no event.
      blockList.set(node, node);
      changeBlockList(node, 'block');
    },

    unblockJid(jid: string): void {
      const { node } = parseAddress(jid);
      blockList.delete(node);
      changeBlockList(node, 'unblock');
    },

    getBlocklist(): void {
      const onResult = (reply: Element) => friends.onBlocklist(reply);
      service.ask('blocklist', 'get', { name: 'blocklist' }, { onResult });
    },

    /** Reads the whole list, from a reply or after a change on another device. */
    onBlocklist(stanza: Element): void {
      const names = findAll(stanza, 'item').map((blocked) => parseAddress(blocked.getAttribute('jid')).node);
      blockList.clear();
      for (const name of names) blockList.set(name, name);
      service.fire('xmppcomms:blockList', { blockList });
    },

    /** The names of the blocked users. */
    getCurrentBlockList(): ReadonlyMap<string, string> {
      return blockList;
    },
  };
  return friends;
}

const item = (attributes: Attributes): Content => ({ name: 'item', attributes });

/**
 * A friend without a name goes by the address. Presence isn't part of the roster, so everyone
 * starts as offline until `_onPresence` reports otherwise.
 */
function readFriend(element: Element): Friend {
  const jid = element.getAttribute('jid') ?? '';
  return {
    jid,
    name: read(element, 'name') ?? jid,
    subscription: element.getAttribute('subscription'),
    ask: element.getAttribute('ask'),
    away: false,
    awayType: undefined,
    online: false,
  };
}
