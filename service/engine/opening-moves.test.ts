/*
 * Checks when a known opening move is put in place of the engine's own lines for a position.
 */
import { expect, test } from 'vitest';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { trustOpening } from './opening-moves.ts';

const OTHER_START = INITIAL_FEN.replace('RNBQKBNR', 'RNBQKBN1');

// The answer is scored from the other side: -10 makes c2c4 worth 10. With 30 it is worth -30,
// which is 112 below e2e4, and the lines stay.
test.each([
  ['a known opening counts as the best move', INITIAL_FEN, 'c2c4', -10, ['c2c4 10']],
  ['an opening that loses a pawn stays a mistake', INITIAL_FEN, 'c2c4', 30, ['e2e4 82', 'd2d4 28']],
  ['a game from another position has no opening', OTHER_START, 'c2c4', -10, ['e2e4 82', 'd2d4 28']],
])('%s', (_, start, moveMade, answer, lines) => {
  const evals = [
    { pv: ['e2e4'], score: 82 },
    { pv: ['d2d4'], score: 28 },
  ];
  const [first] = trustOpening([{ moveMade, evals }, { evals: [{ pv: ['e7e5'], score: answer }] }], start);
  expect(first?.evals.map(({ pv, score }) => `${pv} ${score}`)).toEqual(lines);
});
