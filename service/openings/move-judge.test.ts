/*
 * Plays through restarts of the service by giving one store to several judges in turn, each with
 * fake engines. What one judge leaves in the store is all that the next one knows.
 */
import { expect, test } from 'vitest';
import { BoardState } from '../../src/chess/board-state.ts';
import type { Engines } from '../engine/engine.ts';
import { Store } from '../storage/store.ts';
import { MoveJudge } from './move-judge.ts';
import type { PlacedMove } from './repertoires.ts';

test('moves that were waiting for the engine when the service ended are judged after its next start', async () => {
  const store = new Store();
  const moves = [
    { key: new BoardState(BoardState.INITIAL_FEN).toPositionKey(), move: { lalg: 'e2e4' } },
  ] as unknown as PlacedMove[];
  // Never settles, so the position stays in the store as waiting.
  const never = { judge: () => new Promise(() => {}) } as unknown as Engines;
  expect(new MoveJudge(never, store).plan(moves)).toMatchObject({ actuallyAdded: 1 });
  const analysis = [{ evals: [{ score: 9, depth: 14 }] }];
  const engines = { judge: async () => ({ analysis }) } as unknown as Engines;
  const judge = new MoveJudge(engines, store);
  // The new judge works in the background, hence the polling. The depth of 14 is just enough to
  // count as known.
  await expect.poll(() => judge.plan(moves)).toMatchObject({ alreadyCached: 1, alreadyInQueue: 0 });
  expect(new MoveJudge(never, store).plan(moves)).toMatchObject({ alreadyCached: 1 });
});
