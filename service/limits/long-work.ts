import { inSlices } from '../../src/foundation/util/slices.ts';
import type { Refusal } from '../answers.ts';
import { pgnRefusal } from '../input/read-pgn.ts';
import type { Task } from '../storage/store.ts';
import { type Client, takeTurn } from './turns.ts';

/** Does long tasks in slices, so that everybody else is answered meanwhile. Each client has one task at a time. */
export class LongWork {
  /** For each queue with unfinished tasks, a promise that resolves when the last one is done. */
  private readonly _ends = new Map<string, Promise<void>>();

  /**
   * Does a task after the earlier ones of the same queue, by default the client's. Each of its steps must take only a
   * moment.
   */
  do<Result>(client: Client | number, steps: Iterator<unknown, Result>, key = String(client)): Promise<Result> {
    const before = this._ends.get(key) ?? Promise.resolve();
    const work = before.then(() => inSlices(steps, () => takeTurn(String(client))));
    const ended = () => {
      if (this._ends.get(key) === end) this._ends.delete(key);
    };
    const end = work.then(ended, ended); // the caller handles the failure
    this._ends.set(key, end);
    return work;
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
    return this._ends.get(String(queue));
  }
}
