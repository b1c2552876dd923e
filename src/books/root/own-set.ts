import { Logger } from '../../foundation/logger.ts';
import { hear, tell } from '../../foundation/net/ask.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { inNextTurn } from '../../foundation/util/next-turn.ts';
import { problemMessages } from '../../problems/problem-messages.ts';
import type { SetChange } from '../../problems/records.ts';
import { requestStartData } from '../../shell/start/load-data.ts';
import { bookMessages } from '../book-messages.ts';

const log = new Logger('own-set');

/** The part of the page that `OwnSet` needs. */
interface SetUser {
  readonly socket: WebSocketClient;
  readonly userId: number | undefined;
  /** Whether a trainer is visible. */
  isTraining(): boolean;
}

/**
 * The problem set that the player solves outside of books. A session has a single current set, so a book's set
 * replaces it during a training. Afterwards, the player's own becomes the current one again. This also happens while
 * the player looks at another page: it may be the app, where another set can be chosen, and this page may never be
 * shown again.
 */
export class OwnSet {
  private readonly _user: SetUser;
  private _id: number;
  /** The set of the book that is being trained. */
  private _ofBook: number | undefined;
  /** Whether the player has been away, and may have chosen another set, for instance in the app. */
  private _isOld = false;
  /** Resolves when the player's own set is known. Before that, a book's set must not replace it. */
  private _remembered = Promise.resolve();

  constructor(user: SetUser, id: number, life: AbortSignal) {
    this._user = user;
    this._id = id;
    const { socket } = user;
    const trains = ({ currentSetId }: { currentSetId?: number | string }) => {
      if (currentSetId !== undefined) this._train(Number(currentSetId));
    };
    hear(socket, bookMessages, 'update-problem-set-to-book-current-set', trains, life);
    hear(socket, problemMessages, 'update-problem-set', (change) => this._changed(change), life);
    // A requested problem makes the book's set the current one again, perhaps after the player has looked away.
    hear(socket, problemMessages, 'get-tactic', () => void (document.hidden && this._lend()), life);
    const turned = () => {
      if (document.hidden) {
        this._isOld = true;
        this._lend();
      } else if (this._ofBook !== undefined) void this._takeBack();
    };
    document.addEventListener('visibilitychange', turned, { signal: life });
  }

  private _changed({ retData, problemSetId }: SetChange): void {
    const by = retData?.parentType;
    if (problemSetId === undefined || by === 'own') return;
    if (by) this._train(Number(problemSetId));
    else this._choose(Number(problemSetId));
  }

  /**
   * Called when a book's set has become the current one. The book then opens its trainer. If the reader has left
   * meanwhile, the player's own set is restored.
   */
  private _train(id: number): void {
    this._ofBook = id;
    inNextTurn(() => {
      if (!this._user.isTraining()) this.giveBack();
    });
  }

  /** Called when the player has chosen another set, on the problem screen or in the app. */
  private _choose(id: number): void {
    this._id = id;
    this._ofBook = undefined;
  }

  /** Makes the player's own set the current one again. Call this when a training has ended. */
  giveBack(): void {
    this._lend();
    this._ofBook = undefined;
  }

  /**
   * Finds out which set is the player's own. Call this before a book's set becomes the current one: after that, the
   * service no longer knows it.
   */
  remember(): Promise<void> {
    if (this._isOld) {
      this._isOld = false;
      this._remembered = this._ask();
    }
    return this._remembered;
  }

  private async _ask(): Promise<void> {
    try {
      const { uid, tactics } = await requestStartData();
      if (uid !== this._user.userId)
        this._ofBook = undefined; // somebody else has logged in
      else if (tactics.problemSetId !== this._ofBook) this._id = tactics.problemSetId ?? this._id;
    } catch (error) {
      this._isOld = true;
      log.warn(error, 'the own set may be another one by now');
    }
  }

  private _lend(): void {
    if (this._ofBook !== undefined) this._send(this._id);
  }

  private async _takeBack(): Promise<void> {
    await this.remember();
    if (this._ofBook !== undefined && !document.hidden) this._send(this._ofBook);
  }

  /** Changes the current set. The reply repeats "own", so it doesn't count as a choice of the user. */
  private _send(problemSetId: number): void {
    const data = {
      problemType: 'tactic',
      retData: { parentType: 'own' },
      problemSetId,
      getNextAfterChange: false,
    } as const;
    tell(this._user.socket, problemMessages, 'update-problem-set', data);
  }
}
