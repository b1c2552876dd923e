/*
 * Checks how finished games change the ratings of both players: by whole numbers, by less for an
 * expected win than for a surprising one, and not at all for an aborted game.
 */
import { expect, test } from 'vitest';
import { Store } from '../../storage/store.ts';
import type { GameRecord } from '../games/game.ts';
import { finishedGame } from '../games/test-games.ts';
import { PlayerRatings } from './player-ratings.ts';

test('ratings are whole numbers, and differ by what a game has changed', () => {
  const ratings = new PlayerRatings(new Store());
  const times = { initTime: 300, perMoveTime: 0, maxTime: 0 };
  const game = { ...times, white: 'ann', black: 'bob', outcome: { type: 'won', side: 'white' } } as GameRecord;
  const changes = [1, 2].map(() => ratings.settle(game).white);
  expect(changes).toEqual([16, 15]);
  // Both changes add up: 1500 + 16 + 15 = 1531.
  expect(ratings.of('ann', times)).toBe(1531);
});

test.each<[string, GameRecord['outcome'], change: number]>([
  ['a win', { type: 'won', side: 'white', reason: 'checkmate' }, 15],
  ['a defeat', { type: 'won', side: 'black', reason: 'checkmate' }, -17],
  ['a draw', { type: 'draw', reason: 'draw-by-agree' }, -1],
  ['an aborted game', { type: 'draw', reason: 'game-aborted' }, 0],
])('%s against a weaker player changes the rating by what it is worth', (_, outcome, change) => {
  const ratings = new PlayerRatings(new Store());
  const game = finishedGame('g1', 'ann', 'bob');
  // The first game makes ann the stronger player. Only with such a gap does a draw cost her a
  // point, and a defeat (17) more than a win brings (15).
  ratings.settle(game);
  expect(ratings.settle({ ...game, outcome }).white).toBe(change);
});
