/** Counts the pending requests, and shows a spinner while there are any. */
export class OpenRequests {
  private readonly _spin: (on: boolean) => void;
  private _count = 0;

  constructor(spin: (on: boolean) => void) {
    this._spin = spin;
  }

  get arePending(): boolean {
    return this._count > 0;
  }

  async run<Reply>(request: Promise<Reply>): Promise<Reply> {
    this._count++;
    this._spin(true);
    try {
      return await request;
    } finally {
      this._count--;
      if (this._count === 0) this._spin(false);
    }
  }
}
