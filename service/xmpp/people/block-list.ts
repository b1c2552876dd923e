/*
 * Keeps a list of blocked addresses for each owner in the store, answers the stanzas that read or
 * change it, and tells others whether one player blocks another. Owners and blocked players both
 * pass through userAddress, so that lookups and changes compare the same form. A change is checked
 * as a whole, then stored, then sent to the owner's other devices, and reported to `changed` last.
 */
import { parseAddress } from '../../../src/playing/xmpp/addresses.ts';
import { findAll, read } from '../../../src/playing/xmpp/stanza.ts';
import type { Store } from '../../storage/store.ts';
import { untracked } from '../../storage/tracking.ts';
import { addresses, type Blocks, type Caller, type Department, Refusal, userAddress } from '../switchboard.ts';
import { xml } from '../xml.ts';
import { isGuestName } from './player-names.ts';

/** More than anybody is bothered by. */
const MAX_BLOCKED = 1000;
const MAX_NAME_LENGTH = 100;

/**
 * Stores whom each user has blocked, and tells the user's other devices. `guests` are the names of those who may come
 * back: the lists of all others are deleted. `changed` is called with a user and whom they have just blocked or unblocked.
 */
export function blockList(
  store: Store,
  guests: readonly string[],
  devicesOf: (owner: string) => Caller[],
  changed: (owner: string, other: string, isBlocked: boolean) => void,
): Department & { blocks: Blocks; deleteOf(owner: string): void } {
  const lists = store.records<string[]>('block-lists');
  const present = new Set(guests.map(userAddress));
  for (const owner of Object.keys(lists)) if (isGuestName(owner) && !present.has(owner)) delete lists[owner];
  const element = (jids: readonly string[] = []) => xml('blocklist', {}, ...jids.map((jid) => xml('item', { jid })));
  return {
    // An owner without a list blocks nobody.
    blocks: (owner, other) => untracked(lists)[userAddress(owner)]?.includes(userAddress(other)) ?? false,
    deleteOf: (owner) => delete lists[userAddress(owner)],
    ask: ({ caller, content }) => {
      const owner = userAddress(caller.name);
      if (content?.tagName === 'blocklist') return element(lists[owner]);
      if (content?.tagName !== 'block' && content?.tagName !== 'unblock') {
        return new Refusal(xml('feature-not-implemented'));
      }
      const names = findAll(content, 'item').map((item) => parseAddress(read(item, 'jid')).node);
      // One name that is too long refuses the whole stanza, before anything is stored.
      if (names.some(({ length }) => length > MAX_NAME_LENGTH)) return new Refusal(xml('bad-request'));
      const old = lists[owner] ?? [];
      const named = new Set(names.map(userAddress));
      const isBlocked = content.tagName === 'block';
      // The set drops duplicates: [a, b] and a block of [b, c] give [a, b, c]. Unblocking somebody
      // who isn't on the list changes nothing.
      const blocked = isBlocked ? [...new Set([...old, ...named])] : old.filter((each) => !named.has(each));
      // The limit is for the resulting list: 1000 entries pass, and with 1001 the old list stays.
      if (blocked.length > MAX_BLOCKED) return new Refusal(xml('resource-constraint'));
      lists[owner] = blocked;
      // The device that asked is left out, since it gets the empty answer below.
      const others = devicesOf(caller.name).filter((device) => device !== caller);
      for (const { send } of others) send('message', { from: addresses.component('blocklist') }, element(lists[owner]));
      for (const name of names) changed(caller.name, name, isBlocked);
      return '';
    },
  };
}
