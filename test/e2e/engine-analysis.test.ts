/*
 * Plays and analyses with the engine through the app's analysis board, with a service of its own
 * for each test. The positions are chosen so that a mate is forced or one move away, which makes
 * the engine's answer predictable even at a low depth. `setUp` puts a position on the board,
 * `play` makes the user's moves, and `seesMoves` and `seesTurn` wait for what comes back. Expected
 * texts have no spaces, because `sees` removes them.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { Connection } from './connection.ts';
import { fakeShell } from './fake-shell.ts';
import { openApp, playMove, press, sees, serve, test } from './journey.ts';
import { isInReach } from './touches.ts';

const MATE_MISSED = '[White "Ada"] [Black "Bob"]\n\n1. f3 e5 2. g4 Nc6 3. a3 Qh4# 0-1';
/** Black has only one move there, and is then mated. */
const WHITE_MATES = 'k7/8/1K6/8/8/8/8/7R w - - 0 1';
/** Unless Black makes room for the king, Ra8 mates. */
const BLACK_IS_MATED = '6k1/5ppp/8/8/7p/8/5PPP/R5K1 b - - 0 1';

const seesMoves = (page: Page, text: string | RegExp) => sees(page, 'analysis-board .ov-move-list-container', text);
const seesTurn = (page: Page, text: string) => sees(page, '.ov-engine-playcomp-out', text);
const play = (page: Page, move: string) => playMove(page, 'analysis-board', move);

/**
 * Returns once the dialog is out of the document, so that the next tap meets the board or its
 * buttons.
 */
async function setUp(page: Page, fen: string): Promise<void> {
  await press(page, 'Setup board');
  await page.getByLabel('FEN').fill(fen);
  await press(page, 'Use Position');
  await page.waitForSelector('ov-dialog', { state: 'detached' });
}

test('a player mates the computer as White, and is mated by it as Black', async ({ page }) => {
  await openApp(page, await serve());
  await page.tap('.ov-mobile-analysis-board-launch');
  await setUp(page, WHITE_MATES);
  await press(page, 'Play vs computer');
  await seesTurn(page, 'MoveasWhite');
  await play(page, 'h1h7');
  await seesTurn(page, 'Yourmove');
  await play(page, 'h7h8');
  await page.getByText('Mate', { exact: true }).waitFor();
  // The king on a8 can go only to b8, since the white king guards a7 and b7. So the whole game is
  // known beforehand: Rh7, Kb8, Rh8 mate.
  await seesMoves(page, '1.Rh7Kb82.Rh8#');

  await setUp(page, BLACK_IS_MATED);
  await press(page, 'Play vs computer');
  await seesTurn(page, 'MoveasBlack');
  await play(page, 'h4h3');
  // Black moves first in this position, so the list begins with "1..." and the computer's mate is
  // move 2.
  await seesMoves(page, '1...h32.Ra8#');
  await sees(page, '.ov-engine-playcomp-turn', /^Mate$/);
});

test('the engine annotates a game of the phone, and the player follows its better line', async ({ page }) => {
  // The file reaches the app as base64. `btoa` is enough for it, as the game has only plain ASCII
  // characters.
  const phone = await fakeShell(page, { 'Filesystem.readFile': { data: btoa(MATE_MISSED) } });
  await openApp(page, await serve());
  await phone.fire('App.appUrlOpen', { url: 'file:///ada-bob.pgn' });
  // The game has to be on the board before its analysis can begin.
  await seesMoves(page, /Nc6/);
  await press(page, 'Analyse game');
  await page.getByLabel('Depth').fill('6');
  await press(page, 'Start');
  // After 1.f3 e5 2.g4 Black could mate at once, but played 2...Nc6 and mated a move later. The
  // engine has to add the quicker mate as a variation.
  const missed = page.locator('analysis-board .ov-variation', { hasText: '2...Qh4#' });
  await missed.waitFor();
  await page.getByRole('button', { name: 'Go', exact: true }).waitFor();
  await missed.getByRole('button', { name: 'Expand variation' }).tap();
  await missed.locator('.ov-move-move').tap();
  await page.waitForSelector('analysis-board .ov-variation .ov-current-move :text("Qh4#")');
});

test('on a small phone, the best lines stay in sight after "Stop"', async ({ newPhone }) => {
  const page = await newPhone({ viewport: { width: 360, height: 640 } });
  await openApp(page, await serve());
  await page.tap('.ov-mobile-analysis-board-launch');
  await press(page, 'Go');
  const third = page.locator('[data-line-id="3"]');
  // Waits for a move in the third line, since "Stop" could otherwise come before there is anything
  // to keep in sight.
  await third.locator('.ov-move').first().waitFor();
  await press(page, 'Stop');
  expect(await isInReach(third)).toBe(true);
});

test('an analysis and a game against the computer go on after a lost connection', async ({ page }) => {
  // The script that makes sockets breakable works only in pages loaded after this call, so it
  // comes before `openApp`.
  const connection = await Connection.of(page);
  await openApp(page, await serve());
  await page.tap('.ov-mobile-analysis-board-launch');
  await press(page, 'Go');
  await sees(page, '[data-line-id="1"]', /1\./);
  await connection.cut();
  // These moves are made without a connection. They lead to a position where Black mates with Qh4,
  // so the mate expected below can't be left over from the first analysis.
  for (const move of ['f2f3', 'e7e5', 'g2g4']) await play(page, move);
  await connection.restore();
  await sees(page, '[data-line-id="1"]', /Mate-1.*Qh4#/);
  await press(page, 'Stop');

  await setUp(page, BLACK_IS_MATED);
  await press(page, 'Play vs computer');
  await connection.cut();
  // The user's move is made while the line is down, so the computer can answer it only after
  // `restore`.
  await play(page, 'h4h3');
  await connection.restore();
  await seesMoves(page, '1...h32.Ra8#');
});
