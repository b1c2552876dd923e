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

/** All results of a player, the oldest first. Each has the same index in all lists. */
interface Career {
  times: number[];
  ratings: number[];
  /** The rank that each result has brought. The latest results may still lack theirs. */
  ranks: number[];
}

/**
 * Ranks players by one kind of rating, at any time. Results mostly come in the order of time, so each is ranked only
 * once. Older results come when a guest becomes a user: all ranks since then are worked out again.
 */
export class Ladder {
  private readonly _careers = new Map<number, Career>();
  /** The careers of all results without a rank, in the order in which these came. */
  private readonly _unranked: Career[] = [];
  /** The latest ranked rating of each player, in rising order. */
  private readonly _ratings: number[] = [];
  /** When each of these players had their first result, in rising order. */
  private readonly _starts: number[] = [];
  /** No ranked result is later than this. */
  private _end = Number.NEGATIVE_INFINITY;

  /** Adds the latest result of a player. */
  add(player: number, { at, rating }: Result): void {
    const career = this._careers.get(player) ?? { times: [], ratings: [], ranks: [] };
    this._careers.set(player, career);
    career.times.push(Math.max(at, career.times.at(-1) ?? at)); // the clock may have been set back
    career.ratings.push(rating);
    this._unranked.push(career);
  }

  /** Removes the latest result of a player. */
  takeBack(player: number): void {
    const career = this._careers.get(player) as Career;
    this._goBack(career.times.at(-1) as number);
    this._unranked.splice(this._unranked.lastIndexOf(career), 1);
    career.times.pop();
    career.ratings.pop();
  }

  /** Whether a player has had no result since. */
  isLatest(player: number, { at }: Pick<Result, 'at'>): boolean {
    return this._careers.get(player)?.times.at(-1) === at;
  }

  /** The place that a player's result has brought. Without this result, only the number of players is right. */
  placeOf(player: number, { at, rating }: Result): Place {
    this._rankAll();
    const players = countUpTo(this._starts, at);
    const { times, ratings, ranks } = this._careers.get(player) ?? { times: [], ratings: [], ranks: [] };
    let index = countUpTo(times, at) - 1;
    while (ratings[index] !== rating && times[index - 1] === at) index--; // two games can end at the same time
    return { rank: ranks[index] ?? players, players };
  }

  /** The place of a rating among those that players have now. */
  placeNow(rating: number): Place {
    this._rankAll();
    this._goBack(Date.now() + 1); // leaves out what came while the clock was ahead
    return { rank: this._rankOf(rating), players: this._ratings.length };
  }

  private _rankOf(rating: number): number {
    return this._ratings.length - countUpTo(this._ratings, rating) + 1;
  }

  private _rankAll(): void {
    if (this._unranked.length === 0) return;
    const earliest = (time: number, { times, ranks }: Career) => Math.min(time, times[ranks.length] as number);
    this._goBack(this._unranked.reduce(earliest, Number.POSITIVE_INFINITY));
    const results = this._unranked.splice(0).map((career) => {
      const index = career.ranks.push(0) - 1; // the rank follows below
      return { at: career.times[index] as number, career, index };
    });
    results.sort((a, b) => a.at - b.at);
    let ranked = 0;
    for (const [i, { at, career, index }] of results.entries()) {
      const [before, rating] = [career.ratings[index - 1], career.ratings[index] as number];
      if (before === undefined) {
        insert(this._starts, at);
        insert(this._ratings, rating);
      } else replace(this._ratings, before, rating);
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
        const [before, rating] = [ratings[ranks.length - 1], ratings[ranks.length] as number];
        if (before === undefined) {
          remove(this._starts, times[0] as number);
          remove(this._ratings, rating);
        } else replace(this._ratings, rating, before);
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

function insert(rising: number[], value: number): void {
  rising.splice(countUpTo(rising, value), 0, value);
}

function remove(rising: number[], value: number): void {
  rising.splice(countUpTo(rising, value) - 1, 1);
}

/** Replaces a number by another one, which is mostly near to it. */
function replace(rising: number[], old: number, value: number): void {
  let place = countUpTo(rising, old) - 1;
  for (; (rising[place + 1] as number) < value; place++) rising[place] = rising[place + 1] as number;
  for (; (rising[place - 1] as number) > value; place--) rising[place] = rising[place - 1] as number;
  rising[place] = value;
}
