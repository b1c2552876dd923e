/*
 * Plays a thousand random games between two users whose connections break, and expects no device
 * to differ from the service.
 */
import { expect, test, vi } from 'vitest';
import { seeded } from '../../chess/test-games.ts';
import { playManyGames } from './test-many-games.ts';

// A fake clock jumps, which the real function takes for the sleep of the computer.
vi.mock('../../../service/awake-time.ts', () => ({ awakeTime: () => Date.now() / 1000 }));

test('1,000 games over slow and breaking lines end alike for both players and the service', {
  timeout: 900_000,
}, () => {
  // The fixed seed lets a failing run be repeated.
  const { faults, endings, lost } = playManyGames(1000, seeded(4));
  expect(faults).toEqual([]);
  const usual = ['checkmate', 'draw-by-agree', 'game-aborted', 'out-of-time', 'resigned', 'resigned-forced'];
  expect(endings).toEqual(expect.arrayContaining(usual));
  const news = ['message game', 'message move', 'message offer-draw', 'message reject-draw', 'message x'];
  const acts = ['iq move', 'iq offer-draw', 'iq accept-draw', 'iq resign', 'presence x'];
  // Makes sure that the run really lost each of these kinds of message; others may be among them.
  expect(lost).toEqual(expect.arrayContaining([...news, ...acts]));
});
