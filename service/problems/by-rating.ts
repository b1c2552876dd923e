/** Ratings that differ by less than this are alike. */
const STEP = 10;

/** The problems of a set, in groups with similar ratings. So a few can be chosen without looking at all others. */
export class ProblemsByRating<Problem> {
  /** By rounded rating. */
  private readonly _groups = new Map<number, Set<Problem>>();
  private readonly _groupOf = new Map<Problem, Set<Problem>>();

  get count(): number {
    return this._groupOf.size;
  }

  /** Adds a problem, or moves it to its new rating. */
  place(problem: Problem, rating: number): void {
    const rounded = Math.round(rating / STEP) * STEP;
    const group = this._groups.get(rounded) ?? new Set();
    this._groups.set(rounded, group);
    this.delete(problem);
    this._groupOf.set(problem, group.add(problem));
  }

  delete(problem: Problem): void {
    this._groupOf.get(problem)?.delete(problem);
    this._groupOf.delete(problem);
  }

  /** All groups with their distances from a rating, the nearest first. */
  groupsFrom(rating: number): { distance: number; problems: Iterable<Problem> }[] {
    return Array.from(this._groups, ([at, problems]) => ({ distance: Math.abs(at - rating), problems })).sort(
      (a, b) => a.distance - b.distance,
    );
  }
}
