import { expect, test } from 'vitest';
import { Store } from '../../storage/store.ts';
import type { GameRecord } from '../games/game.ts';
import { PlayerRatings } from './player-ratings.ts';

test('ratings are whole numbers, and differ by what a game has changed', () => {
  const ratings = new PlayerRatings(new Store());
  const times = { initTime: 300, perMoveTime: 0, maxTime: 0 };
  const game = { ...times, white: 'ann', black: 'bob', outcome: { type: 'won', side: 'white' } } as GameRecord;
  const changes = [1, 2].map(() => ratings.settle(game).white);
  expect(changes).toEqual([16, 15]);
  expect(ratings.of('ann', times)).toBe(1531);
});
