import { INITIAL_FEN } from '../../../src/chess/board-state.ts';
import type { GameRecord } from './game.ts';

/** A finished game for tests. By default, White has won it in blitz after 1.e4 e5. */
export function finishedGame(id: string, white: string, black: string, more: Partial<GameRecord> = {}): GameRecord {
  return {
    ...{ id, white, black, rated: true, initTime: 300, perMoveTime: 0, maxTime: 0 },
    ...{ ratings: { white: 1500, black: 1600 }, times: { white: 9, black: 9 }, position: INITIAL_FEN, ply: 3 },
    moves: ['e2e4', 'e7e5'].map((mv) => ({ mv, thinkTime: 1, timeRemaining: 9 })),
    outcome: { type: 'won', side: 'white', reason: 'resigned' },
    finishTime: 1_700_000_000,
    ...more,
  };
}
