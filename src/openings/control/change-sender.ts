import { Logger } from '../../foundation/logger.ts';
import { ask } from '../../foundation/net/ask.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import {
  ANY_CONTAINER,
  type ChangeCarrier,
  type ChangeName,
  repertoireChanges,
  type SentChange,
} from '../repertoire-changes.ts';
import { type Change, ChangeStore } from './change-store.ts';
import { idsIn, nameOf, putIds } from './move-references.ts';
import { UnsavedLearning } from './unsaved-learning.ts';

/** A change that the service hasn't answered yet. */
class PendingChange {
  readonly change: Change;
  /** The names of the moves that the change is about. */
  readonly names: ReadonlySet<string>;
  /** Whether the change was handed to the socket, which sends it again if its reply is lost. */
  isUnderWay = false;
  readonly reply: Promise<unknown>;
  resolve!: (reply: unknown) => void;
  reject!: (error: Error) => void;

  constructor(change: Change) {
    this.change = change;
    this.names = new Set(change.about);
    this.reply = new Promise((resolve, reject) => {
      this.resolve = resolve;
      this.reject = reject;
    });
  }
}

/** The replies to these changes bring the ids of new moves. Other changes of the moves must wait for them. */
const ADD_MOVES: readonly ChangeName[] = ['ot-add-move', 'ot-add-positions'];
const LEARNING = 'ot-update-learning-data';
/** The service's error code for a user who was signed out. The changes then wait until the user is back. */
const SIGNED_OUT = 'notLoggedIn';
const logger = new Logger('repertoire-data');

/**
 * Sends a user's changes so that none gets lost. When the connection ends, changes without a reply are sent again with
 * the next one, in the old order and before anything newer. When the app ends, they are sent again at the next start.
 * So the service may get a change twice.
 */
export class ChangeSender implements ChangeCarrier {
  /**
   * Learning data that the service hasn't confirmed. It isn't simply sent again at the next start, because another
   * device may have learnt more by then.
   */
  readonly unsaved: UnsavedLearning;
  /**
   * Called when the service has refused a change. `isLeftover` is true if the change was made before the app started,
   * so that the screen doesn't show it.
   */
  refused: ((isLeftover: boolean) => void) | undefined;
  /** How many changes the user has made since the start of the app. */
  count = 0;
  /** Sends changes that aren't about moves, or only about moves that have their ids. */
  readonly send = this.about([]).send;
  private readonly _socket: WebSocketClient;
  private readonly _store: ChangeStore;
  /** The oldest first. */
  private _unanswered: PendingChange[] = [];
  /** The changes that were refused because the user was signed out. They are sent again with the next connection. */
  private readonly _signedOut: PendingChange[] = [];
  /** The ids that replies have brought, by the moves' names. */
  private readonly _ids = new Map<string, number>();
  private _isStarted = false;
  /** Pending while the changes are read that were left when the app ended. */
  private _reading: Promise<void> | undefined;
  private readonly _caughtUp: (() => void)[] = [];

  /** Changes that are left when the app ends wait for the same `user`. */
  constructor(socket: WebSocketClient, user: string) {
    this._socket = socket;
    this._store = new ChangeStore(user);
    this.unsaved = new UnsavedLearning(user);
    socket.registerHandler('connectionStarted', () => {
      for (const pending of this._signedOut.splice(0)) pending.isUnderWay = false;
      this._sendDue();
    });
  }

  /**
   * Resolves when every change has been sent, including those left when the app ended. The service then takes them into
   * account in its answers. Undefined if there is nothing to wait for.
   */
  catchUp(): Promise<void> | undefined {
    if (!this._isStarted) this._reading = this._store.read()?.then((changes) => this._resume(changes));
    this._isStarted = true;
    if (this._reading !== undefined) return this._reading.then(() => this.catchUp());
    if (this._haveAllLeft()) return undefined;
    return new Promise((resolve) => this._caughtUp.push(resolve));
  }

  /**
   * Returns a carrier for changes about moves. The changes wait until the moves have their ids, and for older changes
   * of the same moves that wait, too.
   */
  about(moves: readonly RepertoireMoveNode[]): ChangeCarrier {
    const about = moves.map(nameOf);
    return { send: (eventName, data) => this._send({ eventName, data: { ...ANY_CONTAINER, ...data }, about }) };
  }

