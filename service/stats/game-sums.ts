import { escapeNode } from '../../src/playing/xmpp/addresses.ts';
import type { StatsAggregate } from '../../src/stats/tables/summary-formats.ts';
import type { User } from '../accounts/accounts.ts';
import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import type { FinishedGames } from '../xmpp/games/finished-games.ts';
import { gameFigures } from './game-queries.ts';
import type { Rankings } from './rankings.ts';
import { addRow, resultsOf } from './summary.ts';

/** Change this number whenever a figure counts something else than before. */
const FORMAT = 1;
const FIGURES = Object.keys(gameFigures());

/** What all games of a user add to the figures, by their names. */
type Sums = Record<string, number[]>;

interface Sources {
  store: Store;
  finishedGames: FinishedGames;
  rankings: Rankings;
}

/** Works out the figures over all games of those users whose average rating is in a range. Works step by step. */
export function* sumUpAllGames(
  users: readonly User[],
  range: readonly [number, number],
  sources: Sources,
): Generator<void, StatsAggregate | undefined> {
  const { finishedGames, rankings } = sources;
  const figures = gameFigures();
  for (const { id, username } of users) {
    const name = escapeNode(username);
    if (!rankings.canAverage(id, 'games', range, finishedGames.hasAllOf(name))) continue;
    const sums = yield* sumsOf(name, sources);
    yield;
    const [ratings = 0, count = 0] = sums.av_user_rating ?? [];
    const isInRange = count > 0 && ratings / count >= range[0] && ratings / count <= range[1];
    if (isInRange) for (const key in figures) figures[key]?.join(sums[key] ?? []);
  }
  return resultsOf(figures);
}

/** Reads the games of a user only if they have changed since the last time. Otherwise, comparisons would take too long. */
function* sumsOf(name: string, { store, finishedGames }: Sources): Generator<void, Sums> {
  const kept = store.records<{ version: string; sums: Sums }>(`game figures of ${name}`);
  const version = `${FORMAT} ${finishedGames.versionOf(name)}`;
  const known = untracked(kept).all;
  // An older version of the service may have stored fewer figures.
  if (known?.version === version && FIGURES.every((figure) => figure in known.sums)) return known.sums;
  const figures = gameFigures();
  for (const game of yield* finishedGames.studied(name)) {
    addRow(figures, game, 0);
    yield;
  }
  const sums = Object.fromEntries(Object.entries(figures).map(([key, figure]) => [key, figure.sum()]));
  store.cache(() => {
    kept.all = { version, sums };
  });
  return sums;
}
