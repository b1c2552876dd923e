/** A player's rating after a problem or a game. */
export interface Result {
  at: number;
  rating: number;
}

/** Where somebody stood among all who had a rating: 1 is the best. */
export interface Place {
  rank: number;
  players: number;
}

/** The part of the players down to a place: 0.02 stands for the best 2 %. Undefined if there is only one player. */
export function shareOf({ rank, players }: Place): number | undefined {
  return players > 1 ? rank / players : undefined;
}

/** All results of a player, in the order of time. Each has the same index in all lists. */
interface Career {
  times: number[];
  ratings: number[];
  /** The rank that each result has brought. The latest results may still lack theirs. */
  ranks: number[];
}

/**
 * Ranks players by one kind of rating, at any time. Results mostly come in the order of time, so each is ranked only
 * once. Older results come when a guest becomes a user, and after the clock was set back. All ranks since then are
 * worked out again.
 */
export class Ladder {
  private readonly _careers = new Map<number, Career>();
  /** For each result without a rank its career, in the order in which the results came. */
  private _unranked: Career[] = [];
  /** The latest ranked rating of each player, in rising order. */
  private readonly _ratings: number[] = [];
  /** When each of these players had their first result, in rising order. */
  private readonly _starts: number[] = [];
  /** No ranked result is later than this. */
  private _end = Number.NEGATIVE_INFINITY;

  add(player: number, { at, rating }: Result): void {
    const career = this._careerOf(player);
    this._goBack(at);
    const index = countUpTo(career.times, at);
    career.times.splice(index, 0, at);
    career.ratings.splice(index, 0, rating);
    this._unranked.push(career);
  }

  /** Removes the last result that was added for a player. */
  takeBack(player: number, { at }: Result): void {
    const career = this._careerOf(player);
    this._goBack(at);
    const index = countUpTo(career.times, at) - 1;
    career.times.splice(index, 1);
    career.ratings.splice(index, 1);
    this._unranked.splice(this._unranked.lastIndexOf(career), 1);
  }

  /** Whether a result is a player's latest one. Results from the time while the clock was ahead don't count. */
  isLatest(player: number, { at }: Result): boolean {
    const { times } = this._careerOf(player);
    return times[countUpTo(times, Date.now()) - 1] === at;
  }

  /** The place that a player's result has brought. Without this result, only the number of players is right. */
  placeOf(player: number, { at }: Result): Place {
    this._rankAll();
    const players = countUpTo(this._starts, at);
    const { times, ranks } = this._careerOf(player);
    return { rank: ranks[countUpTo(times, at) - 1] ?? players, players };
  }

  /** The place of a rating among those that players have now. */
  placeNow(rating: number): Place {
    this._rankAll();
    this._goBack(Date.now() + 1);
    return { rank: this._rankOf(rating), players: this._ratings.length };
  }

  private _careerOf(player: number): Career {
    const career = this._careers.get(player) ?? { times: [], ratings: [], ranks: [] };
    this._careers.set(player, career);
    return career;
  }

  private _rankOf(rating: number): number {
    return this._ratings.length - countUpTo(this._ratings, rating) + 1;
  }

  private _rankAll(): void {
    if (this._unranked.length === 0) return;
    const results = this._unranked.map((career) => {
      const index = career.ranks.push(0) - 1; // the rank follows below
      return { at: career.times[index] as number, career, index };
    });
    this._unranked = [];
    results.sort((a, b) => a.at - b.at);
    let ranked = 0;
    for (const [i, { at, career, index }] of results.entries()) {
      if (index === 0) move(this._starts, undefined, at);
      move(this._ratings, career.ratings[index - 1], career.ratings[index]);
      this._end = at;
      // A game changes the ratings of both players at the same time. Only then are they ranked.
      if (results[i + 1]?.at === at) continue;
      for (; ranked <= i; ranked++) {
        const { career, index } = results[ranked] as (typeof results)[number];
        career.ranks[index] = this._rankOf(career.ratings[index] as number);
      }
    }
  }

  /** Takes the ranks of all results since a time back. */
  private _goBack(since: number): void {
    if (since > this._end) return;
    this._end = since;
    for (const career of this._careers.values()) {
      const { times, ratings, ranks } = career;
      while (ranks.length > 0 && (times[ranks.length - 1] as number) >= since) {
        ranks.pop();
        if (ranks.length === 0) move(this._starts, times[0], undefined);
        move(this._ratings, ratings[ranks.length], ratings[ranks.length - 1]);
        this._unranked.push(career);
      }
    }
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

/** Changes one of some rising numbers, mostly by little. Without `from`, adds `to`. Without `to`, removes `from`. */
function move(rising: number[], from = Number.POSITIVE_INFINITY, to = Number.POSITIVE_INFINITY): void {
  if (from === Number.POSITIVE_INFINITY) rising.push(from);
  let place = countUpTo(rising, from) - 1;
  for (; (rising[place + 1] as number) < to; place++) rising[place] = rising[place + 1] as number;
  for (; (rising[place - 1] as number) > to; place--) rising[place] = rising[place - 1] as number;
  rising[place] = to;
  if (to === Number.POSITIVE_INFINITY) rising.pop();
}
