/*
 * Drives the analysis board through its ways in: the launch button on the home view, a solved
 * problem, and a PGN file handed over by the phone. Most checks read the move list, whose expected
 * texts are written without spaces. One test instead measures, from a browser trace, how many
 * elements a move restyles. The engine, the offer to restore a closed game and the refusal during
 * a running problem are checked along the way.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { fakeShell } from './fake-shell.ts';
import { goTo, openApp, playMove, sees, seesView, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';

/** `elementCount` says how many elements the browser has styled. */
interface TraceEvent {
  args: { elementCount?: number };
}

const seesMoves = (page: Page, text: string | RegExp) => sees(page, 'analysis-board .ov-move-list-container', text);
const control = (page: Page, name: string) => page.tap(`analysis-board [data-button-name=${name}]`);

test('a guest goes through a game with the engine following, and takes its line into it', async ({ page }) => {
  await openApp(page, await serve());
  await page.tap('.ov-mobile-analysis-board-launch');
  await playMove(page, 'analysis-board', 'f2f3');
  await playMove(page, 'analysis-board', 'e7e5');
  await playMove(page, 'analysis-board', 'g2g4');
  await page.getByRole('button', { name: 'Go', exact: true }).tap();
  await sees(page, '[data-line-id="1"]', /Mate-1.*Qh4#/);
  await control(page, 'back');
  // One step back from 2.g4 it is White's turn at move 2, so the engine's line has to begin with
  // "2." and a White move. This shows that the engine follows the board and does not keep the mate
  // it found before.
  await sees(page, '[data-line-id="1"]', /^D\d.*2\.\w/);
  await control(page, 'forward');
  await sees(page, '[data-line-id="1"]', /Mate-1.*Qh4#/);
  await page.tap('[data-line-id="1"] .ov-move');
  // Reads as 1.f3 e5 2.g4, the evaluation Mate-1, then 2...Qh4#. The last move was never played by
  // hand: it comes from the tap on the engine's line.
  const game = /^1\.f3e52\.g4Mate-12\.\.\.Qh4#$/;
  await seesMoves(page, game);

  // The offer to restore the game also shows after the guest has left the view.
  await page.goBack();
  await page.tap('.ov-mobile-analysis-board-launch');
  await page.getByText('Your last analysis was closed').waitFor();
  await page.goBack();
  await seesView(page, 'home');
  await page.getByText('Restore').tap();
  await seesView(page, 'analysis-board');
  await seesMoves(page, game);
});

// A single style rule can make the browser restyle the whole page at each move: see src/styles/moves.css.
test('a move restyles a small part of the page', async ({ browser, page }) => {
  await openApp(page, await serve());
  await page.tap('.ov-mobile-analysis-board-launch');
  await playMove(page, 'analysis-board', 'e2e4');
  await seesMoves(page, '1.e4');
  // A second after the start, the body loses this class, which restyles all that shows.
  await page.waitForSelector('body:not(.ov-just-loaded)');
  // Tracing starts only after the first move and the class change, so that their restyling is not
  // counted for the second move.
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await playMove(page, 'analysis-board', 'e7e5');
  await seesMoves(page, '1.e4e5');
  const { traceEvents } = JSON.parse(String(await browser.stopTracing()));
  // Events without an elementCount yield an empty array, which flatMap drops.
  const counts: number[] = traceEvents.flatMap(({ args }: TraceEvent) => args.elementCount ?? []);
  // Math.max of no numbers is -Infinity, which would pass the next check, so an empty trace has to
  // fail here.
  expect(counts.length).toBeGreaterThan(0);
  // The limit grows with the page: with 2000 elements, the largest single restyle must stay below
  // 500.
  expect(Math.max(...counts)).toBeLessThan((await page.locator('*').count()) / 4);
});

test('a solved problem goes to the analysis board with the moves that lead to what it shows', async ({ page }) => {
  const solver = new Solver(page, 'tactics');
  await openApp(page, await serve({ tactics: [SMOTHERED] }), 'demo');
  await solver.start();
  await solver.ready();
  await solver.play('b3g8');
  await solver.ready();
  await solver.play('h6f7');
  await solver.seesResult(/^check/);
  // Steps back from the final knight move, so the list expected below ends with Rxg8 and lacks the
  // mate.
  await page.tap('chess-tactics [data-button-name=back]');
  await page.tap('chess-tactics [data-button-name=analyse]');
  await seesView(page, 'analysis-board');
  await seesMoves(page, '31...Kh832.Qg8+Rxg8');
  await page.tap('.ov-mobile-nav-back');
  await seesView(page, 'tactics');
  // The trip to the analysis board must not lose the result of the solved problem.
  await solver.seesResult(/^check/);
});

test('a PGN file of the phone opens with its first game, but not while a problem is being solved', async ({ page }) => {
  // An error in a later game must not keep the first one from opening.
  const file = { data: '' };
  const write = (text: string) => {
    // In latin1 the "ö" is a single byte, which is not valid UTF-8. The app has to cope with that
    // to show "schön".
    file.data = Buffer.from(text, 'latin1').toString('base64');
  };
  write('[White "Ada"]\n\n1. e4 e5 {schön} *\n\n[White "Bob"]\n\n1. d5 *');
  const phone = await fakeShell(page, { 'Filesystem.readFile': file });
  const open = (url: string) => phone.fire('App.appUrlOpen', { url });
  await openApp(page, await serve(), 'demo');
  // The ending decides, in capitals or not: the .txt file must not be read, while .PGN counts as a
  // game.
  await open('file:///games.txt');
  await open('file:///games.PGN');
  await seesMoves(page, '1.e4e5schön');
  expect(await phone.called('Filesystem.readFile')).toEqual({ path: 'file:///games.PGN' });
  await page.getByText('This is the first of several games in the file.').waitFor();
  await control(page, 'forward');
  await page.waitForSelector('analysis-board .ov-current-move :text("e4")');
  // The king stands on e1 and cannot reach e5, so here the error is in the first game itself.
  write('[White "Ada"]\n\n1. e4 e5 2. Ke5 *');
  await page.tap('analysis-board .ov-fab-menu-open-button');
  await page.waitForSelector('.ov-fab-menu-open');
  await open('file:///broken.pgn');
  await page.getByText('The first game in this file has an error.').waitFor();
  expect(await page.locator('.ov-fab-menu-open').count()).toBe(0);
  write('');
  await open('file:///empty.pgn');
  await page.getByText('There is no game in this file.').waitFor();

  await phone.fire('App.backButton');
  await phone.fire('App.backButton');
  await seesView(page, 'home');
  // Visits the analysis board first, so that it lies behind the problem in the history when the
  // test goes back.
  for (const address of ['/analysis-board', '/chess-tactics']) await goTo(page, address);
  await page.getByRole('button', { name: 'Start', exact: true }).tap();
  // The refusal depends on a running problem, so the file may only arrive once the problem is
  // active.
  await page.waitForFunction(() => document.querySelector('chess-tactics')?.isProblemActive());
  await open('content://downloads/17');
  const refusal = page.getByText('Analysis board not allowed');
  await refusal.waitFor();
  // The three reads are games.PGN, broken.pgn and empty.pgn. The refused file is not even read.
  expect(phone.calls.filter((name) => name === 'Filesystem.readFile')).toHaveLength(3);
  await page.locator('ov-dialog', { has: refusal }).getByRole('button', { name: 'Ok' }).tap();
  // Without this wait, the last check could find the old message instead of the one that going
  // back has to bring up.
  await refusal.waitFor({ state: 'detached' });
  // "Back" leads past the analysis board, and the app says why.
  await page.goBack();
  await seesView(page, 'home');
  await refusal.waitFor();
});
