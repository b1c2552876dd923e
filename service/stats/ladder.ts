/** The ratings that all players have now. */
export class Ladder {
  /** In rising order. */
  private readonly _ratings: number[] = [];

  get players(): number {
    return this._ratings.length;
  }

  /** The rank of a rating. 1 is the best. */
  rankOf(rating: number): number {
    return this.players - countUpTo(this._ratings, rating) + 1;
  }

  /** Changes a player's rating, mostly by little. Without `from`, adds a player. Without `to`, removes one. */
  move(from = Number.POSITIVE_INFINITY, to = Number.POSITIVE_INFINITY): void {
    const ratings = this._ratings;
    if (from === Number.POSITIVE_INFINITY) ratings.push(from);
    let place = countUpTo(ratings, from) - 1;
    for (; (ratings[place + 1] as number) < to; place++) ratings[place] = ratings[place + 1] as number;
    for (; (ratings[place - 1] as number) > to; place--) ratings[place] = ratings[place - 1] as number;
    ratings[place] = to;
    if (to === Number.POSITIVE_INFINITY) ratings.pop();
  }
}

/** How many of some rising numbers are at most `limit`. */
function countUpTo(rising: readonly number[], limit: number): number {
  let low = 0;
  let high = rising.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((rising[middle] as number) <= limit) low = middle + 1;
    else high = middle;
  }
  return low;
}
