import type { WebSocket } from 'ws';
import { randomCode } from '../accounts/secrets.ts';
import { personOf, type Session } from '../accounts/sessions.ts';

/** All open connections of the app, with the session that each belongs to. */
export class Connections {
  private readonly _sessions = new Map<WebSocket, Session>();
  private readonly _ofPeople = new Map<string, Set<WebSocket>>();
  private readonly _followers = new Map<string, Set<WebSocket>>();
  /** By the secret id that each page gets for its connection. */
  private readonly _byId = new Map<unknown, WebSocket>();

  /** Returns the id by which the page can name this connection when it has another one. */
  add(connection: WebSocket, session: Session): string {
    const id = randomCode();
    this._byId.set(id, connection);
    const person = personOf(session);
    this._sessions.set(connection, session);
    this._ofPeople.set(person, (this._ofPeople.get(person) ?? new Set()).add(connection));
    connection.on('close', () => {
      this._byId.delete(id);
      this._remove(connection, session);
      for (const [topic, followers] of this._followers) {
        if (followers.delete(connection) && followers.size === 0) this._followers.delete(topic);
      }
    });
    return id;
  }

  /**
   * Ends the connection that a page had before its present one. It may still seem open, and what it carries may arrive
   * late. The page has sent that again, and what the user has changed since must stay.
   */
  endReplaced(id: unknown): void {
    const connection = this._byId.get(id);
    const session = connection && this._sessions.get(connection);
    if (session) this._remove(connection, session);
    connection?.terminate();
  }

  /** Whether a connection is open. Also false for one that is about to be closed. */
  has(connection: WebSocket): boolean {
    return this._sessions.has(connection);
  }

  follow(connection: WebSocket, topic: string): void {
    if (!this.has(connection)) return;
    this._followers.set(topic, (this._followers.get(topic) ?? new Set()).add(connection));
  }

  /** Ends the subscriptions of a session's user. */
  unfollow(of: Session, topic: string): void {
    for (const connection of this._ofPeople.get(personOf(of)) ?? []) this._followers.get(topic)?.delete(connection);
  }

  tellFollowers(topic: string, eventName: string, data: object): void {
    sendToAll(this._followers.get(topic) ?? [], eventName, data);
  }

  /** Sends a message to all connections of a session's user, except one. */
  push(to: Session, eventName: string, data: object, except?: WebSocket): void {
    sendToAll(this._ofPeople.get(personOf(to)) ?? [], eventName, data, except);
  }

  /** Tells a session's user that changes can't be saved yet. */
  tellOfWait(to: Session): void {
    this.push(to, 'changes-waiting', {});
  }

  /** Closes the connections of a session that has ended, after the reply to the message that ended it. */
  end(ended: Session): void {
    for (const [connection, session] of this._sessions) {
      if (session !== ended) continue;
      this._remove(connection, session);
      setImmediate(() => connection.close(1000));
    }
  }

  private _remove(connection: WebSocket, session: Session): void {
    const person = personOf(session);
    this._sessions.delete(connection);
    this._ofPeople.get(person)?.delete(connection);
    if (this._ofPeople.get(person)?.size === 0) this._ofPeople.delete(person);
  }
}

export function send(connection: WebSocket, eventName: string, data: object): void {
  sendToAll([connection], eventName, data);
}

/** Writes a message only once, however many connections get it: writing a long text again for each takes seconds. */
function sendToAll(connections: Iterable<WebSocket>, eventName: string, data: object, except?: WebSocket): void {
  let message: Buffer | undefined;
  for (const connection of connections) {
    if (connection === except || connection.readyState !== connection.OPEN) continue;
    message ??= Buffer.from(JSON.stringify({ eventName, data }));
    connection.send([message]);
  }
}
