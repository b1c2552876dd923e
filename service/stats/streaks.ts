/** Counts days in a row, or other periods whose numbers have no gaps. */
export class Streaks {
  /** The length of the longest streak. */
  longest = 0;
  /** By the number of a period, how many in a row end with it. */
  private readonly _lengths = new Map<number, number>();

  /** Expects the periods in rising order. */
  constructor(periods: Iterable<number> = []) {
    for (const period of periods) this.add(period);
  }

  add(period: number): void {
    const length = (this._lengths.get(period - 1) ?? 0) + 1;
    this._lengths.set(period, length);
    this.longest = Math.max(this.longest, length);
  }

  has(period: number): boolean {
    return this._lengths.has(period);
  }

  /** The length of the current streak. A streak lasts until a whole period has passed without anything. */
  lengthAt(now: number): number {
    return this._lengths.get(now) ?? this._lengths.get(now - 1) ?? 0;
  }
}
