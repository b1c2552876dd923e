/*
 * Checks the ranks that finished games give to their players, each seen at the time of its game.
 * `openClub` builds a store with five accounts, and `open` attaches the rankings to its finished
 * games. That happens before `play` adds any, so each game arrives as a new result.
 */
import { expect, test } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Store } from '../storage/store.ts';
import { FinishedGames } from '../xmpp/games/finished-games.ts';
import type { GameRecord } from '../xmpp/games/game.ts';
import { Rankings } from './older-rankings.ts';

const USERS = ['anna', 'bert', 'carl', 'dora', 'emil'];

/** A small service, and what its users have achieved so far. */
function openClub() {
  const store = new Store();
  const accounts = new Accounts(store);
  const finishedGames = new FinishedGames(store);
  for (const username of USERS) accounts.add({ username, email: '', password: '', verified: true, preferences: {} });
  const open = () => new Rankings({ accounts, finishedGames });
  return { store, accounts, finishedGames, open };
}

test('a game changes the ratings of both players before they are ranked, and others may pass them later', () => {
  const { store, accounts, finishedGames, open } = openClub();
  accounts.add({ username: 'queen', email: '', password: '', verified: true, preferences: {} });
  const ranking = open().atSpeed('blitz');
  const play = (white: string, black: string, finishTime: number, ratings: { white: number; black: number }) => {
    const times = { initTime: 300, perMoveTime: 0, maxTime: 0 };
    finishedGames.add({ id: `${finishTime}`, white, black, rated: true, ...times, ratings, finishTime } as GameRecord);
  };
  play('anna', 'bert', 1, { white: 1500, black: 1600 });
  // The account `queen` must gain nothing here, since `Queen` is a computer player. Counted as
  // that account, it would make three players at time 2.
  play('anna', 'Queen', 2, { white: 1550, black: 3000 });
  play('anna', 'bert', 3, { white: 1580, black: 1570 });
  expect(() =>
    store.change(() => {
      play('carl', 'dora', 4, { white: 1700, black: 1700 });
      throw new Error('lost');
    }),
  ).toThrow('lost');
  // Finish times in seconds become milliseconds. Against bert's 1600, anna is second with 1500 and
  // 1550, then first with 1580 against his 1570.
  const places = [1500, 1550, 1580].map((rating, i) => ranking.placeOf(1, { at: 1000 * (i + 1), rating }));
  expect(places).toEqual([2, 2, 1].map((rank) => ({ rank, players: 2 })));
});
