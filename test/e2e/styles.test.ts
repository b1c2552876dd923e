/*
 * Compares the computed backgrounds of pieces and squares on a gallery of boards, each with its
 * own style. Counting distinct looks shows whether styles mix, and blocking some style sheets
 * shows what stands in for them. The last test compares screenshots instead, since a computed
 * style doesn't tell where a picture is drawn.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { BOARD_STYLES } from '../../src/board/view/board-styles.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { PIECE_STYLES } from '../../src/board/view/piece-styles.ts';
import { openGallery, test } from './journey.ts';

const KING = '.ov-piece-whiteking';
const SQUARE = '[data-square-id="d4"]';

/** The background colour and image of each element that a selector finds. */
const looks = (page: Page, selector: string) =>
  page
    .locator(selector)
    .evaluateAll((nodes) =>
      nodes.map((node) => getComputedStyle(node)).map((style) => `${style.backgroundColor} ${style.backgroundImage}`),
    );
/**
 * Equal looks fall together in the set: three boards of which two look alike give 2.
 */
const countLooks = async (page: Page, selector: string) => new Set(await looks(page, selector)).size;

test('boards on one page each wear their own style, and a mark covers every one', async ({ page }) => {
  await openGallery(page, 'styles');
  // The count reaches the number of styles only if no two share a look. It is polled because the
  // sheets arrive one by one.
  await expect.poll(() => countLooks(page, `[pieceStyle] ${KING}`)).toBe(PIECE_STYLES.length);
  await expect.poll(() => countLooks(page, `[boardStyle] ${SQUARE}`)).toBe(BOARD_STYLES.length);
  // One look for every mark, whatever the style of its board. No marks at all would give 0 and
  // fail.
  expect(await countLooks(page, '.ov-to-square')).toBe(1);
});

test('a blindfold style gives no piece away while its sheet is missing', async ({ page }) => {
  await page.route(/\/blindfold[^/]*\.css$/, (route) => route.abort());
  await openGallery(page, 'styles');
  // Each look is a colour followed by an image, so " none" at the end means that no piece is
  // drawn. The array also fixes the number of these boards at four.
  expect(await looks(page, `[pieceStyle^="blindfold"] ${KING}`)).toEqual(
    Array(4).fill(expect.stringMatching(/ none$/)),
  );
});

test('a style whose sheet is lost shows the default one, and loads when it is chosen again', async ({ page }) => {
  await page.route(/\/(celtic|granite)-[^/]*\.css$/, (route) => route.abort());
  await openGallery(page, 'styles');
  // Waits until the failed sheets have been taken out of the page; before that, the fallback may
  // not be in place.
  await page.waitForFunction(() => !document.querySelector('link[href*="celtic"], link[href*="granite"]'));
  // Pairs a lost style with the default one. While the sheet is missing, both show the default's
  // picture; once it has loaded, the pair has two looks.
  const kings = `:is([pieceStyle="merida-gradient"], [pieceStyle="celtic"]) ${KING}`;
  const squares = `:is([boardStyle="blue-gradient"], [boardStyle="granite"]) ${SQUARE}`;
  expect(await looks(page, kings)).toEqual(Array(2).fill(expect.stringContaining('svg')));
  expect(await looks(page, squares)).toEqual(Array(2).fill(expect.stringContaining('gradient')));

  // The block must go first, or choosing the style would lose the sheet again.
  await page.unrouteAll();
  await page.locator('[pieceStyle="celtic"]').evaluate((board: ChessBoard) => board.changePieceStyle('celtic'));
  await page.locator('[boardStyle="granite"]').evaluate((board: ChessBoard) => board.changeBoardStyle('granite'));
  await expect.poll(() => countLooks(page, kings)).toBe(2);
  await expect.poll(() => countLooks(page, squares)).toBe(2);
});

test('a piece stays in its square when that is not quite square, as after rounding in Safari', async ({ page }) => {
  await openGallery(page, 'styles');
  const box = { x: 0, y: 0, width: 40, height: 20 };
  const look = async (piece: string) => {
    await page.evaluate((className) => {
      document.body.innerHTML = `<div class="${className}" style="position: fixed; inset: 0 auto auto 0; width: 40px; height: 20px">`;
    }, piece);
    // The clip is exactly the 40 by 20 box, so a picture drawn outside it isn't in the shot. The
    // piece's shot would then equal that of the empty box.
    return (await page.screenshot({ clip: box })).toString('base64');
  };
  expect(await look('ov-piece-whitequeen')).not.toBe(await look(''));
});
