import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { onMessage } from '../../problems/element-socket.ts';
import { type BookSetChange, sendOwnSet } from '../book-messages.ts';

/**
 * The set that the player solves when no book is at hand. The service knows one current set for everything, so a book's
 * takes its place while it is trained. Afterwards the player has his own again.
 */
export class OwnSet {
  private readonly _socket: WebSocketClient;
  private readonly _id: number;
  private _isReplaced = false;

  constructor(socket: WebSocketClient, id: number, life: AbortSignal) {
    this._socket = socket;
    this._id = id;
    const changed = ({
      problemSetId,
      currentSetId = problemSetId,
    }: BookSetChange & { currentSetId?: number | string }) => {
      if (currentSetId !== undefined) this._isReplaced = Number(currentSetId) !== id;
    };
    onMessage(socket, 'update-problem-set-to-book-current-set-result', changed, life);
    onMessage(socket, 'update-problem-set-result', changed, life);
    window.addEventListener('pagehide', () => this.giveBack(), { signal: life });
  }

  /** Call it when a training has ended. */
  giveBack(): void {
    if (this._isReplaced) sendOwnSet(this._socket, this._id);
    this._isReplaced = false;
  }
}
