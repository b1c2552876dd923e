/*
 * Starts the engine in the gallery, taps a move of one of its lines, and plays the computer from
 * the position this leads to. It goes through the panel's own buttons, and reads the result from
 * the move list, the panel and the board.
 */
import { expect } from 'vitest';
import { openGallery, playMove, sees, test } from './journey.ts';

test("a player takes the engine's line into the game, and plays against it", async ({ page }) => {
  await openGallery(page, 'analysis');
  await page.getByRole('button', { name: 'Go', exact: true }).tap();
  // Waits for the last line, so that the others are there too. With spaces removed, a text such as
  // "D12+0.311.e4" is D12, then +0.31, then move 1.
  await sees(page, '.ov-engine-line:last-child', /^D\d+[+-]?\d\.\d\d1\./);
  await page.getByRole('button', { name: 'Stop', exact: true }).tap();
  // The game goes on with 1.e4, so any other move begins a variation.
  const others = page.locator('.ov-engine-line', { hasNotText: /1\.\s*e4/ });
  await others.first().locator('.ov-move').first().tap();
  await sees(page, 'move-list', /^1\.e4[+-]?\d\.\d\d1\.\w+/);
  await page.getByRole('button', { name: 'Play vs computer' }).tap();
  await sees(page, '.ov-engine-playcomp-out', 'MoveasWhite');
  await playMove(page, 'chess-board', 'a2a3');
  await sees(page, '.ov-engine-playcomp-out', /^Yourmove[+-]?\d\.\d\dD\d+$/);
  // White to move in move 2 means that the computer has answered a2a3.
  expect(await page.evaluate("document.querySelector('chess-board').toFen()")).toMatch(/ w .* 2$/);
});
