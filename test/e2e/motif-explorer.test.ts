/*
 * Goes through the motif explorer inside a hosting page by touch: it opens a motif, plays its
 * example and uses the links and the back button. Positions are read from the board as FEN, and
 * movement on the page from the scroll offset of the gallery. The last part drags a finger across
 * a board, which must scroll the page.
 */
import { expect } from 'vitest';
import type { PGNViewer } from '../../src/board/viewer/pgn-viewer.ts';
import { openGallery, sees, test } from './journey.ts';
import { fingersOn, middleOf } from './touches.ts';

test('on a page that hosts the motifs a finger finds one, plays its example, goes back and scrolls over boards', async ({
  page,
}) => {
  // Runs the German catalogue as a script before those of the page, so the texts are German from
  // the start.
  await page.addInitScript({ path: 'public/translations/de_DE.json' });
  await openGallery(page, 'motifs');
  await page.locator('summary', { hasText: 'Motive ohne Matt' }).tap();
  await page.getByRole('link', { name: 'Hinlenkung' }).tap();

  const motif = '.ov-motif-description:has([name=Hinlenkung])';
  await sees(page, motif, /DulocksteinegegnerischeFigur.*gabeltKönigundDame/);
  const example = page.locator(`${motif} pgn-viewer`);
  const fen = () => example.evaluate((viewer: PGNViewer) => viewer.board.toFen());
  // At first a white rook stands on c8 and White is to move. One step forward leaves the eighth
  // rank empty with Black to move, so exactly the move was played.
  expect(await fen()).toMatch(/^2R5.* w /);
  await example.locator('.ov-board-action-forward').tap();
  expect(await fen()).toMatch(/^8.* b /);

  const scrolled = () => page.locator('.gallery').evaluate((scroller) => scroller.scrollTop);
  // The offset at the motif serves as a yardstick: less than half of it counts as back at the top,
  // more as being at the motif again.
  const there = await scrolled();
  await page.goBack();
  await expect.poll(scrolled).toBeLessThan(there / 2);
  await page.getByRole('link', { name: 'Hinlenkung' }).tap();
  await expect.poll(scrolled).toBeGreaterThan(there / 2);
  await page.getByRole('link', { name: 'Inhalt' }).tap();
  await expect.poll(scrolled).toBeLessThan(there / 2);
  await page.getByRole('link', { name: 'Hinlenkung' }).tap();
  await expect.poll(scrolled).toBeGreaterThan(there / 2);

  const back = await scrolled();
  const touch = await fingersOn(page);
  const { x, y } = await middleOf(example.locator('chess-board'));
  // The finger starts in the middle of the board and moves up 100 pixels in three steps. The page
  // must follow by more than 20, so the board may not keep the gesture to itself.
  await touch('touchStart', { x, y });
  for (const way of [20, 60, 100]) await touch('touchMove', { x, y: y - way });
  await touch('touchEnd');
  await expect.poll(scrolled).toBeGreaterThan(back + 20);
});
