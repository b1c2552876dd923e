import type { EventAggregator } from '../../foundation/events.ts';
import type { Component, Senders } from './addresses.ts';
import type { Request } from './connection.ts';
import type { XmppEvents } from './events.ts';
import type { Attributes, Content } from './stanza.ts';

/** What to do with the reply to a request. A `timeout` of 0 waits for ever. */
export interface Reply extends Pick<Request, 'onResult' | 'onError' | 'timeout'> {
  /**
   * Sends the request again after each login until it is answered. Only for what may reach the service twice. With a
   * `timeout`, fails at the first login after it.
   */
  isRepeated?: true;
  /**
   * With `isRepeated`, the request is also sent again after a restart of the app, if that comes within this time, in ms.
   * The callbacks are then no longer called.
   */
  keptFor?: number;
  /** Fires "xmppcomms:requestLost" if the connection ends before the reply. For what the user is waiting for. */
  isMissed?: true;
}

/** The part of the connection that the requests and readers for games, seeks, people and chat use. */
export interface ServiceAccess extends Pick<EventAggregator<XmppEvents>, 'fire'> {
  /** The user's escaped name. */
  readonly username: string;
  readonly senders: Senders;
  /** Whether stanzas can be sent now. */
  readonly isOnline: boolean;
  isGuest(): boolean;
  /** Whether the roster is kept at the service's domain, and not on the user's own server. */
  isNewFriendsApi(): boolean;
  /**
   * Sends a request to a component of the service, or to an address. Without an address, the user's own server gets it.
   * Returns a function that sends the request again.
   */
  ask(to: Component | { jid: string | undefined }, type: 'get' | 'set', content: Content, reply?: Reply): () => void;
  answer(request: Element, to?: string): void;
  send(name: 'message' | 'presence', attributes?: Attributes, ...content: Content[]): void;
  /** Calls `reader` with each stanza of a kind, until the connection ends. */
  listen(name: 'message' | 'presence' | 'iq', reader: (stanza: Element) => void, namespace?: string): void;
}

/** Called when a subscription is refused or not answered in time, with the filter as it was sent. */
export type SubscriptionError = (filter: Attributes, id: string, refusal: Element | undefined) => void;

/** The attribute for the speeds in a filter; undefined if any speed will do. */
export function ratingTypes(types: string | string[] = []): string | undefined {
  const named = [types].flat().filter((type) => type !== 'any');
  return named.join(',') || undefined;
}
