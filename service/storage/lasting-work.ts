import { NotSaved, type Store, type Task } from './store.ts';

const MIN_PAUSE_MS = 500;
const MAX_PAUSE_MS = 5000;
/** After this time, the user is told that a change isn't saved yet. */
const LONG_WAIT_MS = 5000;
/** How many messages of a connection may wait, because they need memory. */
const MAX_WAITING = 100;

const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms).unref());

/**
 * Does the work for the messages of one connection. If changes can't be saved, as on a full disk, the work is repeated
 * until they can, with growing pauses. Meanwhile, later changes wait for their turn, and work that changes nothing is
 * done at once.
 */
export class LastingWork {
  private readonly _store: Store;
  private readonly _isOpen: () => boolean;
  private readonly _tellOfWait: () => void;
  private _waiting = 0;
  /** Resolves when the last message that waits has been handled. */
  private _last = Promise.resolve();
  private _notice: NodeJS.Timeout | undefined;

  /**
   * Work is given up when `isOpen` returns false: the app sends its messages again on the next connection.
   * `tellOfWait` is called once if changes have to wait for long.
   */
  constructor(store: Store, isOpen: () => boolean, tellOfWait = () => {}) {
    this._store = store;
    this._isOpen = isOpen;
    this._tellOfWait = tellOfWait;
  }

  /** Like `perform` of the store. Rejects with `NotSaved` only if the connection ends, or if too much is waiting. */
  async perform<Reply extends object | undefined>(task: Task<Reply>): Promise<Reply> {
    try {
      return await this._store.perform(task, this._waiting > 0);
    } catch (error) {
      if (!(error instanceof NotSaved) || this._waiting >= MAX_WAITING) throw error;
      if (this._waiting === 0) console.error(error.message);
    }
    const turn = this._waiting > 0 ? this._last : pause(MIN_PAUSE_MS);
    if (this._waiting++ === 0) this._notice = setTimeout(this._tellOfWait, LONG_WAIT_MS).unref();
    const work = this._repeat(task, turn);
    const ended = () => {
      if (--this._waiting === 0) clearTimeout(this._notice);
    };
    this._last = work.then(ended, ended);
    return work;
  }

  private async _repeat<Reply extends object | undefined>(task: Task<Reply>, turn: Promise<void>): Promise<Reply> {
    await turn;
    for (let ms = 2 * MIN_PAUSE_MS; this._isOpen(); ms = Math.min(2 * ms, MAX_PAUSE_MS)) {
      try {
        return await this._store.perform(task);
      } catch (error) {
        if (!(error instanceof NotSaved)) throw error;
      }
      await pause(ms);
    }
    throw new NotSaved('The connection ended before the changes could be saved.');
  }
}
