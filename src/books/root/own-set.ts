import { Logger } from '../../foundation/logger.ts';
import { hear, tell } from '../../foundation/net/ask.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { inNextTurn } from '../../foundation/util/next-turn.ts';
import { problemMessages } from '../../problems/problem-messages.ts';
import type { SetChange } from '../../problems/records.ts';
import { requestStartData } from '../../shell/start/load-data.ts';
import { bookMessages } from '../book-messages.ts';

const log = new Logger('own-set');

/** What the own set needs of the page. */
interface SetUser {
  readonly socket: WebSocketClient;
  readonly userId: number | undefined;
  /** Whether a trainer is in sight. */
  isTraining(): boolean;
}

/**
 * The set that the player solves when no book is at hand. The service knows one current set for everything, so a book's
 * takes its place while it is trained. Afterwards the player has his own again, and also while he looks at another page:
 * that may be the app, in which he can choose another set, and this page may never be shown again.
 */
export class OwnSet {
  private readonly _user: SetUser;
  private _id: number;
  /** The set of the book that is trained. */
  private _ofBook: number | undefined;
  /** The player has been away, perhaps in the app, where he can have chosen another set. */
  private _isOld = false;
  /** Ends when the player's own set is known: a book's may not take its place before. */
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

  /** The book opens its trainer on the same news, unless its reader has left. */
  private _train(id: number): void {
    this._ofBook = id;
    inNextTurn(() => {
      if (!this._user.isTraining()) this.giveBack();
    });
  }

  /** The player himself has taken another set, on the problem screen or in the app. */
  private _choose(id: number): void {
    this._id = id;
    this._ofBook = undefined;
  }

  /** Call it when a training has ended. */
  giveBack(): void {
    this._lend();
    this._ofBook = undefined;
  }

  /** Call it before a book's set becomes the current one: then it's too late to ask for the player's own. */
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

  /** No screen of a book takes this for a wish to train. */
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
