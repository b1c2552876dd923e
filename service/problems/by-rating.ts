/** How many problems are searched for one choice. Larger sets are divided into parts, which take turns. */
const MAX_PROBLEMS_PER_PART = 2000;

/** Problems by rounded rating. */
type Part<Problem> = Map<number, Set<Problem>>;

/** The problems of a set by rating. Those near a rating are found without a look at all others. */
export class ProblemsByRating<Problem> {
  private readonly _places = new Map<Problem, { part: Part<Problem>; rating: number }>();
  private _parts: Part<Problem>[] = [new Map()];

  get count(): number {
    return this._places.size;
  }

  /** Adds a problem, or moves it to its new rating. */
  place(problem: Problem, exactRating: number): void {
    const known = this._places.get(problem);
    if (!known && this.count === MAX_PROBLEMS_PER_PART * this._parts.length) this._divide();
    const part = known?.part ?? (this._parts[this.count % this._parts.length] as Part<Problem>);
    const rating = Math.round(exactRating);
    known?.part.get(known.rating)?.delete(problem);
    part.set(rating, (part.get(rating) ?? new Set()).add(problem));
    this._places.set(problem, { part, rating });
  }

  /** Removes a problem. Only for the one that was added last. */
  delete(problem: Problem): void {
    const { part, rating = 0 } = this._places.get(problem) ?? {};
    part?.get(rating)?.delete(problem);
    this._places.delete(problem);
  }

  /** The problems of one part, the nearest to a rating first, with their distances from it. `turn` chooses the part. */
  *from(rating: number, turn: number): Generator<[problem: Problem, distance: number]> {
    const number = turn % this._parts.length;
    const middle = Math.round(rating);
    let left = Math.ceil((this.count - number) / this._parts.length);
    for (let distance = 0; left > 0; distance++) {
      for (const place of new Set([middle - distance, middle + distance])) {
        for (const problem of this._parts[number]?.get(place) ?? []) {
          left--;
          yield [problem, distance];
        }
      }
    }
  }

  /** Doubles the number of parts, and spreads the problems evenly. */
  private _divide(): void {
    const all = [...this._places];
    this._parts = Array.from({ length: 2 * this._parts.length }, () => new Map());
    this._places.clear();
    for (const [problem, { rating }] of all) this.place(problem, rating);
  }
}
