/*
 * Checks the graph's calculations without a page: reading a game into points, counting and
 * choosing marks, scaling the chart and filling the comparison table. Most tests go through
 * `graphOf`, which parses a short game, attaches verdicts by position and passes it to
 * `readGraph`. The results then go to the function under test.
 */
import { expect, test } from 'vitest';
import type { MoveEval } from '../../chess/evaluation.ts';
import type { DeviationStats } from '../../chess/game-evals.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import type { EvalNag } from '../../chess/quality/eval-nags.ts';
import { readMoves } from '../../chess/test-games.ts';
import { fitScales, stages } from './chart-frame.ts';
import { countMarks, isChosen } from './marks.ts';
import { matchRows } from './match-rows.ts';
import { describePoint, type GameGraph, numberAt, readGraph } from './points.ts';

/**
 * Each list is matched to the moves by index, so a gap needs `undefined` or 0 to keep later
 * verdicts in place.
 */
interface Verdicts {
  evals?: (MoveEval | undefined)[];
  times?: number[];
  nags?: EvalNag['nag'][];
}

/** What the graph shows of a game whose moves have these verdicts, in their order. */
function graphOf(pgn: string, { evals = [], times = [], nags = [] }: Verdicts = {}): GameGraph {
  const list = readMoves(pgn);
  // A missing entry leaves the move alone, so an evaluation written in the game text survives.
  movesOf(list.getFirstMove()).forEach((move, i) => {
    if (evals[i]) move.eval = evals[i];
  });
  list.setThinkTimes(times);
  const texts: Record<number, string> = { 4: 'Blunder' };
  const marks = nags.map((nag): EvalNag => (texts[nag] ? { nag, text: texts[nag] } : { nag }));
  return readGraph(list, marks);
}

/**
 * Scores are hundredths of a pawn, seen by the side that moved: -210 after Black's move reads as
 * +2.10 for White.
 */
const cp = (score: number): MoveEval => ({ isMate: false, score });
const mate = (score: number): MoveEval => ({ isMate: true, score });

test("a point tells what is known of its move, from White's side", () => {
  const evals = [cp(35), cp(-210), undefined, mate(3), mate(-2)];
  const graph = graphOf('1. e4 e5 2. Nf3 Nc6 3. Bb5', { evals, times: [35, 4.25], nags: [0, 4, 7] });
  expect(graph.points.map(describePoint)).toEqual([
    '1.e4 (+0.35) [35s]',
    '1...e5?? (+2.10) [4.3s] Blunder',
    '2.Nf3□',
    '2...Nc6 (mate -3)',
    '3.Bb5 (mate -2)',
  ]);
  expect(graph.points.map((point) => point.eval)).toEqual([0.35, 2.1, 0, -20, -20]);
  // Black's unknown time must be 0 and not -0, which `toEqual` tells apart. That is why
  // `readGraph` subtracts from 0 instead of negating.
  expect(graph.points.map(({ thinkTime }) => thinkTime)).toEqual([35, -4.25, 0, 0, 0]);
  expect(graph).toMatchObject({ hasEvals: true, maxThinkTime: 35 });
});

test.each([
  ['', { points: [], hasEvals: false, maxThinkTime: 0 }],
  ['1. e4', { hasEvals: false, maxThinkTime: 0, gameStages: { middlegamePly: -1, endgamePly: -1 } }],
  ['1. e4 {[%eval 35]}', { hasEvals: true, maxThinkTime: 0 }],
  ['1. e4 {[%emt 12]}', { hasEvals: false, maxThinkTime: 12 }],
])('the game %j is read as far as it goes', (pgn, expected) => {
  expect(graphOf(`[Result "*"]\n\n${pgn} *`)).toMatchObject(expected);
});

test.each([
  ['1. e4 e5 2. Nf3 Nc6', [1, 1, 2, 2]],
  ['[FEN "4k3/8/8/8/8/8/8/4K2R b - - 0 40"] 40... Kd7 41. Rh7+ Kc6', [40, 41, 41]],
])('the axis counts the moves of %j as the game does', (pgn, numbers) => {
  // In the second game 79 half-moves came earlier, so places 1, 2 and 3 give floor(81/2) = 40,
  // floor(82/2) = 41 and floor(83/2) = 41.
  const graph = graphOf(pgn);
  expect(graph.points.map(({ moveNumber }) => numberAt(moveNumber, graph))).toEqual(numbers);
});

test('marks are counted for each side, and choose the moves that are shown', () => {
  const { points } = graphOf('1. e4 e5 2. Nf3 Nc6 3. Bb5 a6', { nags: [1, 4, 4, 4, 0, 7] });
  // A group is colour * 5 + kind, so Black's only moves are 5 + 1 = 6 and Black's blunders 5 + 4 =
  // 9.
  const [goodWhite, blundersWhite, onlyBlack, blundersBlack] = [0, 4, 6, 9];
  const counts = countMarks(points);
  expect(counts).toEqual([1, 0, 0, 0, 1, 0, 1, 0, 0, 2]);
  const chosen = (...groups: number[]) =>
    points.filter((point) => isChosen(point, new Set(groups))).map(({ moveNumber }) => moveNumber);
  // With nothing chosen all six moves pass, even the fifth, which has no mark. Any choice drops
  // it.
  expect(chosen()).toEqual([1, 2, 3, 4, 5, 6]);
  expect(chosen(blundersWhite)).toEqual([3]);
  expect(chosen(blundersBlack, onlyBlack, goodWhite)).toEqual([1, 2, 4, 6]);
});

test('small evaluations get more room than great ones, and none leaves the chart', () => {
  const scales = fitScales(graphOf('1. e4 e5'), 390, 250);
  // The share of the way from the zero line to the top edge, negative below the line. A linear
  // scale would put 3.5 pawns at 3.5 / 20 = 0.175, not 0.42.
  const height = (score: number) => (scales.eval(0) - scales.eval(score)) / (scales.eval(0) - scales.top);
  expect(height(3.5)).toBeCloseTo(0.42, 2);
  expect([20, -20, 35, 0].map(height)).toEqual([1, -1, 1, 0]);
  expect(scales.time(0)).toBe(scales.eval(0));
});

test('a game that begins as an endgame has no middlegame', () => {
  const graph = graphOf('[FEN "4k3/4p3/8/8/8/8/4P3/4K3 w - - 0 1"] 1. e4 e5');
  const drawn = String(stages(graph, fitScales(graph, 390, 250)));
  expect([drawn.includes('Endgame'), drawn.includes('Middlegame')]).toEqual([true, false]);
});

test('the table compares both sides with the engine, and has dashes for one without moves', () => {
  const none: DeviationStats = {
    nagPly: {},
    nagCount: {},
    totalDeviation: 0,
    count: 0,
    bestMatches: 0,
    secondBestMatches: 0,
  };
  // White's 250 over 8 moves is 250 / 8 / 100 = 0.31 pawns. Black's count of 0 must give dashes,
  // since dividing by it would give NaN.
  const rows = matchRows([{ ...none, totalDeviation: 250, count: 8, bestMatches: 3, secondBestMatches: 1 }, none]);
  expect(rows.map(({ white, black }) => [white, black])).toEqual([
    ['0.31', '-'],
    ['3 (37.5%)', '-'],
    ['4 (50.0%)', '-'],
  ]);
});
