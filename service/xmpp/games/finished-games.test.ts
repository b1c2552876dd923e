/*
 * Exercises the archive of finished games on its own, mostly over an in-memory store. Games go in
 * with `add` and come out per player through `of`, `studied`, `unseenBy` and `readAll`. Opening a
 * second archive on the same store stands for a restart, and `store.change` shows what a failed
 * change leaves behind. One test adds accounts and rankings, since a game also records the places
 * of its players.
 */
import { expect, test, vi } from 'vitest';
import { atOnce } from '../../../src/foundation/util/slices.ts';
import { Accounts } from '../../accounts/accounts.ts';
import { rankPlayers } from '../../stats/game-records.ts';
import { Rankings } from '../../stats/rankings.ts';
import { Memory, NotSaved, Store } from '../../storage/store.ts';
import { FinishedGames } from './finished-games.ts';
import { finishedGame } from './test-games.ts';

test('a player finds the last games again, however many others play', () => {
  const finished = new FinishedGames(new Store(), undefined, 40);
  let played = 0;
  const play = (white: string, black: string, count: number) => {
    for (let i = 0; i < count; i++) finished.add(finishedGame(`g${++played}`, white, black));
  };
  play('ann', 'bob', 30);
  // Bob now has 130 games but finds only his latest 50. The first 30 stay because Ann still needs
  // them, so 30 + 50 are kept.
  play('bob', 'cid', 100);
  expect([finished.of('ann').length, finished.of('bob').length]).toEqual([30, 50]);
  expect([...finished.readAll()]).toHaveLength(30 + 50);
  // Ann now has 70 games, and her latest 50 begin at g21, so neither player needs g1 any longer.
  play('ann', 'dan', 40);
  expect(finished.find('g1')).toBeUndefined();
  play('guest1', 'guest2', 1);
  play('guest3', 'guest4', 40);
  expect(finished.of('guest2')).toEqual([]);
});

test('while the disk is full, games keep their order, and their players can still look at them', () => {
  const medium = new Memory();
  const store = new Store(medium);
  const finished = new FinishedGames(store, undefined, 40);
  const play = (i: number) => store.change(() => finished.add(finishedGame(`g${i}`, 'ann', 'bob')));
  for (let i = 1; i < 60; i++) play(i);
  const write = vi.spyOn(medium, 'write').mockImplementation(() => {
    throw new Error('full');
  });
  expect(() => play(60)).toThrow(NotSaved);
  expect(store.change(() => atOnce(finished.studied('ann')))).toHaveLength(59);
  write.mockRestore();
  // g60 is added a second time here. The ids run from g69 down to g21 without a gap or a double,
  // so the failed attempt has left no trace.
  for (let i = 60; i < 70; i++) play(i);
  const ids = Array.from({ length: 49 }, (_, i) => `g${69 - i}`);
  expect(finished.of('ann').map(({ id }) => id)).toEqual(ids);
});

test('games from older versions keep what was still to be done with them, and are replayed when needed', () => {
  const store = new Store();
  const older = store.records<object>('finished-games');
  older.g1 = { ...finishedGame('g1', 'ann', 'bob', { verdicts: '30 30 1,-30 -90 3' }), unseenBy: ['bob'] };
  older.g2 = { ...finishedGame('g2', 'bob', 'ann'), awaitsAnalysis: true };
  const open = () => new FinishedGames(store);
  // The first opening meets the older records, the second what the first has made of them. Both
  // must lead to the same games.
  open();
  const finished = open();
  expect(finished.of('bob').map(({ id }) => id)).toEqual(['g2', 'g1']);
  expect(finished.unseenBy('bob')).toEqual([{ id: 'g1', opponent: 'ann' }]);
  expect([finished.see('g1', 'bob'), finished.see('g1', 'bob'), open().unseenBy('bob')]).toEqual([true, false, []]);
  expect(finished.unanalysed).toEqual(['g2']);
  const judged = () => atOnce(finished.studied('bob')).map((game) => game.judged?.own.pawns);
  // Bob has Black in g1, where -30 to -90 makes 60, and White in g2, where 30 to 10 later makes
  // 20. `studied` begins with the oldest game, `of` with the latest.
  expect(judged()).toEqual([60, undefined]);
  finished.judge('g2', '30 10 2,0 0 1');
  expect([judged(), open().unanalysed]).toEqual([[60, 20], []]);
  expect(open().find('g2')?.verdicts).toBe('30 10 2,0 0 1');
});

test('a game changes the ratings of both players before they are ranked', () => {
  const store = new Store();
  const accounts = new Accounts(store);
  for (const username of ['anna', 'bert', 'carl', 'queen']) {
    accounts.add({ username, email: '', password: '', verified: true, preferences: {} });
  }
  const finished = new FinishedGames(store, rankPlayers(new Rankings(store), accounts));
  const play = (white: string, black: string, ratings: { white: number; black: number }) => {
    finished.add(finishedGame(`g${finished.of('anna').length}`, white, black, { ratings }));
  };
  play('anna', 'bert', { white: 1500, black: 1600 });
  play('anna', 'Queen', { white: 1550, black: 3000 });
  const fail = () => {
    play('anna', 'carl', { white: 1700, black: 1700 });
    throw new Error('lost');
  };
  // The error undoes the whole change. Otherwise Carl would be ranked as a third player, and the
  // places below would count three.
  expect(() => store.change(fail)).toThrow('lost');
  play('anna', 'bert', { white: 1580, black: 1570 });
  expect(finished.of('anna').map(({ place = [] }) => place.slice(0, 2))).toEqual([
    [1, 2],
    [2, 2],
    [2, 2],
  ]);
  expect(finished.of('Queen')[0]).not.toHaveProperty('place'); // a user is called "queen"
});
