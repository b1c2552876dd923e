/*
 * Tests the endgame screen through `ScreenDriver`, which gives it the service's replies, moves the
 * time on and lists what the screen has sent. The tests load a position with mate in one; a move
 * goes out as a `check`, and once its outcome is known, a `mark` reports the result. They cover
 * the countdown of a minute, replies that come late or twice, typed moves, the list of moves and
 * the text of the result.
 */
import { expect, test } from 'vitest';
import type { EndgameScores } from './endgames/endgame-scores.ts';
import type { ProblemRecord } from './records.ts';
import { ScreenDriver } from './test-screen.ts';

const BLITZ = '.ov-endgames-blitz-button';
const preFen = '7k/8/5K2/8/8/8/8/6Q1 w - - 0 1';
const MATE_IN_ONE: ProblemRecord = {
  position: preFen,
  noPreMove: true,
  initial_moves: [{ move: 'g1g7', sanmove: 'Qg7#', preFen, score: { mate: true, dtm: 0 } }],
};

async function open(more: ProblemRecord = {}): Promise<ScreenDriver> {
  const solver = await ScreenDriver.open('endgames');
  await solver.load({ ...MATE_IN_ONE, ...more });
  return solver;
}

test('against the clock time runs out', async () => {
  const solver = await open();
  solver.tap(BLITZ);
  await solver.wait(59_000);
  expect(solver.sent('mark')).toEqual([]);
  // 59 s and 2 s make 61 s, just past the minute, and the problem fails without a move.
  await solver.wait(2000);
  expect(solver.sent('mark')).toMatchObject([{ c: false, wr: 'blitzexpire', blitzing: true }]);
});

test('a reload during the countdown brings no other one', async () => {
  const solver = await open();
  solver.tap(BLITZ);
  await solver.wait(50_000);
  window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const clocks = solver.messages('problem-clock').map((told) => (told as { used: number }).used);
  // The whole minute is told as used although 50 s have passed. With these 60,000 ms as its start,
  // the reloaded problem grants no second countdown.
  expect(clocks).toEqual([0, 60_000, 60_000]);
  await solver.load({ ...MATE_IN_ONE, clockStart: clocks.at(-1) });
  solver.tap(BLITZ);
  await solver.wait(61_000);
  expect(solver.sent('mark')).toEqual([]);
});

test('a mate given in time wins, however late the service says so', async () => {
  const solver = await open();
  solver.tap(BLITZ);
  await solver.play('g1g7');
  await solver.wait(61_000);
  // The reply comes when the minute is over, but the move was made at its beginning, and that
  // decides.
  await solver.answer('check', { prune: true, playOpponentMove: true, opponentMoves: [] });
  expect(solver.sent('mark')).toMatchObject([{ c: true, blitzing: true }]);
});

test('an answer that comes late marks no other problem, and one that comes twice counts once', async () => {
  const solver = await open();
  await solver.play('g1g7');
  await solver.load(MATE_IN_ONE);
  const late = { prune: true, playOpponentMove: true, opponentMoves: [] };
  await solver.answer('check', late);
  // The reply belongs to a move in the first problem, so the one loaded since must stay open.
  expect(solver.screen.isProblemActive()).toBe(true);
  await solver.play('g1g7');
  await solver.answer('check', late);
  await solver.answer('check', late);
  // The two lists must agree in length, so a second `mark` would fail here.
  expect(solver.sent('mark')).toMatchObject([{ c: true }]);
});

test('a move typed before its outcome is known stays in its field', async () => {
  const solver = await open({ moveSequence: 'g1g5 h8h7' });
  const { board } = solver.screen;
  const type = (text: string) => {
    board.getMoveTextEntryField().value = text;
    board.getMoveTextMakeMoveForm().requestSubmit();
    return [board.getMoveTextEntryField().value, board.getMoveEntryErrorField().textContent];
  };
  expect(type('g5g7')).toEqual(['g5g7', 'Move not allowed']);
  // Until this reply names the moves for the position after g1g5 h8h7, the typed g5g7 is refused
  // and its text stays for another try.
  await solver.answer('check', { moves: [{ move: 'g5g7', preFen: board.toFen(), score: { mate: true, dtm: 0 } }] });
  expect(type('g5g7')).toEqual(['', '']);
});

test('a list of moves shows the best one first, however far the last one was scrolled', async () => {
  const solver = await open();
  solver.tap('.ov-problem-give-up-button');
  await solver.answer('mark', { correct: false });
  const scores = solver.screen.querySelector('endgame-scores') as EndgameScores;
  const moves = Array(40).fill(MATE_IN_ONE.initial_moves?.[0]);
  scores.style.height = '200px';
  scores.setMoves(moves);
  scores.scrollTop = 300;
  // Makes sure that the list has really scrolled, or the 0 below would prove nothing.
  expect(scores.scrollTop).toBe(300);
  scores.setMoves(moves);
  expect(scores.scrollTop).toBe(0);
});

test('the countdown cannot be chosen before the clock starts, which would end it', async () => {
  const solver = await open({ rating_adjustment_type: 1 });
  solver.tap(BLITZ);
  await solver.wait(5000);
  solver.tap('.ov-problem-give-up-button');
  expect(solver.sent('mark')).toMatchObject([{ blitzing: false }]);
});

test.each([
  [{ suboptimal_total: 0, suboptimal_moves_total: 0, userResult: 1 }, 'Moves:14(Perfect!)100%'],
  [{ suboptimal_total: 5, suboptimal_moves_total: 2, userResult: '0.87315' }, 'Moves:14(+2)87.32%(5extra)'],
  [{ av_num_moves: 17.04, ratingType: 128803, userResult: 1 }, 'Moves:14(Perfect!)100%(17avmoves)'],
  [{ userResult: 0 }, 'Moves:14'],
])('the result %j reads %s', async (data, text) => {
  const solver = await open();
  solver.tap('.ov-problem-give-up-button');
  await solver.answer('mark', { correct: true, endgameData: { total_moves: 14, ...data } });
  expect(solver.text('.ov-problem-result-endgame')).toBe(text);
});
