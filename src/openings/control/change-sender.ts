import { Logger } from '../../foundation/logger.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';

/** A message that changes what the server keeps. */
interface Change {
  eventName: string;
  data: object;
}

/** Too large for the device's storage. Whoever loses an import still has the file. */
const IMPORT = 'ot-add-positions';
const logger = new Logger('repertoire-data');

/**
 * Sends a user's changes so that none gets lost. What the server hasn't answered when the connection ends goes out again
 * with the next one, in the old order and before anything newer; what it hasn't answered when the app ends, at the next
 * start. So the server may get a change twice.
 */
export class ChangeSender {
  private readonly _socket: WebSocketClient;
  private readonly _user: string;
  private readonly _store = new LocalStore('ot-changes');
  /** The changes without an answer, each with what sends it. */
  private readonly _unanswered = new Map<Change, () => void>();

  /** What is left at the end of the app waits for the same `user`. */
  constructor(socket: WebSocketClient, user: string) {
    this._socket = socket;
    this._user = user;
    socket.registerHandler('connectionStarted', () => {
      for (const transmit of this._unanswered.values()) transmit();
    });
  }

  /** Sends what was left when the app ended. Call it before asking for what these changes are about. */
  resume(): void {
    for (const { eventName, data } of this._store.getObject<Change[]>(this._user) ?? []) {
      this.sendQueuedPromise(data, eventName).catch((error) =>
        logger.error(error, `${eventName} failed after a start`),
      );
    }
  }

  /** Does what the socket's method of this name does, but ends only with the server's answer. */
  sendQueuedPromise<Reply>(data: object, eventName: string): Promise<Reply> {
    const change = { eventName, data };
    return new Promise((resolve, reject) => {
      const transmit = () => {
        const reply = this._socket.sendQueuedPromise<Reply>(data, eventName);
        reply.finally(() => this._answered(change)).then(resolve, reject);
        this._socket.watchFor(`${eventName}-result`);
      };
      this._unanswered.set(change, transmit);
      this._keep();
      if (this._socket.getCarrierId() !== undefined) transmit();
    });
  }

  private _answered(change: Change): void {
    this._unanswered.delete(change);
    this._keep();
  }

  private _keep(): void {
    const left = [...this._unanswered.keys()].filter(({ eventName }) => eventName !== IMPORT);
    this._store.setObject(this._user, left.length > 0 ? left : undefined);
  }
}
