import { SERVER } from '../../src/playing/xmpp/addresses.ts';
import { RECEIPTS } from '../../src/playing/xmpp/namespaces.ts';
import { find, read, readNumber } from '../../src/playing/xmpp/stanza.ts';
import { Store } from '../storage/store.ts';
import type { Caller } from './switchboard.ts';
import { xml } from './xml.ts';

/** For each user. More than a phone can send before it notices that its line is dead. */
const MAX_ARRIVED = 100;
/** The app's ids are shorter. */
const MAX_ID_LENGTH = 40;

/** Tells the writer of a line what has become of it. One of the two methods must be called, once. */
export interface Outcome {
  /** In seconds since the epoch. If the line comes twice after all, the receiver's app recognises it by this. */
  writtenAt: number;
  arrived: () => void;
  /** `content` has the text, which the writer gets back, and the error. */
  lost: (from: string, ...content: string[]) => void;
}

/**
 * Follows what users write. Their phones keep each line, and send it again on every new connection, until they know its
 * outcome. Others must still get it only once.
 */
export class SentLines {
  private readonly _store: Store;
  /** The writers' latest connections, by the lines that are on their way. */
  private readonly _writers = new Map<string, Caller>();

  constructor(store = new Store()) {
    this._store = store;
  }

  /**
   * Returns undefined if nobody is to get the message, because its writer may not chat, or because it has come before.
   * The writer then hears of its outcome on this connection.
   */
  follow(caller: Caller, message: Element): Outcome | undefined {
    const now = Date.now() / 1000;
    const receipt = find(message, 'request');
    // Pages that are still open after an update give the id to the request, or send none.
    const id = receipt && (read(message, 'id') ?? read(receipt, 'id'));
    const confirm = (writer: Caller) =>
      writer.send('message', { from: SERVER }, xml('received', { xmlns: RECEIPTS, id }));
    if (!caller.mayChat()) {
      if (id) confirm(caller); // nothing is stored, because guests are many
      return undefined;
    }
    // The message only tells whether somebody is typing.
    if (!find(message, 'body')) return { writtenAt: now, arrived: () => {}, lost: () => {} };
    const writtenAt = Math.min(receipt ? readNumber(receipt, 'time', now) : now, now);
    const refuse = (writer: Caller, from: string, content: string[]) =>
      writer.send('message', { type: 'error', from, ...(id && { id }) }, ...content);
    if (!id || id.length > MAX_ID_LENGTH) {
      return { writtenAt, arrived: () => {}, lost: (from, ...content) => refuse(caller, from, content) };
    }
    const key = `${caller.name} ${id}`;
    const known = this._store.records<string[]>(`arrived lines of ${caller.name}`);
    if (known.ids?.includes(id)) {
      confirm(caller);
      return undefined;
    }
    const isOnItsWay = this._writers.has(key);
    this._writers.set(key, caller);
    if (isOnItsWay) return undefined;
    this._store.ifUndone(() => this._writers.delete(key));
    const end = () => {
      const writer = this._writers.get(key) ?? caller;
      this._writers.delete(key);
      return writer;
    };
    return {
      writtenAt,
      arrived: () => {
        const all = this._store.records<string[]>(`arrived lines of ${caller.name}`);
        all.ids = [...(all.ids ?? []), id].slice(-MAX_ARRIVED);
        confirm(end());
      },
      lost: (from, ...content) => refuse(end(), from, content),
    };
  }
}
