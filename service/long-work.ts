import { inSlices } from '../src/foundation/util/slices.ts';
import type { Refusal } from './answers.ts';
import { pgnRefusal } from './read-pgn.ts';
import type { Task } from './store.ts';
import { takeTurn } from './turns.ts';

/** How many tasks of one client may be unfinished. Each keeps its data in memory. */
const MAX_TASKS = 10;

/** The tasks of a client that aren't done yet. */
interface Queue {
  length: number;
  end: Promise<unknown>;
}

/** Does long tasks in slices, so that everybody else is answered meanwhile. Each client has one task at a time. */
export class LongWork {
  private readonly _queues = new Map<string, Queue>();

  /**
   * Does a task after the earlier ones of the same queue, by default the client's. Each of its steps must take only a
   * moment. `client` is a user's id, or from `clientOf`.
   */
  async do<Result>(client: number | string, steps: Iterator<unknown, Result>, key = String(client)): Promise<Result> {
    const queue = this._queues.get(key) ?? { length: 0, end: Promise.resolve() };
    if (queue.length === MAX_TASKS) throw new Error(`client ${key} wants too much at once`);
    this._queues.set(key, queue);
    queue.length++;
    const work = queue.end.then(() => inSlices(steps, () => takeTurn(String(client))));
    queue.end = work.catch(() => {}); // the caller handles the failure
    try {
      return await work;
    } finally {
      if (--queue.length === 0) this._queues.delete(key);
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

  /** Resolves when all tasks of a user, or of another queue, are done. Undefined if there are none. */
  whenDone(queue: number | string): Promise<unknown> | undefined {
    return this._queues.get(String(queue))?.end;
  }
}
