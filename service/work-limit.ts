/** Lets only so many pieces of work be done at a time. The others wait for their turn: the oldest first, or the newest. */
export class WorkLimit {
  private readonly _most: number;
  private readonly _isNewestFirst: boolean;
  /** The starts of those that wait. */
  private readonly _waiting: (() => void)[] = [];
  private _atWork = 0;

  constructor(most: number, isNewestFirst = false) {
    this._most = most;
    this._isNewestFirst = isNewestFirst;
  }

  /** How many wait. */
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
