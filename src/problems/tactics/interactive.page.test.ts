/*
 * Plays interactive problems on the tactics screen and checks the panel's words and buttons, the
 * move list and the marks sent. `open` waits for the markdown parser before it loads a problem, so
 * comments are formatted at their first showing. `said` then sums up the panel in one string that
 * the tests compare after each step.
 */
import { expect, test, vi } from 'vitest';
import { loadMarkdown } from '../../board/markdown/comment-text.ts';
import { ScreenDriver } from '../test-screen.ts';

const MOVES = '.ov-move-list-container';
const button = (name: string) => `.ov-problem-interactive-${name}-button`;
/**
 * The user plays White after 1... Kd7. Black's second move has two replies to solve: Kd6, answered
 * by e3, then Kc6, answered by e4.
 */
const LESSON = `[FEN "4k3/8/8/8/8/8/4P3/4K2R b - - 0 1"]

1... Kd7 { Cut him off. } 2. Rh7+ { On the seventh. } ( 2. Kd1 { Too slow. } ) 2... Kd6 { Now the pawn. }
( 2... Kc6 $203 { And here? } 3. e4 { Two steps. } ) 3. e3 { One step. } *`;

async function open(pgn = LESSON): Promise<ScreenDriver> {
  await loadMarkdown();
  const solver = await ScreenDriver.open('tactics');
  await solver.load({ pgn, interactive: true });
  return solver;
}

/** The status, the comment and the buttons on offer. */
function said(solver: ScreenDriver): string {
  // The texts come without their spaces. An empty comment still leaves its separator, hence the
  // two spaces before "retry" in a pattern below.
  const texts = ['status', 'comment'].map((part) => solver.text(`.ov-problem-interactive-${part}`));
  return [...texts, ...['next', 'retry', 'solution'].filter((name) => solver.offers(button(name)))].join(' ');
}

const forward = (solver: ScreenDriver) => solver.screen.board.moveList?.forwardMove();

test('a lesson comments on every move, waits to be read, and keeps the lines that are yet to be solved', async () => {
  const solver = await open();
  expect(said(solver)).toBe('Yourmove Cuthimoff. solution');
  await solver.play('h1h7');
  expect(said(solver)).toMatch(/^Nexttocontinue\.\.\. Ontheseventh\..*Kd1Tooslow\..* next$/);
  const space = new KeyboardEvent('keydown', { key: ' ', bubbles: true, cancelable: true });
  // `dispatchEvent` returns false when a handler has called `preventDefault`.
  expect(document.body.dispatchEvent(space)).toBe(false); // so that it doesn't scroll, too
  expect(said(solver)).toBe('Yourmove Nowthepawn. solution');
  await solver.play('e2e3');
  expect(said(solver)).toMatch(/^Nextforanotherline\.\.\. Onestep\. next$/);
  solver.tap(button('next'));
  expect(said(solver)).toBe('Yourmove Andhere? solution');
  await solver.play('e2e4');
  expect(said(solver)).toBe('Welldone! Twosteps.');
  // The array must match in length too, so two solved lines give a single mark.
  expect(solver.sent('mark')).toMatchObject([{ c: true }]);
});

// The lesson contains Kd1, so its comment appears. Kf1 isn't there, so the comment stays empty.
test.each([
  ['e1d1', /^Nottheexpectedmove\. .*Kd1Tooslow\..* retry$/],
  ['e1f1', /^Nottheexpectedmove\. {2}retry$/],
])('the mistake %s stands until it is taken back, and costs nothing', async (move, answer) => {
  const solver = await open();
  const [fen, moves] = [solver.screen.board.toFen(), solver.text(MOVES)];
  await solver.play(move);
  forward(solver);
  expect(said(solver)).toMatch(answer);
  expect(solver.text(MOVES)).toMatch(/2\.K.1$/);
  // Retry has to restore the position even if the user has stepped back from the mistake.
  solver.screen.board.moveList?.backMove();
  solver.tap(button('retry'));
  expect([solver.screen.board.toFen(), solver.text(MOVES)]).toEqual([fen, moves]);
  expect(said(solver)).toBe('Yourmove Cuthimoff. solution');
  await solver.play('h1h7');
  expect(solver.text(MOVES)).toMatch(/2\.Rh7\+$/);
  expect(solver.sent('mark')).toEqual([]);
});

test.each([
  ['', 1],
  ['$207', 0],
])('the arrows of an opening move marked "%s" show with its comment', async (mark, arrows) => {
  const solver = await open();
  // The spy starts after the first lesson has loaded, so only the second problem's drawings count.
  const draw = vi.spyOn(solver.screen.board, 'drawMoveAnnotations');
  await solver.load({ pgn: `1. e4 ${mark} { Answer in kind. [%cal Ge7e5] } e5 *`, interactive: true });
  expect(draw.mock.calls.filter(([move]) => move.postCommentArray)).toHaveLength(arrows);
});

test('stepping forward plays the solution out', async () => {
  const solver = await open('1. e4 e5 2. Nf3 Nc6 *');
  forward(solver);
  forward(solver);
  expect(solver.sent('mark')).toEqual([]);
  // 1. e4 opens the problem, which leaves e5, Nf3 and Nc6. The mark goes out only with the third
  // step.
  forward(solver);
  expect(solver.sent('mark')).toMatchObject([{ c: true }]);
});

test('giving up shows the solution at once, with the mistake that stood on the board', async () => {
  const solver = await open();
  // This setting would hold the solution behind its button, but not for an interactive problem
  // that was given up.
  solver.screen.conf.showSolutionButton = true;
  await solver.play('e1f1');
  // Only the first field of the FEN, the placement of the pieces, is compared.
  const fen = solver.screen.board.toFen().split(' ')[0];
  solver.tap('.ov-problem-give-up-button');
  await solver.answer('mark', { correct: false, problem_id: 7 });
  expect(said(solver).trim()).toBe('Showingsolution');
  expect(solver.screen.board.toFen()).toContain(fen);
  expect(solver.text(MOVES)).toMatch(/Rh7\+.*Kf1.*Kd6/);
});

test('another problem says only what its author insists on, and that the opponent has passed', async () => {
  const solver = await open();
  await solver.load({
    pgn: '{ [%fmt show-pre-comment] Two moves in a row. } 1. e4 -- 2. d4 d5 3. e5 *',
    prevmove: false,
  });
  expect(said(solver).trim()).toBe('Twomovesinarow.');
  await solver.play('e2e4');
  expect(said(solver).trim()).toBe('Skippedopponentmove,playyournextmove...');
  // A new try closes the notice of the pass, and the ordinary reply d5 doesn't open the panel
  // again.
  await solver.play('d2d4');
  expect(solver.offers('.ov-problem-interactive-panel')).toBe(false);
});
