/*
 * Checks that figures put together from each user's stored sums equal those worked out directly
 * from all the games. Random but repeatable games are added one by one, some with verdicts, and
 * both ways are compared after each. So the stored sums of earlier rounds are used again, and must
 * be replaced once a user's games have changed.
 */
import { expect, test } from 'vitest';
import { seeded } from '../../src/chess/test-games.ts';
import { atOnce } from '../../src/foundation/util/slices.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Store } from '../storage/store.ts';
import { FinishedGames } from '../xmpp/games/finished-games.ts';
import { finishedGame } from '../xmpp/games/test-games.ts';
import { gameFigures } from './game-queries.ts';
import { rankPlayers } from './game-records.ts';
import { sumUpAllGames } from './game-sums.ts';
import { Rankings } from './rankings.ts';
import { summarize } from './summary.ts';

test('what is stored of the figures over all games changes with each game, and with each analysis', () => {
  const store = new Store();
  const accounts = new Accounts(store);
  const rankings = new Rankings(store);
  const finishedGames = new FinishedGames(store, rankPlayers(rankings, accounts));
  const names = ['anna', 'bert', 'carl', 'dora'];
  for (const username of names) accounts.add({ username, email: '', password: '', verified: true, preferences: {} });
  const dice = seeded(5);
  const playersIn = (from: number, to: number) =>
    names.filter((name) => {
      const ratings = finishedGames.of(name).map(({ rating }) => rating);
      // Without games this is 0 / 0, so NaN, which fails both comparisons and leaves the player
      // out.
      const average = ratings.reduce((sum, rating) => sum + rating, 0) / ratings.length;
      return average >= from && average <= to;
    });
  for (let i = 0; i < 60; i++) {
    const [white, black] = [dice(4), (dice(3) + 1) % 4];
    if (white === black) continue;
    // Ratings lie about 100 apart from player to player, so the range below takes in bert and
    // carl, but neither anna nor dora.
    const ratings = { white: 1400 + 100 * white + dice(30), black: 1400 + 100 * black + dice(30) };
    const played = ['e2e4', 'd7d5', 'e4d5', 'd8d5'].slice(0, 1 + dice(4));
    const moves = played.map((mv) => ({ mv, thinkTime: dice(40), timeRemaining: 9 + dice(40) }));
    const game = finishedGame(`g${i}`, names[white] ?? '', names[black] ?? '', { ratings, moves });
    finishedGames.add(game);
    // The losses are 20, 200, 0 and 10: black's first move is a blunder, and white's answer to it
    // is good.
    if (dice(2)) finishedGames.judge(game.id, '30 10 2,0 -200 3,200 200 1,-200 -210 2');
    // Leaves out a figure, as an older version of the service may have.
    const stored = names.map((name) => store.records<{ sums: Record<string, unknown> }>(`game figures of ${name}`).all);
    // The version still matches after this, so only the check for missing figures makes `sumsOf`
    // read the games again.
    if (i % 4 === 0) for (const each of stored) delete each?.sums.total_game_duration;
    const range = [1500, 1650] as const;
    const rows = playersIn(...range).flatMap((name) => atOnce(finishedGames.studied(name)));
    const sums = atOnce(sumUpAllGames(accounts.all(), range, { store, rankings, finishedGames }));
    const expected = summarize(rows, 0, gameFigures());
    expect(Object.keys(sums ?? {})).toEqual(Object.keys(expected ?? {}));
    for (const [name, value] of Object.entries(expected ?? {})) {
      // Joined sums add the same numbers in another order, so the last digits may differ.
      if (typeof value === 'number') expect(sums?.[name as keyof typeof sums], name).toBeCloseTo(value, 9);
      else expect(sums?.[name as keyof typeof sums], name).toBe(value);
    }
  }
});
