import { inSlices } from '../src/foundation/util/slices.ts';
import type { Refusal } from './answers.ts';
import { pgnRefusal } from './read-pgn.ts';
import type { Task } from './store.ts';

/** How many tasks of one user may be unfinished. Each keeps its data in memory. */
const MAX_TASKS = 10;

/** The tasks of a user that aren't done yet. */
interface Queue {
  length: number;
  end: Promise<unknown>;
}

/** Does long tasks in slices, so that everybody else is answered meanwhile. Each user has one task at a time. */
export class LongWork {
  private readonly _queues = new Map<number, Queue>();

  /** Does a task after the user's earlier ones. Each of its steps must take only a moment. */
  async do<Result>(userId: number, steps: Iterator<unknown, Result>): Promise<Result> {
    const queue = this._queues.get(userId) ?? { length: 0, end: Promise.resolve() };
    if (queue.length === MAX_TASKS) throw new Error(`user ${userId} wants too much at once`);
    this._queues.set(userId, queue);
    queue.length++;
    const work = queue.end.then(() => inSlices(steps));
    queue.end = work.catch(() => {}); // the caller handles the failure
    try {
      return await work;
    } finally {
      if (--queue.length === 0) this._queues.delete(userId);
    }
  }

  /**
   * Like `do`, for the answer to a message. `use` makes the reply from the result, and may change stored data. PGN that
   * can't be read is refused.
   */
  answer<Result, Reply extends object>(
    userId: number,
    steps: Iterator<unknown, Result>,
    use: (result: Result) => ReturnType<Task<Reply>>,
  ): Promise<Task<Reply> | Refusal> {
    return this.do(userId, steps).then((result) => () => use(result), pgnRefusal);
  }

  /** Resolves when all tasks of a user are done. Undefined if there are none. */
  whenDone(userId: number): Promise<unknown> | undefined {
    return this._queues.get(userId)?.end;
  }
}
