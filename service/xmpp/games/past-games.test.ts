import { expect, test } from 'vitest';
import { INITIAL_FEN } from '../../../src/chess/board-state.ts';
import { onlineGames } from '../../explorer/games.ts';
import { Store } from '../../storage/store.ts';
import { FinishedGames } from './finished-games.ts';
import type { GameRecord } from './game.ts';
import { pastGameAnswers } from './past-games.ts';

test('a game that was aborted is no result between two players', async () => {
  const reasons = ['game-aborted', 'draw-by-agree', 'abort-forced'];
  const games = reasons.map((reason) => ({
    id: reason,
    white: 'ann',
    black: 'bob',
    moves: [],
    position: INITIAL_FEN,
    ratings: {},
    outcome: { type: 'draw', reason },
  }));
  const records = games as unknown as GameRecord[];
  const answer = pastGameAnswers(() => records)['get-games'];
  expect(await answer({ data: { number: 9 } } as never)).toMatchObject({ result: { games: [{ result: 'd' }] } });
  expect(onlineGames(records)).toMatchObject([{ result: 'd' }]);
});

test('a player finds his last games again, however many others play', () => {
  const finished = new FinishedGames(new Store(), 2);
  const play = (id: string, white: string, black: string) => finished.add({ id, white, black } as GameRecord);
  play('a', 'ann', 'bob');
  for (const id of ['b', 'c', 'd']) play(id, 'bob', 'cid');
  expect(finished.all.map(({ id }) => id)).toEqual(['a', 'c', 'd']);
  for (const id of ['e', 'f']) play(id, 'ann', 'dan');
  expect(finished.all.map(({ id }) => id)).toEqual(['c', 'd', 'e', 'f']);
  for (const guest of [1, 2, 3]) play(`of guest ${guest}`, `guest${guest}`, 'bob');
  expect(finished.find('of guest 1')).toBeUndefined();
});
