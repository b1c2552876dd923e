// Hundreds of online games a minute: the devices share a page, and time is fake.
import { expect, test, vi } from 'vitest';
import { playManyGames } from '../../src/playing/game/test-many-games.ts';
import { eachSeed } from './each-seed.ts';

// A fake clock jumps, which the real function takes for the sleep of the computer.
vi.mock(import('../../service/awake-time.ts'), () => ({ awakeTime: () => Date.now() / 1000 }));

const GAMES = 100;

test('all devices show what the service knows, in the middle of games and at their ends', () =>
  eachSeed(async (dice, log) => {
    log.push(...Array(GAMES).fill('a game'));
    expect(playManyGames(GAMES, dice).faults).toEqual([]);
  }));
