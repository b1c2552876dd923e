/*
 * Loads a short game into the game analysis, lets the engine judge it, and then uses the
 * evaluation graph as a slider. The graph's output, the move list and the board have to agree on
 * the selected move. The order matters: the graph is touched only after its first move shows an
 * evaluation, and the scrolling comes after the sideways drag.
 */
import { expect } from 'vitest';
import { goTo, openApp, sees, serve, test } from './journey.ts';
import { fingersOn, middleOf } from './touches.ts';

const GAME = '[White "Anna"] [Black "Ben"] [Result "1-0"]\n\n1. e4 e5 2. Qh5 Nc6 3. Bc4 Nf6 4. Qxf7# 1-0';

test('a game is analysed by the engine, and a finger on its graph goes through it', async ({ page }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  const seesMove = (text: string | RegExp) => sees(page, '.ov-db-material-graph-selected-output', text);
  const lastMove = () => page.locator('game-analysis-pgn-viewer .ov-current-move').innerText();
  await openApp(page, await serve());

  await goTo(page, '/game-analysis');
  await press('Load PGN');
  await page.getByRole('textbox', { name: 'PGN' }).fill(GAME);
  await press('Load');
  await page.getByText('The engine is analysing the game').waitFor();
  await seesMove(/^1\.e4\(/);

  const graph = page.getByRole('slider', { name: 'Evaluation graph' });
  const { x, y } = await middleOf(graph);
  const touch = await fingersOn(page);
  await touch('touchStart', { x, y });
  await touch('touchMove', { x: x + 30, y });
  // Close to the right edge of the phone, which is 390 wide, the last move is selected.
  await touch('touchMove', { x: 380, y });
  await seesMove(/^4\.Qxf7#.*\(mate1\)/);
  await touch('touchEnd');
  expect(await lastMove()).toMatch(/4\.\s*♛?Qxf7#/);

  // If the finger moves up, the page scrolls, and the board stays in sight.
  const board = page.locator('game-analysis-pgn-viewer chess-board');
  // Taken before the page scrolls, to compare the board's place with it afterwards.
  const place = await board.boundingBox();
  await touch('touchStart', { x, y });
  for (let up = 20; up <= 400; up += 20) await touch('touchMove', { x, y: y - up });
  await page.waitForTimeout(500); // otherwise the page would go on after the release, and the next tap only stop it
  await touch('touchEnd');
  await expect.poll(() => page.locator('.ov-main').evaluate((main) => main.scrollTop)).toBeGreaterThan(200);
  expect(await board.boundingBox()).toEqual(place);
  // A tap on the count leads to the mistake itself: 3...Nf6 allowed the mate on f7.
  await press('Black: Blunders = 1');
  await seesMove(/^3\.\.\.Nf6\?\?.*mated/);
});
