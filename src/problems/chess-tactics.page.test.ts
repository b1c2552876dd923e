/*
 * Plays tactics problems on the screen through `ScreenDriver` and checks what the solver sees and
 * what is sent. A test loads a PGN, plays moves as pairs of squares, lets time pass with `wait`,
 * and hands in the server's replies itself with `answer` or `deliver`. `text` gives texts without
 * their spaces, hence expectations such as `Tryagain`. Problem 7 is the one that `load` starts
 * when a test names no other.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { MoveListDisplay } from '../board/notation/move-list.ts';
import { WebSocketClient } from '../foundation/net/socket.ts';
import { FullscreenControl } from '../foundation/page/fullscreen.ts';
import { snackbar } from '../ui/notices/snackbar.ts';
import type { ChessTactics } from './chess-tactics.ts';
import { ScreenDriver } from './test-screen.ts';

const MOVES = '.ov-move-list-container';
const GIVE_UP = '.ov-problem-give-up-button';
const AFTERWARDS = ['star-voting', 'problem-info', 'problem-history', '.ov-problem-end-session-button'];
/**
 * Black is to move in the FEN, so 31...Kh8 is given and the solver has White. The main line mates
 * by 32.Qg8+ Rxg8 33.Nf7#. The variation 32.Nf7+ keeps a mate in 4, so the tests expect another
 * try for it and no failure.
 */
const SMOTHERED = `[FEN "3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31"]

31... Kh8 32. Qg8+ ( { EVAL:mate_4 DEPTH:18 } 32. Nf7+ Kg8 33. Nh6+ Kh8 ) 32... Rxg8 33. Nf7# *`;
const TWO_REPLIES = '2. Rh7+ Kd6 ( 2... Kc6 $203 3. e4 ) 3. e3';

/** Begins a problem with White's moves after 1...Kd7. */
async function open(solution: string): Promise<ScreenDriver> {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ pgn: `[FEN "4k3/8/8/8/8/8/4P3/4K2R b - - 0 1"]\n\n1... Kd7 ${solution} *` });
  return solver;
}

test('a good alternative asks for another try, and the result tells of it', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ pgn: SMOTHERED });
  expect(solver.text(MOVES)).toBe('31...Kh8');
  await solver.play('h6f7');
  expect(solver.text('problem-result')).toBe('32.Nf7+:Tryagain');
  await solver.wait(3000);
  await solver.play('b3g8');
  window.dispatchEvent(new Event('blur'));
  await solver.wait(2000);
  await solver.play('h6f7');
  // The time spent is part of the message, so the two waits and these figures must change
  // together. Comparing `at` exactly needs a clock that stands still between the sending and this
  // line.
  expect(solver.sent('mark')).toEqual([
    {
      ...{ problemId: 7, c: true, wmn: null, l: 1, sd: false, ac: 1, s: 5, n: 'k3' },
      ...{ inSideline: false, blitzing: false, abact: false, af: 2, pl: 6 },
      ...{ at: Date.now(), timeZone: expect.any(String) },
    },
  ]);
  await solver.answer('mark', { correct: true, rating: 1507.4, change: 7.4, problem_rating: 1483.1, problem_id: 7 });
  expect(solver.text('problem-result')).toBe('check1507.4(+7.4)1483');
  expect(solver.text(MOVES)).toMatch(/31\.\.\.Kh832\.Qg8\+.*TRYAGAINmate4.*33\.Nf7#/);
});

test('a notice for a solver without distraction ends when he goes on', async () => {
  const solver = await ScreenDriver.open('tactics', { distractionFreeSolving: true });
  FullscreenControl.fire('fullscreenChanged', { isFullscreen: true });
  // The fullscreen state is shared by the whole page and would otherwise reach the tests that
  // follow.
  onTestFinished(() => void FullscreenControl.fire('fullscreenChanged', { isFullscreen: false }));
  await solver.load({ pgn: SMOTHERED });
  await solver.play('h6f7');
  const notice = () => snackbar.matches('.ov-snackbar--open') && snackbar.textContent.trim();
  expect(notice()).toBe('32.Nf7+: Try again');
  await solver.play('b3g8');
  expect(notice()).toBe(false);
});

