import { expect, onTestFinished, test, vi } from 'vitest';
import { seeded } from '../../src/chess/test-games.ts';
import { DAY } from '../../src/foundation/time/units.ts';
import { Accounts } from '../accounts/accounts.ts';
import { passing, Sessions } from '../accounts/sessions.ts';
import { STANDARD } from '../problems/problem-sets.ts';
import { type Attempt, Solvers } from '../problems/solvers.ts';
import { Store } from '../storage/store.ts';
import { FinishedGames } from '../xmpp/games/finished-games.ts';
import type { GameRecord } from '../xmpp/games/game.ts';
import type { Result } from './older-ladder.ts';
import { Rankings } from './older-rankings.ts';

const USERS = ['anna', 'bert', 'carl', 'dora', 'emil'];

/** A small service, and what its users have achieved so far. */
function openClub() {
  const store = new Store();
  const accounts = new Accounts(store);
  const sessions = new Sessions(store, accounts.devices, (session, next) => solvers.forget(session, next));
  const solvers = new Solvers(store, sessions);
  const finishedGames = new FinishedGames(store);
  for (const username of USERS) accounts.add({ username, email: '', password: '', verified: true, preferences: {} });
  const open = () => new Rankings({ accounts, solvers, finishedGames });
  return { store, accounts, sessions, solvers, finishedGames, open };
}

/** Counts the place that a player had at a time among all players. */
function recount(at: number, own: readonly Result[], everybody: readonly (readonly Result[])[]) {
  const latestOf = (results: readonly Result[]) =>
    results.toSorted((a, b) => a.at - b.at).findLast((result) => result.at <= at);
  const latest = everybody.flatMap((results) => latestOf(results) ?? []);
  const { rating = 0 } = latestOf(own) ?? {};
  return { rank: 1 + latest.filter((other) => other.rating > rating).length, players: latest.length };
}

test('ranks are right after new results, undone ones, those that a guest brings along, and changes of the clock', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { store, accounts, sessions, solvers, open } = openClub();
  const dice = seeded(3);
  const rankings = open();
  const ranking = rankings.inSet(STANDARD);
  const resultsOf = (id: number) => solvers.attemptsOf(id);
  const check = (ranks = ranking) => {
    const ids = accounts.all().map(({ id }) => id);
    for (const id of ids) {
      for (const result of resultsOf(id)) {
        expect(ranks.placeOf(id, result)).toEqual(recount(result.at, resultsOf(id), ids.map(resultsOf)));
      }
    }
  };
  let guest = sessions.open().session;
  for (let n = 1; n < 400; n++) {
    vi.advanceTimersByTime(dice(3)); // several results can come within one ms
    if (n % 30 === 0) vi.setSystemTime(Date.now() + dice(100) - 50);
    const attempt = { n, setId: STANDARD, at: Date.now(), rating: 1500 + dice(30) } as Attempt;
    const solve = () => solvers.record(dice(5) === 0 ? guest : passing(1 + dice(USERS.length)), attempt);
    const fail = () => {
      solve();
      check(); // has seen what will be undone
      throw new Error('lost');
    };
    if (n % 20 === 0) expect(() => store.change(fail)).toThrow('lost');
    else store.change(solve);
    if (n % 100 === 0) {
      const person = { username: `new${n}`, email: '', password: '', verified: true, preferences: {} };
      sessions.start(accounts.add(person).id, guest);
      guest = sessions.open().session;
    }
    if (n % 25 === 0) check();
  }
  expect(accounts.all()).toHaveLength(USERS.length + 3);
  check(open().inSet(STANDARD)); // as after a new start
});

test('a game changes the ratings of both players before they are ranked, and others may pass them later', () => {
  const { store, accounts, finishedGames, open } = openClub();
  accounts.add({ username: 'queen', email: '', password: '', verified: true, preferences: {} });
  const ranking = open().atSpeed('blitz');
  const play = (white: string, black: string, finishTime: number, ratings: { white: number; black: number }) => {
    const times = { initTime: 300, perMoveTime: 0, maxTime: 0 };
    finishedGames.add({ id: `${finishTime}`, white, black, rated: true, ...times, ratings, finishTime } as GameRecord);
  };
  play('anna', 'bert', 1, { white: 1500, black: 1600 });
  play('anna', 'Queen', 2, { white: 1550, black: 3000 });
  play('anna', 'bert', 3, { white: 1580, black: 1570 });
  expect(() =>
    store.change(() => {
      play('carl', 'dora', 4, { white: 1700, black: 1700 });
      throw new Error('lost');
    }),
  ).toThrow('lost');
  const places = [1500, 1550, 1580].map((rating, i) => ranking.placeOf(1, { at: 1000 * (i + 1), rating }));
  expect(places).toEqual([2, 2, 1].map((rank) => ({ rank, players: 2 })));
});

test('the latest rating is compared with those that all have now, an earlier one with those at its time', () => {
  const { solvers, open } = openClub();
  const ranking = open().inSet(STANDARD);
  const solve = (userId: number, at: number, rating: number) =>
    solvers.record(passing(userId), { n: at, setId: STANDARD, at, rating } as Attempt);
  for (let i = 1; i <= 60; i++) solve(1, i, 1500 + i);
  for (let i = 61; i <= 120; i++) solve(2, i, 1700);
  const rows = solvers.attemptsOf(1).map((attempt, i) => ({ ...attempt, results: i + 1 }));
  expect(ranking.standingOf(1, rows)).toMatchObject({ active_rank: 2, total_active: 2, min_rank: 1, max_rank: 1 });
  expect(ranking.standingOf(1, rows.slice(0, 50))).not.toHaveProperty('active_rank'); // nobody else was active
  expect(ranking.standingOf(1, rows.slice(0, 50))).toMatchObject({ min_rating: 1549, max_rating: 1550 });

  solve(1, Date.now() + DAY, 1800); // the clock is ahead, and is then set right
  solve(1, 121, 1690);
  const later = solvers.attemptsOf(1).map((attempt, i) => ({ ...attempt, results: i + 1 }));
  expect(ranking.standingOf(1, later)).toMatchObject({ active_rank: 2, min_rank: 1, max_rank: 2 });
});
