import type { Figures } from '../../src/stats/panels/info-rows.ts';
import { groupBy, largest, smallest } from './figures.ts';

/** A rating after a problem or a game. */
export interface Rated {
  at: number;
  rating: number;
  /** How many results it rests on. */
  results: number;
}

/** Where somebody stood among all who had a rating: 1 is the best. */
export interface Place {
  rank: number;
  players: number;
}

/** How uncertain a rating is that rests on this many results. */
const deviationAfter = (results: number) => Math.round(Math.max(45, 350 / Math.sqrt(1 + results / 2)));

/** Only ratings that are less uncertain than this are ranked. */
const RANKED_BELOW = { problems: 70, games: 145 };
type Kind = keyof typeof RANKED_BELOW;
const isActive = (kind: Kind) => (row: Rated) => deviationAfter(row.results) < RANKED_BELOW[kind];

/** A player's results, the oldest first. */
class Career {
  private readonly _results: readonly Rated[];
  /** How many results there were at the time last asked about. The next question is mostly near to it. */
  private _passed = 0;

  constructor(results: readonly Rated[]) {
    this._results = results;
  }

  /** The latest result at some time. */
  latestAt(at: number): Rated | undefined {
    const results = this._results;
    while (this._passed < results.length && (results[this._passed] as Rated).at <= at) this._passed++;
    while (this._passed > 0 && (results[this._passed - 1] as Rated).at > at) this._passed--;
    return this._passed > 0 ? results[this._passed - 1] : undefined;
  }
}

/** Ranks the players by one kind of rating, at any time. */
class Ladder {
  private readonly _players: readonly Career[];

  constructor(players: readonly (readonly Rated[])[]) {
    this._players = players.filter((results) => results.length > 0).map((results) => new Career(results));
  }

  /** Whether there is more than one player. Being the first of one is no honour. */
  get isContested(): boolean {
    return this._players.length > 1;
  }

  placeOf({ at, rating }: Pick<Rated, 'at' | 'rating'>): Place {
    const place = { rank: 1, players: 0 };
    for (const player of this._players) {
      const latest = player.latestAt(at);
      if (!latest) continue;
      place.players++;
      if (latest.rating > rating) place.rank++;
    }
    return place;
  }
}

/**
 * The best and the worst place that some results have brought, each among ratings of its own kind. `share` is the part
 * of the players down to this place: 0.02 stands for the best 2 %.
 */
export function placeRange<Row extends Rated>(
  rows: readonly Row[],
  everybody: readonly (readonly Row[])[],
  kindOf: (row: Row) => unknown,
) {
  const places = [...groupBy(rows, kindOf)].flatMap(([kind, part]) => {
    const ladder = new Ladder(everybody.map((results) => results.filter((row) => kindOf(row) === kind)));
    if (!ladder.isContested) return [];
    return part.map((row) => ladder.placeOf(row)).filter(({ players }) => players > 1);
  });
  const [first] = places;
  if (!first) return undefined;
  const shareOf = ({ rank, players }: Place) => rank / players;
  const best = places.reduce((top, place) => (shareOf(place) < shareOf(top) ? place : top), first);
  const worst = places.reduce((low, place) => (shareOf(place) > shareOf(low) ? place : low), first);
  return { best: { ...best, share: shareOf(best) }, worst: { ...worst, share: shareOf(worst) } };
}

/** The lowest and the highest of the ratings that are certain enough to be ranked. -1 if there are none. */
export function activeRange(kind: Kind, rows: readonly Rated[]) {
  const active = rows.filter(isActive(kind));
  const ratingOf = ({ rating }: Rated) => rating;
  return {
    min_rating: Math.round(smallest(active, ratingOf) ?? -1),
    max_rating: Math.round(largest(active, ratingOf) ?? -1),
  };
}

/** How good the latest rating is, also compared with all players. `everybody` has the results of all. */
export function standing(kind: Kind, rows: readonly Rated[], everybody: readonly (readonly Rated[])[]): Figures {
  const last = rows.at(-1);
  if (!last) return {};
  const isRanked = isActive(kind);
  const ladder = new Ladder(everybody.map((results) => results.filter(isRanked)));
  const ranks = ladder.isContested ? rows.filter(isRanked).map((row) => ladder.placeOf(row).rank) : [];
  // Others may have passed this player since.
  const isLatest = everybody.some((results) => results.at(-1)?.at === last.at);
  const { rank, players } = ladder.placeOf({ rating: last.rating, at: isLatest ? Date.now() : last.at });
  return {
    rating: last.rating,
    rd: deviationAfter(last.results),
    ...activeRange(kind, rows),
    ...(players > 1 && {
      active_rank: isRanked(last) ? rank : null,
      total_active: players,
      min_rank: smallest(ranks, Number) ?? -1,
      max_rank: largest(ranks, Number) ?? -1,
    }),
  };
}