test("the opponent's other reply is played after the first, from wherever one looks", async () => {
  const solver = await open(TWO_REPLIES);
  await solver.play('h1h7 e2e3');
  expect(solver.text('.ov-problem-interactive-status')).toBe('Nextforanotherline...');
  const fen = solver.screen.board.toFen();
  solver.screen.querySelector<MoveListDisplay>('move-list')?.backMove();
  // Proves that the step back took place, since `?.` would pass over an absent move list in
  // silence.
  expect(solver.screen.board.toFen()).not.toBe(fen);
  solver.tap('.ov-problem-interactive-next-button');
  expect(solver.text(MOVES)).toContain('Kc6');
  await solver.play('e2e4');
  // An array in `toMatchObject` must match in length too, so this also says that two solved lines
  // send one result.
  expect(solver.sent('mark')).toMatchObject([{ c: true, inSideline: true }]);
});

test('the best move is played for the solver where the problem says so, and once on his wish', async () => {
  // The two alternatives differ in their mark: after 2.Rh6 $202 the trainer plays 2.Rh7+ by
  // itself, after 3.e4 $212 it waits for the button. The moves from 4.Kd2 on give a second,
  // unwanted best move something to play, so that it would show in the list.
  const solver = await open('2. Rh7+ ( 2. Rh6 $202 ) 2... Kd6 3. e3 ( 3. e4 $212 ) 3... Kd5 4. Kd2 Kd6 5. Kd1');
  await solver.play('h1h6');
  await solver.wait(5000);
  expect(solver.text(MOVES)).toMatch(/2\.Rh7\+Kd6$/);
  await solver.play('e2e4');
  expect(solver.text('problem-result')).toBe('3.e4:GoodmovePlay');
  solver.tap('.ov-problem-alt-play-best-button');
  await solver.wait(5000);
  expect(solver.text('problem-result')).toBe('');
  (solver.screen as ChessTactics).altPlayBest(); // as from a snackbar that still shows
  await solver.wait(5000);
  expect(solver.text(MOVES)).toMatch(/3\.e3Kd5$/);
  solver.tap(GIVE_UP);
  expect(solver.sent('mark')).toMatchObject([{ ac: 2 }]);
});

test('giving up between two lines takes the offer of the next one away', async () => {
  const solver = await open(TWO_REPLIES);
  await solver.play('h1h7 e2e3');
  solver.tap(GIVE_UP);
  expect(solver.offers('.ov-problem-interactive-next-button')).toBe(false);
});

test('a problem that asks for its analysis starts with the answer to that very request', async () => {
  const solver = await ScreenDriver.open('tactics');
  WebSocketClient.initSocket(solver.screen, 443, []).connectionStarted = true; // the screen's own
  const ask = async () => {
    // The variation is cut out of the problem's own PGN, so that `Try again` for 32.Nf7+ at the
    // end can come only from the analysis.
    await solver.load({ pgn: SMOTHERED.replace(/\(.*\)/, ''), requestAnalysis: true });
    const { pguid } = solver.messages('get-problem-analysis').at(-1) as { pguid: string };
    // Holds the answer back, bound to this request's `pguid`, so that the test decides when it
    // comes.
    return () => solver.deliver('get-problem-analysis-result', { pguid, pgn: '', pgn_analysis: SMOTHERED });
  };
  const unwanted = await ask();
  (solver.screen as ChessTactics).resetPguid();
  await unwanted();
  const wanted = await ask();
  // The first answer comes once more while the second request is open. Its `pguid` is no longer
  // the current one, so it must not start the problem.
  await unwanted();
  expect(solver.screen.isProblemActive()).toBe(false);
  await wanted();
  await solver.play('h6f7');
  expect(solver.text('problem-result')).toBe('32.Nf7+:Tryagain');
});

