import { expect, test } from 'vitest';
import { seeded } from '../../src/chess/test-games.ts';
import { STANDARD } from '../problems/problem-sets.ts';
import { Store } from '../storage/store.ts';
import { Rankings, type Rated } from './rankings.ts';

/** From this result on, a rating in a problem set is active. */
const ACTIVE_FROM = 49;

test('each result brings the place that it had at its arrival, also after undone ones and a new start', () => {
  const store = new Store();
  const dice = seeded(3);
  const careers = new Map<number, number[]>();
  let ranking = new Rankings(store).inSet(STANDARD);
  const placeIn = (ratings: number[], rating: number) => 1 + ratings.filter((other) => other > rating).length;
  for (let n = 1; n < 1000; n++) {
    const [userId, rating] = [dice(9), 1500 + dice(30)];
    const add = () => {
      ranking.add(userId, { at: n, rating });
      return ranking.placeOf(userId);
    };
    const fail = () => {
      add();
      throw new Error('lost');
    };
    if (n % 20 === 0) expect(() => store.change(fail)).toThrow('lost');
    if (n % 100 === 0) ranking = new Rankings(store).inSet(STANDARD);
    const own = [...(careers.get(userId) ?? []), rating];
    careers.set(userId, own);
    const latest = [...careers.values()].map((ratings) => ratings.at(-1) as number);
    const active = [...careers.values()].flatMap(
      (ratings) => (ratings[ACTIVE_FROM - 1] && (ratings.at(-1) as number)) || [],
    );
    const activeRank = own.length < ACTIVE_FROM ? 0 : placeIn(active, rating);
    expect(store.change(add)).toEqual([placeIn(latest, rating), latest.length, activeRank, active.length]);
  }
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
  expect(ranking.standingOf(1, rows)).toMatchObject({ active_rank: 2, total_active: 2, min_rank: 1, max_rank: 1 });
  expect(ranking.standingOf(1, rows.slice(0, 50))).not.toHaveProperty('active_rank'); // nobody else was active
  expect(ranking.standingOf(1, rows.slice(0, 50))).toMatchObject({ min_rating: 1549, max_rating: 1550 });
  solve(1, 121, 1690);
  expect(ranking.standingOf(1, rows)).toMatchObject({ active_rank: 2, min_rank: 1, max_rank: 2 });
});
