import { unescapeJidNode } from '../../src/foundation/util/text.ts';
import type { Figures } from '../../src/stats/panels/info-rows.ts';
import type { Accounts } from '../accounts/accounts.ts';
import type { FinishedGames } from '../xmpp/games/finished-games.ts';
import type { GameRecord, Side } from '../xmpp/games/game.ts';
import { isComputer } from '../xmpp/people/player-names.ts';
import { speedOf } from '../xmpp/people/player-ratings.ts';
import { largest, smallest } from './figures.ts';
import { Ladder, type Place, type Result } from './older-ladder.ts';
import { activeRange } from './rankings.ts';

/** A rating after a problem or a game. */
interface Rated extends Result {
  /** How many results it rests on. */
  results: number;
}

/** How uncertain a rating is that rests on this many results. */
const deviationAfter = (results: number) => Math.round(Math.max(45, 350 / Math.sqrt(1 + results / 2)));

/** Only ratings that are less uncertain than this are active. */
const ACTIVE_BELOW = { problems: 70, games: 145 };
type Kind = keyof typeof ACTIVE_BELOW;
const isActive = (kind: Kind, { results }: Pick<Rated, 'results'>) => deviationAfter(results) < ACTIVE_BELOW[kind];

/** Compares all users by one of their ratings, such as the one in blitz games. */
class Ranking {
  private readonly _kind: Kind;
  private readonly _all = new Ladder();
  /** Has only active ratings. */
  private readonly _active = new Ladder();
  /** By user id, how many results the user's rating rests on. */
  private readonly _results = new Map<number, number>();

  constructor(kind: Kind) {
    this._kind = kind;
  }

  /** Adds a user's next result. */
  add(userId: number, result: Result, isRated = true): void {
    const results = (this._results.get(userId) ?? 0) + Number(isRated);
    this._results.set(userId, results);
    this._all.add(userId, result);
    if (isActive(this._kind, { results })) this._active.add(userId, result);
  }

  /** Removes the result that was added last for a user. */
  takeBack(userId: number, result: Result, isRated = true): void {
    const results = this._results.get(userId) ?? 0;
    this._results.set(userId, results - Number(isRated));
    this._all.takeBack(userId, result);
    if (isActive(this._kind, { results })) this._active.takeBack(userId, result);
  }

  /** Works out the ranks of all results so far. */
  prepare(): void {
    for (const ladder of [this._all, this._active]) ladder.placeNow(0);
  }

  /** The place that a user's result has brought. */
  placeOf(userId: number, row: Result): Place {
    return this._all.placeOf(userId, row);
  }

  /** How good the last of some of a user's ratings is, also compared with those of all users. */
  standingOf(userId: number, rows: readonly Rated[]): Figures {
    const last = rows.at(-1);
    if (!last) return {};
    const active = rows.filter((row) => isActive(this._kind, row));
    const ranks = active.map((row) => this._active.placeOf(userId, row).rank);
    // Others may have passed this user since.
    const isLatest = this._all.isLatest(userId, last);
    const { rank, players } = isLatest ? this._active.placeNow(last.rating) : this._active.placeOf(userId, last);
    return {
      rating: last.rating,
      rd: deviationAfter(last.results),
      ...activeRange(this._kind, rows),
      ...(players > 1 && {
        active_rank: active.at(-1) === last ? rank : null,
        total_active: players,
        min_rank: smallest(ranks, Number) ?? -1,
        max_rank: largest(ranks, Number) ?? -1,
      }),
    };
  }
}

interface Sources {
  accounts: Accounts;
  finishedGames: FinishedGames;
}

/** The rankings of all users, which each new result changes. To make them for a question would take too long. */
export class Rankings {
  private readonly _atSpeeds = new Map<string, Ranking>();

  constructor({ accounts, finishedGames }: Sources) {
    const eachPlayer = (act: (ranking: Ranking, userId: number, result: Result, isRated: boolean) => void) => {
      return (game: Readonly<GameRecord>) => {
        for (const side of ['white', 'black'] as const) {
          const name = game[side];
          // A user can be called "queen", like the computer player "Queen".
          const user = isComputer(name) ? undefined : accounts.byName(unescapeJidNode(name));
          if (user) act(this.atSpeed(speedOf(game)), user.id, resultOf(game, side), game.rated);
        }
      };
    };
    finishedGames.follow(
      eachPlayer((ranking, ...result) => ranking.add(...result)),
      eachPlayer((ranking, ...result) => ranking.takeBack(...result)),
    );
    for (const ranking of this._atSpeeds.values()) ranking.prepare();
  }

  /** Compares users by their ratings in games of some speed. */
  atSpeed(speed: string): Ranking {
    return find(this._atSpeeds, speed, 'games');
  }
}

function find<Key>(rankings: Map<Key, Ranking>, key: Key, kind: Kind): Ranking {
  const ranking = rankings.get(key) ?? new Ranking(kind);
  rankings.set(key, ranking);
  return ranking;
}

/** When a player's game ended, and the player's rating after it. */
function resultOf({ finishTime = 0, ratings, ratingDelta }: Readonly<GameRecord>, side: Side): Result {
  return { at: finishTime * 1000, rating: ratings[side] + (ratingDelta?.[side] ?? 0) };
}
