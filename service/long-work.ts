import { inSlices } from '../src/foundation/util/slices.ts';
import type { Refusal } from './answers.ts';
import { pgnRefusal } from './read-pgn.ts';
import type { Task } from './store.ts';

/** So many pieces of work of one user may wait: each keeps what it is about in memory. */
const MOST_WAITING = 10;

/** What a user has asked for and not got yet. */
interface Queue {
  length: number;
  end: Promise<unknown>;
}

/** Work that takes its time: everybody else is answered meanwhile, and each user has one piece at a time. */
export class LongWork {
  private readonly _queues = new Map<number, Queue>();

  /** Does a task whose steps take a moment each, after those that the same user has asked for before. */
  async do<Result>(userId: number, steps: Iterator<unknown, Result>): Promise<Result> {
    const queue = this._queues.get(userId) ?? { length: 0, end: Promise.resolve() };
    if (queue.length === MOST_WAITING) throw new Error(`user ${userId} wants too much at once`);
    this._queues.set(userId, queue);
    queue.length++;
    const work = queue.end.then(() => inSlices(steps));
    queue.end = work.catch(() => {}); // whoever waits for it hears of the failure
    try {
      return await work;
    } finally {
      if (--queue.length === 0) this._queues.delete(userId);
    }
  }

  /**
   * The same for a message: `use` answers it with the result, and may change what the service remembers. PGN that can't be
   * read is refused.
   */
  answer<Result, Reply extends object>(
    userId: number,
    steps: Iterator<unknown, Result>,
    use: (result: Result) => ReturnType<Task<Reply>>,
  ): Promise<Task<Reply> | Refusal> {
    return this.do(userId, steps).then((result) => () => use(result), pgnRefusal);
  }

  /** Waits for all that a user has asked for; nothing when it is done. */
  whenDone(userId: number): Promise<unknown> | undefined {
    return this._queues.get(userId)?.end;
  }
}
