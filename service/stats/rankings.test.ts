/*
 * Checks the places stored with results by working them out again in a slow, plain way. The first
 * test records random attempts of users and guests, undoes some, and then replays the list of
 * arrivals to compare each place. The second feeds one ranking directly and looks at its figures
 * for the latest and for earlier results.
 */
import { expect, test } from 'vitest';
import { seeded } from '../../src/chess/test-games.ts';
import { Accounts } from '../accounts/accounts.ts';
import { passing, Sessions } from '../accounts/sessions.ts';
import { STANDARD } from '../problems/problem-sets.ts';
import { type Attempt, Solvers } from '../problems/solvers.ts';
import { Store } from '../storage/store.ts';
import { Rankings, type Rated } from './rankings.ts';

/** From this result on, a rating in a problem set is active. */
const ACTIVE_FROM = 49;

test('each result keeps the place of its arrival, whatever was undone, and whoever was a guest before', () => {
  const store = new Store();
  const accounts = new Accounts(store);
  // `solvers` is declared below, which works because the callback runs later. It also reaches the
  // newest `Solvers` after each replacement in the loop.
  const sessions = new Sessions(store, accounts.devices, (session, next) => solvers.forget(session, next));
  let solvers = new Solvers(store, sessions);
  const dice = seeded(3);
  const arrived: { userId: number; rating: number; n: number }[] = [];
  let guest = sessions.open().session;
  let ofGuest: typeof arrived = [];
  for (let n = 1; n < 1000; n++) {
    // 0 stands for the current guest, 1 to 8 for users.
    const userId = dice(9);
    const rating = 1500 + dice(30);
    const solve = () => {
      solvers.record(userId ? passing(userId) : guest, { n, setId: STANDARD, at: Date.now(), rating } as Attempt);
    };
    const fail = () => {
      solve();
      throw new Error('lost');
    };
    // This attempt is recorded and undone before it is recorded for good, so anything left over
    // would shift later ranks.
    if (n % 20 === 0) expect(() => store.change(fail)).toThrow('lost');
    store.change(solve);
    (userId ? arrived : ofGuest).push({ userId, rating, n });
    if (n % 300 === 0) {
      sessions.start(n, guest);
      // A guest's results join the ranking only now, after result `n`, but keep their own order.
      arrived.push(...ofGuest.map((result) => ({ ...result, userId: n })));
      ofGuest = [];
      guest = sessions.open().session;
      solvers = new Solvers(store, sessions); // as after a new start
    }
  }
  const careers = new Map<number, number[]>();
  const rankIn = (ratings: readonly number[], rating: number) => 1 + ratings.filter((other) => other > rating).length;
  for (const { userId, rating, n } of arrived) {
    const own = [...(careers.get(userId) ?? []), rating];
    careers.set(userId, own);
    const latest = [...careers.values()].map((ratings) => ratings.at(-1) ?? 0);
    // After 48 results the deviation is 350 / 5 = 70, which is not below 70. After 49 it rounds to
    // 69, so the rating counts. Users with fewer results add nothing to this list.
    const active = [...careers.values()].flatMap((ratings) => ratings.slice(ACTIVE_FROM - 1).slice(-1));
    const activeRank = own.length < ACTIVE_FROM ? 0 : rankIn(active, rating);
    const { place } = solvers.attemptsOf(userId).find((attempt) => attempt.n === n) ?? {};
    expect(place).toEqual([rankIn(latest, rating), latest.length, activeRank, active.length]);
  }
  // Users 1 to 8, and the guests who became users 300, 600 and 900. The last guest never signs in.
  expect(careers.size).toBe(8 + 3);
});

test('the latest rating is compared with those that all have now, an earlier one with those at its time', () => {
  const ranking = new Rankings(new Store()).inSet(STANDARD);
  const rows: Rated[] = [];
  const solve = (userId: number, at: number, rating: number) => {
    ranking.add(userId, { at, rating });
    if (userId === 1) rows.push({ at, rating, results: rows.length + 1, place: ranking.placeOf(1) });
  };
  for (let i = 1; i <= 60; i++) solve(1, i, 1500 + i);
  for (let i = 61; i <= 120; i++) solve(2, i, 1700);
  // Results 49 to 60 were stored with rank 1, when nobody else was active. The latest rating,
  // 1560, is now behind 1700.
  expect(ranking.standingOf(1, rows)).toMatchObject({ active_rank: 2, total_active: 2, min_rank: 1, max_rank: 1 });
  expect(ranking.standingOf(1, rows.slice(0, 50))).not.toHaveProperty('active_rank'); // nobody else was active
  expect(ranking.standingOf(1, rows.slice(0, 50))).toMatchObject({ min_rating: 1549, max_rating: 1550 });
  solve(1, 121, 1690);
  // 1690 arrives behind 1700, so a stored rank 2 joins the earlier ones.
  expect(ranking.standingOf(1, rows)).toMatchObject({ active_rank: 2, min_rank: 1, max_rank: 2 });
});
