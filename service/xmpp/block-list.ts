import { parseAddress } from '../../src/playing/xmpp/addresses.ts';
import { findAll, read } from '../../src/playing/xmpp/stanza.ts';
import type { Store } from '../store.ts';
import { type Department, Refusal, userAddress } from './switchboard.ts';
import { xml } from './xml.ts';

/** More than anybody is bothered by. */
const MAX_BLOCKED = 1000;

/** Whether `owner` has blocked `other`. */
export type Blocks = (owner: string, other: string) => boolean;

/**
 * Stores whom each user has blocked. The app itself holds back their messages. `changed` is called with each user who
 * has changed their list.
 */
export function blockList(store: Store, changed: (owner: string) => void): Department & { blocks: Blocks } {
  const lists = store.records<string[]>('block-lists');
  return {
    blocks: (owner, other) => lists[userAddress(owner)]?.includes(userAddress(other)) ?? false,
    ask: ({ caller, content }) => {
      const owner = userAddress(caller.name);
      const blocked = new Set(lists[owner]);
      if (content?.tagName === 'blocklist') {
        return xml('blocklist', {}, Array.from(blocked, (jid) => xml('item', { jid })).join(''));
      }
      if (content?.tagName !== 'block' && content?.tagName !== 'unblock') {
        return new Refusal(xml('feature-not-implemented'));
      }
      for (const item of findAll(content, 'item')) {
        const jid = userAddress(parseAddress(read(item, 'jid')).node);
        if (content.tagName === 'block') blocked.add(jid);
        else blocked.delete(jid);
      }
      if (blocked.size > MAX_BLOCKED) return new Refusal(xml('resource-constraint'));
      lists[owner] = [...blocked];
      changed(caller.name);
      return '';
    },
  };
}
