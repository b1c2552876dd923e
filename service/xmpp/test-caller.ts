import { type Caller, type Switchboard, userAddress } from './switchboard.ts';
import { readXml, xml } from './xml.ts';

/**
 * Adds a caller without a connection. Returns a function that sends a request for them, and returns everything that they
 * have heard since the last call.
 */
export function enter(switchboard: Switchboard, name: string, component: string) {
  let heard = '';
  const send: Caller['send'] = (kind, { from = '', type }, ...content) => {
    heard += kind === 'presence' ? xml(kind, { from, type }) : content.join('');
  };
  const rights = { isGuest: name.startsWith('guest'), mayChat: () => true, readsChat: () => true };
  const caller: Caller = { name, jid: `${userAddress(name)}/x`, ...rights, send };
  switchboard.add(caller);
  const take = (stanza: string): string => {
    const element = readXml(stanza);
    if (element) switchboard.take(caller, element);
    const news = heard;
    heard = '';
    return news;
  };
  const say = (content = '<subscribe-cancel id="none"/>') => take(`<iq type="set" to="${component}">${content}</iq>`);
  return Object.assign(say, { take, leave: () => switchboard.remove(caller) });
}