test('a problem starts without its analysis when that does not come, and at once where there is no line', async () => {
  const solver = await ScreenDriver.open('tactics');
  const startsWithin = async (ms: number) => {
    await solver.load({ pgn: SMOTHERED, requestAnalysis: true });
    await solver.wait(ms);
    return solver.screen.isProblemActive();
  };
  expect(await startsWithin(0)).toBe(true);
  WebSocketClient.initSocket(solver.screen, 443, []).connectionStarted = true; // the screen's own
  // Each call loads the problem anew, so the waits don't add up: the screen stops waiting for the
  // analysis after 1900 ms and by 2000 ms.
  expect(await startsWithin(1900)).toBe(false);
  expect(await startsWithin(2000)).toBe(true);
});

test('a problem that is asked for in place of one without its analysis is waited for', async () => {
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ pgn: SMOTHERED, requestAnalysis: true });
  solver.screen.getProblem();
  await solver.play('e2e4');
  // No reply to `getProblem` is delivered, so neither the old problem nor a move in it may show
  // up.
  expect(solver.text(MOVES)).toBe('');
});

test("the answer to another screen's request starts no problem", async () => {
  const solver = await open(TWO_REPLIES);
  await solver.answer('get', { problemInfo: { problem_id: 8, pgn: SMOTHERED, prevmove: true } });
  expect(solver.screen.probData?.problem_id).toBe(7);
});

test("the solution opens at the solver's own mate, and the engine's lines come on demand", async () => {
  const solver = await ScreenDriver.open('tactics');
  const tags = '[White "anna"]\n[FEN "6k1/1p3ppp/8/8/8/8/5PPP/R3R1K1 b - - 0 20"]\n\n';
  await solver.load({
    pgn: `${tags}20... b6 21. Ra8# *`,
    pgn_analysis: `${tags}20... b6 21. Ra8# ( { EVAL:90 } 21. h3 ) *`,
  });
  await solver.play('e1e8');
  await solver.answer('mark', { correct: true, problem_id: 7 });
  expect(solver.screen.board.getBoardState().isCheckmate()).toBe(true);
  expect(solver.text(MOVES)).toMatch(/^20\.\.\.b621\.Ra8#.*21\.Re8#/);
  expect(solver.text(MOVES)).not.toContain('h3');
  solver.tap('[aria-label="Toggle computer lines"]');
  // EVAL:90 reads as +0.90, and the move number 21 follows it without a space.
  expect(solver.text(MOVES)).toContain('TRYAGAIN+0.9021.h3');
  expect(solver.messages('get-problem-source')).toEqual([{ problemId: 7, whiteName: 'anna', blackName: '' }]);
});

test("a result is counted into the problem's details once, and a retry not at all", async () => {
  const solver = await ScreenDriver.open('tactics');
  const figures = { rating_subtype: 1, rating: 1500, av_seconds: 9, number_done: 4, number_correct: 3 };
  await solver.load({
    pgn: SMOTHERED,
    problem_rating_type: 1,
    ratings: [{ ...figures, problem_set_name: 'Standard' }],
  });
  solver.tap(GIVE_UP);
  await solver.answer('mark', { correct: false, problem_id: 7, problem_rating: 1504, av_seconds: 8 });
  expect(AFTERWARDS.every((panel) => solver.offers(panel))).toBe(true);
  solver.tap('.ov-tactics-retry-button');
  expect(AFTERWARDS.some((panel) => solver.offers(panel))).toBe(false);
  await solver.play('b3g8 h6f7');
  // The details take over 1504 and 8 from the reply, `number_done` goes from 4 to 5, and
  // `number_correct` stays 3 because the attempt failed. Had the solved retry counted,
  // `number_done` would be 6.
  expect(solver.screen.probData?.ratings).toMatchObject([{ ...figures, rating: 1504, av_seconds: 8, number_done: 5 }]);
});
