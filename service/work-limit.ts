/** Limits how many pieces of work are done at a time. Of the others, the oldest or the newest is next. */
export class WorkLimit {
  private readonly _most: number;
  private readonly _isNewestFirst: boolean;
  /** The functions that start the waiting work. */
  private readonly _waiting: (() => void)[] = [];
  private _atWork = 0;

  constructor(most: number, isNewestFirst = false) {
    this._most = most;
    this._isNewestFirst = isNewestFirst;
  }

  /** How many pieces of work are waiting. */
  get waiting(): number {
    return this._waiting.length;
  }

  async do<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this._atWork === this._most) await new Promise<void>((start) => this._waiting.push(start));
    else this._atWork++;
    try {
      return await work();
    } finally {
      const next = this._isNewestFirst ? this._waiting.pop() : this._waiting.shift();
      if (next) next();
      else this._atWork--;
    }
  }
}
