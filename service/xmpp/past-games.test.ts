/*
 * Checks that the answer about past games and the explorer's list of online games agree on drawn
 * outcomes: an agreed draw counts as 'd', while neither kind of abort shows up.
 */
import { expect, test } from 'vitest';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { onlineGames } from '../explorer/games.ts';
import type { GameRecord } from './game.ts';
import { pastGameAnswers } from './past-games.ts';

test('a game that was aborted is no result between two players', async () => {
  const reasons = ['game-aborted', 'draw-by-agree', 'abort-forced'];
  const games = reasons.map((reason) => ({
    id: reason,
    moves: [],
    position: INITIAL_FEN,
    ratings: {},
    outcome: { type: 'draw', reason },
  }));
  const records = games as unknown as GameRecord[];
  const answer = pastGameAnswers(() => records)['get-games'];
  // toMatchObject also compares the length of arrays, so one aborted game too many would fail
  // here.
  expect(await answer({ data: { number: 9 } } as never)).toMatchObject({ result: { games: [{ result: 'd' }] } });
  expect(onlineGames(records)).toMatchObject([{ result: 'd' }]);
});