  /** Resolves when the moves have their ids, or won't get any. */
  async whenAdded(moves: readonly RepertoireMoveNode[]): Promise<void> {
    const names = moves.map(nameOf);
    const isAdding = (pending: PendingChange) =>
      addsMoves(pending.change) && names.some((name) => pending.names.has(name));
    const replies = this._unanswered.filter(isAdding).map(({ reply }) => reply);
    if (replies.length === 0) return;
    await Promise.allSettled(replies);
    await new Promise((noted) => setTimeout(noted)); // their senders must store the ids first
  }

  private _send<Reply>(change: Change): Promise<Reply> {
    const { eventName, data } = change;
    this.count++;
    // Drops the pending changes of a deleted repertoire, because the service would refuse them.
    if (eventName === 'ot-delete-repertoire') {
      this._drop(this._unanswered.filter((other) => other.change.data.repertoireId === data.repertoireId));
    }
    const reply = this._enter<Reply>(change);
    this._sendDue();
    this._keep();
    if (eventName !== LEARNING) reply.catch(() => this.refused?.(false));
    return reply;
  }

  private _resume(changes: readonly Change[]): void {
    for (const change of changes) {
      this._enter(change).catch((error) => {
        logger.error(error, `${change.eventName} failed after a start`);
        this.refused?.(true);
      });
    }
    this._reading = undefined;
    this._sendDue();
  }

  private _enter<Reply>(change: Change): Promise<Reply> {
    // A change that neither adds moves nor waits for them must not delay others.
    if (!addsMoves(change) && !this._isHeld(change)) change.about = [];
    const pending = new PendingChange(change);
    this._unanswered.push(pending);
    return pending.reply as Promise<Reply>;
  }

  /** Sends all changes that needn't wait any longer. */
  private _sendDue(): void {
    if (this._socket.getCarrierId() === undefined) return;
    for (const pending of [...this._unanswered]) {
      if (pending.isUnderWay || this._isHeld(pending.change)) continue;
      if (putIds(pending.change.data, this._ids)) this._transmit(pending);
      else this._drop([pending]);
    }
    if (this._haveAllLeft()) for (const caughtUp of this._caughtUp.splice(0)) caughtUp();
  }

  /** Whether a change must wait for an older one about the same moves, which adds them or waits itself. */
  private _isHeld(change: Change): boolean {
    if (change.about.length === 0) return false;
    for (const earlier of this._unanswered) {
      if (earlier.change === change) break;
      if (earlier.isUnderWay && !addsMoves(earlier.change)) continue;
      if (change.about.some((name) => earlier.names.has(name))) return true;
    }
    return false;
  }

  private _haveAllLeft(): boolean {
    if (this._unanswered.length === 0) return true;
    return this._socket.getCarrierId() !== undefined && this._unanswered.every(({ isUnderWay }) => isUnderWay);
  }

  private _transmit(pending: PendingChange): void {
    const { eventName, data } = pending.change;
    pending.isUnderWay = true;
    const isWanted = () => this._unanswered.includes(pending); // it may have been dropped meanwhile
    ask(this._socket, repertoireChanges, eventName, data as SentChange, isWanted).then(
      (reply) => {
        for (const [name, id] of idsIn(reply, pending.names)) this._ids.set(name, id);
        this._remove(pending);
        pending.resolve(reply);
      },
      (error: RequestError) => {
        if (error.message === SIGNED_OUT) {
          this._signedOut.push(pending);
          return;
        }
        this._remove(pending);
        pending.reject(error);
      },
    );
  }

  /** Drops changes that have become pointless. Their promises resolve with an empty reply. */
  private _drop(dropped: readonly PendingChange[]): void {
    this._unanswered = this._unanswered.filter((pending) => !dropped.includes(pending));
    this._keep();
    for (const { resolve } of dropped) resolve({});
  }

  private _remove(pending: PendingChange): void {
    this._unanswered = this._unanswered.filter((other) => other !== pending);
    this._sendDue();
    this._keep();
    if (this._unanswered.length === 0) this._ids.clear();
  }

  private _keep(): void {
    const changes = this._unanswered.map(({ change }) => change);
    this._store.write(changes.filter(({ eventName }) => eventName !== LEARNING));
  }
}

const addsMoves = ({ eventName }: Change) => ADD_MOVES.includes(eventName);
