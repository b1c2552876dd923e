/*
 * Ends two games in one set of rooms, then opens another on the same store, as a restart would,
 * and lets `GameAnalyses` resume what was left there.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { EnginePool, EngineTask } from '../../engine/engine-pool.ts';
import type { EngineProcess } from '../../engine/engine-process.ts';
import { Store } from '../../storage/store.ts';
import { PlayerRatings } from '../people/player-ratings.ts';
import { Switchboard } from '../switchboard.ts';
import { enter } from '../test-caller.ts';
import { GameAnalyses } from './game-analyses.ts';
import { Rooms } from './rooms.ts';

test('a rated game whose analysis the end of the service has interrupted is analysed at the next start', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const store = new Store();
  const switchboard = new Switchboard();
  const rooms = new Rooms(store, new PlayerRatings(store), switchboard, () => {});
  switchboard.open('gameroom', rooms);
  for (const rated of [true, false]) {
    rooms.start('ann', 'bob', { initTime: 300, perMoveTime: 0, maxTime: 0, rated });
    // A move comes before the resignation, so that the game has something to analyse. Only g1 is
    // rated, and only g1 may turn up in `analysed`.
    rooms.gamesOf('ann')[0]?.play('white', 'e2e4', '');
    enter(switchboard, 'ann', `${rated ? 'g1' : 'g2'}@gameroom.play.localhost`)('<resign/>');
  }
  rooms.close();
  const { finished } = new Rooms(store, new PlayerRatings(store), new Switchboard(), () => {});
  const engine = { search: async () => {} } as unknown as EngineProcess;
  // This pool does the work at once, with an engine whose search finds nothing.
  const pool = { free: 1, use: ({ work }: EngineTask) => work(engine) } as unknown as EnginePool;
  const analysed: string[] = [];
  const resumed = new GameAnalyses(pool, finished, ({ id }) => analysed.push(id)).resume();
  // `resume` first waits ten seconds on the fake clock, so awaiting it before this step would
  // never end.
  await vi.advanceTimersByTimeAsync(10_000);
  await resumed;
  expect([analysed, finished.unanalysed, finished.find('g1')?.verdicts]).toEqual([['g1'], [], expect.any(String)]);
});
