import { PgnError, TooMuchPgn } from '../src/chess/pgn/pgn-errors.ts';
import { PgnReader } from '../src/chess/pgn/pgn-reader.ts';
import { inSlices } from '../src/foundation/util/slices.ts';
import type { Refusal } from './messages.ts';
import type { Task } from './store.ts';

/** More than any book or file has that people write, and no more than the service can bear. */
export const PGN_LIMITS = { games: 2000, moves: 500_000, movesOfGame: 30_000, lengthOfGame: 2_000_000, levels: 100 };

/** The app says itself what is wrong, and where: an error may quote the whole text. */
const LONGEST_REASON = 500;

/** They take less than a millisecond. */
const TOKENS = 200;

/**
 * Reads what somebody has sent, step by step: it may be long. Fails with a `PgnError`, which is a `TooMuchPgn` as soon
 * as the text goes beyond the limits.
 */
export function* readPgn(text: string): Generator<void, Pick<PgnReader, 'games' | 'moveCount'>> {
  const reader = new PgnReader(text, { limits: PGN_LIMITS });
  while (!reader.read(TOKENS)) yield;
  return reader;
}

/** What a message is told whose PGN can't be read. Fails with every other error. */
export function pgnRefusal(error: unknown): Refusal {
  if (!(error instanceof PgnError)) throw error;
  return { errorResult: error instanceof TooMuchPgn ? 'tooManyGames' : error.message.slice(0, LONGEST_REASON) };
}

/** So many pieces of work of one user may wait: each keeps its text in memory. */
const MOST_WAITING = 10;

/** What a user has asked for and not got yet. */
interface Queue {
  length: number;
  end: Promise<unknown>;
}

/** Work on long PGN: everybody else is answered meanwhile, and each user has one piece at a time. */
export class PgnWork {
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

  /** Waits for all that a user has asked for; nothing when it is done. */
  whenDone(userId: number): Promise<unknown> | undefined {
    return this._queues.get(userId)?.end;
  }

  /** The same for a message: `use` answers it with the result, and may change what the service remembers. */
  answer<Result, Reply extends object>(
    userId: number,
    steps: Iterator<unknown, Result>,
    use: (result: Result) => ReturnType<Task<Reply>>,
  ): Promise<Task<Reply> | Refusal> {
    return this.do(userId, steps).then((result) => () => use(result), pgnRefusal);
  }
}
