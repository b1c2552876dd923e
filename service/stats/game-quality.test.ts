/*
 * Checks how an engine's verdicts become losses, and what both players see of a game. Losses are
 * tested on single verdicts, then verdicts are written and read back, and at last one game is
 * summed up from each side, before and after it gets verdicts.
 */
import { expect, test } from 'vitest';
import type { AnalysedLine } from '../../src/chess/engine-lines.ts';
import { centipawns } from '../../src/chess/quality/compare.ts';
import { readVerdicts, writeVerdicts } from '../engine/game-verdicts.ts';
import type { Side } from '../xmpp/games/game.ts';
import { finishedGame } from '../xmpp/games/test-games.ts';
import { lossOf } from './game-quality.ts';
import { study, summarize } from './game-records.ts';

const mate = (score: number) => ({ isMate: true, score });

// A loss is held between 0 and 1200: from 100 to -800 it is 900, but from 2000 to 0 only 1200.
// Missing a mate costs 1200 whatever the scores.
test.each([
  ['the best move', centipawns(30), centipawns(30), 0],
  ['one that turns out better', centipawns(30), centipawns(45), 0],
  ['a lost queen', centipawns(100), centipawns(-800), 900],
  ['more than there is to lose', centipawns(2000), centipawns(0), 1200],
  ['a missed mate', mate(2), centipawns(900), 1200],
  ['a longer mate', mate(2), mate(7), 0],
  ['a move into a mate', centipawns(0), mate(-3), 1200],
  ['no way out of a mate', mate(-5), mate(-1), 0],
])('%s costs what it should', (_, best, played, loss) => {
  expect(lossOf({ best, played, place: 1 })).toBe(loss);
});

test('of an analysis the verdicts on the moves are kept', () => {
  const line = (move: string, score: number, more = {}): AnalysedLine => ({
    pv: [move],
    isMate: false,
    score,
    ...more,
  });
  // Read as mate(1) or as 0 centipawns, depending on the second argument of `writeVerdicts`.
  const end = { isMate: true, isMateOrStalemateEnd: true };
  const analysis = [
    { moveMade: 'e2e4', evals: [line('d2d4', 31), line('e2e4', 25)] },
    { moveMade: 'e7e5', evals: [] },
    { moveMade: 'd1h5', evals: [line('g1f3', 40), line('b1c3', 30), line('d1h5', 1, end)] },
    { evals: [] },
  ];
  // A move without evals gives undefined but keeps its position, so later verdicts still match
  // their moves.
  const [first, unknown, last] = readVerdicts(writeVerdicts(analysis, true));
  expect(first).toEqual({ best: centipawns(31), played: centipawns(25), place: 2 });
  expect(unknown).toBeUndefined();
  expect(last).toEqual({ best: centipawns(40), played: mate(1), place: 3 });
  expect(readVerdicts(writeVerdicts(analysis, false))[2]?.played).toEqual(centipawns(0));
});

test('both players see a game from their own side, and its analysis once it has come', () => {
  // White wins a pawn at half-move 3. The replay counts a lead only if it outlasts the next
  // half-move, so `pawnUp` needs g8f6, which doesn't take back.
  const moves = ['e2e4', 'd7d5', 'e4d5', 'g8f6', 'b1c3'].map((mv) => ({ mv, thinkTime: 1, timeRemaining: 1 }));
  const record = finishedGame('1', 'anna', 'bert', { moves });
  const see = (side: Side) => ({ ...summarize(record, side), ...study(record)[side] });
  expect(see('white')).toMatchObject({ score: 1, opponent: 'bert', own: { pawnUp: 3 } });
  expect(see('black')).toMatchObject({ score: 0, opponent: 'anna', theirs: { pawnUp: 3 } });
  expect(see('white')).not.toHaveProperty('judged');
  // Each score is from the mover's side: white loses 30 - 30 = 0, black -30 + 90 = 60.
  record.verdicts = '30 30 1,-30 -90 3';
  expect(see('white').judged).toMatchObject({ own: { pawns: 0 }, opponent: { pawns: 60 } });
  expect(see('black').judged).toMatchObject({ own: { pawns: 60 }, opponent: { pawns: 0 } });
});
