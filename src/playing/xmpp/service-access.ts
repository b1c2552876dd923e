import type { EventAggregator } from '../../foundation/events.ts';
import type { Component, Senders } from './addresses.ts';
import type { Request } from './connection.ts';
import type { XmppEvents } from './events.ts';
import type { Attributes, Content } from './stanza.ts';

/** What becomes of a request's answer. A time-out of 0 waits for ever. */
export type Reply = Pick<Request, 'onResult' | 'onError' | 'timeout'>;

/** All that the requests and readers for games, seeks, people and chat ask of the connection. */
export interface ServiceAccess extends Pick<EventAggregator<XmppEvents>, 'fire'> {
  /** The user's name as addresses write it. */
  readonly username: string;
  readonly senders: Senders;
  /** Whether what is sent now can arrive. */
  readonly isOnline: boolean;
  isGuest(): boolean;
  /** Friends live at the service's domain, not at the server's. */
  isNewFriendsApi(): boolean;
  /** Asks one part of the service, or any address; without one, the user's own server. */
  ask(to: Component | { jid: string | undefined }, type: 'get' | 'set', content: Content, reply?: Reply): void;
  answer(request: Element, to?: string): void;
  send(name: 'message' | 'presence', to?: string, type?: string, ...content: Content[]): void;
  /** Gives each stanza of a kind to `reader`, until the connection is replaced. */
  listen(name: 'message' | 'presence' | 'iq', reader: (stanza: Element) => void, namespace?: string): void;
}

/** Told when a subscription is refused or not answered in time, with the filter as it was sent. */
export type SubscriptionError = (filter: Attributes, id: string, refusal: Element | undefined) => void;

/** The speeds that a filter names, as one attribute; nothing when any will do. */
export function ratingTypes(types: string | string[] = []): string | undefined {
  const named = [types].flat().filter((type) => type !== 'any');
  return named.join(',') || undefined;
}
