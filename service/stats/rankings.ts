import type { Figures } from '../../src/stats/panels/info-rows.ts';
import { isBookSet } from '../problems/problem-sets.ts';
import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import { largest, smallest, sumOf } from './figures.ts';
import { Ladder } from './ladder.ts';

/**
 * Where a result has put its user among all who had such a rating when it arrived, and among those whose rating was
 * active. 1 is the best. `activeRank` is 0 if the user's own rating wasn't active. A list is short to store: each result
 * has one.
 */
export type Place = readonly [rank: number, players: number, activeRank: number, activePlayers: number];

/** The part of the players down to a place: 0.02 stands for the best 2 %. Undefined if there was only one player. */
export function shareOf([rank, players]: Place = NOWHERE): number | undefined {
  return players > 1 ? rank / players : undefined;
}

/** Stands for the place of a result that has none, because nobody was ranked. */
const NOWHERE: Place = [0, 0, 0, 0];

/** A user's rating after a problem or a game. */
interface Result {
  at: number;
  rating: number;
}

/** A result, with what is known about its rating. */
export interface Rated extends Result {
  /** How many rated results it rests on. */
  results: number;
  place?: Place;
}

/** A user's latest rating in one ranking, and what comparisons need to know of all earlier ones. */
interface Standing extends Result {
  /** How many rated results it rests on. */
  results: number;
  /** How many results there are, with unrated ones. */
  count: number;
  /** The sum of the ratings after all of them. */
  sum: number;
  lowest: number;
  highest: number;
}

/** By user and kind, such as "17 games", and by the name of the ranking. */
type Standings = Record<string, Record<string, Standing>>;

/** More than the error of an average that was added up in another order. */
const ROUNDING = 0.001;

/** How uncertain a rating is that rests on this many results. */
export const deviationAfter = (results: number) => Math.round(Math.max(45, 350 / Math.sqrt(1 + results / 2)));

/** Only ratings that are less uncertain than this are active. */
const ACTIVE_BELOW = { problems: 70, books: 70, games: 145 };
type Kind = keyof typeof ACTIVE_BELOW;
const isActive = (kind: Kind, { results }: Pick<Rated, 'results'>) => deviationAfter(results) < ACTIVE_BELOW[kind];

/**
 * Compares all users by one of their ratings, such as the one in blitz games. Each new result is compared with the ratings
 * at its arrival, even if it comes late from a device that was offline.
 */
class Ranking {
  private readonly _kind: Kind;
  private readonly _name: string;
  private readonly _store: Store;
  private readonly _standings: Standings;
  private readonly _all = new Ladder();
  /** Has only active ratings. */
  private readonly _active = new Ladder();

  constructor(kind: Kind, name: string, store: Store, standings: Standings) {
    this._kind = kind;
    this._name = name;
    this._store = store;
    this._standings = standings;
    for (const key in untracked(standings)) {
      if (key.endsWith(` ${kind}`)) this._move(undefined, untracked(standings)[key]?.[name]);
    }
  }

  /** Notes a user's new result. Undone with the store's changes. */
  add(userId: number, { at, rating }: Result, isRated = true): void {
    const before = this.latestOf(userId);
    const { results = 0, count = 0, sum = 0, lowest = rating, highest = rating } = before ?? {};
    const after = {
      at,
      rating,
      results: results + Number(isRated),
      count: count + 1,
      sum: sum + rating,
      lowest: Math.min(lowest, rating),
      highest: Math.max(highest, rating),
    };
    const key = `${userId} ${this._kind}`;
    this._standings[key] ??= {};
    this._standings[key][this._name] = after;
    this._move(before, after);
    this._store.ifUndone(() => this._move(after, before));
  }

  /** Only for reading. */
  latestOf(userId: number): Readonly<Standing> | undefined {
    return untracked(this._standings)[`${userId} ${this._kind}`]?.[this._name];
  }

  /** Where a user stands now. After a game, add the results of both players first. */
  placeOf(userId: number): Place {
    const { rating = 0, results = 0 } = this.latestOf(userId) ?? {};
    const activeRank = isActive(this._kind, { results }) ? this._active.rankOf(rating) : 0;
    return [this._all.rankOf(rating), this._all.players, activeRank, this._active.players];
  }

  /** How good the last of some of a user's ratings is, also compared with those of all users. */
  standingOf(userId: number, rows: readonly Rated[]): Figures {
    const last = rows.at(-1);
    if (!last) return {};
    const ranks = rows.flatMap(({ place = NOWHERE }) => place[2] || []);
    // Others may have passed this user since.
    const isLatest = this.latestOf(userId)?.at === last.at;
    const [, , activeRank, activePlayers] = isLatest ? this.placeOf(userId) : (last.place ?? NOWHERE);
    return {
      rating: last.rating,
      rd: deviationAfter(last.results),
      ...activeRange(this._kind, rows),
      ...(activePlayers > 1 && {
        active_rank: activeRank || null,
        total_active: activePlayers,
        min_rank: smallest(ranks, Number) ?? -1,
        max_rank: largest(ranks, Number) ?? -1,
      }),
    };
  }

  private _move(before: Standing | undefined, after: Standing | undefined): void {
    const active = (standing: Standing | undefined) => {
      return standing && isActive(this._kind, standing) ? standing.rating : undefined;
    };
    this._all.move(before?.rating, after?.rating);
    this._active.move(active(before), active(after));
  }
}

/** The lowest and the highest of the active ratings. -1 if there are none. */
export function activeRange(kind: Kind, rows: readonly Pick<Rated, 'rating' | 'results'>[]) {
  const active = rows.filter((row) => isActive(kind, row));
  const ratingOf = ({ rating }: Pick<Rated, 'rating'>) => rating;
  return {
    min_rating: Math.round(smallest(active, ratingOf) ?? -1),
    max_rating: Math.round(largest(active, ratingOf) ?? -1),
  };
}

/** The rankings of all users. Only their latest ratings stay in memory. Each result keeps the place that it has brought. */
export class Rankings {
  private readonly _store: Store;
  private readonly _standings: Standings;
  private readonly _rankings = new Map<string, Ranking>();

  constructor(store: Store) {
    this._store = store;
    this._standings = store.records('standings');
  }

  /** Compares users by their ratings in a problem set. */
  inSet(setId: number): Ranking {
    return this._rankingOf(isBookSet(setId) ? 'books' : 'problems', String(setId));
  }

  /** Compares users by their ratings in games of some speed. */
  atSpeed(speed: string): Ranking {
    return this._rankingOf('games', speed);
  }

  /**
   * Whether the average rating after some of a user's results can be in a range. With `isWhole`, after all results of this
   * kind. Comparisons read only the results of users for whom it can.
   */
  canAverage(userId: number, kind: Kind, [from, to]: readonly [number, number], isWhole: boolean): boolean {
    const standings = Object.values(untracked(this._standings)[`${userId} ${kind}`] ?? {});
    const average = sumOf(standings, ({ sum }) => sum) / sumOf(standings, ({ count }) => count);
    const least = isWhole ? average : (smallest(standings, ({ lowest }) => lowest) ?? average);
    const most = isWhole ? average : (largest(standings, ({ highest }) => highest) ?? average);
    return least <= to + ROUNDING && most >= from - ROUNDING;
  }

  private _rankingOf(kind: Kind, name: string): Ranking {
    const ranking = this._rankings.get(name) ?? new Ranking(kind, name, this._store, this._standings);
    this._rankings.set(name, ranking);
    return ranking;
  }
}
