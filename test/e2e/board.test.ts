/*
 * Tests the board's input by touch, mouse and keyboard in the gallery, from one position rich in
 * special moves. Each test opens that position through openBoard and acts with its touch or drag,
 * with raw fingers or with the mouse. Results are polled, since the board may need a moment: piece
 * placement from the FEN, and counts of pieces, arrows and marked squares.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { openGallery, playMove, sees, test } from './journey.ts';
import { fingersOn, middleOf, type TouchType } from './touches.ts';

/** Opens the board in its position for special moves. The result touches squares and drags pieces. */
async function openBoard(page: Page) {
  await openGallery(page, 'board');
  await page.getByRole('button', { name: 'Special moves' }).tap();
  await page.locator('chess-board').scrollIntoViewIfNeeded();
  const fingers = await fingersOn(page);
  /** `squares` are those under all fingers that are down after the event. */
  const touch = async (type: TouchType, ...squares: string[]) => {
    // Squares are measured anew at each event, so the points stay right if the page has moved
    // since the last one.
    const points = await Promise.all(squares.map((square) => middleOf(page.locator(`[data-square-id=${square}]`))));
    await fingers(type, ...points);
  };
  const drag = async (from: string, to: string) => {
    await touch('touchStart', from);
    await touch('touchMove', to);
    await touch('touchEnd');
  };
  return { touch, drag };
}

/**
 * Returns an unfinished assertion: the caller adds toBe, and has to await it, or nothing is
 * checked.
 */
const count = (page: Page, selector: string) => expect.poll(() => page.locator(selector).count());
const placement = (page: Page) =>
  expect.poll(() => page.evaluate(`document.querySelector('chess-board').toFen().split(' ')[0]`));

test('a player drags, taps, takes en passant, promotes, pre-moves, castles and takes it all back', async ({ page }) => {
  const { drag } = await openBoard(page);
  await drag('e5', 'd6');
  await playMove(page, 'chess-board', 'e8g8');
  await drag('b7', 'a8');
  await page.locator('[data-promote-char=n]').tap();
  await drag('f8', 'a8');
  // Takes back Rxa8, so it is Black's turn again and White's castling can only be a pre-move.
  await page.keyboard.press('ArrowLeft');
  await drag('e1', 'c1');
  await count(page, '.ov-board-arrow-type-preMove').toBe(1);
  await page.keyboard.press('ArrowRight'); // plays the reply, and with it the pre-move
  await placement(page).toBe('r5k1/5ppp/2nP4/8/8/2N5/P1P2Pp1/2KR3R');
  await sees(page, 'move-list', /exd6.*O-O.*bxa8.*xa8.*O-O-O/);
  // The position starts with 18 pieces. The captures on d6 and a8, the second of which takes the
  // new knight, leave 15.
  await count(page, '.ov-pieceClass').toBe(15);

  // Three steps by button and two by key undo the five half-moves: exd6, O-O, bxa8, Rxa8 and
  // O-O-O.
  for (let i = 0; i < 3; i++) await page.getByRole('button', { name: /^Move back/ }).tap();
  for (let i = 0; i < 2; i++) await page.keyboard.press('ArrowLeft');
  await placement(page).toBe('r3k2r/1P3ppp/2n5/3pP3/8/2N5/P1P2Pp1/R3K2R');
  await count(page, '.ov-pieceClass').toBe(18);
});

test('a cancelled touch and a second finger play nothing, and a resting finger draws', async ({ page }) => {
  const { touch } = await openBoard(page);
  await touch('touchStart', 'a2');
  await touch('touchMove', 'a4');
  await touch('touchCancel');
  await touch('touchStart', 'c3');
  await touch('touchMove', 'b5');
  // The second finger lands on the f2 pawn while the first still holds the knight over b5.
  await touch('touchStart', 'b5', 'f2');
  await touch('touchMove', 'b5', 'f4');
  await touch('touchEnd');
  // The a-pawn is still on a2 and the f-pawn on f2. Only the knight's move from c3 to b5 has
  // counted.
  await placement(page).toBe('r3k2r/1P3ppp/2n5/1N1pP3/8/8/P1P2Pp1/R3K2R');

  await touch('touchStart', 'c4');
  // The colour shows that the finger has rested long enough. Moving on before that would not test
  // the drawing of an arrow.
  await count(page, '[class*=ov-colour-square]').toBe(1);
  await touch('touchMove', 'e5');
  await touch('touchEnd');
  await count(page, '.ov-board-arrow-type-userDrawnArrow-green').toBe(1);
});

test('a click on a square counts even if a piece arrives there before the release', async ({ page }) => {
  await openBoard(page);
  const { x, y } = await middleOf(page.locator('[data-square-id=b5]'));
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Plays the knight to b5 while the mouse button is down there: the square was empty at the press
  // and holds a piece at the release.
  await page.evaluate(() => {
    const board = document.querySelector('chess-board') as ChessBoard;
    const move = board
      .getBoardState()
      .getCandidateMoves()
      .find((each) => each.toLALG() === 'c3b5');
    if (move) board.playMove(move);
  });
  await page.mouse.up();
  await count(page, '.ov-board-square-selected[data-square-id=b5]').toBe(1);
});

test('two fingers on a board never zoom in, but lead back from a page that is zoomed in', async ({ page }) => {
  const { touch } = await openBoard(page);
  const scale = () => page.evaluate(() => window.visualViewport?.scale);
  await touch('touchStart', 'd5', 'e4');
  // The fingers spread along the diagonal from d5 and e4 to the corners a8 and h1, a gesture that
  // would normally zoom in.
  for (const corners of [
    ['c6', 'f3'],
    ['b7', 'g2'],
    ['a8', 'h1'],
  ])
    await touch('touchMove', ...corners);
  await touch('touchEnd');
  expect(await scale()).toBe(1);

  const board = page.locator('chess-board');
  const { x, y } = await middleOf(board);
  await (await page.context().newCDPSession(page)).send('Emulation.setPageScaleFactor', { pageScaleFactor: 3 });
  await board.evaluate((element) => element.scrollIntoView({ block: 'center', inline: 'center' }));
  const fingers = await fingersOn(page);
  // The gap is measured from the middle to each finger, so the fingers close in from 300 px apart
  // to 20.
  const pinch = (type: TouchType, gap: number) => fingers(type, { x: x - gap, y }, { x: x + gap, y });
  await pinch('touchStart', 150);
  for (const gap of [120, 90, 60, 30, 10]) await pinch('touchMove', gap);
  await fingers('touchEnd');
  await expect.poll(scale).toBeLessThan(3);
});
