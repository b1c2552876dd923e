/**
 * Limits how many pieces of work are done at a time. Clients with waiting work take turns. Of one client's work, the
 * oldest or the newest is next.
 */
export class WorkLimit {
  private readonly _most: number;
  private readonly _isNewestFirst: boolean;
  /** The functions that start each client's waiting work. The client whose turn is next comes first. */
  private readonly _waiting = new Map<string, (() => void)[]>();
  private _atWork = 0;

  constructor(most: number, isNewestFirst = false) {
    this._most = most;
    this._isNewestFirst = isNewestFirst;
  }

  /** How many pieces of work of a client are waiting. */
  waitingOf(client = ''): number {
    return this._waiting.get(client)?.length ?? 0;
  }

  /** Whether other clients are waiting. A client's long work should then end its turn. */
  isWantedByOthers(client: string): boolean {
    return [...this._waiting.keys()].some((other) => other !== client);
  }

  async do<Result>(work: () => Promise<Result>, client = ''): Promise<Result> {
    if (this._atWork === this._most) {
      await new Promise<void>((start) => {
        this._waiting.set(client, [...(this._waiting.get(client) ?? []), start]);
      });
    } else this._atWork++;
    try {
      return await work();
    } finally {
      const start = this._next();
      if (start) start();
      else this._atWork--;
    }
  }

  private _next(): (() => void) | undefined {
    const [first] = this._waiting;
    if (!first) return undefined;
    const [client, starts] = first;
    const next = this._isNewestFirst ? starts.pop() : starts.shift();
    this._waiting.delete(client);
    if (starts.length > 0) this._waiting.set(client, starts); // behind the others
    return next;
  }
}
