/*
 * Sets up three positions through the same dialog: piece by piece with touches, by a typed FEN,
 * and by loading a PGN file. The first two are compared with the FEN that the gallery prints after
 * the dialog has closed. The first and the last are also checked through the move list.
 */
import { expect } from 'vitest';
import { openGallery, playMove, sees, test } from './journey.ts';
import { fingersOn, middleOf } from './touches.ts';

const BOARD = 'chess-board[data-id=setup]';

test('a position is set up by hand, from a FEN and from a PGN file, on a small phone', async ({ newPhone }) => {
  const page = await newPhone({ viewport: { width: 360, height: 640 } });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  const square = (name: string) => middleOf(page.locator(`board-setup-panel [data-square-id=${name}]`));
  const use = async (fen: string) => {
    await press('Use Position');
    await page.locator('ov-dialog').waitFor({ state: 'detached' });
    expect(await page.locator('.gallery-result').innerText()).toBe(fen);
  };
  await openGallery(page, 'setup');

  await press('Setup board');
  await press('Clear board');
  for (const [piece, name] of Object.entries({ 'white-king': 'e1', 'white-rook': 'h1', 'black-king': 'e8' })) {
    await page.tap(`[value=${piece}]`);
    const { x, y } = await square(name);
    await page.touchscreen.tap(x, y);
  }
  const touch = await fingersOn(page);
  // Drags the black king from e8 to b6, which is why the FEN below has 1k6 in its third rank and
  // an empty first one.
  await touch('touchStart', await square('e8'));
  await touch('touchMove', await square('b6'));
  await touch('touchEnd');
  await page.tap('[name=white-castling][value="O-O"]');
  // Zero means that the whole dialog fits on the small screen without scrolling.
  const hiddenHeight = await page.locator('.ov-dialog-body').evaluate((body) => body.scrollHeight - body.clientHeight);
  expect(hiddenHeight).toBe(0);
  await use('8/8/1k6/8/8/8/8/4K2R w K - 0 1');
  // The king can only go from e1 to g1 by castling, so the chosen right must have reached the
  // board.
  await playMove(page, BOARD, 'e1g1');
  await sees(page, '.ov-move-list-container', '1.O-O');

  await press('Setup board');
  await page.getByLabel('FEN').fill('8/8/8/8/8/2k5/1p6/3K4 b - - 0 50');
  await use('8/8/8/8/8/2k5/1p6/3K4 b - - 0 50');

  await press('Setup board');
  await press('Load PGN');
  const buffer = Buffer.from('[White "Anna"]\n\n1. d4 f5 *');
  await page.setInputFiles('input[type=file]', { name: 'game.pgn', mimeType: 'application/x-chess-pgn', buffer });
  // The file is read in the background, so "Load" has to wait until its text is in the field.
  await expect.poll(() => page.locator('[name=pgnField]').inputValue()).toContain('Anna');
  await press('Load');
  await sees(page, '.ov-move-list-container', '1.d4f5');
});
