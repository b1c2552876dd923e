/*
 * Stores three games that all count as draws by their type, and checks that both the answer to a
 * player and the export for the explorer look at the reason as well.
 */
import { expect, test } from 'vitest';
import { onlineGames } from '../../explorer/games.ts';
import { Store } from '../../storage/store.ts';
import { FinishedGames } from './finished-games.ts';
import { pastGameAnswers } from './past-games.ts';
import { finishedGame } from './test-games.ts';

test('a game that was aborted is no result between two players', async () => {
  const finished = new FinishedGames(new Store());
  for (const reason of ['game-aborted', 'draw-by-agree', 'abort-forced']) {
    finished.add(finishedGame(reason, 'ann', 'bob', { outcome: { type: 'draw', reason } }));
  }
  const answer = pastGameAnswers(finished)['get-games'];
  const filters = [
    ['player1Username', '=', ['ann']],
    ['player2Username', '=', ['bob']],
  ];
  const reply = await answer({ data: { number: 9, filters } } as never);
  // `toMatchObject` also compares the length of an array, so the two aborted games must be absent.
  expect(reply).toMatchObject({ result: { games: [{ game_id: 'draw-by-agree', result: 'd' }] } });
  expect(onlineGames([...finished.readAll()])).toMatchObject([{ result: 'd' }]);
});
